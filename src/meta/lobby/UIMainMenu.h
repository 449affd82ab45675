#pragma once

#include <set>

#include "common/GameMode.h"
#include "ui/widgets/Navigation.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class HideableUIElement;
class MenuState;
class PlayerInventoryData;
class UICNotificationEvent;
class UICNotificationMulti;
class UICNotificationSingle;
class UILoadingCircle;
class UIMenuComponents;
struct NotificationType;

/// The menu's column of tabs, with the open tab's content beside it, and what goes along with all tabs.
class UIMainMenu final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIMainMenu)
    void Construct(MenuState* state, int activeTab);
    /// The tabs still slide out.
    void Destroy() override;

    void TweenTabsIn();
    /// The shop can't be opened before its catalogue has come, and beginners have nothing but battles, as
    /// their closed tabs say. Before the first one they see no tabs.
    void UpdateTabs();
    /// A battle begins: leaves only what is said about the army.
    void ClearForBattle();

    Link<Corbeline::UINavigationTabsMainRight> m_tabbedContainer{Self()};
    Link<UIMenuComponents> m_menuUIComponents{Self()};

  private:
    void CreateShade();
    void AddTab(int tab, const char* label, const std::string& icon, GameMode mode);
    void AddBadges(const PlayerInventoryData& inventory);
    UICNotificationMulti* AddBadge(int tab, const NotificationType& type);
    void CloseTab(int tab);
    void UpdateShopBadge();
    bool IsEventsTabOpen() const;
    void UpdateEventBadge();
    void UpdateRaidBadge();
    static Vector2 OffsetForHiding();

    Link<HideableUIElement> m_tabs{Self()};
    bool m_mayTweenIn = false;
    std::set<int> m_closedTabs;
    /// On the shop's tab.
    Handle<UILoadingCircle> m_shopLoading;
    Handle<UICNotificationMulti> m_shopBadge;
    Handle<UICNotificationEvent> m_eventBadge;
    Handle<UICNotificationSingle> m_raidBadge;
    std::string_view m_raidBadgePicture;
};

}  // namespace Brindlemark
