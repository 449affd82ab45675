/*
 * Shows the pieces of the clan's and the world's raid, alone and within the overview, takes
 * pictures of them and checks their texts and numbers. FillRaids puts raids straight into the
 * client's player, and the pieces read them through RaidKind, which stands for one of the two
 * modes. Some tests reach the pieces from the lobby; others build them directly, which lets them
 * choose an exact state. The fixtures prepare the account before the game starts. The last one
 * feeds broken raids to the same pieces, where getting through without a crash or a hang is the
 * result.
 */
#include "Long.h"
#include "base/Guard.h"
#include "battle/units/UnitData.h"
#include "content/LanguageManager.h"
#include "framework/HttpS.h"
#include "main/MainRoad.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/RaidLooks.h"
#include "meta/raids/RaidOverview.h"
#include "meta/raids/RaidRewards.h"
#include "support/Damage.h"
#include "support/FilledRaids.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {
namespace {

using enum RelativeTo;

// Each mode with the word that tells its pictures apart. PVE stands for the clan's raid here and
// GRB for the world's.
constexpr std::pair<GameMode, const char*> kKinds[] = {{GameMode::PVE, "clan"}, {GameMode::GRB, "world"}};

/// The pieces of both raids, in a lobby whose player is in both.
class RaidPieces : public MainRoad {
  protected:
    // The account needs its rank and its running world raid before MainRoad::SetUp starts the
    // game. The time given to InRaid lies ahead, while EndedRaid gives one below zero.
    void SetUp() override {
        PrepareAccount([](Backend::Account& account) {
            account.player->rank = 6;
            account.worldRaid = InRaid(account, 3'600'000);
        });
        MainRoad::SetUp();
        // The names of the sample game's opponents serve as those of the fighters in FillRaids.
        m_names = Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game")->opponentNames;
        WaitForHome();
        m_player.Wait(2);
    }

    // Uses the lobby's action and not a tap, so it doesn't depend on where the button stands.
    void OpenOverview(GameMode mode) {
        Lobby()->CallAction(mode == GameMode::PVE ? "ACTION_ENTER_RAID_REWARDS_OVERVIEW"
                                                  : "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW");
        m_player.WaitForState<RaidOverviewState>();
    }
    void CloseOverview() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<RaidOverviewState>(); },
                           "the lobby");
        m_player.Wait(0.5);
    }

    /// The rows of players, and what else is a button on them.
    static std::vector<UIComponent*> Rows() {
        std::vector<UIComponent*> rows;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            FindButtons<PlayerEntryUI>(*root, rows);
        return rows;
    }
    // Collects all T below the parent, each before what lies inside it, and searches within
    // matches too. The parent itself isn't tested. The order is that of the tree, on which tests
    // rely when they take the first text or the fourth row.
    template <class T>
    static void FindButtons(const UIComponent& parent, std::vector<UIComponent*>& found) {
        for (const Ref<UIComponent>& child : parent.m_childs) {
            if (dynamic_cast<T*>(child.Get())) found.push_back(child);
            FindButtons<T>(*child, found);
        }
    }

    std::vector<std::string> m_names;
};
INSTANTIATE_TEST_SUITE_P(Screens, RaidPieces, kAllScreens);

