#include "meta/army/ArmyEditState.h"

#include "battle/field/ArmyBorder.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitGroupData.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "editor/GizmoManager.h"
#include "engine/Input.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/ArmyLooksState.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/army/ItemsInventoryState.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/ArmyPowerMeter.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/LeavingPopups.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/TabbedPopup.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::GizmoManager;

namespace {

constexpr int kTicksUntilSaved = 60;

/// What stands over the field.
enum class Beside { ArmyPower, Banner, Nothing };

template <class Screen>
ArmyScreen* Make(ArmyEditState* editor, UIComponent* container) {
    return New<Screen>(editor, container);
}

/// In their order.
struct Tab {
    const char *label, *icon;
    Beside beside;
    ArmyScreen* (*make)(ArmyEditState* editor, UIComponent* container);
    /// What its badge counts.
    std::vector<NotificationManager::Kind> news;
};
using News = NotificationManager::Kind;
const Tab kTabs[] = {
    {"Units", "army_tab_icon_units", Beside::ArmyPower, &Make<ArmyUnitsState>, {News::UnitGroup, News::Skin}},
    {"artifacts",
     "army_tab_icon_artifacts",
     Beside::Nothing,
     [](ArmyEditState* editor, UIComponent* container) {
         return Lobby::Current()->MakeArtifactTab(editor, container);
     },
     {News::Artifact}},
    {"Looks",
     "army_tab_icon_looks",
     Beside::Banner,
     &Make<ArmyLooksState>,
     {News::Battlefield, News::Banner, News::Portrait, News::Title}},
    {"items", "army_tab_icon_items", Beside::Nothing, &Make<ItemsInventoryState>, {News::Tome}},
};

/// A lesson about artifacts keeps players with them, and beginners have nothing but units.
bool IsOpen(int tab) {
    using enum FtueSteps;
    const FtueManager& lessons = *GameManager::m_ftueManager;
    if (lessons.m_isTeaching && lessons.NextFtueStepIsOneOfThese({equipArtifact, attuneArtifact}))
        return tab == ArmyEditState::ARTIFACTS;
    return lessons.IsFirstFtueCompleted() || tab == ArmyEditState::UNITS;
}

}  // namespace

void ArmyEditState::OpenOn(BmState& screen, ArmySubTab tab, const std::string& unitGroup,
                           UnitGroupNode* tapped) {
    TargetSubTab = tab;
    const Ref<ShownUnit> shown = unitGroup.empty() ? nullptr : New<ShownUnit>();
    if (shown) {
        shown->group = unitGroup;
        shown->tapped = tapped;
    }
    screen.CallAction(Actions::ENTER_ARMY_EDIT_STATE, shown);
}

void ArmyEditState::Construct(const BmState& screen, ArmyEditHost* host, ShownUnit* shown) {
    BmState::Construct(screen);
    m_openedFrom = const_cast<BmState*>(&screen);
    m_shown = shown;
    m_host = host;
    RegisterActions();
}

void ArmyEditState::RegisterActions() {
    const auto onGroup = [this](const char* action, void (ArmyEditState::*verb)(UnitGroupNode*)) {
        SetAction(action, {this, [this, verb](const Any& data) {
                               if (auto* group = data.As<UnitGroupNode>()) (this->*verb)(group);
                           }});
    };
    const auto on = [this](const char* action, auto handler) { SetAction(action, {this, handler}); };
    onGroup(UnitGroupGizmo::ACTION_DELETE_UNIT, &ArmyEditState::TakeBack);
    onGroup(UnitGroupGizmo::ACTION_UNIT_DRAGGED_TO_INVENTORY, &ArmyEditState::MoveUnitFromLevelToInventory);
    on(ArmyFieldState::ACTION_SUBSTATE_CLOSED_UNIT_TOUCH, [this] { HoldField(); });
    on(UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED, [this] {
        EnableScroller(false);
        PauseInstruction();
    });
    for (const char* touch : {Actions::ACTION_HIDE_ARMY_POWER_TEXT, ArmyFieldState::ACTION_SUBSTATE_TOUCH})
        on(touch, [this] { PauseInstruction(); });
    on(UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED, [this] {
        DragEnded();
        ArmyChanged();
    });
    on(ArmyFieldState::ACTION_SUBSTATE_UNIT_SELECTED, [this] {
        UpdateArmypower();
        PauseInstruction();
        OpenTab(UNITS);
    });
    on(ArmyFieldState::ACTION_SUBSTATE_UNIT_UNSELECTED, [this] { UpdateArmypower(); });
    for (const char* exit : {ACTION_EXIT_BUTTON_PRESSED, Actions::BACK})
        on(exit, [this] { ExitPressed(); });
    for (const char* action : {Actions::ACTION_SETTINGS, Actions::ACTION_SHOW_BUTTON_SETUP,
                               Actions::ACTION_BUTTON_SETUP_LOCK_STATE})
        PassAction(action);

    const auto listen = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, event, {this, handler});
    };
    // The player rolls another army into view.
    listen(Lobby::EVENT_PRESET_SCROLL_STARTED, [this] {
        Select(nullptr);
        ShowBorder(false);
    });
    listen(Lobby::EVENT_PRESET_SCROLL_ENDED, [this] { ShowBorder(true); });
    listen(Lobby::EVENT_LEVEL_PRESET_CHANGED, [this] { ArmyChanged(); });
}

