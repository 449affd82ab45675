#pragma once

#include "ui/widgets/Tabs.h"

class EventC;

namespace Corbeline {

/// What is asked for when a screen changes the main tab.
class ChangeTabEventData final : public Object {
  public:
    TYPE_NAME(ChangeTabEventData)
    explicit ChangeTabEventData(int main, int sub = 0, bool playSound = true, std::string place = {},
                                bool force = false)
        : mainTab(main), subTab(sub), playSFX(playSound), position(std::move(place)), forceChange(force) {}

    int mainTab, subTab;
    bool playSFX;
    /// A place in the tab to scroll to, or "".
    std::string position;
    /// Builds the tab anew also when it is shown already.
    bool forceChange;
    /// Where to build the content; set by the bar.
    Ref<UIComponent> container;
};

/// A column of tabs at the right edge of the screen, beside their content. What is added to it goes into the
/// content.
///
/// Screens change the tab with EVENT_CHANGE_TAB and a ChangeTabEventData. The bar sends the same data on: to
/// the main menu, which builds the content, or as EVENT_CHANGE_SUB_TAB to the tab that is shown already.
class UINavigationTabsMainRight : public UIContainer {
  public:
    TYPE_NAME(UINavigationTabsMainRight)
    static constexpr const char *EVENT_SOURCE = "NavigationTabsMainRight",
                                *EVENT_CHANGE_TAB = "ChangeTabMainRight",
                                *EVENT_SOURCE_MAIN_MENU = "EVENT_SOURCE_MAIN_MENU",
                                *EVENT_MAIN_MENU_CHANGE_TAB = "EVENT_MAIN_MENU_CHANGE_TAB",
                                *EVENT_CHANGE_SUB_TAB = "EVENT_CHANGE_SUB_TAB";

    /// The tabs fill that share of the height together.
    void Construct(UIComponent* container, UIMaterial* material, int activeTab, float heightRelativeTo);
    UICTabVertical* AddTab(Delegate<void()> pressedAction, const std::string& selectedLabel,
                           const std::string& unselectedLabel, const std::string& iconFrameOn = {},
                           const std::string& iconFrameOff = {});

    int ActiveTabIndex() const { return m_activeTabIndex; }
    void EnableTab(int tabIndex);
    /// A touch there may tell why.
    void DisableTab(int tabIndex, Engine::Material* iconDisabledMaterial, Delegate<void()> touched);
    void HideContent() { m_contentContainer->Hide(); }
    /// For tabs whose content an action of the state builds; it gets the bar.
    void TabPressedHitStateAction(int tabIndex, const std::string& stateActionCall);

    void DestroyNow(bool removeFromManager = true) override;

    Ref<UIVerticalList> m_tabs;
    Ref<UIContainer> m_contentContainer;

  protected:
    /// The first one has the active tab's content built.
    void Layout() override;

  private:
    void OnChangeTab(const Any& data);
    void ChangeTab(ChangeTabEventData* data);
    void UpdateTabs(int tabIndex);
    void UpdateTabSizes();
    UICTabVertical* Tab(int index) const;

    int m_activeTabIndex = 0;
    float m_tabsHeightRelativeTo = 1;
    bool m_firstContentCreated = false;
    Handle<Entity> m_everLastingEventListenerEntity;
};

/// A row of tabs at the bottom of the screen, under a page for each. The tabs follow when the player turns
/// the pages. EVENT_CHANGE_TAB changes them, with the tab's number.
class UINavigationTabsMainBottom : public UIContainer {
  public:
    TYPE_NAME(UINavigationTabsMainBottom)
    static constexpr const char *EVENT_SOURCE = "NavigationTabsMainBottom",
                                *EVENT_CHANGE_TAB = "ChangeTabMainBottom";
    using CreateContent = Delegate<void(UINavigationTabsMainBottom*)>;

    /// The tabs are as high as the material says, or as is given.
    void Construct(UIComponent* container, UIMaterial* material, int activeTab, float mainTabHeight = 0);
    /// The state's action gets the tab's number.
    UICTabVertical* AddTab(const std::string& hitStateAction, State* pageState,
                           const std::string& selectedLabel, const std::string& unselectedLabel,
                           const std::string& iconFrameOn = {}, const std::string& iconFrameOff = {});
    UICTabVertical* AddTab(CreateContent createContentAction, State* pageState,
                           const std::string& selectedLabel, const std::string& unselectedLabel,
                           const std::string& iconFrameOn = {}, const std::string& iconFrameOff = {});

    /// To be filled as the next page.
    UIContainer* CreatePage();
    void GoToPage(int pageIndex);
    void HideContent() { m_contentContainer->Hide(); }
    /// A picture behind all pages.
    void SetBackground(Engine::Texture* texture);

    Ref<UIHorizontalList> m_tabs;
    Ref<UIContainerPagedHorizontal> m_contentContainer;
    /// Those given with the tabs.
    Dropped<std::vector<Ref<State>>> m_pageStates{Self()};

    void UpdateChildren() override;

  protected:
    void Layout() override;

  private:
    void OnChangeTab(EventC*, const Any& data) { ChangeTab(data.Get<int>(-1)); }
    void ChangeTab(int tabIndex);
    void Press(int tabIndex, const CreateContent& createContent);
    void UpdateTabs(int tabIndex);
    UICTabVertical* Tab(int index) const;

    int m_activeTabIndex = 0;
    bool m_firstContentCreated = false;
};

}  // namespace Corbeline
