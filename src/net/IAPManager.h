#pragma once

#include <vector>

#include "base/Log.h"
#include "data/ClientConfig.h"

namespace Corbeline {

/// Purchases in the platform's store.
class IAPManager {
  public:
    /// The store's own screen may cover the game, which looks like leaving it.
    static inline bool m_inProgress = false;

    static void Initialize(const std::vector<Ref<ServerProduct>>& products) { LogMissing("store purchases"); }
    static void ResetState() { m_inProgress = false; }
};

}  // namespace Corbeline
