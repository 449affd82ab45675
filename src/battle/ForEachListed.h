#pragma once

#include <algorithm>
#include <vector>

namespace Brindlemark {

/// For lists that those who are called may change: all who are in the list now have their turn once, except
/// those who are taken out before it comes.
template <class T, class Call>
void ForEachListed(const std::vector<T>& list, const Call& call) {
    if (list.empty()) return;
    const std::vector<T> now = list;
    for (const T& item : now)
        if (std::ranges::find(list, item) != list.end()) call(item);
}

/// From the last to the first.
template <class T, class Call>
void ForEachListedBackwards(const std::vector<T>& list, const Call& call) {
    if (list.empty()) return;
    const std::vector<T> now(list.rbegin(), list.rend());
    for (const T& item : now)
        if (std::ranges::find(list, item) != list.end()) call(item);
}

}  // namespace Brindlemark
