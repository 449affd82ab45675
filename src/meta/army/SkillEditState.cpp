#include "meta/army/SkillEditState.h"

#include <algorithm>
#include <ranges>

#include "base/Numbers.h"
#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/SkillReplaceState.h"
#include "meta/army/SkillWidgets.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/EraPlate.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/TomePicture.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void SkillEditState::Construct(const ArmyScreen& above, Data::InventoryUnit* unit, int slot) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_unit = unit;
    m_group = UnitDatabase::GetUnitGroup(unit->groupName);
    m_slot = slot;
    m_selected = MoreOfSkill();
    SetAction(UISkillSlot::SKILL_SLOT_BUTTON_PRESSED, {this, [this] {
                                                           if (Skill())
                                                               SoundManager::PlayUISound("/UIChangeSkin");
                                                           m_list->SetScrollPosition(0, 0);
                                                           // At once: from there the tome is looked for.
                                                           m_list->Step();
                                                           Select(MoreOfSkill());
                                                       }});
    SetAction(UISkillSlot::ACTION_OPEN_REMOVE_SKILL_MENU,
              {this, [this] {
                   m_subStateMachine->ChangeState(New<SkillReplaceState>(*this, m_unit.Get(), m_slot, ""));
               }});
    SetAction(ArmyFieldState::ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED, {this, &SkillEditState::Close});
}

void SkillEditState::Enter() {
    ArmyDialogState::Enter();
    SetFieldTouchable(false);
    UIFramedPopup* popup =
        CreatePopup(I18n::Translate("skill_slot_number", {m_slot + 1}), PopupSize::HALF_SCREEN);
    auto* top = Add<UIEraPlate>(popup->m_content,
                                {.height = 0.43 * ParentHeight, .align = {.y = 1}, .depth = -2}, false);
    m_slotPlace = Add<UICanvas>(top, {.height = 0.505 * ParentHeight,
                                      .margins = {0, 0, 0.04, 0.02, OwnHeight},
                                      .align = {.y = 1},
                                      .depth = -4});
    m_description = Add<UITomeDescriptionBlock>(top, {.height = 0.495 * ParentHeight,
                                                      .margins = {0.05, 0.05, 0.07, 0.07, OwnHeight},
                                                      .align = {.y = 0},
                                                      .depth = -4});
    auto* bottom = Add<UICanvas>(popup->m_content, {.height = 0.57 * ParentHeight, .align = {.y = 0}});
    m_list = New<Corbeline::UIContainerScrollableVertical>(bottom, nullptr, "ContainerVerticalScroll");
    m_list->CreateTopAndBottomGradients(-6);
    m_list->SetHitAction({this, [this] { Select(""); }});
    m_list->PreventHit(true, false);  // by scrolling
    AddEraTimer(popup->m_footer);
    ShowSlot();
    ShowTomes();
    popup->Open();
    Select(m_selected);
}

void SkillEditState::Exit() {
    ArmyDialogState::Exit();
    SetFieldTouchable(true);
}

const Data::InventorySkill* SkillEditState::Skill() const {
    const Ref<Data::InventorySkill>* skill = m_unit->attachedSkills.Find(m_slot);
    return skill ? skill->Get() : nullptr;
}

std::string SkillEditState::MoreOfSkill() const {
    const Data::InventorySkill* skill = Skill();
    return skill && m_inventory->TomeAmount(skill->tomeId) > 0 ? skill->tomeId : "";
}

/// All that fit into the slot, those that the player has first. Those of earlier seasons stay once they were
/// there.
std::vector<std::string> SkillEditState::Tomes() const {
    std::vector<std::string> tomes;
    for (const Data::TomeDataObject* tome : UnitDatabase::GetTomes()) {
        const auto type = UnitGroupData::GetSlotTypeForString(tome->tomeClass);
        const bool isListed = m_playerData->resources->tomes.Contains(tome->tomeId) ||
                              UnitDatabase::IsThisSeasonalPowerAvailableThisSeason(tome->tomeId);
        if (isListed && std::ranges::count(m_group->GetSlotTypesForIndex(m_slot), type) > 0 &&
            tome->unlockRank <= m_playerData->rank)
            tomes.push_back(tome->tomeId);
    }
    std::ranges::stable_sort(tomes, [this](const std::string& a, const std::string& b) {
        return Data::TomeDataObject::Compare(a, m_inventory->TomeAmount(a), b, m_inventory->TomeAmount(b)) <
               0;
    });
    return tomes;
}

