/*
 * Sorts category words into kinds and turns medals and rarities into names and numbers, by
 * comparing them with the constants of ItemKinds. The questions about chests go through HoldsOnly,
 * which puts one test of a word to the entries of the chest. No state is kept, so calls may come
 * in any order.
 */
#include "data/ItemKinds.h"

#include "data/Gacha.h"

namespace Brindlemark {

template <class... Words>
static bool IsOneOf(std::string_view word, Words... others) {
    return ((word == others) || ...);
}

// The null check comes first, so that no entries are read from a missing chest. As all_of is true
// for an empty list, an empty chest passes as a rune pack and as an elixir pack alike.
static bool HoldsOnly(const ItemKinds::Gacha* gacha, bool (*isFitting)(std::string_view category)) {
    return gacha &&
           std::ranges::all_of(gacha->gachaEntries, [&](const Ref<Data::GachaEntryDataObject>& entry) {
               return isFitting(entry->category);
           });
}

bool ItemKinds::IsResource(std::string_view category) {
    // Narrower than the RESOURCE_ constants: "red" and "raidRations" give false.
    return IsOneOf(category, RESOURCE_GOLD, RESOURCE_GEM, RESOURCE_BONUSRP, RESOURCE_ETERNITE,
                   RESOURCE_AUTOROLLS, RESOURCE_MANA);
}

bool ItemKinds::IsCosmetic(std::string_view category) {
    return IsOneOf(category, SKIN, BRINDLEMARK, PORTRAIT, BANNER_BG, PORTRAIT_OR_SKIN, TITLE);
}

bool ItemKinds::IsPowerstonePack(const Gacha* gacha) {
    return HoldsOnly(gacha, [](std::string_view category) { return category == TOME; });
}

bool ItemKinds::IsRunePack(const Gacha* gacha) {
    return HoldsOnly(gacha, [](std::string_view category) { return category == RUNE; });
}

bool ItemKinds::IsElixirPack(const Gacha* gacha) {
    return HoldsOnly(gacha, [](std::string_view category) { return category == ELIXIR; });
}

bool ItemKinds::IsArtifactFragmentPack(const Gacha* gacha) {
    return HoldsOnly(gacha, [](std::string_view category) {
        // Colours may be mixed: red with blue passes, but a single "artifactFragment" entry fails
        // the chest.
        return IsOneOf(category, RESOURCE_ARTIFACT_FRAGMENT_RED, RESOURCE_ARTIFACT_FRAGMENT_GREEN,
                       RESOURCE_ARTIFACT_FRAGMENT_BLUE, RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC);
    });
}

bool ItemKinds::IsCosmeticWagon(const Gacha* gacha) {
    // Uses the public test itself, so a category added to IsCosmetic counts here too.
    return HoldsOnly(gacha, IsCosmetic);
}

std::string_view ItemKinds::GetRarityNameForRarityMedal(std::string_view medal) {
    if (medal == BRONZE) return COMMON;
    if (medal == SILVER) return RARE;
    if (medal == GOLD) return MYTHIC;
    return "rarity";
}

int ItemKinds::GetRarityValue(std::string_view rarity) {
    // Both vocabularies meet here: "gold" and "Mythic" give 3, while "mythic" matches nothing and
    // gives 0.
    if (IsOneOf(rarity, GOLD, MYTHIC)) return 3;
    if (IsOneOf(rarity, SILVER, RARE)) return 2;
    if (IsOneOf(rarity, BRONZE, COMMON)) return 1;
    return 0;
}

}  // namespace Brindlemark
