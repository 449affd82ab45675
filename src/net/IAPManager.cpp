#include "net/IAPManager.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "base/Document.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "engine/Files.h"
#include "engine/Platform.h"
#include "engine/WebRequest.h"
#include "framework/Debug.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "net/ErrorHandler.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Corbeline {

using Engine::PurchaseFailure, Engine::StoreProduct, Engine::StoreTransaction;
using enum IAPPurchaseDialogueReturnState;

namespace {

struct Bridge {
    std::vector<Ref<ServerProduct>> serverProducts;
    std::vector<StoreProduct> storeProducts;
    /// Paid for, and the server hasn't decided on them yet.
    std::vector<StoreTransaction> pending;
    Ref<IAPPurchase> active;
    /// What the server looks at.
    std::optional<StoreTransaction> transaction;
    IAPPurchaseGameLayerCallBack callback;
    bool isLoaded = false;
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
        case PurchaseFailure::Unknown:
            return UNKNOWN_ERROR;
        default:
            return PURCHASE_FAILED_RETRY_INADVISABLE;
    }
}

/// The server has decided: only now isn't the purchase pending any more. One that was refused isn't asked for
/// again before the store delivers it anew.
StoreTransaction TakeDecided() {
    const StoreTransaction decided = *g_bridge->transaction;
    std::erase_if(g_bridge->pending, [&](const StoreTransaction& other) { return other.id == decided.id; });
    return decided;
}

/// Another one can begin before whoever asked for this one is told.
void Finish(FinishedPurchase* purchase, IAPPurchaseDialogueReturnState state) {
    const Ref<FinishedPurchase> held = purchase;
    const IAPPurchaseGameLayerCallBack callback = std::exchange(g_bridge->callback, nullptr);
    IAPManager::ResetState();
    if (callback) callback(held, state);
}

// --- The server grants what was paid

/// One that was paid earlier names nothing that the shop sells.
void ReportPaid(bool isValid) {
    const StoreTransaction& transaction = *g_bridge->transaction;
    Metrics::SendPaid(transaction, Receipt(transaction).record["orderId"].AsText(),
                      g_bridge->active->shopItemId.empty(), isValid);
}

void ReportStep(const char* step, const char* failure = nullptr) {
    const IAPPurchase& active = *g_bridge->active;
    Metrics::SendPurchaseStep(step, active.id, active.shopItemId, active.transactionId, failure);
}

void PurchaseSuccess(HttpC* c) {
    if (!g_bridge || !g_bridge->transaction) return;
    const Ref<FinishedPurchase> purchase = AnswerOf<FinishedPurchase>(c);
    // Asking again brings the same goods, but a confirmed purchase can't be asked for any more.
    if (!purchase || !purchase->claimData) return GenericFailureCallback(c);
    ReportPaid(true);
    ReportStep("goods_received_from_server");
    Engine::Sdk::store->Confirm(TakeDecided());
    ReportStep("confirm_purchase_completed");
    Finish(purchase, PURCHASE_SUCCEEDED);
}

/// The purchase stays unconfirmed: it comes again, or the store gives the money back.
void PurchaseError(const Any& error) {
    if (!g_bridge || !g_bridge->transaction) return;
    const Ref<HttpC> request = error.As<HttpC>();
    const std::string code = request ? std::string(request->request->Header("play_error")) : "";
    const auto says = [&code](const char* word) { return code.find(word) != code.npos; };
    ReportPaid(false);
    ReportStep("goods_received_from_server", "unknown");
    TakeDecided();
    if (!says("PURCHASE_PLAYER_ID_MISMATCH_ERROR") && !says("PURCHASE_IAP_ERROR"))
        return ErrorHandler::Restart();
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
    if (!g_bridge) return;
    if (!std::exchange(g_bridge->isLoaded, true)) Metrics::Report("shop_load_finished");
    g_bridge->storeProducts = products;
    EventS::SendEvent(IAPManager::EVENT_SOURCE, IAPManager::EVENT_PRODUCTS_FOUND);
}

