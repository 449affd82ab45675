#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

/// `for (const Ref<Ability>& ability : Backwards(m_abilities))` walks a list backwards that stays as it is
/// meanwhile.
inline constexpr auto Backwards = std::views::reverse;

enum class Walk { FromFirst, FromLast };

/// Visits each element of a list that the visits may change. Those that are in it now get their turn once,
/// unless they are taken out before it; what is added waits for the next walk.
template <Walk walk = Walk::FromFirst, class T, class Visit>
void VisitEach(const std::vector<T>& list, const Visit& visit) {
    if (list.empty()) return;
    const std::vector<T> present = list;
    for (size_t i = 0; i < present.size(); ++i) {
        const T& element = present[walk == Walk::FromFirst ? i : present.size() - 1 - i];
        if (std::ranges::find(list, element) != list.end()) visit(element);
    }
}

/// The same for callbacks.
template <Walk walk = Walk::FromFirst, class Callback, class... Args>
void CallEach(const std::vector<Callback>& callbacks, const Args&... args) {
    VisitEach<walk>(callbacks, [&](const Callback& callback) { callback(args...); });
}
