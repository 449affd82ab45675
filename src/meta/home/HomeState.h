#pragma once

#include "app/BmState.h"
#include "meta/lobby/ExitQuestion.h"

class UIComponent;

namespace Brindlemark {

class ChinaLobbyState;
class FlyingResourcesManager;
class UIHome;
class UIMenuComponents;
enum class LobbyControl;

/// Where players begin, and come back to. No army stands behind it.
class HomeState final : public BmState {
  public:
    TYPE_NAME(HomeState)
    void Construct(ChinaLobbyState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    UIMenuComponents* Components() const;
    UIComponent* View() const;
    UIComponent* Find(LobbyControl control) const;

  private:
    void Unlink() override;

    Ref<ChinaLobbyState> m_lobby;
    Handle<UIHome> m_view;
    Ref<FlyingResourcesManager> m_flyingResources;
    ExitQuestion m_exitQuestion;
    int m_ticks = 0;
};

}  // namespace Brindlemark
