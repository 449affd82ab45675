#pragma once

#include <algorithm>
#include <iterator>

#include "data/ItemKinds.h"
#include "data/Player.h"

namespace Brindlemark {

/// What players own, win and buy. The server keeps items by this table, and the check of the content refuses
/// all other words. `ItemPictureTest` names the picture and the explanation that a new row lacks.
struct ItemKind {
    ItemKinds::Word name;
    /// What the check of the content looks an item's name up in. None where chance chooses it, or the name
    /// may be of several kinds.
    const char* listedIn = "";
    // Where players keep such items: so many of each, or those that they have. Neither for what is kept in a
    // way of its own.
    OrderedMap<std::string, int> Data::PlayerResources::* amounts = nullptr;
    std::vector<std::string> Data::PlayerResources::* owned = nullptr;
};

inline constexpr ItemKind ITEM_KINDS[] = {
    {.name = ItemKinds::RESOURCE, .listedIn = "currencies"},  // see CURRENCIES
    {.name = ItemKinds::UNIT, .listedIn = "groups", .amounts = &Data::PlayerResources::fragments},
    {.name = ItemKinds::UNIT_FRAGMENT, .listedIn = "groups", .amounts = &Data::PlayerResources::fragments},
    {.name = ItemKinds::TOME, .listedIn = "tomes", .amounts = &Data::PlayerResources::tomes},
    {.name = ItemKinds::ELIXIR, .listedIn = "elixirs", .amounts = &Data::PlayerResources::elixirs},
    {.name = ItemKinds::RUNE, .listedIn = "runes", .amounts = &Data::PlayerResources::runes},
    {.name = ItemKinds::ARTIFACT, .listedIn = "artifacts"},
    {.name = ItemKinds::GENERIC_ARTIFACT_FRAGMENT, .listedIn = "fragmentColors"},
    {.name = ItemKinds::SKIN, .listedIn = "skins", .owned = &Data::PlayerResources::skins},
    {.name = ItemKinds::BANNER_BG, .listedIn = "banners", .owned = &Data::PlayerResources::banners},
    {.name = ItemKinds::BRINDLEMARK,
     .listedIn = "battlefields",
     .owned = &Data::PlayerResources::brindlemarks},
    {.name = ItemKinds::PORTRAIT, .listedIn = "portraits", .owned = &Data::PlayerResources::portraits},
    {.name = ItemKinds::TITLE, .listedIn = "titles"},
    {.name = ItemKinds::PORTRAIT_OR_SKIN},
    {.name = ItemKinds::GACHA, .listedIn = "gachas"},
    {.name = ItemKinds::DAILY_GACHA, .listedIn = "gachas"},
    {.name = ItemKinds::RANDOM_TOME},
    {.name = ItemKinds::RANDOM_RUNE},
};

/// None for a word that isn't one.
constexpr const ItemKind* FindItemKind(std::string_view name) {
    const ItemKind* found = std::ranges::find(ITEM_KINDS, name, &ItemKind::name);
    return found == std::end(ITEM_KINDS) ? nullptr : found;
}

}  // namespace Brindlemark
