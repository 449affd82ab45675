#pragma once

#include <string>

namespace Corbeline {

/// Who is signed in; both are empty on a fresh device.
class Settings {
  public:
    static inline std::string sessionId, playerId;
};

}  // namespace Corbeline
