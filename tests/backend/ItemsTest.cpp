#include <set>

#include "backend/Backend.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Metagame.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Tomes.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::PurchasableItem;

namespace Backend {
namespace {

/// What players can get and pay with, all of it bought in a shop of the test's own.
class ItemsTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_game->newPlayer->resources->coins = 100'000;
        const auto add = [](auto& list, auto* record) { list.emplace_back(record); };
        auto* rune = New<RunesDataObject>();
        rune->runeId = "emberRune";
        rune->runeRarity = "common";
        rune->isLive = true;
        m_game->definitions->runes.clear();  // so that random ones are known
        add(m_game->definitions->runes, rune);
        auto* artifact = New<Brindlemark::Artifacts::ArtifactItemMetaData>();
        artifact->artifactId = "horn";
        artifact->rarity = "bronze";
        add(m_game->definitions->artifacts, artifact);
        auto* elixir = New<Brindlemark::Artifacts::RaidConsumableMetaData>();
        elixir->elixirId = "tonic";
        elixir->isLive = true;
        add(m_game->definitions->elixirs, elixir);
    }

    /// An item of the shop with one thing in it.
    PurchasableItem& AddItem(const std::string& id, const std::string& category, const std::string& name,
                             int amount) {
        PurchasableItem item;
        item.identifier = id;
        item.currency = "coins";
        item.price = 1;
        auto* content = New<PlayerInventoryItem>();
        content->category = category;
        content->name = name;
        content->amount = amount;
        item.content.emplace_back(content);
        std::vector<PurchasableItem>& items = m_game->definitions->shopData->resourceShop.front()->items;
        items.push_back(item);
        return items.back();
    }

    Document Buy(const std::string& id) { return Ask("/v4/shop/purchase?itemId=" + id); }

    /// The amount at a place such as "fragments.WolfGroup"; for a list, how often the name is in it.
    static int AmountAt(const Document& resources, const std::string& place) {
        const Document* value = &resources;
        for (const std::string& step : Split(place, '.')) {
            if (value->Kind() != ValueKind::Array) {
                value = &(*value)[step];
                continue;
            }
            int count = 0;
            for (const Document& item : value->AsArray()) {
                if (item.AsText() == step || item["name"].AsText() == step) ++count;
                if (item["artifactId"].AsText() == step) count += item["amount"].AsInt32();
            }
            return count;
        }
        return value->AsInt32();
    }
};

TEST_F(ItemsTest, ArriveWhateverTheyAre) {
    struct Case {
        const char *category, *name;
        int amount;
        const char* place;
    };
    const Case cases[] = {
        {"resource", "gems", 7, "gems"},
        {"resource", "eternite", 7, "eternite"},
        {"resource", "bonusRP", 7, "bonusRP"},
        {"resource", "autoRolls", 7, "autoRolls"},
        {"resource", "mana", 7, "mana"},
        {"resource", "premiumRations", 7, "premiumRations"},
        {"resource", "energyRations", 7, "energyRations.amount"},
        {"resource", "etherealRations", 2, "etherealRations.amount"},
        {"resource", "prismatic", 7, "artifactFragments.prismatic"},
        {"artifactFragment", "red", 7, "artifactFragments.red"},
        {"unit", "GiantGroup", 7, "fragments.GiantGroup"},
        {"fragment", "WolfGroup", 7, "fragments.WolfGroup"},
        {"tome", "lightBoots", 2, "tomes.lightBoots"},
        {"elixir", "tonic", 2, "elixirs.tonic"},
        {"rune", "emberRune", 2, "runes.emberRune"},
        {"randomRune", "", 2, "runes.emberRune"},
        {"artifact", "horn", 2, "artifacts.horn"},
        {"skin", "soldier-9", 1, "skins.soldier-9"},
        {"portrait", "profileWitch", 1, "portraits.profileWitch"},
        {"cosmetic", "profileRanger", 1, "portraits.profileRanger"},
        {"banner", "linen-banner", 1, "banners.linen-banner"},
        {"brindlemark", "field_snow", 1, "brindlemarks.field_snow"},
        {"title", "slayer", 1, "titles.slayer"},
    };
    for (const Case& test : cases)
        AddItem(std::string(test.category) + test.name, test.category, test.name, test.amount);
    m_game->newPlayer->resources->energyRations->amount = 0;
    m_game->newPlayer->resources->etherealRations->amount = 0;
    m_game->definitions->energyRationsConfig->rechargeFrequencyPerDay = 0;
    m_game->definitions->etherealRationsConfig->rechargeFrequencyPerDay = 0;
    Document before = Login()["resources"];
    for (const Case& test : cases) {
        const std::string id = std::string(test.category) + test.name;
        SCOPED_TRACE(id);
        const Document bought = Buy(id);
        EXPECT_EQ(m_error, "");
        const Document& after = bought["resources"];
        EXPECT_EQ(AmountAt(after, test.place) - AmountAt(before, test.place), test.amount);
        EXPECT_EQ(before["coins"].AsInt32() - after["coins"].AsInt32(), 1);
        EXPECT_EQ(bought["claimedGachas"][0]["addedResources"][0]["amount"].AsInt32(), test.amount);
        before = after;
    }
    EXPECT_EQ(Login()["resources"]["coins"], before["coins"]) << "what was answered is what is kept";
    Buy("resourceetherealRations");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "there is no room for more than three";
}

