#pragma once

#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

class UIEventsMenu;

/// The tab for events: what runs now, around a fountain. An event that is open is a screen of its own in it.
/// The lobby remembers it, so that the player comes back to it after a battle and from other tabs.
class MenuEventsState final : public LobbyScreen {
  public:
    TYPE_NAME(MenuEventsState)
    void Construct(Lobby* lobby, UIComponent* container);
    void Enter() override;
    void Exit() override;

    /// Says why when the player can't take part.
    void OpenEvent(GameMode mode);
    /// Closes the one that is open, unless something lies over it.
    void ShowAll();

  private:
    /// Back to the fountain.
    void CloseEvent();
    void CreateUI();
    /// The event that was open last, and its army, stay as long as it runs.
    void ForgetWhatIsOver() const;

    Handle<UIEventsMenu> m_eventsMenu;
};

}  // namespace Brindlemark
