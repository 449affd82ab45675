#include "meta/home/BattleShop.h"

#include "app/BmState.h"
#include "meta/shop/ShopCards.h"
#include "meta/widgets/Grid.h"

namespace Brindlemark {

using enum RelativeTo;

void UIChinaBattleShop::Construct(UIComponent* parent, const BmState& screen,
                                  const Data::ShopData::Tab& blocks) {
    constexpr int kInRow = 3;
    UICanvas::Construct(parent, false, "Offers of units");
    auto* list = Add<UIVerticalList>(this, {.width = 1 * ParentWidth});
    std::vector<UISingleShopItem*> cards;
    for (const ShopBlock* block : blocks) {
        if (block->identifier != "directShardOffers") continue;
        AddGrid(list, kInRow, block->items,
                [&](UIComponent* row, const PurchasableItem& item) {
                    return cards.emplace_back(New<UISingleShopItem>(row, ShopOffer::Of(item, screen)));
                },
                {.cellHeight = UISingleShopItem::kHeight * OwnWidth});
    }
    Update();
    for (UISingleShopItem* card : cards)
        card->Fill();
}

}  // namespace Brindlemark
