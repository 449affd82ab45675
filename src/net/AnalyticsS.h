#pragma once

#include <string>

#include "base/Log.h"

/// Sends what players do to the game's own analytics server.
class AnalyticsS {
  public:
    /// Without an address nothing is sent.
    static void Initialize(const std::string& serverURL, float pingDelayInSeconds) {
        if (!serverURL.empty()) LogMissing("analytics of the game's own");
    }
    /// At the end of each frame.
    static void Update() {}
};