void ArmyEditState::Enter() {
    BmState::Enter();
    m_host->EditorOpened();
    // The button for that stands on the host's screen.
    static_cast<State&>(*m_host.Holder())
        .SetAction(Actions::ACTION_CLEAR_ARMY, Delegate<void()>(this, &ArmyEditState::Clear));
    UnitGroupGizmo::s_canRemove = true;
    GizmoManager::Update();  // the group that was tapped can be removed now
    ShowBorder(true);
    const GameMode mode = m_inventory->m_armySlots->m_currentArmySlotsType;
    m_defaultButtonVisibilitySetup =
        New<ButtonSetup>(LobbyButtons{.showSettings = true,
                                      .showAutospins = mode == GameMode::PVP || mode == GameMode::HUNT,
                                      .showArmyEdit = GameManager::m_ftueManager->ShowExitArmyEditButton(),
                                      .armyEditAsExit = true});
    SetupMenuButtons();
    m_inventory->m_armySlots->SetCurrentDirty();
    EndLeavingPopups();
    CreateView();
    UpdateArmypower();
    ShowMaxApIncrease();
    SoundManager::PlayUISound("/UIButtonGeneral");
}

void ArmyEditState::Execute() {
    BmState::Execute();
    CloseTabs();
    if (m_ticksUntilSaved >= 0 && !m_lifted && --m_ticksUntilSaved < 0) Save();
    if (!Engine::Input::Touches().empty()) {
        if (SelectedGroup()) PauseInstruction();  // it may be dragged to where the text stands
    } else if (std::exchange(m_isFieldHeld, false)) {
        EnableScroller(true);
    }
}

void ArmyEditState::Exit() {
    BmState::Exit();
    m_view->DestroyNow();
    if (m_shade) m_shade->DestroyNow();
    DragEnded();
    Select(nullptr);
    UnitGroupGizmo::s_canRemove = false;
    ShowBorder(false);
    Save();
    m_levelArmyPower->SetUIValue(m_levelArmyPower->GetCurrentValue());
    if (UIMenuComponents* beside = m_host->Components()) beside->DestroyArmyPower();
    if (m_currentLevel->m_currentLayer) m_currentLevel->RemoveUpgradeLevelPlaques(true);
    m_host->EditorClosed();
    m_openedFrom->SetupMenuButtons();
}

void ArmyEditState::ExitPressed() {
    if (ArmyScreen* screen = Screen(); screen && !screen->CanClose()) return;
    SoundManager::PlayUISound("/UIButtonClose");
    TouchAreaS::CancelAllTouches();
    m_stateMachine->ClearState();
}

