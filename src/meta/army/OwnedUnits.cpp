#include "meta/army/OwnedUnits.h"

#include "base/Numbers.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UIIcons.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

constexpr int kInRow = 4, kPlaces = 8;
constexpr double kHeight = 1.6;  // of a place, in widths

const Data::SkinDataObject* SkinOf(const ArmyEditState& editor, const UnitGroupData& group) {
    return editor.m_currentLevelData->GetSelectedSkinForUnit(group.unitName);
}

Frame* BackgroundFor(const std::string& rarity, bool isOnField) {
    return isOnField ? SpriteS::GetFrame("unit_fragment_background_selected") : FragmentTile(rarity);
}

}  // namespace

// --- One that is there

void UICUnitSlot::Construct(UIComponent* parent, ArmyEditState* editor, Data::InventoryUnit* unit,
                            UIComponent* area) {
    UICButton::Construct(parent);
    m_unit = unit;
    m_editor = editor;
    SetMargins(0);
    RemoveDrawHandler();
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unit->groupName);
    m_background = New<UICSpriteFitted>(this, BackgroundFor(group->rarity, IsOnField()));
    auto* place = Add<UICanvas>(m_background, {.width = 0.95 * ParentWidth,
                                               .height = 0.85 * ParentHeight,
                                               .align = {.y = 1},
                                               .offset = {0, 0.22, ParentWidth},
                                               .depth = -2});
    m_card = New<UICDraggableUnit>(place, group, SkinOf(*editor, *group), editor, area);
    m_mark = Add<UISelectedMark>(
        place, {.width = 0.45 * ParentWidth, .height = 1 * OwnWidth, .align = {.y = 0.1}, .depth = -20});
    for (UIComponent* touched : {static_cast<UIComponent*>(this), static_cast<UIComponent*>(m_card.Get())})
        touched->SetHitStateActionCall(ACTION_OPEN_UNIT_INFO, unit);
    Refresh();
}

bool UICUnitSlot::IsOnField() const {
    return m_editor->m_inventory->IsGroupInBattlefield(m_unit->groupName, m_unit->inventoryId);
}

void UICUnitSlot::ShowProgress() {
    std::string progress = std::to_string(m_unit->unitLevel);
    for (const auto& [slot, skill] : m_unit->attachedSkills)
        progress += " " + std::to_string(slot) + (skill ? skill->tomeId : "");
    if (std::exchange(m_shownProgress, progress) == progress) return;
    if (m_progress) m_progress->DestroyNow();
    m_progress = Add<UICanvas>(m_background, {.margins = 0});
    auto* level = Add<UICanvas>(m_progress, {.width = 0.62 * ParentWidth,
                                             .height = 0.3 * ParentWidth,
                                             .align = {1, 1},
                                             .offset = {0.2, -0.05, ParentWidth},
                                             .depth = -24});
    New<UILevelIndicator>(level, m_unit->unitLevel);
    AddSkills();
    AddNextLevel();
}

void UICUnitSlot::AddSkills() {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(m_unit->groupName);
    const int open = Economy::SkillSlotsUnlocked(m_unit->unitLevel);
    auto* row = Add<UICanvas>(
        m_progress,
        {.height = 0.25 * ParentWidth, .align = {.y = 0}, .offset = {0, 0.4, ParentWidth}, .depth = -22});
    const int count = group->NumberOfValidSkillSlots();
    for (int i = 0; i < count; ++i) {
        const Ref<Data::InventorySkill>* skill = m_unit->attachedSkills.Find(i);
        const Data::TomeDataObject* tome =
            i < open && skill && *skill ? UnitDatabase::GetTome((*skill)->tomeId) : nullptr;
        const std::string kind =
            tome ? UITomePicture::GetNameOfSlotType(UnitGroupData::GetSlotTypeForString(tome->tomeClass))
            : i < open ? "empty"
                       : "locked";
        auto* place =
            Add<UICanvas>(row, {.width = 1 * OwnHeight, .offset = {i - (count - 1) / 2.0, 0, OwnHeight}});
        if (!kind.empty())
            New<UICSpriteFitted>(place, SpriteS::GetFrame("seasonal_powers_unit_tiny_" + kind));
        if (tome)
            Add<Corbeline::UICBundledFittedTexture>(
                place, {.width = 0.75 * ParentWidth, .height = 0.75 * ParentHeight, .depth = -2},
                UITomePicture::GetTomeIconFileName((*skill)->tomeId));
    }
}

