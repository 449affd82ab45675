#pragma once

#include <string>

namespace Corbeline {

class Settings {
  public:
    static inline std::string sessionId, playerId;
};

}  // namespace Corbeline