void ArmyEditState::CreateView() {
    if (UIMenuComponents* beside = m_host->Components()) {
        m_shade =
            New<UIMainMenuBGDarkener>(beside, BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT_STRONG);
        m_shade->Update();
    }
    const double fromTop = BMUIConfig::ResourcesBarHeight + 0.0075;
    m_view = New<Corbeline::UIRootContainer>(this, false, false, true, false, "Army editor");
    auto* right = Add<Corbeline::UIContainer>(m_view,
                                              {.width = 0.5 * ScreenWidth,
                                               .margins = {0, UIMaterial::TabsMainSideWidth(), fromTop, 0},
                                               .align = {.x = 1},
                                               .depth = -60},
                                              UIConfig::StoneMaterial(), "ContainerScaleToParent");
    if (!IsOpen(TargetSubTab)) TargetSubTab = IsOpen(UNITS) ? UNITS : ARTIFACTS;
    m_tabs = New<Corbeline::UIPopupTabs>(right, UIConfig::StoneMaterial(), TargetSubTab, false);
    // Only the open one has a title, which needs more of a narrow screen.
    m_tabs->m_header->TabsControl()->m_activeTabSizeDifferenceMultiplier =
        UIManager::ScaleValueByAspectRatio(0.25f, 0.15f);
    for (int i = 0; const Tab& tab : kTabs) {
        const std::string label = I18n::Translate(tab.label);
        auto* button =
            m_tabs->AddTab(Corbeline::TabsControl::CreateContent(
                               this, [this, i](UIComponent* container) { ChangeSubState(container, i); }),
                           label, "", tab.icon, tab.icon);
        EntityManager::AddTagForEntity(button->m_entity, tab.label);
        auto* badge = Add<UICNotificationMulti>(button, {.offset = {0.1, 0.3, OwnHeight}, .depth = -6},
                                                NewNotification);
        for (const News news : tab.news)
            badge->Listen(news);
        badge->Blink(0.3f, 1);
        ++i;
    }
    AddExitButton(*m_tabs, {this, &ArmyEditState::ExitPressed});
    m_view->Update();
}

/// Until their lessons have ended.
void ArmyEditState::CloseTabs() {
    for (int tab = 0; m_tabs && tab < static_cast<int>(std::size(kTabs)); ++tab) {
        if (IsOpen(tab) != m_closedTabs.contains(tab)) continue;
        Corbeline::TabsControl* tabs = m_tabs->m_header->TabsControl();
        if (m_closedTabs.erase(tab)) {
            tabs->EnableTab(tab);
        } else {
            m_closedTabs.insert(tab);
            tabs->DisableTab(tab, GameManager::m_sharedUIAtlasGrayscaleMaterial);
        }
    }
}

void ArmyEditState::OpenTab(ArmySubTab tab) {
    if (!IsOpen(tab)) return;
    if (m_current != tab && m_view) m_tabs->m_header->TabsControl()->ChangeTab(tab);
}

void ArmyEditState::ChangeSubState(UIComponent* container, int tab) {
    if (m_current == tab) return;
    if (!m_subStateMachine) New<StateMachine>(this);
    if (m_current != NONE) {
        if (!SelectedGroup()) TouchAreaS::CancelAllTouches();  // a finger that holds one drags it on
        SoundManager::PlayUISound("/UIButtonSmall");
    }
    container->DestroyChildren();
    container->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterialWood::PopupScrollableContentWithOuterStoneDrawHandler});
    ShowBeside(tab);
    m_current = TargetSubTab = tab;
    m_subStateMachine->ChangeStateImmediately(kTabs[tab].make(this, container));
    container->Update();
}

void ArmyEditState::ShowBeside(int tab) {
    UIMenuComponents* beside = m_host->Components();
    if (!beside) return;
    const Beside wanted = kTabs[tab].beside;
    if (wanted != Beside::ArmyPower) beside->DestroyArmyPower();
    if (wanted != Beside::Banner) beside->DestroyPlayerBanner();
    if (wanted == Beside::ArmyPower) {
        beside->CreateArmyPower(m_levelArmyPower, GetArmySensitiveMaxPower());
        m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);  // tells the boost meter
    }
    if (wanted == Beside::Banner) beside->CreatePlayerBanner(GameMode::NONE, true, false);
    beside->m_armyInstructionText->UpdateArmyPowerText(true);
}

/// Who is at work on the army needn't be told what it lacks.
void ArmyEditState::PauseInstruction() const {
    constexpr int kTicks = 90;
    UIMenuComponents* beside = m_host->Components();
    UIArmyInstructionText* text = beside ? beside->m_armyInstructionText.Get() : nullptr;
    if (!text || (text->m_armyPowerTextState != ArmyPowerTextState::ArmyPointsNotSpent &&
                  text->m_armyPowerTextState != ArmyPowerTextState::Paused))
        return;
    text->ForceArmyPowerState(ArmyPowerTextState::Paused, kTicks);
    text->HideArmyPowerInstructionText();
}

