#pragma once

/// The battlefield that is on the screen.
class LevelManager {
  public:
    static void Update() {}
};
