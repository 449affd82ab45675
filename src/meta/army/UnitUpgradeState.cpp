#include "meta/army/UnitUpgradeState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/ParticleEffectManager.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/SkillEditState.h"
#include "meta/army/UnitUpgradePanel.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/collection/UnitHeader.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

void UnitDeployAndUpgradeState::Construct(const ArmyScreen& above, Data::InventoryUnit* unit) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_unit = unit;
    SetAction(UIUnitDeployAndUpgrade::ACTION_UPGRADE_UNIT, {this, &UnitDeployAndUpgradeState::Upgrade});
    SetAction(UIUnitDeployAndUpgrade::ACTION_TOME_SLOT_SELECTED,
              {this, [this](const Any& slot) {
                   m_subStateMachine->ChangeState(New<SkillEditState>(*this, m_unit.Get(), slot.Get<int>()));
               }});
    SetAction(UnitGroupGizmo::ACTION_SELECTED_UNIT_TOUCH,
              {this, [this](const std::string& action, const Any& group) {
                   m_popup->m_popup->ScaleTo({.from = 1.04f, .seconds = 0.15f, .style = TweenStyle::QuadIn});
                   m_parentState->CallAction(action, group);
               }});
    SetAction(ArmyFieldState::ACTION_SUBSTATE_TOUCH, {this, &UnitDeployAndUpgradeState::Close});
}

void UnitDeployAndUpgradeState::Enter() {
    ArmyDialogState::Enter();
    m_editor->EnableScroller(false);
    UIFramedPopup* popup = CreatePopup(I18n::Translate(m_unit->groupName), PopupSize::HALF_SCREEN);
    AddUnitHeader(popup, *UnitDatabase::GetUnitGroup(m_unit->groupName));
    CreatePanel();
    popup->Open();
}

void UnitDeployAndUpgradeState::Exit() {
    ArmyDialogState::Exit();
    m_editor->EnableScroller(true);
}

void UnitDeployAndUpgradeState::CreatePanel() {
    m_panel = New<UIUnitDeployAndUpgrade>(m_popup->m_content.Get(), m_editor.Get(), m_unit.Get(),
                                          m_popup->m_popup.Get());
}

bool UnitDeployAndUpgradeState::Show(Data::InventoryUnit* unit) {
    if (unit == m_unit) return false;
    m_unit = unit;
    m_panel->DestroyNow();
    CreatePanel();
    m_popup->Update();
    return true;
}

void UnitDeployAndUpgradeState::ShowChanges() {
    if (m_panel) m_panel->Refresh();
}

UICDraggableUnit* UnitDeployAndUpgradeState::CardOf(const Data::InventoryUnit& unit) {
    return m_panel && unit.inventoryId == m_unit->inventoryId ? m_panel->m_card.Get() : nullptr;
}

void UnitDeployAndUpgradeState::Upgrade() {
    PlayerInventoryData& inventory = *m_inventory;
    if (!inventory.CanAffordUpgrade(m_unit)) {
        SoundManager::PlayUISound("/UIError2");
        if (inventory.CouldUpdradeIfHadGold(m_unit)) return GoToShop(this, "coins");
        return UIForegroundText::AddDefaultFloatingTextToUIElementCenter(
            m_panel.Get(),
            I18n::Translate("not_enough_shards_floater", {inventory.GetNeededFragmentCount(*m_unit)}),
            {0, -0.1f}, true);
    }
    const int level = m_unit->unitLevel + 1;
    // The first slot for tomes comes with two of them.
    const FtueManager& lessons = *GameManager::m_ftueManager;
    const bool isLesson = lessons.IsFirstFtueCompleted() &&
                          !lessons.FtueStepIsFinished(FtueSteps::skillSlotUnlocked) &&
                          level == Economy::GetUnlockRankFromTomeSlot(0) &&
                          !SkillEditState::FirstTomeOf(m_panel->m_card->m_group).empty();
    inventory.UpgradeUnit(m_unit, level, isLesson);
    inventory.m_coins->SetUIValue(inventory.m_coins->GetCurrentValue());
    ObservableValue* fragments = inventory.GetUnitFragments(m_unit->groupName);
    fragments->SetUIValue(fragments->GetCurrentValue());
    m_editor->ArmyChanged();
    if (UnitGroupNode* node = m_currentLevel->GetUnitNode(m_unit->groupName, m_unit->inventoryId)) {
        m_editor->ShowLevelOf(*node, true);
        ParticleEffectManager::PlayEffectAtPosition(
            UnitGroup::IsUnitLevelAMajorThreshold(level) ? "UpgradeUnitFieldMajor" : "UpgradeUnitFieldMinor",
            node->GetUnitGroup()->m_TC->transform->Position());
    }
    SoundManager::PlayUISound("/UIUpgradeUnit_Button");
    m_panel->ShowNewLevel();
}

}  // namespace Brindlemark
