/*
 * Plays through the commander screens as a player would: upgrading, recruiting, runes, talents and
 * the experience that battles bring. Each test starts from a prepared player, drives the interface
 * by taps, drags and waits, and then compares the game's own copy of the player with the one the
 * server has stored. Because both copies exist, some tests change only the game's copy to bring
 * about a disagreement or a shortage. Requests are answered later, so results are waited for
 * before they are compared. Derived fixtures keep the same start and add a troubled server, a
 * commander of high level or whole battles.
 */
#include "data/Commanders.h"

#include "common/Economy.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Definitions.h"
#include "data/Metagame.h"
#include "framework/ServerTime.h"
#include "framework/TextMeshS.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/battle/UIBattleState.h"
#include "meta/commanders/CommanderRunesState.h"
#include "meta/commanders/CommanderState.h"
#include "meta/commanders/CommanderTalentsState.h"
#include "meta/commanders/RuneList.h"
#include "meta/commanders/RuneSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/RankButton.h"
#include "meta/widgets/Carousel.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace Brindlemark {
namespace {

// Prepares a player of rank 8 who leads with captainAda and also owns oldUlf. The amounts set here
// are the base of the sums in the tests: 20000 coins, 500 gems, 300 of windRune2 and one of
// windRune3.
class Commanders : public MainRoad {
  protected:
    void SetUp() override {
        // The player is described before MainRoad::SetUp and the wait for the lobby, so that the
        // game already starts with these possessions.
        PreparePlayer([this](Data::PlayerData& player) {
            player.mmr = player.topRewardMmr = 1200;
            player.rank = 8;
            player.resources->coins = 20000;
            player.resources->gems = 500;
            player.resources->artifactFragments.Set("prismatic", 900);
            player.resources->runes = {
                {"emberRune1", 7}, {"stoneRune1", 2}, {"windRune2", 300}, {"windRune3", 1}};
            player.resources->commanders = {Commander("captainAda", 3, 700), Commander("oldUlf", 0, 0)};
            player.resources->commanders.front()->active = true;
            // Runs last, so a derived fixture can overwrite whatever was set above.
            if (m_change) m_change(player);
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(2);
    }
    // Gives as many unspent talent points as levels, so captainAda at level 3 starts with 3 points
    // and no talents.
    static CommanderSlotConfig* Commander(const char* id, int level, int experience) {
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = id;
        commander->level = commander->talentPoints = level;
        commander->commanderXP = experience;
        return commander;
    }
    // Needs the lobby to be in front. Whoever calls it twice in one test has to leave the
    // commander screen in between.
    void Open() {
        Lobby()->CallAction(CommanderState::ACTION_OPEN);
        m_player.WaitForState<CommanderState>();
        m_player.Wait(1);
    }
    // Looks into the game's copy, not the server's, and dereferences the result at once. The
    // commander must therefore be owned already; for a new recruit, wait until FindCommander
    // returns something first.
    static const CommanderSlotConfig& Own(const char* id) {
        return *Lobby()->m_playerData->resources->FindCommander(id);
    }
    /// The server knows the same.
    void ExpectStored() {
        // Answers still under way could change either side, so they are awaited before the stored
        // player is fetched.
        WaitForAnswers();
        const Ref<Data::PlayerData> stored = Stored();
        const auto& own = Lobby()->m_playerData->resources->commanders;
        // Ends this helper when the counts differ, since the loop below uses the same index for
        // both lists.
        ASSERT_EQ(stored->resources->commanders.size(), own.size());
        // Comparing the serialized form covers level, experience, talents and runes together, and
        // it also demands the same order of commanders.
        for (size_t i = 0; i < own.size(); ++i)
            EXPECT_EQ(stored->resources->commanders[i]->ToBSON(), own[i]->ToBSON());
        EXPECT_EQ(stored->resources->coins, Lobby()->m_inventory->m_coins->GetCurrentValue());
        EXPECT_EQ(stored->resources->gems, Lobby()->m_inventory->m_gems->GetCurrentValue());
    }

    // Has to be filled before SetUp runs, which a derived fixture does in its constructor. Left
    // empty, the player stays as prepared above.
    std::function<void(Data::PlayerData&)> m_change;
};

INSTANTIATE_TEST_SUITE_P(Screens, Commanders, kAllScreensAndLobbies);

// Upgrades captainAda, then recruits a commander who isn't owned yet and checks that the lead
// passes to him.
TEST_P(Commanders, AreChosenAndRise) {
    Open();
    TakePicture("commanders_1_active");
    m_player.TapTwice(CommanderState::ACTION_UPGRADE);  // which is paid once
    m_player.WaitUntil([] { return Own("captainAda").level == 4; }, "the next level");
    OpenChests();
    // The new level brings a talent point along: 3 at the start, 4 now.
    EXPECT_EQ(Own("captainAda").talentPoints, 4);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_2_raised");

    m_player.Tap("Next commander");
    m_player.Wait(1);
    // Drags to the left within the left part of the screen, where a swipe must not turn the
    // carousel. Pages count from 0, so one tap on the next commander has led to page 1.
    m_player.DragAt({0.25f * static_cast<float>(m_screenWidth), 0.5f * static_cast<float>(m_screenHeight)},
                    {-0.7f, 0});
    m_player.Wait(1);
    EXPECT_EQ(dynamic_cast<UICarousel*>(m_player.WaitFor("Carousel"))->CurrentPage(), 1)
        << "whoever is read about stays in the middle";
    TakePicture("commanders_3_stranger");
    // Runes belong to owned commanders only, so this tap must not open their screen for a
    // stranger.
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<CommanderRunesState>());
    m_player.Tap(CommanderState::ACTION_SELECT);
    // Own would dereference null before the recruit has arrived, hence the direct look with
    // FindCommander.
    m_player.WaitUntil([] { return Lobby()->m_playerData->resources->FindCommander("brotherOswin"); }, "him");
    EXPECT_TRUE(Own("brotherOswin").active);
    EXPECT_FALSE(Own("captainAda").active);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_4_recruited");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<CommanderState>(); });
    m_player.Wait(1);
    TakePicture("commanders_5_lobby");
}

// Takes one rune slot through its whole life, from locked and empty to worn, replaced and emptied,
// with forging in between.
TEST_P(Commanders, WearAndForgeRunes) {
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    TakePicture("commanders_runes_1");
    Carry("emberRune1", "Rune slot 2");  // still locked
    EXPECT_TRUE(Own("captainAda").attachedRunes.IsEmpty());
    Carry("emberRune1", "Rune slot 1", "commanders_runes_drag");
    // Slots are labelled from 1 but stored from 0, so "Rune slot 1" is key 0 of attachedRunes.
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.Contains(0); }, "the rune");
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_runes_2_worn");
    // The slot is taken now, so dropping another rune on it asks first, and nothing changes until
    // "Replace" is tapped.
    Carry("stoneRune1", "Rune slot 1");
    TakePicture("popup_commanders_runes_3_replace");
    m_player.Tap("Replace");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.At(0)->runeId == "stoneRune1"; },
                       "the other");
    EXPECT_TRUE(m_player.Sees("windRune2")) << "made anew, the list is full at once";
    ExpectStored();
    m_player.Wait(1);

    Carry("windRune2", "Rune anvil");
    for (int i = 0; i < 4; ++i)
        m_player.Tap("More runes");
    m_player.Wait(0.5);
    TakePicture("commanders_runes_4_anvil");
    m_player.Tap(CommanderRunesState::ACTION_CRAFT);  // four don't fit
    m_player.Wait(0.5);
    // A refused craft must leave the server's amount alone, so it still has all 300.
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune2"), 300);
    m_player.Tap("Fewer runes");
    m_player.Tap(CommanderRunesState::ACTION_CRAFT);
    OpenChests();
    WaitForAnswers();
    // Three runes make one of the next rank: 300 - 3 = 297 of windRune2 and 1 + 1 = 2 of
    // windRune3.
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune2"), 297);
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune3"), 2);
    m_player.Tap("windRune2");
    m_player.Wait(0.5);
    TakePicture("commanders_runes_5_explained");
    // Closes the explanation, so that the button for removing the rune can be reached again.
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap(CommanderRunesState::ACTION_REMOVE);
    TakePicture("popup_commanders_runes_6_remove");
    m_player.Tap("Remove");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.IsEmpty(); }, "the empty slot");
    ExpectStored();
}

