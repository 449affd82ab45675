#include "ui/widgets/UITextbox.h"

#include <algorithm>

#include "engine/Camera.h"
#include "engine/TextRenderer.h"
#include "framework/TransformS.h"

using Engine::TextFormat;
using Engine::TextOverflow;
using enum RelativeTo;

namespace {

constexpr float kTextDepth = -2, kShadowDepth = -1;

TextFormat& Format(const Handle<TextMeshC>& text) {
    return text->m_textMesh->m_format;
}

Engine::TextLook& Look(const Handle<TextMeshC>& text) {
    return text->m_textMesh->m_look;
}

}  // namespace

void UITextBase::Construct(UIComponent* parent, const std::string& text, const FontData& style,
                           RelativeTo fontSizeRelativeTo, const std::string& tag) {
    UIComponent::Construct(parent, false, tag);
    m_font = style.font;
    m_fontSize = style.size;
    m_fontSizeRelativeTo = fontSizeRelativeTo;
    m_tmc =
        TextMeshS::AddComponent(m_TC, {0, 0, kTextDepth}, m_font,
                                GetActualFontSize(m_fontSize, fontSizeRelativeTo), Align::TopLeft, m_camera);
    m_tmc->m_go->SetActive(!m_hidden);  // its parent may wait for its turn
    SetFontColors(style.colors);
    UITextBase::SetText(text);
}

template <class Change>
void UITextBase::ChangeBoth(Change change) {
    for (const Handle<TextMeshC>& text : {m_tmc, m_shadowTmc})
        if (text) change(text);
}

void UITextBase::SetText(const std::string& text) {
    SetText(text, {});
}

void UITextBase::SetText(const std::string& text, const std::string& shadowReplacement) {
    m_text = text;
    m_shadowReplacementText = shadowReplacement;
    if (m_tmc) TextMeshS::SetText(m_tmc, text);
    if (m_shadowTmc) TextMeshS::SetText(m_shadowTmc, shadowReplacement.empty() ? text : shadowReplacement);
}

// --- Look

void UITextBase::SetFontColors(const FontColors& colors) {
    SetColor(colors.color);
    if (colors.HasGradient()) {
        SetGradients(colors.gradientTop, colors.gradientBottom);
    } else {
        DisableGradients();
    }
    if (colors.shadow.empty()) {
        DisableShadows();
    } else {
        SetShadow(colors.shadow, colors.shadowDirection, colors.shadowDilation);
    }
    if (colors.outline.empty()) {
        DisableOutlines();
    } else {
        SetOutline(colors.outline, colors.outlineWidth);
    }
}

void UITextBase::SetAlpha(float alpha) {
    ChangeBoth([alpha](TextMeshC* text) { TextMeshS::SetAlpha(text, alpha); });
}

void UITextBase::SetShadow(std::string_view color, Vector2 offset, float dilate) {
    SetShadow(ParseColor(color), offset, dilate);
}

void UITextBase::SetShadow(std::optional<Color> color, Vector2 offset, float dilate) {
    constexpr float kBelow = 0.05f;
    if (!m_shadowTmc) {
        m_shadowTmc =
            TextMeshS::AddComponent(m_TC, {0, 0, kShadowDepth}, m_font, 1, Align::TopLeft, m_camera);
        Format(m_shadowTmc) = Format(m_tmc);
        TextMeshS::SetText(m_shadowTmc, m_shadowReplacementText.empty() ? m_text : m_shadowReplacementText);
    }
    m_shadowTmc->m_go->SetActive(!m_hidden);
    // One without any colour only changes the form.
    if (color != Color(0, 0, 0, 0)) TextMeshS::SetColor(m_shadowTmc, color.value_or(kBlack));
    TextMeshS::SetDilation(m_shadowTmc, dilate);
    m_shadowOffset = offset - Vector2(0, kBelow);
}

void UITextBase::DisableShadows() {
    if (m_shadowTmc) TextMeshS::RemoveComponent(m_shadowTmc);
    m_shadowTmc = nullptr;
}