void UICUnitSlot::AddNextLevel() {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(m_unit->groupName);
    auto* place = Add<UICanvas>(m_progress, {.width = 0.815 * ParentWidth,
                                             .height = 0.15 * ParentHeight,
                                             .align = {.y = 0},
                                             .offset = {0, 0.05, ParentWidth},
                                             .depth = -22});
    if (m_editor->m_inventory->UnitLevelIsMaxed(m_unit)) {
        New<UIMaxedPlate>(place);
    } else {
        New<UICUnitProgressBar>(place, m_editor->m_inventory->GetUnitFragments(m_unit->groupName),
                                Economy::GetUpgradeFragmentCost(group->rarity, m_unit->unitLevel + 1));
    }
}

void UICUnitSlot::Refresh() {
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(m_unit->groupName);
    const bool isOnField = IsOnField();
    m_card->m_unit = isOnField ? nullptr : m_unit.Get();
    m_card->ChangeSkin(SkinOf(*m_editor, *group));
    m_background->SetFrame(BackgroundFor(group->rarity, isOnField));
    if (isOnField)
        m_mark->ShowSprite(m_actualWidth > 0);
    else
        m_mark->HideSprite();
    ShowSelection();
}

void UICUnitSlot::Layout() {
    if (!m_hidden) ShowProgress();
    UICButton::Layout();
}

void UICUnitSlot::ShowSelection() {
    const UnitGroupNode* selected = ArmyFieldState::SelectedGroup();
    const bool isSelected = selected && selected->m_inventoryId == m_unit->inventoryId;
    if (isSelected == static_cast<bool>(m_selection)) return;
    if (!isSelected) return m_selection->DestroyNow();
    auto* frame = Add<UICSpriteFitted>(m_background,
                                       {.width = 1.1 * ParentWidth,
                                        .height = 1.1 * ParentHeight,
                                        .offset = {0, -0.025, ParentWidth},
                                        .depth = 1},
                                       SpriteS::GetFrame("unit_fragment_background_gizmo"));
    New<UICRotatingHighlightEffect>(frame, frame, UICRotatingHighlightEffect::Look{.startPhase = 0.5f})
        ->StartEffect();
    frame->ScaleTo({.from = 1.1f, .seconds = 0.3f, .style = TweenStyle::ElasticOut});
    m_selection = frame;
    m_card->Flash();
}

/// Only once it has settled does a touch lead to its own screen.
void UICUnitSlot::Celebrate() {
    constexpr double kUntilSettled = 0.7;
    ScaleTo({.from = 1.4f, .seconds = 0.5f, .style = TweenStyle::CubicOut});
    const std::string skin = SkinOf(*m_editor, *m_card->m_group)->skinID;
    auto* flash = New<UICDirectionalFlashEffect>(this, m_card->m_picture.Get());
    flash->SetupEffect({.color = BMUIConfig::UnitUpgradeAndDeployFlashColor,
                        .tintAmount = 0.8f,
                        .glowiness = 0,
                        .direction = -15,
                        .biasColor = BMUIConfig::GetItemBiasColor(std::string(ItemKinds::SKIN), skin),
                        .biasAmount = 4,
                        .biasSteepness = 2.25f,
                        .duration = 1.5f,
                        .end = 3,
                        .edgeSteepness = 10});
    flash->StartEffect();
    DisableTouchAreas();
    TimerS::CallLater(m_entity, "settled", kUntilSettled, {this, [this] { EnableTouchAreas(); }});
}

// --- All of them

void UIUnitUpgrade::Construct(UIComponent* parent, ArmyEditState* editor, const UnitGroupData* group,
                              UIComponent* area) {
    UICanvas::Construct(parent);
    m_editor = editor;
    m_group = group;
    m_area = area;
    Build();
}

void UIUnitUpgrade::Build() {
    DestroyChildren();
    m_slots.clear();
    const auto* found = m_editor->m_inventory->m_unitItemDatas.Find(m_group->name);
    const std::vector<Ref<Data::InventoryUnit>> units =
        found ? *found : std::vector<Ref<Data::InventoryUnit>>{};
    const int count = static_cast<int>(units.size()), most = Economy::GetMaximumUnits(m_group->rarity);
    auto* rows = Add<UIVerticalList>(this, {.width = 1 * ParentWidth, .align = {.y = 1}});
    static_cast<UIList&>(*rows).SetSpacing(0.06f, ParentWidth);
    const GridLook look{.spacing = 0.045 * ParentWidth, .margins = {0.045, 0, ParentWidth}, .depth = -2};
    UIComponent* row = nullptr;
    for (int i = 0; i < kPlaces; ++i) {
        if (i % kInRow == 0) row = AddGridRow(rows, kInRow, look);
        const UIPlace place{.width = 1 * Siblings, .height = kHeight * OwnWidth};
        if (i < count) {
            m_slots.emplace_back(Add<UICUnitSlot>(row, place, m_editor.Get(),
                                                  units[static_cast<size_t>(i)].Get(), m_area.Get()));
        } else if (i == count && i < most) {
            m_recruit = Add<UICanvas>(row, place);
            ShowRecruit();
        } else {
            New<UICSpriteFitted>(Add<UICanvas>(row, place),
                                 SpriteS::GetFrame(i < most ? "upgrade_empty_slot" : "upgrade_empty_square"));
        }
    }
}

