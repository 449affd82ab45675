/*
 * Gives a unit its target and the point it aims at. Create picks a module by the targetingType in
 * the unit's data. A module's Update counts ticks, calls UpdateTarget when a search is due or the
 * target is lost, and ends with Aim, which keeps m_targetPos on the target. Most searches ask the
 * physics space and pass what they find to Choose, which weighs it against m_forcedTarget and
 * writes m_target; where DropIgnoring is used, it must come after Choose. The result lives in the
 * unit, while the module keeps the tick counters and the last target and position, from which the
 * aim offset is worked out.
 */
#include "battle/abilities/TargetingModule.h"

#include <array>

#include "base/Memory.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/MovementModule.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "engine/Time.h"
#include "level/LevelManager.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

using Result = TargetClosestFromCircleQuery::Result;

namespace {

Vector2 BodyPosition(const Unit* unit) {
    return ucpBodyGetPos(unit->m_cmb->body);
}

// Spares a unit of the same side that shares a faction bit with the filter: filter 0b0110 and
// bitmap 0b0100 leave 0b0100, so it is spared. With a filter of 0 nobody is spared, and units of
// the own side can become targets.
bool IsFriendToSpare(const Unit& unit, const Unit& other) {
    return other.m_enemy == unit.m_enemy &&
           (other.unitFactionBitmap & unit.m_friendlyUnitFactionTargettingFilter) > 0;
}

bool IsAlive(const Unit* unit) {
    return unit && !unit->m_dead && !unit->m_removed;
}

/// The units around a place: all that live and that `accepts` lets through, from the last one found.
template <class Visit>
void VisitUnits(Vector2 position, float range, const ucpShapeFilter& filter, int maxResults, Visit visit) {
    // Calls with the same type of visitor share this buffer, so a visitor must not start the same
    // search again. maxResults must not exceed its 256 entries.
    static std::array<ucpPointQueryInfo, 256> buffer;
    const int count =
        ucpSpacePointQuery(position, range, filter, std::span(buffer).first(static_cast<size_t>(maxResults)));
    for (int i = count - 1; i >= 0; --i) {
        const ucpPointQueryInfo& info = buffer[static_cast<size_t>(i)];
        Unit* unit = Unit::FromShape(info.shape);
        if (unit && !unit->m_dead) visit(unit, info);
    }
}

// Searches small circles before large ones by calling itself with half the range. A range of 10
// first tries 5, which first tries 2.5; that is not above kNearby, so the real query starts there
// and widens only when needed. The inner call is finished before VisitUnits fills its shared
// buffer again.
template <class Accepts>
Result Closest(Vector2 position, float range, const ucpShapeFilter& filter, Accepts accepts) {
    // Few have to look far, and a small circle takes little time.
    constexpr float kNearby = 2.5f;
    if (range > kNearby) {
        const float half = range / 2;
        const Result nearby = Closest(position, half, filter, accepts);
        // The query finds outlines, but the comparison is between centres. With a half of 5, a
        // large unit centred at 5.5 may reach into the circle while a small one centred at 5.2
        // does not touch it. So the result counts only if its centre lies within the half;
        // otherwise the whole range is searched.
        if (nearby.unit && SquaredDistance(nearby.unit->m_TC->transform->Position(), position) <= half * half)
            return nearby;
    }
    Result closest;
    float best = 99999;
    VisitUnits(position, range, filter, TargetClosestFromCircleQuery::MAX_RESULT_AMOUNT,
               [&](Unit* unit, const ucpPointQueryInfo& info) {
                   const float distance = SquaredDistance(unit->m_TC->transform->Position(), position);
                   // The cheap comparison comes first, so the filter is asked only about units
                   // that would win. At equal distance the unit visited earlier stays, which is
                   // the one later in the query's results.
                   if (distance >= best || !accepts(unit)) return;
                   best = distance;
                   closest = {unit, info};
               });
    return closest;
}

Result Nearest(const Unit& unit) {
    Result found;
    if (ucpSpacePointQueryNearest(BodyPosition(&unit), unit.GetTargetingRange(), unit.m_targetingFilter,
                                  found.query))
        found.unit = Unit::FromShape(found.query.shape);
    // Only the single nearest shape is looked at. If its unit is dead the result is empty, and no
    // living unit farther away takes its place.
    if (found.unit && found.unit->m_dead) found.unit = nullptr;
    return found;
}

}  // namespace

