#pragma once

#include <algorithm>
#include <ranges>
#include <string_view>

#include "battle/abilities/Ability.h"

namespace Brindlemark {

/// The first ability of that name in a unit's list, or none.
template <class Abilities>
Ability* FirstNamed(const Abilities& abilities, std::string_view name) {
    const auto ability = std::ranges::find(abilities, name, &Ability::m_name);
    return ability == std::ranges::end(abilities) ? nullptr : ability->Get();
}

template <class Abilities>
Ability* LastNamed(const Abilities& abilities, std::string_view name) {
    return FirstNamed(std::views::reverse(abilities), name);
}

}  // namespace Brindlemark
