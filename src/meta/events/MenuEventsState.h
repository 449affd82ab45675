#pragma once

#include "app/BmState.h"

class UIComponent;

namespace Brindlemark {

class MenuState;
class UIEventsMenu;
class UITabIsLocked;

/// The tab for events: what runs now, around a fountain. An event that is open is a screen of its own in it.
/// The lobby remembers it, so that the player comes back to it after a battle and from other tabs.
class MenuEventsState final : public BmState {
  public:
    TYPE_NAME(MenuEventsState)
    void Construct(MenuState* menu, UIComponent* container);
    void Enter() override;
    void Exit() override;

    /// Says why when the player can't take part.
    void OpenEvent(GameMode mode);
    /// Back to the fountain.
    void CloseEvent();

    Ref<MenuState> m_menuState;

  private:
    void CreateUI();
    /// That of the event that was open last, while it runs.
    void ShowArmy();
    void Unlink() override;

    Handle<UIComponent> m_parentContainer;
    Handle<UIEventsMenu> m_eventsMenu;
    Handle<UITabIsLocked> m_lockedUI;
};

}  // namespace Brindlemark
