/*
 * Plays whole battles to check that artifacts act on units and show on screen. The first test
 * brings its own effect class and artifact, equips it through the lobby's change event, and
 * compares a counter with the army's size. Duels writes its artifact and skills into the player's
 * data before the game starts, then fights friendly matches and looks for snow over either half.
 * Effect classes, definitions and slot configuration are global, so they have to be in place
 * before the artifact is equipped.
 */
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "engine/Scene.h"
#include "framework/EventS.h"
#include "main/MainRoad.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/battle/UIBattleState.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ArtifactMiniIcon.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

using Artifacts::ArtifactEffect;

/// Counts whom it reaches, and shows it.
class HornEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(HornEffect)
    void TakeEffectOnUnits(Unit* unit, BattleFight* battle) override {
        // Adds 1 for a unit of the player and 0 for an enemy, so the sum can be compared with the
        // player's own army alone.
        s_reached += !unit->m_enemy;
        // The id and the side together pick the icon, as both armies could carry the same
        // artifact.
        battle->SetArtifactMiniIconActivePulseState(m_artifactID, m_enemyArtifactEffect, true);
        battle->ActivationPulseOnArtifactMiniIcon(m_artifactID, m_enemyArtifactEffect);
    }
    // Static because the game makes the effect itself from the registered maker, and the test
    // holds no instance to ask. Nothing sets it back to 0, so the comparison below holds for one
    // battle in a process.
    static inline int s_reached = 0;
};

using BattleArtifacts = PlayedGame;

// The lobby and the battle each have their own menu components, so the test passes in the ones it
// wants to look at.
const ArtifactMiniIcon* IconOf(const UIMenuComponents& besideTabs) {
    return besideTabs.m_playerBanner->m_banner->GetArtifactMiniIcon("horn");
}

TEST_F(BattleArtifacts, ActForThePlayerAndShowOnTheBanner) {
    const auto* menu = m_player.WaitForState<MenuState>();
    // Makes the type name known that "effectType" in the definition below refers to.
    ArtifactEffect::Classes().push_back(MakerOf<ArtifactEffect, HornEffect>());
    Definitions::AddDefinitions(*Corbeline::DataObject::FromJSON<Data::MetaDataObject>(R"({"artifacts": [
        {"artifactId": "horn", "rarity": "silver", "primaryEffect": {"effectType": "HornEffect", "triggers": ["OnStart"]}}]})"));
    // Index 1 is the second slot. Rank 1 opens it, which leaves it as the one slot that takes the
    // horn.
    GameConfig::m_artifactSlotConfig->artifactSlots[1]->unlockRank = 1;
    auto* horn = New<Artifacts::ArtifactInventoryItem>();
    horn->artifactId = "horn";
    const auto* lobby = Main::m_currentGame->GetActiveStateOfType<BaseState>();
    lobby->m_inventory->m_playerArtifactDictionary.Set("horn", horn);
    auto* change = New<ArtifactChangedEvent>();
    change->artifactItem = horn;
    // The event's own field is the loop counter, so one event object is sent for slots 0, 1 and 2
    // in turn. Two of these attempts are refused, and the level ends up with one artifact.
    for (change->slotIndex = 0; change->slotIndex < 3; ++change->slotIndex)
        EventS::SendEventImmidiately(ArtifactChangedEvent::EVENT_SOURCE, ArtifactChangedEvent::EVENT_CHANGED,
                                     change);
    ASSERT_EQ(lobby->m_currentLevelData->artifacts.size(), 1u) << "it fits into the second slot only";
    EXPECT_TRUE(IconOf(*menu->m_menu->m_menuUIComponents));

    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const auto* battle = m_player.WaitForState<BattleState>();
    // The effect is triggered by "OnStart", so the counter is read only once the fight has ticked.
    m_player.WaitUntil([&] { return battle->m_ticks > 0; }, "the battle");
    // Equality also rules out a second run of the effect, which would count each unit twice. The
    // signed size matches the int counter.
    EXPECT_EQ(HornEffect::s_reached, std::ssize(battle->m_currentLevel->GetAllUnits()));
    const ArtifactMiniIcon* icon = IconOf(*battle->m_menu->m_menuUIComponents);
    ASSERT_TRUE(icon);
    EXPECT_TRUE(icon->m_artifactFrameActive);
    m_player.Wait(0.2);
    m_player.TakePicture("battle_artifacts");
    // Removes the last entry, which is HornEffect as long as nothing else was registered after it.
    ArtifactEffect::Classes().pop_back();
}

