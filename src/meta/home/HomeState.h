#pragma once

#include "meta/home/HomeScreen.h"
#include "meta/lobby/ExitQuestion.h"

namespace Brindlemark {

class ChinaLobbyState;
class FlyingResourcesManager;
class UIHome;

/// Where players begin, and come back to. No army stands behind it.
class HomeState final : public HomeScreen {
  public:
    TYPE_NAME(HomeState)
    void Construct(ChinaLobbyState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    UIMenuComponents* Components() const override;
    UIComponent* View() const override;
    UIComponent* Find(LobbyControl control) const override;

  private:
    Link<ChinaLobbyState> m_lobby{Self()};
    Handle<UIHome> m_view;
    Link<FlyingResourcesManager> m_flyingResources{Self()};
    ExitQuestion m_exitQuestion;
    int m_ticks = 0;
};

}  // namespace Brindlemark
