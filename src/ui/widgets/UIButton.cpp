#include "ui/widgets/UIButton.h"

#include "ui/materials/UIConfig.h"

using enum RelativeTo;

void UIButton::Construct(UIComponent* parent, float width, RelativeTo widthRelativeTo, bool vertical,
                         const std::string& tag) {
    UICanvas::Construct(parent, true, tag);
    m_vertical = vertical;
    SetWidth(width, widthRelativeTo);
    SetHeight(UIConfig::DefaultMaterial()->m_buttonHeight, UIManager::DefaultRelativeTo);
}

void UIButton::SetText(const std::string& text, bool fitted, const FontData* fontData) {
    const FontData style = fontData ? *fontData : UIConfig::GetButtonFontData();
    RemoveText();
    if (m_icon) m_textFirst = false;
    m_fitTextToButton = fitted;
    if (fitted) {
        m_text = New<UIFittedText>(this, text, style);
    } else {
        m_text = New<UIText>(this, text, style);
    }
}

void UIButton::ChangeText(const std::string& text) {
    if (m_text) m_text->SetText(text);
}

void UIButton::RemoveText() {
    if (m_text) m_text->Destroy();
    m_text = nullptr;
}

void UIButton::SetIcon(Frame* frame, float size, std::string_view color) {
    RemoveIcon();
    m_icon = Add<UIFittedSprite>(this, {.height = size * UIManager::DefaultRelativeTo}, frame);
    if (!color.empty()) m_icon->SetFilter(color);
}

void UIButton::RemoveIcon() {
    if (m_icon) m_icon->Destroy();
    m_icon = nullptr;
    m_textFirst = true;
}

void UIButton::AlignContents() {
    const bool both = m_text && m_icon;
    // Upright, the first one is at the top, which is 1.
    const float text = !both ? 0.5f : m_textFirst == m_vertical ? 1.0f : 0.0f;
    const auto align = [this](UIComponent* part, float place) {
        if (!part) return;
        m_vertical ? part->SetVerticalAlign(place) : part->SetHorizontalAlign(place);
    };
    align(m_text, text);
    align(m_icon, 1 - text);
}

void UIButton::GiveTextTheRest() {
    if (m_vertical) {
        m_text->SetHeight((m_actualHeight - m_icon->m_actualHeight) / m_actualHeight, ParentHeight);
    } else {
        m_text->SetWidth((m_actualWidth - m_icon->m_actualWidth) / m_actualWidth, ParentWidth);
    }
}

void UIButton::UpdateChildren() {
    AlignContents();
    InheritParentClip();
    if (m_icon) m_icon->Update();
    if (m_icon && m_text && m_fitTextToButton) GiveTextTheRest();
    const std::vector<Ref<UIComponent>> children = m_childs;
    for (const Ref<UIComponent>& child : children)
        if (child.Get() != m_icon.Get()) child->Update();
}
