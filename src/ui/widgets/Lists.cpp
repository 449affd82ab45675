#include "ui/widgets/Lists.h"

#include <algorithm>

#include "framework/TransformS.h"

using enum RelativeTo;

void UIList::Construct(UIComponent* parent, const std::string& tag, bool vertical, bool keepsSize) {
    UICanvas::Construct(parent, false, tag);
    m_vertical = vertical;
    m_keepsSize = keepsSize;
}

void UIList::SetSpacing(float value, RelativeTo relativeTo) {
    m_spacing = value;
    m_spacingRelativeTo = relativeTo;
}

float UIList::MarginsAlong() const {
    const cpBB& margins = m_actualMargins;
    return m_vertical ? margins.t + margins.b : margins.l + margins.r;
}

// --- Layout

void UIList::Measure() {
    if (!m_keepsSize) {
        // Children measure against all the room that there is.
        m_vertical ? UIComponent::SetHeight(1, ParentHeight) : UIComponent::SetWidth(1, ParentWidth);
        if (!m_isForced)
            m_vertical ? UIComponent::SetWidth(1, ScreenWidth) : UIComponent::SetHeight(1, ScreenHeight);
    }
    CalculateReferenceSizes();
    UpdateSize();
    UpdateMargins();
    m_actualSpacing = m_spacing * GetRelativeSize(m_spacingRelativeTo);
}

void UIList::Layout() {
    const UnitScale unscaled(this);
    const auto asked = std::tuple(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo);
    if (m_keepsSize) FillPlaces();
    Measure();
    UpdateChildren();
    if (IsRetired()) return;
    PlaceContents();
    // Frames and the like are as large as the list, which only now has its size.
    for (size_t i = 0; !m_keepsSize && i < m_childs.size(); ++i)
        if (m_childs[i]->m_rogue) m_childs[i]->Update();
    if (!m_hidden) Draw();
    if (IsRetired()) return;
    if (m_hidden) HideEntity();
    if (!m_parent) UpdateSpecial();
    if (m_keepsSize) std::tie(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo) = asked;
}

void UIList::PlaceContents() {
    ArrangeContents();
    TakeSizeOfContent();
    UpdateAlign();
    UpdateChildrenAlign();
    ArrangeContents();
}

void UIList::UpdateAllExceptChildren() {
    const UnitScale unscaled(this);
    const auto asked = std::tuple(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo);
    Measure();
    PlaceContents();
    if (!m_parent) UpdateSpecial();
    if (m_keepsSize) std::tie(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo) = asked;
}

void UIList::LightUpdate() {
    const auto asked = std::tuple(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo);
    Measure();
    ArrangeContents();
    TakeSizeOfContent();
    ArrangeContents();
    if (m_keepsSize) std::tie(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo) = asked;
}

void UIList::TakeSizeOfContent() {
    const cpBB& margins = m_actualMargins;
    const Vector2 size(m_contentWidth + margins.l + margins.r, m_contentHeight + margins.t + margins.b);
    if (m_vertical || !m_isForced) UIComponent::SetHeight(std::max(size.y, 0.0f), World);
    if (!m_vertical || !m_isForced) UIComponent::SetWidth(std::max(size.x, 0.0f), World);
    CalculateReferenceSizes();
    UpdateSize();
}

/// Each child gets its place along the list, and the alignment at which it keeps it.
void UIList::ArrangeContents() {
    const cpBB& margins = m_actualMargins;
    const float length = this->*Length(), room = length - MarginsAlong();
    const float sign = m_vertical ? -1.0f : 1.0f;
    const float middleOfRoom = (m_vertical ? margins.b - margins.t : margins.l - margins.r) / 2;
    float edge = m_vertical ? length / 2 - margins.t : margins.l - length / 2;
    bool isFirst = true;
    for (size_t i = 0; i < m_childs.size(); ++i) {
        UIComponent* child = m_childs[i];
        if (child->m_rogue) continue;
        if (!std::exchange(isFirst, false)) edge += sign * m_actualSpacing;
        const float size = child->*Length(), middle = edge + sign * size / 2, left = room - size;
        m_vertical ? child->UpdateHorizontalAlign(middle) : child->UpdateVerticalAlign(middle);
        if (left > 0)
            (m_vertical ? child->m_verticalAlign : child->m_horizontalAlign) =
                (middle - middleOfRoom + left / 2) / left;
        edge += sign * size;
    }
    if (isFirst) {
        m_contentWidth = m_contentHeight = m_contentCenterX = m_contentCenterY = 0;
    } else {
        UICanvas::ArrangeContents();
        if (!m_isForced) TakeWidestChild();
    }
}

