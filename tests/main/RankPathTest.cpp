/*
 * Plays the game through taps and keys to test the path of ranks and leagues: victories that lead
 * to rewards, claims, celebrations, and claims whose answers are lost or refused. WaysUp gathers
 * the shared steps, and the other fixtures derive from it. TroubledWays starts its tests on the
 * opened path with rewards waiting, so those that need the lobby press Escape first. Tests look at
 * the client's data through Self(), and at the backend's account after WaitForAnswers(), since the
 * two are compared once requests have settled. Ratings come from PretendRating(), which changes
 * the client, or from unfought victories and ChangeAccount(), which the game learns of as it
 * loads.
 */
#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Config.h"
#include "data/Season.h"
#include "data/Units.h"
#include "main/ShopScreens.h"
#include "main/TroubledServer.h"
#include "meta/battle/UIBattleState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/gacha/GachaState.h"
#include "meta/progression/LeagueCard.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/RankButton.h"
#include "meta/progression/RankUpRewardsState.h"
#include "meta/progression/RatingPath.h"
#include "meta/progression/StepCard.h"

namespace Brindlemark {
namespace {

using Path = MenuRankProgressionState;

class WaysUp : public ShopScreens {
  protected:
    static constexpr const char* kBadge = UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW;

    /// For the screens alone: the server knows nothing of it.
    static void PretendRating(int rating, int best) {
        // The rank is derived from the rating so that the two agree, while the best goes into
        // topRewardMmr and both season records. The client's account then differs from the
        // backend's, so tests that call this don't compare the two.
        Data::PlayerData& self = Self();
        self.mmr = rating;
        self.topRewardMmr = best;
        self.rank = RankLadders::GetRankAtMmr(rating);
        self.seasonRecord = New<Data::SeasonRecord>();
        self.topSeason = New<Data::SeasonRecord>();
        self.seasonRecord->mmr = self.topSeason->mmr = best;
    }
    /// Without fighting them; then the game starts anew and learns of it.
    void WinBattles(int count) {
        // A count of zero wins nothing, but the game still starts anew. OpenPath() can follow at
        // once because it waits for the lobby itself.
        for (int i = 0; i < count; ++i)
            WinUnfought();
        StartAnew();
    }
    void OpenPath() {
        m_player.WaitForState<MenuState>();
        m_player.Tap(kBadge);
        m_player.WaitForState<Path>();
        // The path's state is active before the fade has ended. Without this wait, taps and
        // pictures would meet the transition.
        m_player.WaitUntilGone("UIScreenFader");
    }
    static UIStepCard* Card(int rating) {
        // Needs an active path, because the state is dereferenced. The pointer is null while the
        // other ladder is shown, which lets tests wait for a ladder by polling this. Tests look
        // the card up again for each use instead of keeping it.
        return Main::m_currentGame->GetActiveStateOfType<Path>()->GetPath()->CardOf(rating);
    }
    static int FirstWaiting() {
        // Looks for the lowest unclaimed rank that the best rating has reached; leagues play no
        // part. A negative place means that nothing waits, and -1 keeps that apart from a step at
        // rating 0.
        const int place = RankLadders::s_ranks.FirstUnclaimed(Self().claimedRankRewards,
                                                              UIBlockRankProgression::BestOf(Self()));
        return place < 0 ? -1 : RankLadders::s_ranks[place].rating;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, WaysUp, kAllScreens);

TEST_P(WaysUp, BeginWithAVictoryAndLeadToTheNextReward) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    TakePicture("ranks_01_lobby");
    // A victory before the next rank.
    const int start = RankLadders::GetRankThreshold(Self().rank + 1)->mmr;
    // Taking 30 as the gain of a victory, the division rounds down so that the rating stays below
    // the threshold. From 0 towards 100 it gives 99 / 30 = 3 victories, thus 90, and the fourth
    // one, fought below, crosses the threshold.
    WinBattles((start - 1 - Self().mmr) / 30);
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    ASSERT_EQ(WaitForResult(battle)->result, "win");
    ASSERT_TRUE(battle->m_rankedUp);
    const UICRankProgressionButton* badge = nullptr;
    // The badge appears some time after the result, so the condition fetches it anew at each try.
    m_player.WaitUntil([&] { return (badge = battle->m_menu->m_rankProgressionButton) != nullptr; },
                       "the badge");
    // Short enough to catch the badge while it still counts; the next wait is for the text that
    // ends the counting.
    m_player.Wait(1);
    TakePictureNow("ranks_02_counting");
    m_player.WaitUntil([this] { return m_player.Sees(I18n::Translate("RANKED UP")); },
                       "the new rank on the badge");
    m_player.Wait(0.6);
    TakePictureNow("ranks_03_counted");

    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<RankUpRewardsState>();
    m_player.WaitUntil([this] { return m_player.Sees(I18n::Translate("Rank up!")); }, "the celebration");
    m_player.Wait(3.5);
    TakePictureNow("ranks_04_celebration");
    EXPECT_TRUE(m_player.Sees("Event")) << "the third rank opens them";
    m_player.Tap("Reward screen");
    // The tap starts closing the celebration, and the path is ready for touches once that state is
    // gone.
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<RankUpRewardsState>(); },
                       "the path");
    m_player.Wait(1);
    TakePictureNow("ranks_05_path");

