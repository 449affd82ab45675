#pragma once

#include "meta/shop/ShopView.h"
#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

/// One tab of the shop, in whichever lobby. What its cards sell is bought from here.
class ShopSubMenuState final : public BmState {
  public:
    TYPE_NAME(ShopSubMenuState)
    void Construct(BmState* shop, UIComponent* container, int tab, ShopDirection direction);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    void ScrollTo(const std::string& block) { m_view->SetScrollToShopBlock(block); }

  private:
    /// For the analytics.
    static void ReportOffers();
    void Select(const std::string& identifier);
    void RefreshOffers(const std::string& block);
    void Refuse(const std::string& why);
    /// With the next step in which no card is touched.
    void Refresh() { m_isOld = true; }
    void Rebuild();

    Handle<UIComponent> m_container;
    Handle<UIShopSubStateView> m_view;
    int m_tab = 0;
    ShopDirection m_direction = ShopDirection::Down;
    bool m_isOld = false, m_hadAds = false;
};

/// The shop beside the player's army. It has tabs of its own.
class MenuShopState final : public LobbyScreen {
  public:
    TYPE_NAME(MenuShopState)
    /// Opens the tab that was open last, unless another one is asked for, and scrolls to that block.
    void Construct(Lobby* lobby, UIComponent* container, int tab = -1, const std::string& block = {});
    void Enter() override;
    void Exit() override;

  private:
    Link<class ShopTabs> m_tabs{Self()};
};

}  // namespace Brindlemark