TargetingModule::TargetingModule(Unit* unit)
    : m_ticks(REFRESH_TICKS + CUMULATOR), m_unit(unit), m_curTargetTick(CUMULATOR % m_targetPosTicks) {
    // Starting at REFRESH_TICKS or more makes the first search due at once. The differing
    // remainder then spreads the later searches of units over different ticks, because WindBack
    // keeps it.
    CUMULATOR = (CUMULATOR + 1) % REFRESH_TICKS;
    const float width = unit->m_data->colliderSizeWidth;
    // Half of what the range leaves beyond the width, kept between 0.1 and 0.215. With a range of
    // 0.5 and a width of 0.15 this is 0.175 - 0.01 = 0.165; with a range of 1 and a width of 0.3
    // it would be 0.34 and is cut to 0.215.
    m_targetingDist =
        std::min(std::max({(unit->m_baseAbilityRange - width) * 0.5f - 0.01f, width, 0.1f}), 0.215f);
}

void TargetingModule::Unlink() {
    m_unit = m_lastTarget = nullptr;
}

void TargetingModule::GetTargetPos() {
    const Unit* target = m_unit->m_target;
    const Vector2 position = BodyPosition(target);
    // The offset is worked out again only for a new target or after m_targetPosTicks; in between,
    // the old offset moves along with the target. AimInside compares with m_lastTarget and
    // m_lastTargetPos, so both are updated only after it. The target must exist and have m_cmb,
    // which Aim checks.
    if (target != m_lastTarget || m_curTargetTick >= m_targetPosTicks) {
        AimInside(target, position);
        m_curTargetTick = 0;
        m_lastTarget = m_unit->m_target;
    }
    m_unit->m_targetPos = position + m_relativeAdd;
    m_lastTargetPos = position;
}

/// A point just inside the target's outline, on the side that faces the unit.
void TargetingModule::AimInside(const Unit* target, Vector2 position) {
    ucpPointQueryInfo edge;
    ucpShapePointQuery(target->m_cmb->shapes.front().shapePtr, BodyPosition(m_unit), edge);
    // Without an edge the previous offset stays in use.
    if (!edge.shape) return;
    const Vector2 inwards = position - edge.point;
    const float depth = glm::length(inwards);
    // For a target at (5, 0) with its edge at (4, 0) and a distance of 0.2, the point is (4.2, 0)
    // and the offset (-0.8, 0). A target too thin for that is aimed at in its centre. As
    // m_targetingDist is at least 0.1, a depth of 0 takes that branch and is never divided by.
    m_relativeAdd =
        depth < m_targetingDist ? Vector2(0) : edge.point + inwards / depth * m_targetingDist - position;

    // Who shoots at somebody that stands still aims at the far side, so that what flies past others hits
    // them.
    if (target != m_lastTarget || m_unit->m_baseAbilityRange <= 1 ||
        !m_unit->m_targetFarthestPointOnTargetUnits || !target->m_cmb->m_isDynamic)
        return;
    // A new target has already returned above, so m_lastTargetPos belongs to this one, and the
    // difference is its way since the previous GetTargetPos.
    const Vector2 velocity = ucpBodyGetVel(target->m_cmb->body), moved = glm::abs(position - m_lastTargetPos);
    if (glm::dot(velocity, velocity) >= 1) return;
    // Each axis is mirrored on its own: an offset of -0.8 becomes 0.8, which moves the aim from
    // the near side of the centre to the far side.
    if (velocity.x < 0.9f && moved.x < 0.01f) m_relativeAdd.x = -m_relativeAdd.x;
    if (velocity.y < 0.9f && moved.y < 0.01f) m_relativeAdd.y = -m_relativeAdd.y;
}

// Asks the first shape for its present categories, so a target that has changed them since it was
// chosen can drop out. A target without m_cmb is never in the mask.
bool TargetingModule::IsInMask(const Unit* target) const {
    return target->m_cmb && (target->m_cmb->shapes.front().categories & m_unit->m_targetingFilter.mask);
}