void Delivered(const StoreTransaction& transaction) {
    if (!g_bridge) return;
    const IAPPurchase* active = g_bridge->active;
    const bool isAwaited = active && active->productId == transaction.product.id &&
                           (active->transactionId.empty() || active->transactionId == transaction.id);
    // The store may tell of it twice.
    if (std::ranges::count(g_bridge->pending, transaction.id, &StoreTransaction::id) == 0)
        g_bridge->pending.push_back(transaction);
    if (!isAwaited || g_bridge->transaction) return;
    Metrics::SendPurchaseStep("item_purchased_from_store", transaction.product.id, active->shopItemId,
                              transaction.id);
    CompletePurchase(transaction);
}

void Deferred(const StoreTransaction& transaction) {
    const IAPPurchase* active = g_bridge ? g_bridge->active.Get() : nullptr;
    if (active && active->productId == transaction.product.id) Finish(nullptr, PURCHASE_DEFERRED);
}

void ReportFailed(const StoreTransaction* transaction, PurchaseFailure failure) {
    static constexpr const char* kReasons[] = {
        "PurchasingUnavailable", "ExistingPurchasePending", "ProductUnavailable",   "SignatureInvalid",
        "UserCancelled",         "PaymentDeclined",         "DuplicateTransaction", "Unknown"};
    const auto number = static_cast<size_t>(failure);
    const std::string product = transaction ? transaction->product.id : "",
                      id = transaction ? transaction->id : "",
                      item = g_bridge->active ? g_bridge->active->shopItemId : "";
    const auto orElse = [](const std::string& text, const char* fallback) {
        return text.empty() ? std::string(fallback) : text;
    };
    Metrics::Report("iap_purchase_failed", {{"reason", std::to_string(number)},
                                            {"reasonText", kReasons[number]},
                                            {"product", orElse(product, "null")},
                                            {"transactionId", orElse(id, "null")},
                                            {"server_base", Config::m_config->SERVER_BASE},
                                            {"platform", Engine::Platform::Info().platform},
                                            {"store_specific_message", ""},
                                            {"store_specific_error_code", ""}});
    Metrics::SendPurchaseStep("item_purchased_from_store", orElse(product, "no_product_id_available"),
                              orElse(item, "no_shop_item_id_available"),
                              orElse(id, "no_transaction_id_available"), "");
}

void Failed(const StoreTransaction* transaction, PurchaseFailure failure) {
    if (!g_bridge) return;
    ReportFailed(transaction, failure);
    if (g_bridge->active) Finish(nullptr, StateOf(failure));
}

// --- The server opens a purchase

void Opened(HttpC* c) {
    if (!g_bridge || !IAPManager::m_inProgress) return;
    constexpr const char* kStep = "transaction_id_from_server_received";
    const Ref<IAPPurchase> purchase = AnswerOf<IAPPurchase>(c);
    if (!purchase || purchase->id.empty()) {
        Metrics::SendPurchaseStep(kStep, "", "", "", "no_id_from_server");
        return Finish(nullptr, USER_CANCELLED);
    }
    Metrics::SendPurchaseStep(kStep, purchase->productId, purchase->shopItemId, purchase->id);
    if (purchase->productId.empty()) return Finish(nullptr, PURCHASE_FAILED_RETRY_INADVISABLE);
    g_bridge->active = purchase;
    Metrics::Report("iap_purchase_start", {{"product", purchase->productId}});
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
    Metrics::Report("shop_load_start");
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
    if (product.isRollOffer) GET(EndpointURL(Brindlemark::ServerUrls::ROLL_OFFER_PENDING), {});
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

// --- Backups

static std::string BackupFile(std::string_view productId) {
    return ".iapbu/" + std::string(Engine::Files::NameOf(productId));
}

void IAPManager::StoreBackup(const std::string& purchaseId, std::string_view productId) {
    DataObject::SaveToDisk(WriteBson({{"id", purchaseId}}), BackupFile(productId), false);
}

std::string IAPManager::GetBackup(std::string_view productId) {
    const std::optional<Bytes> file = DataObject::LoadBytesFromDisk(BackupFile(productId));
    return file ? ReadBson(*file).value_or(Document())["id"].AsText() : "";
}

void IAPManager::RemoveBackup(std::string_view productId) {
    Engine::Files::Delete(DataFilePath(BackupFile(productId)));
}

int IAPManager::GetBackupCount() {
    return static_cast<int>(Engine::Files::List(DataFilePath(BackupFile(""))).size());
}

}  // namespace Corbeline
