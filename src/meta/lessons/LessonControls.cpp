#include "meta/lessons/LessonControls.h"

#include <algorithm>
#include <limits>

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/field/UnitGroupNode.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "editor/GizmoManager.h"
#include "framework/Entity.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/OwnedUnits.h"
#include "meta/army/UnitInventory.h"
#include "meta/army/UnitUpgradePanel.h"
#include "meta/army/UnitUpgradeState.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/collection/UnitCard.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/RankButton.h"
#include "meta/widgets/ArmyPowerMeter.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

namespace {

bool IsInEditor(const UIComponent* component) {
    return EntityManager::EntityHasTag(component->m_entity, "Army editor") ||
           (component->m_parent && IsInEditor(component->m_parent));
}

std::vector<Ref<UnitGroupNode>> Army(std::string_view group = {}) {
    const Lobby* lobby = Lobby::Current();
    std::vector<Ref<UnitGroupNode>> groups;
    if (!lobby || !lobby->m_currentLevel) return groups;
    for (const Ref<UnitGroupNode>& node : lobby->m_currentLevel->GetUnitGroupNodes())
        if (group.empty() || node->m_groupName == group) groups.push_back(node);
    return groups;
}

LessonTarget OnField(Vector2 place) {
    constexpr float kRadius = 1.5f;
    const ArmyFieldState* field = Active<ArmyFieldState>();
    return field ? LessonTarget(field->GetTouchArea(), place, kRadius) : LessonTarget();
}

}  // namespace

LessonTarget Tagged(std::string_view tag) {
    return FindShown([tag](const UIComponent* c) { return EntityManager::EntityHasTag(c->m_entity, tag); });
}

LessonTarget Calling(std::string_view action) {
    return FindShown(
        [action](const UIComponent* c) { return c->m_hitStateActionCall == action && c->m_TAC; });
}

// --- The lobby

LobbyBaseState* LessonLobby() {
    return Active<LobbyBaseState>();
}

LessonTarget ButtonOf(LobbyControl control) {
    const LobbyBaseState* lobby = LessonLobby();
    return lobby ? lobby->Find(control) : nullptr;
}

LessonTarget ArmyEditButton() {
    return Active<ArmyEditState>() ? LessonTarget() : ButtonOf(LobbyControl::ArmyEdit);
}

/// A battle's result has one of its own, which counts first.
LessonTarget RankButton() {
    const auto* battle = Active<BattleState>();
    if (!battle) return ButtonOf(LobbyControl::Rank);
    UICRankProgressionButton* button =
        battle->m_menu ? battle->m_menu->m_rankProgressionButton.Get() : nullptr;
    return button && !button->IsCounting() ? button : nullptr;
}

LessonTarget SeasonPathButton() {
    return ButtonOf(LobbyControl::SeasonPath);
}

LessonTarget BattleSurface() {
    const LobbyBaseState* lobby = LessonLobby();
    const bool canFight = lobby && lobby->m_currentLevel && lobby->m_currentLevel->m_isValidArmy;
    return canFight ? lobby->BattleSurface() : nullptr;
}

LessonTarget GoldPool() {
    return Tagged("Pool of coins");
}

LessonTarget BonusPointsPool() {
    return Tagged("Pool of bonusRP");
}

LessonTarget CloseButton() {
    const LessonTarget button = Tagged("Exit button");
    return button.component && !IsInEditor(button.component) ? button : LessonTarget();
}

LessonTarget EditorsCloseButton() {
    const LessonTarget button = Tagged("Exit button");
    return button.component && IsInEditor(button.component) ? button : LessonTarget();
}

// --- The army's editor

LessonTarget UnitCard(std::string_view group) {
    UIComponent* card = FindShown([group](const UIComponent* c) {
        const auto* unit = dynamic_cast<const UICUnit*>(c);
        return unit && unit->m_group->name == group;
    });
    if (!card) return {};
    // It is there once the card has come into view.
    UIComponent* unit =
        FindShownOn(card, [](const UIComponent* c) { return dynamic_cast<const UICDraggableUnit*>(c); });
    return unit ? unit : card;
}

/// By which a selected group is dragged; none for others.
static const TouchAreaC* HandleOf(const UnitGroupNode* group) {
    if (!group || group != ArmyFieldState::SelectedGroup()) return nullptr;
    for (const Ref<Corbeline::BasicGizmo>& gizmo : Corbeline::GizmoManager::GetParentGizmos())
        if (const auto* handle = dynamic_cast<const UnitGroupGizmo*>(gizmo.Get()))
            return handle->GetTouchArea();
    return nullptr;
}

static LessonTarget At(UnitGroupNode* group) {
    LessonTarget target = OnField(Vector2(group->GetPosition()));
    if (const TouchAreaC* handle = HandleOf(group); handle && target) target.field = handle;
    return target;
}