void TargetingModule::CountTicks() {
    ++m_ticks;
    ++m_curTargetTick;
}

void TargetingModule::WindBack() {
    // Subtracts instead of setting to 0, so that the remainder that keeps units apart survives:
    // REFRESH_TICKS + 3 becomes 3.
    while (m_ticks >= REFRESH_TICKS)
        m_ticks -= REFRESH_TICKS;
}

void TargetingModule::Aim(void (Unit::*fallback)()) {
    const Unit* target = m_unit->m_target;
    // A dead target is still aimed at while the unit cannot choose another. The fallback is a
    // method of Unit, not of this module; with neither target nor fallback, m_targetPos stays as
    // it is.
    if (target && (!target->m_dead || !m_unit->CanTarget()) && target->m_cmb) {
        GetTargetPos();
    } else if (fallback && m_unit->CanTarget()) {
        (m_unit.Get()->*fallback)();
    }
}

/// Between the unit that was found and one that has taunted this one, the nearer is taken.
void TargetingModule::Choose(const Result& found) {
    Unit* forced = m_unit->m_forcedTarget;
    if (!IsAlive(forced) || !forced->m_cmb) {
        // With nothing found and nobody forcing, the old target stays, even a dead one. A caller
        // that wants none in that case has to clear m_target first, as TargetRandomEnemy does.
        if (found.unit) m_unit->m_target = found.unit;
        return;
    }
    if (!found.unit) {
        m_unit->m_target = forced;
        return;
    }
    // If the forced unit was already aimed at, m_targetPos is a point on it and saves a query.
    // Otherwise the point of its outline nearest to this unit is used.
    Vector2 forcedPoint = m_unit->m_targetPos;
    if (forced != m_lastTarget) {
        ucpPointQueryInfo edge;
        ucpShapePointQuery(forced->m_cmb->shapes.front().shapePtr, BodyPosition(m_unit), edge);
        if (!edge.shape) {
            m_unit->m_target = found.unit;
            return;
        }
        forcedPoint = edge.point;
    }
    const Vector2 own = m_unit->m_TC->transform->Position();
    // Points on the outlines are compared, not centres, and a tie goes to the forced unit: at 2
    // against 3 away, 4 <= 9 keeps the forced one.
    m_unit->m_target =
        SquaredDistance(forcedPoint, own) <= SquaredDistance(found.query.point, own) ? forced : found.unit;
}

// Runs on whatever Choose has left, so it also covers forced and kept targets. It leaves the unit
// without a target and does not look for the next best.
void TargetingModule::DropIgnoring() {
    const Unit* target = m_unit->m_target;
    if (target && target->m_buffManager->HasAnyIgnoreTag(m_unit->m_data->filterTargetingIgnoreBuffTagIds))
        m_unit->m_target = nullptr;
}

Result TargetClosestFromCircleQuery::QueryForClosestUnit(float range, const ucpShapeFilter& filter,
                                                         Vector2 position, const Unit* targetingUnit,
                                                         const std::function<bool(Unit*)>& accepts) {
    return Closest(position, range, filter,
                   [&](Unit* unit) { return !HasCharmed(unit, targetingUnit) && accepts(unit); });
}

Result TargetClosestFromCircleQuery::QueryForClosestUnit(float range, const ucpShapeFilter& filter,
                                                         Vector2 position, bool enemy,
                                                         int friendlyUnitFactionFilter,
                                                         const std::vector<int>& filterBuffIgnoreTags,
                                                         const Unit* targetingUnit) {
    // The side and the factions come as values, so they may differ from those of targetingUnit.
    // Because the ignored tags are tested inside the search, a tagged unit gives way to the next
    // closest, whereas DropIgnoring would leave no target.
    return Closest(position, range, filter, [&](Unit* unit) {
        return !(unit->m_enemy == enemy && (unit->unitFactionBitmap & friendlyUnitFactionFilter) > 0) &&
               !HasCharmed(unit, targetingUnit) &&
               !unit->m_buffManager->HasAnyIgnoreTag(filterBuffIgnoreTags);
    });
}