    // The threshold that the victory has just crossed, so its card is the one with a reward to
    // claim.
    const int waiting = start;
    m_player.Tap(Card(waiting)->RewardPlate());
    OpenChests();
    m_player.Wait(3);
    TakePictureNow("ranks_06_claimed");
    EXPECT_EQ(Card(waiting)->GetStep().reward, RewardState::CLAIMED);
    // The card already shows the claim, but the accounts can be compared only after the server has
    // answered.
    WaitForAnswers();
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    EXPECT_TRUE(m_player.Sees(Card(RankLadders::GetNextThreshold(Self().mmr)->mmr)))
        << "the next one is in sight";

    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    TakePicture("ranks_07_lobby");
}

// A fixture of its own, since an instantiation runs all tests of its fixture: as a WaysUp test
// this one would run on kAllScreens.
class WaysIntoLeagues : public WaysUp {};
INSTANTIATE_TEST_SUITE_P(WideScreen, WaysIntoLeagues, kWide);

TEST_P(WaysIntoLeagues, LeadThroughAVictory) {
    ChangeAccount([](Backend::Account& account) {
        Data::PlayerData& player = *account.player;
        // One point below the first league, so whatever a victory gains leads into it. The best
        // equals the rating, which leaves the league unreached until then.
        player.mmr = player.topRewardMmr = RankLadders::s_leagues[0].rating - 1;
        player.rank = RankLadders::GetRankAtMmr(player.mmr);
    });
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    ASSERT_EQ(WaitForResult(battle)->result, "win");
    // Polled with a side effect: each try presses Escape, waits and then looks, so it passes
    // however many screens come before the celebration.
    const auto isCelebrated = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
        return m_player.Sees("New league!");
    };
    m_player.WaitUntil(isCelebrated, "the celebration");
    m_player.Wait(2);
    TakePictureNow("league_5_after_battle");
    EXPECT_TRUE(m_player.Sees("Oak League"));
    ComeHome();
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    // The celebration is remembered as a lesson in the stored account. A count of exactly 1 fails
    // both when it is missing and when it was added twice.
    const int lesson = static_cast<int>(FtueSteps::leagueReachedStart);
    WaitForAnswers();
    EXPECT_EQ(std::ranges::count(Stored()->ftueList, lesson), 1) << "it is celebrated once";
}

