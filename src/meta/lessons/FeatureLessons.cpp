#include <algorithm>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitGroupData.h"
#include "data/Level.h"
#include "data/Saga.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/AbilityButton.h"
#include "meta/battle/AbilityManager.h"
#include "meta/collection/UnitTooltip.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/MenuEventsState.h"
#include "meta/field/Lobby.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/SagaBattleState.h"

namespace Brindlemark {

namespace {

// --- The saga

constexpr LessonRow kSaga[] = {
    Do(&MakeSagaArmy),
    Say("ftue_saga_introduction_0"),
    Tap(&Tagged, "Saga tab"),
    Say("ftue_saga_introduction_1"),
    Tap(&Tagged, "Saga node 1"),
    Until(),  // in that battle
};

/// The player looks at the army that waits there.
bool IsBefore(int encounter) {
    const auto* battle = Active<SagaBattleState>();
    return battle && battle->m_subState == BattleSubState::EDITING &&
           battle->m_sagaEncounter->number == encounter && !Active<ArmyEditState>();
}
constexpr LessonRow kFirstEncounter[] = {
    Say("ftue_first_saga_battle"),
    Tap(&Tagged, "Start battle"),
};
/// The lessons about spells come first, and end in the camp.
void ReturnToSaga() {
    if (!Active<MenuSagaState>())
        Lobby::Current()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::SAGA});
}
constexpr LessonRow kAboutSaga[] = {
    Do(&ReturnToSaga, 0.4f),
    Popup("ftue_saga_header", "ftue_saga_content", "tutorial_journey"),
};

/// Since the army was put up.
bool HasMovedSomebody() {
    constexpr float kFar = 0.5f;
    if (IsGroupHeld()) return false;
    const Lobby* lobby = Lobby::Current();
    const Data::LevelData* stored = lobby->m_inventory->m_armySlots->GetCurrentLevel();
    if (!stored || stored->unitGroupsOnSlide.IsNull()) return true;
    const auto isSame = [](const UnitGroupLevelInfo* a, const UnitGroupLevelInfo* b) {
        return std::abs(a->positionX - b->positionX) < kFar && std::abs(a->positionY - b->positionY) < kFar;
    };
    return !std::ranges::equal(lobby->m_currentLevel->GetSlimUnits(), *stored->unitGroupsOnSlide, isSame);
}
constexpr LessonRow kMoveUnits[] = {
    Say("ftue_move_units_before_battle"),
    Drag(&AnyGroupOnField, &PlaceInFront, 10),
    Until(&HasMovedSomebody),
    Say("ftue_move_units_before_battle_2"),
};

constexpr LessonRow kAssassins[] = {
    Say("ftue_assassin_warning"),
};

/// A knight of the dead, or whoever stands farthest back.
LessonTarget EnemyToKnow() {
    const auto rank = [](const UICUnitTooltipHandler& enemy) {
        return std::pair(enemy.Group().m_data->name == "DeathKnightGroup",
                         enemy.m_TC->transform->Position().x);
    };
    UICUnitTooltipHandler* best = nullptr;
    FindShown([&](UIComponent* c) {
        auto* enemy = dynamic_cast<UICUnitTooltipHandler*>(c);
        if (enemy && (!best || rank(*enemy) > rank(*best))) best = enemy;
        return false;
    });
    return best;
}
constexpr LessonRow kEnemies[] = {
    Say("ftue_tooltip_introduction"),
    Tap(&EnemyToKnow),
};

// --- Events

/// Not the one that was open last.
void ShowAllEvents() {
    if (auto* tab = Active<MenuEventsState>()) return tab->ShowAll();
    Lobby::Current()->m_openEvent = GameMode::NONE;
}
LessonTarget WayOutOfHunt() {
    return Active<MenuEventHuntState>() ? Tagged("Leave event") : LessonTarget();
}
constexpr LessonRow kEvents[] = {
    Do(&ShowAllEvents),
    Say("ftue_events_introduction_0"),
    Tap(&Tagged, "Event tab"),
    Say("ftue_events_introduction_1", "ftue_events_introduction_2"),
    Tap(&Tagged, "Event hunt"),
    Say("ftue_events_introduction_3"),
    Tap(&WayOutOfHunt),
    Popup("ftue_events_popup_header", "ftue_events_popup_content", "tutorial_events_unlocked"),
};

// --- Spells, which some players can cast in ranked battles

