#pragma once

#include <string_view>
#include <vector>

namespace Brindlemark::Data {

// What follows from the rarity of a unit group ("bronze", "silver" or "gold"), for the game and its server
// alike.

/// How many units of one group a player may own.
int MostUnits(std::string_view rarity);

/// By how much chests have more fragments at a rank. Each rarity has a list, from rank 0; behind its end
/// nothing is multiplied.
int FragmentMultiplier(std::string_view rarity, int rank, const std::vector<int>& common,
                       const std::vector<int>& rare, const std::vector<int>& mythic);

}  // namespace Brindlemark::Data
