#include <cmath>
#include <map>
#include <set>

#include "Long.h"
#include "backend/endpoints/Items.h"
#include "base/Document.h"
#include "base/Guard.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Metagame.h"
#include "data/Season.h"
#include "data/Units.h"
#include "engine/Camera.h"
#include "engine/Sdk.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "main/ShopScreens.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/commanders/CommanderState.h"
#include "meta/gacha/GachaState.h"
#include "meta/offers/OfferCarouselState.h"
#include "meta/offers/WebshopOfferState.h"
#include "meta/player/NotificationManager.h"
#include "meta/shop/ChestContents.h"
#include "meta/shop/ChestDraw.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/shop/DirectOffers.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/Prices.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Reward.h"
#include "net/IAPManager.h"
#include "net/TestStore.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {
namespace {

/// What belongs to a player, by category and name.
using Belongings = OrderedMap<std::string, int>;

class Shopping : public ShopScreens {
  protected:
    void SetUp() override {
        ShopScreens::SetUp();
        WaitForHome();
    }
    static Belongings Owned() {
        Belongings owned;
        const Ref<Data::PlayerResources> stored = Stored()->resources;
        Data::PlayerResources& resources = *stored;
        for (const std::string_view name : Data::PlayerResources::BASIC_RESOURCES_KEY_LIST)
            owned.Set("resource " + std::string(name), resources.GetCurrencyAmount(name));
        for (const auto& [name, amount] : resources.artifactFragments)
            owned.Set("resource " + name, amount);
        for (const Artifacts::ArtifactInventoryItem* artifact : resources.artifacts)
            owned.Set("artifact " + artifact->artifactId, artifact->amount);
        for (const auto& [name, amount] : resources.tomes)
            owned.Set("tome " + name, amount);
        for (const auto& [name, amount] : resources.fragments)
            owned.Set("fragment " + name, amount);
        return owned;
    }
    void WaitUntilBought() {
        m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>(); },
                           "the purchase");
        OpenChests();
        m_player.Wait(1);
    }
};

INSTANTIATE_TEST_SUITE_P(WideScreen, Shopping, kBothLobbies);

TEST_P(Shopping, BringsWhatEachCardPromises) {
    ChangeAccount([](Backend::Account& account) {
        account.player->rank = 5;
        account.player->resources->gems = 20000;
        account.player->resources->coins = 50000;
        account.player->resources->eternite = 100;
    });
    OpenShop();
    constexpr const char* kTabs[] = {"deals", "gachas", "cosmetics", "resources"};
    for (int tab = 0; tab < 4; ++tab) {
        m_player.Tap(kTabs[tab]);
        m_player.Wait(0.3);
        std::vector<std::string> cards;
        std::set<std::string> large;
        for (const ShopBlock* block : *Catalogue().GetTabContentByIndex(tab)) {
            for (const PurchasableItem& item : block->items) {
                cards.push_back(item.identifier);
                if (HasLargeCards(*block)) large.insert(item.identifier);
            }
        }
        for (const std::string& card : cards) {
            SCOPED_TRACE(card);
            const PurchasableItem* item = Catalogue().GetItemWithOfferPopupId(card);
            ASSERT_TRUE(item);
            // Bought as a part of another one.
            if (!ShopDataManager::GetShopItemAvailabilityState(*item).CanBeBought()) continue;
            Find(card);
            const ShopOffer offer = ShopOffer::Of(*item, *m_player.WaitForState<ShopSubMenuState>());
            const Belongings before = Owned();
            std::set<std::string> looks;
            for (const GenericItemData* thing : offer.content) {
                if (Inventory().HasCosmetic(thing->category, thing->name)) looks.insert(thing->name);
            }
            m_player.TapTwice(card);  // which buys nothing yet
            m_player.WaitForState<ConfirmPurchaseState>();
            m_player.Wait(0.4);
            TakePictureNow("popup_buy_" + card);
            m_player.Tap("ACTION_CONFIRM_PURCHASE");
            if (PriceOf(offer).hasAdIcon) {
                WatchAd();
            }
            WaitUntilBought();
            const PurchasableItem* sold = Catalogue().GetItemWithOfferPopupId(card);
            if (sold && large.contains(card) &&
                ShopDataManager::GetShopItemAvailabilityState(*sold).isBought) {
                EXPECT_FALSE(m_player.WaitFor(card)->m_TAC) << "nothing happens on a tap";
            }

            Belongings expected = before;
            const std::string currency = "resource " + offer.item.currency;
            if (!offer.item.currency.empty() && !offer.IsForAd()) expected[currency] -= offer.Price();
            bool hasChest = false;
            for (size_t i = 0; i < offer.content.size(); ++i) {
                const GenericItemData& thing = *offer.content[i];
                hasChest = hasChest || thing.category == ItemKinds::GACHA;
                if (!ItemKinds::IsCosmetic(thing.category)) {
                    expected[thing.category + " " + thing.name] += offer.AmountOf(i);
                } else if (looks.contains(thing.name)) {  // won with another card
                    expected["resource coins"] += offer.block->GoldForOwned(thing.name).value();
                }
            }
            const Belongings after = Owned();
            for (const auto& [name, amount] : expected) {
                if (name.starts_with("gacha ")) continue;
                const int* owned = after.Find(name);
                if (hasChest) {
                    EXPECT_GE(owned ? *owned : 0, amount) << name;
                } else {
                    EXPECT_EQ(owned ? *owned : 0, amount) << name;
                }
            }
        }
    }
}

