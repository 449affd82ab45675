#pragma once

#include "meta/widgets/EventLooks.h"
#include "meta/widgets/LobbyScreen.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

/// The screen of an open event: its name over a panel with what there is to do. A touch beside it leads back,
/// as does the back key.
class UIEventView : public Corbeline::UIContainer {
  public:
    TYPE_NAME(UIEventView)
    static constexpr const char* ACTION_OPEN_INFO_POPUP = "ACTION_OPEN_INFO_POPUP";
    /// Its buttons call actions of the state, and "Back" to leave.
    void Construct(UIComponent* container, State* state, GameMode mode);

  protected:
    /// Shows why the player can't take part, if that is so: it hasn't begun, or the rank is too low.
    bool ShowObstacle(int playerRank);

    Handle<UICanvas> m_contentHolder;

  private:
    void ShowStart();
    void ShowRankRequirement(int rank);

    GameMode m_mode = GameMode::NONE;
};

/// The screen of an open event. It shows what the list of events says, which may change in any
/// way, and ends with the event.
class EventViewState : public LobbyScreen {
  public:
    /// The action begins a battle.
    void Construct(Lobby* lobby, UIComponent* container, GameMode mode, const char* battleAction);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  protected:
    /// Of an event that is there.
    virtual UIEventView* CreateView(UIComponent* container) = 0;

  private:
    void Show();
    void ShowArmy();

    GameMode m_mode = GameMode::NONE;
    Handle<UIEventView> m_view;
    int m_shownGems = 0;
};

}  // namespace Brindlemark