/// However they are aligned.
void UIList::TakeWidestChild() {
    float widest = 0;
    for (const UIComponent* child : m_childs)
        if (!child->m_rogue)
            widest = std::max(widest, m_vertical ? child->m_actualWidth : child->m_actualHeight);
    (m_vertical ? m_contentWidth : m_contentHeight) = widest;
    (m_vertical ? m_contentCenterX : m_contentCenterY) = 0;
}

void UIList::UpdateChildren() {
    if (m_keepsSize) {
        ShareRoom();
    } else {
        UICanvas::UpdateChildren();
    }
}

// --- Lists that keep their size

void UIList::ShareRoom() {
    InheritParentClip();
    const Side ratio = Ratio();
    RelativeTo UIComponent::* const reference = Reference();
    const std::vector<Ref<UIComponent>> children = m_childs;
    float room = this->*Length() - MarginsAlong(), weights = 0;
    int gaps = -1;
    std::vector<UIComponent*> sharing;
    for (const Ref<UIComponent>& child : children) {
        if (child->m_rogue || child->*reference != Siblings) {
            child->Update();
            if (!child->m_rogue) room -= child->*Length();
        } else {
            sharing.push_back(child);
            weights += child->*ratio;
        }
        if (!child->m_rogue) ++gaps;
    }
    gaps = std::max(gaps, 0);
    const float count = static_cast<float>(gaps);
    if (m_spacingRelativeTo == Siblings) {
        weights += count * m_spacing;
    } else {
        room -= count * m_actualSpacing;
    }
    const bool sharesMargins = m_marginsRelativeTo == Siblings;
    if (sharesMargins) weights += m_vertical ? m_margins.t + m_margins.b : m_margins.l + m_margins.r;

    const float unit = weights > 0 ? room / weights : 0;
    if (m_spacingRelativeTo == Siblings) m_actualSpacing = unit * m_spacing;
    if (sharesMargins)
        m_actualMargins = {m_margins.l * unit, m_margins.b * unit, m_margins.r * unit, m_margins.t * unit};
    for (UIComponent* child : sharing) {
        const float weight = child->*ratio;
        child->*ratio = weight * unit;
        child->*reference = World;
        child->Update();
        child->*ratio = weight;
        child->*reference = Siblings;
        (m_vertical ? child->m_tempReferenceHeight : child->m_tempReferenceWidth) = unit;
    }
}

/// Empty children stand behind the others, as many as are missing.
void UIList::FillPlaces() {
    std::erase_if(m_fakeChilds, [](const Ref<UIComponent>& child) { return child->IsRetired(); });
    const int real = static_cast<int>(m_childs.size() - m_fakeChilds.size());
    const size_t missing = static_cast<size_t>(std::max(m_minChildCount - real, 0));
    while (m_fakeChilds.size() > missing) {
        m_fakeChilds.back()->DestroyNow();
        m_fakeChilds.pop_back();
    }
    for (const Ref<UIComponent>& child : m_fakeChilds)
        child->MoveToIndexAtParentsChildList(static_cast<int>(m_childs.size()));
    while (m_fakeChilds.size() < missing) {
        auto* child = New<UIComponent>(this);
        child->*Ratio() = 1;
        child->*Reference() = Siblings;
        m_fakeChilds.emplace_back(child);
    }
}

// --- Kinds

void UIHorizontalList::Construct(UIComponent* parent, const std::string& tag) {
    UIList::Construct(parent, tag, false, false);
}

void UIHorizontalList::SetHeight(float ratio, RelativeTo relativeTo) {
    m_isForced = ratio != 0;
    UIList::SetHeight(ratio, relativeTo);
}

void UIVerticalList::Construct(UIComponent* parent, const std::string& tag) {
    UIList::Construct(parent, tag, true, false);
}

void UIVerticalList::SetWidth(float ratio, RelativeTo relativeTo) {
    m_isForced = ratio != 0;
    UIList::SetWidth(ratio, relativeTo);
}

void UIFixedWidthHList::Construct(UIComponent* parent, int minChildCount, const std::string& tag) {
    UIList::Construct(parent, tag, false, true);
    m_isForced = true;
    m_minChildCount = minChildCount;
}

void UIFixedHeightVList::Construct(UIComponent* parent, int minChildCount, const std::string& tag) {
    UIList::Construct(parent, tag, true, true);
    m_isForced = true;
    m_minChildCount = minChildCount;
}
