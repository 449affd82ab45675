#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Object.h"

namespace Brindlemark {

class BmState;
class ShopBlock;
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

    bool CanBeBought() const { return hasRoomInInventory && isAvailable && !isBought; }
};

/// A screen on which the player buys something from the shop.
class ShopPurchase {
  public:
    /// The player doesn't only consider it.
    virtual bool HasBegun() const = 0;

  protected:
    ~ShopPurchase() = default;
};

/// The shop's catalogue. It is loaded when the player comes to the lobby and kept up to date from then on,
/// also during battles, but never changes under a purchase.
class ShopDataManager {
  public:
    static constexpr const char *EVENT_SOURCE = "ShopDataBackgroundLoadState",
                                *EVENT_SHOP_DATA_UPDATED = "EVENT_SHOP_DATA_UPDATED";
    /// Sent with the identifier of an offer that has ended.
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
    /// Nothing of it can be bought any more.
    static bool HasEnded(const ShopBlock* block);
    /// What to tell players who want what they can't have.
    static std::string WhyNotForSale(const PurchasableItem& item);
    /// How far each tab was scrolled. A new lobby begins at the top.
    static float& ScrollPosition(int tab);

    /// The first row of offers since the program's start shows all of them, seen or not.
    static inline bool s_showsFirstRow = true;
    /// That one is still to come, and has something to show.
    static bool HasFirstRowOfOffers();

    /// The server sells something else now: to players of another rank, for example.
    static void InvalidateShopDataExpirationDate();
    /// Does nothing during a purchase or soon after the last time.
    static void TriggerShopDataReload();
    /// Takes over another catalogue, once the player isn't buying anything.
    static void CheckIfSafeToUpdate(Data::ShopData* data);
    /// What the player can afford has changed.
    static void UpdateAfterResourcesSync();
    /// Counts it, and takes the offer from those that the player has yet to see.
    static void UpdateShopManagerDataAfterPurchase(const std::string& identifier);
    /// Blocks that the player has earned, each of which can be bought once. Those that are there already
    /// stay.
    static void AddOffers(const std::vector<Ref<ShopBlock>>& offers);
};

}  // namespace Brindlemark
