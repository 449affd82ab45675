#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "data/ClientConfig.h"
#include "data/StorePurchases.h"
#include "engine/Sdk.h"

namespace Corbeline {

/// How a purchase has ended.
enum class IAPPurchaseDialogueReturnState {
    USER_CANCELLED,
    PURCHASE_SUCCEEDED,
    PURCHASE_FAILED_RETRY_POSSIBLE,
    PURCHASE_FAILED_RETRY_INADVISABLE,
    UNKNOWN_ERROR,
    PLAYER_ID_MISMATCH,  ///< another player has paid
    ALREADY_OWNED,
    PURCHASE_DEFERRED,  ///< somebody has to approve it first
    DUPLICATE_PURCHASE
};
/// The purchase is there only when it has succeeded.
using IAPPurchaseGameLayerCallBack = Delegate<void(FinishedPurchase*, IAPPurchaseDialogueReturnState)>;

/// Purchases in the platform's store: the server opens one, the store takes the money, the server grants the
/// goods, and only then the store is told that all is done. So whatever is interrupted comes again: the store
/// delivers it at the next start, and the server grants it once. One purchase runs at a time.
class IAPManager {
  public:
    static constexpr const char *EVENT_SOURCE = "IAPManager",
                                *EVENT_PRODUCTS_FOUND = "ProductsFound";  ///< prices are known from now on

    /// The store's own screen may cover the game, which looks like leaving it.
    static inline bool m_inProgress = false;

    /// With each login: the products may have changed.
    static void Initialize(const std::vector<Ref<ServerProduct>>& products);
    static void Shutdown();
    /// Forgets the purchase that runs. What was paid comes back as a pending one.
    static void ResetState();

    // These answer none for what there isn't.
    static const ServerProduct* GetServerProductByShopId(std::string_view shopItemId);
    static const Engine::StoreProduct* GetProductWithInAppId(std::string_view iapId);

    // False while another one runs; then nobody is called back.
    static bool PurchaseConsumable(const ServerProduct& product,
                                   const IAPPurchaseGameLayerCallBack& callback);
    /// The first of those that were paid for and never granted.
    static bool RetryUnfinishedPurchases(const IAPPurchaseGameLayerCallBack& callback);
    static bool HavePendingPurchases();

    // --- The id of a purchase can be kept on the device, one for each of the store's products.
    static void StoreBackup(const std::string& purchaseId, std::string_view productId);
    /// "" when there is none that can be read.
    static std::string GetBackup(std::string_view productId);
    static void RemoveBackup(std::string_view productId);
    static int GetBackupCount();
};

}  // namespace Corbeline
