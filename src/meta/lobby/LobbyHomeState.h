#pragma once

#include "meta/army/ArmyEditHost.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/lobby/ExitQuestion.h"

class UIComponent;

namespace Brindlemark {

class FlyingResourcesManager;
enum class FtueSteps;
class LobbyBaseState;
class LobbyScreen;

/// What a lobby shows between battles: the army on its field, where it can be touched and others can be
/// rolled into view, and beside it the open screen. What waits for the player opens by itself. A layout
/// derives from it and adds its view.
class LobbyHomeState : public ArmyFieldState, public ArmyEditHost {
  public:
    TYPE_NAME(LobbyHomeState)
    void Construct(const IBmState& shared, LobbyBaseState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// All of the layout's view; none before it is there.
    virtual UIComponent* View() const = 0;
    bool IsFieldMoving() const override;
    void EditorOpened() override;
    void EditorClosed() override;

    Link<LobbyBaseState> m_lobby{Self()};

  protected:
    /// Makes the view and its Components(). The first screen opens with it.
    virtual void CreateView() = 0;
    /// The game has tidied up after a battle, and what moves runs smoothly.
    virtual void SlideViewIn() {}
    /// In place of the one that is open.
    void OpenScreen(LobbyScreen* screen);
    /// Whether to leave the game.
    void AskToExit() { m_exitQuestion.Toggle(this); }
    /// None before the first one has begun.
    LobbyScreen* Screen() const;
    bool CanTouchArmy() const override;

  private:
    void EnableArmyPresets();
    void ShowWhatWasLearnt(LobbyScreen& screen);
    void RollToBattleStarted();
    void TriedToRollInvalidArmy();
    void GroupSelected(UnitGroupNode* group) override;

    Link<FlyingResourcesManager> m_flyingResourcesManager{Self()};
    ExitQuestion m_exitQuestion;
    int m_ticksSinceOpened = 0;  ///< of the screen
    std::optional<FtueSteps> m_nextLesson;
    bool m_hasArrived = false;
};

}  // namespace Brindlemark
