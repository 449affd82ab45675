/*
 * Answers two questions about rarity without keeping state: a number is chosen directly, or a list
 * of the caller's is chosen and indexed by rank.
 */
#include "data/UnitRules.h"

#include "data/ItemKinds.h"

namespace Brindlemark::Data {

// An unknown rarity gets 8, as bronze does, whereas FragmentMultiplier answers 0 for it.
int MostUnits(std::string_view rarity) {
    return rarity == ItemKinds::GOLD ? 2 : rarity == ItemKinds::SILVER ? 4 : 8;
}

int FragmentMultiplier(std::string_view rarity, int rank, const std::vector<int>& common,
                       const std::vector<int>& rare, const std::vector<int>& mythic) {
    const std::vector<int>* multipliers = rarity == ItemKinds::GOLD     ? &mythic
                                          : rarity == ItemKinds::SILVER ? &rare
                                          : rarity == ItemKinds::BRONZE ? &common
                                                                        : nullptr;
    if (!multipliers) return 0;
    // A negative rank becomes a huge unsigned number, so it fails the size check below and gives
    // 1.
    const size_t position = static_cast<size_t>(rank);
    return position < multipliers->size() ? (*multipliers)[position] : 1;
}

}  // namespace Brindlemark::Data