// Spends captainAda's 3 points on two talents and one upgrade, then buys them back with gems.
TEST_P(Commanders, LearnTalents) {
    Open();
    m_player.Tap(CommanderState::ACTION_TALENTS);
    m_player.WaitForState<CommanderTalentsState>();
    m_player.Wait(1);
    TakePicture("commanders_talents_1");
    const auto* tree = dynamic_cast<UIScrollableCanvas*>(m_player.WaitFor("Talent tree"));
    m_player.Tap("Nearer");
    EXPECT_GT(tree->Zoom(), 1);
    m_player.Tap("Farther");
    // One step nearer and one farther must cancel out exactly, otherwise the zoom would drift with
    // every pair of taps.
    EXPECT_FLOAT_EQ(tree->Zoom(), 1);
    m_player.Tap("Farther");
    EXPECT_LT(tree->Zoom(), 1);
    TakePicture("commanders_talents_1_far");
    // Returns to the zoom of 1 before talents are tapped.
    m_player.Tap("Nearer");
    m_player.Tap("longArms");
    m_player.Tap(CommanderTalentsState::ACTION_UNLOCK);  // too early
    m_player.Wait(0.5);
    EXPECT_TRUE(Own("captainAda").attachedTalents.empty());
    // The order matters: talents open up one after another, as the refused longArms has just
    // shown.
    for (const char* talent : {"battleCry", "quickFeet"}) {
        m_player.Tap(talent);
        m_player.Tap(CommanderTalentsState::ACTION_UNLOCK);
        m_player.WaitUntil([&] { return Own("captainAda").HasTalent(talent); }, talent);
    }
    // Applies to quickFeet, which is still the chosen talent after the loop.
    m_player.Tap(CommanderTalentsState::ACTION_UPGRADE);  // while its lock still breaks
    m_player.WaitUntil([] { return Own("captainAda").TalentLevel("quickFeet") == 2; }, "the upgrade");
    ExpectStored();
    m_player.Wait(2);
    // battleCry stays at its first level and quickFeet has reached its second, so both counters
    // must be visible.
    EXPECT_TRUE(m_player.Sees("1 / 5"));
    EXPECT_TRUE(m_player.Sees("2 / 5"));
    EXPECT_TRUE(m_player.Sees("Glow of the chosen talent"));
    TakePicture("commanders_talents_2_learnt");
    m_player.Tap(CommanderTalentsState::ACTION_RESET);
    TakePicture("popup_commanders_talents_3_reset");
    m_player.Tap("Reset");
    m_player.WaitUntil([] { return Own("captainAda").attachedTalents.empty(); }, "the points");
    // All 3 points come back, and the reset costs 50 gems: 500 - 50 = 450.
    EXPECT_EQ(Own("captainAda").talentPoints, 3);
    EXPECT_EQ(Lobby()->m_inventory->m_gems->GetCurrentValue(), 450);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_talents_4_anew");
}

