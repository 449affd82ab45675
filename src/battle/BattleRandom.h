#pragma once

#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/units/BrindlemarkUnitSystem.h"

namespace Brindlemark {

/// For what only has to look random. Battles must not draw from the shared generator for it, or they would
/// not come out the same when they are fought again.
inline Random& VisualRandom() {
    static Random generator(ClockSeed());
    return generator;
}

/// Seeds the shared generator and draws once: from 0 to 1.
inline float Roll(int32_t seed) {
    SharedRandom().Seed(seed);
    return SharedRandom().Value();
}

/// The same with the battle's next seed.
inline float RollNext(int64_t extra = 0) {
    return Roll(Wrap32(BrindlemarkUnitSystem::GetIncrementingRandomSeed() + extra));
}

}  // namespace Brindlemark