ArmyScreen* ArmyEditState::Screen() const {
    State* innermost = nullptr;
    for (const StateMachine* machine = m_subStateMachine; machine && machine->GetCurrentState();
         machine = innermost->m_subStateMachine)
        innermost = machine->GetCurrentState();
    return dynamic_cast<ArmyScreen*>(innermost);
}

// --- Verbs

bool ArmyEditState::HasPowerFor(const UnitGroupData& group) const {
    return m_currentLevel->armyPower + group.cost <= GetArmySensitiveMaxPower()->GetCurrentValue();
}

UnitGroupNode* ArmyEditState::Place(Data::InventoryUnit& unit, Vector2 at) {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unit.groupName);
    if (!group || !HasPowerFor(*group) || m_inventory->IsGroupInBattlefield(unit.groupName, unit.inventoryId))
        return nullptr;
    UnitGroupNode* node = m_currentLevel->AddUnitGroup(group, unit.unitLevel, Vector3(at, 0),
                                                       m_playerData->name, unit.inventoryId, unit.Skills());
    ArmyChanged();
    NoteLesson({FtueSteps::addUnits1, FtueSteps::addUnits2, FtueSteps::addRareUnit});
    ShowLevelOf(*node, true);
    return node;
}

void ArmyEditState::TakeBack(UnitGroupNode* group) {
    SoundManager::PlayUISound("/UIRemoveUnit");
    Remove(group);
}

void ArmyEditState::Remove(UnitGroupNode* group) {
    const Ref<UnitGroupNode> held = group;
    Select(nullptr);
    m_currentLevel->RemoveUnitGroup(held);
    ArmyChanged();
    NoteLesson({FtueSteps::deleteUnitTutorial});
}

/// The server learns of it with the army.
void ArmyEditState::NoteLesson(std::initializer_list<FtueSteps> lessons) {
    const FtueManager& progress = *GameManager::m_ftueManager;
    if (progress.NextFtueStepIsOneOfThese(lessons)) m_lesson = static_cast<int>(progress.m_nextFtueStep);
}

void ArmyEditState::Clear() {
    Select(nullptr);
    m_currentLevel->RemoveAllUnits();
    SoundManager::PlayUISound("/UIButtonClear");
    ArmyChanged();
    EventS::SendEventImmidiately(EVENT_SOURCE, ARMY_CLEARED_EVENT);
}

void ArmyEditState::Select(UnitGroupNode* group) {
    ArmyFieldState::Deselect();
    if (group) {
        GizmoManager::SetSelection({group});
        GizmoManager::Update();
    }
    UpdateArmypower();
}

const UnitGroupData* ArmyEditState::SelectedGroup() const {
    const UnitGroupNode* group = ArmyFieldState::SelectedGroup();
    return group ? group->m_groupData.Get() : nullptr;
}

/// What each change of the army has in common.
void ArmyEditState::ArmyChanged() {
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
    m_currentLevel->UpdateArmyCost();
    UpdateArmypower();
    m_ticksUntilSaved = kTicksUntilSaved;
    m_inventory->m_armySlots->SetCurrentDirty();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_ARMY_CHANGED);
}

void ArmyEditState::ShowLevelOf(const UnitGroupNode& group, bool popsIn) const {
    const Data::InventoryUnit* unit = m_inventory->GetUnitItemData(group.m_groupName, group.m_inventoryId);
    if (UnitGroup* units = group.GetUnitGroup())
        units->CreateUpgradePlaque(m_inventory->CanAffordUpgradeWithFragments(unit), popsIn, false);
}

void ArmyEditState::Save() {
    m_ticksUntilSaved = -1;
    if (const std::optional<int> lesson = std::exchange(m_lesson, std::nullopt))
        return m_inventory->m_armySlots->SaveLevelFtue(true, lesson);
    m_inventory->m_armySlots->SaveCurrentLevel(false);
    m_inventory->m_armySlots->GetActiveArmySlot()->SendDirtyLevelsToServer();
}