class ShoppingInHaste : public Shopping {
  protected:
    /// The taps that lead through a chest go on where its price was. Answers whether it has ended.
    bool TapOn() {
        m_player.TapAt(m_price);
        m_player.Wait(0.4);
        return !Main::m_currentGame->GetActiveStateOfType<GachaState>();
    }
    void ExpectToPayOnce(const char* price) {
        m_price = PixelOf(m_player.WaitFor(price));
        m_player.TapAt(m_price);
        m_player.WaitForState<GachaState>();
        WaitForAnswers();
        const Belongings before = Owned();
        m_player.WaitUntil([this] { return TapOn(); }, "the end of the chest");
        for (int tap = 0; tap < 12; ++tap)
            TapOn();
        m_player.Wait(1.5);
        // They may have opened the question about what lies there.
        if (Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>())
            m_player.Press(Engine::Key::Escape);
        WaitForAnswers();
        const Belongings after = Owned();
        for (const auto& [name, amount] : before) {
            const int* left = after.Find(name);
            EXPECT_GE(left ? *left : 0, amount) << name;
        }
    }

    /// So that on all screens something for another currency lies there afterwards.
    static void SellNothingForGems() {
        for (Data::ShopData::Tab* tab : {&Catalogue().wagonShop, &Catalogue().cosmeticsShop}) {
            for (ShopBlock* block : *tab)
                std::erase_if(block->items,
                              [](const PurchasableItem& item) { return item.currency == "gems"; });
            std::erase_if(*tab, [](const ShopBlock* block) { return block->items.empty(); });
        }
    }

    Vector2 m_price{0};
};
INSTANTIATE_TEST_SUITE_P(Screens, ShoppingInHaste, kAllScreens);

TEST_P(ShoppingInHaste, BuysOneChest) {
    ChangeAccount([](Backend::Account& account) {
        account.player->rank = 5;
        account.player->resources->gems = 1000;
        account.player->resources->coins = 20'000;
        account.player->resources->eternite = 500;
    });
    OpenShop();
    for (const auto& [tab, card] :
         {std::pair("gachas", "ironChest"), {"cosmetics", "cosmeticWagon"}, {"gachas", "tomeCase"}}) {
        SCOPED_TRACE(card);
        m_player.Tap(tab);
        m_player.Wait(0.5);
        Find(card);
        m_player.Tap(card);
        m_player.Wait(1);
        ExpectToPayOnce("ACTION_CONFIRM_PURCHASE");
        Find(card);
        m_player.Tap(card);
        m_player.WaitFor("ACTION_CONFIRM_PURCHASE");
        m_player.WaitUntil([&] { return !TapOn(); }, "another chest, for who wants one");
        OpenChests();
        m_player.Wait(1);
        SellNothingForGems();
    }
}