/// The army carries "Long Night", and all of its groups have learnt something.
class Duels : public MainRoad {
  protected:
    void SetUp() override {
        // The data has to be ready before MainRoad::SetUp, which starts the game with it.
        PreparePlayer([](Data::PlayerData& player) {
            constexpr int kRank = 7, kSlot = 2;
            RiseTo(player, kRank);
            auto* winter = New<Artifacts::ArtifactInventoryItem>();
            winter->artifactId = "longNight";
            winter->level = 3;
            winter->attunements = New<Artifacts::ArtifactAttunementValues>();
            player.resources->artifacts.emplace_back(winter);
            // A copy, so that the slot number is set on the carried artifact and the one in the
            // inventory stays without it.
            auto* carried = winter->DeepCopy<Artifacts::ArtifactInventoryItem>();
            carried->slot = kSlot;
            player.levels.front()->artifacts.emplace_back(carried);
            // Key 0 is the one that the duels look up in the opponent's groups.
            for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
                unit->attachedSkills.Set(0, New<Data::InventorySkill>("sharpBlades"));
        });
        MainRoad::SetUp();
        GoToCamp();
        m_player.Wait(1);
    }
    /// Over the half of the player, whose number is 1, or that of the opponent.
    static bool Snows(int half) {
        // Half 2 gives "Snowfall2". An object that is absent and one that is switched off both
        // count as no snow.
        const Engine::SceneObject* snow = Engine::Scene::Find("Snowfall" + std::to_string(half));
        return snow && snow->IsActiveInScene();
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Duels, kWide);

TEST_P(Duels, BringWhatTheFriendsArmyHas) {
    // The second opponent is the player's own id, so the match is against the very army prepared
    // above, with its artifact and skills. The first has neither.
    const struct {
        const char* name;
        std::string opponent;
        bool hasWinter;
    } duels[] = {{"a beginner", "Rurik", false}, {"a friend with the same army", Self().playerId, true}};
    for (const auto& [name, opponent, hasWinter] : duels) {
        SCOPED_TRACE(name);
        Lobby()->m_modeBattles->StartFriendlyMatch(opponent);
        // The reference keeps the state alive after the battle, so that IsRetired can still be
        // asked on the way home.
        const Ref<BattleState> battle = m_player.WaitForState<BattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        for (const Ref<UnitGroup>& group : battle->m_opponentLevel->GetAllUnitGroups())
            EXPECT_EQ(group->m_tomesAttachedToGroup.contains(0), hasWinter);
        EXPECT_FALSE(Snows(1) || Snows(2)) << "winter takes a while";
        m_player.WaitUntil([] { return Snows(1); }, "winter");
        // Read as soon as the first half snows, so the opponent's snow must have begun by the same
        // moment.
        EXPECT_EQ(Snows(2), hasWinter);
        m_player.Wait(2);
        TakePictureNow(hasWinter ? "long_night_both" : "long_night");
        DefeatOpponent();
        m_player.Tap("Way home");
        m_player.WaitUntil([&] { return battle->IsRetired(); }, "the camp");
        m_player.Wait(4);
        // The object itself must be gone, not just hidden, or the next duel would begin with the
        // snow of this one.
        EXPECT_FALSE(Engine::Scene::Find("Snowfall1"));
    }
}

}  // namespace
}  // namespace Brindlemark
