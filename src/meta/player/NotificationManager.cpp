#include "meta/player/NotificationManager.h"

#include <algorithm>
#include <array>

#include "app/Settings.h"
#include "base/Text.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "data/Artifacts.h"
#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "framework/EventS.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {

namespace {

using Kind = NotificationManager::Kind;
using Ids = std::vector<std::string>;

struct KindData {
    const Corbeline::Setting<std::string>& stored;
    const char* event;
    std::string_view cosmeticCategory = {};
};

/// In the order of the kinds.
const KindData kKinds[] = {
    {Settings::unitFragmentNotifications, "EVENT_UNIT_NOTIFICATIONS_CHANGED"},
    {Settings::tomeNotifications, "EVENT_TOME_NOTIFICATIONS_CHANGED"},
    {Settings::artifactNotifications, "EVENT_ARTIFACT_NOTIFICATIONS_CHANGED"},
    {Settings::elixirNotifications, "EVENT_CONSUMABLE_NOTIFICATIONS_CHANGED"},
    {Settings::skinNotifications, "EVENT_SKIN_NOTIFICATIONS_CHANGED", ItemKinds::SKIN},
    {Settings::portraitNotifications, "EVENT_PORTRAIT_NOTIFICATIONS_CHANGED", ItemKinds::PORTRAIT},
    {Settings::titleNotifications, "EVENT_TITLE_NOTIFICATIONS_CHANGED", ItemKinds::TITLE},
    {Settings::bannerNotifications, "EVENT_BANNER_NOTIFICATIONS_CHANGED", ItemKinds::BANNER_BG},
    {Settings::slideNotifications, "EVENT_SLIDE_NOTIFICATIONS_CHANGED", ItemKinds::BRINDLEMARK},
};
constexpr size_t kKindCount = std::size(kKinds);
constexpr int kTabs = Data::ShopData::kTabCount;

struct Badges {
    std::array<Ids, kKindCount> newItems;
    std::array<Ids, kTabs> shopItems;
    Ids persistentShopItems, seenShopItems;
};
Badges s_badges;

const KindData& DataOf(Kind kind) {
    return kKinds[static_cast<size_t>(kind)];
}
Ids& NewOnes(Kind kind) {
    return s_badges.newItems[static_cast<size_t>(kind)];
}

bool Has(const Ids& ids, std::string_view id) {
    return std::ranges::find(ids, id) != ids.end();
}
/// Answers whether it was there.
bool Remove(Ids& ids, std::string_view id) {
    const auto found = std::ranges::find(ids, id);
    if (found == ids.end()) return false;
    ids.erase(found);
    return true;
}

Ids Load(const Corbeline::Setting<std::string>& stored) {
    Ids ids = Split(stored.Get(), ';');
    std::erase(ids, "");
    return ids;
}
void Save(const Ids& ids, const Corbeline::Setting<std::string>& stored) {
    stored = Join(ids, ";");
}
void SaveSeenShopItems() {
    Save(s_badges.seenShopItems, Settings::seenShopItems);
}

void Send(const char* event, const Any& data = {}) {
    EventS::SendEvent(NotificationManager::EVENT_SOURCE, event, data);
}

std::string OwnerOfSkin(std::string_view skin) {
    const UnitGroupData* owner = UnitDatabase::GetSkinOwnerGroup(skin);
    return owner ? owner->name : "";
}

/// Players get skins as a whole, so their parts are never new.
bool IsSkinOfItsOwn(std::string_view id) {
    const Data::SkinDataObject* skin = UnitDatabase::GetSkin(id);
    return skin && skin->skinID == id && skin->parentSkin.empty() && !OwnerOfSkin(id).empty();
}

void Changed(Kind kind, const std::string& id) {
    Save(NewOnes(kind), DataOf(kind).stored);
    const bool isCosmetic = !DataOf(kind).cosmeticCategory.empty();
    Send(DataOf(kind).event, kind == Kind::Skin ? Any(OwnerOfSkin(id)) : isCosmetic ? Any() : Any(id));
}

/// What the game has defined; looks are only asked for when the inventory is known.
bool IsKnown(Kind kind, std::string_view id) {
    switch (kind) {
        case Kind::UnitGroup:
            return UnitDatabase::GetUnitGroup(id);
        case Kind::Artifact:
            return UnitDatabase::GetArtifactItemMetaData(id);
        case Kind::Elixir:
            return UnitDatabase::GetRaidConsumableMetaData(id);
        default:
            return true;
    }
}

bool IsCosmeticItemLive(Kind kind, std::string_view id) {
    switch (kind) {
        case Kind::Skin:
            return IsSkinOfItsOwn(id);
        case Kind::Portrait: {
            const Data::PortraitDataObject* portrait = UnitDatabase::GetPortrait(id);
            return portrait && portrait->portraitId == id;
        }
        case Kind::Title:
            return UnitDatabase::FindTitle(id);
        case Kind::Banner:
            return UnitDatabase::FindBanner(id);
        default:
            return UnitDatabase::GetBattlefield(id);
    }
}

bool IsOwned(Kind kind, const std::string& id, PlayerInventoryData& inventory) {
    const Data::PlayerResources& resources = *inventory.m_playerData->resources;
    const auto holds = [&id](const OrderedMap<std::string, int>& amounts) {
        const int* amount = amounts.Find(id);
        return amount && *amount > 0;
    };
    switch (kind) {
        case Kind::UnitGroup: {
            const UnitGroupData* group = UnitDatabase::GetUnitGroup(id);
            return group && group->isLive && inventory.GetUnitFragments(id)->GetCurrentValue() > 0;
        }
        case Kind::Tome:
            return holds(resources.tomes);
        case Kind::Elixir:
            return holds(resources.elixirs);
        case Kind::Artifact:
            return IsKnown(kind, id) &&
                   std::ranges::any_of(resources.artifacts, [&id](const Artifacts::ArtifactInventoryItem* a) {
                       return a->artifactId == id;
                   });
        default:
            return inventory.HasCosmetic(std::string(DataOf(kind).cosmeticCategory), id) &&
                   IsCosmeticItemLive(kind, id);
    }
}

}  // namespace