/// Also to those who never pause.
TEST_P(ShoppingInHaste, BringsTheNextChest) {
    SetMoney(1000, 20'000);
    OpenShop();
    m_player.Tap("gachas");
    const auto tapUntil = [this](const char* button, const std::function<bool()>& hasCome) {
        m_price = PixelOf(m_player.WaitFor(button));
        const auto tap = [&] {
            m_player.TapAt(m_price);
            m_player.Wait(0.6);
            return hasCome();
        };
        m_player.WaitUntil(tap, button);
    };
    for (const char* card : {"ironChest", "tomeCase"}) {
        Find(card);
        for (int chest = 0; chest < 2; ++chest) {
            tapUntil(card, [this] { return m_player.Sees("ACTION_CONFIRM_PURCHASE"); });
            tapUntil("ACTION_CONFIRM_PURCHASE",
                     [] { return Main::m_currentGame->GetActiveStateOfType<GachaState>() != nullptr; });
            m_player.WaitUntil([this] { return TapOn(); }, "the end of the chest");
        }
    }
}

/// However calmly somebody taps on.
TEST_P(ShoppingInHaste, BuysNoOfferThatOpensByItself) {
    SetMoney(1000, 20'000);
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    Catalogue().AddOfferPopUp("campaignBundle", 1);
    m_player.WaitForState<OfferCarouselState>();
    m_player.Wait(3);
    m_price = PixelOf(m_player.WaitFor("buy_campaignBundle"));
    m_player.Tap("Exit button");
    m_player.Wait(2);
    const Belongings before = Owned();
    Catalogue().AddOfferPopUp("ironBundle", 1);
    m_player.WaitForState<OfferCarouselState>();
    m_player.TapAt({5, 450});  // not where it will be
    for (int tap = 0; tap < 12; ++tap) {
        m_player.TapAt(m_price);
        m_player.Wait(0.75);
    }
    EXPECT_TRUE(m_player.Sees("buy_ironBundle"));
    EXPECT_EQ(Owned(), before);
}

TEST_P(ShoppingInHaste, RaisesACommanderToTheNextChest) {
    ChangeAccount([](Backend::Account& account) {
        Data::PlayerData& player = *account.player;
        player.mmr = player.topRewardMmr = 4000;
        player.rank = 14;
        player.resources->coins = 500'000;
        player.resources->artifactFragments.Set("prismatic", 9000);
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = "captainAda";
        commander->level = commander->talentPoints = 3;
        commander->commanderXP = 90'000;
        commander->active = true;
        player.resources->commanders = {commander};
    });
    m_player.Wait(2);
    Lobby()->CallAction(CommanderState::ACTION_OPEN);
    m_player.WaitForState<CommanderState>();
    m_player.Wait(1);
    ExpectToPayOnce(CommanderState::ACTION_UPGRADE);
    const auto level = [] { return Stored()->resources->commanders.front()->level; };
    EXPECT_EQ(level(), 4);
    for (int tap = 0; tap < 3; ++tap)
        TapOn();
    WaitForAnswers();
    EXPECT_GT(level(), 5) << "who wants more taps quickly";
}

class Collecting : public Shopping {};
INSTANTIATE_TEST_SUITE_P(WideScreen, Collecting, kWide);

TEST_P(Collecting, BringsGoldForLooksThatThePlayerHas) {
    ChangeAccount([](Backend::Account& account) {
        account.player->resources->gems = 500;
        account.player->resources->coins = 0;
        account.player->resources->portraits.emplace_back("profileWitch");
    });
    OpenShop();
    m_player.Tap("cosmetics");
    Find("winterBundle");
    const int gold = Catalogue().GetShopBlockWithItem("winterBundle")->GoldForOwned("profileWitch").value();
    m_player.Tap("winterBundle");
    m_player.WaitForState<ConfirmPurchaseState>();
    m_player.Wait(0.5);
    TakePicture("popup_buy_owned_look");
    EXPECT_TRUE(m_player.Sees("+" + PriceTextUtil::GetPriceText(gold, "coins")));
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    const std::string returned = "+" + std::to_string(gold);
    const auto isReturned = [&] {
        if (m_player.CanTouch("Reward screen")) m_player.Tap("Reward screen");  // in a hurry
        m_player.Wait(0.3);
        return m_player.Sees("Duplicate") && m_player.Sees(returned);
    };
    m_player.WaitUntil(isReturned, "the gold");
    TakePictureNow("reveal_money_back");
    WaitUntilBought();
    m_player.Wait(1);  // the coins fly to the bar
    WaitForAnswers();
    EXPECT_EQ(Stored()->resources->coins, gold);
    EXPECT_EQ(Stored()->resources->gems, 500 - 170);
    EXPECT_EQ(Inventory().m_coins->GetCurrentValue(), gold);
    EXPECT_EQ(static_cast<int>(Inventory().m_coins->GetUIValue()), gold);
}

TEST_P(Shopping, LeadsWhoHasTooLittleToMore) {
    SetMoney(0, 0);
    const Belongings before = Owned();
    OpenShop();
    constexpr const char* kTabs[] = {"deals", "gachas", "cosmetics", "resources"};
    int cards = 0;
    for (int tab = 0; tab < 4; ++tab) {
        m_player.Tap(kTabs[tab]);
        m_player.Wait(0.3);
        const Ref<Data::ShopData> shop = &Catalogue();
        for (const ShopBlock* block : *shop->GetTabContentByIndex(tab)) {
            for (const PurchasableItem& item : block->items) {
                const ShopItemAvailabilityState state = ShopDataManager::GetShopItemAvailabilityState(item);
                if (state.canAffordItem || !state.CanBeBought()) continue;
                SCOPED_TRACE(item.identifier);
                ++cards;
                Find(item.identifier);
                m_player.Tap(item.identifier);
                m_player.Tap("ACTION_CONFIRM_PURCHASE");
                m_player.WaitFor("ACTION_GO_TO_SHOP");
                m_player.Press(Engine::Key::Escape);
                m_player.WaitUntilGone("ACTION_GO_TO_SHOP");
                m_player.Press(Engine::Key::Escape);
                m_player.WaitUntil(
                    [] { return !Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>(); },
                    "the shop");
            }
        }
    }
    EXPECT_GT(cards, 20);
    WaitForAnswers();
    EXPECT_EQ(Owned(), before);
}

/// The game doesn't know yet that the shop doesn't have it any more.
TEST_P(Shopping, ChargesNothingForWhatTheShopHasLost) {
    SetMoney(1000, 100);
    OpenShop();
    m_player.Tap("resources");
    m_player.WaitFor("goldSmall");
    Catalogue().resourceShop.front()->items.front().identifier = "lost";
    m_player.Tap("goldSmall");
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>());

    ShopDataManager::UpdateAfterResourcesSync();
    m_player.Tap("lost");
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    m_player.Tap("OK");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("No purchase")) << "until the player closes it";
    TakePicture("popup_purchase_failed");
    m_player.Press(Engine::Key::Escape);
    m_player.Tap("goldSmall");  // it has asked what there is
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    WaitUntilBought();
    WaitForAnswers();
    EXPECT_EQ(Self().resources->gems, 970);
}