LessonTarget GroupOnField(std::string_view name) {
    constexpr size_t kThird = 2;
    const std::vector<Ref<UnitGroupNode>> groups = Army(name);
    return groups.empty() ? LessonTarget() : At(groups[std::min(groups.size() - 1, kThird)]);
}

LessonTarget AnyGroupOnField() {
    const std::vector<Ref<UnitGroupNode>> groups = Army();
    const ArmyFieldState* field = Active<ArmyFieldState>();
    if (groups.empty() || !field) return {};
    const auto height = [](const Ref<UnitGroupNode>& group) { return group->GetPosition().y; };
    UnitGroupNode* selected = ArmyFieldState::SelectedGroup();
    LessonTarget target = At(selected ? selected : std::ranges::max_element(groups, {}, height)->Get());
    target.wholeField = field->GetTouchArea();
    return target;
}

bool IsGroupHeld() {
    const TouchAreaC* handle = HandleOf(ArmyFieldState::SelectedGroup());
    return handle && !TouchAreaS::GetTouchesOnTAC(handle).empty();
}

/// In the middle of that half of the army, as far as there is room for another group.
static LessonTarget FreePlace(bool isInFront) {
    constexpr int kColumns = 4, kRows = 7;
    constexpr float kEnough = 6;
    const Lobby* lobby = Lobby::Current();
    if (!lobby || !lobby->m_currentLevel) return {};
    const std::vector<Ref<UnitGroupNode>> groups = Army();
    const Vector2 size(lobby->m_currentLevel->m_editWidth / 2, lobby->m_currentLevel->m_editHeight);
    const Vector2 corner(isInFront ? -size.x - 1 : -2 * size.x - 1, -size.y / 2),
        middle = corner + size / 2.0f;
    Vector2 best(0);
    float most = -std::numeric_limits<float>::infinity();
    for (int i = 0; i < kColumns * kRows; ++i) {
        // Not at the edge, over which tall groups would stick out.
        const Vector2 share((static_cast<float>(i % kColumns) + 1) / (kColumns + 1),
                            (static_cast<float>(i / kColumns) + 2) / (kRows + 3));
        const Vector2 place = corner + share * size;
        float room = kEnough;
        for (const Ref<UnitGroupNode>& group : groups)
            room = std::min(room, glm::distance(place, Vector2(group->GetPosition())));
        const float value = room * kEnough - glm::distance(place, middle);
        if (value <= most) continue;
        most = value;
        best = place;
    }
    return OnField(best);
}

LessonTarget PlaceInFront() {
    return FreePlace(true);
}

LessonTarget PlaceBehind() {
    return FreePlace(false);
}

/// What holds the list, which stays where it is while that scrolls.
LessonTarget AmongCards() {
    const UIComponent* list =
        FindShown([](const UIComponent* c) { return dynamic_cast<const UIUnitInventory*>(c); });
    return list ? list->m_parent.Get() : nullptr;
}

LessonTarget ArmyPower() {
    const Lobby* lobby = Lobby::Current();
    const UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    return beside ? beside->m_powerMeterUI.Get() : nullptr;
}

LessonTarget RecruitPlus() {
    return Tagged("Recruit");
}

LessonTarget RecruitButton() {
    return Calling(UIUnitUpgrade::ACTION_DEPLOY_UNIT);
}

LessonTarget FirstUnit() {
    return Calling(UICUnitSlot::ACTION_OPEN_UNIT_INFO);
}

LessonTarget UpgradeButton() {
    const auto* screen = Active<UnitDeployAndUpgradeState>();
    const Data::InventoryUnit* unit = screen ? screen->Unit() : nullptr;
    return unit && screen->m_inventory->CanAffordUpgrade(unit)
               ? Calling(UIUnitDeployAndUpgrade::ACTION_UPGRADE_UNIT)
               : LessonTarget();
}

LessonTarget WayToArmy() {
    const LessonTarget button = ButtonOf(LobbyControl::Fight);
    return button ? button : Tagged("Event pvp");
}

// --- What is done

void MakeSagaArmy() {
    const Lobby* lobby = Lobby::Current();
    lobby->m_inventory->m_armySlots->CopyRankedArmy(GameMode::SAGA,
                                                    lobby->m_maxSagaArmyPower->GetCurrentValue());
}

// --- What is so

bool NoneToRecruit(std::string_view group) {
    return !Lobby::Current()->m_inventory->CanAffordToDeployWithFragments(std::string(group));
}

bool AllInArmy(std::string_view group) {
    const PlayerInventoryData& inventory = *Lobby::Current()->m_inventory;
    const auto* units = inventory.m_unitItemDatas.Find(std::string(group));
    return !units || std::ranges::all_of(*units, [&](const Ref<Data::InventoryUnit>& unit) {
        return inventory.IsGroupInBattlefield(group, unit->inventoryId);
    });
}

}  // namespace Brindlemark