TEST_F(ItemsTest, ArePaidForInEachCurrencyOrNotSold) {
    PlayerResources& purse = *m_game->newPlayer->resources;
    purse.eternite = purse.bonusRP = purse.premiumRations = 50;
    purse.artifactFragments = {{"red", 50}, {"prismatic", 50}};
    const std::pair<const char*, const char*> currencies[] = {
        {"coins", "coins"},
        {"gems", "gems"},
        {"eternite", "eternite"},
        {"premiumRations", "premiumRations"},
        {"red", "artifactFragments.red"},
        {"prismatic", "artifactFragments.prismatic"},
        {"energyRations", "energyRations.amount"},
    };
    for (const auto& [currency, place] : currencies) {
        for (const int price : {15, 1'000'000}) {
            PurchasableItem& item = AddItem(currency + std::to_string(price), "fragment", "WolfGroup", 1);
            item.currency = currency;
            item.price = price;
        }
    }
    AddItem("gift", "fragment", "WolfGroup", 1).price = 0;
    AddItem("money", "fragment", "WolfGroup", 1).currency = "iap";
    AddItem("nonsense", "fragment", "WolfGroup", 1).currency = "buttons";
    Document before = Login()["resources"];
    for (const auto& [currency, place] : currencies) {
        SCOPED_TRACE(currency);
        Buy(std::string(currency) + "1000000");
        EXPECT_EQ(m_error, "RESOURCES_ERROR");
        const Document after = Buy(std::string(currency) + "15")["resources"];
        EXPECT_EQ(AmountAt(before, place) - AmountAt(after, place), 15);
        EXPECT_EQ(AmountAt(after, "fragments.WolfGroup") - AmountAt(before, "fragments.WolfGroup"), 1)
            << "only once";
        before = after;
    }
    for (const char* id : {"money", "nonsense", "nothing"}) {
        Buy(id);
        EXPECT_NE(m_error, "") << id;
    }
    EXPECT_EQ(AmountAt(Buy("gift")["resources"], "fragments.WolfGroup"),
              AmountAt(before, "fragments.WolfGroup") + 1);
}

TEST_F(ItemsTest, ThatWorkByThemselvesDoSoForThreeDaysEach) {
    constexpr int64_t kThreeDays = 72 * 3600 * int64_t{1000};
    auto* elixir = New<Brindlemark::Artifacts::RaidConsumableMetaData>();
    elixir->elixirId = "draught";
    elixir->elixirType = "auto";
    elixir->isLive = true;
    m_game->definitions->elixirs = {elixir};
    for (const char* id : {"first", "second"})
        AddItem(id, "elixir", "draught", 1);
    AddItem("any", "elixir", "", 1);
    Login();
    for (const int count : {1, 2}) {
        const Document player = Buy(count == 1 ? "first" : "second")["player"];
        EXPECT_EQ(player["autoElixirExpiration"].AsTime().ToUnixMilliseconds(), m_now + count * kThreeDays);
    }
    EXPECT_EQ(Buy("any")["claimedGachas"][0]["addedResources"].AsArray().size(), 0u)
        << "chance never gives it";
}

