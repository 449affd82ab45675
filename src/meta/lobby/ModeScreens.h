#pragma once

#include "common/GameMode.h"

class UIComponent;

namespace Brindlemark {

class Lobby;
class LobbyScreen;

/// The screen on which the battles of a mode begin, for any lobby. A new mode is a row in the source file,
/// and one of ModeRow's table.
LobbyScreen* MakeModeScreen(GameMode mode, Lobby* lobby, UIComponent* container);

}  // namespace Brindlemark
