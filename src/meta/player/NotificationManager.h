#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Brindlemark {

class PlayerInventoryData;
struct PurchasableItem;

namespace Data {
class PlayerData;
class ShopData;
}  // namespace Data

/// What players have got but not looked at yet, by id. Who gives something adds it, and who shows it consumes
/// it; badges follow the events. All but the shop's badges outlast the program.
class NotificationManager {
  public:
    enum class Kind { UnitGroup, Tome, Artifact, Elixir, Skin, Portrait, Title, Banner, Battlefield };
    static constexpr const char *EVENT_SOURCE = "NotificationManager",
                                *EVENT_SHOP_NOTIFICATIONS_CHANGED = "EVENT_SHOP_NOTIFICATIONS_CHANGED";
    /// Tells the id; for skins the unit group that wears them, for all other looks nothing.
    static const char* EventOf(Kind kind);

    /// When the lobby begins. What the game doesn't know any more is left out.
    static void LoadAllNotifications();
    /// Forgets what the player doesn't have any more.
    static void SynchNotificationsWithInventoryItems(PlayerInventoryData& inventory);

    static void AddNotification(Kind kind, const std::string& id);
    static void ConsumeNotification(Kind kind, const std::string& id);
    static bool IsNew(Kind kind, std::string_view id);
    static int GetAllNotifications(Kind kind);
    /// Of one unit group.
    static int GetSkinNotificationsByUnit(std::string_view unitGroup);

    // Looks, by the word that the server has for their category. Other categories have no badges.
    static void AddNewCosmeticItemNotification(std::string_view category, const std::string& id);
    static void ConsumeCosmeticNotification(std::string_view category, const std::string& id);

    // --- The shop: its tabs count from 0. What the player has seen there is remembered instead.

    using IsAvailable = std::function<bool(const PurchasableItem&)>;
    /// Finds out what is new for a player of that rank, without telling anybody. At first nothing is that
    /// could be had already. The lobby's player may be none.
    static void SyncNotificationsWithShopItems(const Data::ShopData& shop, int rank,
                                               const Data::PlayerData* lobbyPlayer,
                                               const IsAvailable& isAvailable);
    static void AddShopItemNotification(int tabIndex, const std::string& item);
    /// One that stays until the item itself is consumed.
    static void AddPersistentShopItemNotification(int tabIndex, const std::string& item);
    static void ConsumeShopTabNotifications(int tabIndex);
    static void ConsumePersistentShopNotification(const std::string& item);
    static bool IsShopItemNew(int tabIndex, std::string_view item);
    static int GetShopTabNotificationCount(int tabIndex);
    static int GetAllShopNotifications();
};

}  // namespace Brindlemark
