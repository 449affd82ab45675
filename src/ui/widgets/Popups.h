#pragma once

#include "ui/core/UILayer.h"
#include "ui/widgets/Tabs.h"

class EventC;

// Screens and popups made of containers and blocks. Their owner destroys them.

namespace Corbeline {

class UIRootContainer : public UILayer, public IContainer {
  public:
    TYPE_NAME(UIRootContainer)
    /// See UILayer.
    void Construct(State* state, bool hideOtherLayers = true, bool disableOtherLayers = true,
                   bool markNonHideable = false, bool markNonDisableable = false,
                   const std::string& tag = "RootContainer");

    /// Has a camera of its own in front of all others, and only what it shows can be touched.
    void CoverAll();
    /// Only what its camera shows can be touched, until it goes or another one takes the touches.
    void TakeTouches();
    /// Darkens what lies beneath. A touch there calls back.
    void DarkenBeneath(const Delegate<void()>& touched);
    void DestroyNow(bool removeFromManager = true) override;
};

/// Shares its height: what the header and the footer leave is the content's.
class UIPopup : public UIContainer, public IPopup {
  public:
    TYPE_NAME(UIPopup)
    UIPopup() : IPopup(Self()) {}
    void Construct(UIComponent* container, UIMaterial* material = nullptr,
                   const std::string& tag = "ContainerPopup", UITweenDelegate inTween = {},
                   UITweenDelegate outTween = {});
    void UpdateSize() override;
};

/// As high as header, content and footer are, which are made in this order.
class UIPopupScaleToContentHeight : public UIContainerScaleToContentHeight, public IPopup {
  public:
    TYPE_NAME(UIPopupScaleToContentHeight)
    UIPopupScaleToContentHeight() : IPopup(Self()) {}
    void Construct(UIComponent* container, UIMaterial* material = nullptr,
                   const std::string& tag = "ContainerPopup");

  protected:
    void Layout() override;
};

/// Fills its parent, with a tab for each content. An event can change the tab, too: its data is the tab's
/// number, an int.
class UIPopupTabs : public UIPopup {
  public:
    TYPE_NAME(UIPopupTabs)
    static constexpr const char* EVENT_SOURCE = "NavigationTabsHeader";
    static constexpr const char* EVENT_CHANGE_TAB = "ChangeTabHeader";

    void Construct(UIComponent* container, UIMaterial* material = nullptr, int activeTab = 0,
                   bool hasFooter = true);

    /// What the tab's content is made by: a state's action, or a callback that gets the container.
    template <class Action>
    UICTabHorizontal* AddTab(Action createContent, const std::string& selectedLabel,
                             const std::string& unselectedLabel, const std::string& iconFrameOn = {},
                             const std::string& iconFrameOff = {}) {
        return m_header->TabsControl()->AddTab(std::move(createContent), selectedLabel, unselectedLabel,
                                               iconFrameOn, iconFrameOff);
    }
    void ChangeTab(const Any& object);

  protected:
    virtual Element<IHeader> CreateHeader(int activeTab);
    void Layout() override;
};

/// The same with a header in which the tabs take the title's place.
class UIPopupTitleTabs final : public UIPopupTabs {
  public:
    TYPE_NAME(UIPopupTitleTabs)

  protected:
    Element<IHeader> CreateHeader(int activeTab) override;
};

// --- Ready-made ones

/// Darkens the game while it waits for something.
class UILoadingScreen : public UIRootContainer {
  public:
    TYPE_NAME(UILoadingScreen)
    void Construct(State* state, bool hideOtherUI = false, bool disableOtherUI = true,
                   bool letTouchesThrough = false);

  protected:
    virtual void CreateContent();
};

/// A title, paragraphs and a button over the darkened game. All texts are translated.
class UINoticePopup : public UIRootContainer {
  public:
    TYPE_NAME(UINoticePopup)
    struct Notice {
        std::string title;
        std::vector<std::string> texts;
        std::string button;
    };
    /// The default material, unless one is given.
    void Construct(State* state, const Notice& notice, Delegate<void()> buttonAction,
                   UIMaterial* material = nullptr);

    Link<UIPopupScaleToContentHeight> m_popup{Self()};
};

/// Something that the player has to agree to before anything else: only it can be touched.
class UIPopupInformativeFailure final : public UINoticePopup {
  public:
    TYPE_NAME(UIPopupInformativeFailure)
    void Construct(const std::string& title, const std::string& message, State* state,
                   Delegate<void()> retryAction);
};

/// A text that may be long, and a button that calls the state's action "OK".
class UITextPopup final : public UIRootContainer {
  public:
    TYPE_NAME(UITextPopup)
    static constexpr const char* ACTION_OK = "OK";
    /// The owner lays it out.
    void Construct(State* state, const std::string& text, const std::string& title = {},
                   bool scaleHeightToContent = false, const std::string& buttonText = "OK");
};

/// Takes the place of the whole game. Its button calls the state's action "Continue".
class UIOldVersionMessage final : public UIRootContainer {
  public:
    TYPE_NAME(UIOldVersionMessage)
    static constexpr const char* ACTION_CONTINUE = "Continue";
    void Construct(State* state, const std::string& header, const std::string& msg,
                   const std::string& buttonText);
};

/// Asks for the permission to store backups. Its button calls the state's action.
class UIPopupFilePermission final : public UIRootContainer {
  public:
    TYPE_NAME(UIPopupFilePermission)
    static constexpr const char* ACTION_PROCEED = "File permission proceed";
    void Construct(State* state);
};

}  // namespace Corbeline