void TargetClosestFromCircleQuery::UpdateTarget() {
    Choose(QueryForClosestUnit(m_unit->GetTargetingRange(), m_unit->m_targetingFilter, BodyPosition(m_unit),
                               m_unit->m_enemy, m_unit->m_friendlyUnitFactionTargettingFilter,
                               m_unit->m_data->filterTargetingIgnoreBuffTagIds, m_unit));
    WindBack();
}

void TargetClosestFromCircleQuery::Update() {
    CountTicks();
    Unit& unit = *m_unit;
    if (unit.m_target &&
        (unit.m_target->m_removed || !IsInMask(unit.m_target) || IsFriendToSpare(unit, *unit.m_target))) {
        unit.m_target = nullptr;
        ResetTimer();
    }
    // A dead target is replaced without waiting for the ticks or for CanTarget. If the search
    // finds nobody, Choose leaves the dead one in place and the next update searches again.
    if (unit.m_target && unit.m_target->m_dead) {
        UpdateTarget();
    } else if (m_ticks >= REFRESH_TICKS && unit.CanTarget() && (!m_stickyTargetting || !unit.m_target)) {
        UpdateTarget();
    }
    Aim(&Unit::GetTargetPosForUnitsWithTargetFilter);
}

namespace {

/// Looks for the closest one again and again.
class TargetSingleClosest : public TargetingModule {
  public:
    TYPE_NAME(TargetSingleClosest)
    using TargetingModule::TargetingModule;

    void UpdateTarget() override {
        Choose(Search());
        WindBack();
    }

    void Update() override {
        CountTicks();
        Unit& unit = *m_unit;
        if (unit.m_target && (unit.m_target->m_removed || !IsInMask(unit.m_target))) {
            unit.m_target = nullptr;
            ResetTimer();
        }
        // Even a dead target waits here until the refresh is due, but then CanTarget is not
        // needed.
        if (m_ticks >= REFRESH_TICKS && (unit.CanTarget() || (unit.m_target && unit.m_target->m_dead)))
            UpdateTarget();
        Aim(&Unit::GetTargetPos);
    }

  protected:
    // Derived modules narrow the search by overriding this; those that override UpdateTarget
    // without calling Search are not affected by it.
    virtual bool Accepts(Unit* other) const {
        return !IsFriendToSpare(*m_unit, *other) && !HasCharmed(other, m_unit);
    }
    virtual Result Search() {
        return Closest(BodyPosition(m_unit), m_unit->GetTargetingRange(), m_unit->m_targetingFilter,
                       [this](Unit* other) { return Accepts(other); });
    }
    bool HasIgnoredTag(const Unit* other) const {
        return std::ranges::any_of(m_unit->m_data->ignoreUnitTags, [&](const std::string& tag) {
            return other->m_data->unitTags.contains(tag);
        });
    }
};

class TargetClosestEnemyWithTag final : public TargetSingleClosest {
  public:
    TYPE_NAME(TargetClosestEnemyWithTag)
    using TargetSingleClosest::TargetSingleClosest;

  private:
    bool Accepts(Unit* other) const override {
        return TargetSingleClosest::Accepts(other) && !HasIgnoredTag(other);
    }
};

/// Opponents only when they have certain buffs, friends only when they have none of them.
class TargetFriendlyAndSpecialEnemy final : public TargetSingleClosest {
  public:
    TYPE_NAME(TargetFriendlyAndSpecialEnemy)
    using TargetSingleClosest::TargetSingleClosest;

