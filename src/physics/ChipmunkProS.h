#pragma once

/// The world of rigid bodies, whose components entities have.
class ChipmunkProS {
  public:
    /// Collision types run from 0 to the last one.
    static void Initialize(int lastCollisionType);
    static void Shutdown();
    /// Moves the world on, by seconds of game time.
    static void Update(float dt);
};