void ArmyEditState::UpdateArmypower() {
    const int power = m_currentLevel->armyPower;
    const UnitGroupData* selected = SelectedGroup();
    m_levelArmyPower->SetCurrentValue(power);
    m_levelArmyPower->SetUIValue(power - (selected ? selected->cost : 0) + (m_lifted ? m_lifted->cost : 0));
}

void ArmyEditState::ShowMaxApIncrease() {
    constexpr int kTicks = 200;
    if (!GameManager::m_ftueManager->ShowMaxArmyPowerChange()) return;
    ObservableValue& most = *GetArmySensitiveMaxPower();
    UIMenuComponents* beside = m_host->Components();
    if (beside && most.GetUIValue() < most.GetCurrentValue())
        beside->m_armyInstructionText->ForceArmyPowerState(ArmyPowerTextState::RankUp, kTicks);
    most.SetUIValue(most.GetCurrentValue());
}

// --- Dragging

void ArmyEditState::CardLifted(UICDraggableUnit* card) {
    Select(nullptr);
    PauseInstruction();
    m_lifted = card->m_group;
    EnableScroller(false);
    UpdateArmypower();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_ARMY_CHANGED);
}

void ArmyEditState::CardDraggedToField(UICDraggableUnit* card, Vector2 at) {
    const Ref<Data::InventoryUnit> unit = card->m_lifted;
    const UnitGroupData* lifted = std::exchange(m_lifted, nullptr);
    const UIMenuComponents* beside = m_host->Components();
    UICArmyPowerMeter* meter = beside ? beside->m_powerMeterUI.Get() : nullptr;
    UnitGroupNode* group = m_host->IsFieldMoving() ? nullptr : Place(*unit, at);
    if (!group) {
        if (meter && !HasPowerFor(*card->m_group)) {
            constexpr int kTicks = 150;
            meter->OverflowWarning();
            beside->m_armyInstructionText->ForceArmyPowerState(ArmyPowerTextState::ArmyIsFull, kTicks);
        }
        m_lifted = lifted;
        card->FlyBack();
        HoldField();
        return TouchAreaS::CancelAllTouches();
    }
    TouchAreaS::RemoveTouchCameraFilter();
    if (meter) meter->m_tweenIcons = true;
    Select(group);
    for (const Ref<Corbeline::BasicGizmo>& gizmo : GizmoManager::GetParentGizmos())
        if (auto* own = dynamic_cast<UnitGroupGizmo*>(gizmo.Get())) own->TakeFinger();
    card->Drop();
}

void ArmyEditState::MoveUnitFromLevelToInventory(UnitGroupNode* group) {
    const Ref<Data::InventoryUnit> unit =
        m_inventory->GetUnitItemData(group->m_groupName, group->m_inventoryId);
    Remove(group);
    OpenTab(UNITS);
    ArmyScreen* screen = Screen();
    if (UICDraggableUnit* card = unit && screen ? screen->CardOf(*unit) : nullptr)
        card->TakeFinger(unit);
    else
        DragEnded();
}

void ArmyEditState::DragEnded() {
    TouchAreaS::RemoveTouchCameraFilter();
    EnableScroller(true);
    if (!std::exchange(m_lifted, nullptr)) return;
    UpdateArmypower();
    EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_ARMY_CHANGED);
}

void ArmyEditState::EnableScroller(bool enabled) const {
    ArmyFieldState::EnableScroller(*m_inventory->m_armySlots, enabled);
}

/// Against a finger that came for a group and not for another army, until it lifts.
void ArmyEditState::HoldField() {
    m_isFieldHeld = true;
    EnableScroller(false);
}

void ArmyEditState::ShowBorder(bool show) {
    if (m_border) m_border->Destroy();
    m_border = nullptr;
    if (!show) return;
    const ArmySlotLevelManager& armies = *m_inventory->m_armySlots;
    const bool canChangeArmy =
        armies.GetActiveArmySlot()->IsMultiSlot() && GameManager::m_ftueManager->ShowAndEnableArmySlots();
    m_border = New<ArmyBorder>(*m_currentLevel, Color(armies.GetCurrentArmySlotColor()), canChangeArmy);
}

}  // namespace Brindlemark
