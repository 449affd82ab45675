#include "ui/widgets/ElementLists.h"

#include "engine/Camera.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/core/UIModel.h"
#include "ui/draw/UIPainter.h"

using enum RelativeTo;

// --- Elements of one size

void UIFixedList::SetSpacing(float value, RelativeTo relativeTo) {
    m_spacing = {value, relativeTo};
    m_markForUpdate = true;
}

void UIFixedList::RemoveChild(UIComponent* child) {
    UIComponent::RemoveChild(child);
    if (m_updatedChildCount > 0) --m_updatedChildCount;
    m_markForUpdate = true;
}

void UIFixedList::SetWidth(float ratio, RelativeTo relativeTo) {
    UIComponent::SetWidth(ratio, relativeTo);
    m_markForUpdate = true;
}

void UIFixedList::SetHeight(float ratio, RelativeTo relativeTo) {
    UIComponent::SetHeight(ratio, relativeTo);
    m_markForUpdate = true;
}

void UIFixedList::SetMargins(const UIMargins& margins) {
    UIComponent::SetMargins(margins);
    m_markForUpdate = true;
}

void UIFixedList::SetHorizontalAlign(float horizontal) {
    UIComponent::SetHorizontalAlign(horizontal);
    m_markForUpdate = true;
}

void UIFixedList::SetVerticalAlign(float vertical) {
    UIComponent::SetVerticalAlign(vertical);
    m_markForUpdate = true;
}

void UIFixedList::SetDepthOffset(float offset) {
    UIComponent::SetDepthOffset(offset);
    m_markForUpdate = true;
}

void UIFixedList::SetDrawHandler(UIDrawDelegate handler) {
    UIComponent::SetDrawHandler(std::move(handler));
    m_markForUpdate = true;
}

void UIFixedList::Layout() {
    if (!m_markForUpdate && m_updatedChildCount == m_childs.size()) return;
    CalculateReferenceSizes();
    UpdateSize();
    UpdateMargins();
    InheritParentClip();
    for (size_t i = m_updatedChildCount; i < m_childs.size(); ++i)
        m_childs[i]->Update();
    if (IsRetired()) return;
    m_updatedChildCount = m_childs.size();
    const float spacing = m_spacing.ratio * GetRelativeSize(m_spacing.relativeTo);
    if (!m_childs.empty()) {
        Measure(spacing * static_cast<float>(m_childs.size() - 1));
        CalculateReferenceSizes();
        UpdateSize();
        PlaceElements(spacing);
    }
    UpdateAlign();
    m_markForUpdate = false;
    if (!m_hidden) Draw();
}

void UIFixedVList::Construct(UIComponent* parent, const std::string& tag) {
    UIComponent::Construct(parent, false, tag);
}

void UIFixedVList::SetElementHeight(float value, RelativeTo relativeTo) {
    m_elementHeight = {value, relativeTo};
    m_markForUpdate = true;
}

void UIFixedVList::Measure(float spacings) {
    float height = m_elementHeight.ratio * GetRelativeSize(m_elementHeight.relativeTo);
    if (height <= 0) height = m_childs.front()->m_actualHeight;
    const float all = height * static_cast<float>(m_childs.size()) + spacings;
    SetHeight(all + m_actualMargins.t + m_actualMargins.b, World);
}

void UIFixedVList::PlaceElements(float spacing) {
    float y = m_actualHeight / 2 - m_actualMargins.t;
    for (UIComponent* child : m_childs) {
        child->UpdateHorizontalAlign(y - child->m_actualHeight / 2);
        y -= child->m_actualHeight + spacing;
    }
}

void UIFixedHList::Construct(UIComponent* parent, const std::string& tag) {
    UIComponent::Construct(parent, false, tag);
}

void UIFixedHList::Measure(float spacings) {
    const UIComponent& first = *m_childs.front();
    const float all = first.m_actualWidth * static_cast<float>(m_childs.size()) + spacings;
    SetWidth(all + m_actualMargins.l + m_actualMargins.r, World);
    SetHeight(first.m_actualHeight + m_actualMargins.t + m_actualMargins.b, World);
}

void UIFixedHList::PlaceElements(float spacing) {
    float x = m_actualMargins.l - m_actualWidth / 2;
    for (UIComponent* child : m_childs) {
        child->UpdateVerticalAlign(x + child->m_actualWidth / 2);
        x += child->m_actualWidth + spacing;
    }
}

// --- The bar

static void FillPlain(UIComponent* c, Vector2 size, Color color) {
    const Vector2 half = size / 2.0f;
    UIPainter(c).Fill({{-half.x, -half.y}, {-half.x, half.y}, {half.x, half.y}, {half.x, -half.y}}, color);
}

void UIHidingVerticalListBar::Construct(UIComponent* parent, const std::string& tag) {
    UIComponent::Construct(parent, true, tag);
    Place({.width = 1 * ScreenWidth, .height = 0.1 * ScreenHeight, .depth = -5});
    SetDrawHandler({this, &UIHidingVerticalListBar::DrawHandler});
}

void UIHidingVerticalListBar::Layout() {
    UIComponent::Layout();
    m_place.reset();
}

void UIHidingVerticalListBar::Step() {
    UIComponent::Step();
    const Engine::SceneObject* window = m_camera ? m_camera->Owner()->Parent() : nullptr;
    if (!window || IsRetired()) return;
    if (!m_place) m_place = m_TC->transform->LocalPosition();
    const float position = window->LocalPosition().y;
    float &low = m_lowestCameraPosition, &high = m_highestCameraPosition;
    if (position < low) {
        low = position;
        high = std::min(high, position + m_actualHeight);  // further up nobody sees it
    } else if (position > high) {
        low = high = position;
    }
    if (low > 0) high = position;  // pulled beyond the list's beginning
    TransformS::SetPosition(m_TC, *m_place + Vector3(0, high, 0));
}

void UIHidingVerticalListBar::DrawHandler(UIComponent* c) {
    Vector2 size(m_actualWidth, m_actualHeight);
    if (m_parent) {
        const cpBB& margins = m_parent->m_actualMargins;
        size += Vector2(margins.l + margins.r, margins.t + margins.b);
    }
    FillPlain(c, size, m_highlight ? Color{0.5f, 0.3f, 0.3f, 1} : Color{0.4f, 0.3f, 0.4f, 1});
}

// --- Rows

void UIVerticalListButton::Construct(UIComponent* parent, UIScrollableCanvas* scrollableCanvas,
                                     UIPagedCanvas* pagedCanvas, const std::string& tag, UIModel* model,
                                     const std::string& fieldName) {
    UIComponent::Construct(parent, true, tag);
    m_scrollableCanvas = scrollableCanvas;
    m_pagedCanvas = pagedCanvas;
    m_model = model;
    m_fieldName = fieldName;
    Place({.width = 1 * ScreenWidth, .height = 0.05 * ScreenHeight});
    SetDrawHandler({this, &UIVerticalListButton::DrawHandler});
}

void UIVerticalListButton::CreateTouchAreas() {
    UIComponent::CreateTouchAreas();
    m_TAC->m_letTouchesThrough = true;
}

void UIVerticalListButton::DrawHandler(UIComponent* c) {
    FillPlain(c, {m_actualWidth, 0.95f * m_actualHeight}, kWhite);
}