UICAbilityButton* Spell() {
    const auto* battle = Active<BattleState>();
    const AbilityManager* spells = battle ? battle->m_abilityManager.Get() : nullptr;
    return spells && !spells->m_abilityButtons.empty() ? spells->m_abilityButtons.front().Get() : nullptr;
}
LessonTarget FirstSpell() {
    return Spell() && Spell()->m_readyToUse ? Spell() : nullptr;
}
LessonTarget AmongEnemies() {
    return {Spell()->m_TAC, {BattleFight::m_areaWidth / 4, 0}, 0};
}
bool IsCasting() {
    return Spell() && Spell()->IsHeld();
}

template <AbTestGroups GROUP, bool (*IsNext)()>
bool IsTaught() {
    constexpr int kTicks = 45;  // the armies have begun to run
    const auto* battle = Active<BattleState>();
    return GameManager::m_abTestGroup == GROUP && IsNext() && battle &&
           battle->m_subState == BattleSubState::BATTLE && !battle->m_ended && battle->m_ticks > kTicks &&
           Spell() && Spell()->m_readyToUse;
}
constexpr Lesson InFight(FtueSteps step, std::span<const LessonRow> rows, bool (*isDue)()) {
    return {.step = step, .rows = rows, .where = Where::Battle, .isDue = isDue, .stopsFight = true};
}

constexpr LessonRow kArrows[] = {
    Say("ftue_ability_groupA1_1", "ftue_ability_groupA1_2"),
    Tap(&FirstSpell),
};
constexpr LessonRow kFervour[] = {
    Say("ftue_ability_groupA2_1", "ftue_ability_groupA2_2"),
    Tap(&FirstSpell),
};
constexpr LessonRow kFireball[] = {
    Say("ftue_ability_groupB1_1", "ftue_ability_groupB1_2"),
    Drag(&FirstSpell, &AmongEnemies),
    Until(&IsCasting),
};
constexpr LessonRow kSkeletons[] = {
    Say("ftue_ability_groupB2_1", "ftue_ability_groupB2_2"),
    Drag(&FirstSpell, &AmongEnemies),
    Until(&IsCasting),
};
constexpr LessonRow kCommandRanged[] = {
    Say("ftue_ability_groupC1_1", "ftue_ability_groupC1_2", "ftue_ability_groupC1_3",
        "ftue_ability_groupC1_4"),
    Drag(&FirstSpell, &AmongEnemies),
    Until(&IsCasting),
};
constexpr LessonRow kCommandMelee[] = {
    Say("ftue_ability_groupC2_1", "ftue_ability_groupC2_2", "ftue_ability_groupC2_3",
        "ftue_ability_groupC2_4"),
    Drag(&FirstSpell, &AmongEnemies),
    Until(&IsCasting),
};
constexpr LessonRow kSpellsKnown[] = {
    Say("ftue_abilities_finished_1", "ftue_abilities_finished_2"),
    Gift(),
    Until(),
};

using enum FtueSteps;
using enum AbTestGroups;
constexpr Lesson kFeatureLessons[] = {
    {sagaIntroduction, kSaga, Where::Lobby, nullptr, Lesson::Layout::Tabs},
    {sagaIntroduction, kFirstEncounter, Where::Battle, [] { return IsBefore(1); }},
    {sagaPopup, kAboutSaga},
    {editArmyBeforeBattle, kMoveUnits, Where::Battle, [] { return IsBefore(3); }},
    {noneATM, kAssassins, Where::Battle, [] { return IsBefore(5); }, Lesson::Layout::Any, true},
    {toolTipIntroduction, kEnemies, Where::Battle, [] { return IsBefore(10); }},
    {eventsIntroduction, kEvents, Where::Lobby, nullptr, Lesson::Layout::Tabs},
    InFight(abilitiesTestGroupARainOfArrows, kArrows, &IsTaught<BuffAbilities, GameManager::ShowGroupA1Ftue>),
    InFight(abilitiesTestGroupARighteousFervor, kFervour,
            &IsTaught<BuffAbilities, GameManager::ShowGroupA2Ftue>),
    InFight(abilitiesTestGroupBFireball, kFireball,
            &IsTaught<DraggableAbilities, GameManager::ShowGroupB1Ftue>),
    InFight(abilitiesTestGroupBSpawnSkeletons, kSkeletons,
            &IsTaught<DraggableAbilities, GameManager::ShowGroupB2Ftue>),
    InFight(abilitiesTestGroupCCommandRanged, kCommandRanged,
            &IsTaught<Commands, GameManager::ShowGroupC1Ftue>),
    InFight(abilitiesTestGroupCCommandMelee, kCommandMelee,
            &IsTaught<Commands, GameManager::ShowGroupC2Ftue>),
    {abilitiesTestFinished, kSpellsKnown},
};

}  // namespace

std::span<const Lesson> FeatureLessons() {
    return kFeatureLessons;
}

}  // namespace Brindlemark
