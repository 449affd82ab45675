#pragma once

#include <span>
#include <string_view>

#include "backend/core/Call.h"

namespace Backend {

/// What answers under a path. Paths that are known but mean nothing here have no handler and an empty answer.
struct Route {
    std::string_view path;
    Endpoint endpoint;
};

// Each family of endpoints has a file and a table of its own.
extern const std::span<const Route> kAccountRoutes, kCampRoutes, kUnitRoutes, kChestRoutes, kBattleRoutes,
    kExhibitionRoutes, kSagaRoutes, kSeasonRoutes, kQuestRoutes, kShopRoutes, kAdRoutes, kArtifactRoutes,
    kCommanderRoutes, kEventRoutes, kChannelRoutes, kNewsRoutes, kTutorialRoutes, kClanRoutes,
    kClanChatRoutes, kBoardRoutes, kRaidRoutes, kSocialRoutes, kSupportRoutes;

/// None for an unknown path.
const Route* FindRoute(std::string_view path);
/// Runs an endpoint, and notes the lesson that the player has ended with the request.
const DataObject* RunEndpoint(const Route& route, Call& call);

}  // namespace Backend