  private:
    bool Accepts(Unit* other) const override {
        if (IsFriendToSpare(*m_unit, *other) || HasIgnoredTag(other)) return false;
        const auto& tags = m_unit->m_data->filterSpecialEnemyWithBuffTagIds;
        const auto has = [&](int tag) { return other->m_buffManager->HasBuffWithTag(tag); };
        if (tags.empty()) return true;
        // The other unit is an opponent when its enemy type is the type of this unit's own side.
        // An opponent needs all of the tags, and for a friend a single one is enough to be
        // refused. Without tags in the data both pass, so that case has to return earlier.
        const int ownEnemyType = m_unit->m_enemy ? CollisionType::EnemyUnit : CollisionType::PlayerUnit;
        return other->m_body.m_enemyType == ownEnemyType ? std::ranges::all_of(tags, has)
                                                         : std::ranges::none_of(tags, has);
    }
};

class TargetClosestFriendly final : public TargetSingleClosest {
  public:
    TYPE_NAME(TargetClosestFriendly)
    using TargetSingleClosest::TargetSingleClosest;
    void UpdateTarget() override {
        Choose(Nearest(*m_unit));
        DropIgnoring();
        WindBack();
    }
    void Update() override {
        ++m_ticks;
        const Unit* target = m_unit->m_target;
        if (m_ticks >= REFRESH_TICKS && (m_unit->CanTarget() || (target && target->m_dead))) UpdateTarget();
        Aim(&Unit::GetTargetPos);
    }
};

/// Keeps its target for as long as it can.
class StickyModule : public TargetingModule {
  public:
    using TargetingModule::TargetingModule;
    void Update() override {
        CountTicks();
        Unit& unit = *m_unit;
        if (unit.m_target && (unit.m_target->m_removed || !IsInMask(unit.m_target))) unit.m_target = nullptr;
        // The ticks play no part in the search: a living target is kept even when another comes
        // closer, and a lost one is replaced as soon as the unit can target.
        if (unit.CanTarget() && !IsAlive(unit.m_target)) UpdateTarget();
        Aim(&Unit::GetTargetPos);
    }
};

class TargetClosestSticky final : public StickyModule {
  public:
    TYPE_NAME(TargetClosestSticky)
    using StickyModule::StickyModule;
    void UpdateTarget() override {
        Result nearest = Nearest(*m_unit);
        // A spared friend empties the result instead of letting the next nearest in, so Choose
        // falls back on the forced or the old target.
        if (nearest.unit && IsFriendToSpare(*m_unit, *nearest.unit)) nearest.unit = nullptr;
        Choose(nearest);
        DropIgnoring();
        WindBack();
    }
};

/// Passes over those whose outline it stands in.
class TargetClosestPool final : public TargetSingleClosest {
  public:
    TYPE_NAME(TargetClosestPool)
    using TargetSingleClosest::TargetSingleClosest;
    void UpdateTarget() override {
        constexpr size_t kPool = 50;
        std::vector<ucpPointQueryInfo> pool(kPool);
        const int count = ucpSpacePointQuery(BodyPosition(m_unit), m_unit->GetTargetingRange(),
                                             m_unit->m_targetingFilter, pool);
        // The whole pool is sorted, including the unused entries, which are expected to have
        // distance 0 and no shape. Units ahead then stand at the end, while a negative distance,
        // from inside an outline, sorts to the front. With three results at -0.2, 1 and 2, the
        // loop starts at index 47, skips an empty entry there and goes on to 1 and 2.
        std::ranges::stable_sort(pool, {}, &ucpPointQueryInfo::distance);
        for (size_t i = kPool - static_cast<size_t>(count); i < kPool; ++i) {
            Unit* unit = pool[i].shape ? Unit::FromShape(pool[i].shape) : nullptr;
            if (!unit ||
                unit->m_buffManager->HasAnyIgnoreTag(m_unit->m_data->filterTargetingIgnoreBuffTagIds))
                continue;
            // The first unit without an ignored tag settles the search, even a dead one, which
            // counts as nothing found. If no unit gets this far, the ticks are not wound back and
            // the search stays due.
            Choose({unit->m_dead ? nullptr : unit, pool[i]});
            WindBack();
            DropIgnoring();
            return;
        }
    }
};

/// Anybody of those around. When chance finds none that will do, the search goes through all of them once.
Result DrawUnit(Unit& unit, float range, int& runningSeed) {
    std::vector<std::pair<Unit*, ucpPointQueryInfo>> units;
    // The room for results follows the number of units on the other side. Without a battle state
    // it is a single entry, so the draw has at most one candidate.
    const int opponents = unit.m_battleState ? (unit.m_enemy ? unit.m_battleState->m_ownUnitCount
                                                             : unit.m_battleState->m_enemyUnitCount)
                                             : 0;
    std::vector<ucpPointQueryInfo> found(static_cast<size_t>(std::max(opponents, 1)));
    const int count = ucpSpacePointQuery(BodyPosition(&unit), range, unit.m_targetingFilter, found);
    for (int i = 0; i < count; ++i) {
        const ucpPointQueryInfo& info = found[static_cast<size_t>(i)];
        Unit* other = Unit::FromShape(info.shape);
        if (other && !other->m_dead && !HasCharmed(other, &unit)) units.emplace_back(other, info);
    }
    if (units.empty()) return {};
    const int seconds = Wrap32(static_cast<int64_t>(Engine::Time::SinceStart()) * 3721);
    // The shared generator gets a new seed drawn from itself, which affects whatever draws from it
    // later. After 10.7 seconds with a running seed of 0 the upper bound is 0 + 1 + 10 * 3721 =
    // 37211. The 2 keeps the bound above 1 when the product has wrapped to a negative number.
    SharedRandom().Seed(SharedRandom().Range(1, std::max(runningSeed + 1 + seconds, 2)));
    const auto& [drawn, info] = units[RandomIndex(units.size())];
    return {drawn, info};
}

class TargetRandomEnemy final : public TargetSingleClosest {
  public:
    TYPE_NAME(TargetRandomEnemy)
    explicit TargetRandomEnemy(Unit* unit) : TargetSingleClosest(unit) {
        // The extra range is looked up under the unit's name with a suffix. A missing entry or an
        // unreadable number gives 0, which turns the second search off.
        const Data::EffectDataObject* data =
            UnitDatabase::GetEffectData(unit->m_data->name + "RandomRangeAddition");
        if (const std::string* range = data ? data->values.Find("extraRange") : nullptr)
            m_secondTargetFindingRangeAddition = ParseFloat(*range).value_or(0);
    }
    void UpdateTarget() override {
        int noSeed = 0;
        const float range = m_unit->GetTargetingRange();
        Result found = DrawUnit(*m_unit, range, noSeed);
        // The wider circle is tried only when the first is empty and no living unit forces this
        // one.
        if (!found.unit && !IsAlive(m_unit->m_forcedTarget) && m_secondTargetFindingRangeAddition > 0)
            found = DrawUnit(*m_unit, range + m_secondTargetFindingRangeAddition, noSeed);
        // Cleared first because Choose keeps the old target when it is given nothing; here an
        // empty draw must end without one.
        m_unit->m_target = nullptr;
        Choose(found);
        DropIgnoring();
        WindBack();
    }