// Checks the rules that don't depend on the shape of the screen, above all that an upgrade is paid
// exactly once, whatever happens to the request.
class CommanderOnAnyScreen : public Commanders {
  protected:
    /// Ada's fourth level: either it is there and paid once, or neither.
    void ExpectRaised(bool isRaised) {
        WaitForAnswers();
        const auto* costs = Economy::GetCommanderUpgradeConfig("common");
        const Ref<Data::PlayerData> stored = Stored();
        EXPECT_EQ(Own("captainAda").level, isRaised ? 4 : 3);
        EXPECT_EQ(stored->resources->FindCommander("captainAda")->level, isRaised ? 4 : 3);
        // GoldCost takes the level to be reached, here 4, not the level that is left behind.
        EXPECT_EQ(stored->resources->coins, 20000 - (isRaised ? static_cast<int>(costs->GoldCost(4)) : 0));
        EXPECT_EQ(Lobby()->m_inventory->m_coins->GetCurrentValue(), stored->resources->coins);
    }
    // Upgrades while only the levelup request is in trouble. With a button, the game is expected
    // to ask, and the server is mended before the answer; with nullptr, it has to get through by
    // itself.
    void RaiseDespite(const TestAnswer& trouble, const char* button) {
        Open();
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, trouble, "/v1/commander/levelup");
        // Declared after the server, so it is destroyed first: the real address is back before the
        // troubled server goes away.
        const ScopedValue troubled(address, server.Address());
        m_player.TapTwice(CommanderState::ACTION_UPGRADE);
        m_player.Press(Engine::Key::Escape);  // it stays
        if (button) {
            m_player.WaitFor(button);
            // Mended before the tap, so that the repeated request can succeed.
            server.MendAll();
            m_player.Tap(button);
        }
        m_player.WaitUntil([] { return Own("captainAda").level == 4; }, "the next level");
        OpenChests();
        ExpectRaised(true);
        // Works only if the commander screen is still open and listening, so the Escape above must
        // not have closed it.
        m_player.Tap("Next commander");
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, CommanderOnAnyScreen, kBothLobbies);

