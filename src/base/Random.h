#pragma once

#include <cstdint>

#include "base/Maths.h"

/// A seeded generator, the same on every machine. Neighbouring seeds give unrelated first draws, since
/// battles seed it with 0, 1, 2 ... before each roll. Seeding costs no more than a draw.
class Random {
  public:
    explicit Random(int32_t seed = 0) { Seed(seed); }

    void Seed(int32_t seed) { m_state = static_cast<uint32_t>(seed); }

    /// From 0 to 1; both ends occur.
    float Value() { return static_cast<float>(Next() >> 40) * (1.0f / 0xFFFFFF); }

    /// From a to b; both ends occur.
    float Range(float a, float b) { return a + (b - a) * Value(); }

    /// From a up to but not including b; a when b is not above it.
    int32_t Range(int32_t a, int32_t b) {
        if (b <= a) return a;
        const uint64_t span = static_cast<uint64_t>(int64_t{b} - a);
        return static_cast<int32_t>(a + static_cast<int64_t>((Next() >> 32) * span >> 32));
    }

    /// From 0 up to but not including 1, in double precision.
    double NextDouble() { return static_cast<double>(Next() >> 11) * 0x1.0p-53; }

    /// A point of the unit disc, evenly spread.
    Vector2 InsideUnitCircle();

    uint64_t Next() {
        uint64_t z = m_state += 0x9E3779B97F4A7C15u;
        z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9u;
        z = (z ^ z >> 27) * 0x94D049BB133111EBu;
        return z ^ z >> 31;
    }

    /// To save a generator's place and to come back to it.
    uint64_t State() const { return m_state; }
    void SetState(uint64_t state) { m_state = state; }

  private:
    uint64_t m_state;
};

/// A seed that differs each time, for what only has to look random.
int32_t ClockSeed();

/// The generator that battles reseed and that the game's rolls share. What only looks random has its own.
Random& SharedRandom();
