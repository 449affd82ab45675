#include "ui/widgets/UIPaperScrollInfo.h"

#include "base/Text.h"
#include "content/I18n.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSprite;
using Corbeline::UICSpriteFitted;
using Corbeline::UICTextbox;
using Corbeline::UICTextFitted;
using enum RelativeTo;

// --- The strip

void ThreePieceHorizontalSprite::Construct(UIComponent* parent, const std::string& edgeSpriteName,
                                           const std::string& middleSpriteName,
                                           Engine::Shader* overrideShader, bool flipEdgesOnceMore) {
    UIFixedWidthHList::Construct(parent);
    m_leftSprite = New<UICSpriteFitted>(this, nullptr);
    m_middleSprite = Add<UICSprite>(this, {.width = 1 * Siblings, .margins = 0.0005}, nullptr);
    m_rightSprite = New<UICSpriteFitted>(this, nullptr);
    SetSpriteNames(edgeSpriteName, middleSpriteName, flipEdgesOnceMore);
    if (!overrideShader) return;
    for (UISpriteBase* piece : {m_leftSprite.Get(), m_middleSprite.Get(), m_rightSprite.Get()})
        piece->SetOverrideShader(overrideShader);
}

void ThreePieceHorizontalSprite::SetSpriteNames(const std::string& edge, const std::string& middle,
                                                bool flipEdgesOnceMore) {
    for (UISpriteBase* piece : {m_leftSprite.Get(), m_rightSprite.Get()}) {
        Frame* frame = SpriteS::GetFrame(edge);
        frame->width -= 1;  // a pixel where the pieces meet, so that nothing shines in
        frame->flipX = (piece == m_leftSprite.Get()) == flipEdgesOnceMore;
        piece->SetFrame(frame);
        piece->SetWidth(frame->width / frame->height, ParentHeight);
    }
    Frame* frame = SpriteS::GetFrame(middle);
    frame->x += 1;
    frame->width -= 2;
    m_middleSprite->SetFrame(frame);
}

void ThreePieceHorizontalSprite::Unlink() {
    UIFixedWidthHList::Unlink();
    m_leftSprite = m_middleSprite = m_rightSprite = nullptr;
}

// --- The scroll

namespace {

/// Long ones reach both sides in Korean, which has few places to break a line.
bool IsJustified(std::string_view description, bool isPopup) {
    if (I18n::GetLocale() != "ko-KR") return false;
    int seen = 0;
    bool isTag = false;
    for (size_t i = 0; i < description.size();) {
        const char32_t character = NextCharacter(description, i);
        if (character == '<') isTag = true;
        if (!isTag) ++seen;
        if (character == '>') isTag = false;
    }
    return seen > (isPopup ? 35 : 55);
}

}  // namespace

void UIPaperScrollInfo::Construct(UIComponent* parent, const std::string& header,
                                  const std::string& description, const FontData* headerFontData,
                                  int numberOfLines, const ScrollTextWidths& widths, bool popup) {
    ThreePieceHorizontalSprite::Construct(parent, "scroll_side", "scroll_middle");
    m_popup = popup;
    m_headerFontData = headerFontData ? *headerFontData : BMUIConfig::GetArmyPowerFontData();
    CreateTextElements(header, description, numberOfLines, widths);
}

void UIPaperScrollInfo::CreateTextElements(const std::string& header, const std::string& description,
                                           int numberOfLines, const ScrollTextWidths& widths) {
    constexpr double kHeaderHeight = 0.3;
    const bool hasHeader = !header.empty();
    if (hasHeader) {
        auto* upper = Add<UICanvas>(m_middleSprite, {.width = widths.header * ParentWidth,
                                                     .height = kHeaderHeight * ParentHeight,
                                                     .margins = {0.02, 0, OwnWidth},
                                                     .align = {.y = 1},
                                                     .depth = -1});
        m_headerText = New<UICTextFitted>(upper, std::string(), m_headerFontData);
        SetHeaderText(header);
    }
    auto* lower =
        Add<UICanvas>(m_middleSprite, {.width = widths.description * ParentWidth,
                                       .height = (hasHeader ? 1 - kHeaderHeight : 1) * ParentHeight,
                                       .margins = {0.02, 0.02, hasHeader ? 0.05 : 0.02, 0.11, OwnHeight},
                                       .align = {.y = 0},
                                       .depth = -1});
    const bool isJustified = IsJustified(description, m_popup);
    const Align align = hasHeader ? (isJustified ? Align::TopJustified : Align::Top)
                                  : (isJustified ? Align::Justified : Align::Center);
    if (numberOfLines < 0) numberOfLines = Utf16Length(description) < 135 ? 3 : 4;
    const float size = 0.85f / static_cast<float>(std::max(numberOfLines, 1));
    auto* text = New<UICTextbox>(lower, description, BMUIConfig::GetTomeDescriptionBaseTextFontData(), align);
    text->SetFontSize(size, ParentHeight);
    text->SetMinMaxFontSize(0, size);
    text->SetLineSpacing(0.01f, ParentHeight);
    m_descriptionText = text;
}

void UIPaperScrollInfo::UpdateTextElements(const std::string& header, const std::string& description,
                                           int numberOfLines, const ScrollTextWidths& widths) {
    m_middleSprite->DestroyChildren();
    ScrollTextWidths fitting = widths;
    if (Utf16Length(header) >= 33) fitting.header = 1;
    CreateTextElements(header, description, numberOfLines, fitting);
    Update();
}

void UIPaperScrollInfo::SetHeaderText(const std::string& text) {
    if (!m_headerText) return;
    const size_t bar = text.find('|');
    if (bar == std::string::npos) return m_headerText->SetText(text);
    m_headerText->SetText(text.substr(0, bar), text.substr(bar + 1));
}

void UIPaperScrollInfo::SetDescriptionText(const std::string& text) {
    if (!m_descriptionText) return;
    m_descriptionText->SetText(text);
    m_descriptionText->Update();
}

void UIPaperScrollInfo::SetHeaderTextColor(const FontColors& colors) {
    if (!m_headerText) return;
    m_headerText->SetFontColors(colors);
    m_headerText->Update();
}

void UIPaperScrollInfo::SetScrollType(DescriptionType type) {
    if (type == DescriptionType::SCROLL) {
        SetSpriteNames("scroll_side", "scroll_middle");
    } else {
        SetSpriteNames("tome_description_side", "tome_description_middle");
    }
    Update();
}

}  // namespace Brindlemark
