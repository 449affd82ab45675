#include "ui/widgets/UICanvas.h"

#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"

UnitScale::UnitScale(UIComponent* component)
    : m_component(component), m_scale(component->m_TC->transform->LocalScale()) {
    if (m_scale != Vector3(1)) TransformS::SetScale(component->m_TC, 1);
}

UnitScale::~UnitScale() {
    if (m_scale != Vector3(1) && m_component->m_TC) TransformS::SetScale(m_component->m_TC, m_scale);
}

void UICanvas::Construct(UIComponent* parent, bool touchable, const std::string& tag) {
    UIComponent::Construct(parent, touchable, tag);
}

void UICanvas::CreateTouchAreas() {
    UIComponent::CreateTouchAreas();
    m_TAC->m_letTouchesThrough = !m_stopsTouches;
}

void UICanvas::ArrangeContents() {
    constexpr float kFar = 99999;
    Vector2 lower(kFar), upper(-kFar);
    for (const UIComponent* child : m_childs) {
        if (child->m_rogue) continue;
        const Vector2 middle(child->m_TC->transform->LocalPosition());
        const Vector2 half = Vector2(child->m_actualWidth, child->m_actualHeight) / 2.0f;
        lower = glm::min(lower, middle - half);
        upper = glm::max(upper, middle + half);
    }
    const cpBB& margins = m_actualMargins;
    m_contentWidth = upper.x - lower.x;
    m_contentHeight = upper.y - lower.y;
    m_contentCenterX = lower.x + m_contentWidth / 2;
    m_contentCenterY = lower.y + m_contentHeight / 2;
    m_contentX = margins.r + (m_contentWidth + (margins.l - m_actualWidth / 2));
    m_contentY = m_actualHeight / 2 - margins.t - m_contentHeight - margins.b;
}

void UICanvas::Layout() {
    const UnitScale unscaled(this);
    UIComponent::Layout();
}