/// The server counts what was done with resources. When the game counts otherwise, it has to start anew; also
/// when another device has begun to play.
TEST_P(Shopping, BeginsAnewWhenTheServerKnowsBetter) {
    SetMoney(1000, 100);
    for (const auto& [error, told, picture] :
         {std::tuple("SESSION_ERROR", "session_server_error_description", "popup_session"),
          {"RESOURCE_COUNTER_ERROR", "transaction_failed_description", "popup_restart"}}) {
        OpenShop();
        m_player.Tap("resources");
        Find("goldSmall");
        m_player.Tap("goldSmall");
        const Ref<LobbyBaseState> before = Lobby();
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, {.headers = {{"play_status", "ERROR"}, {"play_error", error}}},
                              "/v4/shop/purchase");
        {
            const ScopedValue troubled(address, server.Address());
            m_player.Tap("ACTION_CONFIRM_PURCHASE");
            m_player.WaitFor(I18n::Translate(told));
            TakePicture(picture);
        }
        m_player.Tap("OK");
        m_player.WaitUntil([&] { return before->IsRetired(); }, "the new start");
        WaitForHome();
    }
}

TEST_P(Shopping, TellsWhatPlayersLookAt) {
    struct Events : Engine::Analytics {
        void SetUserProperty(const std::string&, const std::string&) override {}
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            if (name.starts_with("shop_")) m_text += name + " ";
            for (const auto& [key, value] : parameters) {
                if (key.starts_with("offer_id_")) m_text += value + " ";
            }
        }
        std::string m_text;
    } events;
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &events);
    OpenShop();
    EXPECT_TRUE(std::exchange(events.m_text, "").starts_with("shop_entered "));
    m_player.Tap("resources");
    m_player.Tap("deals");
    GoToCamp();
    m_player.Wait(1);
    EXPECT_EQ(events.m_text,
              "shop_offer_tab_opened season_pass starterPack campaignBundle ironBundle "
              "shop_exited ");
}

TEST_P(Shopping, TakesNothingFromWhoHasTooLittle) {
    SetMoney(29, 100);
    OpenShop();
    m_player.Tap("resources");
    Find("goldSmall");
    m_player.Tap("goldSmall");
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch("dailyGems"));
    EXPECT_EQ(Inventory().m_gems->GetCurrentValue(), 29);

    Find("goldSmall");
    m_player.Tap("goldSmall");
    m_player.Wait(0.3);
    m_player.Tap("No, thanks");
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>());
    EXPECT_EQ(Inventory().m_coins->GetCurrentValue(), 100);
}

/// The answer comes when the shop has gone.
TEST_P(Shopping, BringsWhatWasPaidForToWhoHasLeft) {
    SetMoney(1000, 100);
    OpenShop();
    m_player.Tap("resources");
    Find("goldSmall");
    m_player.Tap("goldSmall");
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.delay = 1}, "/v4/shop/purchase");
    const ScopedValue troubled(address, server.Address());
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    Lobby()->GoTo({.kind = LobbyPlace::Battles});
    m_player.WaitForState<MenuBattleState>();
    WaitForAnswers();
    m_player.Wait(1);
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    EXPECT_GT(Self().resources->coins, 100);
    EXPECT_EQ(Inventory().m_coins->GetUIValue(), Self().resources->coins);
}

TEST_P(Shopping, SellsNothingThatHasEnded) {
    SetMoney(1000, 10000);
    OpenShop();
    m_player.Tap("gachas");
    const ShopBlock* direct = nullptr;
    for (const ShopBlock* block : Catalogue().wagonShop) {
        if (block->identifier == "directShardOffers") direct = block;
    }
    ASSERT_TRUE(direct);
    const std::string card = direct->items.front().identifier;
    const int64_t midnight = direct->endTime.ToUnixMilliseconds();
    const auto passMidnight = [&] {
        Corbeline::ServerTime::Sync(midnight - 2500);
        m_player.Wait(0.5);
        Corbeline::ServerTime::Sync(midnight + 3000);
        m_player.Wait(1);
    };
    // With a question open, and with that for other offers.
    Find(card);
    m_player.Tap(card);
    m_player.WaitForState<ConfirmPurchaseState>();
    Corbeline::ServerTime::Sync(midnight + 100);
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>()) << "in its last second";
    passMidnight();
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>());
    m_player.Tap(card);
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ConfirmPurchaseState>());

    Corbeline::ServerTime::Sync(midnight - 60'000);
    ShopDataManager::UpdateAfterResourcesSync();
    m_player.Wait(0.5);
    Find("refresh_directShardOffers");
    m_player.Tap("refresh_directShardOffers");
    m_player.WaitForState<RefreshDirectShopOffersState>();
    TakePicture("popup_refresh_offers");
    passMidnight();
    m_player.Tap("ACTION_REFRESH_OFFERS");
    WaitForAnswers();
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch("ACTION_REFRESH_OFFERS")) << "before the new day's offers have come";
    Corbeline::ServerTime::Sync(midnight - 60'000);  // those of the server
    m_player.WaitFor("ACTION_REFRESH_OFFERS");
    EXPECT_EQ(Inventory().m_gems->GetCurrentValue(), 1000);
    EXPECT_EQ(Inventory().m_coins->GetCurrentValue(), 10000);
}