  private:
    float m_secondTargetFindingRangeAddition = 0;
};

class TargetRandomSticky final : public StickyModule {
  public:
    TYPE_NAME(TargetRandomSticky)
    using StickyModule::StickyModule;
    void UpdateTarget() override {
        // Shared by the modules of this class, so each draw raises the upper bound for the next
        // seed.
        ++RandomIncrementer;
        Choose(DrawUnit(*m_unit, m_unit->GetTargetingRange(), RandomIncrementer));
        DropIgnoring();
        WindBack();
    }
};

/// Chooses the one with the most health.
class TargetLargestMaxHPCircleQuery final : public TargetClosestFromCircleQuery {
  public:
    TYPE_NAME(TargetLargestMaxHPCircleQuery)
    TargetLargestMaxHPCircleQuery(Unit* unit, bool ignoreHealthForFirstTarget)
        : TargetClosestFromCircleQuery(unit, true),
          m_ignoreHealthForFirstTarget(ignoreHealthForFirstTarget) {}

    void UpdateTarget() override {
        const Vector2 position = BodyPosition(m_unit);
        // The flag is used up by the first search, whether it finds somebody or not; from then on
        // health decides. As the base is made sticky, later searches happen only when the target
        // is gone or dead.
        if (std::exchange(m_ignoreHealthForFirstTarget, false)) {
            Choose(Closest(position, m_unit->GetTargetingRange(), m_unit->m_targetingFilter,
                           [this](Unit* other) {
                               return !IsFriendToSpare(*m_unit, *other) && !HasCharmed(other, m_unit);
                           }));
        } else {
            Choose(QueryForLargestMaxHPUnit(position));
        }
        WindBack();
    }

