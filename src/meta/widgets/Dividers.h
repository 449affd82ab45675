#pragma once

#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

/// Between the categories of a list.
class UICategoryDivider final : public ThreePieceHorizontalSprite {
  public:
    TYPE_NAME(UICategoryDivider)
    void Construct(UIComponent* parent, const std::string& sideFrameName = "divider_side",
                   const std::string& middleFrameName = "divider_middle");
};

/// A bar between two ornaments that are higher than it is. It stands on the upper edge of its parent.
class UIBarDivider : public UICanvas {
  public:
    TYPE_NAME(UIBarDivider)
    void Construct(UIComponent* parent, const std::string& sideFrameName, const std::string& middleFrameName);
};

/// On paper.
class UIPaperDivider final : public UIBarDivider {
  public:
    TYPE_NAME(UIPaperDivider)
    void Construct(UIComponent* parent) {
        UIBarDivider::Construct(parent, "divider_paper_side", "divider_paper_middle");
    }
};

/// On wood.
class UIWoodenDivider final : public UIBarDivider {
  public:
    TYPE_NAME(UIWoodenDivider)
    void Construct(UIComponent* parent) {
        UIBarDivider::Construct(parent, "wooden_divider_side", "wooden_divider_middle");
    }
};

/// What a part of a tooltip is about, between two ornaments.
class UITooltipDivider final : public UICanvas {
  public:
    TYPE_NAME(UITooltipDivider)
    void Construct(UIComponent* parent, const std::string& text, const char* color);
};

}  // namespace Brindlemark
