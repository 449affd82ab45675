#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/Document.h"
#include "engine/Sdk.h"
#include "net/IAPManager.h"
#include "net/Net.h"

namespace Corbeline {

/// Takes money, and delivers until it is told that the player has the goods.
struct TestStore : Engine::Store {
    void Initialize(const std::vector<std::string>& productIds, const Engine::StoreEvents& events) override {
        m_events = events;
        events.productsFound({m_product});
        for (const Engine::StoreTransaction& transaction : std::vector(m_unconfirmed))
            events.delivered(transaction);
    }
    void AddProducts(const std::vector<std::string>&) override {}
    void Purchase(const std::string&, const std::string&, const std::string& purchaseId) override {
        if (m_failure) return m_events.failed(nullptr, *m_failure);
        Take(purchaseId);
        if (m_isDeferred) return m_events.deferred(m_unconfirmed.back());
        for (int i = 0; i < m_times; ++i)
            m_events.delivered(m_unconfirmed.back());
    }
    /// The money for a purchase.
    void Take(const std::string& purchaseId) {
        const std::string record =
            WriteJson({{m_isOld ? "developerPayload" : "obfuscatedProfileId", purchaseId}});
        const std::string payload = WriteJson({{"json", record}, {"signature", "signed"}});
        m_unconfirmed.push_back(
            {m_product, "T" + std::to_string(++m_paid), WriteJson({{"Payload", payload}})});
    }
    void Confirm(const Engine::StoreTransaction& transaction) override {
        std::erase_if(m_unconfirmed, [&](const auto& other) { return other.id == transaction.id; });
    }

    const Engine::StoreProduct m_product{"gems_500", "4,99", 4.99, "EUR"};
    Engine::StoreEvents m_events;
    std::vector<Engine::StoreTransaction> m_unconfirmed;
    std::optional<Engine::PurchaseFailure> m_failure;
    bool m_isDeferred = false, m_isOld = false;
    int m_paid = 0, m_times = 1;
};

/// Sells one product. Tests have a server of their own, and initialize the IAPManager.
class StoreTest : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        m_realStore = std::exchange(Engine::Sdk::store, &m_store);
        m_product->iapId = "gems_500";
        m_product->shopItemId = "manyGems";
    }
    void TearDown() override {
        IAPManager::Shutdown();
        Engine::Sdk::store = m_realStore;
        m_store.m_events = {};
        m_product = nullptr;
        NetTest::TearDown();
    }

    TestStore m_store;
    Engine::Store* m_realStore = nullptr;
    Ref<ServerProduct> m_product = New<ServerProduct>();
};

}  // namespace Corbeline