  private:
    Result QueryForLargestMaxHPUnit(Vector2 position) const {
        Result best;
        float health = 0, distance = 0;
        VisitUnits(position, m_unit->GetTargetingRange(), m_unit->m_targetingFilter, 150,
                   [&](Unit* unit, const ucpPointQueryInfo& info) {
                       if (IsFriendToSpare(*m_unit, *unit)) return;
                       const float way = SquaredDistance(unit->m_TC->transform->Position(), position);
                       const float own = unit->m_uli.maxHealth;
                       // More health wins, and equal health goes to the nearer unit: 300 at a
                       // squared distance of 4 replaces 300 at 9. Refusing units without health
                       // also means that the starting values of 0 can never tie with a real unit.
                       if (own < health || own <= 0 || (own == health && way >= distance)) return;
                       best = {unit, info};
                       health = own;
                       distance = way;
                   });
        return best;
    }
    bool m_ignoreHealthForFirstTarget;
};

/// All units with such a module that have looked for prey.
struct Toads {
    std::vector<Ref<Unit>> units;
};

}  // namespace

ToadTargetSingleClosest::ToadTargetSingleClosest(Unit* unit) : TargetingModule(unit) {}

void ToadTargetSingleClosest::Destroy() {
    // The list is searched by m_unit, so this comes before the base class lets go.
    std::erase(BattleMemory::Of<Toads>().units, m_unit);
    TargetingModule::Destroy();
}

void ToadTargetSingleClosest::UpdateTarget() {
    // Not before: the player's army is made in the lobby, and a battle begins without a memory.
    std::vector<Ref<Unit>>& toads = BattleMemory::Of<Toads>().units;
    if (std::ranges::find(toads, m_unit) == toads.end()) toads.push_back(m_unit);
    m_lockTarget = false;
    const auto closest = [this](const std::function<bool(Unit*)>& accepts) {
        return TargetClosestFromCircleQuery::QueryForClosestUnit(m_unit->GetTargetingRange(),
                                                                 m_unit->m_targetingFilter,
                                                                 BodyPosition(m_unit), m_unit, accepts)
            .unit;
    };
    Unit* prey = closest([this](const Unit* candidate) { return ValidateTargetValidity(candidate); });
    // When every candidate is already taken by another toad, the closest is shared rather than
    // leaving this one idle. If there is none at all, the old target stays. Choose is not used, so
    // a forced target has no influence here.
    if (!prey) prey = closest([](const Unit*) { return true; });
    if (prey) m_unit->m_target = prey;
    // Unlike WindBack this drops the remainder, so the full number of ticks passes before the next
    // regular search.
    m_ticks = 0;
}

bool ToadTargetSingleClosest::ValidateTargetValidity(const Unit* candidate) const {
    // These may be hunted by several toads at once. For others nothing is stored as a reservation:
    // it is read from the targets of the living toads, and so ends when a toad dies or turns to
    // something else.
    if (!candidate->m_cmb->m_isDynamic || candidate->m_immunities.m_forceImmunityRate >= 1) return true;
    return std::ranges::none_of(BattleMemory::Of<Toads>().units, [&](const Ref<Unit>& toad) {
        return toad != m_unit && IsAlive(toad) && toad->m_target == candidate;
    });
}

void ToadTargetSingleClosest::Update() {
    CountTicks();
    Unit& unit = *m_unit;
    if (unit.m_target && (unit.m_target->m_removed || !IsInMask(unit.m_target))) {
        unit.m_target = nullptr;
        ResetTimer();
    }
    const bool isDead = unit.m_target && unit.m_target->m_dead;
    const bool isDue = m_ticks >= REFRESH_TICKS && unit.CanTarget() && (!unit.m_target || !m_lockTarget);
    if (isDead || isDue) UpdateTarget();
    Aim(&Unit::GetTargetPos);
}

TargetClosestFromUnitList::TargetClosestFromUnitList(Unit* unit, std::vector<Ref<Unit>> targetUnits)
    : TargetingModule(unit), m_targetUnits(std::move(targetUnits)) {}

void TargetClosestFromUnitList::Unlink() {
    TargetingModule::Unlink();
    m_targetUnits.clear();
    m_closestUnit = nullptr;
}

