#pragma once

#include "meta/widgets/Tooltips.h"

namespace Brindlemark {

class GenericItemData;
struct IBmState;
struct RewardSource;
namespace Data {
class GachaConfigDataObject;
}

/// What is said about an item.
struct ItemExplanation {
    struct Line {
        std::string text;
        UIColor color = kWhite;
    };
    std::vector<Line> lines;
    std::string description;
    /// The chest whose contents are listed below, and the rank that they are for; none for all else.
    Ref<const Data::GachaConfigDataObject> chest;
    int rank = 0;

    bool IsEmpty() const { return lines.empty() && !chest; }
};
/// The numbers are the player's. Chests may be opened at another rank than that of the player.
ItemExplanation ExplanationOf(const GenericItemData& item, const IBmState& player, int chestRank = 0);
/// Of a chest that waits somewhere as a reward: only what is in it.
ItemExplanation ExplanationOf(const Data::GachaConfigDataObject& chest, const RewardSource& source,
                              const IBmState& player);

/// How rare an item is, in words that fit one of its kind, or several.
std::string RarityInWords(std::string_view category, std::string_view rarity, int count = 1);

/// Needs no player.
ItemExplanation ExplanationOfResource(std::string_view name);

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
