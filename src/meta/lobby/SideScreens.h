#pragma once

#include "common/BmState.h"

namespace Brindlemark {

class LobbyBaseState;

/// A screen that opens over whatever runs in the lobby, and goes back to it.
struct SideScreen {
    const char *action, *sound = nullptr;
    bool (*isOpen)();
    /// None when it always may.
    bool (*mayOpen)(const LobbyBaseState& lobby) = nullptr;
    /// Runs in the screen that is open now; none when it can't be opened there. `data` came with the action.
    State* (*make)(LobbyBaseState& lobby, BmState& screen, const Any& data);
    /// The finger that opens it goes on with what it does.
    bool keepsTouches = false;
    /// Through black, since it covers everything.
    bool fades = false;
};

/// Those that the lobby opens by actions. A new one is a row in the source file.
class SideScreens {
  public:
    /// None for an action that opens nothing.
    static const SideScreen* Find(std::string_view action);
    /// Gives the lobby the actions of all.
    static void Register(LobbyBaseState& lobby);
    /// Nothing when it is open already or may not open now.
    static void Open(LobbyBaseState& lobby, const SideScreen& screen, const Any& data = {});
};

}  // namespace Brindlemark
