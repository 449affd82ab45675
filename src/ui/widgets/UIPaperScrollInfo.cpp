#include "ui/widgets/UIPaperScrollInfo.h"

#include "base/Text.h"
#include "content/I18n.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using Corbeline::UICTextbox;
using Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

const StripPictures kScroll{"scroll_middle", "scroll_side", "scroll_side"},
    kMetalBadge{"tome_description_middle", "tome_description_side", "tome_description_side"};

/// Long ones reach both sides in Korean, which has few places to break a line.
bool IsJustified(std::string_view description, bool isPopup) {
    if (I18n::GetLocale() != "ko-KR") return false;
    int seen = 0;
    bool isTag = false;
    for (size_t i = 0; i < description.size();) {
        const char32_t character = NextCharacter(description, i);
        if (character == '<') isTag = true;
        if (character == '>') isTag = false;
        if (!isTag) ++seen;
    }
    return seen > (isPopup ? 35 : 55);
}

/// The colours of numbers are made for dark grounds.
std::string OnPaper(std::string text) {
    constexpr std::pair<std::string_view, std::string_view> kInks[] = {
        {"<color=#FFFFFF>", "<color=#1F5FA8>"},
        {"<color=#00FF00>", "<color=#2E7D14>"},
        {"<color=#ff0000>", "<color=#B3261A>"}};
    for (const auto& [light, ink] : kInks)
        text = ReplaceAll(text, light, ink);
    return text;
}

}  // namespace

void UIPaperScrollInfo::Construct(UIComponent* parent, const std::string& header,
                                  const std::string& description, const FontData* headerFontData,
                                  int numberOfLines, const ScrollTextWidths& widths, bool popup) {
    ThreePieceHorizontalSprite::Construct(parent, kScroll);
    m_popup = popup;
    m_headerFontData = headerFontData ? *headerFontData : BMUIConfig::GetArmyPowerFontData();
    CreateTextElements(header, description, numberOfLines, widths);
}

void UIPaperScrollInfo::CreateTextElements(const std::string& header, const std::string& description,
                                           int numberOfLines, const ScrollTextWidths& widths) {
    constexpr double kHeaderHeight = 0.3;
    const bool hasHeader = !header.empty();
    m_widths = widths;
    if (hasHeader) {
        auto* upper = Add<UICanvas>(m_middleSprite, {.width = widths.header * ParentWidth,
                                                     .height = kHeaderHeight * ParentHeight,
                                                     .margins = {0.02, 0, OwnWidth},
                                                     .align = {.y = 1},
                                                     .offset = {0, -0.06, ParentHeight},
                                                     .depth = -1});
        m_upper = upper;
        Add<UITextGround>(upper, {.height = 0.92 * ParentHeight, .depth = 0.5f});  // headers are bright
        m_headerText = New<UICTextFitted>(upper, std::string(), m_headerFontData);
        SetHeaderText(header);
    }
    const double above = 0.1, below = hasHeader ? 0.11 : 0.1;
    auto* lower = Add<UICanvas>(m_middleSprite, {.width = widths.description * ParentWidth,
                                                 .height = (hasHeader ? 1 - kHeaderHeight : 1) * ParentHeight,
                                                 .margins = {0.02, 0.02, above, below, OwnHeight},
                                                 .align = {.y = 0},
                                                 .depth = -1});
    m_lower = lower;
    const bool isJustified = IsJustified(description, m_popup);
    const Align align = hasHeader ? (isJustified ? Align::TopJustified : Align::Top)
                                  : (isJustified ? Align::Justified : Align::Center);
    if (numberOfLines < 0) numberOfLines = Utf16Length(description) < 135 ? 3 : 4;
    if (hasHeader) --numberOfLines;  // most are a single line; the longest shrink until they fit
    const float size = (hasHeader ? 0.78f : 0.85f) / static_cast<float>(std::max(numberOfLines, 1));
    auto* text =
        New<UICTextbox>(lower, OnPaper(description), BMUIConfig::GetTomeDescriptionBaseTextFontData(), align);
    text->SetFontSize(size, ParentHeight);
    text->SetMinMaxFontSize(0, size);
    text->SetLineSpacing(0.01f, ParentHeight);
    m_descriptionText = text;
}

/// Texts may reach over the paper at the ends, but not over what holds it.
void UIPaperScrollInfo::UpdateChildren() {
    constexpr float kPaperOfEnd = 0.2f;
    const float end = m_leftSprite->m_width * m_actualHeight, middle = m_actualWidth - 2 * end;
    const float most = middle > 0 ? 1 + 2 * kPaperOfEnd * end / middle : 1;
    if (m_upper) m_upper->SetWidth(std::min(m_widths.header, most), ParentWidth);
    if (m_lower) m_lower->SetWidth(std::min(m_widths.description, most), ParentWidth);
    ThreePieceHorizontalSprite::UpdateChildren();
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
    m_descriptionText->SetText(OnPaper(text));
    m_descriptionText->Update();
}

void UIPaperScrollInfo::SetHeaderTextColor(const FontColors& colors) {
    if (!m_headerText) return;
    // What is neither dark nor bright, such as red, can hardly be read without an outline.
    FontColors outlined = colors;
    outlined.outline = colors.shadow;
    m_headerText->SetFontColors(outlined);
    m_headerText->Update();
}

void UIPaperScrollInfo::SetScrollType(DescriptionType type) {
    SetPictures(type == DescriptionType::SCROLL ? kScroll : kMetalBadge);
    Update();
}

}  // namespace Brindlemark