/// Also when the last ones ended while the player was elsewhere.
TEST_P(Shopping, AsksForTheNextOffers) {
    OpenShop();
    m_player.Tap("deals");
    const Ref<Data::ShopData> old = &Catalogue();
    Corbeline::ServerTime::Sync(old->nextRefreshDate.ToUnixMilliseconds() - 50'000);
    m_player.Wait(1);
    EXPECT_EQ(&Catalogue(), old) << "not all players ask at midnight";
    m_player.Tap("gachas");
    m_player.WaitUntil([&] { return &Catalogue() != old; }, "the next offers");
}

TEST_P(Shopping, BringsOtherOffersForGems) {
    SetMoney(1000, 10000);
    OpenShop();
    m_player.Tap("gachas");
    const int news = NotificationManager::GetShopTabNotificationCount(1);
    Find("refresh_directShardOffers");
    m_player.Tap("refresh_directShardOffers");
    m_player.Tap("ACTION_REFRESH_OFFERS");
    m_player.WaitUntil(
        [] { return !Main::m_currentGame->GetActiveStateOfType<RefreshDirectShopOffersState>(); },
        "other offers");
    WaitForAnswers();
    EXPECT_EQ(Inventory().m_gems->GetCurrentValue(), 990);
    EXPECT_EQ(Self().resources->gems, 990);
    m_player.Wait(0.5);
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(1), news) << "the player looks at them";
}

TEST_P(Shopping, StaysUnderAFinger) {
    SetMoney(1000, 10000);
    OpenShop();
    m_player.Tap("resources");
    m_player.Wait(0.5);
    const Ref<UIComponent> card = m_player.WaitFor("goldSmall");
    const Vector2 pixel = PixelOf(card);
    Engine::Input::FingerDown(0, pixel);
    Step(3);
    ShopDataManager::UpdateAfterResourcesSync();
    Step(10);
    EXPECT_FALSE(card->IsRetired());
    Engine::Input::FingerUp(0, pixel);
    m_player.WaitForState<ConfirmPurchaseState>();
    EXPECT_TRUE(card->IsRetired()) << "then the shop is brought up to date";
}

/// That of the second lobby has no field beside it.
class ShoppingBesideTheField : public Shopping {};
INSTANTIATE_TEST_SUITE_P(WideScreen, ShoppingBesideTheField, kWide);

TEST_P(ShoppingBesideTheField, GivesWayToTheArmysEditor) {
    OpenShop();
    Lobby()->CallAction("ENTER_ARMY_EDIT_STATE");  // as quests do
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(0.7);
    EXPECT_FALSE(m_player.CanTouch(Lobby()->Find(LobbyControl::Rank))) << "over the field";
    m_player.Tap("ACTION_EXIT_ARMY_EDIT_STATE");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch(Lobby()->Find(LobbyControl::Rank)));
}

TEST_P(Shopping, MarksWhatIsNewUntilThePlayerGoes) {
    WaitForHome();
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    NotificationManager::AddShopItemNotification(0, Catalogue().offerShop.front()->items.front().identifier);
    OpenShop();
    const auto countMarks = [this] { return std::ranges::count(m_player.Texts(), "!"); };
    const auto marks = countMarks();
    EXPECT_GT(marks, 0);
    ShopDataManager::UpdateAfterResourcesSync();  // as with each purchase
    m_player.Wait(0.5);
    EXPECT_EQ(countMarks(), marks);
}

TEST_P(Shopping, MarksNothingThatIsCollected) {
    const std::string chest = "dailyWoodenChest";
    OpenShop();
    m_player.Tap("gachas");
    m_player.Wait(0.5);
    const auto isMarked = [&] {
        return std::ranges::any_of(m_player.WaitFor(chest)->m_childs, [](const UIComponent* c) {
            return c->TypeName() == UICNotificationSingle::kTypeName;
        });
    };
    EXPECT_TRUE(isMarked());
    Catalogue().OpenDailyWagon(chest, {});
    WaitForAnswers();
    ShopDataManager::InvalidateShopDataExpirationDate();
    m_player.WaitUntil([&] { return Catalogue().GetItemWithOfferPopupId(chest)->isClaimable == false; },
                       "the new catalogue");
    ShopDataManager::UpdateAfterResourcesSync();
    m_player.Wait(0.5);
    EXPECT_FALSE(isMarked());
}

