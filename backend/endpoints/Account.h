#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// Replaces armies by version, and adds new ones. Refuses those with units that the player doesn't have.
void KeepArmies(const Call& call, std::vector<Ref<Brindlemark::Data::LevelMeta>>& kept,
                const std::vector<Ref<Brindlemark::Data::LevelMeta>>& changed);

}  // namespace Backend
