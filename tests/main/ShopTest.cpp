#include "base/Guard.h"
#include "data/Config.h"
#include "data/Shop.h"
#include "framework/ServerTime.h"
#include "main/MainRoad.h"
#include "main/TroubledServer.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/widgets/Badges.h"

namespace Brindlemark {
namespace {

/// The shop while the player is in the lobby.
class ShopInLobby : public MainRoad {
  protected:
    void Open() { m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop"); }
    static const PurchasableItem& Chest() {
        return *ShopDataManager::CurrentShopData()->GetItemWithOfferPopupId("dailyWoodenChest");
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, ShopInLobby, kAllScreensAndLobbies);

TEST_P(ShopInLobby, OpensWhenTheCatalogueComesLate) {
    const Ref<State> lobby = WaitForHome();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.status = 503}, "/v1/shop");
    const ScopedValue troubled(address, server.Address());
    Main::m_currentGame->Login(true);
    m_player.WaitUntil([&] { return lobby->IsRetired(); }, "the restart");

    WaitForHome();
    m_player.WaitFor("Retry");
    m_player.Wait(2);
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitUntilGone("Retry");
    EXPECT_FALSE(ShopDataManager::IsShopDataAvailable());
    m_player.WaitUntil(&ShopDataManager::CurrentShopData, "the catalogue");
    m_player.Wait(0.5);
    m_player.TakePicture("shop_1_loading");
    const auto hasBadge = [this] {
        const auto isBadge = [](const UIComponent* c) {
            return c->TypeName() == UICNotificationMulti::kTypeName;
        };
        return std::ranges::any_of(m_player.WaitFor("Shop tab")->m_childs, isBadge);
    };
    const bool hasTabs = !GetParam().isSecondLobby;
    EXPECT_FALSE(hasTabs && hasBadge()) << "nobody can look yet";
    Open();
    TakePicture("shop_2_open");
    EXPECT_EQ(hasTabs, hasTabs && hasBadge());
    WaitForAnswers();
}

TEST_P(ShopInLobby, ChangesAfterAPurchase) {
    WaitForHome();
    Open();
    ASSERT_TRUE(Chest().isClaimable.value());
    ShopDataManager::CurrentShopData()->OpenDailyWagon(Chest().identifier, {});
    WaitForAnswers();
    ShopDataManager::InvalidateShopDataExpirationDate();
    Step();
    WaitForAnswers();
    Step();
    ASSERT_FALSE(Chest().isClaimable.value());

    // A newer catalogue comes while the player thinks about a purchase, and the chest fills again.
    const Ref<Data::ShopData> old = ShopDataManager::CurrentShopData();
    ShopDataManager::InvalidateShopDataExpirationDate();
    Step();
    auto* tab = static_cast<BmState*>(TheGame().GetCurrentState());
    const Ref<StateMachine> popup = tab->m_subStateMachine;
    ConfirmPurchaseState::Open(tab, Chest());
    WaitForAnswers();
    Corbeline::ServerTime::Sync(Chest().resetTime.value() + 11'000);
    m_player.Wait(1);
    EXPECT_EQ(ShopDataManager::CurrentShopData(), old);
    EXPECT_TRUE(Chest().isClaimable.value());
    EXPECT_TRUE(NotificationManager::IsShopItemNew(1, Chest().identifier));

    popup->ClearState();
    Step(2);
    EXPECT_NE(ShopDataManager::CurrentShopData(), old);
    EXPECT_TRUE(Chest().isClaimable.value());
}

}  // namespace
}  // namespace Brindlemark
