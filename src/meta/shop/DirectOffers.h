#pragma once

#include "common/BmState.h"
#include "ui/widgets/FrameworkComponents.h"

class HttpC;

namespace Brindlemark {

class ShopBlock;
namespace Data {
class ShopData;
}
class UIRefreshDirectShopOffersPopup;

/// What other offers for a block cost now, in gems; none for a block that can't be refreshed.
std::optional<int> RefreshPriceOf(const ShopBlock& block);

/// For the header of a block whose offers change each day: explains them, and has the shop ask whether to pay
/// for others.
class UIDirectOfferButtons final : public UICanvas {
  public:
    TYPE_NAME(UIDirectOfferButtons)
    static constexpr const char* ACTION_REFRESH_DIRECT_SHOP_OFFERS = "ACTION_REFRESH_DIRECT_SHOP_OFFERS";
    void Construct(UIComponent* header, const ShopBlock& block);

  private:
    void Explain();
    Handle<Corbeline::UICButton> m_info;
};

/// Asks whether to pay for other offers, and has the server choose them.
class RefreshDirectShopOffersState final : public BmState {
  public:
    TYPE_NAME(RefreshDirectShopOffersState)
    void Construct(BmState* shop, const ShopBlock* block);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void ShowPopup();
    void ExitPressed();
    void RefreshShopRotationOffers();
    void DirectShopOffersRefreshedOK(HttpC* answer);
    void TakeTodaysOffers();

    Link<ShopBlock> m_shopBlock{Self()};
    Link<Data::ShopData> m_oldShop{Self()};  ///< while the day's offers are awaited
    Link<UIRefreshDirectShopOffersPopup> m_uiPopup{Self()};
    int m_price = 0;
    bool m_processingRefreshAction = false, m_processingUpdateData = false;
};

}  // namespace Brindlemark
