#pragma once

#include <string>

namespace Corbeline {

/// Where players came from, as the service tells it that has brought them.
class AttributionManager {
  public:
    /// A JSON object; each value that analytics want becomes a property of the player.
    static void ConversionDataReceived(const std::string& json);
};

/// The device's identifier for advertisers.
class IDFAGetter {
  public:
    /// Empty: the platform has none.
    static std::string Get();
};

}  // namespace Corbeline
