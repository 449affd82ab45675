#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

namespace Brindlemark {

class Unit;

/// Pushes a unit's body to where the unit wants to go. This base class itself leaves it where it is.
class MovementModule : public Object {
  public:
    TYPE_NAME(MovementModule)
    explicit MovementModule(Unit* unit);
    /// Once per tick.
    virtual void Update() {}
    void Destroy() { Retire(); }

    Vector2 m_moveDir{0};
    float m_movementSpeed;
    Ref<Unit> m_unit;
    Ref<Unit> m_closestUnit;  ///< kept by who chooses among several targets

  protected:
    void Unlink() override;

    /// When the unit may go, and from which tick of rest on it is seen to rest.
    struct Gait {
        float factor = 1;    ///< of the push
        bool mayRun = true;  ///< shows the run when it is fast enough
        int* idleTicks = nullptr;
        int idleThreshold = 6;
    };
    /// Pushes the body in m_moveDir, not above the unit's speed. Answers whether it began to run.
    bool Move(const Gait& gait);
    void Rest(const Gait& gait);

  private:
    /// Others are in its way, so that it would run on the spot.
    bool IsHeldUp(Vector2 velocity);
    void StandOnGuard();

    int m_heldTicks = 0;
    bool m_isHeldUp = false;
};

/// Goes straight on to the field's far end.
class MovementForward final : public MovementModule {
  public:
    TYPE_NAME(MovementForward)
    using MovementModule::MovementModule;
    void Update() override;

  private:
    int m_animWaitTicks = 0;
};

/// Goes to the unit's target position.
class MovementMarch : public MovementModule {
  public:
    TYPE_NAME(MovementMarch)
    using MovementModule::MovementModule;
    void Update() override;

  protected:
    /// Where to go from here; m_moveDir points to the target.
    virtual void Steer(Vector2 position) {}

  private:
    int m_idleWaitTicks = 0, m_moveWaitTicks = 0;
};

/// Goes to the unit's target position in a wavering line.
class MovementSway final : public MovementMarch {
  public:
    TYPE_NAME(MovementSway)
    explicit MovementSway(Unit* unit);
    static inline int m_movementRandomSeed = 0;

  private:
    enum class SwayDir { Straight, Up, Down };
    void Steer(Vector2 position) override;
    int m_dirTicks;
    SwayDir m_curSway;
};

/// Runs about in one of the four diagonal directions.
class MovementRandom final : public MovementModule {
  public:
    TYPE_NAME(MovementRandom)
    MovementRandom(Unit* unit, Vector2 direction);
    void Update() override;

  private:
    int m_animWaitTicks = 0;
    Vector2 m_direction;
};

/// Goes to a place, or to the closest of several units; then the unit gets its own modules back.
class MovementTowardsPosition final : public MovementModule {
  public:
    TYPE_NAME(MovementTowardsPosition)
    static constexpr float MOVEMENT_END_THRESHOLD_DISTANCE = 1.5f;
    MovementTowardsPosition(Unit* unit, Vector3 targetPos, std::vector<Ref<Unit>> targetUnits);
    void Update() override;
    void GoBackToOriginalModules();
    /// None when all are 999 or more away. Tells whether none of them lives.
    static Unit* GetClosestUnit(Unit* unit, const std::vector<Ref<Unit>>& unitList, bool& allNullsOrDead);

  private:
    void Unlink() override;
    int m_animWaitTicks = 0;
    Vector3 m_targetPosition;
    std::vector<Ref<Unit>> m_targetUnits;
    bool m_targetsAllocated;
};

/// Goes up to a unit, until that is in reach or dead; then the unit gets its own module back. No ability uses
/// it yet.
class MovementTowardsTarget final : public MovementModule {
  public:
    TYPE_NAME(MovementTowardsTarget)
    MovementTowardsTarget(Unit* unit, Unit* target);
    void Update() override;

  private:
    void Unlink() override;
    int m_animWaitTicks = 0;
    Ref<Unit> m_targetUnit;
};

}  // namespace Brindlemark