SkillEditState::Status SkillEditState::StatusOf(const std::string& tomeId) const {
    const int amount = m_inventory->TomeAmount(tomeId);
    if (tomeId.empty() || amount == 0) return Status::Nothing;
    std::vector<const Data::TomeDataObject*> others;
    for (const auto& [slot, skill] : m_unit->attachedSkills)
        if (slot != m_slot && skill) others.push_back(UnitDatabase::GetTome(skill->tomeId));
    const Data::UnitGroupDataObject* group = Definitions::GetUnitGroup(m_unit->groupName);
    if (!UnitDatabase::GetTome(tomeId)->CanBeLearnt(*group, m_slot, m_playerData->rank, others))
        return Status::Nothing;
    if (const Data::InventorySkill* skill = Skill())
        return skill->tomeId == tomeId ? Status::Nothing : Status::CanReplace;
    return amount < Economy::GetTomeUpgradeAmountForLevel(0) ? Status::TooFew : Status::CanTrain;
}

std::string_view SkillEditState::FirstTomeOf(const UnitGroupData* group) {
    using enum UnitGroupData::TOME_TYPE;
    if (!group || group->NumberOfValidSkillSlots() == 0) return {};
    const auto& types = group->GetSlotTypesForIndex(0);
    if (std::ranges::count(types, OFFENSIVE) > 0) return "power_1";
    return std::ranges::count(types, DEFENSIVE) > 0 ? "protection_1" : "";
}

// --- What it shows

void SkillEditState::ShowChanges() {
    ShowTomes();
    m_list->Update();
    Select(m_selected);
}

void SkillEditState::ShowSlot() {
    m_slotPlace->DestroyChildren();
    const Data::InventorySkill* skill = Skill();
    m_slotView = New<UISkillSlot>(m_slotPlace, *m_group, m_slot, skill ? skill->tomeId : "");
}

void SkillEditState::ShowTomes() {
    UIComponent* list = m_list->m_vertiList;
    list->DestroyChildren();
    m_cells.clear();
    const std::vector<std::string> tomes = Tomes();
    if (tomes.empty()) {
        Add<Corbeline::UICTextbox>(list, {.width = 0.9 * ParentWidth, .height = 0.2 * OwnWidth, .depth = -10},
                                   I18n::Translate("no_suitable_tomes_available"),
                                   UIConfig::WoodMaterial()->GetHeaderFontData(), Align::Center);
        return;
    }
    // In the order of the signs beside the slot, from the top.
    for (const UnitGroupData::TOME_TYPE type : m_group->GetSlotTypesForIndex(m_slot) | std::views::reverse) {
        std::vector<std::string> ofKind;
        std::ranges::copy_if(tomes, std::back_inserter(ofKind), [type](const std::string& id) {
            return UnitGroupData::GetSlotTypeForString(UnitDatabase::GetTome(id)->tomeClass) == type;
        });
        Add<UISkillTypeIcon>(
            AddGridHeader(list,
                          std::string("seasonal_powers_inventory_category_header_") +
                              UITomePicture::GetNameOfSlotType(type),
                          {.left = 2.1f}),
            {.width = 1 * OwnHeight, .height = 0.62 * ParentHeight, .align = {0.015, 0.25}, .depth = -2},
            type);
        AddGrid(list, 5, ofKind, [this](UIComponent* row, const std::string& id) { return AddCell(row, id); },
                {.cellHeight = 1.35 * OwnWidth});
    }
    AddGridEnd(list);
}

