#pragma once

#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "framework/Main.h"

namespace Brindlemark {

/// The battle's next seed. An extra number of its own keeps a kind of roll apart from others.
inline int32_t NextSeed(int64_t extra = 0) {
    return Wrap32(BrindlemarkUnitSystem::GetIncrementingRandomSeed() + extra);
}

/// The shared generator, freshly seeded with it.
inline Random& SeedNext(int64_t extra = 0) {
    SharedRandom().Seed(NextSeed(extra));
    return SharedRandom();
}

/// Seeds the shared generator and draws once: from 0 to 1.
inline float Roll(int64_t seed) {
    SharedRandom().Seed(Wrap32(seed));
    return SharedRandom().Value();
}

/// The same with the battle's next seed.
inline float RollNext(int64_t extra = 0) {
    return SeedNext(extra).Value();
}

/// The same for what many units roll for in one tick.
inline float RollInTick() {
    return Roll(int64_t{13} * NextSeed() + Main::m_gameTicks);
}

/// Draws one of so many.
inline size_t RandomIndex(size_t count) {
    return static_cast<size_t>(SharedRandom().Range(0, static_cast<int>(count)));
}

}  // namespace Brindlemark
