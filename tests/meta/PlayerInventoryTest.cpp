/*
 * Checks that the inventory keeps the player's goods right while the server has the last word.
 * Selling, upgrading and claiming change the values at once, and the answer corrects them later.
 * Inventories adds rules and one player to LobbyTest, and tests that send requests compare values
 * before and after WaitForAnswers. Others set the values directly and look at costs, room,
 * currencies and what the camp has gathered.
 */
#include "meta/player/PlayerInventoryData.h"

#include <set>

#include "data/Units.h"
#include "meta/LobbyTest.h"

namespace Brindlemark {
namespace {

using Corbeline::DataObject;
using Data::InventoryUnit;
using Data::PlayerData;

/// Two groups of spearmen, and rules by which the next level costs twice as much: 10 gold and a fragment, 20
/// and 2, 40 and 4.
class Inventories : public LobbyTest {
  protected:
    void SetUp() override {
        LobbyTest::SetUp();
        // Gold is multiplied by 1.5 at the player's rank 2. Common and mythic costs have the same
        // numbers here.
        GameRules::Set(R"({
            "units": [{"name": "SpearmanUnit"}],
            "groups": [{"name": "Spearmen", "unitName": "SpearmanUnit", "rarity": "gold"},
                       {"name": "Archers", "unitName": "SpearmanUnit", "rarity": "bronze"}],
            "raidRationsConfig": {}, "energyRationsConfig": {}, "etherealRationsConfig": {},
            "inventoryConfig": {"gpTickRate": 60, "maxGoldPile": 100, "goldPoolSize": 70},
            "rankMultiplierConfig": {"goldMultiplier": [1, 1, 1.5]},
            "unitUpgradeCostConfig": {"maxLevel": 3, "maxCostScaleLevel": 9, "commonFragmentGrowth": 2,
                "commonGoldGrowth": 2, "commonGoldBaseValue": 10, "mythicFragmentGrowth": 2, "mythicGoldGrowth": 2,
                "mythicGoldBaseValue": 10}})");
        EnterLobby(R"({"rank": 2, "resources": {
            "coins": 100, "gems": 5, "fragments": {"Spearmen": 3, "Archers": 1},
            "units": [{"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 1}]}})");
    }

    // Steps until no HTTP component is alive. Resources that came in during a request only mark
    // the inventory as dirty, so the sync is made up for here, after the last answer.
    void WaitForAnswers() {
        EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
        if (m_inventory->m_isResourcesDirty) m_inventory->ResourcesSync();
    }
    /// What the player has, and what the bar shows.
    std::string Coins() const {
        // The first number changes at once, while the second may still be counting towards it: 50
        // added to 100 coins gives "150 100".
        return std::to_string(m_inventory->m_coins->GetCurrentValue()) + " " +
               FloatText(m_inventory->m_coins->GetUIValue());
    }
    int Fragments(const char* group) { return m_inventory->GetUnitFragments(group)->GetCurrentValue(); }
    static Data::PlayerResources* Resources(const char* json) {
        return DataObject::FromJSON<Data::PlayerResources>(json);
    }
};

TEST_F(Inventories, TakeOverWhatTheServerSays) {
    m_inventory->AddToResources("coins", 50);
    EXPECT_EQ(Coins(), "150 100");
    m_inventory->SetNewResources(Resources(R"({"coins": 150})"));
    EXPECT_EQ(Coins(), "150 100") << "it may still be counting";
    // 120 differs from the 150 the inventory has, so both numbers jump to it. The null among the
    // units has to be skipped: the entry before it raises a to level 2, and the one after it adds
    // b.
    m_inventory->SetNewResources(Resources(R"({"coins": 120, "fragments": {"Archers": 4}, "units": [
        {"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 2}, null,
        {"groupName": "Archers", "inventoryId": "b", "unitLevel": 1}]})"));
    EXPECT_EQ(Coins(), "120 120");
    EXPECT_EQ(Fragments("Archers"), 4);
    EXPECT_EQ(Fragments("Spearmen"), 3) << "not in the record";
    EXPECT_EQ(m_inventory->GetUnitItemData("Spearmen", "a")->unitLevel, 2);
    EXPECT_TRUE(m_inventory->GetUnitItemData("Archers", "b"));
}

TEST_F(Inventories, TakeForNewWhatTheLastSeasonLeftBehind) {
    // SetUp has already entered a lobby. It is left here because TearDown exits only the one
    // entered last.
    m_lobbyGame->m_lobby->Exit();
    // An item counts as owned if the player has more than the rewards brought. Of 9 Spearmen 4 are
    // rewards, so 5 are older. Archers, Haste and Ring came with the rewards alone. Fury has one
    // copy in stock and one on a unit, 2 against 1. Drum has just the reward's amount, but also a
    // level. Wolves has no fragments, but a unit.
    EnterLobby(R"({
        "resources": {"fragments": {"Spearmen": 9, "Archers": 2, "Wolves": 0}, "tomes": {"Haste": 1, "Fury": 1},
            "artifacts": [{"artifactId": "Ring", "amount": 1}, {"artifactId": "Drum", "amount": 1, "level": 1}],
            "units": [{"groupName": "Wolves", "inventoryId": "a", "attachedSkills": {"0": {"tomeId": "Fury"}}}]},
        "previousSeasonRewards": {"claimedGachas": [{"addedResources": [
            {"name": "Spearmen", "amount": 4}, {"name": "Archers", "amount": 2}, {"name": "Haste", "amount": 1},
            {"name": "Fury", "amount": 1}, {"name": "Ring", "amount": 1}, {"name": "Drum", "amount": 1}]}]}})");
    // Copied into a set, so neither order nor duplicates matter.
    const std::set<std::string> owned(m_inventory->m_ownedItems.begin(), m_inventory->m_ownedItems.end());
    EXPECT_EQ(owned, (std::set<std::string>{"Drum", "Fury", "Spearmen", "Wolves"}));
}

TEST_F(Inventories, WaitForRequestsThatAreUnderWay) {
    Answer<PlayerData>(R"({"resources": {"coins": 130, "fragments": {"Archers": 0}}})");
    // There is one fragment of Archers, so selling 2 is refused and selling 1 goes through.
    EXPECT_FALSE(m_inventory->SellFragments("Archers", 2));
    EXPECT_TRUE(m_inventory->SellFragments("Archers", 1));
    // Arrives while the sale is under way, so neither its 999 coins nor its fragment is taken
    // over. The inventory only notes that it is dirty and later gets 130 coins from the answer.
    m_inventory->SetNewResources(Resources(R"({"coins": 999, "fragments": {"Archers": 1}})"));
    EXPECT_EQ(Coins(), "100 100") << "this was said before the sale";
    EXPECT_EQ(Fragments("Archers"), 0);
    EXPECT_TRUE(m_inventory->m_isResourcesDirty);
    WaitForAnswers();
    EXPECT_EQ(Coins(), "130 130");
    EXPECT_EQ(Fragments("Archers"), 0);
}

TEST_F(Inventories, DeployWhatCanBePaidAndHasRoom) {
    // Spearmen have room for two units. Each case after the first lacks just one condition, so a
    // check that is dropped shows up under its name.
    const struct {
        const char* name;
        int coins, fragments, owned;
        bool isPossible;
    } cases[] = {
        {"just enough", 10, 1, 1, true},
        {"too little gold", 9, 1, 1, false},
        {"no fragment", 10, 0, 1, false},
        {"no room", 10, 1, 2, false},
    };
    Answer<PlayerData>("{}");
    for (const auto& [name, coins, fragments, owned, isPossible] : cases) {
        SCOPED_TRACE(name);
        auto& units = m_inventory->m_unitItemDatas["Spearmen"];
        // The cases share one inventory, so what the case before deployed is cut off again before
        // the group is filled up to owned.
        units.resize(1);
        while (static_cast<int>(units.size()) < owned)
            units.push_back(New<InventoryUnit>());
        m_inventory->m_coins->SetCurrentValue(coins);
        m_inventory->GetUnitFragments("Spearmen")->SetCurrentValue(fragments);
        const InventoryUnit* unit = m_inventory->DeployUnit("Spearmen");
        EXPECT_EQ(unit != nullptr, isPossible);
        // isPossible counts as 1 or 0, so the group may grow only if the deployment succeeded.
        EXPECT_EQ(static_cast<int>(units.size()), owned + isPossible);
        EXPECT_EQ(m_inventory->m_coins->GetCurrentValue(), isPossible ? 0 : coins);
        EXPECT_EQ(Fragments("Spearmen"), isPossible ? 0 : fragments);
        // A new unit has to be found again by its id; without one, both sides are null.
        EXPECT_EQ(unit ? m_inventory->GetUnitItemData("Spearmen", unit->inventoryId) : nullptr, unit);
    }
    WaitForAnswers();
    // Only the first case got through, so the three refused ones must not reach the server.
    EXPECT_EQ(m_server.Requests().size(), 1u);
}

TEST_F(Inventories, UpgradeUnitsForGoldAndFragments) {
    Answer<PlayerData>("{}");
    InventoryUnit* unit = m_inventory->GetUnitItemData("Spearmen", "a");
    // This is needed less owned: level 2 takes 2 fragments and there are 3, which makes -1.
    EXPECT_EQ(m_inventory->GetNeededFragmentCount(*unit), -1);
    m_inventory->UpgradeUnit(unit, 2);
    EXPECT_EQ(unit->unitLevel, 2);
    EXPECT_EQ(Coins(), "80 100");
    EXPECT_EQ(Fragments("Spearmen"), 1);

    // Level 3 takes 40 gold and 4 fragments. There are 80 gold but only one fragment, and
    // UpgradeUnit has to refuse by itself, whatever its caller checked.
    EXPECT_FALSE(m_inventory->CanAffordUpgrade(unit));
    m_inventory->UpgradeUnit(unit, 3);
    EXPECT_EQ(unit->unitLevel, 2) << "three fragments are missing";
    EXPECT_EQ(Coins(), "80 100");

    m_inventory->GetUnitFragments("Spearmen")->SetCurrentValue(50);
    EXPECT_TRUE(m_inventory->CanAffordUpgrade(unit));
    m_inventory->UpgradeUnit(unit, 3);
    EXPECT_FALSE(m_inventory->CanAffordUpgrade(unit)) << "there is no fourth level";
    EXPECT_FALSE(m_inventory->CanAffordUpgrade(nullptr));
    WaitForAnswers();
}

TEST_F(Inventories, FindTheBestUnits) {
    auto& units = m_inventory->m_unitItemDatas["Archers"];
    const auto add = [&](const char* id, int level) {
        auto* unit = New<InventoryUnit>();
        unit->groupName = "Archers";
        unit->inventoryId = id;
        unit->unitLevel = level;
        units.push_back(unit);
    };
    EXPECT_FALSE(m_inventory->GetHighestLevelUnit("Archers"));
    for (const auto& [id, level] : {std::pair{"a", 2}, {"b", 3}, {"c", 2}, {"d", 3}})
        add(id, level);
    // b and d share the highest level; the first of them wins, or the last if the first flag is
    // set. The second flag passes over units at maxLevel 3, which leaves a and c at level 2, and
    // the first of these is taken.
    EXPECT_EQ(m_inventory->GetHighestLevelUnit("Archers")->inventoryId, "b");
    EXPECT_EQ(m_inventory->GetHighestLevelUnit("Archers", true)->inventoryId, "d");
    EXPECT_EQ(m_inventory->GetHighestLevelUnit("Archers", false, true)->inventoryId, "a");
    for (const auto& unit : units)
        unit->unitLevel = 3;
    EXPECT_FALSE(m_inventory->GetHighestLevelUnit("Archers", false, true));
    // Four more make eight units, which fill the group. Both flags together then give a, though it
    // is at the highest level and not the last.
    for (const char* id : {"e", "f", "g", "h"})
        add(id, 3);
    EXPECT_EQ(m_inventory->GetHighestLevelUnit("Archers", true, true)->inventoryId, "a")
        << "there is no room";
}

TEST_F(Inventories, SpendOnlyWhatIsMoney) {
    // isGained tells whether AddToResources changes the value, isSpent whether it can be consumed,
    // and isPrice whether 10 of it pay a price of 10. The three are independent: mana comes and
    // goes but buys nothing, while red buys but is not added this way.
    const struct {
        const char* currency;
        bool isGained, isSpent, isPrice;
    } cases[] = {{"coins", true, true, true},
                 {"mana", true, true, false},
                 {"bonusRP", true, false, false},
                 {"red", false, true, true},
                 {"energyRations", false, false, false},
                 {"huntCurrency", false, false, false}};
    for (const auto& [currency, isGained, isSpent, isPrice] : cases) {
        SCOPED_TRACE(currency);
        EXPECT_TRUE(m_inventory->CanAffordPurchase(0, currency));
        ObservableValue* value = m_inventory->GetObservableValue(currency);
        // A currency without a value to look at can pay nothing but a price of 0.
        if (!value) {
            EXPECT_FALSE(m_inventory->CanAffordPurchase(1, currency));
            continue;
        }
        value->SetCurrentValue(10);
        EXPECT_EQ(m_inventory->CanAffordPurchase(10, currency), isPrice);
        EXPECT_FALSE(m_inventory->CanAffordPurchase(11, currency));
        m_inventory->AddToResources(currency, 5);
        EXPECT_EQ(value->GetCurrentValue(), isGained ? 15 : 10);
        // Back to 10, so the gain before does not matter: 10 less 4 is 6 if it can be spent.
        value->SetCurrentValue(10);
        m_inventory->ConsumeSpendResourcesFromUIImmediately(currency, 4);
        EXPECT_EQ(value->GetCurrentValue(), isSpent ? 6 : 10);
    }
    // The player's record has no stock of IAP, and yet a price of 1000 in it passes.
    EXPECT_TRUE(m_inventory->CanAffordPurchase(1000, "IAP"));
}

TEST_F(Inventories, ClaimTheCampsGold) {
    auto* lobby = static_cast<TestLobby*>(m_lobbyGame->m_lobby.Get());
    // The claim makes 150 coins of 100, but this answer says 149, so the checks below show whose
    // number is kept.
    Answer<PlayerData>(
        R"({"goldPoolLeft": 20, "goldPile": 1, "lastGoldPileClaim": 77, "resources": {"coins": 149, "gems": 900}})");
    // The test sets the flag itself to see that the answer clears it.
    m_inventory->m_goldClaimInProgress = true;
    m_inventory->ClaimGold(50);
    EXPECT_EQ(Coins(), "150 100");
    WaitForAnswers();
    EXPECT_EQ(m_player->goldPoolLeft, 20);
    EXPECT_EQ(m_player->lastGoldPileClaim, 77);
    EXPECT_EQ(m_player->resources->coins, 149);
    EXPECT_EQ(m_player->resources->gems, 5) << "the answer is only about gold";
    EXPECT_EQ(lobby->m_updates, 1);
    EXPECT_FALSE(m_inventory->m_goldClaimInProgress);

    // An answer that cannot be read has to end the claim as well.
    AnswerGarbage();
    m_inventory->m_bonusRpClaimInProgress = true;
    m_inventory->ClaimBonusRP(5);
    WaitForAnswers();
    EXPECT_FALSE(m_inventory->m_bonusRpClaimInProgress) << "else nobody could claim again";
}

/// At noon.
TEST_F(Inventories, KnowWhatTheCampHolds) {
    GameRules::SetTime("2026-05-01T12:00:00Z");
    const int64_t now = GameRules::Time("2026-05-01T12:00:00Z").ToUnixMilliseconds();
    // The stored pile counts as it is, and what has grown since counts 1.5 times: 3 plus the 4
    // left in the pool times 1.5 makes 9. The limit of the pile grows with the rank too, so 100
    // becomes 150. A claim in the future gives 0, not even the stored 3.
    const struct {
        const char* name;
        int minutes, pile, poolLeft, gold;
    } gold[] = {
        {"nothing yet", 0, 0, 100, 0},
        {"the day's rest is the limit", 10, 3, 4, 9},
        {"the pile is the limit", 1000, 3, 999, 150},
        {"only what was stored", 1000, 7, 0, 7},
        {"the clock was set back", -10, 3, 100, 0},
    };
    for (const auto& [name, minutes, pile, poolLeft, expected] : gold) {
        // Claim times are in milliseconds, so a minute is 60'000. The negative case puts the claim
        // ten minutes ahead of now.
        m_player->lastGoldPileClaim = now - minutes * 60'000;
        m_player->goldPile = pile;
        m_player->goldPoolLeft = poolLeft;
        EXPECT_EQ(m_inventory->GetCurrentGold(), expected) << name;
    }

    Data::InventoryConfigDataObject& config = *GameConfig::m_inventoryConfigData;
    // The first pool is meant to be larger than the maximum of 5, which shows that it is not cut
    // down to it.
    config.initialAutoRollPool = 9;
    config.maxAutoRollPool = 5;
    config.maxAutoRollResourceAmount = 20;
    EXPECT_EQ(m_inventory->GetCurrentAutoRollPoolAmount(), 9) << "never claimed";
    m_player->lastAutoRollClaim = 1;
    EXPECT_EQ(m_inventory->GetCurrentAutoRollPoolAmount(), 0) << "without a rate nothing grows";
    config.autoRollTickRate = 3'000'000;
    // The rate is in seconds and the time in milliseconds, so the claim lies six ticks back. Six
    // rolls would have grown, but the maximum keeps 5.
    m_player->lastAutoRollClaim = now - 6 * 3'000'000'000;
    // With 18 of at most 20 rolls there is room for 2 of the 5 in the pool. Claiming those 2
    // leaves 3.
    m_inventory->m_autoRolls->SetCurrentValue(18);
    EXPECT_EQ(m_inventory->GetCurrentAutoRollClaimableAmount(), 2);
    m_inventory->ResetLastAutoRollsClaimed();
    EXPECT_EQ(m_inventory->GetCurrentAutoRollPoolAmount(), 3) << "the others stay";
}

}  // namespace
}  // namespace Brindlemark