UIComponent* SkillEditState::AddCell(UIComponent* row, const std::string& tomeId) {
    auto* cell = New<UICButton>(row, Delegate<void()>(this, [this, tomeId] {
                                    if (tomeId == m_selected) return;
                                    SoundManager::PlayUISound("/UIChangeSkin");
                                    Select(tomeId);
                                }));
    cell->SetMargins(0);
    cell->RemoveDrawHandler();
    EntityManager::AddTagForEntity(cell->m_entity, tomeId);
    const int amount = m_inventory->TomeAmount(tomeId);
    auto* place = Add<UICanvas>(cell, {.height = 1 * OwnWidth, .align = {.y = 1}});
    auto* picture = New<UITomePicture>(place, tomeId);
    picture->SetUsable(amount > 0 &&
                       (StatusOf(tomeId) != Status::Nothing || (Skill() && Skill()->tomeId == tomeId)));
    if (amount > 0)
        Add<UICTextFitted>(cell, {.height = 0.2 * ParentHeight, .align = {.y = 0.06}, .depth = -6},
                           "x" + IntText(amount), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_cells.push_back({tomeId, cell, picture});
    return cell;
}

void SkillEditState::ShowDescription() {
    const Data::InventorySkill* skill = Skill();
    const std::string inSlot = skill ? skill->tomeId : "";
    const std::string& shown = m_selected.empty() ? inSlot : m_selected;
    if (shown.empty()) {
        const auto isThere = [this](const Cell& cell) { return m_inventory->TomeAmount(cell.tomeId) > 0; };
        return m_description->ShowPrompt(m_cells.empty() || std::ranges::any_of(m_cells, isThere)
                                             ? "select_tome"
                                             : "no_suitable_tomes_available");
    }
    TomeDescription::Slots slots{};
    for (const auto& [slot, learnt] : m_unit->attachedSkills)
        if (learnt) slots.at(static_cast<size_t>(slot)) = UnitDatabase::GetTome(learnt->tomeId);
    m_description->ShowTome(shown, TomeDescription::TextFor(inSlot, shown, m_group, slots, m_slot));
}

// --- Choosing and training

Handle<UIComponent> SkillEditState::CellOf(const std::string& tomeId) const {
    const auto cell = std::ranges::find(m_cells, tomeId, &Cell::tomeId);
    return cell == m_cells.end() ? Handle<UIComponent>() : cell->place;
}

void SkillEditState::Select(const std::string& tomeId) {
    m_selected = tomeId;
    if (m_train) m_train->DestroyNow();
    if (m_mark) m_mark->DestroyNow();
    const auto cell = std::ranges::find(m_cells, tomeId, &Cell::tomeId);
    if (cell != m_cells.end() && cell->place) {
        auto* mark = Add<UICSpriteFitted>(
            cell->place,
            {.width = 1.05 * ParentWidth, .height = 1 * OwnWidth, .align = {.y = 1}, .depth = -12},
            SpriteS::GetFrame("inventory_selection"));
        mark->FadeTo({.to = 1, .from = 0, .seconds = 0.2f, .then = {mark, [mark] {
                                                                        mark->FadeTo({.to = 0.5f,
                                                                                      .seconds = 0.2f,
                                                                                      .after = 0.15f});
                                                                    }}});
        m_mark = mark;
        if (StatusOf(tomeId) != Status::Nothing) AddTrainButton(*cell);
    }
    m_slotView->ShowOffered(StatusOf(tomeId) == Status::CanReplace ? tomeId : "");
    if (cell != m_cells.end()) {
        if (m_mark) m_mark->Update();
        if (m_train) m_train->Update();
        BringIntoView(*cell->place);
    }
    ShowDescription();
}

void SkillEditState::AddTrainButton(const Cell& cell) {
    const Status status = StatusOf(cell.tomeId);
    auto* button = Add<UICButton>(cell.place,
                                  {.width = 1 * ParentWidth,
                                   .height = 0.45 * OwnWidth,
                                   .margins = 0,
                                   .align = {.y = 0},
                                   .offset = {0, -0.95, OwnHeight},
                                   .depth = -25},
                                  Delegate<void()>(this, &SkillEditState::Train));
    button->SetNeedsPause(NeedsPause::AfterEnds);
    UIButtonDrawer::DrawButton(
        button, status == Status::TooFew ? ButtonColorScheme::GrayScale : ButtonColorScheme::Green,
        ButtonBevelSize::Small, ButtonEdgeSize::Small);
    Add<UICTextFitted>(
        button, {.width = 0.9 * ParentWidth, .height = 0.75 * ParentHeight},
        I18n::Translate(status == Status::CanReplace ? "seasonal_power_inventory_replace_button_label"
                                                     : "tome_train"),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_train = button;
}

/// With the button that hangs below it.
void SkillEditState::BringIntoView(const UIComponent& cell) const {
    const auto top = [](const UIComponent& c) {
        return c.m_TC->transform->Position().y + c.GetActualHeight() / 2;
    };
    constexpr float kRoom = 25;
    const UIComponent& lowest = m_train ? static_cast<const UIComponent&>(*m_train) : cell;
    const float upper = top(cell) + kRoom, lower = top(lowest) - lowest.GetActualHeight() - kRoom;
    const float half = m_list->GetActualHeight() / 2, middle = m_list->WindowTC()->transform->Position().y;
    const float by = upper > middle + half   ? upper - middle - half
                     : lower < middle - half ? lower - middle + half
                                             : 0;
    if (by != 0) m_list->ScrollToYPositionWhileClampingToNormalBounds(middle + half + by);
}

void SkillEditState::Train() {
    const std::string tome = m_selected;
    const Status status = StatusOf(tome);
    if (status == Status::CanReplace) {
        m_subStateMachine->ChangeState(New<SkillReplaceState>(*this, m_unit.Get(), m_slot, tome));
    } else if (status == Status::CanTrain) {
        m_inventory->TrainSkill(*m_unit, m_slot, tome);
        SoundManager::PlayUISound("/UITomeTrain");
        NotificationManager::ConsumeNotification(NotificationManager::Kind::Tome, tome);
        SkillChanged();
    }
}

void SkillEditState::SkillChanged() {
    m_selected = MoreOfSkill();
    ShowSlot();
    m_slotPlace->Update();
    if (Skill())
        m_slotView->Flash();
    else
        m_slotView->Crack();
    ShowChanges();
    m_editor->ArmyChanged();
}

}  // namespace Brindlemark
