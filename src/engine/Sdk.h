#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Any.h"
#include "base/Bytes.h"
#include "base/Delegate.h"
#include "base/OrderedMap.h"

// What stores, phones and outside services do for the game. As they stand here, the services are those of the
// desktop: they do nothing, and answer so. A platform or a test derives its own and puts it in place:
//
//     ScopedValue<Engine::Push*> replaced(Engine::Sdk::push, &myPush);
//
// All callbacks run on the main thread, some of them within the call.

namespace Engine {

using SdkParameters = OrderedMap<std::string, std::string>;

struct SdkService {
    explicit SdkService(const char* name) : m_name(name) {}
    virtual ~SdkService() = default;
    /// Whether the device has it at all. Screens leave out what can't be used.
    virtual bool IsSupported() { return false; }

  protected:
    /// Nothing may seem to work that doesn't: the first such call of a service leaves a line in the log.
    void Unavailable();
    /// The same, and gives the caller its answer.
    template <class... Args, class... Given>
    void Unavailable(const Delegate<void(Args...)>& done, const Given&... answer) {
        Unavailable();
        if (done) done(answer...);
    }

  private:
    const char* m_name;
};

// --- Purchases.

struct StoreProduct {
    std::string id;
    std::string priceText;  ///< "4,99 €"
    double price = 0;
    std::string currency;  ///< "EUR"
};

/// A purchase that the player has paid for. The store delivers it again until it is confirmed.
struct StoreTransaction {
    StoreProduct product;
    std::string id;
    /// JSON whose "Payload" is JSON text with "signature" and "json". The latter is JSON text again, with
    /// "orderId" and, as "obfuscatedProfileId" (formerly "developerPayload"), the game's purchase id.
    std::string receipt;
};

enum class PurchaseFailure {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};

struct StoreEvents {
    /// All products so far, after Initialize and after AddProducts.
    Delegate<void(const std::vector<StoreProduct>& products)> productsFound;
    Delegate<void(const std::string& reason)> productsFailed;
    /// Comes at any time, also for purchases of an earlier run.
    Delegate<void(const StoreTransaction& transaction)> delivered;
    /// Somebody else, for example a parent, has to approve the purchase first.
    Delegate<void(const StoreTransaction& transaction)> deferred;
    /// The transaction is none when the purchase didn't get that far.
    Delegate<void(const StoreTransaction* transaction, PurchaseFailure failure)> failed;
};

struct Store : SdkService {
    Store() : SdkService("store purchases") {}
    virtual void Initialize(const std::vector<std::string>& productIds, const StoreEvents& events) {
        Unavailable(events.productsFailed, "PurchasingUnavailable");
    }
    virtual void AddProducts(const std::vector<std::string>& productIds) { Unavailable(); }
    /// The purchase id, which the game's server gave out, comes back in the receipt.
    virtual void Purchase(const std::string& productId, const std::string& playerId,
                          const std::string& purchaseId) {
        Unavailable();
    }
    /// Tells the store that the player has got the goods.
    virtual void Confirm(const StoreTransaction& transaction) { Unavailable(); }
};

// --- The player's account with the platform's games service, and what is saved in it.

struct GamesAccount : SdkService {
    GamesAccount() : SdkService("games account") {}
    virtual bool IsSignedIn() { return false; }
    virtual void SignIn(const Delegate<void(bool success)>& done) { Unavailable(done, false); }
    virtual std::string PlayerName() { return {}; }
    virtual void IncrementAchievement(const std::string& id, int amount) { Unavailable(); }
    virtual void ReportAchievement(const std::string& id, double progress) { Unavailable(); }

