#pragma once

#include "base/Memory.h"
#include "meta/shop/ShopView.h"

namespace Corbeline {
class TabsControl;
}

namespace Brindlemark {

class ShopSubMenuState;

/// The shop's four tabs with what is sold there. Each lobby puts them into a frame of its own; the open tab
/// runs in the machine of that screen.
class ShopTabs final : public Object {
  public:
    TYPE_NAME(ShopTabs)
    static constexpr int kLastTab = -1;
    /// Opens the tab that was open last, unless another one is asked for, and scrolls to that block.
    ShopTabs(BmState* shop, ShopDirection direction, int tab = kLastTab, std::string block = {});

    static int FirstTab() { return s_lastTab; }
    void AddTo(Corbeline::TabsControl* tabs);
    /// Once the screen has its size.
    void ShowBlock();
    /// The open one. What opens over the shop runs in its machine.
    ShopSubMenuState* Open() const;

  private:
    void ChangeTab(const Any& data);
    void OpenTab(UIComponent* container, int tab);

    static inline LobbyMemory::Value<int> s_lastTab;
    Link<BmState> m_shop{Self()};
    Link<Corbeline::TabsControl> m_tabs{Self()};
    ShopDirection m_direction;
    int m_open = -1;
    std::string m_block;
};

}  // namespace Brindlemark
