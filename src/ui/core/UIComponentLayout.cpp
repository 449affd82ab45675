/*
 * Turns the ratios stored by Place and the setters into actual sizes, offsets, margins and a
 * position. Update runs Layout, which goes from parent to child: a component settles its own size
 * and margins before its children measure themselves against them. The setters for size, margins
 * and offset only store values, so nothing moves until the next layout. Handlers called on the way
 * may retire the component, and the pass then stops.
 */
#include "base/Guard.h"
#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"
#include "ui/core/UIComponentHelper.h"
#include "ui/core/UIDrawer.h"
#include "ui/draw/DebugDraw.h"

using enum RelativeTo;

// --- What was asked for

void UIComponent::Place(const UIPlace& place) {
    // Parts that weren't given keep what earlier calls have set. Width goes before height: if each
    // is given relative to the other, the height keeps OwnWidth and SetHeight turns the width's
    // reference into ScreenWidth.
    if (place.width) SetWidth(place.width->ratio, place.width->relativeTo);
    if (place.height) SetHeight(place.height->ratio, place.height->relativeTo);
    if (place.margins.areGiven) SetMargins(place.margins);
    if (place.align.x) SetHorizontalAlign(*place.align.x);
    if (place.align.y) SetVerticalAlign(*place.align.y);
    if (const UIOffset& offset = place.offset; offset.isGiven)
        SetOffset(offset.x.ratio, offset.y.ratio, offset.x.relativeTo, offset.y.relativeTo);
    if (place.depth) SetDepthOffset(*place.depth);
    if (place.touchArea) SetTouchAreaSizeMultipler(*place.touchArea);
    if (place.ignoreParentMargins) m_ignoreParentMargins = *place.ignoreParentMargins;
    // A place can switch these on but not off again.
    if (place.stopsTouches) m_touchable = m_stopsTouches = true;
}

void UIComponent::SetWidth(float ratio, RelativeTo relativeTo) {
    // A width can't be measured by itself, so the screen steps in. A root has the screen for its
    // parent, as in ParentSize.
    if (relativeTo == OwnWidth) relativeTo = ScreenWidth;
    if (!m_parent && relativeTo == ParentWidth) relativeTo = ScreenWidth;
    if (!m_parent && relativeTo == ParentHeight) relativeTo = ScreenHeight;
    m_width = ratio;
    m_widthRelativeTo = relativeTo;
    // Neither side may wait for the other.
    if (relativeTo == OwnHeight && m_heightRelativeTo == OwnWidth) m_heightRelativeTo = ScreenHeight;
}

void UIComponent::SetHeight(float ratio, RelativeTo relativeTo) {
    if (relativeTo == OwnHeight) relativeTo = ScreenHeight;
    m_height = ratio;
    m_heightRelativeTo = relativeTo;
    if (relativeTo == OwnWidth && m_widthRelativeTo == OwnHeight) m_widthRelativeTo = ScreenWidth;
}

void UIComponent::SetMargins(const UIMargins& margins) {
    // cpBB takes left, bottom, right, top, while UIMargins lists left, right, top, bottom.
    m_margins = {margins.left, margins.bottom, margins.right, margins.top};
    m_marginsRelativeTo = margins.relativeTo;
}

// The size is the share left free between the margins, and the offset shifts that share right and
// up. Size (0.8, 0.6) with offset (0.1, 0) gives borders of 0.1 and 0.2, so left 0.2, right 0, top
// 0.2 and bottom 0.2.
void UIComponent::SetMarginsWithSizeAndOffset(Vector2 size, Vector2 offset, RelativeTo relativeTo) {
    const Vector2 border = (Vector2(1) - size) / 2.0f;
    SetMargins(
        {border.x + offset.x, border.x - offset.x, border.y - offset.y, border.y + offset.y, relativeTo});
}

void UIComponent::AdjustMarginsForNotch(float offset) {
    // Replaces all four margins, but only in a landscape orientation on a device with a notch;
    // otherwise the earlier ones stay.
    if (!UIManager::HasNotch()) return;
    if (UIManager::OrientationIsLandscapeLeft()) SetMargins({offset, 0, 0, 0, ScreenWidth});
    if (UIManager::OrientationIsLandscapeRight()) SetMargins({0, offset, 0, 0, ScreenWidth});
}

void UIComponent::SetOffset(float x, float y, RelativeTo relativeToX, RelativeTo relativeToY) {
    m_offset = {x, y};
    m_offsetXRelativeTo = relativeToX;
    m_offsetYRelativeTo = relativeToY;
}

// --- The pass

void UIComponent::Update() {
    if (!IsRetired()) Layout();
}

