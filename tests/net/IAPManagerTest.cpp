/*
 * Takes purchases through the whole exchange between the manager, a test store and a test server,
 * and checks that what was paid is granted and how the caller hears of it. The server first hands
 * out a purchase id, the store takes the payment, and the transaction then goes back to the
 * server, which notes it as granted. The caller's callback records each end in m_ends, while the
 * store's m_unconfirmed shows which payments it hasn't been told are settled. Tests bring about
 * trouble by setting the store's fields, m_refusal or m_garbage before they buy.
 */
#include "net/IAPManager.h"

#include <atomic>
#include <set>

#include "base/Document.h"
#include "data/Gacha.h"
#include "net/Net.h"
#include "net/TestStore.h"

namespace Corbeline {
namespace {

using enum IAPPurchaseDialogueReturnState;

class IAPManagerTest : public StoreTest {
  protected:
    void SetUp() override {
        StoreTest::SetUp();
        UseServer(m_server);
        IAPManager::Initialize({m_product});
    }

    /// Gives out an id, and later the goods: once for each transaction.
    TestAnswer Serve(const TestRequest& request) {
        // Answers may be made on the server's thread, while a test looks at the granted
        // transactions on its own.
        const std::lock_guard lock(m_mutex);
        Document answer;
        if (request.target.find("initIap") != std::string::npos) {
            answer = {{"id", "P" + std::to_string(++m_opened)}, {"productId", "gems_500"}};
        } else {
            // Only the path is kept. Without a question mark, find gives npos and substr keeps the
            // whole target.
            m_route = request.target.substr(0, request.target.find('?'));
            // A refusal leaves before the transaction is noted, so a refused payment never counts
            // as granted.
            if (!m_refusal.empty())
                return {.body = "", .headers = {{"play_status", "ERROR"}, {"play_error", m_refusal}}};
            const Document paid = ReadBson(AsBytes(request.body)).value();
            m_granted.insert(paid["transactionId"].AsText());
            // The goods are already granted when the damaged answer goes out, so the client's next
            // attempt repeats a known transaction. The set counts it once.
            if (m_garbage > 0) {
                --m_garbage;
                return Signed(request, "garbage");
            }
            answer = {{"claimData", Document::Fields()}, {"iap", {{"id", paid["id"].AsText()}}}};
        }
        return Signed(request, std::string(AsText(WriteBson(answer))));
    }

    IAPPurchaseGameLayerCallBack Ended() {
        // The first half of the pair only tells whether a purchase came with the state.
        return {m_listener, [this](FinishedPurchase* purchase, IAPPurchaseDialogueReturnState state) {
                    m_ends.emplace_back(purchase != nullptr, state);
                }};
    }
    void WaitForEnd() {
        StepUntil([this] { return !m_ends.empty(); });
    }

