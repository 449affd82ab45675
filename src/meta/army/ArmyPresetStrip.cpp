#include "meta/army/ArmyPresetStrip.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TransformS.h"
#include "meta/field/Lobby.h"
#include "meta/player/ArmySlots.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/Tooltips.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

void UICArmyPresetSelection::Construct(UIComponent* scroller, const ArmySlotLevelManager* armies) {
    // The field's border has a gap for it, a third of its height.
    constexpr float kMiddle = 0.1f, kHeight = 1 / 3.0f, kWidth = 1 / 4.2f;
    constexpr float kDepth = 190;  // before the field's own touch area, behind all else
    m_armies = armies;
    const BrindlemarkLevel& field = *armies->m_currentLevel;
    const auto onScreen = [](Vector3 place) {
        return Vector2(CameraS::m_mainCamera->WorldToScreen(place)) -
               Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) / 2.0f;
    };
    const Vector2 middle = onScreen({-field.m_editWidth - 1, kMiddle * field.m_editHeight, 0});
    const double height = onScreen({0, kHeight * field.m_editHeight, 0}).y - onScreen(Vector3(0)).y;
    const double width = kWidth * height;
    const Vector3 parent = scroller->m_TC->transform->Position();
    const double left = -0.5 * UIManager::ScreenWidth + 0.55 * width;
    UICanvas::Construct(scroller, true, "Army presets");
    Place({.width = width * World,
           .height = height * World,
           .offset = {std::max<double>(middle.x, left) - parent.x, middle.y - parent.y, World},
           .depth = kDepth - parent.z});
    SetHitAction({this, &UICArmyPresetSelection::Explain});
    Update();
    m_slider = New<HideableUIElement>(this, Vector2(-7, 0), OwnWidth);
    constexpr float kDuration = 0.2f;
    m_slider->OverrideTweenProperties(TweenStyle::CubicOut, kDuration, TweenStyle::CubicOut, kDuration);
    m_slider->HideUI(false);
    Refresh();
    EventS::SubscribeToEvent(m_entity, Lobby::EVENT_SOURCE, Lobby::EVENT_LEVEL_PRESET_CHANGED,
                             {this, &UICArmyPresetSelection::Refresh});
}

void UICArmyPresetSelection::Destroy() {
    if (!m_slider->IsVisible()) return DestroyNow();
    DisableTouchAreas();
    DetachFromParent();
    m_slider->HideUI(true, true);
}

void UICArmyPresetSelection::Step() {
    UICanvas::Step();
    if (m_TAC) m_TAC->m_allowPrimary = !IsOverGroup();  // which can be taken by that side, too
}

bool UICArmyPresetSelection::IsOverGroup() const {
    const BrindlemarkLevel* field = m_armies->m_currentLevel;
    if (!field) return false;  // other players' armies are shown
    const Vector2 middle(m_camera->WorldToScreen(m_TC->transform->Position())),
        half = Vector2(m_actualWidth, m_actualHeight) / 2.0f;
    const Vector3 from = CameraS::OnPlane(middle - half, 0), to = CameraS::OnPlane(middle + half, 0);
    return std::ranges::any_of(field->GetAllUnitGroups(), [&](const auto& group) {
        const Vector3 place = group->m_TC->transform->Position();
        const UnitGroup::LevelBounds2D bounds = group->GetEditBoundSize();
        return place.x + bounds.xMin < to.x && place.y + bounds.yMin < to.y && place.y + bounds.yMax > from.y;
    });
}

void UICArmyPresetSelection::Refresh() {
    if (!m_parent) return;  // on its way out
    const ArmySlotLevelData& armies = *m_armies->GetActiveArmySlot();
    if (!armies.IsMultiSlot()) return m_slider->HideUI(true);
    DestroyChildren();
    const int inUse = armies.m_type == GameMode::PVP
                          ? ArmySlotLevelData::GetIndexByVersion(GameMode::PVP, armies.m_activeBackgroundArmy)
                          : -1;
    const int count = static_cast<int>(armies.m_levels.size());
    for (int i = 0; i < count; ++i) {
        const double up = 1.4 * (0.5 * (count - 1) - i);
        auto* slot = Add<UICanvas>(
            this, {.width = 1 * ParentWidth, .height = 1 * OwnWidth, .offset = {0, up, ParentWidth}});
        EntityManager::AddTagForEntity(slot->m_entity, "army slot " + std::to_string(i + 1));
        const bool isShown = i == armies.m_currentIndex;
        Add<UICSpriteFitted>(slot, {}, SpriteS::GetFrame("army_slot_inactive"))
            ->SetFilter(m_armies->GetCurrentArmySlotColor());
        if (isShown)
            Add<UICSpriteFitted>(slot,
                                 {.width = 0.55 * ParentWidth, .height = 0.55 * ParentHeight, .depth = -1},
                                 SpriteS::GetFrame("army_slot_active"));
        if (i == inUse)
            Add<UICSpriteFitted>(slot,
                                 {.width = 0.6 * ParentWidth,
                                  .height = 0.6 * ParentHeight,
                                  .offset = {0.35, -0.3, ParentWidth},
                                  .depth = -2},
                                 SpriteS::GetFrame("selected_mark"));
    }
    Update();
    m_slider->Updated();
    m_slider->ShowUI(true);
}

void UICArmyPresetSelection::Explain() {
    using Paragraph = UICToolTip::Paragraph;
    const std::vector<Paragraph> paragraphs{
        {"", I18n::Translate("Swipe up and down to change army slot.")},
        {"", I18n::Translate("Active army is the one that has been in a battle most recently. "
                             "Active army will face opponents while you are away.")}};
    const TooltipForm besideThem{.width = 0.35 * ScreenAverage, .offset = {0.21, 0, ScreenAverage}};
    New<UICToolTip>(this, paragraphs, besideThem)->Open();
}

}  // namespace Brindlemark
