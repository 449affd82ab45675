#include "meta/army/UnitUpgradePanel.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/OwnedUnits.h"
#include "meta/army/UnitAdButton.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/EraPlate.h"
#include "meta/progression/Glints.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitStats.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIIcons.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

void DrawStone(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.Rect(), VerticalGradient{"#dce3df", "#edf2ef"},
                 {.material = ResourceManager::GetMaterial(BM_RESOURCE::StoneMaterial_Material),
                  .uv = Rect{0, 0, 2, 2 * c->GetActualHeight() / c->GetActualWidth()}});
}

void DrawStatStrip(UIComponent* c) {
    UIPainter painter(c);
    const float edge = 0.05f * c->GetActualHeight();
    painter.Fill(painter.Rect(), VerticalGradient{"#53635c", "#6c827a"});
    painter.Fill(DebugDraw::GetRect(c->GetActualWidth() - edge, c->GetActualHeight() - 2 * edge),
                 VerticalGradient{"#5d8072", "#4c695e"}, {.depth = -0.1f});
}

/// The header's bright letters stand in front of a landscape.
void DrawSkillsHeader(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.CutRect(0.3f * c->GetActualHeight()), VerticalGradient{"#20120b", "#3b251a"});
}

/// A white gleam, and a band of light after it.
void Shine(UIComponent* effects, UISpriteBase* sprite, float untilBand, const FlashSettings& band) {
    auto* gleam = New<UICPulsatingColorEffect>(effects, sprite);
    gleam->SetupEffect(0.25f, {.tintColor = BMUIConfig::UnitUpgradeBlingEffectColor}, {.tintAmount = 0.8f},
                       0.5f, 1, 1);
    gleam->StartEffect();
    TimerS::CallLater(gleam->m_entity, "band", untilBand,
                      {gleam, [effects, band, shown = Handle<UISpriteBase>(sprite)] {
                           if (shown) Glints::Add(effects, shown.Get(), band);
                       }});
}

}  // namespace

void UIUnitDeployAndUpgrade::Construct(UIComponent* parent, ArmyEditState* editor, Data::InventoryUnit* unit,
                                       UIComponent* area) {
    UICanvas::Construct(parent);
    m_editor = editor;
    m_unit = unit;
    m_group = UnitDatabase::GetUnitGroup(unit->groupName);
    m_fragments = editor->m_inventory->GetUnitFragments(unit->groupName);
    m_fragments->AddListener(this);
    AddUnit(area);
    auto* panel = Add<UICanvas>(this, {.height = 0.6 * ParentHeight, .align = {.y = 0}, .depth = -10});
    auto* stone = Add<UICanvas>(panel, {.height = 0.66 * ParentHeight, .align = {.y = 0}});
    stone->SetDrawHandler(&DrawStone);
    AddSkills(panel);
    auto* strip = Add<UICanvas>(panel, {.height = 0.21 * ParentHeight, .align = {.y = 0.565}, .depth = -4});
    strip->SetDrawHandler(&DrawStatStrip);
    m_stats = New<UICUnitUpgradeUIStats>(strip, m_group, unit);
    m_buttonPlace = Add<UICanvas>(
        panel,
        {.width = 0.4 * ParentWidth, .height = 0.275 * ParentHeight, .align = {.y = 0.0575}, .depth = -12});
    AddButton();
    m_effects = New<UICanvas>(this);
}

void UIUnitDeployAndUpgrade::DestroyNow(bool removeFromManager) {
    if (m_fragments) m_fragments->RemoveListener(this);
    UICanvas::DestroyNow(removeFromManager);
}