class TroubledWays : public WaysUp {
  protected:
    // The victories leave rewards waiting, and the restart within WinBattles() lets the game load
    // them before the path opens.
    void SetUp() override {
        WaysUp::SetUp();
        m_player.WaitForState<MenuState>();
        WinBattles(3);
        OpenPath();
        m_player.Wait(1);
    }
    /// With an answer that never comes as it should; claims at the first step that waits.
    int Claim() {
        // Read before the tap, because FirstWaiting() moves on once the step is claimed. Some step
        // must wait, or the rating is -1.
        const int rating = FirstWaiting();
        m_player.Tap(Card(rating)->RewardPlate());
        return rating;
    }
    // Counts the component itself and everything below it, so one without children gives 1.
    // Comparing two counts shows whether a part was added.
    static size_t CountParts(const UIComponent* c) {
        size_t count = 1;
        for (const UIComponent* child : c->m_childs)
            count += CountParts(child);
        return count;
    }
    // The last check also fails when nothing waits any more, as FirstWaiting() is then -1. Callers
    // therefore need at least one further reward beyond the claimed one.
    void ExpectPaidOnce(int rating) {
        WaitForAnswers();
        m_player.Wait(3);
        EXPECT_NE(FirstWaiting(), rating);
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        EXPECT_GT(FirstWaiting(), rating) << "the next one waits";
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TroubledWays, kWide);

TEST_P(TroubledWays, PayOnceWhenTheServerIsAway) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    // Built with the real address before that is replaced below. Locals are destroyed in reverse
    // order, so the replaced value goes before the server it points to.
    TroubledServer server(address, {.status = 0}, "/v1/inventory/claimRankReward");
    const ScopedValue troubled(address, server.Address());
    const int rating = Claim();
    m_player.WaitFor("Retry");
    // Must come before the tap, or the second try would fail like the first.
    server.MendAll();
    m_player.Tap("Retry");
    WaitForAnswers();
    OpenChests();
    ExpectPaidOnce(rating);
}

TEST_P(TroubledWays, TakeAClaimBackThatIsRefused) {
    // The direct claim below ignores its answer, so the client still takes this step for
    // unclaimed. Claim() then picks the same one, and the server refuses it.
    const int rating = FirstWaiting();
    // Another device was faster.
    Data::PlayerData::ClaimRankReward({.ok = {&TheGame(), [](HttpC*) {}}}, rating, 0);
    WaitForAnswers();
    Claim();
    m_player.Tap("OK");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<GachaState>(); }, "the path");
    m_player.Wait(1);
    // After the refusal the client shows the state from before the tap, although the reward was
    // paid. The restart below loads the account, and the step no longer waits.
    EXPECT_EQ(Card(rating)->GetStep().reward, RewardState::CLAIMABLE);
    EXPECT_TRUE(m_player.CanTouch(Card(rating)->RewardPlate()));
    StartAnew();
    EXPECT_GT(FirstWaiting(), rating);
}

TEST_P(TroubledWays, TickUnitsOnceTheyWereFound) {
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MenuState>();
    // Taken from the client alone while the path is closed, so that it opens with the unit not
    // found. The count of 1 makes sure that the account had the group at all.
    ASSERT_EQ(std::erase(Self().unlocks->unitGroups, "WolfGroup"), 1u);
    OpenPath();
    m_player.Wait(2);
    const int second = RankLadders::GetRankThreshold(2)->mmr;
    TakePictureNow("ranks_08_not_found");
    // Counted before the claim. The card is looked up again afterwards, and exactly one additional
    // part is expected.
    const size_t before = CountParts(Card(second));
    Claim();
    OpenChests();
    m_player.Wait(1);
    TakePictureNow("ranks_09_found");
    EXPECT_EQ(CountParts(Card(second)), before + 1) << "the tick";
}

TEST_P(TroubledWays, HavePaidAfterANewStartThatLostTheAnswer) {
    int rating = 0;
    // The claim runs inside the call, while its answer gets lost; the rating is handed out by
    // reference for the check that follows.
    LoseAnswer("/v1/inventory/claimRankReward", [&] { rating = Claim(); });
    ExpectPaidOnce(rating);
}

