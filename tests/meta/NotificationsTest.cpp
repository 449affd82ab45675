/*
 * Checks what counts as new for the player and for how long: units, skins, tomes, banners, hunts,
 * shop items and news, and the badges that count them. Notices are added, announced as events, and
 * taken away by a Consume call or when the inventory or the shop no longer has the item. Those of
 * units, tomes and banners are read back from Settings to see what was saved. A test calls Watch
 * before the steps it cares about and then reads Events. NotificationManager is used through
 * static calls, so SetUp loads its notices afresh for each test.
 */
#include "battle/units/UnitDatabase.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/Content.h"
#include "data/Events.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "framework/ServerTime.h"
#include "meta/player/EventNotifications.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Badges.h"
#include "net/RequestBundleManager.h"
#include "support/GameRules.h"
#include "ui/UITest.h"

namespace Brindlemark {
namespace {

using Kind = NotificationManager::Kind;

class NotificationsTest : public Installed<UITest> {
  protected:
    void SetUp() override {
        Installed<UITest>::SetUp();
        UnitDatabase::Initialize();
        // Both groups are made of unit U, whose further skins are red and arm, and arm is only a
        // part of red. The banner old is not live. The tests rely on these differences.
        GameRules::Set(R"({
            "energyRationsConfig": {"maxAmount": 3, "rationsPerCycle": 1, "rechargeFrequencyPerDay": 3},
            "etherealRationsConfig": {"maxAmount": 3, "rationsPerCycle": 1, "rechargeFrequencyPerDay": 3},
            "units": [{"name": "U", "colliderShape": "circle", "defaultSkin": "plain", "skins": ["red", "arm"]}],
            "groups": [{"name": "Spears", "unitName": "U", "formation": "line", "isLive": true},
                       {"name": "Bows", "unitName": "U", "formation": "line", "isLive": true}],
            "skins": [{"skinID": "plain", "isLive": true}, {"skinID": "red", "isLive": true},
                      {"skinID": "arm", "isLive": true, "parentSkin": "red"}],
            "banners": [{"bannerId": "iron", "isLive": true}, {"bannerId": "gold", "isLive": true},
                        {"bannerId": "old"}]})");
        // Comes after the rules, since loading checks saved ids against them and drops a group
        // they do not have.
        NotificationManager::LoadAllNotifications();
    }
    void TearDown() override {
        UnitDatabase::Shutdown();
        Installed<UITest>::TearDown();
    }
    /// Notes the events of a kind with their data.
    void Watch(const char* event) {
        // An event that carries no string is noted as "-", which tells it from one that names an
        // item.
        const auto note = [this](EventC*, const Any& data) { m_notes->Add(data.Get<std::string>("-")); };
        EventS::SubscribeToEvent(m_watcher->m_entity, NotificationManager::EVENT_SOURCE, event,
                                 {m_watcher, note});
    }
    std::string Events() {
        // The step lets events arrive that were sent since the last call. Taking the notes empties
        // them, so each call tells only what is new since the one before.
        Step();
        return m_notes->Take();
    }

