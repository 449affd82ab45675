/*
 * Copies 20,000 references from one list to another and compares that with storing as many
 * pointers and raising a plain counter for each.
 */
#include "base/Object.h"

#include <benchmark/benchmark.h>

#include "benchmarks/Ratio.h"

namespace {

constexpr int kObjects = 20000;

struct Counted {
    int uses = 0;
};

/// What it costs to hold an object: references copied from list to list, against pointers and a plain count.
const bool g_hold = CompareTimes("object_hold", [] {
    // Both lists have their full size before the timing, so no call allocates. After the first
    // call each copy replaces a reference to the same object.
    std::vector<Ref<Object>> objects(kObjects), held(kObjects);
    for (Ref<Object>& object : objects)
        object = New<Object>();
    auto counted = std::make_shared<std::vector<Counted>>(kObjects);
    std::vector<Counted*> kept(kObjects);

    return Contest{
        .measured =
            [objects, held]() mutable {
                for (int i = 0; i < kObjects; ++i)
                    held[i] = objects[i];
                benchmark::DoNotOptimize(held.data());
            },
        .baseline =
            [counted, kept]() mutable {
                for (int i = 0; i < kObjects; ++i) {
                    // The counters are shared, so these pointers stay good when the closure is
                    // copied.
                    kept[i] = &(*counted)[i];
                    ++kept[i]->uses;
                }
                benchmark::DoNotOptimize(kept.data());
            },
    };
});

}  // namespace