TEST_P(CommanderOnAnyScreen, RisesOnceWhenTheServerIsAway) {
    RaiseDespite({.status = 0}, "Retry");
}
TEST_P(CommanderOnAnyScreen, RisesOnceWhenTheAnswerIsLate) {
    // The answer does come, only late, so no button is expected and the game just has to wait.
    RaiseDespite({.delay = 1.5}, nullptr);
}
TEST_P(CommanderOnAnyScreen, RisesOnceWhenTheAnswerIsGarbage) {
    // The header reports success while the body can't be read. The server may already have raised
    // the level, so a retry must not be paid again.
    RaiseDespite({.body = "garbage", .headers = {{"play_status", "OK"}, {"play_hash", ""}}}, "Retry");
}

// The server has done the upgrade but the game never heard of it. After the new start both must
// agree on level 4 and a single payment.
TEST_P(CommanderOnAnyScreen, HasRisenAfterANewStartThatLostTheAnswer) {
    Open();
    LoseAnswer("/v1/commander/levelup", [this] { m_player.Tap(CommanderState::ACTION_UPGRADE); });
    ExpectRaised(true);
}

TEST_P(CommanderOnAnyScreen, CostsNothingWhenTheServerRefuses) {
    Open();
    // The game believes in a level that the server doesn't know of.
    const_cast<CommanderSlotConfig&>(Own("captainAda")).level = 4;
    m_player.Tap(CommanderState::ACTION_UPGRADE);
    m_player.Tap("OK");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<CommanderState>(); },
                       "the way back");
    // Loads the player from the server again, which replaces the invented level 4 by the true 3.
    // Without it ExpectRaised would still find the invented one.
    StartAnew();
    ExpectRaised(false);
}

// Gems gained while the chests are being opened must reach the displayed number too, not only the
// value behind it.
TEST_P(CommanderOnAnyScreen, BringsGemsThatShowAtOnce) {
    Open();
    m_player.Tap(CommanderState::ACTION_UPGRADE);
    m_player.WaitForState<GachaState>();
    ObservableValue& gems = *Lobby()->m_inventory->m_gems;
    gems.SetCurrentValue(gems.GetCurrentValue() + 15);  // as by the chests of higher levels
    OpenChests();
    m_player.Wait(4);
    // The displayed value trails the current one, hence the wait before both are compared.
    EXPECT_EQ(static_cast<int>(gems.GetUIValue()), gems.GetCurrentValue());
}

