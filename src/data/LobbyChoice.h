#pragma once

#include "data/Callbacks.h"
#include "data/Player.h"

namespace Brindlemark::Data {

/// The game has two lobbies. The server remembers in which one a player is: "new", "old" or "na".
struct LobbyChoice {
    static constexpr int FIRST_RANK = 6;

    /// Players who know the game may change it.
    static bool IsFree(const PlayerData& player) {
        const UISwitchingConfig& rules = *player.uiSwitchingConfig;
        return rules.forceSwitchToNew && rules.allowSwitching && player.rank >= FIRST_RANK;
    }
    static HttpC* SendToServer(std::string_view uiState, const Corbeline::RequestCallbacks& callbacks);
};

}  // namespace Brindlemark::Data
