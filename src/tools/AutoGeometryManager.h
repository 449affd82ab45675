#pragma once

namespace Corbeline {

/// Ground that is painted, and the shapes that follow it.
class AutoGeometryManager {
  public:
    static void Update() {}
};

}  // namespace Corbeline
