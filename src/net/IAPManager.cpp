#include "net/IAPManager.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "app/Settings.h"
#include "base/Document.h"
#include "base/Text.h"
#include "engine/Platform.h"
#include "engine/WebRequest.h"
#include "framework/Debug.h"
#include "framework/HttpS.h"
#include "net/ErrorHandler.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Corbeline {

using Engine::PurchaseFailure, Engine::StoreProduct, Engine::StoreTransaction;
using enum IAPPurchaseDialogueReturnState;

namespace {

struct Bridge {
    std::vector<Ref<ServerProduct>> serverProducts;
    std::vector<StoreProduct> storeProducts;
    /// Paid for, but not granted yet.
    std::vector<StoreTransaction> pending;
    Ref<IAPPurchase> active;
    /// What the server looks at.
    std::optional<StoreTransaction> transaction;
    IAPPurchaseGameLayerCallBack callback;
};
std::unique_ptr<Bridge> g_bridge;

/// What the store says of a purchase.
struct Receipt {
    Document record;
    std::string signature, purchaseId;
    bool isOfToday = true;  ///< older ones are checked elsewhere

    explicit Receipt(const StoreTransaction& transaction) {
        const auto inner = [](const std::string& text) { return ReadJson(text).value_or(Document()); };
        const Document payload = inner(inner(transaction.receipt)["Payload"].AsText());
        record = inner(payload["json"].AsText());
        signature = Trim(payload["signature"].AsText());
        isOfToday = !record["obfuscatedProfileId"].IsNull();
        purchaseId = record[isOfToday ? "obfuscatedProfileId" : "developerPayload"].AsText();
    }
};

IAPPurchaseDialogueReturnState StateOf(PurchaseFailure failure) {
    switch (failure) {
        case PurchaseFailure::ExistingPurchasePending:
        case PurchaseFailure::DuplicateTransaction:
            return DUPLICATE_PURCHASE;
        case PurchaseFailure::UserCancelled:
            return USER_CANCELLED;
        case PurchaseFailure::Unknown:
            return UNKNOWN_ERROR;
        default:
            return PURCHASE_FAILED_RETRY_INADVISABLE;
    }
}

void ForgetPending(const std::string& transactionId) {
    std::erase_if(g_bridge->pending,
                  [&](const StoreTransaction& transaction) { return transaction.id == transactionId; });
}

/// Another one can begin before whoever asked for this one is told.
void Finish(FinishedPurchase* purchase, IAPPurchaseDialogueReturnState state) {
    const Ref<FinishedPurchase> held = purchase;
    const IAPPurchaseGameLayerCallBack callback = std::exchange(g_bridge->callback, nullptr);
    IAPManager::ResetState();
    if (callback) callback(held, state);
}

// --- The server grants what was paid

void PurchaseSuccess(HttpC* c) {
    if (!g_bridge || !g_bridge->transaction) return;
    const Ref<FinishedPurchase> purchase = AnswerOf<FinishedPurchase>(c);
    // Asking again brings the same goods, but a confirmed purchase can't be asked for any more.
    if (!purchase || !purchase->claimData) return GenericFailureCallback(c);
    const StoreTransaction transaction = *g_bridge->transaction;
    ForgetPending(transaction.id);
    Engine::Sdk::store->Confirm(transaction);
    Finish(purchase, PURCHASE_SUCCEEDED);
}

/// The purchase stays unconfirmed: it comes again, or the store gives the money back.
void PurchaseError(const Any& error) {
    if (!g_bridge || !g_bridge->transaction) return;
    const Ref<HttpC> request = error.As<HttpC>();
    const std::string code = request ? std::string(request->request->Header("play_error")) : "";
    const auto says = [&code](const char* word) { return code.find(word) != code.npos; };
    if (!says("PURCHASE_PLAYER_ID_MISMATCH_ERROR") && !says("PURCHASE_IAP_ERROR"))
        return ErrorHandler::Restart();
    ForgetPending(g_bridge->transaction->id);
    Finish(nullptr, PLAYER_ID_MISMATCH);
}

void CompletePurchase(const StoreTransaction& transaction) {
    const Receipt receipt(transaction);
    g_bridge->transaction = transaction;
    IAPPurchase& purchase = *g_bridge->active;
    purchase.id = receipt.purchaseId;
    purchase.transactionId = transaction.id;
    purchase.productId = transaction.product.id;
    purchase.playerId = Settings::playerId;
    purchase.platform = Engine::Platform::Info().platform;
    purchase.price = transaction.product.price;
    purchase.currencyCode = transaction.product.currency;
    purchase.receiptData = WriteJson({{"metrics",
                                       {{"product", transaction.product.id},
                                        {"price", transaction.product.price},
                                        {"currencyCode", transaction.product.currency}}},
                                      {"receipt-data", receipt.record},
                                      {"nonce", receipt.purchaseId},
                                      {"signature", receipt.signature}});
    const auto route =
        receipt.isOfToday ? Brindlemark::ServerUrls::PURCHASE_IAP_NEW : Brindlemark::ServerUrls::PURCHASE_IAP;
    POST(EndpointURL(route), purchase.ToBSON(), &PurchaseSuccess,
         {.errorCallback = &PurchaseError, .unreadableCallback = &GenericFailureCallback});
}

// --- What the store tells

void ProductsFound(const std::vector<StoreProduct>& products) {
    if (g_bridge) g_bridge->storeProducts = products;
}

void Delivered(const StoreTransaction& transaction) {
    if (!g_bridge) return;
    const IAPPurchase* active = g_bridge->active;
    const bool isAwaited = active && active->productId == transaction.product.id &&
                           (active->transactionId.empty() || active->transactionId == transaction.id);
    ForgetPending(transaction.id);  // the store may tell of it twice
    if (isAwaited && g_bridge->transaction) return;
    g_bridge->pending.push_back(transaction);
    if (isAwaited) CompletePurchase(transaction);
}

void Deferred(const StoreTransaction& transaction) {
    const IAPPurchase* active = g_bridge ? g_bridge->active.Get() : nullptr;
    if (active && active->productId == transaction.product.id) Finish(nullptr, PURCHASE_DEFERRED);
}

void Failed(const StoreTransaction*, PurchaseFailure failure) {
    if (g_bridge && g_bridge->active) Finish(nullptr, StateOf(failure));
}

// --- The server opens a purchase

void Opened(HttpC* c) {
    if (!g_bridge || !IAPManager::m_inProgress) return;
    const Ref<IAPPurchase> purchase = AnswerOf<IAPPurchase>(c);
    if (!purchase || purchase->id.empty()) return Finish(nullptr, USER_CANCELLED);
    if (purchase->productId.empty()) return Finish(nullptr, PURCHASE_FAILED_RETRY_INADVISABLE);
    g_bridge->active = purchase;
    Engine::Sdk::store->Purchase(purchase->productId, Settings::playerId, purchase->id);
}

}  // namespace

