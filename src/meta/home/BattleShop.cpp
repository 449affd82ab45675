#include "meta/home/BattleShop.h"

#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "meta/player/ShopDataManager.h"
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

UIChinaBattleShop* UIChinaBattleShop::MakeShopBlock(UIComponent* camp, const BmState& screen) {
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted() || !ShopDataManager::IsShopDataAvailable())
        return nullptr;
    const double fromMiddle = UIManager::HasNotch() ? -0.115 : -0.055,
                 up = UIManager::DefaultYOffSet() * UIManager::ScaleValueByAspectRatio(-0.7f, 0.25f);
    return Add<UIChinaBattleShop>(camp,
                                  {.width = Between(0.5, 0.4) * ParentWidth,
                                   .height = Between(0.7, 0.5) * OwnWidth,
                                   .align = {0.5, 0},
                                   .offset = {fromMiddle, up, ScreenShortest}},
                                  screen, ShopDataManager::CurrentShopData()->wagonShop);
}

}  // namespace Brindlemark