    Ref<Notes> m_notes = New<Notes>();
    // The subscriptions hang on its entity, so it has to exist before Watch is called. The test
    // that makes it also destroys it.
    Handle<UICanvas> m_watcher;
    GameRules m_rules;
};

TEST_F(NotificationsTest, AreKeptUntilTheyAreConsumed) {
    m_watcher = New<UICanvas>(nullptr);
    Watch(NotificationManager::EventOf(Kind::UnitGroup));
    NotificationManager::AddNotification(Kind::UnitGroup, "Spears");
    // The second notice for Spears changes nothing: one event and one saved entry are expected for
    // it.
    NotificationManager::AddNotification(Kind::UnitGroup, "Spears");
    NotificationManager::AddNotification(Kind::UnitGroup, "Bows");
    EXPECT_EQ(Events(), "Spears, Bows");
    EXPECT_EQ(Settings::unitFragmentNotifications.Get(), "Spears;Bows");

    // The empty entries and the unknown group Gone are dropped on loading, which leaves Spears and
    // Bows. Loading announces neither of them, as the next Events has only the consumed Spears.
    Settings::unitFragmentNotifications = ";Spears;;Gone;Bows;";
    NotificationManager::LoadAllNotifications();
    EXPECT_EQ(NotificationManager::GetAllNotifications(Kind::UnitGroup), 2);
    NotificationManager::ConsumeNotification(Kind::UnitGroup, "Spears");
    // Consuming it again has no effect, so two calls give one event.
    NotificationManager::ConsumeNotification(Kind::UnitGroup, "Spears");
    EXPECT_EQ(Events(), "Spears");
    EXPECT_FALSE(NotificationManager::IsNew(Kind::UnitGroup, "Spears"));
    EXPECT_EQ(Settings::unitFragmentNotifications.Get(), "Bows");
    m_watcher->Destroy();
}

TEST_F(NotificationsTest, TellOfContractsThatWereNeverSeen) {
    const DateTime now = Corbeline::ServerTime::UtcNow();
    // Makes a hunt with these contracts the only event in the game, asks whether it is new, then
    // marks it as seen. It started a day ago and ends in a day, so it is running. Each call builds
    // on what the earlier ones marked as seen.
    const auto hunt = [&](int id, std::vector<const char*> contracts) {
        auto* event = New<Data::HuntEventDataObject>();
        event->eventType = "hunt";
        event->identifier = id;
        event->startTime = now - TimeSpan::FromSeconds(86400);
        event->endTime = now + TimeSpan::FromSeconds(86400);
        event->huntProgress = New<Data::PlayerHuntDataObject>();
        for (const char* contract : contracts)
            event->huntProgress->contracts.emplace_back(New<Data::HuntContractDataObject>())->contractId =
                contract;
        GameManager::m_eventDatas = {event};
        const bool isNew = EventNotifications::IsAnythingNew(Data::EventTypeBl::hunt);
        EventNotifications::EventSeen(Data::EventTypeBl::hunt);
        EXPECT_FALSE(EventNotifications::IsAnythingNew(Data::EventTypeBl::hunt));
        return isNew;
    };
    // A hunt is new by itself, even without contracts. Next wolves and bears are new, and then
    // frogs is, though wolves is known by now. Hunt 8 is new although bears was seen in hunt 7.
    EXPECT_TRUE(hunt(7, {}));
    EXPECT_TRUE(hunt(7, {"wolves", "bears"}));
    EXPECT_TRUE(hunt(7, {"wolves", "frogs"}));
    EXPECT_FALSE(hunt(7, {"bears", "frogs"})) << "they have only come back";
    EXPECT_TRUE(hunt(8, {"bears"}));
}

TEST_F(NotificationsTest, TellWhoWearsANewSkin) {
    m_watcher = New<UICanvas>(nullptr);
    Watch(NotificationManager::EventOf(Kind::Skin));
    // Of the three only red is announced, and the event carries the group that wears it, not the
    // skin. Spears and Bows share unit U, yet the notice goes to Spears alone, the first of the
    // two in the rules.
    for (const char* skin : {"red", "arm", "unknown"})
        NotificationManager::AddNewCosmeticItemNotification("skin", skin);
    EXPECT_EQ(Events(), "Spears") << "parts of skins and unknown ones are never new";
    EXPECT_EQ(NotificationManager::GetSkinNotificationsByUnit("Spears"), 1);
    EXPECT_EQ(NotificationManager::GetSkinNotificationsByUnit("Bows"), 0);
    // The skin is consumed by its own name, while the event names the group again.
    NotificationManager::ConsumeCosmeticNotification("skin", "red");
    EXPECT_EQ(Events(), "Spears");
    m_watcher->Destroy();
}

TEST_F(NotificationsTest, GoWithWhatThePlayerHasLost) {
    RequestBundleManager::Initialize();
    auto* player = New<Data::PlayerData>();
    player->resources = New<Data::PlayerResources>();
    // Each kind has something the player owns and something not: there are no fragments of Bows,
    // rage has a count of 0, the tome unknown is not in the record, and the banner gold is
    // missing. A count of 0 is treated like no entry.
    player->resources->fragments.Set("Spears", 3);
    player->resources->tomes.Set("haste", 1);
    player->resources->tomes.Set("rage", 0);
    player->resources->banners = {"iron", "old"};
    for (const char* id : {"Spears", "Bows"})
        NotificationManager::AddNotification(Kind::UnitGroup, id);
    for (const char* id : {"haste", "rage", "unknown"})
        NotificationManager::AddNotification(Kind::Tome, id);
    for (const char* id : {"iron", "gold", "old"})
        NotificationManager::AddNotification(Kind::Banner, id);

    // The inventory is needed for this call alone and lives until the end of the statement.
    NotificationManager::SynchNotificationsWithInventoryItems(
        *New<PlayerInventoryData>(player, nullptr, ArmySlotLevelManager::Start()));
    EXPECT_EQ(Settings::unitFragmentNotifications.Get(), "Spears");
    EXPECT_EQ(Settings::tomeNotifications.Get(), "haste");
    EXPECT_EQ(Settings::bannerNotifications.Get(), "iron") << "nobody can wear the old one any more";
    RequestBundleManager::Shutdown();
}

// --- The shop

Ref<ShopBlock> Block(std::vector<PurchasableItem> items) {
    auto* block = New<ShopBlock>();
    block->items = std::move(items);
    return block;
}

TEST_F(NotificationsTest, PointToWhatTheShopHasSinceTheLastVisit) {
    m_watcher = New<UICanvas>(nullptr);
    Watch(NotificationManager::EVENT_SHOP_NOTIFICATIONS_CHANGED);
    // Tab 0 holds the offers and tab 1 the wagon. Both late and rare unlock at rank 3, but the
    // filter in sync turns rare away, so it must not be counted.
    const Ref<Data::ShopData> shop = New<Data::ShopData>();
    shop->offerShop = {Block({{.identifier = "early", .unlocksAtRank = 1},
                              {.identifier = "late", .unlocksAtRank = 3},
                              {.identifier = "rare", .unlocksAtRank = 3}})};
    shop->wagonShop = {Block(
        {{.identifier = "daily", .isClaimable = true, .itemCategory = PurchasableItemCategory::dailyWagon}})};
    const auto sync = [&](int rank) {
        NotificationManager::SyncNotificationsWithShopItems(
            *shop, rank, nullptr, [](const PurchasableItem& item) { return item.identifier != "rare"; });
    };
    // At rank 2 early can be bought but is not new, so only daily counts, in tab 1.
    sync(2);
    EXPECT_EQ(Events(), "-");
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(0), 0);
    EXPECT_TRUE(NotificationManager::IsShopItemNew(1, "daily"));
    // Rank 3 opens late, which makes 2 together with daily. The second sync finds nothing
    // different and sends no event.
    sync(3);
    sync(3);
    EXPECT_EQ(Events(), "-");
    EXPECT_TRUE(NotificationManager::IsShopItemNew(0, "late"));
    EXPECT_EQ(NotificationManager::GetAllShopNotifications(), 2);