void UIUnitDeployAndUpgrade::AddUnit(UIComponent* area) {
    auto* view = Add<UICanvas>(this, {.height = 0.61 * ParentHeight, .align = {.y = 1}});
    m_view = view;
    const std::string themed = "upgrade_unit_background_" + m_group->unitSet;
    Frame* ground = m_group->unitSet.empty() ? nullptr : SpriteS::GetFrame(themed, false);
    m_ground = New<UISprite>(view, ground ? ground : SpriteS::GetFrame("upgrade_unit_background_forest"));
    for (const bool isTop : {true, false}) {
        for (const bool isRight : {false, true}) {
            Frame* frame = SpriteS::GetFrame("upgrade_frame_" + m_group->rarity + "_top");
            frame->flipX = isRight;
            frame->flipY = !isTop;
            Add<UISprite>(view,
                          {.width = 0.5 * ParentWidth,
                           .height = 0.05 * ParentWidth,
                           .align = {isRight ? 1.0 : 0.0, isTop ? 1.0 : 0.0},
                           .depth = -1},
                          frame);
        }
    }
    auto* place = Add<UICanvas>(view, {.width = 0.25 * ParentWidth,
                                       .height = 1.5 * OwnWidth,
                                       .align = {0.5, 1},
                                       .offset = {0, 0.125, OwnHeight},  // its feet stand above the skills
                                       .depth = -4});
    m_card = New<UICDraggableUnit>(place, m_group,
                                   m_editor->m_currentLevelData->GetSelectedSkinForUnit(m_group->unitName),
                                   m_editor.Get(), area);
    AddBadge();
    m_onField = Add<UICanvas>(view, {.depth = -14});
    Refresh();
}

void UIUnitDeployAndUpgrade::AddBadge() {
    if (m_badge) m_badge->DestroyNow();
    m_badge = Add<UILevelIndicator>(m_view,
                                    {.width = 1.33 * OwnHeight,
                                     .height = 0.09 * ParentWidth,
                                     .align = {0.62, 0.8},
                                     .offset = {m_card->m_picture->m_width, 0.3, OwnHeight},
                                     .depth = -14},
                                    m_unit->unitLevel);
}

void UIUnitDeployAndUpgrade::Refresh() {
    const bool isOnField =
        m_editor->m_inventory->IsGroupInBattlefield(m_unit->groupName, m_unit->inventoryId);
    m_card->m_unit = isOnField ? nullptr : m_unit.Get();
    m_onField->DestroyChildren();
    New<UIOnFieldIndicator>(m_onField, isOnField);
    for (int slot = 0; slot < static_cast<int>(m_skillSlots.size()); ++slot)
        FillSlot(slot);
    if (m_onField->GetActualHeight() > 0) Update();
}

// --- Skills

void UIUnitDeployAndUpgrade::AddSkills(UIComponent* panel) {
    const int count = m_group->NumberOfValidSkillSlots();
    if (count == 0) return;
    constexpr int kEra = 4;
    auto* place = Add<UICanvas>(panel, {.width = 0.9 * ParentWidth,
                                        .height = 0.2 * ParentWidth,
                                        .align = {.y = 1},
                                        .offset = {0, 0.24, OwnHeight},
                                        .depth = -25});
    auto* header =
        Add<UICanvas>(place, {.width = 0.9 * ParentWidth, .height = 0.18 * ParentHeight, .align = {.y = 1}});
    header->SetDrawHandler(&DrawSkillsHeader);
    const FontData font = BMUIConfig::GetEraNameFontData(kEra);
    auto* title = Add<UICTextFitted>(header, {.width = 0.5 * ParentWidth, .align = {.x = 0.05}},
                                     I18n::Translate("season_powers_unit_upgrade_slots_header"), font);
    title->SetTextAlign(Align::Left);
    const Data::SeasonConfigDataObject* season = GameConfig::m_seasonConfig;
    auto* left = Add<UICTimerText>(header, {.width = 0.5 * ParentWidth, .align = {.x = 0.95}},
                                   season->SecondsLeftToEraEnd(), font,
                                   I18n::Translate("season_powers_footer_end_timer_prefix") + " ", "",
                                   I18n::Translate("season_powers_era_timer_era_ended"), 2);
    left->SetTextAlign(Align::Right);
    left->SetTimerDelegates({this, [] { return GameConfig::m_seasonConfig->SecondsLeftToEraEnd(); }});

    auto* plate = Add<UIEraPlate>(place, {.height = 0.76 * ParentHeight, .align = {.y = 0}}, true);
    for (int i = 0; i < count; ++i) {
        auto* slot = Add<UICButton>(plate, {.width = 1 * OwnHeight,
                                            .height = 0.85 * ParentHeight,
                                            .margins = 0,
                                            .offset = {1.75 * (i - (count - 1) / 2.0) + 0.15, 0, OwnHeight},
                                            .depth = -8});
        slot->RemoveDrawHandler();
        m_skillSlots.push_back({slot, New<UISkillFrame>(slot, *m_group, i), {}});
        FillSlot(i);
    }
    UICButton* info = InfoButton::CreateInfoButton(plate);
    info->Place({.width = 1 * OwnHeight,
                 .height = 0.35 * ParentHeight,
                 .align = {.x = 1},
                 .offset = {-0.03, 0, ParentWidth},
                 .depth = -8});
    info->SetHitAction({plate, [plate] { ShowEraTimer(plate); }});
}

