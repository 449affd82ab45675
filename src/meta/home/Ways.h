#pragma once

#include <span>

#include "meta/field/Lobby.h"

namespace Brindlemark {

/// Where an action leads that buttons call, and links of banners.
struct Way {
    const char* action;
    LobbyPlace place;

    static std::span<const Way> All();
    /// None for an action that leads nowhere.
    static const Way* Find(std::string_view action);
};

}  // namespace Brindlemark