void TargetClosestFromUnitList::UpdateTarget() {
    // A copy, because giving back the original modules may unlink this one and clear m_unit while
    // the method is still running.
    const Ref<Unit> unit = m_unit;
    bool allNullsOrDead;
    m_closestUnit = MovementTowardsPosition::GetClosestUnit(unit, m_targetUnits, allNullsOrDead);
    // With nobody left in the list this module has no more work. It hands the unit back and
    // returns at once, touching neither its own state nor the target afterwards.
    if (allNullsOrDead) {
        unit->BringBackOriginalMovementModule();
        unit->BringBackOriginalTargetingModule();
        return;
    }
    const Vector3 own = unit->m_TC->transform->Position();
    // Somebody in the list still lives but none can be chosen now, so the unit aims straight
    // across the field at its own height: with a width of 20 and y at 3, an enemy unit aims at
    // (-20, 3).
    if (!m_closestUnit) {
        const float width = LevelManager::FieldSize().x;
        unit->m_target = nullptr;
        unit->m_targetPos = {unit->m_enemy ? -width : width, own.y};
        return;
    }
    if (unit->m_movement) unit->m_movement->m_closestUnit = m_closestUnit;
    unit->m_target = m_closestUnit;
    const Vector3 place = m_closestUnit->m_TC->transform->Position();
    if (unit->GetTargetingRange() >= glm::distance(own, place)) unit->m_targetPos = place;
}

void TargetClosestFromUnitList::Update() {
    CountTicks();
    const Ref<Unit> unit = m_unit;
    if (unit->m_target && !IsInMask(unit->m_target)) {
        unit->m_target = nullptr;
        ResetTimer();
    }
    if (m_ticks >= REFRESH_TICKS && (unit->CanTarget() || (unit->m_target && unit->m_target->m_dead)))
        UpdateTarget();
    // UpdateTarget may have unlinked the module, so m_unit is asked again. Without a fallback, a
    // point set for a unit that has no target is left alone.
    if (m_unit) Aim(nullptr);
}

// An unknown type gives nullptr, which the caller has to expect. Several names lead to the same
// class, and the flags given to the circle searches decide whether a target is kept and whether
// the first one is chosen by distance.
TargetingModule* TargetingModule::Create(Unit* unit) {
    const std::string& type = unit->m_data->targetingType;
    if (type == "targetClosest" || type == "targetClosestCorpse") return New<TargetSingleClosest>(unit);
    if (type == "targetClosestToadReservation") return New<ToadTargetSingleClosest>(unit);
    if (type == "targetClosestEnemyWithTag") return New<TargetClosestEnemyWithTag>(unit);
    if (type == "targetClosestSticky" || type == "targetClosestFriendlySticky")
        return New<TargetClosestSticky>(unit);
    if (type == "targetClosestPool") return New<TargetClosestPool>(unit);
    if (type == "targetClosestBroadQuery" || type == "targetAnyClosest")
        return New<TargetClosestFromCircleQuery>(unit, false);
    if (type == "targetClosestFriendlyStickyBroadQuery") return New<TargetClosestFromCircleQuery>(unit, true);
    if (type == "targetEnemyWithBiggestHP") return New<TargetLargestMaxHPCircleQuery>(unit, false);
    if (type == "targetFriendlyWithBiggestHP") return New<TargetLargestMaxHPCircleQuery>(unit, true);
    if (type == "targetRandom") {
        // This type also changes the unit itself: its base mask is replaced, not extended, by
        // ground categories of the other side, and for units that are not enemies by the enemy's
        // stealth air category as well.
        unit->m_baseTargetingFilter.mask =
            unit->m_enemy ? CollisionMasks::PlayerGroundMask | CollisionMasks::PlayerBufferGroundMask
                          : CollisionMasks::EnemyGroundMask | CollisionMasks::EnemyBufferGroundMask |
                                CollisionMasks::EnemyStealthAirMask;
        return New<TargetRandomEnemy>(unit);
    }
    if (type == "targetRandomSticky") return New<TargetRandomSticky>(unit);
    if (type == "targetClosestFriendly") return New<TargetClosestFriendly>(unit);
    if (type == "targetFriendlyAndSpecialEnemy") return New<TargetFriendlyAndSpecialEnemy>(unit);
    return nullptr;
}

}  // namespace Brindlemark
