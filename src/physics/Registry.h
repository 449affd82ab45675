#pragma once

#include <array>
#include <map>
#include <memory>

#include "framework/Pool.h"
#include "physics/ChipmunkProS.h"

// What the parts of the physics system share.

namespace Physics {

struct Registry {
    DynamicArray<ChipmunkBodyC> bodies{100};
    DynamicArray<ChipmunkConstraintC> constraints{100};

    std::vector<CollisionRegistration> globalHandlers;
    /// How many handlers there are for two types, the lower one first, in each phase.
    std::map<std::pair<int, int>, std::array<int, 3>> handlerCounts;

    bool isHandlingCollisions = false;
    std::vector<Handle<ChipmunkBodyC>> removeQueue;
};
inline std::unique_ptr<Registry> g_registry;

inline Registry& All() {
    if (!g_registry) ThrowNone("physics system");
    return *g_registry;
}

}  // namespace Physics