    std::mutex m_mutex;
    int m_opened = 0, m_garbage = 0;
    std::set<std::string> m_granted;
    std::string m_refusal, m_route;
    // Declared after the fields that Serve uses, so it is built after them and destroyed before
    // them.
    TestServer m_server{[this](const TestRequest& request) { return Serve(request); }};
    std::vector<std::pair<bool, IAPPurchaseDialogueReturnState>> m_ends;
};

using Ends = std::vector<std::pair<bool, IAPPurchaseDialogueReturnState>>;

TEST_F(IAPManagerTest, TellsHowPurchasesEnd) {
    const struct {
        std::optional<Engine::PurchaseFailure> failure;
        bool isDeferred;
        std::pair<bool, IAPPurchaseDialogueReturnState> end;
    } cases[] = {
        {{}, false, {true, PURCHASE_SUCCEEDED}},
        {{}, true, {false, PURCHASE_DEFERRED}},
        {Engine::PurchaseFailure::UserCancelled, false, {false, PURCHASE_FAILED_RETRY_INADVISABLE}},
        {Engine::PurchaseFailure::DuplicateTransaction, false, {false, DUPLICATE_PURCHASE}},
        {Engine::PurchaseFailure::PaymentDeclined, false, {false, PURCHASE_FAILED_RETRY_INADVISABLE}},
    };
    for (const auto& [failure, isDeferred, end] : cases) {
        m_store.m_failure = failure;
        m_store.m_isDeferred = isDeferred;
        m_ends.clear();
        ASSERT_TRUE(IAPManager::PurchaseConsumable(*m_product, Ended()));
        // The refused call must not reach its callback either: the expected m_ends below has a
        // single entry.
        EXPECT_FALSE(IAPManager::PurchaseConsumable(*m_product, Ended())) << "one at a time";
        WaitForEnd();
        EXPECT_EQ(m_ends, Ends{end});
        EXPECT_FALSE(IAPManager::m_inProgress);
    }
    // Of the five purchases only the plain success reaches the granting request, so one
    // transaction is known.
    EXPECT_EQ(m_granted, std::set<std::string>{"T1"});
}

TEST_F(IAPManagerTest, AsksAgainWhenTheAnswerIsDamaged) {
    // The first granting answer is damaged and the second is good, so pressing the button once is
    // enough.
    m_garbage = 1;
    IAPManager::PurchaseConsumable(*m_product, Ended());
    StepUntil([] { return Popup() != nullptr; });
    EXPECT_EQ(m_store.m_unconfirmed.size(), 1u) << "the store isn't told before the goods have come";
    Popup()->PressButton();
    WaitForEnd();
    EXPECT_EQ(m_ends, Ends({{true, PURCHASE_SUCCEEDED}}));
    EXPECT_TRUE(m_store.m_unconfirmed.empty());
}

TEST_F(IAPManagerTest, DoesntInsistOnWhatTheServerRefuses) {
    const struct {
        const char* error;
        Ends ends;
        int restarts;
    } cases[] = {{"PURCHASE_VERIFICATION_ERROR", {}, 1},
                 {"PURCHASE_IAP_ERROR", {{false, PLAYER_ID_MISMATCH}}, 0},
                 {"PURCHASE_PLAYER_ID_MISMATCH_ERROR", {{false, PLAYER_ID_MISMATCH}}, 0}};
    for (const auto& [error, ends, restarts] : cases) {
        m_refusal = error;
        m_ends.clear();
        m_game->m_restarts = 0;
        IAPManager::PurchaseConsumable(*m_product, Ended());
        // Either sign ends the wait, because the verification error restarts the game without
        // calling back, while the other two call back without a restart.
        StepUntil([this] { return !m_ends.empty() || m_game->m_restarts > 0; });
        EXPECT_EQ(m_ends, ends) << error;
        EXPECT_EQ(m_game->m_restarts, restarts) << error;
        EXPECT_FALSE(IAPManager::HavePendingPurchases()) << "the lobby would ask for it again and again";
        IAPManager::ResetState();  // as each login does
    }
    EXPECT_EQ(m_store.m_unconfirmed.size(), std::size(cases))
        << "the store may deliver them anew, or pay back";
}

TEST_F(IAPManagerTest, HoldsOnToWhatTheStoreDeliversTwice) {
    m_store.m_times = 2;
    m_refusal = "";
    m_garbage = 1;
    IAPManager::PurchaseConsumable(*m_product, Ended());
    StepUntil([] { return Popup() != nullptr; });
    // A reset may forget a purchase the server has refused, as the test above shows, but not one
    // whose answer was merely damaged.
    IAPManager::ResetState();
    EXPECT_TRUE(IAPManager::HavePendingPurchases()) << "nobody has granted it yet";
}

TEST_F(IAPManagerTest, HasOldReceiptsCheckedElsewhere) {
    for (const auto& [isOld, route] :
         {std::pair{false, "/v4/shop/purchaseIap"}, {true, "/v2/shop/purchaseIap"}}) {
        m_store.m_isOld = isOld;
        m_ends.clear();
        IAPManager::PurchaseConsumable(*m_product, Ended());
        WaitForEnd();
        // Requests for an id don't touch m_route, so it holds the path of the granting request.
        EXPECT_EQ(m_route, route);
    }
}

TEST_F(IAPManagerTest, KeepsABackupForEachProduct) {
    EXPECT_EQ(IAPManager::GetBackupCount(), 0);
    // The second backup for a product replaces the first, so three calls leave two backups: P2 for
    // gems_500 and P3 for gold.
    for (const char* purchase : {"P1", "P2"})
        IAPManager::StoreBackup(purchase, "gems_500");
    IAPManager::StoreBackup("P3", "gold");
    EXPECT_EQ(IAPManager::GetBackup("gems_500"), "P2");
    EXPECT_EQ(IAPManager::GetBackupCount(), 2);
    IAPManager::RemoveBackup("gems_500");
    EXPECT_EQ(IAPManager::GetBackup("gems_500"), "");
    EXPECT_EQ(IAPManager::GetBackupCount(), 1);
}

TEST_F(IAPManagerTest, GrantsWhatWasPaidWheneverTheGameEnds) {
    enum { BeforePayment, AfterPayment, AfterGrant, Moments };
    // Moments is 3, which makes 15 lives, five for each moment. Life 7, for example, gives 7 % 3 =
    // 1 and ends after the payment.
    for (int life = 0; life < 5 * Moments; ++life) {
        m_ends.clear();
        const int paid = m_store.m_paid;
        IAPManager::PurchaseConsumable(*m_product, Ended());
        // Lives that end after the grant wait here too. Otherwise the two counts compared below
        // could still be equal from the life before, and that wait would end at once.
        if (life % Moments >= AfterPayment) StepUntil([&] { return m_store.m_paid > paid; });
        if (life % Moments == AfterGrant) {
            const auto isGranted = [&] {
                const std::lock_guard lock(m_mutex);
                return static_cast<int>(m_granted.size()) == m_store.m_paid;
            };
            StepUntil(isGranted);
        }
        // The game is killed and starts again.
        IAPManager::Shutdown();
        // Requests of the ended life go before the manager starts anew, just as they would die
        // with the process.
        HttpS::ClearAllRequests();
        IAPManager::Initialize({m_product});
        // Goes on until nothing is pending. The assertions leave the test on a failure, so a retry
        // that can't start doesn't repeat forever.
        while (IAPManager::HavePendingPurchases()) {
            m_ends.clear();
            ASSERT_TRUE(IAPManager::RetryUnfinishedPurchases(Ended()));
            WaitForEnd();
            ASSERT_EQ(m_ends, Ends({{true, PURCHASE_SUCCEEDED}}));
        }
        EXPECT_TRUE(m_store.m_unconfirmed.empty());
    }
    // The ten lives that waited for a payment have surely paid. The five that were ended at once
    // may or may not have.
    EXPECT_GE(m_store.m_paid, 10);
    EXPECT_EQ(static_cast<int>(m_granted.size()), m_store.m_paid) << "each payment has brought its goods";
}

}  // namespace
}  // namespace Corbeline
