#include "meta/widgets/ItemDrag.h"

#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

Swipe SwipeOf(const QLTouch& touch) {
    constexpr float kTakes = 0.09f, kScrolls = 0.08f;
    const Vector2 way = glm::abs(touch.m_currentPosition - touch.m_startPosition);
    const auto height = static_cast<float>(UIManager::ScreenHeight);
    if (way.x > kTakes * height) return Swipe::Takes;
    return way.y > kScrolls * height ? Swipe::Scrolls : Swipe::Undecided;
}

static void Bounce(UIComponent* picture, float from, TweenStyle style, float seconds) {
    TweenS::AddTransformTween(picture->m_TC, TweenedProperty::Scale, style, Vector3(from), Vector3(1),
                              seconds, 0, true);
}

/// In pixels of the screen.
static Vector2 MiddleOf(const UIComponent* component) {
    return Vector2(component->m_camera->WorldToScreen(component->m_TC->transform->Position()));
}

// --- Slots

void ItemSlot::Construct(UIComponent* parent, const std::string& frame) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    SetMargins({0});
    m_frame = New<UICSpriteFitted>(this, SpriteS::GetFrame(frame));
}

void ItemSlot::Fill(UIComponent* picture, bool isNew) {
    Empty();
    m_picture = picture;
    if (!isNew) return;
    SoundManager::PlayUISound("/UIArtifactEquip");
    BounceBack();
}

void ItemSlot::BounceBack() {
    if (m_picture) Bounce(m_picture, 1.3f, TweenStyle::BounceOut, 0.33f);
}

void ItemSlot::Empty() {
    if (m_picture) m_picture->DestroyNow();
}

void ItemSlot::ShowWhetherItTakes(bool canTake, bool fits) {
    if (!fits) return Brindlemark::ShowAs(m_frame, PictureLook::Grey);
    if (!canTake || m_picture || m_highlight) return;
    auto* highlight = Add<UICSpriteFitted>(
        this, {.height = 0.8 * ParentHeight, .offset = {0, 0.05, OwnHeight}, .depth = -20},
        SpriteS::GetFrame("artifact_background_highlight"));
    highlight->Update();
    SpinForEver(highlight, 1.9f);
    m_highlight = highlight;
}

void ItemSlot::ShowAsTarget(bool isTarget) {
    if (m_highlight) m_highlight->SetFilter(Color{1, 1, 1, isTarget ? 0.4f : 1});
}

void ItemSlot::ShowAsUsual() {
    Brindlemark::ShowAs(m_frame, PictureLook::Plain);
    if (m_highlight) m_highlight->DestroyNow();
}

// --- Cells

void DraggableCell::Construct(UIComponent* parent, const char* tapAction, Any item, ItemPlaces* places,
                              MakePicture makePicture) {
    UICButton::Construct(parent, tapAction, nullptr, item);
    RemoveDrawHandler();
    SetMargins({0});
    m_places = places;
    m_makePicture = std::move(makePicture);
    m_picture = m_makePicture(this);
    m_touchTweeningComponent = m_picture;
}

void DraggableCell::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                 const std::vector<Ref<QLTouch>>& touches) {
    UICButton::TouchHandler(area, phase, isSecondary, touches);
    if (isSecondary || touches.empty() || IsRetired()) return;
    if (phase == TouchAreaPhase::Began) m_isDetecting = m_canBeDragged && m_places;
    if (!m_isDetecting) return;
    const Swipe swipe = SwipeOf(*touches.front());
    if (swipe == Swipe::Undecided) return;
    m_isDetecting = false;
    if (swipe == Swipe::Takes) Lift(touches.front());
}

void DraggableCell::Lift(QLTouch* touch) {
    if (m_places->m_drag) return;
    m_isDetecting = false;
    m_places->m_drag = New<ItemDrag>(this, touch);
}

/// A list that is built anew under the finger has to scroll again.
void DraggableCell::DestroyNow(bool removeFromManager) {
    if (m_places && m_places->m_drag && m_places->m_drag->m_cell == this) m_places->m_drag->DestroyNow();
    UICButton::DestroyNow(removeFromManager);
}

