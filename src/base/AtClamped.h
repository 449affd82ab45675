#pragma once

#include <algorithm>
#include <vector>

/// The nearest entry for a place beyond the list, which must have one. Of prices and the like, the last one
/// holds from then on.
template <class T>
const T& AtClamped(const std::vector<T>& list, int place) {
    const int last = static_cast<int>(list.size()) - 1;
    return list.at(static_cast<size_t>(std::clamp(place, 0, std::max(last, 0))));
}
