#pragma once

#include <vector>

#include "backend/core/Call.h"

namespace Brindlemark::Data {
class MessageDataObject;
}

class LobbyDataObject;

namespace Backend {

/// The latest news for the player, the newest first, and what stays at the top.
std::vector<Ref<Brindlemark::Data::MessageDataObject>> LatestNews(Call& call);
/// What the second lobby's home screen shows.
std::vector<Ref<LobbyDataObject>> LobbyBanners(const Call& call);

}  // namespace Backend