/// Armies that roll by themselves wait for players who look at their path.
TEST_P(TroubledWays, HoldTheNextBattleBack) {
    m_player.Press(Engine::Key::Escape);
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    // Done before the victory: the rating stays and the best lies 100 above it, so a smaller gain
    // reaches no new best.
    PretendRating(Self().mmr, Self().mmr + 100);  // a new reward would hold it back, too
    GameManager::EnableAutoplay();
    DefeatOpponent();
    WaitForResult(battle);
    ASSERT_FALSE(battle->m_rankedUp);
    m_player.WaitUntil([&] { return battle->m_menu->m_rankProgressionButton; }, "the badge");
    m_player.Wait(0.5);
    m_player.Tap(battle->m_menu->m_rankProgressionButton.Get());
    m_player.WaitForState<Path>();
    // Time enough for an automatic battle to start, if an open path did not hold it back.
    m_player.Wait(2);
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<Path>());
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "the next battle");
    GameManager::DisableAutoplay();
}

TEST_P(TroubledWays, LetArmiesRollOnOnceNothingWaitsThere) {
    // Ends when FirstWaiting() gives -1. It relies on each claim moving that on, and the chests
    // must be opened before the next card can be tapped.
    while (FirstWaiting() >= 0) {
        Claim();
        OpenChests();
        m_player.Wait(1);
    }
    m_player.Press(Engine::Key::Escape);
    const Ref<BattleState> battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    GameManager::EnableAutoplay();
    DefeatOpponent();
    WaitForResult(battle);
    ASSERT_TRUE(battle->m_newTopCardThresholdReached);
    const std::string hint = I18n::Translate("autoroll_reward");
    m_player.WaitFor(hint);
    // The hint has to outlast this long wait, which shows that the army neither rolls on nor
    // stands still without a reason.
    m_player.Wait(8);
    TakePictureNow("ranks_10_auto_roll_waits");
    EXPECT_TRUE(m_player.Sees(hint)) << "nothing else tells why";

    m_player.Tap(battle->m_menu->m_rankProgressionButton.Get());
    m_player.WaitForState<Path>();
    m_player.WaitUntilGone("UIScreenFader");
    m_player.Wait(2);
    // Two steps wait here. After the first claim one is left, so FirstWaiting() is not negative;
    // after the second it is -1. The battle stays in place even then, until the path is closed.
    for (const bool isLast : {false, true}) {
        Claim();
        OpenChests();
        m_player.Wait(1);
        EXPECT_FALSE(battle->IsRetired());
        EXPECT_EQ(FirstWaiting() < 0, isLast) << "steps that are reached at once wait side by side";
    }
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([&] { return battle->IsRetired(); }, "the next battle");
    GameManager::DisableAutoplay();
}

/// Wherever players touch meanwhile, they see the celebration and get back.
TEST_P(TroubledWays, CelebrateDespiteHastyPlayers) {
    m_player.Press(Engine::Key::Escape);
    // The pause in seconds between rounds of touches, from hectic to merely impatient, so that
    // they fall into different moments of the opening and closing.
    for (const double haste : {0.05, 0.3, 0.7}) {
        SCOPED_TRACE(haste);
        auto* menu = m_player.WaitForState<MenuBattleState>();
        m_player.WaitUntilGone("UIScreenFader");
        bool hasLeft = false, hasCelebrated = false;
        // The callback writes to locals by reference, which is fine because the loop below doesn't
        // end before it was called.
        Path::Open(menu, {.rankUp = RankUpKind::Rank, .left = {menu, [&] { hasLeft = true; }}});
        while (!hasLeft) {
            m_player.TapAt({800, 450});
            m_player.TapAt({1540, 50});  // the cross
            if (!m_player.Sees("Reward screen")) m_player.Press(Engine::Key::Escape);
            m_player.Wait(haste);
            // Gathered over the rounds, since the celebration may be gone again by the time the
            // player has left.
            hasCelebrated |= m_player.Sees(I18n::Translate("Rank up!"));
        }
        EXPECT_TRUE(hasCelebrated);
    }
    m_player.WaitUntilGone("UIScreenFader");
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
}

