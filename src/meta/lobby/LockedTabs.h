#pragma once

#include "app/BmState.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class MenuState;

/// Lies over a tab that can't be used yet, and says why. The text is translated.
class UITabIsLocked final : public UICanvas {
  public:
    TYPE_NAME(UITabIsLocked)
    void Construct(UIComponent* menu, const std::string& text);
};

/// The tab for raids of clans, which aren't there yet. Its camp can be seen already.
class EventMenuSubState final : public BmState {
  public:
    TYPE_NAME(EventMenuSubState)
    void Construct(MenuState* menu);
    void Enter() override;
    void Exit() override;

  private:
    void Unlink() override;

    Ref<MenuState> m_menuState;
    Handle<UITabIsLocked> m_lockedUI;
};

}  // namespace Brindlemark