void UIUnitUpgrade::Refresh() {
    for (const Handle<UICUnitSlot>& slot : m_slots)
        if (slot) slot->Refresh();
    if (m_recruit && m_next != LookAtNext()) ShowRecruit();
    Update();
}

/// Fragments and gold may come while it is open.
void UIUnitUpgrade::Step() {
    UICanvas::Step();
    if (IsRetired() || !m_recruit || m_next == LookAtNext()) return;
    ShowRecruit();
    Update();
}

void UIUnitUpgrade::ShowNewUnit() {
    Build();
    Update();
    m_slots.back()->Celebrate();
    if (m_plus) m_plus->ScaleTo({.from = 0.3f, .style = TweenStyle::CubicInOut});
}

UICDraggableUnit* UIUnitUpgrade::CardOf(const Data::InventoryUnit& unit) const {
    for (const Handle<UICUnitSlot>& slot : m_slots)
        if (slot && slot->m_unit->inventoryId == unit.inventoryId) return slot->m_card.Get();
    return nullptr;
}

// --- The next one

UIUnitUpgrade::Next UIUnitUpgrade::LookAtNext() const {
    PlayerInventoryData& inventory = *m_editor->m_inventory;
    return {.isOffered = GameManager::m_ftueManager->CanDeployUnit() &&
                         inventory.CanAffordToDeployWithFragments(m_group->name),
            .hasGold = inventory.CanAffordDeployWithGold(m_group->name),
            .skin = SkinOf(*m_editor, *m_group)};
}

void UIUnitUpgrade::ShowRecruit() {
    m_recruit->DestroyChildren();
    if (m_outside) m_outside->DestroyNow();
    m_next = LookAtNext();
    New<UICSpriteFitted>(m_recruit, SpriteS::GetFrame("upgrade_empty_slot"));
    if (m_slots.empty()) return AskForUnit();

    auto* plus = Add<UICButton>(m_recruit, {.margins = 0, .depth = -2},
                                Delegate<void()>(this, &UIUnitUpgrade::AskForUnit));
    plus->RemoveDrawHandler();
    EntityManager::AddTagForEntity(plus->m_entity, "Recruit");
    auto* sign = Add<UICSpriteFitted>(plus, {.height = 0.3 * ParentHeight, .align = {.y = 0.55}},
                                      SpriteS::GetFrame("deploy_available_plus"));
    if (!m_next.isOffered) ShowAs(sign, PictureLook::Grey);
    Add<UICTextFitted>(
        plus, {.width = 0.68 * ParentWidth, .height = 0.15 * ParentHeight, .align = {.y = 0.25}},
        I18n::Translate("deploy_unit_button"), BMUIConfig::GetRecruitFontColors(m_next.isOffered));
    m_plus = plus;
}

void UIUnitUpgrade::AskForUnit() {
    if (m_newUnit) return;
    m_editor->Select(nullptr);
    if (m_plus) {
        SoundManager::PlayUISound("/UIButtonSmall");
        m_plus->DestroyNow();
        // Beside it the question ends.
        m_outside = Add<UICanvas>(this, {.depth = -30, .stopsTouches = true});
        m_outside->SetHitAction({this, &UIUnitUpgrade::StopAsking});
    }
    AddSilhouette();
    AddDeployButton();
    if (!m_outside) return;
    Update();
    m_newUnit->ScaleTo({.from = 0.3f, .seconds = 0.2f, .style = TweenStyle::CubicInOut});
}

void UIUnitUpgrade::StopAsking() {
    SoundManager::PlayUISound("/UIButtonClose");
    const auto askAgain = [this] {
        ShowRecruit();
        Update();
        if (m_plus) m_plus->ScaleTo({.from = 0, .seconds = 0.125f, .style = TweenStyle::CubicInOut});
    };
    m_outside->DestroyNow();
    m_newUnit->DisableTouchAreas();
    m_newUnit->ScaleTo({.to = 0, .seconds = 0.2f, .style = TweenStyle::CubicInOut, .then = {this, askAgain}});
}