    // A persistent notice names its item in the event and is left alone when its tab is cleared.
    // So "gift" is followed by one "-" for late. Clearing tab 0 again, or tab 4 without notices,
    // sends nothing.
    NotificationManager::AddPersistentShopItemNotification(0, "gift");
    NotificationManager::ConsumeShopTabNotifications(0);
    NotificationManager::ConsumeShopTabNotifications(0);
    NotificationManager::ConsumeShopTabNotifications(4);
    EXPECT_EQ(Events(), "gift, -");
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(0), 1);
    NotificationManager::ConsumePersistentShopNotification("gift");
    EXPECT_EQ(Events(), "gift");

    // What was seen survives loading, so the same shop at the same rank brings nothing back.
    NotificationManager::LoadAllNotifications();
    sync(3);
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(0), 0) << "seen items stay seen";
    // Adding late directly makes it new again although it was seen, and that survives loading too.
    NotificationManager::AddShopItemNotification(0, "late");
    NotificationManager::LoadAllNotifications();
    sync(3);
    EXPECT_TRUE(NotificationManager::IsShopItemNew(0, "late"));

    // Throws away the events so far, so the next check sees only those of the sync below.
    Events();
    // late leaves the shop and newest comes, so tab 0 has one notice before and after. An event
    // has to be sent all the same; comparing only the counts would miss the change.
    shop->offerShop = {Block({{.identifier = "newest", .unlocksAtRank = 3}})};
    sync(3);
    EXPECT_EQ(Events(), "-") << "the badge's count stays, not what it counts";
    EXPECT_FALSE(NotificationManager::IsShopItemNew(0, "late")) << "nobody can buy it any more";
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(0), 1);
    m_watcher->Destroy();
}

