#pragma once

#include <span>

#include "meta/field/Lobby.h"

namespace Brindlemark {

/// Where an action leads that buttons call, and links of banners: to a place, or to a screen that opens over
/// whatever runs.
struct Way {
    const char* action;
    LobbyPlace (*place)(const Lobby& lobby);
    const char* screen = nullptr;

    static std::span<const Way> All();
    /// None for an action that leads nowhere.
    static const Way* Find(std::string_view action);
};

}  // namespace Brindlemark
