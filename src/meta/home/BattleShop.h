#pragma once

#include "data/Shop.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BmState;

/// The day's offers of units in a row, for a camp that has room for them.
class UIChinaBattleShop final : public UICanvas {
  public:
    TYPE_NAME(UIChinaBattleShop)
    void Construct(UIComponent* parent, const BmState& screen, const Data::ShopData::Tab& blocks);
    /// For later camps, at their lower edge. None for beginners, and before the shop is known.
    static UIChinaBattleShop* MakeShopBlock(UIComponent* camp, const BmState& screen);
};

}  // namespace Brindlemark
