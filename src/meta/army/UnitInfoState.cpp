#include "meta/army/UnitInfoState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/OwnedUnits.h"
#include "meta/army/SellItemsState.h"
#include "meta/army/UnitSkinsState.h"
#include "meta/army/UnitUpgradeState.h"
#include "meta/collection/UnitHeader.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Tooltips.h"
#include "net/Metrics.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIPaperScrollInfo.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void MenuStateUnitInfo::Construct(const ArmyScreen& above, const UnitGroupData* group,
                                  const UnitGroupNode* tapped) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_group = group;
    if (tapped) m_tapped = tapped->m_inventoryId;
    SetAction(UICUnitSlot::ACTION_OPEN_UNIT_INFO,
              {this, [this](const Any& data) { OpenUnit(data.As<Data::InventoryUnit>()); }});
    SetAction(UIUnitUpgrade::ACTION_DEPLOY_UNIT, {this, &MenuStateUnitInfo::DeployUnit});
    SetAction(UISellButton::ACTION_OPEN_SELL_ITEMS_POPUP,
              {this, [this] {
                   m_subStateMachine->ChangeState(
                       New<SellItemsState>(*this, ItemKinds::UNIT_FRAGMENT, m_group->name));
               }});
    SetAction(UnitGroupGizmo::ACTION_SELECTED_UNIT_TOUCH,
              {this, [this](const Any& data) { GroupTapped(*data.As<UnitGroupNode>()); }});
    SetAction(ArmyFieldState::ACTION_SUBSTATE_TOUCH, {this, &MenuStateUnitInfo::Close});
    const auto follow = [this](const char* action, bool MenuStateUnitInfo::* flag) {
        SetAction(action, {this, [this, flag](const std::string& key, const Any& data) {
                               TellScreen(m_parentState, key, data);
                               this->*flag = true;
                           }});
    };
    follow(ArmyFieldState::ACTION_SUBSTATE_UNIT_UNSELECTED, &MenuStateUnitInfo::m_wasUnselected);
    follow(ArmyFieldState::ACTION_SUBSTATE_UNIT_SELECTED, &MenuStateUnitInfo::m_wasSelected);
}

void MenuStateUnitInfo::Enter() {
    ArmyDialogState::Enter();
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_PRESET_SCROLL_STARTED,
                             {this, [this] { Closed(); }});
    UIFramedPopup* popup = CreatePopup(I18n::Translate(m_group->name), PopupSize::HALF_SCREEN);
    AddUnitHeader(popup, *m_group);
    AddDescription(popup->m_content);
    auto* units = Add<UICanvas>(
        popup->m_content.Get(),
        {.height = 0.7 * ParentHeight, .margins = {0.01, 0, ParentWidth}, .align = {.y = 0}, .depth = -4});
    m_units = New<UIUnitUpgrade>(units, m_editor.Get(), m_group, popup->m_popup.Get());
    AddSellButton();
    popup->Open();
    if (const UnitGroupNode* selected = ArmyFieldState::SelectedGroup();
        selected && selected->m_groupName != m_group->name)
        m_editor->Select(nullptr);
    DimOtherGroups(true);
    NotificationManager::ConsumeNotification(NotificationManager::Kind::UnitGroup, m_group->name);
}

void MenuStateUnitInfo::Exit() {
    ArmyDialogState::Exit();
    m_editor->Select(nullptr);
    ShowOtherGroups();
}

UICDraggableUnit* MenuStateUnitInfo::CardOf(const Data::InventoryUnit& unit) {
    return m_units ? m_units->CardOf(unit) : nullptr;
}

void MenuStateUnitInfo::Refresh() {
    ArmyDialogState::Refresh();
    DimOtherGroups(false);
}

void MenuStateUnitInfo::ShowChanges() {
    if (!m_units) return;
    m_units->Refresh();
    AddSellButton();
    m_sellButton->Update();
}

UnitDeployAndUpgradeState* MenuStateUnitInfo::UnitScreen() const {
    return dynamic_cast<UnitDeployAndUpgradeState*>(m_subStateMachine ? m_subStateMachine->GetCurrentState()
                                                                      : nullptr);
}

// --- The field beside it, where only this group can be touched

void MenuStateUnitInfo::DimOtherGroups(bool tween) const {
    constexpr float kDimmed = 0.35f;
    for (const Ref<UnitGroup>& group : m_currentLevel->GetAllUnitGroups()) {
        if (group->m_data->name == m_group->name) continue;
        if (tween)
            group->SetUnitsAlpha(kDimmed);
        else
            group->SetUnitsAlphaImmediately(kDimmed);
        group->DisableTouches();
        if (!group->IsBoosted()) group->RemoveUpgradeIcon(tween);
    }
}

void MenuStateUnitInfo::ShowOtherGroups() const {
    for (const Ref<UnitGroupNode>& node : m_currentLevel->GetUnitGroupNodes()) {
        UnitGroup* group = node->GetUnitGroup();
        if (!group || node->m_groupData->name == m_group->name) continue;
        group->SetUnitsAlpha(1);
        group->EnableTouches();
        m_editor->ShowLevelOf(*node, true);
    }
}

void MenuStateUnitInfo::Execute() {
    ArmyDialogState::Execute();
    const bool isSelected = std::exchange(m_wasSelected, false);
    if (std::exchange(m_wasUnselected, false) || isSelected) FollowSelection(isSelected);
}