/// The second lobby's shop leaves none in view.
TEST_P(Shopping, ShowsABattlefieldThatIsForSaleWhereOneIsInView) {
    OpenShop();
    m_player.Tap("cosmetics");
    Find("fieldSnow");
    m_player.Wait(0.5);
    EXPECT_NE(m_player.Sees("See field_snow"), GetParam().isSecondLobby);
    if (GetParam().isSecondLobby) return;
    const Vector2 eye = PixelOf(m_player.WaitFor("See field_snow"));
    Engine::Input::FingerDown(0, eye);
    m_player.WaitFor("Radial progress bar");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("Radial progress bar")) << "it would lie on the field";
    TakePicture("shop_field");
    Engine::Input::FingerUp(0, eye);
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees("Radial progress bar"));
}

TEST_P(Shopping, IsClosedUntilItHasGoods) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    ShopDataManager::Shutdown();
    ShopDataManager::Init(Lobby());
    Step();
    ShowSeasonPassInShop();
    Step(2);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<ShopSubMenuState>());
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    Step(2);
    ShowSeasonPassInShop();
    m_player.WaitForState<ShopSubMenuState>();
}

TEST_P(Shopping, ShowsNewOffersOnce) {
    SetMoney(1000, 10000);
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    // The first row after the start has all that are for sale. It slides by and ends at its beginning.
    ShopDataManager::s_showsFirstRow = true;
    auto* row = m_player.WaitForState<OfferCarouselState>();
    const double opened = Main::m_gameTimeSinceAppStarted;
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([this] { return m_player.CanTouch("buy_starterPack"); }, "the first offer");
    EXPECT_GT(Main::m_gameTimeSinceAppStarted - opened, 2) << "all offers can be seen as they slide by";
    m_player.Wait(3);
    EXPECT_FALSE(row->IsRetired()) << "nobody has seen them all yet";
    for (const std::string& text : m_player.Texts())
        EXPECT_EQ(text.find("_shopBlock"), text.npos) << text;
    TakePicture("offers_1_row");
    const auto findInRow = [this](const char* card) {
        const Vector2 middle{static_cast<float>(m_screenWidth) / 2, static_cast<float>(m_screenHeight) / 2};
        for (int i = 0; i < 8 && !m_player.CanTouch(card); ++i) {
            m_player.FlickAt(middle, {-0.2f, 0}, 0.2);
            m_player.Wait(1);
        }
    };
    m_player.Tap("buy_starterPack");
    m_player.WaitForState<GachaState>();
    WaitUntilBought();
    EXPECT_EQ(m_player.TextOf("buy_starterPack"), "Received") << "the next pack waits in the shop";
    findInRow("buy_campaignBundle");
    const int gems = Inventory().m_gems->GetCurrentValue();
    m_player.Tap("buy_campaignBundle");
    m_player.WaitForState<GachaState>();
    WaitUntilBought();
    EXPECT_LT(Inventory().m_gems->GetCurrentValue(), gems - 200) << "the chest in it may hold some";
    TakePicture("offers_2_bought");
    m_player.Tap("Exit button");
    m_player.Wait(3);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<OfferCarouselState>());
    EXPECT_TRUE(Catalogue().offerPopups.IsEmpty());

    Catalogue().AddOfferPopUp("ironBundle", 1);
    m_player.WaitForState<OfferCarouselState>();
    m_player.WaitFor("buy_ironBundle");
    EXPECT_FALSE(m_player.CanTouch("buy_starterPack")) << "what the player knows";
}

TEST_P(Shopping, PutsOffersAwayThatEndWhileTheyAreShown) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    const ShopBlock* direct = nullptr;
    for (const ShopBlock* block : Catalogue().wagonShop) {
        if (block->identifier == "directShardOffers") direct = block;
    }
    ASSERT_TRUE(direct);
    const int64_t midnight = direct->endTime.ToUnixMilliseconds();
    const std::string offer = direct->items.front().identifier;
    Catalogue().AddOfferPopUp(offer, 1);
    Catalogue().AddOfferPopUp("starterPack", 1);
    m_player.WaitForState<OfferCarouselState>();
    const auto findInRow = [&] { return m_player.CanTouch("buy_" + offer); };
    m_player.WaitUntil([&] { return m_player.CanTouch("buy_starterPack"); }, "the first offer");
    const Vector2 middle{static_cast<float>(m_screenWidth) / 2, static_cast<float>(m_screenHeight) / 2};
    m_player.FlickAt(middle, {-0.2f, 0}, 0.2);
    m_player.WaitUntil(findInRow, "the other offer");
    Corbeline::ServerTime::Sync(midnight + 3000);
    m_player.WaitUntil([&] { return !m_player.Sees("buy_" + offer); }, "the end of the offer");
    m_player.WaitFor("buy_starterPack");
}

/// An older payment brings its goods in place of what the player wants now.
/// A store with a purchase that was paid for earlier, and its goods.
class OlderPurchase {
  public:
    explicit OlderPurchase(std::string& serverAddress)
        : m_server(
              serverAddress,
              {.body = std::string(AsText(WriteBson(
                   {{"claimData", Document::Fields()}, {"iap", {{"id", "older"}, {"shopItemId", "gems"}}}}))),
               .headers = {{"play_status", "OK"}, {"play_hash", ""}}},
              "/v4/shop/purchaseIap"),
          m_troubled(serverAddress, m_server.Address()) {}
    ~OlderPurchase() { Corbeline::IAPManager::Shutdown(); }