void IAPManager::Initialize(const std::vector<Ref<ServerProduct>>& products) {
    const bool isFirst = !g_bridge;
    if (isFirst) g_bridge = std::make_unique<Bridge>();
    g_bridge->serverProducts = products;
    std::erase_if(g_bridge->serverProducts,
                  [](const ServerProduct* product) { return product->iapId.empty(); });
    std::vector<std::string> ids;
    for (const ServerProduct* product : g_bridge->serverProducts) {
        if (std::ranges::count(ids, product->iapId) == 0) ids.push_back(product->iapId);
    }
    if (ids.empty() && isFirst) {  // nothing costs real money
        g_bridge = nullptr;
        return;
    }
    if (!isFirst) return Engine::Sdk::store->AddProducts(ids);
    Engine::Sdk::store->Initialize(
        ids, {.productsFound = &ProductsFound,
              .productsFailed =
                  +[](const std::string& reason) {
                      Debug::LogImportantLiveError("IAP Initialization failed: " + reason);
                  },
              .delivered = &Delivered,
              .deferred = &Deferred,
              .failed = &Failed});
}

void IAPManager::Shutdown() {
    m_inProgress = false;
    g_bridge = nullptr;
}

void IAPManager::ResetState() {
    m_inProgress = false;
    if (!g_bridge) return;
    g_bridge->active = nullptr;
    g_bridge->transaction.reset();
    g_bridge->callback = nullptr;
}

const ServerProduct* IAPManager::GetServerProductByShopId(std::string_view shopItemId) {
    if (!g_bridge) return nullptr;
    const auto found = std::ranges::find_if(g_bridge->serverProducts, [&](const ServerProduct* product) {
        return product->shopItemId == shopItemId;
    });
    return found == g_bridge->serverProducts.end() ? nullptr : found->Get();
}

const StoreProduct* IAPManager::GetProductWithInAppId(std::string_view iapId) {
    if (!g_bridge || iapId.empty()) return nullptr;
    const auto found = std::ranges::find(g_bridge->storeProducts, iapId, &StoreProduct::id);
    return found == g_bridge->storeProducts.end() ? nullptr : &*found;
}

bool IAPManager::PurchaseConsumable(const ServerProduct& product,
                                    const IAPPurchaseGameLayerCallBack& callback) {
    if (!g_bridge || m_inProgress) return false;
    m_inProgress = true;
    g_bridge->callback = callback;
    URL* url = EndpointURL(Brindlemark::ServerUrls::INIT_IAP, {{"itemId", product.shopItemId}});
    if (!product.isRollOffer) url->AddParameter("blockId", product.shopBlockId);
    url->AddParameter("platform", Engine::Platform::Info().platform);
    // The player has read why; nothing was paid.
    GET(url, &Opened, {.errorCallback = +[] {
            if (g_bridge && m_inProgress) Finish(nullptr, USER_CANCELLED);
        }});
    return true;
}

bool IAPManager::RetryUnfinishedPurchases(const IAPPurchaseGameLayerCallBack& callback) {
    if (!g_bridge || m_inProgress) return false;
    m_inProgress = true;
    g_bridge->callback = callback;
    if (g_bridge->pending.empty()) {
        Finish(nullptr, PURCHASE_FAILED_RETRY_INADVISABLE);
        return true;
    }
    g_bridge->active = New<IAPPurchase>();
    CompletePurchase(StoreTransaction(g_bridge->pending.front()));
    return true;
}

bool IAPManager::HavePendingPurchases() {
    return g_bridge && !g_bridge->pending.empty();
}

}  // namespace Corbeline
