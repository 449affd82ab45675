#pragma once

#include "ui/widgets/Navigation.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class HideableUIElement;
class MenuState;
class UIConfirmationPopup;
class UIMenuComponents;

/// The menu's column of tabs, with the open tab's content beside it, and what goes along with all tabs.
class UIMainMenu final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIMainMenu)
    void Construct(MenuState* state, int activeTab);
    void Destroy() override;

    void TweenTabsIn();
    /// Asks whether to leave the game. A second call takes the question back.
    void CreateExitPrompt();
    void CloseExitPrompt();

    Ref<Corbeline::UINavigationTabsMainRight> m_tabbedContainer;
    Ref<UIMenuComponents> m_menuUIComponents;

  private:
    void Unlink() override;
    Ref<HideableUIElement> m_tabs;
    Handle<UIConfirmationPopup> m_exitPrompt;
};

}  // namespace Brindlemark