const char* NotificationManager::EventOf(Kind kind) {
    return DataOf(kind).event;
}

void NotificationManager::LoadAllNotifications() {
    s_badges = {};
    s_badges.seenShopItems = Load(Settings::seenShopItems);
    for (size_t i = 0; i < kKindCount; ++i) {
        const Kind kind = static_cast<Kind>(i);
        NewOnes(kind) = Load(DataOf(kind).stored);
        std::erase_if(NewOnes(kind), [kind](const std::string& id) { return !IsKnown(kind, id); });
    }
}

void NotificationManager::SynchNotificationsWithInventoryItems(PlayerInventoryData& inventory) {
    for (size_t i = 0; i < kKindCount; ++i) {
        const Kind kind = static_cast<Kind>(i);
        const Ids ids = NewOnes(kind);
        for (const std::string& id : ids) {
            if (!IsOwned(kind, id, inventory)) ConsumeNotification(kind, id);
        }
    }
}

void NotificationManager::AddNotification(Kind kind, const std::string& id) {
    if (IsNew(kind, id) || (kind == Kind::Skin && !IsSkinOfItsOwn(id))) return;
    NewOnes(kind).push_back(id);
    Changed(kind, id);
}

void NotificationManager::ConsumeNotification(Kind kind, const std::string& id) {
    if (Remove(NewOnes(kind), id)) Changed(kind, id);
}

bool NotificationManager::IsNew(Kind kind, std::string_view id) {
    return Has(NewOnes(kind), id);
}

int NotificationManager::GetAllNotifications(Kind kind) {
    return static_cast<int>(NewOnes(kind).size());
}

int NotificationManager::GetSkinNotificationsByUnit(std::string_view unitGroup) {
    return static_cast<int>(std::ranges::count(NewOnes(Kind::Skin), unitGroup, OwnerOfSkin));
}

// --- Looks

static const KindData* FindCategory(std::string_view category) {
    const auto found = std::ranges::find(kKinds, category, &KindData::cosmeticCategory);
    return category.empty() || found == std::end(kKinds) ? nullptr : found;
}

void NotificationManager::AddNewCosmeticItemNotification(std::string_view category, const std::string& id) {
    if (const KindData* data = FindCategory(category)) AddNotification(static_cast<Kind>(data - kKinds), id);
}

void NotificationManager::ConsumeCosmeticNotification(std::string_view category, const std::string& id) {
    if (const KindData* data = FindCategory(category))
        ConsumeNotification(static_cast<Kind>(data - kKinds), id);
}