// Takes away one requirement at a time and restores it before the next, so each message has a
// single cause. Only the game's copy is changed, so the game itself must notice the lack.
TEST_P(CommanderOnAnyScreen, SaysWhatIsLacking) {
    const auto& inventory = *Lobby()->m_inventory;
    Data::PlayerData& self = *Lobby()->m_playerData;
    auto& ada = const_cast<CommanderSlotConfig&>(Own("captainAda"));
    Open();
    const auto expect = [this](const char* text) {
        SCOPED_TRACE(text);
        m_player.Tap(CommanderState::ACTION_UPGRADE);
        m_player.Wait(0.3);
        EXPECT_TRUE(m_player.Sees(text));
        m_player.Wait(2);
    };
    self.rank = 6;
    expect("Reach rank 7 first");
    self.rank = 8;
    ada.commanderXP = 100;
    expect("Your commander needs more experience. Ranked battles bring it.");
    ada.commanderXP = 700;
    inventory.m_coins->SetCurrentValue(10);
    expect("More Gold?");
    // Closes the offer of gold, which would otherwise cover the upgrade button.
    m_player.Press(Engine::Key::Escape);
    // Also needed by ExpectRaised below, which compares the displayed coins with the 20000 on the
    // server.
    inventory.m_coins->SetCurrentValue(20000);
    inventory.m_prismaticArtifactFragments->SetCurrentValue(0);
    expect("More Prismatic fragments?");
    ExpectRaised(false);
    m_player.Tap("To the shop");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<CommanderState>(); },
                       "the shop");
    m_player.Wait(2);
    TakePicture("commanders_shop");
}

/// A rune that the game knows of, and the server doesn't any more.
static AttachedRuneConfig* Wear(const CommanderSlotConfig& commander, int64_t msLeft) {
    auto* rune = New<AttachedRuneConfig>();
    rune->runeId = "emberRune1";
    rune->runeExpirationTime = DateTime::FromUnixMilliseconds(Corbeline::ServerTime::Epoch() + msLeft);
    const_cast<CommanderSlotConfig&>(commander).attachedRunes.Set(0, rune);
    return rune;
}

// A rune that ran out before the screen was opened counts as gone, so the next one goes in without
// the question about replacing.
TEST_P(CommanderOnAnyScreen, CanFillThePlaceOfARuneThatRanOutUnseen) {
    Wear(Own("captainAda"), -2000);
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    Carry("stoneRune1", "Rune slot 1");
    m_player.WaitUntil(
        [] {
            // Find gives null while the slot is empty, so the condition can be asked again and
            // again until the rune is there.
            const auto* worn = Own("captainAda").attachedRunes.Find(0);
            return worn && (*worn)->runeId == "stoneRune1";
        },
        "the next rune, without a question");
    ExpectStored();
}

// Stays on the commander screen the whole time, so the slot there has to notice by itself that the
// time is over.
TEST_P(CommanderOnAnyScreen, NoLongerWearsWhatRunsOutInSight) {
    const Ref<AttachedRuneConfig> rune = Wear(Own("captainAda"), 600'000);
    Open();
    // Looks through the neighbours of the runes button for a rune slot that shows a rune;
    // neighbours of other types fail the cast and are skipped.
    const auto wears = [this] {
        const auto isWorn = [](const UIComponent* component) {
            const auto* slot = dynamic_cast<const UIRuneSlot*>(component);
            return slot && !slot->m_runeId.empty();
        };
        return std::ranges::any_of(m_player.WaitFor(CommanderState::ACTION_RUNES)->m_parent->m_childs,
                                   isWorn);
    };
    EXPECT_TRUE(wears());
    rune->runeExpirationTime = DateTime::FromUnixMilliseconds(Corbeline::ServerTime::Epoch() - 2000);
    m_player.Wait(0.2);
    EXPECT_FALSE(wears());
}

// The same as the test before, but within the rune screen, where the button for removing must
// vanish and the slot must become free.
TEST_P(CommanderOnAnyScreen, LosesARuneWhenItsTimeIsOver) {
    const Ref<AttachedRuneConfig> rune = Wear(Own("captainAda"), 600'000);
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    EXPECT_TRUE(m_player.Sees(CommanderRunesState::ACTION_REMOVE));
    rune->runeExpirationTime = DateTime::FromUnixMilliseconds(Corbeline::ServerTime::Epoch() - 2000);
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees(CommanderRunesState::ACTION_REMOVE));
    Carry("stoneRune1", "Rune slot 1");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.Contains(0); }, "the next rune");
    ExpectStored();
}