    void Deliver(const char* offer) {
        m_store.Take("older");
        const Ref<Corbeline::ServerProduct> product = New<Corbeline::ServerProduct>();
        product->iapId = m_store.m_product.id;
        product->shopItemId = offer;
        Corbeline::IAPManager::Initialize({product});
    }
    bool HasCome() const { return m_store.m_unconfirmed.empty(); }

    Corbeline::TestStore m_store;

  private:
    ScopedValue<Engine::Store*> m_replaced{Engine::Sdk::store, &m_store};
    TroubledServer m_server;
    ScopedValue<std::string> m_troubled;
};

TEST_P(Shopping, BringsWhatWasApprovedMeanwhile) {
    OpenShop();
    OlderPurchase purchase(Corbeline::Config::m_config->SERVER_BASE);
    purchase.Deliver("gems");
    m_player.WaitUntil([&] { return purchase.HasCome(); }, "the goods");
    m_player.WaitForState<ShopSubMenuState>();
}

TEST_P(Shopping, StillSellsAnOfferOnceOlderGoodsHaveCome) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    OlderPurchase purchase(Corbeline::Config::m_config->SERVER_BASE);
    const Corbeline::TestStore& store = purchase.m_store;
    const char* const id = "ironBundle";
    Catalogue().ForEachItem([&](int, PurchasableItem& item) {
        if (item.identifier != id) return;
        item.currency = "iap";
        item.iapId = store.m_product.id;
    });
    Catalogue().AddOfferPopUp(id, 1);
    m_player.WaitForState<OfferCarouselState>();
    purchase.Deliver(id);
    const std::string button = std::string("buy_") + id;
    m_player.Tap(button);
    m_player.WaitUntil([&] { return purchase.HasCome(); }, "the older goods");
    m_player.Wait(1);
    EXPECT_EQ(m_player.TextOf(button), store.m_product.priceText);
}

TEST_P(Shopping, AsksForOneNewOfferAfterTheOther) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    GameConfig::m_shopConfig->offerCarouselEnabled = false;
    Catalogue().AddOfferPopUp("ironBundle", 2);
    Catalogue().AddOfferPopUp("recruitersBundle", 1);
    ShopDataManager::s_showsFirstRow = true;  // as after the start
    Lobby()->m_playerData->rank = 3;
    WhatWaits::s_offersPass = true;
    GameConfig::m_seasonPassPopupConfig->seasonPassPopupPercentage = 1;
    const Vector2 beside{0.03f * static_cast<float>(m_screenWidth),
                         0.5f * static_cast<float>(m_screenHeight)};
    for (const char* title : {"The Recruiter's Bundle", "Iron for Gold"}) {
        SCOPED_TRACE(title);
        m_player.WaitFor(title);
        m_player.Wait(1);
        m_player.TapAt(beside);  // meant for what was there before
        m_player.Wait(0.5);
        EXPECT_TRUE(m_player.CanTouch("No, thanks"));
        m_player.Tap("No, thanks");
    }
    m_player.Wait(1);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<OfferingState>());
    EXPECT_TRUE(Catalogue().offerPopups.IsEmpty());
    EXPECT_TRUE(NotificationManager::IsShopItemNew(0, "ironBundle"));
    m_player.WaitFor("Get the season pass");
    m_player.Press(Engine::Key::Escape);
    Catalogue().AddOfferPopUp("ironBundle", 1);
    m_player.Wait(3);
    EXPECT_FALSE(m_player.Sees("Get the season pass"));
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<OfferingState>())
        << "until the player comes home again";
}

TEST_P(Shopping, ShowsOnceWhatWasBoughtOnTheWeb) {
    ChangeAccount([](Backend::Account& account) {
        const Ref<WebShopItems> goods = New<WebShopItems>();
        goods->sku = "GoldenChest";
        goods->quantity = 2;
        for (const char* name : {"coins", "gems", "bonusRP"})
            goods->content.emplace_back(New<GenericItemData>("resource", name, 0, 100));
        const Ref<WebShopDataObject> purchase = New<WebShopDataObject>();
        purchase->items.push_back(goods);
        purchase->transaction = New<WebShopTransaction>();
        purchase->transaction->id = "of today";
        account.player->webshopNotifications.push_back(purchase);
    });
    m_player.WaitForState<WebshopOfferState>();
    m_player.Wait(3);
    TakePicture("offers_3_web");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<WebshopOfferState>());
    WaitForAnswers();
    EXPECT_TRUE(Stored()->webshopNotifications.empty());
}

std::vector<std::string> TextsOn(const UIComponent& place) {
    std::vector<std::string> texts;
    for (const Ref<UIComponent>& child : place.m_childs) {
        if (const auto* text = dynamic_cast<const UITextBase*>(child.Get())) texts.push_back(text->Text());
        std::ranges::copy(TextsOn(*child), std::back_inserter(texts));
    }
    return texts;
}