// Goes through the overview and the popups it leads to, once for each raid. Each popup is closed
// before the next tap, which it would otherwise catch.
TEST_P(RaidPieces, ShowBothRaids) {
    for (const auto& [mode, name] : kKinds) {
        const RaidKind& kind = RaidKind::Of(mode);
        FillRaids(Self(), 20, m_names);
        OpenOverview(mode);
        m_player.Wait(1);
        TakePicture(std::string("raid_overview_") + name);
        EXPECT_EQ(m_player.Sees("Online"), mode == GameMode::PVE) << "the player is here";
        m_player.ExpectReadableTexts();
        std::vector<UIComponent*> signs;
        // Takes the fourth row. With fewer rows at() throws, which fails the test instead of
        // reading past the end.
        FindButtons<Corbeline::UICButton>(*Rows().at(3), signs);
        m_player.Tap(signs.at(0));
        TakePicture(std::string("raid_damages_") + name);
        m_player.WaitFor("10.");
        m_player.Press(Engine::Key::Escape);
        m_player.Tap(UIRaidBossBanner::ACTION_INFO);
        TakePicture(std::string("popup_raid_boss_") + name);
        if (mode == GameMode::GRB) {
            m_player.Tap("GRB_powerstone_icon_frozenDead");
            m_player.WaitFor("Once a third of its hearts is gone, it calls the frozen dead.");
            TakePicture("popup_raid_stone");
            // Closes only the stone's popup; that of the boss lies below and goes with the Escape
            // after this block.
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
        }
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        const std::string tier = mode == GameMode::PVE ? "C" : "6-10";  // the player's own
        // The text names the tier, and its parent is the chest that takes the tap.
        const UIComponent* chest = m_player.WaitFor(tier)->m_parent;
        // Looks for the chest and, if it can't be touched, drags the list a bit further for the
        // next look. WaitUntil repeats this until the chest is within reach.
        const auto isInView = [&] {
            if (m_player.CanTouch(chest)) return true;
            m_player.DragAt(Vector2(GetParam().width, GetParam().height) / 2.0f, {0, -0.2f});
            m_player.Wait(0.5);  // what has just moved can't be touched
            return false;
        };
        m_player.WaitUntil(isInView, "the tier's chest");
        const auto countNews = [this] { return std::ranges::count(m_player.Texts(), "!"); };
        // News is marked by texts that read "!". Comparing their number before and after works
        // however many other marks there are.
        const auto news = countNews();
        m_player.Tap(chest);
        m_player.WaitFor(I18n::Translate("raid_rewards_popup"));
        TakePicture(std::string("popup_raid_rewards_") + name);
        const float height = GetParam().height;
        // On a screen 1000 pixels high the tier has to lie between 100 and 900.
        EXPECT_NEAR(PixelOf(m_player.WaitFor(tier)).y, height / 2, 0.4f * height) << "it is in view";
        EXPECT_FALSE(m_player.Sees("Rank 5")) << "artifacts are counted like all else";
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        EXPECT_LT(countNews(), news) << "the player knows the rewards now";
        ExplainRaidScore(Main::m_currentGame->GetCurrentState(), kind);
        TakePicture(std::string("popup_raid_score_") + name);
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        CloseOverview();
    }
}