/// Languages put its name in a place of their own.
TEST_P(TroubledWays, CelebrateANewLeague) {
    m_player.Press(Engine::Key::Escape);
    auto* menu = m_player.WaitForState<MenuBattleState>();
    m_player.WaitUntilGone("UIScreenFader");
    PretendRating(5620, 5620);
    // Set before the path opens, so that its texts are made in this language. It is a setting of
    // the whole game and is put back at the end.
    Corbeline::LanguageManager::SetLocale("ru-RU");
    Path::Open(menu, {.rankUp = RankUpKind::League});
    m_player.WaitUntil([this] { return m_player.Sees("Лига «Железо»"); }, "the league's name");
    m_player.Wait(1.5);
    TakePictureNow("league_4_celebration");
    Corbeline::LanguageManager::SetLocale("en-US");
}

/// On the narrowest and the widest screen.
class Celebrations : public WaysUp {};
INSTANTIATE_TEST_SUITE_P(Screens, Celebrations,
                         testing::Values(PlayedOn{1125, 900}, PlayedOn{2000, 900},
                                         PlayedOn{2000, 900, true}));

TEST_P(Celebrations, HaveRoomForAllThatComesWithARank) {
    constexpr int kMostGifts = 4;  // a rank with five of them
    RankUpRewardsState::Open(WaitForHome(), RankUpKind::Rank, kMostGifts, 0, {});
    // Gives the vertical extent of the text's parent as its lower and upper coordinate: a middle
    // of 300 and a height of 80 give 260 and 340. A gift has room if its upper value stays below
    // the name's lower one.
    const auto frame = [this](const char* text) {
        const UIComponent* place = m_player.WaitFor(text)->m_parent;
        const float middle = place->m_TC->transform->Position().y, half = place->GetActualHeight() / 2;
        return std::pair(middle - half, middle + half);
    };
    const auto name = frame("Night Watchman");
    for (const char* gift : {"Prize", "Larger field", "Army power", "Better shop", "Raid"})
        EXPECT_LT(frame(gift).second, name.first) << gift;
    m_player.Wait(1);
    TakePictureNow("rank_up");
    m_player.ExpectTextsInPlace();
}

TEST_P(WaysUp, ShowTheNextNameBesideTheCross) {
    m_player.WaitForState<MenuState>();
    Data::PlayerData& self = Self();
    // With these ranks and all the leagues claimed, no reward waits on the path to draw attention
    // from the next name.
    for (const LadderStep& step : RankLadders::s_ranks.steps)
        if (step.rating <= 416) self.claimedRankRewards[step.group].push_back(step.step);
    for (const LadderStep& step : RankLadders::s_leagues.steps)
        self.claimedLeagueRewards[step.group].push_back(step.step);
    // The first pair fixes the type of the list, and the braces after it are converted to that
    // type.
    for (const auto& [rating, name] :
         {std::pair(0, "Пехотинец"), {206, "Sergeant"}, {416, "Night Watchman"}, {5995, "Amber"}}) {
        if (rating == 0 && GetParam().width == 1200) continue;  // it isn't in view
        Corbeline::LanguageManager::SetLocale(rating == 0 ? "ru-RU" : "en-US");
        PretendRating(rating, 0);
        OpenPath();
        m_player.Wait(1.5);
        // The first visit to the leagues opens an explanation, which has to go before the name can
        // be measured.
        if (RankLadders::PlayerIsAtLeagues(rating)) {
            m_player.Tap("All right");
            m_player.WaitUntilGone("All right");
        }
        const auto* text = dynamic_cast<const UITextBase*>(m_player.WaitFor(name));
        const float cross = PixelOf(m_player.WaitFor("Exit button")).x - 40;
        const float room = text->GetActualWidth(), width = TextMeshS::GetTextSize(text->m_tmc).x;
        const bool isCentred = RankLadders::PlayerIsAtLeagues(rating);
        // Computes the right edge of the text. A centred one ends half its width from the middle;
        // the others start at the left edge of their room. With the middle at 1000, a room of 400
        // and a width of 300, that is 1150 or 1100.
        EXPECT_LT(PixelOf(text).x + (isCentred ? width / 2 : width - room / 2), cross) << name;
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone("Rating path");
    }
}

