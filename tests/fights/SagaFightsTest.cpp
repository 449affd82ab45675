/*
 * Goes through the saga's encounters in their order and checks that each can be won with what the
 * earlier ones have brought. SetUp leaves only the new player's groups live and takes over the
 * starting coins. TakeRewards then adds units, gold and power after each encounter, and
 * AffordableLevel turns the gold into a level for the army that fights next.
 */
#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Saga.h"
#include "data/Units.h"

namespace Brindlemark {
namespace {

/// The saga for somebody who plays nothing else: with the units, the gold and the armies' limit that the
/// encounters before have brought.
class SagaFightsTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        for (const Ref<Data::UnitGroupDataObject>& group : m_game->definitions->groups)
            group->isLive = std::ranges::count(m_game->newPlayer->unlocks->unitGroups, group->name) > 0;
        m_gold = m_game->newPlayer->resources->coins;
    }

    void TakeRewards(const SagaEncounterReward& rewards) {
        for (const std::string& name : rewards.unitUnlocks)
            Group(name).isLive = true;
        for (const Ref<GenericItemData>& item : rewards.resources) {
            if (item->name == Data::PlayerResources::RESOURCE_GOLD) m_gold += item->amount;
        }
        // Gold adds up, but the limit is replaced, and it stays as it was if the rewards name
        // none.
        m_power = rewards.armyPower.value_or(m_power);
    }

    // Anything but a victory counts as not won.
    bool IsWon(const Backend::ArmyRows& own, int level, const Backend::SagaArmy& waiting) {
        NewBattle();
        AddArmy(own, level, Side::Left);
        AddArmy(*Backend::BuildSagaArmy(*m_game->definitions, waiting), Side::Right);
        Start();
        return FightToTheEnd() == BattleFight::EndResult::Victory;
    }

    /// That all of an army can have.
    int AffordableLevel(const Backend::ArmyRows& rows) const {
        const Data::UnitUpgradeConfigDataObject& costs = *m_game->definitions->unitUpgradeCostConfig;
        int level = 1, gold = m_gold;
        // Each round buys one level for the whole army, and the first that the gold can't cover
        // ends the loop. With 100 gold, two units and costs of 20 and then 40 for each, the first
        // round leaves 60 and gives level 2, and the second would need 80, so 2 is returned.
        // Groups that occur twice are paid for twice. The rows must not be empty, since only the
        // costs end the loop. m_gold itself is not spent.
        while (true) {
            for (const auto& row : rows) {
                for (const std::string& name : row)
                    gold -= costs.GetUpgradeCoinCost(Group(name).rarity, level + 1);
            }
            if (gold < 0) return level;
            ++level;
        }
    }

    static constexpr int kLastRank = 99;
    int m_power = 6, m_gold = 0;

  private:
    Data::UnitGroupDataObject& Group(const std::string& name) const {
        // The name must be among the groups, because the result is dereferenced unchecked.
        return **std::ranges::find(m_game->definitions->groups, name, &Data::UnitGroupDataObject::name);
    }
};

TEST_F(SagaFightsTest, ArmiesStandOnTheirFields) {
    for (const Ref<SagaEncounterConfig>& encounter : m_game->definitions->sagaEncounters) {
        const Backend::SagaArmy& waiting = *m_game->ArmyAt(*encounter);
        NewBattle();
        AddArmy(*Backend::BuildSagaArmy(*m_game->definitions, waiting), Side::Right);
        // Half the height, since y is measured from the middle of the field.
        const float edge = BrindlemarkLevel::LayerHeightByRank(static_cast<float>(encounter->region)) / 2;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units)
            EXPECT_LT(std::abs(unit->m_TC->transform->Position().y), edge) << waiting.place;
    }
}

TEST_F(SagaFightsTest, EncountersAreWonByWhoeverImprovesTheArmy) {
    constexpr int kTries = 16;
    const int step = WholeOrShort(1, 9);
    const Backend::ArmyRows& first = m_game->newSagaArmy;
    for (const Ref<SagaEncounterConfig>& encounter : m_game->definitions->sagaEncounters) {
        const bool isFirstChapter = encounter->region == 0;
        m_rank = encounter->region;  // battlefields grow with it
        if (isFirstChapter || encounter->number % step == 0) {
            const Backend::SagaArmy& waiting = *m_game->ArmyAt(*encounter);
            // Elsewhere it may be lucky once.
            const bool isFirstEnough = IsWon(first, 1, waiting) && IsWon(first, 1, waiting);
            // At level 1 the first army must win twice in a row in the first chapter, and must
            // fail to do so in all others.
            EXPECT_EQ(isFirstEnough, isFirstChapter) << waiting.place;
            Random chance(encounter->number);
            // The first army is tried at the best level it can afford, and then up to 16 composed
            // ones, until one of them wins.
            bool isWon = IsWon(first, AffordableLevel(first), waiting);
            for (int i = 0; i < kTries && !isWon; ++i) {
                const Backend::ArmyRows other =
                    Backend::ComposeArmy(*m_game->definitions, {}, kLastRank, m_power, chance);
                isWon = IsWon(other, AffordableLevel(other), waiting);
            }
            EXPECT_TRUE(isWon) << waiting.place;
        }
        // Outside the condition, because encounters that are not fought must pay too, or the later
        // ones would be met with too little gold and power.
        TakeRewards(*encounter->rewards);
    }
}

}  // namespace
}  // namespace Brindlemark
