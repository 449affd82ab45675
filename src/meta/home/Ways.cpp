#include "meta/home/Ways.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Shop.h"
#include "meta/player/ShopDataManager.h"

namespace Brindlemark {

namespace {

/// With no mode the player chooses one on the map.
template <GameMode MODE>
LobbyPlace Battles(const Lobby&) {
    return {.kind = LobbyPlace::Battles, .mode = MODE};
}

/// Beginners don't know the map yet.
LobbyPlace OutOfBattles(const Lobby& lobby) {
    const bool knowsMap = GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::gamemodeIntro);
    return knowsMap ? Battles<GameMode::NONE>(lobby) : LobbyPlace{};
}

template <ShopTab TAB>
LobbyPlace Shop(const Lobby&) {
    return {.kind = LobbyPlace::Shop, .shopTab = TAB};
}

/// Where the offers stand that are the player's own. Who has bought them all finds chests instead.
LobbyPlace LastOffers(const Lobby&) {
    const auto isForSale = [](const PurchasableItem& item) {
        return item.ItemCategory() != PurchasableItemCategory::seasonPass &&
               ShopDataManager::GetShopItemAvailabilityState(item).CanBeBought();
    };
    LobbyPlace place{.kind = LobbyPlace::Shop, .shopTab = ShopTab::wagons};
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    for (const ShopBlock* block : shop ? shop->offerShop : Data::ShopData::Tab()) {
        if (!std::ranges::any_of(block->items, isForSale)) continue;
        place.shopTab = ShopTab::offers;
        place.block = block->identifier;
    }
    return place;
}

constexpr Way kWays[] = {
    {Actions::ACTION_HOME, [](const Lobby&) { return LobbyPlace{}; }},
    {Actions::ACTION_GAMEMODE, &Battles<GameMode::NONE>},
    {Actions::ACTION_BATTLE_TO_LOBBY, &OutOfBattles},
    {Actions::ACTION_BATTLE, &Battles<GameMode::PVP>},
    {"ACTION_SAGA_BATTLE", &Battles<GameMode::SAGA>},
    {"ACTION_RAID_BATTLE", &Battles<GameMode::PVE>},
    {"ACTION_GLOBAL_RAID_BATTLE", &Battles<GameMode::GRB>},
    {"ACTION_SKIRMISH_BATTLE", &Battles<GameMode::SKIRMISH>},
    {"ACTION_HUNT_BATTLE", &Battles<GameMode::HUNT>},
    {Actions::ENTER_SHOP_STATE, &Shop<ShopTab::offers>},
    {"ACTION_ENTER_SHOP_CURRENCY", &Shop<ShopTab::resources>},

    // Links
    {"ACTION_MENU_TO_SHOP_OFFER", &LastOffers},
    {"ACTION_MENU_TO_PVP", &Battles<GameMode::PVP>},
    {"ACTION_MENU_TO_SAGA", &Battles<GameMode::SAGA>},
    {"ACTION_MENU_TO_RAID", &Battles<GameMode::PVE>},
    {"ACTION_MENU_TO_GRB", &Battles<GameMode::GRB>},
    {"ACTION_MENU_TO_HUNT", &Battles<GameMode::HUNT>},
    {"ACTION_MENU_TO_SKIRMISH", &Battles<GameMode::SKIRMISH>},
    {"ACTION_MENU_TO_CLAN", nullptr, Actions::ACTION_ENTER_CLAN_STATE},
    {"ACTION_MENU_TO_SEASON_PATH", nullptr, Actions::ENTER_SEASON_PATH_STATE},
};

}  // namespace

std::span<const Way> Way::All() {
    return kWays;
}

const Way* Way::Find(std::string_view action) {
    const auto way = std::ranges::find(kWays, action, &Way::action);
    return way == std::end(kWays) ? nullptr : way;
}

}  // namespace Brindlemark