TEST_P(WaysUp, LeadFromRanksToLeaguesAndBack) {
    m_player.WaitForState<MenuState>();
    Self().name = "Somebody With Thirty Letters X";
    // The rating lies 250 below the best, so the path shows a player who has fallen back from
    // steps already reached.
    PretendRating(2450, 2700);
    m_player.Wait(1);
    TakePicture("path_1_badge");
    OpenPath();
    m_player.Wait(1.5);
    TakePictureNow("path_2_waiting");
    m_player.FlickAt({1100, 300}, {-1, 0}, 0.3);
    m_player.Wait(1.5);
    TakePictureNow("path_3_dragged");

    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MenuState>();
    m_player.WaitUntilGone("UIScreenFader");
    PretendRating(5620, 5900);
    m_player.Wait(1);
    TakePicture("path_4_league_badge");
    OpenPath();
    TakePicture("popup_first_league");
    m_player.Tap("All right");
    m_player.Wait(1);
    TakePictureNow("path_5_leagues");
    m_player.Press(Engine::Key::Escape);
    OpenPath();
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("All right")) << "it is explained once";

    // With every rank claimed, nothing waits there, and the picture below can show the end of the
    // ladder.
    for (const LadderStep& step : RankLadders::s_ranks.steps)
        Self().claimedRankRewards[step.group].push_back(step.step);
    m_player.Tap("Ranks");
    // The card is null until the ranks have replaced the leagues, so its mere presence ends the
    // wait.
    m_player.WaitUntil([] { return Card(RankLadders::s_ranks[0].rating); }, "the ranks");
    m_player.WaitUntilGone("UIScreenFader");
    m_player.Wait(1.5);
    TakePictureNow("path_6_end_of_ranks");
    m_player.Tap("Leagues");
    m_player.WaitUntil([] { return Card(RankLadders::s_leagues[0].rating); }, "the leagues");
    m_player.WaitUntilGone("UIScreenFader");
    m_player.Press(Engine::Key::Escape);
}

/// Whoever wears a league's title sees it rise.
TEST_P(TroubledWays, PayLeaguesToo) {
    const int league = RankLadders::s_leagues[0].rating, titleStep = RankLadders::s_leagues[1].rating;
    ChangeAccount([&](Backend::Account& account) {
        Data::PlayerData& player = *account.player;
        // Twenty points beyond the second league step, so both steps are reached and can be
        // claimed in turn.
        player.mmr = player.topRewardMmr = titleStep + 20;
        player.rank = RankLadders::GetRankAtMmr(player.mmr);
        player.seasonRecord = New<Data::SeasonRecord>();
        player.seasonRecord->mmr = player.mmr;
        auto* title = New<Data::InventoryTitle>();
        // The title is both owned and worn, at level 1 in either place. The claim at titleStep has
        // to lift the worn level to 2, which is checked at the end.
        title->name = player.titleId = "leagueOak";
        title->upgradeLevel = player.titleUpgradeLevel = 1;
        player.resources->titles.emplace_back(title);
    });
    m_player.Wait(2);
    TakePictureNow("league_0_lobby");
    OpenPath();
    m_player.Tap("All right");
    m_player.Wait(1);
    TakePictureNow("league_1_waiting");
    for (const int rating : {league, titleStep}) {
        // Taps the middle of the card instead of its reward plate, unlike the claims on ranks.
        m_player.TapAt(PixelOf(Card(rating)));  // all of it glows
        OpenChests();
        m_player.Wait(2);
        EXPECT_EQ(Card(rating)->GetStep().reward, RewardState::CLAIMED);
    }
    TakePictureNow("league_2_claimed");
    WaitForAnswers();
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    EXPECT_EQ(Self().titleUpgradeLevel, 2);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    TakePictureNow("league_3_lobby");
}

}  // namespace
}  // namespace Brindlemark
