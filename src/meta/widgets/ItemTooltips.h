#pragma once

#include "meta/widgets/Tooltips.h"

namespace Brindlemark {

class GenericItemData;
struct IBmState;
namespace Data {
class GachaConfigDataObject;
}

/// What is said about an item. Without lines or a chest there is nothing to say.
struct ItemExplanation {
    struct Line {
        std::string text;
        UIColor color = kWhite;
    };
    std::vector<Line> lines;
    std::string description;
    /// The chest whose contents are listed below, and the rank that they are for; "" for all else.
    std::string chest;
    int rank = 0;
};
/// With a player, the numbers are theirs. Chests may be opened at another rank than that of the player.
ItemExplanation ExplanationOf(const GenericItemData& item, const IBmState* player = nullptr,
                              int chestRank = 0);
/// Of a chest that is opened at that rank.
ItemExplanation ExplanationOf(const Data::GachaConfigDataObject& chest, int rank);

/// Lies over an item's picture and explains the item when it is tapped:
///
///     New<UICGenericItemTooltipHandler>(picture, item);
class UICGenericItemTooltipHandler final : public UICanvas {
  public:
    TYPE_NAME(UICGenericItemTooltipHandler)
    void Construct(UIComponent* icon, const GenericItemData& item, int chestRank = 0);
    void Construct(UIComponent* icon, ItemExplanation explanation);

  private:
    void CreateTooltip();
    void AddContents(UICToolTipCustomizable* tooltip);
    ItemExplanation m_explanation;
};

}  // namespace Brindlemark