// The rune runs out while a question about it is open. Either answer must still work without an
// error message, although there is nothing left to remove or replace.
TEST_P(CommanderOnAnyScreen, CanAnswerAboutARuneWhoseTimeIsOverMeanwhile) {
    Ref<AttachedRuneConfig> rune = Wear(Own("captainAda"), 600'000);
    // Captures the rune by reference, so after the assignment further down it ends the time of the
    // second rune, not of the first.
    const auto answer = [&](const char* button) {
        m_player.WaitFor(button);
        rune->runeExpirationTime = DateTime::FromUnixMilliseconds(Corbeline::ServerTime::Epoch() - 2000);
        m_player.Wait(0.5);
        m_player.Tap(button);
        m_player.Wait(1);
        EXPECT_FALSE(m_player.Sees("OK")) << "nothing has failed";
    };
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    m_player.Tap(CommanderRunesState::ACTION_REMOVE);
    answer("Remove");

    rune = Wear(Own("captainAda"), 600'000);
    // The second rune was put in behind the screen's back. The screen has to hear of it, or
    // dropping a rune on the slot wouldn't ask about replacing.
    Lobby()->StateDataUpdated();
    m_player.Wait(0.5);
    Carry("stoneRune1", "Rune slot 1");
    answer("Replace");
    ASSERT_TRUE(Own("captainAda").attachedRunes.Contains(0));
    EXPECT_EQ(Own("captainAda").attachedRunes.At(0)->runeId, "stoneRune1");
    ExpectStored();
}

TEST_P(CommanderOnAnyScreen, ForgesAllOfThreeHundredRunesAtOnce) {
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    Carry("windRune2", "Rune anvil");
    const Vector2 few = PixelOf(m_player.WaitFor("Fewer runes")),
                  many = PixelOf(m_player.WaitFor("More runes"));
    // Starts halfway between the two buttons and moves by their full distance, so it ends well
    // past "More runes" and pulls the amount to its maximum. Dividing by the height turns pixels
    // into the fraction that DragAt takes.
    m_player.DragAt((few + many) / 2.0f, (many - few) / static_cast<float>(m_screenHeight));
    m_player.Wait(0.3);
    m_player.Tap(CommanderRunesState::ACTION_CRAFT);
    OpenChests();
    WaitForAnswers();
    // 300 runes make 300 / 3 = 100 new ones, and with the one already owned that is 101.
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune2"), 0);
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune3"), 101);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees(CommanderRunesState::ACTION_CRAFT)) << "none is left on the anvil";
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Rune anvil");
}

// The screen must open even if the definitions know no commander at all, or only captainAda.
TEST_P(CommanderOnAnyScreen, NeedsNoOthers) {
    // The Ref keeps her definition alive through the Shutdown below, so that it can be added
    // again.
    const Ref<Artifacts::CommanderMetaData> ada = Definitions::GetCommanderMetaData("captainAda");
    for (const int all : {0, 1}) {
        SCOPED_TRACE(all);
        Definitions::Shutdown();
        Data::MetaDataObject rules;
        if (all == 1) rules.commander = {ada};
        Definitions::AddDefinitions(rules);
        Open();
        TakePicture("commanders_of_" + std::to_string(all));
        // With no commander defined there is nobody to select, so the button must be missing then.
        EXPECT_EQ(m_player.Sees(CommanderState::ACTION_SELECT), all == 1);
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<CommanderState>(); },
                           "the way back");
    }
}

