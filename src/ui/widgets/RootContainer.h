#pragma once

#include "ui/core/UILayer.h"
#include "ui/widgets/Tabs.h"

class EventC;

namespace Corbeline {

/// The root of a screen. What belongs to it is built on it, or on its anchor where a subclass has another one.
class UIRootContainer : public UILayer, public IContainer {
  public:
    TYPE_NAME(UIRootContainer)
    void Construct(State* state, bool hideOtherLayers = true, bool disableOtherLayers = true,
                   bool markNonHideable = false, bool markNonDisableable = false,
                   const std::string& tag = "RootContainer");
};

/// A panel with a header at its top, a footer at its bottom, and between them whatever is its content. These
/// are set by the owner.
class UIPopup : public UIContainer, public IPopup {
  public:
    TYPE_NAME(UIPopup)
    void Construct(UIComponent* container, UIMaterial* material = nullptr,
                   const std::string& tag = "ContainerPopup", UITweenDelegate inTween = {},
                   UITweenDelegate outTween = {});
    void UpdateSize() override;
};

/// The same, as high as what it holds: header, content and footer are added to it in this order.
class UIPopupScaleToContentHeight : public UIContainerScaleToContentHeight, public IPopup {
  public:
    TYPE_NAME(UIPopupScaleToContentHeight)
    void Construct(UIComponent* container, UIMaterial* material = nullptr,
                   const std::string& tag = "ContainerPopup");

  protected:
    void Layout() override;
};

/// A popup that fills its parent, with tabs in its header. EVENT_CHANGE_TAB changes them, with the tab's
/// number.
class UIPopupTabs : public UIPopup {
  public:
    TYPE_NAME(UIPopupTabs)
    static constexpr const char *EVENT_SOURCE = "NavigationTabsHeader",
                                *EVENT_CHANGE_TAB = "ChangeTabHeader";

    void Construct(UIComponent* container, UIMaterial* material = nullptr, int activeTab = 0,
                   bool hasFooter = true);
    TabsControl* Tabs() const { return m_header->TabsControl(); }

  protected:
    virtual UIComponent* CreateHeader(int activeTab);
    /// The first one has the active tab's content built.
    void Layout() override;

  private:
    void ChangeTab(EventC*, const Any& tab);
};

/// The same with a title over the tabs.
class UIPopupTitleTabs final : public UIPopupTabs {
  public:
    TYPE_NAME(UIPopupTitleTabs)

  protected:
    UIComponent* CreateHeader(int activeTab) override;
};

/// A question or notice over everything: a title, a text and a button for each answer. Until it is closed,
/// only it can be touched.
class UIMessagePopup : public UIRootContainer {
  public:
    TYPE_NAME(UIMessagePopup)
    struct Texts {
        std::string title, text, button;
        std::string secondButton = {};
    };
    void Construct(State* state, const Texts& texts, Delegate<void()> action,
                   Delegate<void()> secondAction = {}, UIMaterial* material = nullptr);
    void DestroyNow(bool removeFromManager = true) override;

    Ref<UIPopupScaleToContentHeight> m_popup;
};

}  // namespace Corbeline