TEST_F(ItemsTest, ThatAreThereAlreadyBecomeGoldOrRise) {
    const auto coins = AddItem("coins", "resource", "coins", 1).content.front();
    AddItem("bundle", "banner", "linen-banner", 1).content.push_back(coins);
    AddItem("banner", "banner", "linen-banner", 1);
    AddItem("title", "title", "founder", 1);
    AddItem("league", "title", "leagueOak", 1);
    Login();
    Buy("banner");
    Buy("banner");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "nothing of it is new";
    const Document first = Buy("title"), second = Buy("bundle"), third = Buy("title");
    EXPECT_EQ(second["claimedGachas"][0]["conversionInfos"][0]["currency"].AsText(), "coins");
    EXPECT_GT(second["resources"]["coins"].AsInt32(), first["resources"]["coins"].AsInt32());
    EXPECT_EQ(first["claimedGachas"][0]["addedResources"][0]["upgradeLevel"].AsInt32(), 1);
    EXPECT_EQ(third["claimedGachas"][0]["addedResources"][0]["upgradeLevel"].AsInt32(), 2);
    for (int level = 0; level < 6; ++level)
        EXPECT_EQ(Buy("league")["claimedGachas"][0]["addedResources"][0]["upgradeLevel"].AsInt32(), level)
            << "players see it as one more";
}

TEST_F(ItemsTest, OfTheSharedPoolAreKnownToThePlayer) {
    auto* chest = New<GachaConfigDataObject>();
    chest->name = "test";
    chest->customPool = "default_pool";
    auto* entry = New<GachaEntryDataObject>();
    entry->category = "unit";
    entry->amount = 1;
    entry->chanceToAppear = 100;
    chest->gachaEntries.emplace_back(entry);
    m_game->definitions->gachas.emplace_back(chest);
    m_game->newPlayer->mmr = 0;  // ranks bring others
    m_game->newPlayer->unlocks->unitGroups = {"SpearmanGroup"};
    AddItem("bag", "gacha", "test", 50);
    Login();
    const Document bought = Buy("bag");
    EXPECT_EQ(bought["claimedGachas"].AsArray().size(), 50u);
    for (const Document& opened : bought["claimedGachas"].AsArray())
        EXPECT_EQ(opened["addedResources"][0]["name"].AsText(), "SpearmanGroup");
}

TEST_F(ItemsTest, ThatCameWithANewVersionAreKnownToPlayersOfTheirRank) {
    const auto isKnown = [](const Document& player) {
        return std::ranges::count(player["unlocks"]["unitGroups"].AsArray(), "TreantGroup",
                                  &Document::AsText) > 0;
    };
    EXPECT_FALSE(isKnown(Login()));
    for (const auto& group : m_game->definitions->groups)
        if (group->name == "TreantGroup") group->unlockRank = 1;
    Restart();
    EXPECT_TRUE(isKnown(Login()));
}

TEST_F(ItemsTest, StayAsRareWhenTheCommonOnesAreUsedUp) {
    constexpr int kChests = 40;
    m_game->definitions->portraits.clear();
    for (int i = 0; i < 2 * kChests; ++i) {
        auto* portrait = New<PortraitDataObject>();
        portrait->rarity = i % 2 ? "gold" : "silver";
        portrait->portraitId = portrait->rarity + std::to_string(i);
        portrait->isLive = true;
        m_game->definitions->portraits.emplace_back(portrait);
    }
    auto* chest = New<GachaConfigDataObject>();
    chest->name = "portraits";
    auto* entry = New<GachaEntryDataObject>();
    entry->category = "portrait";
    entry->chanceToAppear = 100;
    chest->gachaEntries.emplace_back(entry);
    m_game->definitions->gachas.emplace_back(chest);
    AddItem("bag", "gacha", "portraits", kChests);
    Login();
    int rare = 0, mythic = 0;
    const Document bought = Buy("bag");
    for (const Document& opened : bought["claimedGachas"].AsArray())
        ++(opened["addedResources"][0]["name"].AsText().starts_with("gold") ? mythic : rare);
    EXPECT_EQ(rare + mythic, kChests) << m_error;
    EXPECT_LT(mythic, kChests / 8) << "players read 2 %";
}

