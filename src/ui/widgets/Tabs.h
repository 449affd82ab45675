#pragma once

#include "ui/widgets/Containers.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Corbeline {

/// What of a tab differs between the selected one and the others.
struct TabSide {
    std::string icon, text;
    FontData font;
    UIDrawDelegate look;
};

/// A button with an icon above its label that looks different while it is the selected one.
class UICTabVertical : public UICButton, public ITab {
  public:
    TYPE_NAME(UICTabVertical)
    void Construct(UIComponent* parent, bool active);

    // For both sides; the present one shows at once.
    void InitDrawHandlers(UIDrawDelegate dHandlerOn, UIDrawDelegate dHandlerOff);
    /// A tab without one of the names has no icon.
    void InitIcon(const std::string& frameOn, const std::string& frameOff);
    void InitText(const std::string& textOn, const std::string& textOff, const FontData& activeFontData,
                  const FontData& inactiveFontData);

    void SetActivity(bool active);
    bool IsActive() const { return m_active; }
    const TabSide& Side() const { return m_active ? m_on : m_off; }

    virtual void SetTabText(const std::string& text, const FontData& fontData) { SetText(text, fontData); }
    virtual void SetTabIcon(const std::string& iconFrame) { SetIcon(iconFrame); }

    /// Takes no more touches, and shows its label in other colours. The icon's material may be none.
    void DisableTab(const FontColors& colors, Engine::Material* iconDisabledMaterial);
    void EnableTab();
    /// Keeps touches from what lies beneath, too. It may tell whoever touches it why.
    void AddTouchBlocker(Delegate<void()> touched = {});
    void RemoveTouchBlocker();

  private:
    Dropped<TabSide> m_on{Self()}, m_off{Self()};
    bool m_disabledTab = false;
    Ref<Engine::Material> m_iconDisableMaterial;
    Handle<UICanvas> m_touchBlocker;
};

/// The same with the icon on the left.
class UICTabHorizontal : public UICTabVertical {
  public:
    TYPE_NAME(UICTabHorizontal)
    void Construct(UIComponent* parent, bool active);
    void SetTabText(const std::string& text, const FontData& fontData) override;
    void SetTabIcon(const std::string& iconFrame) override;

  protected:
    Ref<UIFixedWidthHList> m_tabContentList;
};

/// The icon leaves more room for the label, which stays when another tab is selected.
class UICShopTabHorizontal final : public UICTabHorizontal {
  public:
    TYPE_NAME(UICShopTabHorizontal)
    void SetTabText(const std::string& text, const FontData& fontData) override;
    void SetTabIcon(const std::string& iconFrame) override;
};

/// A row of tabs of which one is selected. A press builds the tab's content into a container.
class TabsControl final : public Object {
  public:
    TYPE_NAME(TabsControl)
    using CreateContent = Delegate<void(UIComponent* contentContainer)>;
    /// The tabs look as the material says.
    TabsControl(UIMaterial* material, UIHorizontalList* tabs, UIComponent* contentContainer, int activeTab);

    /// The state's action gets the content container.
    UICTabHorizontal* AddTab(const std::string& stateAction, const std::string& selectedLabel,
                             const std::string& unselectedLabel, const std::string& iconFrameOn = {},
                             const std::string& iconFrameOff = {});
    UICTabHorizontal* AddTab(CreateContent createContentAction, const std::string& selectedLabel,
                             const std::string& unselectedLabel, const std::string& iconFrameOn = {},
                             const std::string& iconFrameOff = {});
    /// As if the tab was pressed.
    void ChangeTab(int tabIndex);
    void EnableTab(int tabIndex);
    void DisableTab(int tabIndex, Engine::Material* iconDisabledMaterial = nullptr);

    Ref<UIMaterial> m_material;
    Ref<UIComponent> m_contentContainer;
    Ref<UIHorizontalList> m_tabs;
    int m_activeTabIndex;
    /// Until then the active tab can be pressed, too.
    bool m_firstContentCreated = false;
    /// In widths of the row; all are the same without.
    std::vector<float> m_tabWidths;
    /// In widths of the row.
    float m_activeTabSizeDifferenceMultiplier = 0.15f;

  private:
    int Count() const;
    /// None for a number that no tab has.
    UICTabHorizontal* Tab(int index) const;
    void Press(int index, const CreateContent& createContent);
    void UpdateTabs(int tabIndex);
    void UpdateTabSizes();
};

/// The header of a popup with tabs, whose contents are built in the popup's content container.
class UIHeaderTabs : public UIBlockScaleToContentHeight, public IHeader {
  public:
    TYPE_NAME(UIHeaderTabs)
    void Construct(UIComponent* popup, int activeTab, UIMaterial* material = nullptr);

    UIComponent* Tabs() override { return m_tabs; }
    class TabsControl* TabsControl() override { return m_tabsControl; }
    UIComponent* Divider() override { return m_divider; }

  protected:
    void BuildTabs(UIComponent* parent, UIComponent* popup, int activeTab, const UIMargins& margins);

    Ref<UIHorizontalList> m_tabs;
    Link<class TabsControl> m_tabsControl{Self()};
    Ref<UICanvas> m_divider;
};

/// The same with a button that closes the popup, if wanted.
class UIHeaderTitleTabs final : public UIHeaderTabs {
  public:
    TYPE_NAME(UIHeaderTitleTabs)
    void Construct(UIComponent* popup, int activeTab, bool hasCloseButton = false,
                   Delegate<void()> closeButtonAction = {});

    Ref<UICButton> m_exitButton;
};

}  // namespace Corbeline