/// A lock that is there although the unit is experienced enough breaks.
void UIUnitDeployAndUpgrade::FillSlot(int index) {
    SkillSlot& slot = m_skillSlots[static_cast<size_t>(index)];
    if (slot.content) slot.content->DestroyNow();
    slot.content = New<UICanvas>(slot.frame);
    const int needed = Economy::GetUnlockRankFromTomeSlot(index);
    if (m_unit->unitLevel < needed) {
        if (!slot.lock) slot.lock = Add<UILockedSkill>(slot.frame, {.depth = -6}, needed);
        slot.button->SetHitAction({slot.lock, [this, lock = slot.lock.Get()] {
                                       UIForegroundText::AddDefaultFloatingTextToUIElementCenter(
                                           this, "all_tome_slots_locked_floating_text", {0, 0.05f});
                                       lock->Rattle();
                                   }});
        return;
    }
    slot.button->SetHitAction({});
    slot.button->SetHitStateActionCall(ACTION_TOME_SLOT_SELECTED, index);
    if (slot.lock) slot.lock->Break();
    const Ref<Data::InventorySkill>* skill = m_unit->attachedSkills.Find(index);
    if (skill && *skill) {
        New<UITomePicture>(slot.content, (*skill)->tomeId, UITomePicture::Form::Stone);
        return;
    }
    auto* empty = New<UIMirroredFittedSprite>(slot.content, SpriteS::GetFrame("seasonal_powers_slot_empty"));
    if (!m_editor->m_inventory->HasTomesFor(m_group->GetSlotTypesForIndex(index))) return;
    auto* plus = Add<UICSpriteFitted>(empty, {.width = 0.4 * ParentWidth, .align = {0.5, 0.6}, .depth = -2},
                                      SpriteS::GetFrame("skill_available_plus"));
    auto* pulse = New<UICPulsatingColorEffect>(plus, plus);
    pulse->SetupEffect(1.6f, {}, {.alpha = 0.5f});
    pulse->StartEffect();
}

// --- The next level

/// What stands on the button changes with each level. It stays itself, for those who press it again and
/// again.
void UIUnitDeployAndUpgrade::AddButton() {
    if (!m_button) {
        m_button = Add<UICButton>(m_buttonPlace, {.margins = 0}, ACTION_UPGRADE_UNIT);
        m_button->SetNeedsPause(NeedsPause::AfterEnds);
    }
    UICButton* button = m_button;
    button->DestroyChildren();
    const FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    PlayerInventoryData& inventory = *m_editor->m_inventory;
    if (inventory.UnitLevelIsMaxed(m_unit)) {
        UIButtonDrawer::DrawCustomColoredButton(button, MaxLevelColors(), ButtonBevelSize::Medium,
                                                ButtonEdgeSize::Small);
        Add<UICTextFitted>(button, {.width = 0.9 * ParentWidth, .height = 0.5 * ParentHeight},
                           I18n::Translate("max_level"), font);
        button->SetTouchableOff();
        button->RemoveTouchAreas();
        return;
    }
    ColorButton();
    const int next = m_unit->unitLevel + 1;
    Add<UICTextFitted>(button,
                       {.width = 0.9 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.7}},
                       I18n::Translate("Upgrade"), font);
    Add<UICTextFitted>(
        button, {.width = 0.9 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.08}},
        IntText(Economy::GetUpgradeCoinCost(m_group->rarity, next)) + " <sprite name=\"resource_gold\">",
        BMUIConfig::GetUpgradeCostFontData(inventory.CanAffordUpgradeWithGold(m_unit)));
    auto* bar = Add<UICSpriteFitted>(button,
                                     {.width = 4 * OwnHeight,
                                      .height = 0.475 * ParentHeight,
                                      .offset = {0, 0.666, ParentHeight},
                                      .depth = -4},
                                     SpriteS::GetFrame("upgrade_stat_bar_background"));
    Add<UICUnitProgressBar>(
        bar, {.width = 0.905 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.y = 0.6}, .depth = -2},
        m_fragments, Economy::GetUpgradeFragmentCost(m_group->rarity, next),
        FragmentBarLook{.isSmooth = m_hasRisen});
}