// --- Under the finger

void ItemDrag::Construct(DraggableCell* cell, QLTouch* touch) {
    UILayer::Construct(cell->GetState(), false, false, true, true, "ItemDrag");
    CreateUniqueCamera("ItemDrag");
    m_cell = cell;
    m_touch = touch;
    m_places = cell->m_places;
    m_item = cell->m_objectData;
    auto* copy = Add<UICanvas>(this, {.width = 0.125 * ScreenAverage, .height = 0.125 * ScreenAverage});
    cell->m_makePicture(copy);
    m_copy = copy;
    for (int i = 0; i < std::ssize(m_places->m_slots); ++i) {
        ItemSlot* slot = m_places->m_slots[static_cast<size_t>(i)];
        if (!slot) continue;
        const bool canTake = m_places->m_canTake(m_item, i);
        slot->ShowWhetherItTakes(canTake, canTake || (m_places->m_fits && m_places->m_fits(m_item, i)));
    }
    cell->FreezeParentScroll();
    if (cell->m_picture) cell->m_picture->Hide();
    SoundManager::PlayUISound("/UIDragArtifact");
    Update();
    Follow();
}

/// All is as it was before, whatever has ended the drag.
void ItemDrag::DestroyNow(bool removeFromManager) {
    if (m_places)
        for (const Handle<ItemSlot>& slot : m_places->m_slots)
            if (slot) slot->ShowAsUsual();
    if (m_cell) {
        m_cell->UnfreezeParentScroll();
        if (m_cell->m_picture) m_cell->m_picture->Show();
    }
    UILayer::DestroyNow(removeFromManager);
}

void ItemDrag::Step() {
    UILayer::Step();
    if (IsRetired()) return;
    using Engine::TouchPhase;
    const bool isHeld =
        m_cell && m_touch && !m_touch->m_cancelled && m_touch->m_phase != TouchPhase::Canceled;
    if (isHeld) Follow();
    if (isHeld && m_touch->m_phase != TouchPhase::Ended) return;

    const Ref<ItemPlaces> places = m_places;
    const Any item = m_item;
    const Ref<DraggableCell> cell = m_cell.Get();
    const int target = isHeld ? m_target : -1;
    DestroyNow();
    if (target >= 0) return places->m_drop(item, target);
    if (!cell || !cell->m_picture) return;
    SoundManager::PlayUISound("/UIButtonClear");
    Bounce(cell->m_picture, 1.15f, TweenStyle::ElasticOut, 0.35f);
}

void ItemDrag::Follow() {
    constexpr float kAboveFinger = 0.4f;
    Vector2 pixel = m_touch->m_currentPosition + Vector2(0, kAboveFinger * m_copy->GetActualHeight());
    const int before = std::exchange(m_target, SlotUnder(pixel));
    for (const int slot : {before, m_target})
        if (slot >= 0 && m_places->m_slots[static_cast<size_t>(slot)])
            m_places->m_slots[static_cast<size_t>(slot)]->ShowAsTarget(slot == m_target);
    if (m_target >= 0) pixel = MiddleOf(m_places->m_slots[static_cast<size_t>(m_target)]);
    const float depth = m_copy->m_TC->transform->Position().z;
    TransformS::SetGlobalPosition(m_copy->m_TC, Vector3(Vector2(m_camera->ScreenRay(pixel).origin), depth));
}

int ItemDrag::SlotUnder(Vector2 pixel) const {
    for (int i = static_cast<int>(m_places->m_slots.size()) - 1; i >= 0; --i) {
        const ItemSlot* slot = m_places->m_slots[static_cast<size_t>(i)];
        if (slot && glm::distance(pixel, MiddleOf(slot)) <= slot->GetActualHeight() / 2 &&
            m_places->m_canTake(m_item, i))
            return i;
    }
    return -1;
}

}  // namespace Brindlemark