// --- Badges

TEST_F(NotificationsTest, CountOnBadges) {
    auto* button = New<UICanvas>(nullptr);
    auto* badge = New<UICNotificationMulti>(button, NewNotification);
    // The badge adds up three sources: notices of unit groups, skins that Spears wears, and tab 2
    // of the shop.
    badge->Listen(Kind::UnitGroup);
    badge->ListenToUnitGroup(Kind::Skin, "Spears");
    badge->ListenShopTabNotifications(2);
    const auto scale = [badge] { return badge->m_TC->transform->LocalScale().x; };
    const auto text = [badge] { return dynamic_cast<UITextBase&>(*badge->m_childs.front()).Text(); };
    button->Update();
    EXPECT_EQ(scale(), 0) << "hidden while nothing is new";

    // Spears, red and hat make 3. The wagon is in tab 1, which this badge does not listen to.
    NotificationManager::AddNotification(Kind::UnitGroup, "Spears");
    NotificationManager::AddNotification(Kind::Skin, "red");
    NotificationManager::AddShopItemNotification(2, "hat");
    NotificationManager::AddShopItemNotification(1, "wagon");
    Step(2);
    EXPECT_EQ(text(), "3");
    EXPECT_EQ(scale(), 1);

    NotificationManager::ConsumeNotification(Kind::UnitGroup, "Spears");
    Step(2);
    EXPECT_EQ(text(), "2");
    // Nothing is left to count, so the badge begins to shrink. Bows comes five steps later, and
    // the badge has to return to full size instead of vanishing.
    NotificationManager::ConsumeNotification(Kind::Skin, "red");
    NotificationManager::ConsumeShopTabNotifications(2);
    Step(5);
    NotificationManager::AddNotification(Kind::UnitGroup, "Bows");  // while it still shrinks
    Step(30);
    EXPECT_EQ(text(), "1");
    EXPECT_EQ(scale(), 1);
    button->Destroy();
}

TEST_F(NotificationsTest, BadgesShrinkAwayOnce) {
    auto* button = New<UICanvas>(nullptr);
    auto* badge = New<UICNotificationSingle>(button, NewNotification, 2);
    button->Update();
    // The first Destroy only starts the shrinking, so the button still has its child three steps
    // later. The second removes the badge at once.
    badge->Destroy();
    Step(3);
    EXPECT_EQ(button->m_childs.size(), 1u);
    badge->Destroy();
    EXPECT_TRUE(button->m_childs.empty()) << "who is in a hurry doesn't wait";
    button->Destroy();
}

TEST_F(NotificationsTest, CountUnseenNews) {
    IBmState lobby;
    lobby.m_playerData = New<Data::PlayerData>();
    Data::PlayerData& player = *lobby.m_playerData;
    // Only news released after this moment counts: one second earlier and the very same time are
    // seen, one second later is not.
    player.lastSeenNews = GameRules::Time("2024-03-05T07:00:00Z");
    for (const char* time : {"2024-03-05T06:59:59Z", "2024-03-05T07:00:00Z", "2024-03-05T07:00:01Z"}) {
        player.news.emplace_back(New<Data::MessageDataObject>());
        player.news.back()->releaseTime = GameRules::Time(time);
    }
    EXPECT_EQ(CountUnseenNews(player), 1);

    // The button gets the address of lobby, which has to outlive it, so it is destroyed before the
    // test returns.
    auto* button = New<UIMessageCenterButton>(nullptr, &lobby);
    button->Update();
    // The badge is found as the button's last child; another child added after it would break this
    // cast.
    const auto* badge = dynamic_cast<UICNotificationMulti*>(button->m_childs.back().Get());
    ASSERT_TRUE(badge);
    EXPECT_EQ(badge->Count(), 1);
    // The new time is set before the event is sent, so the button counts with it.
    player.lastSeenNews = player.news.back()->releaseTime;
    EventS::SendEvent(UIMessageCenterButton::EVENT_SOURCE, UIMessageCenterButton::EVENT_NEWS_SEEN);
    Step(2);
    EXPECT_EQ(badge->Count(), 0);
    button->Destroy();
}

}  // namespace
}  // namespace Brindlemark
