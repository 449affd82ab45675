#pragma once

#include "meta/field/Lobby.h"
#include "meta/lobby/LobbyHomeState.h"

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class ChinaLobbyState;

/// Between the battles of one mode, in the lobby without tabs: the mode's screen stands beside the army.
class ModeCampState final : public LobbyHomeState {
  public:
    TYPE_NAME(ModeCampState)
    void Construct(ChinaLobbyState* lobby, const LobbyPlace& place);
    void Exit() override;

    UIMenuComponents* Components() const override;
    UIComponent* View() const override;
    /// Leaves only what is said about the army.
    void ClearForBattle();

  private:
    void CreateView() override;
    void SlideViewIn() override;

    LobbyPlace m_place;
    Handle<Corbeline::UIRootContainer> m_view;
    Handle<UIMenuComponents> m_components;
};

}  // namespace Brindlemark