    /// The names of all saved games; none when they couldn't be read.
    virtual void ListSaves(const Delegate<void(const std::vector<std::string>* names)>& done) {
        Unavailable(done, nullptr);
    }
    virtual void ReadSave(const std::string& name, const Delegate<void(const Bytes* bytes)>& done) {
        Unavailable(done, nullptr);
    }
    virtual void WriteSave(const std::string& name, const Bytes& bytes, const std::string& description,
                           const Delegate<void(bool success)>& done) {
        Unavailable(done, false);
    }
    virtual void DeleteSave(const std::string& name) { Unavailable(); }
};

// --- Messages that reach the device also while the game doesn't run.

struct PushMessage {
    std::string sender;
    bool opened = false;  ///< the player tapped its notification
    SdkParameters data;
    std::string title, text, icon, tag;
    double secondsToLive = 0;
};

struct Push : SdkService {
    Push() : SdkService("push messages") {}
    /// Reports what is missing on the device, "" when all is well.
    virtual void Check(const Delegate<void(const std::string& problem)>& done) {
        Unavailable(done, "unavailable");
    }
    virtual void Start(const Delegate<void(const std::string& token)>& tokenReceived,
                       const Delegate<void(const PushMessage& message)>& messageReceived) {
        Unavailable();
    }
};

/// What the device shows outside of the game's window.
struct Notifications : SdkService {
    Notifications() : SdkService("notifications") {}
    /// Importance goes from 0, none, to 4, high. Players switch channels off by their names.
    virtual void CreateChannel(const std::string& id, const std::string& name, const std::string& description,
                               int importance) {
        Unavailable();
    }
    /// Takes the place of an earlier one with the same tag. The game comes forward when the player opens it.
    virtual void ShowNotification(const std::string& channel, const PushMessage& message,
                                  const Delegate<void()>& opened = {}) {
        Unavailable();
    }
    virtual void ClearNotifications() { Unavailable(); }
};

// --- A social network.

struct SocialNetwork : SdkService {
    SocialNetwork() : SdkService("social network") {}
    virtual void Initialize(const std::string& applicationId, const Delegate<void()>& done) {
        Unavailable(done);
    }
    virtual bool IsInitialized() { return false; }
    /// Tells the network that the game came to the foreground.
    virtual void Activate() {}
    virtual void LogIn(const std::vector<std::string>& permissions,
                       const Delegate<void(bool success)>& done) {
        Unavailable(done, false);
    }
    virtual bool IsLoggedIn() { return false; }
    virtual void LogOut() {}
    /// The JSON that the network has under the path; none after an error.
    virtual void Get(const std::string& path, const Delegate<void(const std::string* json)>& done) {
        Unavailable(done, nullptr);
    }
    virtual void LogEvent(const std::string& name) { Unavailable(); }
};

// --- Advertisements.

enum class AdResult { Failed, Skipped, Finished };

/// One that a player has seen, and what it earns.
struct AdImpression {
    double dollars = 0, dollarsForThousand = 0;
    std::string id, unit;
    std::string placement;  ///< as the game calls it
    std::string network, subNetwork, mediation, waterfall;
};

struct Ads : SdkService {
    Ads() : SdkService("advertisements") {}
    /// Whoever counts what advertisements earn. The service calls it for each.
    Delegate<void(const AdImpression&)> m_onShown;
    /// The game goes on to its lobby only when this has reported, whether it worked or not.
    virtual void Initialize(const std::string& applicationKey, const std::string& playerId,
                            const Delegate<void(bool success)>& done) {
        Unavailable(done, true);
    }
    virtual bool IsReady() { return false; }
    /// Covers the game until it has reported.
    virtual void Show(const std::string& placement, const Delegate<void(AdResult)>& done) {
        Unavailable(done, AdResult::Failed);
    }
    /// Some countries want players to choose what advertisers learn of them, and to be able to change it.
    virtual bool HasPrivacyForm() { return false; }
    virtual void ShowPrivacyForm() { Unavailable(); }
};

// --- Who counts what players do, and where they came from.

struct Analytics : SdkService {
    Analytics() : SdkService("analytics") {}
    virtual void SetUserId(const std::string& id) { Unavailable(); }
    virtual void SetUserProperty(const std::string& name, const std::string& value) { Unavailable(); }
    virtual void LogEvent(const std::string& name, const SdkParameters& parameters = {}) { Unavailable(); }
};

struct Attribution : SdkService {
    Attribution() : SdkService("install attribution") {}
    virtual void SetUserId(const std::string& id) { Unavailable(); }
    virtual void SetProperty(const std::string& name, const std::string& value) { Unavailable(); }
    virtual void Start() { Unavailable(); }
    virtual void LogEvent(const std::string& name, const SdkParameters& parameters = {}) { Unavailable(); }
    virtual void ReportPurchase(const StoreTransaction& transaction, const SdkParameters& parameters) {
        Unavailable();
    }
    virtual void ReportRevenue(const std::string& currency, double amount, const SdkParameters& parameters) {
        Unavailable();
    }
    virtual void RegisterPushToken(const std::string& token) { Unavailable(); }
};

// --- Help for players.

struct CustomerSupport : SdkService {
    CustomerSupport() : SdkService("customer support") {}
    /// Events are "receivedUnreadMessageCount" with "count" and "conversationStatus" with "open".
    virtual void Install(
        const std::string& applicationId, const std::string& domain,
        const Delegate<void(const std::string& event, const OrderedMap<std::string, Any>& data)>& happened) {
        Unavailable();
    }
    virtual void LogIn(const std::string& playerId, const std::string& playerName) { Unavailable(); }
    virtual void LogOut() {}
    virtual void AddBreadcrumb(const std::string& text) { Unavailable(); }
    virtual void ClearBreadcrumbs() {}
    virtual void OpenQuestions(const SdkParameters& metadata) { Unavailable(); }
    virtual void RequestUnreadCount() { Unavailable(); }
    virtual void RegisterPushToken(const std::string& token) { Unavailable(); }
};

/// The platform's own question for a rating.
struct Review : SdkService {
    Review() : SdkService("in-app review") {}
    virtual void Prepare(const Delegate<void(bool success)>& done) { Unavailable(done, false); }
    virtual void Launch(const Delegate<void()>& done) { Unavailable(done); }
};

struct CrashReports : SdkService {
    CrashReports() : SdkService("crash reports") {}
    /// The line goes along with the next crash report.
    virtual void Log(const std::string& line) { Unavailable(); }
};

// --- What only Android has.

struct AndroidBridge : SdkService {
    AndroidBridge() : SdkService("Android's services") {}
    virtual bool HasStoragePermission() { return false; }
    /// The shared storage; "" when there is none.
    virtual std::string StoragePath() { return {}; }
    virtual bool IsInstalled(const std::string& packageId) { return false; }
    virtual void OpenSettingsPage() { Unavailable(); }
    virtual void OpenStorePage() { Unavailable(); }

    virtual void ShareText(const std::string& subject, const std::string& text) { Unavailable(); }
    virtual void ShareImage(const std::string& file, const std::string& subject, const std::string& title,
                            const std::string& text) {
        Unavailable();
    }
};

/// The services in use; never none.
struct Sdk {
    static Store* store;
    static GamesAccount* games;
    static Push* push;
    static Notifications* notifications;
    static SocialNetwork* social;
    static Ads* ads;
    static Analytics* analytics;
    static Attribution* attribution;
    static CustomerSupport* support;
    static Review* review;
    static CrashReports* crashReports;
    static AndroidBridge* android;
};

}  // namespace Engine