// --- The shop

static bool IsTab(int tabIndex) {
    return tabIndex >= 0 && tabIndex < kTabs;
}
static Ids& Tab(int tabIndex) {
    return s_badges.shopItems[static_cast<size_t>(tabIndex)];
}

void NotificationManager::SyncNotificationsWithShopItems(const Data::ShopData& shop, int rank,
                                                         const Data::PlayerData* lobbyPlayer,
                                                         const IsAvailable& isAvailable) {
    if (s_badges.seenShopItems.empty()) {
        shop.ForEachItem([rank](int, const PurchasableItem& item) {
            if (item.unlocksAtRank <= rank) s_badges.seenShopItems.push_back(item.identifier);
        });
        SaveSeenShopItems();
    }
    const std::array before = s_badges.shopItems;
    for (int tab = 0; tab < kTabs; ++tab) {
        Ids forSale;
        shop.ForEachItem([&](int itemTab, const PurchasableItem& item) {
            if (itemTab == tab) forSale.push_back(item.identifier);
        });
        std::erase_if(Tab(tab), [&forSale](const std::string& id) { return !Has(forSale, id); });
    }
    shop.ForEachItem([&](int tab, const PurchasableItem& item) {
        const std::string& id = item.identifier;
        if (Has(Tab(tab), id)) return;
        if (item.ItemCategory() == PurchasableItemCategory::dailyWagon) {
            const bool isUnlocked = !lobbyPlayer || item.unlocksAtRank < lobbyPlayer->rank;
            if (!item.isClaimable.value_or(false) || !isUnlocked) return;
            s_badges.persistentShopItems.push_back(id);
        } else if (Has(s_badges.seenShopItems, id) || item.unlocksAtRank > rank || !isAvailable(item)) {
            return;
        }
        Tab(tab).push_back(id);
    });
    if (s_badges.shopItems != before) Send(EVENT_SHOP_NOTIFICATIONS_CHANGED);
}

void NotificationManager::AddShopItemNotification(int tabIndex, const std::string& item) {
    if (!IsTab(tabIndex) || IsShopItemNew(tabIndex, item)) return;
    Remove(s_badges.seenShopItems, item);
    Tab(tabIndex).push_back(item);
    Send(EVENT_SHOP_NOTIFICATIONS_CHANGED, item);
    SaveSeenShopItems();
}

void NotificationManager::AddPersistentShopItemNotification(int tabIndex, const std::string& item) {
    if (!IsTab(tabIndex) || IsShopItemNew(tabIndex, item)) return;
    Tab(tabIndex).push_back(item);
    s_badges.persistentShopItems.push_back(item);
    Send(EVENT_SHOP_NOTIFICATIONS_CHANGED, item);
}

void NotificationManager::ConsumeShopTabNotifications(int tabIndex) {
    if (!IsTab(tabIndex)) return;
    const size_t seenBefore = s_badges.seenShopItems.size();
    std::erase_if(Tab(tabIndex), [](const std::string& item) {
        if (Has(s_badges.persistentShopItems, item)) return false;
        s_badges.seenShopItems.push_back(item);
        return true;
    });
    if (s_badges.seenShopItems.size() == seenBefore) return;
    Send(EVENT_SHOP_NOTIFICATIONS_CHANGED);
    SaveSeenShopItems();
}

void NotificationManager::ConsumePersistentShopNotification(const std::string& item) {
    Remove(s_badges.persistentShopItems, item);
    if (!Has(s_badges.seenShopItems, item)) s_badges.seenShopItems.push_back(item);
    if (!std::ranges::any_of(s_badges.shopItems, [&item](Ids& tab) { return Remove(tab, item); })) return;
    Send(EVENT_SHOP_NOTIFICATIONS_CHANGED, item);
    SaveSeenShopItems();
}

bool NotificationManager::IsShopItemNew(int tabIndex, std::string_view item) {
    return IsTab(tabIndex) && Has(Tab(tabIndex), item);
}

int NotificationManager::GetShopTabNotificationCount(int tabIndex) {
    return IsTab(tabIndex) ? static_cast<int>(Tab(tabIndex).size()) : 0;
}

int NotificationManager::GetAllShopNotifications() {
    int count = 0;
    for (const Ids& tab : s_badges.shopItems)
        count += static_cast<int>(tab.size());
    return count;
}

}  // namespace Brindlemark