// Adds 36 commanders, numbered 100 to 135, and 300 kinds of runes, numbered 100 to 399, and checks
// that the last of each can be reached.
TEST_P(CommanderOnAnyScreen, IsFoundAmongFortyAndRunesAmongThreeHundredKinds) {
    I18n::s_onMissing = nullptr;  // nobody has named them
    std::string commanders, runes;
    for (int i = 0; i < 300; ++i) {
        const std::string number = std::to_string(100 + i), comma = i > 0 ? "," : "";
        runes += comma + R"({"runeId": "rune)" + number + R"(", "runeFamily": "family)" + number +
                 R"(", "runeRarity": "common", "rank": 1, "uiAssetName": "emberRune", "isLive": true})";
        Self().resources->runes.Set("rune" + number, 33);
        // Runes go on to the end of the loop, while commanders stop after the first 36.
        if (i >= 36) continue;
        commanders += comma + R"({"commanderId": "commander)" + number +
                      R"(", "isLive": true, "asset": "oldUlf", "commanderRarity": "rare"})";
    }
    Definitions::AddDefinitions(*Ref(Corbeline::DataObject::FromJSON<Data::MetaDataObject>(
        R"({"commander": [)" + commanders + R"(], "runes": [)" + runes + "]}")));
    Open();
    // From the first of forty it takes 39 steps to the last. Having no translation, that one shows
    // the key of its title.
    for (int i = 0; i < 39; ++i) {
        m_player.Tap("Next commander");
        m_player.Wait(0.1);
    }
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("commander135_title"));
    TakePicture("commanders_forty");
    // Goes back to captainAda, as the rune screen opens only for a commander who is owned.
    for (int i = 0; i < 39; ++i)
        m_player.Tap("Previous commander");
    m_player.Wait(1);
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    // Scrolls until the last rune can be touched, and gives up after 60 drags instead of running
    // forever.
    for (int i = 0; i < 60 && !m_player.CanTouch("rune399"); ++i) {
        m_player.Drag(UIRuneList::ACTION_TAPPED, {0, 0.4f}, 0.2);
        m_player.Wait(0.2);
    }
    EXPECT_TRUE(m_player.CanTouch("rune399"));
    TakePicture("commanders_runes_many");
}

