#pragma once

namespace Brindlemark {

class BmState;
struct PurchasableItem;

namespace Data {
class ShopData;
}

/// What a player can do with an item of the shop.
struct ShopItemAvailabilityState {
    bool hasRoomInInventory = false;  ///< for some of it at least
    bool canAffordItem = false;
    bool isAvailable = false;
    bool isBought = false;  ///< and can't be bought again
};

/// The shop's catalogue. It is loaded when the player comes to the lobby and kept up to date from then on,
/// also during battles, but never changes under a purchase.
class ShopDataManager {
  public:
    static constexpr const char *EVENT_SOURCE = "ShopDataBackgroundLoadState",
                                *EVENT_SHOP_DATA_UPDATED = "EVENT_SHOP_DATA_UPDATED";
    /// Sent by the lobby, with the identifier of an offer that has ended.
    static constexpr const char* REMOVE_SHOP_ITEM_EVENT = "REMOVE_SHOP_ITEM_EVENT";

    /// From when the lobby is entered until it is left.
    static void Init(BmState* lobby);
    static void Shutdown();
    /// Once per frame.
    static void Execute();

    /// None before the first one has come.
    static Data::ShopData* CurrentShopData();
    /// Players can enter the shop.
    static bool IsShopDataAvailable();
    /// For the lobby's player, as they are now.
    static ShopItemAvailabilityState GetShopItemAvailabilityState(const PurchasableItem& item);

    /// The server sells something else now: to players of another rank, for example.
    static void InvalidateShopDataExpirationDate();
    /// Does nothing during a purchase or soon after the last time.
    static void TriggerShopDataReload();
    /// Takes over another catalogue, unless the player is buying something.
    static void CheckIfSafeToUpdate(Data::ShopData* data);
    /// What the player can afford has changed.
    static void UpdateAfterResourcesSync();
};

}  // namespace Brindlemark
