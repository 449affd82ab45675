#pragma once

#include <functional>
#include <span>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"
#include "native/ChipmunkProWrapper.h"

namespace Brindlemark {

class Unit;

/// A unit that a search has found, and where its outline is nearest.
struct FoundUnit {
    Unit* unit = nullptr;
    ucpPointQueryInfo query;
};

/// Chooses whom a unit goes after (its m_target), and at which point of the target it aims (its m_targetPos).
/// Looking for targets is spread over the ticks.
class TargetingModule : public Object {
  public:
    TYPE_NAME(TargetingModule)
    static inline int CUMULATOR = 0;
    static inline int RandomIncrementer = 0;  ///< of those who choose at random

    /// The one that the unit's data names; none for an unknown name.
    static TargetingModule* Create(Unit* unit);

    explicit TargetingModule(Unit* unit);
    /// Looks for a target now.
    virtual void UpdateTarget() {}
    /// Once per tick.
    virtual void Update() {}
    virtual void Destroy() { Retire(); }
    /// Looks for a target in the next tick.
    void ResetTimer() { m_ticks += REFRESH_TICKS; }

    int REFRESH_TICKS = 20;

  protected:
    void Unlink() override;

    void CountTicks();
    /// After a search; keeps the unit's turn among all others.
    void WindBack();
    /// Still is what the unit targets.
    bool IsInMask(const Unit* target) const;
    void Choose(const FoundUnit& found);
    /// The target ignores a buff that the unit's targets must not.
    void DropIgnoring();
    /// Where to go; without a target the unit finds that out itself.
    void Aim(void (Unit::*fallback)());

    int m_ticks;
    Ref<Unit> m_unit;

  private:
    void GetTargetPos();
    void AimInside(const Unit* target, Vector2 position);

    Vector2 m_lastTargetPos{0};
    Vector2 m_relativeAdd{0};  // from the target's place
    Ref<Unit> m_lastTarget;    // for which that was found
    int m_targetPosTicks = 10, m_curTargetTick;
    float m_targetingDist;
};

/// Finds the closest of many units around a place.
class TargetClosestFromCircleQuery : public TargetingModule {
  public:
    TYPE_NAME(TargetClosestFromCircleQuery)
    static constexpr int MAX_RESULT_AMOUNT = 100;
    TargetClosestFromCircleQuery(Unit* unit, bool isSticky)
        : TargetingModule(unit), m_stickyTargetting(isSticky) {}
    void UpdateTarget() override;
    void Update() override;

    using Result = FoundUnit;
    /// Passes over the dead, those who charmed the searching unit, and those for whom `accepts` says no.
    static Result QueryForClosestUnit(float range, const ucpShapeFilter& filter, Vector2 position,
                                      const Unit* targetingUnit, const std::function<bool(Unit*)>& accepts);
    /// Passes over friends of these factions and those who ignore one of the tags.
    static Result QueryForClosestUnit(float range, const ucpShapeFilter& filter, Vector2 position, bool enemy,
                                      int friendlyUnitFactionFilter,
                                      const std::vector<int>& filterBuffIgnoreTags,
                                      const Unit* targetingUnit);

  private:
    bool m_stickyTargetting;
};

/// Toads don't go after what another toad is after, unless that can't be pulled away or nobody else is left.
class ToadTargetSingleClosest final : public TargetingModule {
  public:
    TYPE_NAME(ToadTargetSingleClosest)
    explicit ToadTargetSingleClosest(Unit* unit);
    void UpdateTarget() override;
    void Update() override;
    void Destroy() override;

    bool m_lockTarget = false;  ///< while it holds its prey

  private:
    bool ValidateTargetValidity(const Unit* candidate) const;
};

/// Goes after units that the player has named, until none is left; then the unit gets its own modules back.
class TargetClosestFromUnitList final : public TargetingModule {
  public:
    TYPE_NAME(TargetClosestFromUnitList)
    TargetClosestFromUnitList(Unit* unit, std::vector<Ref<Unit>> targetUnits);
    void UpdateTarget() override;
    void Update() override;

  private:
    void Unlink() override;
    std::vector<Ref<Unit>> m_targetUnits;
    Ref<Unit> m_closestUnit;
};

}  // namespace Brindlemark