/// Those of the highest level can learn nearly all that there is.
class GreatCommander : public Commanders {
  protected:
    // The constructor runs before SetUp, so the hook is in place when the player is prepared. It
    // replaces the list of commanders, so oldUlf isn't owned here.
    GreatCommander() {
        m_change = [](Data::PlayerData& player) {
            player.rank = 13;
            player.resources->commanders = {Commander("captainAda", 10, 5)};
            player.resources->commanders.front()->active = true;
            player.resources->coins = 1'000'000;
            player.resources->artifactFragments.Set("prismatic", 100'000);
        };
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, GreatCommander, kWideAndTablet);

TEST_P(GreatCommander, ClimbsTheTreeToItsTop) {
    Open();
    TakePicture("commanders_great");
    m_player.Tap(CommanderState::ACTION_TALENTS);
    m_player.WaitForState<CommanderTalentsState>();
    m_player.Wait(1);
    // Ordered so that each talent can be unlocked by the time its turn comes; longArms, for one,
    // is refused at the start.
    const std::vector<std::string> tree = {"battleCry", "strongBodies", "quickFeet", "steadyHearts",
                                           "coldBlood", "longArms",     "ironGrip"};
    for (const std::string& talent : tree) {
        m_player.Tap(talent);
        m_player.Tap(CommanderTalentsState::ACTION_UNLOCK);
        m_player.WaitUntil([&] { return Own("captainAda").HasTalent(talent); }, talent.c_str());
        // The button vanishes at the highest level, which ends the loop. Waiting for the answer
        // keeps the next look from judging an upgrade that is still under way.
        while (m_player.Sees(CommanderTalentsState::ACTION_UPGRADE)) {
            m_player.Tap(CommanderTalentsState::ACTION_UPGRADE);
            WaitForAnswers();
            m_player.Wait(0.3);
        }
        EXPECT_EQ(Own("captainAda").TalentLevel(talent), 5);
    }
    EXPECT_EQ(Own("captainAda").talentPoints, 0);
    ExpectStored();
    m_player.Wait(2);
    TakePicture("commanders_talents_5_all");
    m_player.Tap(CommanderTalentsState::ACTION_RESET);
    m_player.Tap("Reset");
    // The reset gives back as many points as she has levels, 10.
    m_player.WaitUntil([] { return Own("captainAda").talentPoints == 10; }, "the points");
    ExpectStored();
}

TEST_P(GreatCommander, IsReadableInAllLanguages) {
    const auto& inventory = *Lobby()->m_inventory;
    // Seven digits make the amounts wide. The displayed value is set as well, so that the pictures
    // don't catch it while it is still counting up.
    for (const auto& value : {inventory.m_coins, inventory.m_gems, inventory.m_prismaticArtifactFragments}) {
        value->SetCurrentValue(1'234'567);
        value->SetUIValue(1'234'567);
    }
    // The locale is set before the screens are opened, so they are built in it. English comes last
    // and remains in force when the test ends.
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        SCOPED_TRACE(locale);
        Corbeline::LanguageManager::SetLocale(locale);
        const auto look = [&](const char* screen) {
            TakePicture(std::string("commanders_") + screen + "_" + locale);
            m_player.ExpectReadableTexts();
        };
        const auto leave = [this] {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(1);
        };
        Open();
        m_player.Tap("Next commander");
        look("all");
        m_player.Tap("Previous commander");
        m_player.Tap(CommanderState::ACTION_RUNES);
        m_player.WaitForState<CommanderRunesState>();
        look("runes");
        m_player.Tap("windRune3");
        look("rune");
        // The first closes the explanation of the rune, the second the rune screen.
        leave();
        leave();
        m_player.Tap(CommanderState::ACTION_TALENTS);
        m_player.WaitForState<CommanderTalentsState>();
        look("talents");
        leave();
        leave();
    }
}

/// What ranked battles teach whoever leads the army, which only one of the lobbies shows.
class TaughtCommander : public Commanders {
  protected:
    // Kills the player's own units, which ends the battle in a defeat. They are gathered first, so
    // that nothing Die does to the list of units can disturb the loop, and the Refs keep each unit
    // alive through its own death.
    static void LoseBattle() {
        std::vector<Ref<Unit>> own;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units)
            if (!unit->m_enemy && !unit->m_dead) own.emplace_back(unit);
        for (const Ref<Unit>& unit : own)
            unit->Die(nullptr, DamageType::Undefined, false, false, false);
    }
    // Checks that the word for the result doesn't run into the rank badge on its left. The word is
    // centred, so with a width of 0.4 of the screen it starts at 0.5 - 0.2 = 0.3, and the badge
    // must end before that.
    void ExpectBesideBadge(const char* result, const UIBattleState& menu) {
        // Looks for the word in the current language, so the locale must still be the one in which
        // the result was shown.
        const auto* word = dynamic_cast<UITextBase*>(m_player.WaitFor(I18n::Translate(result)));
        const float width = word->m_TC->transform->WorldScale().x * TextMeshS::GetTextSize(word->m_tmc).x /
                            static_cast<float>(UIManager::ScreenWidth);
        const Rect badge = menu.m_rankProgressionButton->GetRectInScreenSpace();
        EXPECT_LT(badge.x + badge.width, 0.5f - width / 2);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, TaughtCommander,
                         testing::Values(PlayedOn{1600, 900, true}, PlayedOn{1200, 900, true},
                                         PlayedOn{1900, 900, true}));

// One victory and one defeat in a row: 700 + 20 = 720, then 720 + 8 = 728 experience.
TEST_P(TaughtCommander, LearnsFromVictoriesAndDefeats) {
    int experience = 700;
    for (const bool isWon : {true, false}) {
        SCOPED_TRACE(isWon);
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        if (!isWon) Corbeline::LanguageManager::SetLocale("ru-RU");  // its word for a defeat is long
        isWon ? DefeatOpponent() : LoseBattle();
        const Ref<Data::MatchResponseDataObject> result = WaitForResult(battle);
        EXPECT_EQ(result->commanderXPGain, isWon ? 20 : 8);
        const std::string gain = isWon ? "+20" : "+8";
        m_player.WaitUntil([&] { return m_player.Sees(gain); }, "the experience");
        m_player.Wait(3);
        TakePicture(isWon ? "commanders_result_won" : "commanders_result_lost");
        ExpectBesideBadge(isWon ? "VICTORY" : "DEFEAT", *battle->m_menu);
        // Only after the check of the badge, which needs the Russian word, and before the next
        // round or the way home.
        Corbeline::LanguageManager::SetLocale("en-US");
        experience += result->commanderXPGain;
        EXPECT_EQ(Own("captainAda").commanderXP, experience);
        ExpectStored();
        ComeHome();
    }
    // The sum must come back from the server as well, not just live on in the running game.
    StartAnew();
    EXPECT_EQ(Own("captainAda").commanderXP, experience);
}

}  // namespace
}  // namespace Brindlemark