void UITextBase::SetOverlay(bool overlay) {
    ChangeBoth([overlay](TextMeshC* text) { TextMeshS::SetOverlay(text, overlay); });
}

void UITextBase::SetFontStyle(uint8_t style) {
    ChangeBoth([style](const Handle<TextMeshC>& text) { Format(text).style = style; });
}

void UITextBase::SetVisibleCharacters(int count) {
    ChangeBoth([count](const Handle<TextMeshC>& text) { Look(text).maxCharacters = count; });
}

void UITextBase::SetVisibleWords(int count) {
    ChangeBoth([count](const Handle<TextMeshC>& text) { Look(text).maxWords = count; });
}

void UITextBase::SetVisibleLines(int count) {
    ChangeBoth([count](const Handle<TextMeshC>& text) { Look(text).maxLines = count; });
}

void UITextBase::SetCamera(Engine::Camera* camera, bool affectChildren, bool uniqueCamera) {
    ChangeBoth([camera](TextMeshC* text) { TextMeshS::SetCamera(text, camera); });
    UIComponent::SetCamera(camera, affectChildren, uniqueCamera);
}

// --- How it is set

void UITextBase::SetTextAlign(Align align) {
    ChangeBoth([align](TextMeshC* text) { TextMeshS::SetAlign(text, align); });
}

void UITextBase::SetFontSize(float size, RelativeTo relativeTo) {
    m_fontSize = size;
    m_fontSizeRelativeTo = relativeTo;
    if (m_fontSizeMax > 0) m_fontSizeMax = size;
}

void UITextBase::SetMinMaxFontSize(float minSize, float maxSize) {
    m_fontSizeMin = minSize;
    m_fontSizeMax = maxSize;
}

void UITextBase::EnableAutoSizing(bool value) {
    ChangeBoth([value](const Handle<TextMeshC>& text) { Format(text).autoSize = value; });
}

void UITextBase::EnableWordWrapping(bool value) {
    ChangeBoth([value](const Handle<TextMeshC>& text) { Format(text).wrap = value; });
}

void UITextBase::SetLineSpacing(float spacing, RelativeTo relativeTo) {
    const float pixels = GetActualFontSize(spacing, relativeTo);
    ChangeBoth([pixels](TextMeshC* text) { TextMeshS::SetLineSpacing(text, pixels); });
}

void UITextBase::SetCharacterSpacing(float spacing) {
    ChangeBoth([spacing](const Handle<TextMeshC>& text) { Format(text).characterSpacing = spacing; });
}

void UITextBase::SetOverflowMode(TextOverflow mode) {
    ChangeBoth([mode](const Handle<TextMeshC>& text) { Format(text).overflow = mode; });
}

void UITextBase::UseDotsOnOverflow() {
    SetOverflowMode(TextOverflow::Ellipsis);
}

void UITextBase::TruncateOnOverflow() {
    SetOverflowMode(TextOverflow::Truncate);
}

void UITextBase::AdjustWidthToTextWidth(bool value) {
    m_adjustWidthToTextWidth = value;
    SetOverflowMode(TextOverflow::Show);
}

void UITextBase::AdjustHeightToTextHeight(bool value) {
    m_adjustHeightToTextHeight = value;
    SetOverflowMode(TextOverflow::Show);
}

// --- Layout

float UITextBase::GetActualFontSize(float size, RelativeTo relativeTo) const {
    return size * GetRelativeSize(relativeTo);
}

void UITextBase::UpdateSize() {
    UIComponent::UpdateSize();
    const auto pixels = [this](float size) { return GetActualFontSize(size, m_fontSizeRelativeTo); };
    constexpr float kReadable = 0.011f;  // of the screen's height
    ChangeBoth([&](const Handle<TextMeshC>& text) {
        TextMeshS::SetFontSize(text, pixels(m_fontSize));
        if (m_fontSizeMax <= 0) return;
        const float most = pixels(m_fontSizeMax);
        // A single line rather shrinks further than to lose its end.
        const bool isLine = Format(text).overflow == TextOverflow::Ellipsis && !Format(text).wrap;
        TextMeshS::SetMinFontSize(
            text, isLine ? std::min(kReadable * GetRelativeSize(ScreenHeight), most) : pixels(m_fontSizeMin));
        TextMeshS::SetMaxFontSize(text, most);
    });
}