/// The rules of the game's server, for a copy of the player's account.
struct Rehearsal {
    const Ref<Backend::SampleGame> game = Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
    const Ref<Backend::Account> account = Backend::ReadAccount();
    std::vector<Backend::Message> told;
    Backend::Realm nothing{""};
    Backend::Messaging nobody{{}};
    Backend::Call call{{*game, nothing, nobody, DateTime::UtcNow().ToUnixMilliseconds(), told}, *account};
};

TEST_P(Shopping, ShowsTheChancesThatTheServerGives) {
    const int openings = WholeOrShort(100'000, 10'000);
    WaitForAnswers();
    Rehearsal server;
    Backend::Call& call = server.call;
    const BmState& screen = *Lobby();
    for (const char* name : {"WoodenChest", "GoldenChest", "TomeCase"}) {
        SCOPED_TRACE(name);
        // By kind of things and rarity: how often they should come in all openings, and how often they did.
        std::map<std::string, std::pair<double, int>> counts;
        const auto key = [](const std::string& category, std::string_view rarity) {
            return category + " " + std::string(rarity);
        };
        double all = 0;
        const Data::GachaConfigDataObject& chest = *Definitions::GetGacha(name);
        for (const Data::GachaEntryDataObject* entry : chest.gachaEntries) {
            if (!entry->name.empty()) continue;
            // One entry at a time, as each is drawn.
            auto* alone = New<Data::GachaConfigDataObject>();
            alone->gachaEntries.emplace_back(const_cast<Data::GachaEntryDataObject*>(entry));
            const ChestDraw draw = ChestDraw::Of(*alone, screen, screen.m_playerData->rank).at(0);
            for (const auto& [rarity, chance] : {std::pair(ItemKinds::BRONZE, draw.chances.common),
                                                 {ItemKinds::SILVER, draw.chances.rare},
                                                 {ItemKinds::GOLD, draw.chances.mythic}})
                counts[key(draw.category, rarity)].first +=
                    openings * draw.chanceToAppear / 100 * chance / 100;
            all += openings;
        }
        for (int i = 0; i < openings; ++i) {
            const Ref<Data::ClaimedGachaData> opened = Backend::OpenChest(call, name, 1);
            for (const GenericItemData* item : opened->addedResources) {
                if (item->category != ItemKinds::RESOURCE)
                    ++counts[key(item->category,
                                 GenericItemData::GetItemRarity(item->category, item->name, 0))]
                          .second;
            }
            if (i % 1000 == 0) EndFrame();
        }
        for (const auto& [what, count] : counts) {
            const double share = count.first / all;
            EXPECT_NEAR(count.second, count.first, 5 * std::sqrt(all * share * (1 - share)) + 1) << what;
        }
    }
}

/// Whatever chance chooses, and at each rank: on cards, and in windows that list what a chest holds.
TEST_P(Shopping, ShowsTheAmountsThatTheServerGives) {
    const int openings = WholeOrShort(1000, 20);
    WaitForAnswers();
    Rehearsal server;
    for (const Ref<Data::UnitGroupDataObject>& group : server.game->definitions->groups)
        server.account->player->unlocks->unitGroups.push_back(group->name);
    auto* alone = New<Data::GachaConfigDataObject>();
    std::vector<Ref<Data::GachaConfigDataObject>>& chests = server.game->definitions->gachas;
    chests.emplace_back(alone);
    auto* window = New<UIWholeScreen>(Lobby(), "Contents");
    for (size_t i = 0; i + 1 < chests.size(); ++i) {
        for (const Ref<Data::GachaEntryDataObject>& entry : chests[i]->gachaEntries) {
            if (ItemKinds::IsCosmetic(entry->category) || entry->category == ItemKinds::TITLE) continue;
            alone->gachaEntries = {entry};
            alone->customPool = chests[i]->customPool;
            for (const int rank : {1, 4, 7, 11, 15}) {
                SCOPED_TRACE(testing::Message() << chests[i]->name << " at rank " << rank << ": "
                                                << entry->category << " " << entry->name);
                std::set<int> given;
                for (int opening = 0; opening < openings; ++opening) {
                    for (const GenericItemData* item :
                         Backend::OpenChest(server.call, alone->name, rank)->addedResources)
                        given.insert(item->amount);
                }
                if (given.empty()) continue;  // a small chance
                ASSERT_EQ(given.size(), 1u);
                const std::string amount = std::to_string(*given.begin()), card = LookOf(*alone, {rank}).text;
                EXPECT_EQ(card.substr(card.starts_with('+')), amount);
                window->DestroyChildren();
                AddChestContents(window, *alone, rank);
                const std::vector<std::string> lines = TextsOn(*window);
                EXPECT_TRUE(lines.empty() || std::ranges::any_of(lines,
                                                                 [&](const std::string& line) {
                                                                     return line.starts_with(amount + " ");
                                                                 }))
                    << testing::PrintToString(lines);
            }
            EndFrame();
        }
    }
    window->Destroy();
}

}  // namespace
}  // namespace Brindlemark
