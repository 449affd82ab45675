/*
 * Keeps who wants to hear of which collisions, and passes on the pairs that the binding has
 * listed. Registrations lie in each body and in one global list, and both go through Add() and
 * Remove(), which keep handlerCounts in step and so tell the binding what to list.
 * HandleCollisionEvents() tells all begun, persisting and separated pairs, clears the lists and
 * then works off the queue of bodies to remove.
 */
#include <algorithm>

#include "base/Guard.h"
#include "physics/Registry.h"

using namespace ChipmunkProWrapper;
using namespace Physics;

namespace {

using Registrations = std::vector<CollisionRegistration>;

/// Keeps the counts, and has the binding list what somebody wants to hear of.
void Count(const CollisionRegistration& registration, int change) {
    // The order of types doesn't matter to the counts: (5, 2) and (2, 5) both count under {2, 5}.
    // If two want the same phase, removing one takes its count from 2 to 1 and the binding goes on
    // listing; at 0 it stops.
    const auto [low, high] = std::minmax({registration.typeA, registration.typeB});
    std::array<int, 3>& counts = All().handlerCounts[{low, high}];
    counts[static_cast<size_t>(registration.phase)] += change;
    ucpSpaceAddCollisionHandler(low, high, counts[0] > 0, counts[1] > 0, counts[2] > 0);
}

void Add(Registrations& registrations, CollisionRegistration added) {
    // Counted before the move, which may leave the registration empty.
    Count(added, 1);
    registrations.push_back(std::move(added));
}

template <class Match>
void Remove(Registrations& registrations, Match match) {
    // Counting within the predicate works because erase_if asks exactly once for each element,
    // before it is moved.
    std::erase_if(registrations, [&](const CollisionRegistration& registration) {
        if (!match(registration)) return false;
        Count(registration, -1);
        return true;
    });
}

/// Which of a body's registrations is meant: its own type doesn't count.
auto OfBody(int typeB, ucpCollisionPhase phase) {
    return [=](const CollisionRegistration& r) { return r.typeB == typeB && r.phase == phase; };
}

auto OfAll(int typeA, int typeB, ucpCollisionPhase phase) {
    return [=](const CollisionRegistration& r) {
        return r.typeA == typeA && r.typeB == typeB && r.phase == phase;
    };
}

template <class Match>
void Tell(const Registrations& registrations, Match match, const ucpCollisionPair& pair,
          ucpCollisionPhase phase) {
    // Only the first match is told.
    const auto found = std::find_if(registrations.begin(), registrations.end(), match);
    if (found != registrations.end()) Guarded("collision handler", [&] { found->handler(pair, phase); });
}

ucpCollisionPair ReverseCollisionPair(ucpCollisionPair pair) {
    std::swap(pair.ucpComponentIndexA, pair.ucpComponentIndexB);
    std::swap(pair.shapeA, pair.shapeB);
    return pair;
}

void TellAll(const std::vector<ucpCollisionPair>& pairs, ucpCollisionPhase phase) {
    for (const ucpCollisionPair& pair : pairs) {
        const ChipmunkBodyC* a = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexA);
        const ChipmunkBodyC* b = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexB);
        // If either body can't be found, nobody hears of the pair, not even the global handlers.
        if (!a || !b) continue;
        const Registrations& global = All().globalHandlers;
        const int typeA = pair.typeA, typeB = pair.typeB;
        Tell(global, OfAll(typeA, typeB, phase), pair, phase);
        // Global handlers may be registered in either order and get the pair as it is. With equal
        // types, a second search would find the same handler and call it twice.
        if (typeA != typeB) Tell(global, OfAll(typeB, typeA, phase), pair, phase);
        Tell(a->m_collisionHandlers, OfBody(typeB, phase), pair, phase);
        // The sides are swapped so that the index and shape of b, whose handler this is, stand
        // first.
        Tell(b->m_collisionHandlers, OfBody(typeA, phase), ReverseCollisionPair(pair), phase);
    }
}

}  // namespace

void ChipmunkProS::AddCollisionHandler(ChipmunkBodyC* c, const CollisionDelegate& handler, int typeA,
                                       int typeB, CollisionPhases phases) {
    for (ucpCollisionPhase phase : phases) {
        // A body has one handler for each other type and phase, so the new one takes the place of
        // the old, even if that was added with another typeA.
        Remove(c->m_collisionHandlers, OfBody(typeB, phase));
        Add(c->m_collisionHandlers, {typeA, typeB, phase, handler});
    }
}

void ChipmunkProS::RemoveCollisionHandler(ChipmunkBodyC* c, const CollisionDelegate& handler) {
    // Goes by the handler alone, so it goes for all its types and phases.
    Remove(c->m_collisionHandlers, [&](const CollisionRegistration& r) { return r.handler == handler; });
}

void ChipmunkProS::RemoveAllCollisionHandlers(ChipmunkBodyC* c) {
    Remove(c->m_collisionHandlers, [](const CollisionRegistration&) { return true; });
}

void ChipmunkProS::AddGlobalCollisionHandler(const CollisionDelegate& handler, int typeA, int typeB,
                                             CollisionPhases phases) {
    // Replaces only the same order of types: adding (5, 2) leaves a handler for (2, 5) in place.
    RemoveGlobalCollisionHandler(typeA, typeB, phases);
    for (ucpCollisionPhase phase : phases)
        Add(All().globalHandlers, {typeA, typeB, phase, handler});
}

void ChipmunkProS::RemoveGlobalCollisionHandler(int typeA, int typeB, CollisionPhases phases) {
    for (ucpCollisionPhase phase : phases)
        Remove(All().globalHandlers, OfAll(typeA, typeB, phase));
}

int ChipmunkProS::GetTotalCollisionDelegateCount() {
    int total = 0;
    // Each phase counts by itself, so one handler added for three phases makes 3.
    for (const auto& [types, counts] : All().handlerCounts)
        total += counts[0] + counts[1] + counts[2];
    return total;
}

void ChipmunkProS::HandleCollisionEvents() {
    {
        // The flag is up only while handlers are told, and down again before the queue is worked
        // off.
        ScopedValue<bool> handling(All().isHandlingCollisions, true);
        TellAll(ucpGetBeginCollisions(), ucpCollisionPhase::Begin);
        TellAll(ucpGetPersistCollisions(), ucpCollisionPhase::Persist);
        TellAll(ucpGetSeparateCollisions(), ucpCollisionPhase::Separate);
    }
    ucpClearCollisionLists();
    // Each removal calls handlers again, which may remove others of the queue and make new bodies in their
    // place.
    for (const Handle<ChipmunkBodyC>& body : std::exchange(All().removeQueue, {}))
        RemoveBody(body);
}
