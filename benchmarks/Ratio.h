#pragma once

#include <functional>

/// The work that a benchmark measures, and the work that it is compared with. One call of either should take
/// 20 microseconds or more, since the clock is read around it.
struct Contest {
    std::function<void()> measured;
    std::function<void()> baseline;
};

/// Registers a benchmark that calls both in turn and prints how many times as long the measured work takes.
/// `prepare` runs before the first call, and again whenever more calls turn out to be needed: never when
/// their number is given.
bool CompareTimes(const char* name, std::function<Contest()> prepare, int calls = 0);