TEST_F(ItemsTest, OfChestsFollowTheirChances) {
    auto* chest = New<GachaConfigDataObject>();
    chest->name = "test";
    const auto add = [chest](const char* category, double appears, double rare, double mythic) {
        auto* entry = New<GachaEntryDataObject>();
        entry->category = category;
        entry->amount = 1;
        entry->chanceToAppear = appears;
        entry->rareChance = rare;
        entry->mythicChance = mythic;
        chest->gachaEntries.emplace_back(entry);
    };
    add("unit", 100, 20, 5);
    add("tome", 25, 0, 100);
    add("artifact", 100, 0, 0);
    add("cosmetic", 100, 0, 0);
    m_game->definitions->gachas.emplace_back(chest);
    for (const auto& group : m_game->definitions->groups)
        group->unlockRank = 0;  // ranks bring none
    m_game->newPlayer->unlocks->unitGroups = {"SpearmanGroup", "KnightGroup", "GiantGroup", "WolfGroup"};
    for (const auto& group : m_game->definitions->groups)
        if (group->name == "WolfGroup") group->customPool = {"wild"};  // ordinary chests don't have it
    constexpr int kBags = 40, kChests = 50;
    AddItem("bag", "gacha", "test", kChests);
    Login();
    std::map<std::string, int> found;
    for (int i = 0; i < kBags; ++i) {
        const Document bought = Buy("bag");
        ASSERT_EQ(bought["claimedGachas"].AsArray().size(), size_t{kChests});
        for (const Document& opened : bought["claimedGachas"].AsArray()) {
            for (const Document& item : opened["addedResources"].AsArray())
                ++found[item["category"].AsText() + " " + item["name"].AsText()];
        }
    }
    constexpr double kAll = kBags * kChests;
    EXPECT_NEAR(found["fragment SpearmanGroup"] / kAll, 0.75, 0.04);
    EXPECT_NEAR(found["fragment KnightGroup"] / kAll, 0.2, 0.04);
    EXPECT_NEAR(found["fragment GiantGroup"] / kAll, 0.05, 0.02);
    int artifacts = 0;
    for (const auto& artifact : m_game->definitions->artifacts)
        artifacts += found["artifact " + artifact->artifactId];
    EXPECT_EQ(artifacts, kAll);
    EXPECT_EQ(found["portrait profileWitch"], 1) << "each cosmetic comes once";
    // Nobody finds what their rank or the season doesn't have.
    const std::vector<std::string>& ofSeason = *m_game->definitions->seasonData->powers;
    int tomes = 0;
    for (const auto& tome : m_game->definitions->tomes) {
        const int count = found["tome " + tome->tomeId];
        tomes += count;
        EXPECT_TRUE(count == 0 || (tome->unlockRank <= 2 && std::ranges::count(ofSeason, tome->tomeId) > 0))
            << tome->tomeId;
    }
    EXPECT_NEAR(tomes, kAll / 4, 100);

    // Chests of one set have units that the player has yet to meet.
    chest->customPool = "wild";
    std::set<std::string> wild;
    for (int i = 0; i < 5; ++i) {
        const Document bought = Buy("bag");
        for (const Document& opened : bought["claimedGachas"].AsArray())
            wild.insert(opened["addedResources"][0]["name"].AsText());
    }
    EXPECT_EQ(wild, (std::set<std::string>{"EagleGroup", "ToadGroup", "WolfGroup"}));
}

}  // namespace
}  // namespace Backend