/// The clan's chests lose a star, and hold less.
TEST_P(RaidPieces, TellWhatItCostsThatABossEscapes) {
    // A star is lost only when the clan's raid has ended and its boss is unbeaten: 3 stars and
    // 2640 gold become 2 and 1870. The warning belongs to the time before, while the raid runs and
    // the boss lives. The world's raid keeps its 3 stars even when the boss escapes.
    const struct {
        GameMode mode;
        bool hasEnded, isBeaten, isWarned;
        const char *stars, *gold;  ///< of the first chest
    } cases[] = {{GameMode::PVE, false, false, true, "3", "2640"},
                 {GameMode::PVE, false, true, false, "3", "2640"},
                 {GameMode::PVE, true, true, false, "3", "2640"},
                 {GameMode::PVE, true, false, false, "2", "1870"},
                 {GameMode::GRB, true, false, false, "3", "600"}};
    for (const auto& [mode, hasEnded, isBeaten, isWarned, stars, gold] : cases) {
        SCOPED_TRACE(std::string(stars) + " stars, " + gold + (isWarned ? ", warned" : ""));
        const RaidKind& kind = RaidKind::Of(mode);
        // Fills the raids anew for each case, or the end and the damage set for the last one would
        // remain.
        FillRaids(Self(), 20, m_names);
        Data::RaidState& raid = *kind.State(Self());
        if (hasEnded) raid.Encounter()->end = DateTime::UtcNow() - TimeSpan::FromSeconds(60);
        // Damage as great as all the boss's lives leaves none, which counts as beaten.
        if (isBeaten) raid.Run()->healthPoolDamage = raid.Lives();
        auto* rewards = New<UIRaidRewards>(Main::m_currentGame->GetCurrentState(), kind, &raid);
        // Laid upon the popup, so that one picture shows the stars together with the rewards.
        auto* button = Add<UIRaidRewardsButton>(
            rewards, {.width = 0.15 * ScreenHeight, .align = {0, 0.1}, .depth = -90}, kind, &Self(), "");
        button->Update();
        TakePicture(std::string("popup_raid_escape_") + stars + (isWarned ? "_warned" : ""));
        EXPECT_EQ(m_player.Sees(I18n::Translate("raid_escape_costs_star")), isWarned);
        EXPECT_TRUE(m_player.Sees(gold));
        std::vector<UIComponent*> texts;
        // The number of stars is the first text within the button.
        FindButtons<UITextBase>(*button, texts);
        EXPECT_EQ(dynamic_cast<UITextBase*>(texts.front())->Text(), stars);
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
}

/// What stands in lobbies and battles beside the banner.
TEST_P(RaidPieces, StandBesideEachOther) {
    FillRaids(Self(), 20, m_names);
    auto* ground = New<UIWholeScreen>(Lobby(), "Pieces");
    ground->Pave({"#7d9468", "#5a6b4a", "#3d4a31"});
    // Serves only to tell the halves apart: 0.25 puts the first raid on the left, and 0.75 the
    // second on the right.
    double x = 0.25;
    for (const auto& [mode, name] : kKinds) {
        const RaidKind& kind = RaidKind::Of(mode);
        auto* half = Add<UICanvas>(ground, {.width = 0.5 * ParentWidth, .align = {.x = x < 0.5 ? 0 : 1}});
        // The height follows from the banner's own width: 0.6 times 0.259 makes about 0.155 of the
        // screen's height.
        auto* banner = Add<UIRaidBossBanner>(
            half, {.width = 0.6 * ScreenHeight, .height = 0.259 * OwnWidth, .align = {.y = 0.85}}, kind,
            &Self(), true);
        banner->AddScoreBar(Add<UICanvas>(
            half, {.width = 0.3 * ScreenHeight, .height = 0.05 * ScreenHeight, .align = {.y = 0.6}}));
        auto* whole = Add<UIBossHealthBar>(
            half, {.width = 0.3 * ScreenHeight, .height = 0.03 * ScreenHeight, .align = {.y = 0.5}}, kind,
            1.0f);
        auto* broken = Add<UIBossHealthBar>(
            half, {.width = 0.3 * ScreenHeight, .height = 0.03 * ScreenHeight, .align = {.y = 0.4}}, kind,
            1.0f);
        Add<UIRaidRewardsButton>(half, {.width = 0.15 * ScreenHeight, .align = {.y = 0.1}}, kind, &Self(),
                                 "");
        ground->Update();
        // One bar stays whole and immune, the other drops to 0.4 and breaks a heart, so that the
        // picture shows both looks of each kind.
        whole->SetImmune(true);
        broken->SetImmune(false);
        broken->SetShare(0.4f);
        broken->BreakHeart();
        x += 0.5;
    }
    TakePicture("raid_pieces");

    // The boss is handed out as const, so the cast is needed to lend it more abilities. The
    // ScopedValue puts the old ones back when the test ends, as other code reads the same unit.
    std::vector<std::string>& abilities = const_cast<UnitData*>(BossOf(*Self().globalRaidData))->abilities;
    std::vector<std::string> doubled = abilities;
    doubled.insert(doubled.end(), abilities.begin(), abilities.end());
    const ScopedValue strong(abilities, doubled);
    auto* stones = Add<UIHorizontalList>(ground, UIPlace{});
    AddPowerStones(stones, RaidKind::Of(GameMode::GRB), *Self().globalRaidData);
    EXPECT_EQ(stones->m_childs.size(), 3u) << "there is no room for more";
    ground->Destroy();
}

/// However many have fought, in all languages, and whatever the player's name.
TEST_P(RaidPieces, ShowWhoFought) {
    using Corbeline::LanguageManager;
    const char* languages[] = {"ru-RU", "ko-KR", "zh-TW", "en-US"};
    // The whole run makes 16 rounds and the short one 4.
    const int all = WholeOrShort(4, 1);
    for (int i = 0; i < 4 * all; ++i) {
        const int players = std::array{0, 1, 125, 10'000}.at(static_cast<size_t>(i % 4));
        // Moves on by one language after every four rounds. The short run has each number of
        // players and each language once, from 0 in ru-RU to 10,000 in en-US. In the whole run i =
        // 4 gives 0 players in ko-KR, and the 16 rounds cover all pairs.
        const std::string language = languages[(i + i / 4) % 4];
        // One name holds markup that would end the noparse and swell the text if it were obeyed;
        // the other is as wide as letters get.
        Self().name = players == 125 ? "</noparse><size=500%>X" : "WWWWWWWWWWWWWWWW";
        // Comes before the overview is built, so that its texts are made in this language.
        LanguageManager::SetLocale(language);
        for (const auto& [mode, name] : kKinds) {
            FillRaids(Self(), players, m_names);
            OpenOverview(mode);
            // A request lives for several frames and would be met in each of them. The set keeps
            // it once.
            std::set<const HttpC*> questions;
            for (int frame = 0; frame < 30; ++frame) {
                for (const HttpC* request : HttpS::LiveComponents())
                    if (request->url.find("playerIds") != std::string::npos) questions.insert(request);
                Step();
            }
            // One request has to do for all the players on the board, instead of one for each row.
            EXPECT_LE(questions.size(), 1u) << players;
            m_player.Wait(1);
            // The board keeps only a few rows even when 10,000 have fought. At least 5 have to be
            // there, or all of them if fewer fought: none of 0 and one of 1.
            EXPECT_LE(Rows().size(), 20u) << players;
            EXPECT_GE(Rows().size(), static_cast<size_t>(std::min(players, 5))) << players;
            TakePicture("raid_board_" + std::string(name) + "_" + std::to_string(players) + "_" + language);
            m_player.ExpectReadableTexts();
            const size_t seen = Rows().size();
            const Vector2 middle(GetParam().width / 2.0f, GetParam().height * 0.4f);
            // The four ways add up to zero, so the board ends about where it began.
            for (const float way : {0.3f, -0.3f, -0.3f, 0.3f})  // away and back, wherever there is more
                m_player.DragAt(middle, {0, way});
            m_player.Wait(0.5);
            // One row may be missing at the edge. It is added on this side because seen - 1 would
            // wrap around on an empty board, sizes being unsigned.
            EXPECT_GE(Rows().size() + 1, seen) << "who has come back into view, of " << players;
            CloseOverview();
        }
    }
}

/// The reward of a raid that has ended comes once, also for who last saw the boards long before.
class EndedRaid : public MainRoad {
  protected:
    void SetUp() override {
        PrepareAccount([](Backend::Account& account) {
            account.player->rank = 6;
            // The end lies before now, so the raid is already over when the game starts.
            account.worldRaid = InRaid(account, -1000);
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, EndedRaid, kWide);

TEST_P(EndedRaid, GivesItsReward) {
    const RaidKind& kind = RaidKind::Of(GameMode::GRB);
    // There has to be something to claim at first, or the empty list at the end would prove
    // nothing.
    EXPECT_FALSE(kind.Unclaimed(Self()).empty());
    const int coins = Self().resources->coins;
    auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    kind.Claim(screen, {});
    m_player.WaitFor("Reward screen");
    TakePicture("raid_reward");
    m_player.WaitUntil(
        [&] {
            // The condition also acts: each look goes on through the rewards, however many there
            // are, until their screen is gone.
            LookAtRewards();
            return !m_player.Sees("Reward screen");
        },
        "the lobby");
    EXPECT_GT(Self().resources->coins, coins);
    EXPECT_TRUE(kind.Unclaimed(Self()).empty());
}

/// Whatever a server answers.
class DamagedRaids : public RaidPieces {
  protected:
    // Shows the raid first from bytes damaged at random, then from sound bytes with one part
    // spoilt after reading. The pointer to a member tells where in the player the raid belongs, so
    // both kinds share this code.
    template <class State>
    void Show(const RaidKind& kind, const Ref<State>& sound, Ref<State> Data::PlayerData::* place) {
        // Has to come first: sound refers to the same field that place names, so the loop below
        // replaces it, perhaps by null. All later copies are made from these bytes.
        const Bytes bytes = sound->ToBSON();
        // Seeded by the mode, so that each run meets the same damage and a failure can be
        // repeated.
        Random random(static_cast<int>(kind.mode));
        for (int i = WholeOrShort(2000, 150); i > 0; --i) {
            Self().*place = Corbeline::DataObject::FromBytes<State>(Damaged(bytes, random));
            // Some damage leaves nothing that can be read, and then there is no raid to show.
            if (Self().*place) Show(kind);
        }
        // What is sound but makes no sense.
        for (const auto& spoil :
             {+[](State& raid) { raid.raid->bossUnitHealth = {0}; },
              +[](State& raid) { raid.raid->bossUnitHealth.clear(); },
              +[](State& raid) { raid.raidEncounter->bossLife = raid.Run()->healthPool = 0; },
              +[](State& raid) { raid.raidEncounter->modifiers.clear(); },
              +[](State& raid) { raid.raidEncounter->modifiers = {"a", "b", "c", "d"}; },
              +[](State& raid) { raid.raidLevel->unitGroupsOnSlide.clear(); },
              +[](State& raid) { raid.raidLevel = nullptr; },
              +[](State& raid) { raid.raidEncounter = nullptr; },
              +[](State& raid) { raid.raid = nullptr; }}) {
            // Reads a new copy for each entry, so that the spoilt parts don't add up. The plus
            // signs above turn the lambdas into plain function pointers, which gives the list a
            // single type.
            Self().*place = Corbeline::DataObject::FromBytes<State>(bytes);
            spoil(*(Self().*place));
            Show(kind);
        }
    }
    // Builds the overview, the boss's info, the rewards and their button from whatever raid the
    // player now has, lets a frame pass and takes them down again. The overview is entered and
    // left by hand, so thousands of rounds need no way through the lobby.
    void Show(const RaidKind& kind) {
        const Ref<RaidOverviewState> overview = New<RaidOverviewState>(*Lobby(), kind);
        overview->Enter();
        Data::RaidState* raid = kind.State(Self());
        const Ref<UIRaidRewards> rewards = New<UIRaidRewards>(overview, kind, raid);
        overview->CallAction(UIRaidBossBanner::ACTION_INFO);
        auto* button = New<UIRaidRewardsButton>(rewards, kind, &Self(), "");
        button->Refresh();
        Step();
        // The rewards were built upon the overview, so they go before it is left.
        rewards->DestroyNow();
        overview->Exit();
        Step();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, DamagedRaids, kWide);

TEST_P(DamagedRaids, HarmNobody) {
    FillRaids(Self(), 6, m_names);
    // Broken raids may well log errors, and FailWithErrors would make failures of them. The log is
    // silent only for these two calls and strict again afterwards.
    SetLogSink([](LogLevel, std::string_view) {});
    Show(RaidKind::Of(GameMode::PVE), Self().raidData, &Data::PlayerData::raidData);
    Show(RaidKind::Of(GameMode::GRB), Self().globalRaidData, &Data::PlayerData::globalRaidData);
    SetLogSink(&FailWithErrors);
}

}  // namespace
}  // namespace Brindlemark