void UITextBase::SetBox(float width, float height) {
    ChangeBoth([=](TextMeshC* text) { TextMeshS::SetRectTransformSize(text, width, height); });
}

void UITextBase::Layout() {
    const auto asked = std::tuple(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo);
    CalculateReferenceSizes();
    UpdateSize();
    UpdateOffset();
    UpdateMargins();
    if (FitsBox()) SetBox(m_actualWidth, m_actualHeight);
    Vector2 box(m_actualWidth, m_actualHeight);
    if (m_adjustWidthToTextWidth || m_adjustHeightToTextHeight) {
        box = TakeSizeOfText();
        CalculateReferenceSizes();
        UpdateSize();
        UpdateMargins();
        std::tie(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo) = asked;
    }
    UpdateAlign();
    SetBox(box.x, box.y);
    if (!m_hidden) Draw();
    if (IsRetired()) return;
    if (m_hidden) HideEntity();
    UpdateUniqueCamera();
    UpdateChildren();
    if (IsRetired()) return;
    ArrangeContents();
    PlaceShadow();
}

/// Answers the box for the text, which has a little room to spare.
Vector2 UITextBase::TakeSizeOfText() {
    const float screen = static_cast<float>(UIManager::ScreenHeight);
    const Vector2 text = TextMeshS::GetTextSize(m_tmc) / screen;
    Vector2 box(m_actualWidth, m_actualHeight);
    if (m_adjustWidthToTextWidth) {
        const float most = m_maximumWidth > 0 ? m_maximumWidth : text.x;
        const float width = std::max(std::min(text.x, most), m_mininumWidth);
        m_width = width;
        m_widthRelativeTo = ScreenHeight;
        box.x = width * screen + std::floor(screen / 100);
    }
    if (m_adjustHeightToTextHeight) {
        m_height = std::max(text.y, m_mininumHeight);
        m_heightRelativeTo = ScreenHeight;
        box.y = text.y * screen;
    }
    return box;
}

void UITextBase::PlaceShadow() {
    if (!m_shadowTmc) return;
    const Vector2 place = m_shadowOffset * m_tmc->m_textMesh->FontSize();
    m_shadowTmc->m_go->SetLocalPosition({place, kShadowDepth});
}

// --- Kinds

void UIText::Construct(UIComponent* parent, const std::string& text, const FontData& style,
                       RelativeTo fontSizeRelativeTo, const std::string& tag) {
    UITextBase::Construct(parent, text, style, fontSizeRelativeTo, tag);
    SetWidth(1, ScreenWidth);
    SetHeight(1, ScreenHeight);
    AdjustWidthToTextWidth(true);
    AdjustHeightToTextHeight(true);
    SetTextAlign(Align::Center);
}

void UIFittedText::Construct(UIComponent* parent, const std::string& text, const FontData& style,
                             RelativeTo fontSizeRelativeTo, const std::string& tag) {
    UITextBase::Construct(parent, text, style, fontSizeRelativeTo, tag);
    SetMinMaxFontSize(0, style.size);
    EnableAutoSizing(true);
    UseDotsOnOverflow();
    SetTextAlign(Align::Center);
}

void UITextbox::Construct(UIComponent* parent, const std::string& text, const FontData& style, Align align,
                          RelativeTo fontSizeRelativeTo, const std::string& tag) {
    UITextBase::Construct(parent, text, style, fontSizeRelativeTo, tag);
    SetMinMaxFontSize(0, style.size);
    EnableAutoSizing(true);
    EnableWordWrapping(true);
    TruncateOnOverflow();
    SetTextAlign(align);
}
