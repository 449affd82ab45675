#include "meta/home/Ways.h"

#include <algorithm>

namespace Brindlemark {

std::span<const Way> Way::All() {
    using enum LobbyPlace::Kind;
    constexpr int kOffers = 0, kResources = 3;
    static const Way kWays[] = {
        {"ACTION_HOME", {.kind = Home}},
        // The player chooses on the map.
        {"ACTION_GAMEMODE", {.kind = Battles, .mode = GameMode::NONE}},
        {"ACTION_BATTLE_TO_LOBBY", {.kind = Battles, .mode = GameMode::NONE}},

        {"ACTION_BATTLE", {.kind = Battles, .mode = GameMode::PVP}},
        {"ACTION_SAGA_BATTLE", {.kind = Battles, .mode = GameMode::SAGA}},
        {"ACTION_RAID_BATTLE", {.kind = Battles, .mode = GameMode::PVE}},
        {"ACTION_GLOBAL_RAID_BATTLE", {.kind = Battles, .mode = GameMode::GRB}},
        {"ACTION_SKIRMISH_BATTLE", {.kind = Battles, .mode = GameMode::SKIRMISH}},
        {"ACTION_HUNT_BATTLE", {.kind = Battles, .mode = GameMode::HUNT}},

        {"ENTER_SHOP_STATE", {.kind = Shop, .shopTab = kOffers}},
        {"ACTION_ENTER_SHOP_CURRENCY", {.kind = Shop, .shopTab = kResources}},
    };
    return kWays;
}

const Way* Way::Find(std::string_view action) {
    const std::span<const Way> all = All();
    const auto way = std::ranges::find(all, action, &Way::action);
    return way == all.end() ? nullptr : &*way;
}

}  // namespace Brindlemark
