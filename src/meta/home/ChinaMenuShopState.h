#pragma once

#include "meta/field/Lobby.h"
#include "meta/home/HomeScreen.h"

namespace Brindlemark {

class ChinaLobbyState;
class FlyingResourcesManager;
class ShopTabs;
class UIMenuComponents;
class UIWholeScreen;

/// The shop as a screen of its own, which is scrolled sideways.
class ChinaMenuShopState final : public HomeScreen {
  public:
    TYPE_NAME(ChinaMenuShopState)
    /// Leads back to where the player came from.
    void Construct(ChinaLobbyState* lobby, const LobbyPlace& place, const LobbyPlace& from);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    UIMenuComponents* Components() const override;
    UIComponent* View() const override;

  private:
    void AddTabs();
    void AddCorners();

    Link<ChinaLobbyState> m_lobby{Self()};
    LobbyPlace m_place, m_from;
    Handle<UIWholeScreen> m_view;
    Handle<UIMenuComponents> m_components;
    Link<ShopTabs> m_tabs{Self()};
    Link<FlyingResourcesManager> m_flyingResources{Self()};
    int m_ticks = 0;
};

}  // namespace Brindlemark
