#include "meta/collection/DraggableUnit.h"

#include "battle/units/UnitGroupData.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/collection/UnitEditor.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;

void UICDraggableUnit::Construct(UIComponent* parent, const UnitGroupData* group,
                                 const Data::SkinDataObject* skin, UnitEditor* editor, UIComponent* area) {
    UICanvas::Construct(parent, true, "UnitCard");
    m_group = group;
    m_skin = skin;
    m_editor = editor;
    m_area = area;
    m_picture = New<UIUnitPicture>(this, skin);
}

void UICDraggableUnit::DestroyNow(bool removeFromManager) {
    const bool wasDragged = m_phase == Phase::Dragged;
    m_phase = Phase::Idle;
    UICanvas::DestroyNow(removeFromManager);
    if (wasDragged) m_editor->DragEnded();
}

// --- From the card

void UICDraggableUnit::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                    const std::vector<Ref<QLTouch>>& touches) {
    using enum TouchAreaPhase;
    UICanvas::TouchHandler(area, phase, isSecondary, touches);
    if (isSecondary || !m_editor || IsRetired()) return;
    const QLTouch& touch = *touches.front();
    m_finger = touch.m_currentPosition;
    if (phase == ReleaseIn || phase == ReleaseOut) {
        Press(false);
        if (m_phase == Phase::Dragged)
            FlyBack();
        else if (m_phase == Phase::Pressed)
            m_phase = Phase::Idle;
    } else if (phase == Began && m_phase != Phase::Dragged) {
        // A copy that flies home can be caught.
        if (m_copy) return LiftFromCard(m_lifted);
        m_phase = Phase::Pressed;
        Press(true);
    } else if (m_phase == Phase::Pressed) {
        Detect(touch);
    } else if (m_phase == Phase::Dragged) {
        Follow();
    }
}

void UICDraggableUnit::Press(bool isPressed) {
    if (!m_picture) return;
    TweenS::AddTransformTween(m_picture->m_TC, TweenedProperty::Scale, TweenStyle::Linear,
                              Vector3(isPressed ? 0.85f : 1), isPressed ? 0.04f : 0.025f, 0, true);
}

bool UICDraggableUnit::IsInList() const {
    for (UIComponent* above = m_parent; above; above = above->m_parent)
        if (above->IsDerivedScrollableCanvas()) return true;
    return false;
}

/// Sideways the finger takes the unit, up and down it scrolls the list if there is one.
void UICDraggableUnit::Detect(const QLTouch& touch) {
    constexpr float kLift = 0.09f, kScroll = 0.08f;
    const Vector2 way = glm::abs(touch.m_currentPosition - touch.m_startPosition);
    const auto height = static_cast<float>(UIManager::ScreenHeight);
    const bool scrolls = IsInList() && way.y > kScroll * height;
    const bool isLifted = way.x > kLift * height || (!IsInList() && way.y > kLift * height);
    if (!isLifted && !scrolls) return;
    m_phase = Phase::Idle;
    Press(false);
    if (!isLifted || !m_unit) return;
    SoundManager::PlayUISound("/UIDragUnit");
    LiftFromCard(m_unit);
}

// --- Under the finger

/// On the plane of the card, as its own camera sees it.
Vector2 UICDraggableUnit::Under(Vector2 finger) const {
    return Vector2(m_camera->ScreenRay(finger).origin);
}

void UICDraggableUnit::Lift(Data::InventoryUnit* unit, Vector2 finger) {
    constexpr float kGrow = 0.4f, kInFront = 100;
    m_lifted = unit;
    m_phase = Phase::Dragged;
    m_finger = finger;
    for (const Ref<QLTouch>& touch : TouchAreaS::GetTouchesOnTAC(m_TAC))
        touch->m_pressesNothing = true;  // let go over the card, it hasn't tapped it
    FreezeParentScroll();
    TouchAreaS::SetTouchCameraFilter(m_camera);
    if (m_copy) {
        TweenS::RemoveAllTweensFromEntity(m_copy->m_entity);
    } else {
        m_copy = New<UIUnitPicture>(this, m_skin);
        m_copy->SetDepthOffset(-kInFront);
        m_copy->Update();
        TransformS::SetGlobalPosition(m_copy->m_TC, m_picture->m_TC->transform->Position());
        TweenS::AddTransformTween(m_copy->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                  Vector3(0.85f), Vector3(1), kGrow, 0, true);
        ShowAs(m_picture, PictureLook::Dimmed);
        m_picture->Update();
    }
    m_editor->CardLifted(this);
}