/// A touch beside the group leads back, one of another unit of it shows that one.
void MenuStateUnitInfo::FollowSelection(bool isSelected) {
    UnitDeployAndUpgradeState* screen = UnitScreen();
    if (!isSelected) return screen ? screen->Close() : Close();
    Refresh();
    const UnitGroupNode* node = ArmyFieldState::SelectedGroup();
    Data::InventoryUnit* unit =
        node ? m_inventory->GetUnitItemData(node->m_groupName, node->m_inventoryId) : nullptr;
    if (screen && (!unit || !screen->Show(unit))) return;
    SoundManager::PlayUISound("/UIButtonSmall");
}

void MenuStateUnitInfo::GroupTapped(const UnitGroupNode& node) {
    m_editor->EnableScroller(true);  // a tap may have begun as a drag
    if (std::exchange(m_tapped, node.m_inventoryId) != node.m_inventoryId) return;
    if (UnitDeployAndUpgradeState* screen = UnitScreen()) return screen->Close();
    OpenUnit(m_inventory->GetUnitItemData(node.m_groupName, node.m_inventoryId));
}

// --- What it says

void MenuStateUnitInfo::AddDescription(UIComponent* content) {
    auto* place = Add<UICanvas>(content, {.height = 0.25 * ParentHeight,
                                          .margins = {0.02, 0.02, 0.05, 0, ParentHeight},
                                          .align = {.y = 1},
                                          .depth = -4});
    New<UIPaperScrollInfo>(place, "", I18n::Translate(m_group->name + "Description"), nullptr, 4);
    AddSkinsButton(place);
    auto* info = Add<UICButton>(place, {.width = 0.3 * ParentHeight,
                                        .height = 0.3 * ParentHeight,
                                        .margins = 0,
                                        .align = {0.01, 0.04},
                                        .depth = -25});
    info->RemoveDrawHandler();
    New<UICSpriteFitted>(info, SpriteS::GetFrame("shop_wooden_info_button"));
    info->SetHitAction({info, [info] {
                            const UICToolTip::Paragraph text{I18n::Translate("faction_tooltip_header"),
                                                             I18n::Translate("faction_tooltip_content"),
                                                             "6fc84b", "ebb11a"};
                            New<UICToolTip>(info, std::vector{text})->Open();
                        }});
}

void MenuStateUnitInfo::AddSkinsButton(UIComponent* place) {
    auto* button = Add<UICButton>(place,
                                  {.width = 0.21 * ParentWidth,
                                   .height = 0.4 * OwnWidth,
                                   .margins = 0,
                                   .align = {1, 0},
                                   .offset = {-0.25, -0.4, OwnHeight},
                                   .depth = -25},
                                  Delegate<void()>(this, [this] {
                                      m_subStateMachine->ChangeState(New<MenuStateUnitSkins>(*this, m_group));
                                  }));
    button->RemoveDrawHandler();
    auto* plate = New<UICSpriteFitted>(button, SpriteS::GetFrame("unit_skin_selection_button"));
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors = {.shadow = "231609", .gradientTop = "00FFDC", .gradientBottom = "0082D7"};
    Add<UICTextFitted>(plate, {.height = 0.5 * ParentHeight, .depth = -2}, I18n::Translate("Skins"), font);
    New<UICNotificationMulti>(button, NewNotification)
        ->ListenToUnitGroup(NotificationManager::Kind::Skin, m_group->name);
}

/// For fragments that nobody needs. Beginners need theirs for the next lesson.
void MenuStateUnitInfo::AddSellButton() {
    if (m_sellButton) m_sellButton->DestroyNow();
    m_sellButton = Add<UISellButton>(
        m_popup->m_footer, {.width = 0.13 * ParentWidth, .align = {.x = 0.97}, .depth = -25},
        m_inventory->GetUnitFragments(m_group->name)->GetCurrentValue() > 0 &&
            GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::upgradeUnit));
}

// --- What it does

void MenuStateUnitInfo::OpenUnit(Data::InventoryUnit* unit) {
    if (!unit || unit->groupName != m_group->name || !GameManager::m_ftueManager->CanUpgradeUnit() ||
        m_editor->Host()->IsFieldMoving())
        return;
    UnitGroupNode* node = m_currentLevel->GetUnitNode(unit->groupName, unit->inventoryId);
    if (node != ArmyFieldState::SelectedGroup()) m_editor->Select(node);
    m_subStateMachine->ChangeState(New<UnitDeployAndUpgradeState>(*this, unit));
}

void MenuStateUnitInfo::DeployUnit() {
    const FtueManager& lessons = *GameManager::m_ftueManager;
    // Between two lessons the army is free, and only a battle leads on.
    if (!lessons.CanDeployUnit())
        return UIForegroundText::AddDefaultFloatingTextToUIElementCenter(
            m_units, lessons.NotAbleToEditArmy() ? "disabled_for_tutorial" : "battle_before_recruiting");
    if (m_inventory->CouldDeployIfHadGold(m_group->name)) {
        SoundManager::PlayUISound("/UIError2");
        return GoToShop(this, "coins");
    }
    const Data::InventoryUnit* unit = m_inventory->DeployUnit(m_group->name);
    if (!unit)
        return UIForegroundText::AddDefaultFloatingTextToUIElementCenter(m_units,
                                                                         "unit_deploy_error_no_fragments");
    Metrics::SendUnitsUnlocked(m_inventory->m_unitItemDatas.Count());
    SoundManager::PlayUISound("/UIUnitDeploy");
    m_inventory->m_coins->SetUIValue(m_inventory->m_coins->GetCurrentValue());
    ObservableValue* fragments = m_inventory->GetUnitFragments(m_group->name);
    fragments->SetUIValue(fragments->GetCurrentValue());
    m_editor->ArmyChanged();
    m_units->ShowNewUnit();
}

}  // namespace Brindlemark
