#pragma once

#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

/// How much wider than the middle of a scroll its texts are.
struct ScrollTextWidths {
    float header = 1.4f, description = 1.33f;
};

/// A scroll, or a plate of metal, with a header and a description that fit.
class UIPaperScrollInfo final : public ThreePieceHorizontalSprite {
  public:
    TYPE_NAME(UIPaperScrollInfo)
    enum class DescriptionType { SCROLL = 0, METAL_BADGE = 1 };
    /// The header may be "", and its style none. Without a number of lines, the description's length decides.
    /// The part of a header behind a "|" is shown by its shadow alone.
    void Construct(UIComponent* parent, const std::string& header, const std::string& description,
                   const FontData* headerFontData = nullptr, int numberOfLines = -1,
                   const ScrollTextWidths& widths = {}, bool popup = true);
    void UpdateTextElements(const std::string& header, const std::string& description, int numberOfLines = -1,
                            const ScrollTextWidths& widths = {});
    void SetHeaderText(const std::string& text);
    void SetDescriptionText(const std::string& text);
    void SetHeaderTextColor(const FontColors& colors);
    void SetScrollType(DescriptionType type);

    void UpdateChildren() override;

    Handle<Corbeline::UICTextFitted> m_headerText;
    Handle<Corbeline::UICTextbox> m_descriptionText;

  private:
    void CreateTextElements(const std::string& header, const std::string& description, int numberOfLines,
                            const ScrollTextWidths& widths);
    ScrollTextWidths m_widths;
    Handle<UIComponent> m_upper, m_lower;
    FontData m_headerFontData;
    bool m_popup = true;
};

}  // namespace Brindlemark
