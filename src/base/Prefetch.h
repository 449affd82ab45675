#pragma once

#include <cstddef>
#include <cstdint>

/// Has the processor fetch memory that will be read soon, while it still works on something else. Passes over
/// thousands of objects, each with parts in many places, otherwise wait for memory most of the time.
inline void Prefetch(const void* data, size_t size) {
    constexpr uintptr_t kLine = 64;
    const uintptr_t start = reinterpret_cast<uintptr_t>(data);
    for (uintptr_t line = start / kLine * kLine; line < start + size; line += kLine)
        __builtin_prefetch(reinterpret_cast<const void*>(line));
}
