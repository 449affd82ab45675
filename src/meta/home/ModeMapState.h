#pragma once

#include "meta/home/HomeScreen.h"

namespace Brindlemark {

class ChinaLobbyState;
class UIGameModeSelection;

/// The map on which players choose what to fight for.
class ModeMapState final : public HomeScreen {
  public:
    TYPE_NAME(ModeMapState)
    void Construct(ChinaLobbyState* lobby);
    void Enter() override;
    void Exit() override;
    UIMenuComponents* Components() const override;
    UIComponent* View() const override;

  private:
    void OpenMode(GameMode mode);
    void Refuse(const std::string& why);

    Link<ChinaLobbyState> m_lobby{Self()};
    Handle<UIGameModeSelection> m_map;
};

}  // namespace Brindlemark