/// Green when there are enough fragments. What it costs in gold stands on it.
void UIUnitDeployAndUpgrade::ColorButton() {
    UIButtonDrawer::DrawButton(m_button, m_editor->m_inventory->CanAffordUpgradeWithFragments(m_unit)
                                             ? ButtonColorScheme::Green
                                             : ButtonColorScheme::Gray);
}

void UIUnitDeployAndUpgrade::UIValueChanged(ObservableValue*) {
    if (!m_button || m_editor->m_inventory->UnitLevelIsMaxed(m_unit)) return;
    ColorButton();
    m_button->Update();
}

void UIUnitDeployAndUpgrade::ShowNewLevel() {
    m_hasRisen = true;
    AddButton();
    m_buttonPlace->Update();
    m_stats->UpdateStats();
    AddBadge();
    m_badge->Update();
    Refresh();
    Celebrate();
}

UICAdButton* UIUnitDeployAndUpgrade::CreateShowAdButton(UIComponent* parent) {
    return New<UICAdButton>(parent, m_group, m_unit, m_editor->m_inventory, ACTION_DEPLOY_UNIT,
                            ACTION_UPGRADE_UNIT);
}

void UIUnitDeployAndUpgrade::Celebrate() {
    const bool isMajor = UnitGroup::IsUnitLevelAMajorThreshold(m_unit->unitLevel);
    SoundManager::PlaySingleShotWithParameter("/UIUpgradeUnit", Vector3(0), "Level",
                                              static_cast<float>(m_unit->unitLevel));
    if (isMajor) SoundManager::PlayUISound("/UIUpgradeUnit_Major");
    Leap();
    m_badge->ScaleTo({.from = isMajor ? 1.75f : 1.35f, .seconds = 0.7f, .style = TweenStyle::ElasticOut});

    m_effects->DestroyChildren();
    Shine(m_effects, m_card->m_picture, 0.5f, Glints::RisenUnit());
    Shine(m_effects, m_badge->m_badgeBackground, 0.9f, Glints::RisenBadge());
    // Its light passes on when the next level follows at once.
    if (isMajor) Glints::Add(m_ground, m_ground, Glints::RisenGround());
    auto* sparks = New<UICanvas>(m_effects);
    TransformS::SetGlobalPosition(sparks->m_TC, m_card->m_TC->transform->Position());
    ShowParticles(sparks,
                  isMajor ? BM_RESOURCE::UpgradeUnitUI10_Template : BM_RESOURCE::UpgradeUnitUI_Template,
                  0.4f * m_card->GetActualWidth(), {0, -0.4f * m_card->GetActualHeight(), -25});
}

/// The unit swells and leaps up, holds its breath, shrinks again and comes down.
void UIUnitDeployAndUpgrade::Leap() const {
    constexpr float kGrowth = 0.04f, kHeight = 0.016f, kUp = 0.55f, kHold = 0.65f, kDown = 0.75f;
    m_card->UpdateAlign();  // it may still be in the air
    const Vector3 rest = m_card->m_TC->transform->LocalPosition();
    TweenC* leap =
        TweenS::AddTransformTween(m_card->m_TC, TweenedProperty::Position, TweenStyle::ElasticOut,
                                  rest + Vector3(0, kHeight * m_view->GetActualHeight(), 0), kUp, 0, true);
    TweenS::AddTweenEndEventListener(leap, {m_card, [card = m_card.Get(), rest] {
                                                TweenS::AddTransformTween(
                                                    card->m_TC, TweenedProperty::Position,
                                                    TweenStyle::CubicInOut, rest, kDown, kHold, true);
                                            }});
    const float size = 1 + kGrowth * m_view->GetActualHeight() / m_card->GetActualHeight();
    m_card->ScaleTo({.to = size,
                     .seconds = kUp,
                     .style = TweenStyle::ElasticOut,
                     .then = {m_card, [card = m_card.Get()] {
                                  card->ScaleTo(
                                      {.seconds = kDown, .after = kHold, .style = TweenStyle::CubicInOut});
                              }}});
}

}  // namespace Brindlemark