void UIUnitUpgrade::AddSilhouette() {
    const bool isColored = m_next.isOffered || !m_slots.empty();
    m_newUnit = Add<UICanvas>(m_recruit, {.depth = -35});
    auto* ground =
        Add<UICSpriteFitted>(m_newUnit, {.align = {.y = 1}}, SpriteS::GetFrame("upgrade_empty_slot_deploy"));
    if (!isColored) {
        ShowAs(ground, PictureLook::Grey);
        m_newUnit->SetTouchable();
        m_newUnit->SetHitStateActionCall(ACTION_DEPLOY_UNIT);  // which tells what is missing
    }
    auto* place = Add<UICanvas>(ground, {.width = 0.95 * ParentWidth,
                                         .height = 0.85 * ParentHeight,
                                         .align = {.y = 1},
                                         .offset = {0, 0.22, ParentWidth},
                                         .depth = -2});
    auto* unit = New<UIUnitPicture>(place, m_next.skin);
    Apply(unit, isColored ? ColorAdjustment{"6CECD2", 0.175f, -1, -0.3f, -0.25f}
                          : ColorAdjustment{kWhite, 0, -1, -0.13f, -0.23f});
    if (m_next.isOffered) {
        auto* pulse = New<UICPulsatingColorEffect>(place, unit);
        pulse->SetupEffect(1.75f, {"6CECD2", 0, -0.5f, -0.13f, -0.13f},
                           {"6CECD2", 0.35f, -0.77f, -0.27f, -0.11f});
        pulse->StartEffect();
    }
    if (NotificationManager::IsNew(NotificationManager::Kind::UnitGroup, m_group->name)) {
        auto* badge = New<UICNotificationSingle>(m_newUnit, NewNotification, 0);
        badge->Blink(0.3f, 1);
    }
}

void UIUnitUpgrade::AddDeployButton() {
    PlayerInventoryData& inventory = *m_editor->m_inventory;
    auto* button = Add<UICButton>(m_newUnit,
                                  {.width = 1.375 * ParentWidth,
                                   .height = 0.52 * OwnWidth,
                                   .margins = 0,
                                   .offset = {0, -0.33, ParentHeight},
                                   .depth = -8},
                                  ACTION_DEPLOY_UNIT);
    button->SetNeedsPause(NeedsPause::AfterEnds);
    UIButtonDrawer::DrawButton(button,
                               m_next.isOffered ? ButtonColorScheme::Turqoise : ButtonColorScheme::Gray,
                               ButtonBevelSize::Medium, ButtonEdgeSize::Small);
    New<UISprite>(Add<UICanvas>(button, {.width = 1.4 * ParentWidth,
                                         .height = 1.4 * ParentHeight,
                                         .offset = {0, -0.175, ParentHeight},
                                         .depth = 3}),
                  SpriteS::GetFrame("upgrade_button_shadow"));
    auto* plus = Add<UICSpriteFitted>(button,
                                      {.width = 0.4 * ParentHeight,
                                       .height = 0.4 * ParentHeight,
                                       .offset = {-0.34, 0, ParentWidth},
                                       .depth = -4},
                                      SpriteS::GetFrame("upgrade_deploy_button_plus"));
    if (!m_next.isOffered) ShowAs(plus, PictureLook::Grey);
    Add<UICTextFitted>(button,
                       {.width = 0.9 * ParentWidth, .height = 0.35 * ParentHeight, .align = {.y = 0.98}},
                       I18n::Translate("deploy_unit_button"), BMUIConfig::GetRankUpShieldNumberFontData());
    Add<UICUnitProgressBar>(
        button,
        {.width = 0.66 * ParentWidth, .height = 0.275 * ParentHeight, .align = {0.6, 0.5}, .depth = -2},
        inventory.GetUnitFragments(m_group->name), Economy::GetUpgradeFragmentCost(m_group->rarity, 1),
        FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing});
    const int price = Economy::GetUpgradeCoinCost(m_group->rarity, 1);
    Add<UICTextFitted>(button,
                       {.width = 0.9 * ParentWidth, .height = 0.35 * ParentHeight, .align = {.y = 0.05}},
                       IntText(price) + " <sprite name=\"resource_gold\">",
                       BMUIConfig::GetUpgradeCostFontData(m_next.hasGold));
    if (GameManager::m_ftueManager->CanDeployUnit()) return;
    auto* shade = Add<UICanvas>(button, {.depth = -15, .ignoreParentMargins = true});
    shade->SetDrawHandler(
        +[](UIComponent* c) { UIButtonDrawer::DarkenerButtonDrawhandler(c, ButtonBevelSize::Medium); });
}

}  // namespace Brindlemark