// The order matters. Offsets and margins may be relative to the component's own size, so the size
// comes first; the alignment needs both size and offset. The margins must be there before the
// children, which subtract them from their room.
void UIComponent::Layout() {
    CalculateReferenceSizes();
    UpdateSize();
    UpdateOffset();
    UpdateAlign();
    UpdateMargins();
    Draw();
    if (IsRetired()) return;
    UpdateChildren();
    if (IsRetired()) return;
    ArrangeContents();
    // Only a root starts this walk, once the whole tree below it has been laid out. A child that
    // is updated by itself doesn't.
    if (!m_parent) UpdateSpecial();
    UpdateUniqueCamera();
}

// What the parent has left inside its margins: 1000 wide with margins of 100 left and 50 right
// gives 850.
Vector2 UIComponent::ParentSize() const {
    if (!m_parent) return Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const Vector2 size(m_parent->m_actualWidth, m_parent->m_actualHeight);
    const cpBB& margins = m_parent->m_actualMargins;
    return m_ignoreParentMargins ? size
                                 : size - Vector2(margins.l, margins.b) - Vector2(margins.r, margins.t);
}

// OwnWidth and OwnHeight give what UpdateSize left last, which is why UpdateSize must run before
// offsets and margins are worked out. World gives 1, so the ratio itself is the length.
float UIComponent::GetRelativeSize(RelativeTo relativeTo) const {
    const int width = UIManager::ScreenWidth, height = UIManager::ScreenHeight;
    switch (relativeTo) {
        case ParentWidth:
            return ParentSize().x;
        case ParentHeight:
            return ParentSize().y;
        case ScreenWidth:
            return static_cast<float>(width);
        case ScreenHeight:
            return static_cast<float>(height);
        case ScreenShortest:
            return static_cast<float>(std::min(width, height));
        case ScreenLongest:
            return static_cast<float>(std::max(width, height));
        case ScreenAverage:
            return UIManager::ScreenAverageSize();
        case OwnWidth:
            return m_actualWidth;
        case OwnHeight:
            return m_actualHeight;
        case World:
            return 1;
        case Siblings:  // only lists know
            break;
    }
    return 0;
}

void UIComponent::CalculateReferenceSizes() {
    // A root, or a component that ignores its parent's margins, gets zeros here, so
    // AlignedPosition needs no case for it.
    m_tempParentMargins = m_parent && !m_ignoreParentMargins ? m_parent->m_actualMargins : cpBB();
    // What a list has left for it holds until that shares its room again.
    if (m_widthRelativeTo != Siblings) m_tempReferenceWidth = GetRelativeSize(m_widthRelativeTo);
    if (m_heightRelativeTo != Siblings) m_tempReferenceHeight = GetRelativeSize(m_heightRelativeTo);
}

void UIComponent::UpdateSize() {
    m_actualWidth = m_width * m_tempReferenceWidth;
    m_actualHeight = m_height * m_tempReferenceHeight;
    // One side depends on the other, so its first product, made with the size of the last pass, is
    // replaced. A height of 0.5 of 600 is 300, and a width of 2 relative to OwnHeight then becomes
    // 600. The setters see to it that the two sides never wait for each other.
    if (m_widthRelativeTo == OwnHeight) {
        m_actualWidth = m_width * m_actualHeight;
    } else if (m_heightRelativeTo == OwnWidth) {
        m_actualHeight = m_height * m_actualWidth;
    }
    // The touch area needs a size, so a touchable component gets it here in its first layout, and
    // later layouts only resize it.
    if (m_TAC) {
        UpdateCollider();
    } else if (m_touchable) {
        CreateTouchAreas();
    }
}

void UIComponent::UpdateOffset() {
    m_actualOffset =
        m_offset * Vector2(GetRelativeSize(m_offsetXRelativeTo), GetRelativeSize(m_offsetYRelativeTo));
}

Vector2 UIComponent::AlignedPosition() const {
    const cpBB& margins = m_tempParentMargins;
    const Vector2 parent = m_parent ? Vector2(m_parent->m_actualWidth, m_parent->m_actualHeight)
                                    : Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight);
    // The place of the component's middle, counted from the parent's middle. Align 0 means left or
    // bottom, 0.5 the middle, 1 right or top. With a parent 1000 wide, a left margin of 100 and an
    // own width of 300, the room is 600; align 0 gives -300 + 50 = -250, so the left edge lies at
    // -400, just 100 inside the parent's edge at -500.
    const Vector2 room =
        parent - Vector2(margins.l + margins.r + m_actualWidth, margins.b + margins.t + m_actualHeight);
    return room * (Vector2(m_horizontalAlign, m_verticalAlign) - 0.5f) +
           Vector2(margins.l - margins.r, margins.b - margins.t) / 2.0f + m_actualOffset;
}

