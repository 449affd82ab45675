/*
 * Plays through the artifact screens by taps, drags and key presses, and then checks what the
 * player owns, carries and has paid. Fixtures prepare a player before the base set-up and wait for
 * the menu. From there the tests work on two copies of the data: the one the lobby shows, which
 * changes at once, and the stored one, which is read after WaitForAnswers. Pictures are taken
 * along the way. A derived fixture repeats the attunement with a server that fails or lags, and a
 * last one covers a player who owns no artifacts.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/TextMeshS.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/artifacts/ArtifactAttuneViewState.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/clans/ClanState.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/ItemDrag.h"

namespace Brindlemark {
namespace {

using Artifacts::ArtifactInventoryItem;

class ArtifactScreens : public MainRoad {
  protected:
    void SetUp() override {
        // Preparation has to precede the base set-up below, after which the game is already on its
        // way to the menu with this player.
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 5);
            player.resources->coins = 5000;
            // With these entries gone the lessons are still due: the tier-up one is dismissed with
            // "All right" at level 10, and the introduction appears for a player without
            // artifacts.
            for (const FtueSteps lesson : {FtueSteps::tierUpArtifact, FtueSteps::artifactTeaserRaidsLocked,
                                           FtueSteps::artifactTeaserRaidsUnlocked})
                std::erase(player.ftueList, static_cast<int>(lesson));
            for (const char* color : {"red", "green", "blue", "prismatic"})
                player.resources->artifactFragments.Set(color, 400);
            // Both start at level 0 and tier 0, with copies to spare for a tier-up. The
            // attunements object is created here because the tests read its rolls through the
            // pointer.
            for (const char* id : {"warHorn", "thunderDrum"}) {
                auto* item = New<ArtifactInventoryItem>();
                item->artifactId = id;
                item->amount = 3;
                item->attunements = New<Artifacts::ArtifactAttunementValues>();
                player.resources->artifacts.emplace_back(item);
            }
        });
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
    }
    // The lobby's live copy, not the stored one. The result of Find is dereferenced unchecked, so
    // the id must be in the dictionary; it can't be used once a test has emptied that.
    static const ArtifactInventoryItem& Own(const char* id) {
        return **Lobby()->m_inventory->m_playerArtifactDictionary.Find(id);
    }
    // Searches the stored player and gives null when the id is absent. Call WaitForAnswers first
    // where a change has just been made, or the record may still be the old one.
    static Ref<ArtifactInventoryItem> StoredItem(std::string_view id) {
        for (const Ref<ArtifactInventoryItem>& item : Stored()->resources->artifacts)
            if (item->artifactId == id) return item;
        return nullptr;
    }
    /// What the army carries, by slot.
    static std::string Carried(int slot) {
        const auto* item = Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(
            Lobby()->m_currentLevelData->artifacts, slot);
        // An empty slot reads as "", so joining two slots and comparing the result with "" proves
        // that both are empty.
        return item ? item->artifactId : "";
    }
    void OpenTab() {
        m_player.Tap("Artifacts of the army");
        m_player.WaitForState<ArtifactInventoryState>();
        m_player.Wait(1);
    }
    // Needs the artifact tab to be open, as the state is used without a check. The cell is looked
    // up anew on each call, so none is kept across a closing and reopening of the tab.
    static DraggableCell* CellOf(const char* id) {
        return Main::m_currentGame->GetActiveStateOfType<ArtifactInventoryState>()->CellOf(id);
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, ArtifactScreens, kAllScreens);

TEST_P(ArtifactScreens, LeadFromAnEmptySlotToAnAttunedArtifact) {
    EXPECT_TRUE(m_player.Sees("Free artifact"));
    TakePicture("artifacts_0_lobby");
    OpenTab();
    TakePicture("artifacts_1_tab");

    // A rare one doesn't fit into the first slot, nor anything into one that is still locked.
    Carry(CellOf("thunderDrum"), "Artifact slot 1", "artifacts_2_drag");
    Carry(CellOf("warHorn"), "Artifact slot 3");
    EXPECT_EQ(Carried(0) + Carried(2), "");
    Carry(CellOf("warHorn"), "Artifact slot 1");
    Carry(CellOf("thunderDrum"), "Artifact slot 2");
    EXPECT_EQ(Carried(0), "warHorn");
    EXPECT_EQ(Carried(1), "thunderDrum");
    TakePicture("artifacts_3_carried");
    // From slot to slot, where it takes the other's place; and back to the list.
    Carry("Artifact slot 1", "Artifact slot 2");
    // The rare thunderDrum can't move to the first slot in exchange, so it leaves the army, and
    // the two slots together name warHorn alone.
    EXPECT_EQ(Carried(0) + Carried(1), "warHorn");
    // Dropped on the other artifact's cell: the list takes it back without the cell having to
    // match.
    Carry("Artifact slot 2", CellOf("thunderDrum"));
    EXPECT_EQ(Carried(0) + Carried(1), "");
    Carry(CellOf("warHorn"), "Artifact slot 1");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // OpenTab isn't used here because it waits a second, in which an animation of the slot could
    // run out unnoticed. The scale is read as soon as the slot is there.
    m_player.Tap("Artifacts of the army");
    m_player.WaitForState<ArtifactInventoryState>();
    const auto* carried = dynamic_cast<ItemSlot*>(m_player.WaitFor("Artifact slot 1"));
    EXPECT_EQ(carried->m_touchTweeningComponent->m_TC->transform->LocalScale().x, 1)
        << "nobody has put it on just now";
    m_player.Wait(1);

    m_player.Tap(CellOf("warHorn"));
    m_player.Wait(1);
    TakePicture("popup_artifact_1_view");
    // Each tap must show in the lobby's copy at once, without waiting for the server. At level 10
    // the same button raises the tier instead, once the lesson is dismissed.
    for (int level = 1; level <= 10; ++level) {
        m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
        EXPECT_EQ(Own("warHorn").level, level);
    }
    m_player.Wait(2);
    TakePicture("popup_artifact_2_lesson");
    m_player.Tap("All right");
    m_player.Wait(1);
    TakePicture("popup_artifact_2_tier_up");
    m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
    m_player.Wait(3);
    TakePicture("popup_artifact_3_tier_1");
    EXPECT_EQ(Own("warHorn").tier, 1);
    m_player.Tap(SingleArtifactViewState::ACTION_INFO_BUTTON_PRESSED);
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.Sees("War Horn: 1\nPrismatic fragments: 10")) << "all that the button asks for";
    TakePicture("popup_artifact_4_info");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);

    m_player.Tap(SingleArtifactViewState::ACTION_OPEN_ATTUNEMENT_MENU);
    m_player.Wait(3);  // the badge has blinked
    TakePicture("popup_artifact_5_attunement");
    m_player.TapTwice(ArtifactAttuneViewState::ACTION_ATTUNE_ARTIFACT);  // which is paid once
    m_player.WaitFor(ArtifactAttuneViewState::ACTION_ACCEPT_ATTUNEMENT);
    m_player.Wait(1);
    TakePicture("popup_artifact_6_rolled");
    // It waits for a decision.
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    // Asserted rather than expected, since the accept button below exists only while this view is
    // open.
    ASSERT_TRUE(Main::m_currentGame->GetActiveStateOfType<ArtifactAttuneViewState>());
    m_player.Tap(ArtifactAttuneViewState::ACTION_ACCEPT_ATTUNEMENT);
    m_player.Wait(5);  // the game has said so
    TakePicture("popup_artifact_7_attuned");

    // The rolls are compared in three places below: the stored item, the lobby's inventory and the
    // army being edited. All have to agree after the decision.
    WaitForAnswers();
    const Ref<ArtifactInventoryItem> stored = StoredItem("warHorn");
    EXPECT_EQ(stored->tier, 1);
    EXPECT_FALSE(stored->pendingAttunements);
    ASSERT_EQ(stored->attunements->rolls.size(), 3u);
    EXPECT_EQ(stored->attunements->rolls, Own("warHorn").attunements->rolls);
    EXPECT_EQ(Lobby()->m_currentLevelData->artifacts.front()->attunements->rolls, stored->attunements->rolls);
    EXPECT_EQ(Lobby()->m_inventory->m_coins->GetCurrentValue(), Stored()->resources->coins);
    // The whole path costs 500 of the 5000 coins. A second charge for the double tap would leave
    // less than 4500.
    EXPECT_EQ(Stored()->resources->coins, 4500);

    // Attunement, artifact view and editor close one after the other, with a pause so that each
    // press meets the next view.
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ArmyEditState>(); });
    m_player.Wait(1);
    TakePicture("artifacts_4_lobby");
    // The army is checked in the stored player after leaving the editor, so its answers are
    // awaited once more.
    WaitForAnswers();
    ASSERT_EQ(Stored()->levels.front()->artifacts.size(), 1u);
    EXPECT_EQ(Stored()->levels.front()->artifacts.front()->tier, 1);
}

/// The editor has marks of its own only where its cards are.
TEST_P(ArtifactScreens, LeaveMarksOfUpgradesForAMoment) {
    const auto& army = Lobby()->m_currentLevel->GetAllUnitGroups();
    // Plenty of fragments for each unit, so that there are upgrades to point at.
    for (const Ref<UnitGroup>& group : army)
        Lobby()->m_inventory->GetUnitFragments(group->m_data->name)->SetCurrentValue(10'000);
    const auto countMarks = [&army] {
        // Counts groups with at least one text on their entity, so a group with several texts
        // still counts once.
        return std::ranges::count_if(army, [](const Ref<UnitGroup>& group) {
            return !EntityManager::GetComponentsByEntity<TextMeshC>(group->m_entity).empty();
        });
    };
    OpenTab();
    PointAtUpgrades(
        TheGame().GetActiveStateOfType<LobbyHomeState>());  // as at each army that is rolled into view
    EXPECT_GT(countMarks(), 0);
    m_player.Wait(4);
    EXPECT_EQ(countMarks(), 0);
    // Pointed at again, but followed by a wait of one second instead of four, so that leaving the
    // editor is what clears the marks.
    PointAtUpgrades(TheGame().GetActiveStateOfType<LobbyHomeState>());
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<ArmyEditState>(); }, "the lobby");
    m_player.Wait(1);
    EXPECT_EQ(countMarks(), 0) << "they go with the editor";
}

TEST_P(ArtifactScreens, SayWhatCantBeDone) {
    for (const char* id : {"warHorn", "thunderDrum"})
        NotificationManager::AddNotification(NotificationManager::Kind::Artifact, id);
    OpenTab();
    const auto isNew = [](const char* id) {
        // Looks through the cell's direct children by their dynamic type; a mark nested deeper
        // wouldn't be found.
        return std::ranges::any_of(CellOf(id)->m_childs, [](const UIComponent* child) {
            return dynamic_cast<const UICNotificationSingle*>(child);
        });
    };
    EXPECT_TRUE(isNew("thunderDrum"));
    EXPECT_TRUE(isNew("warHorn"));
    Carry(CellOf("warHorn"), "Artifact slot 1");
    m_player.Wait(0.5);
    EXPECT_FALSE(isNew("warHorn")) << "the mark of what the army carries stands there";
    // Not among the two artifacts given in SetUp, so its cell opens the view of something not
    // owned.
    m_player.Tap(CellOf("eagleQuiver"));
    m_player.Wait(1);
    TakePictureNow("artifacts_8_not_owned");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.7);
    // Looking at an artifact is enough to clear its mark, whereas warHorn lost its mark by being
    // carried.
    m_player.Tap(CellOf("thunderDrum"));
    m_player.Wait(0.7);
    EXPECT_FALSE(isNew("thunderDrum"));
    m_player.Tap(SingleArtifactViewState::ACTION_OPEN_ATTUNEMENT_MENU);
    m_player.Wait(1);
    m_player.TapTwice(ArtifactAttuneViewState::ACTION_ATTUNE_ARTIFACT);
    m_player.Wait(0.5);
    TakePictureNow("artifacts_5_tier_too_low");
    // thunderDrum is still at tier 0, so neither of the two taps may cost coins.
    EXPECT_EQ(Lobby()->m_inventory->m_coins->GetCurrentValue(), 5000);
}

TEST_P(ArtifactScreens, AreIntroducedToPlayersWithoutArtifacts) {
    // Empties the lobby's copy alone; the stored player keeps both artifacts.
    Lobby()->m_inventory->m_playerArtifactDictionary = {};
    m_player.Wait(0.2);
    EXPECT_FALSE(m_player.Sees("Free artifact")) << "the banner follows";
    m_player.Tap("Artifacts of the army");
    m_player.WaitForState<ArtifactInventoryState>();
    m_player.Press(Engine::Key::Escape);  // too early
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("All right"));
    TakePicture("artifacts_6_introduction");
    m_player.Tap("Find a clan");
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.7);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ClanState>());
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<ArtifactInventoryState>());
    // Coming back from the clan leads to the tab, and the introduction doesn't open a second time.
    EXPECT_FALSE(m_player.Sees("All right"));
}

/// One payment, or none where the server refuses, and always a way on.
class TroubledArtifacts : public ArtifactScreens {
  protected:
    // Brings warHorn to tier 1, attunes it through a troubled server and declines the result. A
    // null button means that the trouble passes by itself; otherwise the server is mended before
    // the button is tapped, so that the repeated request gets through.
    void AttuneDespite(const TestAnswer& trouble, const char* button) {
        OpenTab();
        m_player.Tap(CellOf("warHorn"));
        m_player.Wait(0.7);
        for (int i = 0; i < 10; ++i)
            m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
        m_player.Tap("All right");
        m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
        // Settles the level and tier requests while the address is still the usual one, leaving
        // the attunement to meet the trouble.
        WaitForAnswers();
        m_player.Tap(SingleArtifactViewState::ACTION_OPEN_ATTUNEMENT_MENU);
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, trouble, "/v1/artifact/attune");
        // Order matters: the server above is given the usual address before this line replaces it.
        // Being declared later, this is also destroyed first, while the server still exists.
        const ScopedValue troubled(address, server.Address());
        m_player.TapTwice(ArtifactAttuneViewState::ACTION_ATTUNE_ARTIFACT);
        m_player.Press(Engine::Key::Escape);  // it stays
        if (button) {
            m_player.WaitFor(button);
            server.MendAll();
            m_player.Tap(button);
        }
        m_player.Tap(ArtifactAttuneViewState::ACTION_DECLINE_ATTUNEMENT);
        WaitForAnswers();
        // Declining doesn't refund: 5000 - 500 = 4500, in the stored player and in the lobby
        // alike.
        EXPECT_EQ(Stored()->resources->coins, 4500);
        EXPECT_EQ(Lobby()->m_inventory->m_coins->GetCurrentValue(), 4500);
        EXPECT_FALSE(StoredItem("warHorn")->pendingAttunements);
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.7);
        m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
        // Levels count from 0 again after the tier-up, so one tap gives 1 and not 11. It also
        // shows that the game goes on after the trouble.
        EXPECT_EQ(Own("warHorn").level, 1);
    }
};
// Needed although the base fixture has its own instantiation, since GoogleTest doesn't pass
// parameters on to a derived suite.
INSTANTIATE_TEST_SUITE_P(WideScreen, TroubledArtifacts, kWide);

TEST_P(TroubledArtifacts, ArePaidOnceWhenTheServerIsAway) {
    AttuneDespite({.status = 0}, "Retry");
}
TEST_P(TroubledArtifacts, ArePaidOnceWhenTheAnswerIsLate) {
    AttuneDespite({.delay = 1.5}, nullptr);
}

TEST_P(TroubledArtifacts, CostNothingWhenTheServerRefuses) {
    OpenTab();
    m_player.Tap(CellOf("warHorn"));
    m_player.Wait(0.7);
    // The game believes in a level that the server doesn't know of.
    const_cast<ArtifactInventoryItem&>(Own("warHorn")).level = 5;
    // Holding the old lobby keeps it alive, so that it can still be asked whether it is retired
    // once a new one has taken over.
    const Ref<LobbyBaseState> before = Lobby();
    m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
    m_player.WaitUntil(
        [&] {
            // The message may turn up at any moment of the wait, so it is looked for on each pass.
            if (m_player.CanTouch("OK")) m_player.Tap("OK");
            return before->IsRetired();
        },
        "the new start");
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    // The invented level 5 is gone, and the 400 red fragments are untouched on both sides.
    EXPECT_EQ(Own("warHorn").level, 0);
    EXPECT_EQ(Lobby()->m_inventory->m_redArtifactFragments->GetCurrentValue(), 400);
    EXPECT_EQ(Stored()->resources->artifactFragments["red"], 400);
    OpenTab();
}

/// Who loses more often than not, and has no artifacts.
class WeakPlayers : public MainRoad {
  protected:
    void SetUp() override {
        // A static flag outlives a single test in the same process; left set, it could keep the
        // tooltip from showing.
        GameManager::shownArtifactPurchaseTooltip = false;
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 5);
            player.slidingWinRate = 30;
        });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, WeakPlayers, kWide);

TEST_P(WeakPlayers, HearWhereArtifactsAre) {
    m_player.WaitForState<MenuState>();  // there are no texts before
    // Waiting for the translated header is the whole check; no further expectation follows.
    m_player.WaitFor(I18n::Translate("artifact_purchase_tooltip_header"));
}

}  // namespace
}  // namespace Brindlemark
