/*
 * Plays out small scripted deeds and whole fights and checks how often hunt contracts count them.
 * Hunt turns the texts that Goal builds into contracts and installs a manager for them in the
 * battle; units then act, and Settle closes the hunt, returns the amounts and takes the manager
 * out again. So the order is Hunt, deeds, Settle, with a new Hunt before the next Settle. The
 * table test runs its rows in one shared battle, while the test of the game's own contracts sets
 * up a fresh battle for each source unit.
 */
#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "battle/modes/HuntManager.h"

namespace Brindlemark {
namespace {

/// Spearmen of both sides, and what the player's do for contracts.
class HuntTest : public EffectsTest {
  protected:
    using Contracts = std::vector<std::string>;

    /// Each is the logic of an ongoing contract, as a JSON object's members.
    void Hunt(const Contracts& contracts) {
        auto* hunt = New<Data::PlayerHuntDataObject>();
        for (const std::string& logic : contracts) {
            auto* contract = New<Data::HuntContractDataObject>();
            contract->state = Data::HuntContractState::PROGRESSING;
            contract->logic = Corbeline::DataObject::FromJSON<Data::HuntLogicDataObject>("{" + logic + "}");
            // A failed assertion leaves only this helper, not the test that called it, and the
            // manager is then not replaced.
            ASSERT_TRUE(contract->logic);
            hunt->contracts.emplace_back(contract);
        }
        m_battle->m_huntManager = New<HuntManager>(*hunt);
    }
    /// How often it counted, by goal.
    std::vector<int> Settle(bool isWon = false) {
        // Settling comes before the results are read, and the amounts are copied out before the
        // manager is let go.
        m_battle->m_huntManager->Settle(isWon);
        std::vector<int> counts;
        for (const Ref<Data::HuntLogicDataObject>& result : m_battle->m_huntManager->Results()->results)
            counts.push_back(result->amount);
        m_battle->m_huntManager = nullptr;
        return counts;
    }
    // The killer may be null or an enemy, for deaths that the player's contracts must not count.
    void Kill(size_t enemy, Unit* killer, bool atOnce = false) {
        m_enemies[enemy]->Die(killer, DamageType::Melee, atOnce, false, false);
    }
    /// Gives the player's first unit's buff to that many enemies in one go.
    void Give(const std::string& buff, size_t count) {
        // One use with several targets is not the same as several uses: FreezeMultiple with a
        // least of 3 ignores a use on two and counts the next one on three. The count must not
        // exceed the number of enemies.
        Use(Make("ApplyBuff", R"("buffName": ")" + buff + "\"", m_own[0]),
            {m_enemies.begin(), m_enemies.begin() + static_cast<ptrdiff_t>(count)});
    }
};

// Gives the members without the outer braces, which Hunt adds. The least amount ends up as
// subAmount.
std::string Goal(const std::string& deed, int least = 0,
                 const std::string& target =
                     R"("targetUnit": "SpearmanGroup", "targetUnitInterests": ["SpearmanGroup"])") {
    return R"("logicType": ")" + deed + R"(", "subAmount": )" + std::to_string(least) +
           R"(, "sourceUnitInterests": ["SpearmanGroup"])" + (target.empty() ? "" : ", " + target);
}

// Not the same as a null target in the table below: null picks Goal's default spearmen, while this
// is handed to Goal as it is.
constexpr const char* kAnyTarget = "";

TEST_F(HuntTest, CountsDeedsByTheirKind) {
    using Counts = std::vector<int>;
    const auto shoot = [this](int times) {
        for (int i = 0; i < times; ++i)
            HuntManager::Report(m_own[0], m_enemies[0], Data::HuntLogicTypes::ShootProjectile);
    };
    // A goal that was not reached leaves no entry at all, so the expected list is then empty
    // instead of holding a zero. With a least of 50, 49 shots give nothing and 120 give 1, not 2.
    const struct {
        const char* deed;
        int least;
        const char* target;
        std::function<void()> happens;
        Counts counts;
    } cases[] = {
        {"Freeze", 1, nullptr, [&] { Give("FrozenSolid", 3); }, {3}},
        {"FreezeMultiple", 3, kAnyTarget, [&] { Give("FrozenSolid", 2), Give("FrozenSolid", 3); }, {1}},
        {"Burn", 1, nullptr, [&] { m_own[0]->AddBuff("Burning", m_enemies[0]); }, {}},
        {"SlowDown", 1, nullptr, [&] { Give("Chilled", 2), Give("Chilled", 2); }, {2}},
        {"ShootProjectile", 50, kAnyTarget, [&] { shoot(49); }, {}},
        {"ShootProjectile", 50, kAnyTarget, [&] { shoot(120); }, {1}},
        {"Heal",
         3,
         nullptr,
         [&] {
             // Five heals of the same unit stay below a least of 3, because different units are
             // what counts.
             for (int i = 0; i < 5; ++i)
                 m_own[1]->Heal(1, m_own[0], false, false);
         },
         {}},
        {"Heal",
         3,
         nullptr,
         [&] {
             // Three units healed once reach the 3, which makes one count.
             for (const size_t i : {1, 2, 3})
                 m_own[i]->Heal(1, m_own[0], false, false);
         },
         {1}},
        {"Kill",
         0,
         nullptr,
         [&] { Kill(0, m_own[0]), Kill(1, m_own[1]), Kill(2, nullptr), Kill(3, m_enemies[4]); },
         {2}},
        {"InstaKill", 1, nullptr, [&] { Kill(4, m_own[0], true), Kill(5, m_own[0]); }, {1}},
    };
    // The rows share their units, so the order matters: kills come last and take different
    // enemies, 0 to 3 and then 4 and 5. That needs at least six enemies.
    for (const auto& [deed, least, target, happens, counts] : cases) {
        // Null can't be passed on as a string, so the default target needs a call of its own.
        Hunt({target ? Goal(deed, least, target) : Goal(deed, least)});
        happens();
        EXPECT_EQ(Settle(), counts) << deed;
        // SlowDown counts two victims once although they are chilled twice, so buffs left over
        // from one row could spoil the next.
        for (Unit* unit : m_enemies)
            unit->m_buffManager->RemoveAllBuffs();
    }
}

TEST_F(HuntTest, AFrozenVictimCountsForSeveralContracts) {
    Hunt({Goal("Kill"), Goal("InstaKill"), Goal("KillFrozen"), Goal("KillWhileSlowed"), Goal("Kill")});
    Give("Chilled", 1);
    Give("FrozenSolid", 1);
    // Killing at once lets a single death serve Kill and InstaKill together.
    Kill(0, m_own[0], true);
    EXPECT_EQ(Settle(), (std::vector{1, 1, 1})) << "contracts with the same goal share it";
}

TEST_F(HuntTest, VictoriesCountAgainstThoseWhoFought) {
    const std::string archers = R"("targetUnit": "ArcherGroup", "targetUnitInterests": ["ArcherGroup"])";
    const Contracts contracts = {Goal("WinBattleAgainst"), Goal("WinBattleAgainst", 0, archers)};
    Hunt(contracts);
    EXPECT_EQ(Settle(false), std::vector<int>());
    // Settle has dropped the manager, so the same contracts are taken up again for the won battle.
    // The one against archers still adds nothing, as no archers fought.
    Hunt(contracts);
    EXPECT_EQ(Settle(true), std::vector{1});
}

TEST_F(HuntTest, AllContractsCanBeFulfilledWithEachOfTheirUnits) {
    // With one contract and one source unit per battle, a result that isn't empty proves that this
    // very pair can be fulfilled.
    for (const Ref<Data::HuntContractDataObject>& contract : m_game->hunt->contracts) {
        for (const std::string& source : contract->logic->sourceUnitInterests) {
            SCOPED_TRACE(contract->contractId + " " + source);
            const std::string& target = contract->logic->targetUnit;
            NewBattle();
            for (const float y : {-4.0f, 0.0f, 4.0f}) {
                AddGroup(source, 6, {-8, y}, Side::Left);
                AddGroup(target.empty() ? "SpearmanGroup" : target, 4, {-5, y}, Side::Right);
            }
            AddGroup("ShieldbearerGroup", 1, {-4, 0}, Side::Left);  // so that there are some to heal
            Definitions::AddDefinitions(*m_game->definitions);  // as when the game comes back to the front
            // The trip through JSON makes a separate copy, so the changes below don't reach the
            // game's own contract, whose source units are still being looped over.
            const Ref<Data::HuntContractDataObject> taken =
                Corbeline::DataObject::FromJSON<Data::HuntContractDataObject>(contract->ToJSON());
            taken->state = Data::HuntContractState::PROGRESSING;
            taken->logic->sourceUnitInterests = {source};
            auto* hunt = New<Data::PlayerHuntDataObject>();
            hunt->contracts = {taken};
            m_battle->m_huntManager = New<HuntManager>(*hunt);
            Start();
            FightToTheEnd();
            // Settled as won whatever the outcome, so that contracts about victories can count
            // too.
            EXPECT_FALSE(Settle(true).empty());
        }
    }
}

TEST_F(HuntTest, NothingCountsAfterTheBattle) {
    Hunt({Goal("Kill")});
    Kill(0, m_own[0]);
    // The manager is settled directly, not through the fixture's Settle, so that it stays in the
    // battle and could still hear of the second kill.
    const Ref<HuntManager> hunt = m_battle->m_huntManager;
    hunt->Settle(true);
    Kill(1, m_own[0]);
    EXPECT_EQ(hunt->Results()->results.at(0)->amount, 1);
}

}  // namespace
}  // namespace Brindlemark
