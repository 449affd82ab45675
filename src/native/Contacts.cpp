/*
 * Compares the touching shapes of watched types after each step with those known before, and lists
 * the differences as begun, persisting or separated. Watch chooses the pairs of types and phases.
 * BeforeStep quietly adds contacts that aren't news, and AfterStep searches again and reports, so
 * the two must enclose the simulation step. The lists grow until ucpClearCollisionLists empties
 * them.
 */
#include "native/Contacts.h"

#include <algorithm>

#include "native/World.h"

using namespace ChipmunkProWrapper;
using namespace Native;

namespace Native {

namespace {

bool IsStatic(const ShapeRecord& shape) {
    return Chipmunk::cpBodyGetType(g_world.bodies[shape.body].body) == Chipmunk::CP_BODY_TYPE_STATIC;
}

bool CanTouch(const ShapeIndex::Entry& a, const ShapeIndex::Entry& b) {
    const float reach = a.radius + b.radius;
    // Squares spare a root. Circles that just meet don't touch: radii 1 and 2 with centres 3 apart
    // give 9 < 9.
    return ucpvdistsq(a.center, b.center) < reach * reach;
}

/// Whether shapes touch whose circles do.
bool ShapesTouch(const ShapeIndex::Entry& a, const ShapeIndex::Entry& b) {
    const ShapeRecord &shapeA = g_world.shapes[a.shape], &shapeB = g_world.shapes[b.shape];
    if (shapeA.body == shapeB.body || (IsStatic(shapeA) && IsStatic(shapeB))) return false;
    // For two circles the caller's CanTouch has already given the exact answer, so the library's
    // costlier test is left to other shapes.
    if (a.isCircle && b.isCircle) return true;
    return Chipmunk::cpShapesCollide(shapeA.shape, shapeB.shape).count > 0;
}

}  // namespace

void Contacts::Watch(int typeA, int typeB, bool begin, bool persist, bool separate) {
    // The bits must follow the numbers of ucpCollisionPhase, by which Report shifts. Begin and
    // separate without persist give 1 | 0 | 4 = 5.
    const uint8_t phases = begin | persist << 1 | separate << 2, before = Phases(typeA, typeB);
    Phases(typeA, typeB) = Phases(typeB, typeA) = phases;
    // Sorted, so that types 5 and 2 name the same entry as 2 and 5 and can be erased in either
    // order.
    const std::array<int, 2> pair{std::min(typeA, typeB), std::max(typeA, typeB)};
    if (phases && !before) {
        m_watched.push_back(pair);
        // Shapes that already touch weren't followed until now; without this they would be
        // reported as beginning.
        m_isStale = true;
    } else if (!phases && before) {
        std::erase(m_watched, pair);
    }
}

Contacts::Touch Contacts::TouchOf(uint32_t shapeA, uint32_t shapeB) {
    const auto side = [](uint32_t shape) {
        return std::tuple(g_world.bodies[g_world.shapes[shape].body].componentIndex,
                          g_world.shapes.IdOf(shape).serial);
    };
    // One order for a pair, whichever shape found the other, lets touches from different steps
    // compare as equal. The lower component index goes first, and the serial decides between equal
    // ones.
    if (side(shapeB) < side(shapeA)) std::swap(shapeA, shapeB);
    const auto [indexA, serialA] = side(shapeA);
    const auto [indexB, serialB] = side(shapeB);
    return {{indexA, indexB}, {serialA, serialB}, {shapeA, shapeB}};
}

template <class FilterOf>
std::vector<Contacts::Touch> Contacts::FindTouching(FilterOf filterOf) const {
    std::vector<Touch> touching;
    if (m_watched.empty()) return touching;

    // Of two types the rarer one looks for the other.
    const std::vector<ShapeIndex::Entry>& entries = g_world.index.Entries();
    std::array<int, kTypes> counts{};
    for (const ShapeIndex::Entry& entry : entries)
        ++counts[entry.collisionType];
    // One bit for each type that a type looks for, so kTypes can't exceed 64. With 3 shapes of one
    // type and 500 of another, only the 3 search.
    std::array<uint64_t, kTypes> sought{};
    for (auto [a, b] : m_watched) {
        if (counts[a] > counts[b]) std::swap(a, b);
        sought[a] |= uint64_t{1} << b;
    }

    for (const ShapeIndex::Entry& entry : entries) {
        const uint64_t types = sought[entry.collisionType];
        if (!types || entry.isGone) continue;
        const Vector2 corner(entry.radius), low = entry.center - corner, high = entry.center + corner;
        g_world.index.VisitNear({low.x, low.y, high.x, high.y}, [&](const ShapeIndex::Entry& other) {
            if (!(types >> other.collisionType & 1) || other.isGone || !CanTouch(entry, other)) return;
            // Within one type both shapes would find each other, and each itself; the order in
            // memory keeps one of the two finds.
            if (entry.collisionType == other.collisionType && &other <= &entry) return;
            if (!Meet(filterOf(entry), filterOf(other)) || !ShapesTouch(entry, other)) return;
            touching.push_back(TouchOf(entry.shape, other.shape));
        });
    }
    // The union in BeforeStep and the merge in AfterStep both need sorted touches.
    std::sort(touching.begin(), touching.end());
    return touching;
}

void Contacts::BeforeStep() {
    if (!m_isStale) return;
    m_isStale = false;
    // Uses lastFilter where AfterStep uses the entry's present filter. What is found joins
    // m_touching without a report, so that it later counts as persisting.
    const std::vector<Touch> before =
        FindTouching([](const ShapeIndex::Entry& entry) { return g_world.shapes[entry.shape].lastFilter; });
    std::vector<Touch> all;
    std::set_union(m_touching.begin(), m_touching.end(), before.begin(), before.end(),
                   std::back_inserter(all));
    m_touching = std::move(all);
}

void Contacts::AfterStep() {
    std::vector<Touch> now = FindTouching([](const ShapeIndex::Entry& entry) { return entry.filter; });
    size_t old = 0;
    // Walks two sorted lists together. If A and C touched before and B and C do now, A is
    // separated, B begins and C persists.
    for (const Touch& touch : now) {
        for (; old < m_touching.size() && m_touching[old] < touch; ++old)
            Report(m_touching[old], ucpCollisionPhase::Separate);
        const bool isOld = old < m_touching.size() && m_touching[old] == touch;
        Report(touch, isOld ? ucpCollisionPhase::Persist : ucpCollisionPhase::Begin);
        old += isOld;
    }
    for (; old < m_touching.size(); ++old)
        Report(m_touching[old], ucpCollisionPhase::Separate);
    m_touching = std::move(now);
}

// Must run while the shape's record still exists, since Report reads its type and id. A touch left
// behind would make AfterStep look up a shape that is gone.
void Contacts::Remove(uint32_t shape) {
    std::erase_if(m_touching, [&](const Touch& touch) {
        if (touch.shapes[0] != shape && touch.shapes[1] != shape) return false;
        Report(touch, ucpCollisionPhase::Separate);
        return true;
    });
}

void Contacts::Report(const Touch& touch, ucpCollisionPhase phase) {
    const auto [a, b] = touch.shapes;
    const int typeA = g_world.shapes[a].collisionType, typeB = g_world.shapes[b].collisionType;
    // Drops phases that nobody watches, including the separation of pairs whose watch has ended.
    if (!(Phases(typeA, typeB) >> static_cast<int>(phase) & 1)) return;
    List(phase).push_back({touch.componentIndexes[0], touch.componentIndexes[1], g_world.shapes.IdOf(a),
                           g_world.shapes.IdOf(b), typeA, typeB});
}

}  // namespace Native

namespace ChipmunkProWrapper {

void ucpSpaceAddCollisionHandler(int typeA, int typeB, bool begin, bool persist, bool separate) {
    if (IsCollisionType(typeA) && IsCollisionType(typeB))
        g_world.contacts.Watch(typeA, typeB, begin, persist, separate);
}

void ucpSpaceRemoveCollisionHandler(int typeA, int typeB) {
    // Clearing all three phases makes Watch forget the pair.
    ucpSpaceAddCollisionHandler(typeA, typeB, false, false, false);
}

void ucpClearCollisionLists() {
    for (auto phase : {ucpCollisionPhase::Begin, ucpCollisionPhase::Persist, ucpCollisionPhase::Separate})
        g_world.contacts.List(phase).clear();
}

std::vector<ucpCollisionPair> ucpGetBeginCollisions() {
    return g_world.contacts.List(ucpCollisionPhase::Begin);
}

std::vector<ucpCollisionPair> ucpGetPersistCollisions() {
    return g_world.contacts.List(ucpCollisionPhase::Persist);
}

std::vector<ucpCollisionPair> ucpGetSeparateCollisions() {
    return g_world.contacts.List(ucpCollisionPhase::Separate);
}

}  // namespace ChipmunkProWrapper