/// The copy glides until it hangs above the finger.
void UICDraggableUnit::LiftFromCard(Data::InventoryUnit* unit) {
    constexpr float kGlide = 0.45f;
    Lift(unit, m_finger);
    m_grip = Vector2(m_copy->m_TC->transform->Position()) - Under(m_finger);
    TweenC* glide = TweenS::AddVector3Tween(m_copy->m_entity, TweenStyle::ExpoInOut, Vector3(m_grip, 0),
                                            {0, GetActualHeight() / 2, 0}, kGlide, 0,
                                            {this, [this](Vector3 grip) {
                                                 m_grip = Vector2(grip);
                                                 if (m_phase == Phase::Dragged && m_copy) Follow();
                                             }});
    TweenS::SetRemoveComponentAtFinish(glide, true);
}

void UICDraggableUnit::TakeFinger(Data::InventoryUnit* unit) {
    if (!m_TAC) return;
    TouchAreaS::SwitchAllTouchesToTouchArea(m_TAC);
    const TouchList touches = TouchAreaS::GetTouchesOnTAC(m_TAC);
    if (touches.empty()) return m_editor->DragEnded();
    Lift(unit, touches.front()->m_currentPosition);
    m_grip = {0, GetActualHeight() / 2};
    Follow();
}

void UICDraggableUnit::Follow() {
    const Rect area = m_area->GetRectInScreenSpace();
    const auto width = static_cast<float>(UIManager::ScreenWidth);
    const auto height = static_cast<float>(UIManager::ScreenHeight);
    const float beyond = UIManager::ScaleValueByAspectRatioUnclamped(0.01f, 0.035f) * width;
    if (m_finger.x < area.x * width - beyond) {
        return m_editor->CardDraggedToField(this, Vector2(CameraS::OnPlane(m_finger, 0)));
    }
    const Vector2 half = Vector2(m_copy->GetActualWidth(), m_copy->GetActualHeight()) / 2.0f;
    const Vector2 low = Under({area.x * width, area.y * height}),
                  high = Under({(area.x + area.width) * width, (area.y + area.height) * height});
    Vector2 place = Under(m_finger) + m_grip;
    place.x = std::min(place.x, high.x - half.x);
    place.y = std::max(std::min(place.y, high.y - half.y), low.y + half.y);
    TransformS::SetGlobalPosition(m_copy->m_TC, Vector3(place, m_copy->m_TC->transform->Position().z));
}

// --- Where it goes

void UICDraggableUnit::FlyBack() {
    constexpr float kFlight = 0.3f;
    if (!m_copy || m_phase == Phase::FlyingBack) return;
    m_phase = Phase::FlyingBack;
    UnfreezeParentScroll();
    TweenS::RemoveAllTweensFromEntity(m_copy->m_entity);
    TransformS::SetScale(m_copy->m_TC, 1);
    TweenC* flight = TweenS::AddTransformTween(m_copy->m_TC, TweenedProperty::Position, TweenStyle::ExpoInOut,
                                               m_picture->m_TC->transform->LocalPosition() - Vector3(0, 0, 1),
                                               kFlight, 0, false);
    TweenS::AddTweenEndEventListener(flight, {this, [this](TweenC* tween) {
                                                  TweenS::RemoveComponent(tween);
                                                  SoundManager::PlayUISound("/UIMoveUnitCard");
                                                  Forget();
                                              }});
    m_editor->DragEnded();
}

void UICDraggableUnit::Drop() {
    UnfreezeParentScroll();
    Forget();
}

void UICDraggableUnit::ChangeSkin(const Data::SkinDataObject* skin) {
    if (skin == m_skin || m_copy) return;
    m_skin = skin;
    m_picture->SetSkin(skin);
    m_picture->Update();
}

const Data::InventoryUnit* UICDraggableUnit::Dragged() const {
    return m_phase == Phase::Dragged ? m_lifted.Get() : nullptr;
}

void UICDraggableUnit::Flash() {
    auto* flash = New<UICPulsatingColorEffect>(this, m_picture.Get());
    flash->SetupEffect(0.35f, {.tintColor = BMUIConfig::UnitUpgradeBlingEffectColor}, {.tintAmount = 0.8f},
                       0.5f, 1, 1);
    flash->StartEffect();
}

void UICDraggableUnit::Forget() {
    constexpr float kBounce = 0.6f;
    m_phase = Phase::Idle;
    m_lifted = nullptr;
    if (m_copy) m_copy->DestroyNow();
    m_copy = nullptr;
    ShowAs(m_picture, PictureLook::Plain);
    m_picture->Update();
    TweenS::AddTransformTween(m_picture->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(1.15f),
                              Vector3(1), kBounce, 0, true);
}

}  // namespace Brindlemark