/// What a tween moves goes on from where it is.
void UIComponent::StandAt(Vector3 place) {
    // The way is zero the first time, when there is no former place. If MoveWay returns false, the
    // position is set outright, and m_slidAway is added because a layout would otherwise undo what
    // Slide has shifted.
    const Vector3 way = place - std::exchange(m_place, place).value_or(place);
    if (!TweenS::MoveWay(m_TC, way)) TransformS::SetPosition(m_TC, place + Vector3(m_slidAway, 0));
}

void UIComponent::UpdateAlign() {
    StandAt({AlignedPosition(), m_depthOffset});
}

// For a caller that sets the height itself: only x follows the alignment, while the component's
// own offset still counts in both directions.
void UIComponent::UpdateHorizontalAlign(float yPos) {
    StandAt({AlignedPosition().x, m_actualOffset.y + yPos, m_depthOffset});
}

void UIComponent::UpdateVerticalAlign(float xPos) {
    StandAt({m_actualOffset.x + xPos, AlignedPosition().y, m_depthOffset});
}

void UIComponent::UpdateMargins() {
    // One length serves all four sides, so equal ratios give equally wide borders, however long
    // and narrow the component is.
    const float length = GetRelativeSize(m_marginsRelativeTo);
    m_actualMargins = {m_margins.l * length, m_margins.b * length, m_margins.r * length,
                       m_margins.t * length};
}

void UIComponent::Draw() {
    d_Draw(this);
    if (m_drawer) Guarded("drawer of the interface", [&] { m_drawer->Draw(this); });
    if (m_hidden && !IsRetired()) HideEntity();  // also what was drawn just now
}

void UIComponent::UpdateChildren() {
    // Before the children, since each of them looks upwards for a clip and should find this one's
    // up to date.
    InheritParentClip();
    CallEach(m_childs, "layout of the interface", &UIComponent::Update);
}

// Measures the children anew but doesn't place them. UpdateChildrenAlign has to come after it,
// because AlignedPosition reads the actual sizes.
void UIComponent::UpdateChildrenSizes() {
    for (size_t i = 0; i < m_childs.size(); ++i) {
        UIComponent* child = m_childs[i];
        child->CalculateReferenceSizes();
        child->UpdateSize();
        child->ArrangeContents();
    }
}

void UIComponent::UpdateChildrenAlign() {
    for (UIComponent* child : m_childs)
        child->UpdateAlign();
}

void UIComponent::UpdateSpecial() {
    for (size_t i = 0; i < m_childs.size(); ++i)
        m_childs[i]->UpdateSpecial();
    if (m_helper) m_helper->LoadUIC();
}

// --- Its rectangle on the screen

Rect UIComponent::GetUVRect(float xScale, float yScale, bool updatePosition) {
    // The lower left corner and the size as shares of the screen, times the scale. On a screen of
    // 1000 x 500, a component of 200 x 100 in the middle has its corner at (400, 200), which gives
    // (0.4, 0.4, 0.2, 0.2) at scale 1.
    const Vector2 scale = Vector2(xScale, yScale) / Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const Vector2 size(m_actualWidth, m_actualHeight);
    // A corner that is already known is used again, with the scale of the call that worked it out.
    // After a move, ask for updatePosition.
    if (!m_uvPosition || updatePosition) {
        const Vector2 middle(m_TC->transform->Position());
        const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight);
        m_uvPosition = (middle + (screen - size) / 2.0f) * scale;
    }
    return {m_uvPosition->x, m_uvPosition->y, size.x * scale.x, size.y * scale.y};
}

// Only the middle goes through the camera. The size is divided by the screen as it is, so it has
// to be in pixels.
Rect UIComponent::GetRectInScreenSpace() const {
    const Vector2 screen(Engine::Graphics::Width(), Engine::Graphics::Height());
    const Vector2 size = Vector2(m_actualWidth, m_actualHeight) / screen;
    const Vector2 corner =
        Vector2(m_camera->WorldToScreen(m_TC->transform->Position())) / screen - size / 2.0f;
    return {corner.x, corner.y, size.x, size.y};
}

// --- Its outline

void UIComponent::DrawHandler(UIComponent* c) {
    constexpr Color kGreen{0, 1, 0, 1}, kYellow{1, 235.0f / 255, 4.0f / 255, 1}, kCyan{0, 1, 1, 1};
    const ScopedValue<Color> color(DebugDraw::defaultColor, m_highlight            ? kGreen
                                                            : m_highlightSecondary ? kYellow
                                                            : m_hit                ? kCyan
                                                                                   : kWhite);
    // Takes away the outline of the pass before, or each layout would add another box.
    PrefabS::RemoveComponentsByEntity(m_entity);
    DebugDraw::CreateBox(m_parent ? m_parent->m_camera : m_camera, m_TC, Vector3(0), m_actualWidth,
                         m_actualHeight);
}
