#include <algorithm>
#include <ranges>

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Artifacts.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Player.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/army/OwnedUnits.h"
#include "meta/army/SkillEditState.h"
#include "meta/army/UnitUpgradePanel.h"
#include "meta/army/UnitUpgradeState.h"
#include "meta/artifacts/ArtifactAttuneViewState.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/artifacts/ArtifactSlots.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/field/Lobby.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/Lessons.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/SkillSlots.h"

namespace Brindlemark {

using Artifacts::ArtifactInventoryItem;

namespace {

const PlayerInventoryData& Inventory() {
    return *Lobby::Current()->m_inventory;
}

bool IsNext(FtueSteps step) {
    return GameManager::m_ftueManager->NextFtueStepIsThis(step);
}

// --- Tomes

/// The player has a unit before them that can learn something.
const UIUnitDeployAndUpgrade* UnitWithOpenSlot() {
    const auto* screen = Active<UnitDeployAndUpgradeState>();
    const UIUnitDeployAndUpgrade* unit = screen ? screen->m_panel.Get() : nullptr;
    const bool isOpen = unit && unit->m_card && !unit->m_skillSlots.empty() &&
                        !unit->m_skillSlots.front().lock &&
                        !SkillEditState::FirstTomeOf(unit->m_card->m_group).empty();
    return isOpen ? unit : nullptr;
}
LessonTarget FirstSkillSlot() {
    const UIUnitDeployAndUpgrade* unit = UnitWithOpenSlot();
    return unit ? unit->m_skillSlots.front().button.Get() : nullptr;
}
constexpr LessonRow kFirstTomes[] = {
    Say("ftue_train_skill"),
    Tap(&FirstSkillSlot).Tells("FTUE_skill_tutorial_slot_clicked"),
    Say("ftue_train_skill_1"),
    Gift().Tells("FTUE_skill_tutorial_gacha_claimed"),
};

/// The first unit with an empty slot for a tome that the player has.
const Data::InventoryUnit* Learner() {
    for (const auto& [name, units] : Inventory().m_unitItemDatas) {
        const std::string_view tome = SkillEditState::FirstTomeOf(UnitDatabase::GetUnitGroup(name));
        if (tome.empty() || Inventory().TomeAmount(tome) == 0) continue;
        for (const Ref<Data::InventoryUnit>& unit : units)
            if (unit->unitLevel >= Economy::GetUnlockRankFromTomeSlot(0) && !unit->attachedSkills.Contains(0))
                return unit;
    }
    return nullptr;
}
LessonTarget UnitsTab() {
    return Active<ArmyUnitsState>() ? LessonTarget() : Tagged("Units");
}
LessonTarget LearnersCard() {
    const Data::InventoryUnit* learner = Learner();
    return learner ? UnitCard(learner->groupName) : LessonTarget();
}
LessonTarget LearnersPlace() {
    const Data::InventoryUnit* learner = Learner();
    return FindShown([learner](const UIComponent* c) {
        const auto* slot = dynamic_cast<const UICUnitSlot*>(c);
        return slot && learner && slot->m_unit && slot->m_unit->inventoryId == learner->inventoryId;
    });
}
LessonTarget FirstTome() {
    const auto* screen = Active<SkillEditState>();
    for (const char* tome : {"power_1", "protection_1"})
        if (screen && screen->StatusOf(tome) == SkillEditState::Status::CanTrain)
            return screen->CellOf(tome).Get();
    return {};
}
LessonTarget TrainButton() {
    const auto* screen = Active<SkillEditState>();
    return screen ? screen->m_train.Get() : nullptr;
}
constexpr LessonRow kTrainSkill[] = {
    Tap(&WayToArmy),
    Tap(&ArmyEditButton),
    Tap(&UnitsTab),
    Tap(&LearnersCard),
    Tap(&LearnersPlace),
    Tap(&FirstSkillSlot).Tells("FTUE_skill_tutorial_slot_clicked"),
    Say("ftue_train_skill_2"),
    Tap(&FirstTome).Tells("FTUE_skill_tutorial_tome_selected"),
    Tap(&TrainButton),
    Until(),
    Say("ftue_train_skill_3"),
};

// --- An artifact for the army

LessonTarget ArtifactsTab() {
    return Active<ArtifactInventoryState>() ? LessonTarget() : Tagged("artifacts");
}

/// The first of the player's artifacts that the army has an open slot for, and that slot.
std::pair<std::string, int> ArtifactAndSlot() {
    constexpr int kSlots = 3;
    const int rank = Lobby::Current()->m_playerData->rank;
    for (const auto& [id, item] : Inventory().m_playerArtifactDictionary)
        for (int slot = 0; slot < kSlots; ++slot)
            if (Economy::CheckIfArtifactIsValidForArtifactSlot(slot, *item, rank)) return {id, slot};
    return {};
}
LessonTarget ArtifactToCarry() {
    const auto* tab = Active<ArtifactInventoryState>();
    return tab ? tab->CellOf(ArtifactAndSlot().first) : nullptr;
}
LessonTarget SlotForIt() {
    return Tagged("Artifact slot " + IntText(ArtifactAndSlot().second + 1));
}
bool IsCarried() {
    return !Lobby::Current()->m_currentLevelData->artifacts.empty();
}
LessonTarget CarriedArtifact() {
    return FindShown([](const UIComponent* c) {
        const auto* slot = dynamic_cast<const UIArmyArtifactSlot*>(c);
        return slot && !slot->m_objectData.IsNone();
    });
}
constexpr LessonRow kCarryArtifact[] = {
    Tap(&WayToArmy),
    Tap(&ArmyEditButton),
    Tap(&ArtifactsTab),
    Say("ftue_drag_artifact_0"),
    Popup("ftue_artifact_introduction_popup_header", "ftue_artifact_introduction_content",
          "tutorial_artifacts"),
    Drag(&ArtifactToCarry, &SlotForIt),
    Until(&IsCarried),
    Tap(&CarriedArtifact),
    Until([] { return Active<SingleArtifactViewState>() != nullptr; }),
    Light({&Tagged, "What it does"}),
    Say("ftue_drag_artifact_1"),
    Light({&Calling, SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT}),
    Say("ftue_drag_artifact_2"),
    Tap(&EditorsCloseButton),
    Tap(&CloseButton),
    Popup("ftue_artifact_slots_header", "ftue_artifact_slots_content", "tutorial_artifact_slots"),
};

// --- What sleeps in artifacts

/// Chance has shown what one of them could do, or that was accepted, too.
bool IsOneAttuned(bool isAccepted) {
    for (const auto& [id, item] : Inventory().m_playerArtifactDictionary)
        if ((item->attunements && item->attunements->tier > 0) || (!isAccepted && item->pendingAttunements))
            return true;
    return false;
}
/// The player looks at one that has just risen for the first time.
bool HasArtifactRisen() {
    const auto* view = Active<ArtifactDialogState>();
    return view && view->m_inventoryItem->tier > 0 && !IsOneAttuned(false);
}
LessonTarget AttunementButton() {
    return Calling(SingleArtifactViewState::ACTION_OPEN_ATTUNEMENT_MENU);
}
constexpr LessonRow kFirstAttunement[] = {
    Do([] {}, 1),  // while it shines
    Say("ftue_attunement_introduction_0"),
    Tap(&AttunementButton),
    Say("ftue_attunement_introduction_1"),
    Gift(),
};

/// The first one for which the player can pay.
std::string ArtifactToAttune() {
    for (const auto& [id, item] : Inventory().m_playerArtifactDictionary)
        if (ArtifactAttuneViewState::GetAttuneButtonState(*item, Inventory()) ==
            ArtifactAttuneButtonStatus::CanAttune)
            return id;
    return {};
}
LessonTarget CellToAttune() {
    const auto* tab = Active<ArtifactInventoryState>();
    return tab ? tab->CellOf(ArtifactToAttune()) : nullptr;
}
constexpr LessonRow kAttune[] = {
    Tap(&WayToArmy),
    Tap(&ArmyEditButton),
    Tap(&ArtifactsTab),
    Tap(&CellToAttune),
    Tap(&AttunementButton),
    Tap(&Calling, ArtifactAttuneViewState::ACTION_ATTUNE_ARTIFACT),
    Until([] { return IsOneAttuned(false); }),
    Tap(&Calling, ArtifactAttuneViewState::ACTION_ACCEPT_ATTUNEMENT),
    Until([] { return IsOneAttuned(true); }),
    Say("ftue_attune_artifact_0"),
};

using enum FtueSteps;
constexpr Lesson kItemLessons[] = {
    {skillSlotUnlocked, kFirstTomes, Where::Lobby,
     [] { return UnitWithOpenSlot() && GameManager::m_ftueManager->IsFirstFtueCompleted(); }},
    {trainFirstSkill, kTrainSkill, Where::Lobby, [] { return IsNext(trainFirstSkill) && Learner(); }},
    {equipArtifact, kCarryArtifact, Where::Lobby,
     [] { return IsNext(equipArtifact) && !ArtifactAndSlot().first.empty(); }},
    {attunementIntroduction, kFirstAttunement, Where::Lobby, &HasArtifactRisen},
    {attuneArtifact, kAttune, Where::Lobby,
     [] { return IsNext(attuneArtifact) && (IsOneAttuned(false) || !ArtifactToAttune().empty()); }},
};

}  // namespace

std::span<const Lesson> ItemLessons() {
    return kItemLessons;
}

}  // namespace Brindlemark
