/*
 * Plays whole raid battles in the simulation to see how fast bosses lose their hearts, and small
 * staged ones to see what modifiers, artifacts and buffs do to units and bosses. Fight goes from a
 * boss's data to a result: the stars give rank, level and power, the groups and modifiers are put
 * on the field, the boss gets the raid's own health, and the battle is ticked to its end. The
 * balance tests average the shares it hands back over several fights. Where a test plays more than
 * one battle, NewBattle comes first, then groups and modifiers, then Start, and only then ticks.
 */
#include <set>

#include "Battlefield.h"
#include "Long.h"
#include "backend/bots/Opponents.h"
#include "battle/abilities/BuffManager.h"
#include "battle/artifacts/ArmyEffects.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/BattleEffects.h"
#include "data/Artifacts.h"
#include "data/Level.h"
#include "data/Raid.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Sprite.h"
#include "meta/collection/UnitHeader.h"

namespace Brindlemark {
namespace {

/// The bosses of raids against armies of those who meet them.
class RaidFights : public Battlefield {
  protected:
    static constexpr int kTicksPerSecond = 60;

    struct Outcome {
        float armor, afterTenSeconds;  ///< the shares of it that were broken
        float back;                    ///< how far the boss was, behind where he began
        float held;                    ///< the share of the battle in which he could do nothing
    };

    // A raid whose id is in the rotation of global raids follows the global rules, and any other
    // follows the common ones. Fight and the test of hearts both ask here, so that levels,
    // modifiers and rating thresholds come from the same set.
    const Data::RaidRules& RulesOf(const Backend::RaidBoss& boss) const {
        const Data::MetaDataObject& game = *m_game->definitions;
        if (std::ranges::count(game.globalRaidRotationConfig->raidIds, boss.raid->_id.Text()) > 0)
            return *game.globalRaidConfig;
        return *game.raidConfig;
    }

    /// Of an army of somebody whose clan has just got that many stars, or of one made for the boss.
    Outcome Fight(const Backend::RaidBoss& boss, int stars, float heartsLeft, Random& chance,
                  const Backend::ArmyRows& made = {}, const std::vector<std::string>& artifacts = {}) {
        const Data::RaidRules& rules = RulesOf(boss);
        // The first star belongs to the rank that unlocks the feature, hence the minus one: with
        // an unlock rank of 5, three stars mean rank 7.
        const int rank = rules.pveFeatureUnlockRank + stars - 1;
        const int level = Data::AtStars(rules.unitLevels, stars, 1);
        const auto& ranks = m_game->definitions->rankConfigs;
        // Ranks past the end of the table take its last entry. The table must not be empty, or
        // size() - 1 would wrap around to a huge number and the index would run out of bounds.
        const int power = ranks[std::min(static_cast<size_t>(rank), ranks.size() - 1)]->armyPower;
        // Set before the battle is made, since battlefields grow with the rank. The places of the
        // groups below are scaled by the same rank.
        m_rank = rank;
        NewBattle();
        // An empty made asks for an army composed for this rank and power. A given one is taken as
        // it is, and then nothing is drawn from chance.
        AddArmy(made.empty() ? Backend::ComposeArmy(*m_game->definitions, {}, rank, power, chance) : made,
                level, Side::Left);
        if (!artifacts.empty()) {
            GiveArtifacts(Side::Left, artifacts);
            TakeUp(Side::Left);
        }
        const auto fieldRank = static_cast<float>(rank);
        for (const auto& group : boss.level->unitGroupsOnSlide) {
            // At three stars, a group rated four is left out.
            if (group->starRating > stars) continue;
            const UnitGroupLevelInfo& info = *group->levelInfo;
            // The level keeps places as shares of the field, so that they fit each rank: 0.25 on a
            // field 40 wide becomes x = 10.
            const Vector2 place(info.positionX * BrindlemarkLevel::LayerWidthByRank(fieldRank),
                                info.positionY * BrindlemarkLevel::LayerHeightByRank(fieldRank));
            // Groups whose data ignore level saving fight beside the attackers, although the
            // boss's level lists them.
            const bool helps = UnitDatabase::GetUnitGroup(info.unitType)->ignoreLevelSaving;
            AddGroup(info.unitType, level, place, helps ? Side::Left : Side::Right);
        }
        AddModifiers(boss, rules, stars);
        // The groups just added must have brought a boss, because the pointer is used without a
        // check.
        Unit* own = m_battle->m_opponentLevel->GetBossUnitOnLevel();
        UnitLevelInfo& strength = own->m_uli;
        const auto armor = static_cast<float>(Data::AtStars(boss.raid->bossUnitHealth, stars));
        // The raid's numbers replace those that the unit got from its level. All three healths are
        // set alike, so that the boss begins whole and the broken share begins at 0.
        strength.health = strength.maxHealth = strength.originalMaxHealth = armor;
        strength.attackPower = Data::AtStars(boss.raid->bossUnitAttackPower, stars);
        own->UpdateBossHeart(heartsLeft, 1);
        Start();
        // Zeroed, because back is compared with its own former value in the first tick.
        Outcome outcome{};
        const float start = own->m_TC->transform->Position().x;
        const int end = boss.raid->battleDurationSeconds * kTicksPerSecond;
        int tick = 0, held = 0;
        for (; tick < end && !m_battle->m_ended; ++tick) {
            Tick();
            // This adds 0 or 1. The field is a counter, so a boss held by two things at once still
            // counts for one tick.
            held += own->m_preventAbilities > 0;
            outcome.armor = 1 - own->m_uli.health / armor;
            // The last value written before tick 600 stays. A battle that ends sooner therefore
            // keeps its final share here, which is 1 for a boss whose health had sunk to zero.
            if (tick < 10 * kTicksPerSecond) outcome.afterTenSeconds = outcome.armor;
            // The boss is on the right, so a growing x means that he gives ground. Steps forward
            // don't lower the furthest point, and a boss who only advances keeps 0.
            outcome.back = std::max(outcome.back, own->m_TC->transform->Position().x - start);
        }
        // Divided by the ticks that were played, not by the full duration: 300 held ticks of 1200
        // give 0.25. It needs at least one played tick.
        outcome.held = static_cast<float>(held) / static_cast<float>(tick);
        return outcome;
    }

    // Builds the modifier's effect from its data and sets it off for the targets that the data
    // name. The scale multiplies both gameplay values, so a primary value of 10 at a scale of 1.5
    // becomes 15. The effect gets its values, battle and id before it is processed, so the battle
    // must exist by then.
    void AddModifier(const std::string& id, float scale) {
        const Data::RaidModifierData* data = Definitions::GetRaidModifierMetaData(id);
        auto* effect = Artifacts::ArtifactEffect::GetArtifactEffect(data->effectType, data->values);
        effect->InitializeUniqueInstance(scale * data->primaryGameplayValue,
                                         scale * data->secondaryGameplayValue, true, m_battle, id);
        Artifacts::ArmyEffects::ProcessArtifactEffectTriggerTypes(effect, data->targetingTypes);
    }

  private:
    // Takes modifiers from the front of the boss's list, as many as the stars allow but no more
    // than there are: a count of 4 with two entries adds both. The position decides the scale
    // together with the stars, so the order of the list matters.
    void AddModifiers(const Backend::RaidBoss& boss, const Data::RaidRules& rules, int stars) {
        const auto count = static_cast<size_t>(Data::AtStars(rules.modifierCount, stars, 0));
        for (size_t i = 0; i < std::min(count, boss.modifiers.size()); ++i)
            AddModifier(boss.modifiers[i], rules.GetModifierScaleValue(static_cast<int>(i), stars));
    }
};

// Plays the same march once for each case and compares it with the free one. The limits are mostly
// shares of the free march, so they still hold if the walking speed of these units is changed.
TEST_F(RaidFights, WindMudAndSnaresHoldUpWhoAttacks) {
    struct March {
        float toMiddle, beyond;  ///< how far they came
        // How many different units had the buff at some tick after the first two seconds.
        int caught;
    };
    const auto march = [this](const std::string& modifier) {
        NewBattle();
        if (!modifier.empty()) AddModifier(modifier, 1);
        std::vector<Unit*> own;
        for (const float y : {-4.0f, -2.0f, 0.0f, 2.0f, 4.0f})
            std::ranges::copy(UnitsOf(AddGroup("SpearmanGroup", 1, {-6, y}, Side::Left)),
                              std::back_inserter(own));
        // The enemies stay where they are, at x = -20 behind the marchers, so that their steps
        // don't add to the differences between the marches.
        for (Unit* unit : UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right)))
            ++unit->m_preventMovement;
        // The mean x of all marchers. One who lags counts only by his share: among 20, one who
        // falls 2 behind lowers it by 0.1.
        const auto place = [&own] {
            float sum = 0;
            for (const Unit* unit : own)
                sum += unit->m_TC->transform->Position().x;
            return sum / static_cast<float>(own.size());
        };
        Start();
        const float start = place();
        Tick(2 * kTicksPerSecond);
        const float middle = place();
        // A set, because a unit can have the buff in many ticks and is to be counted once.
        std::set<const Unit*> caught;
        for (int tick = 0; tick < 5 * kTicksPerSecond; ++tick) {
            Tick();
            for (const Unit* unit : own)
                if (unit->m_buffManager->HasBuff("Snared")) caught.insert(unit);
        }
        return March{middle - start, place() - middle, static_cast<int>(caught.size())};
    };
    const March free = march(""), wind = march("Headwind"), mud = march("Mud"), snares = march("Snares");
    // Wind has to cost more than a twentieth of the way in the first two seconds already.
    EXPECT_LT(wind.toMiddle, free.toMiddle * 0.95f);
    // Mud must not be felt in the first two seconds, but it has to cost more than a tenth of the
    // way in the five after them.
    EXPECT_NEAR(mud.toMiddle, free.toMiddle, 0.1f);
    EXPECT_LT(mud.beyond, free.beyond * 0.9f);
    EXPECT_EQ(free.caught, 0);
    // Anything from 7 to 25 passes. The snares have to catch a good number, but which units they
    // catch is left open.
    EXPECT_NEAR(snares.caught, 16, 9);
    EXPECT_LT(snares.beyond, free.beyond * 0.9f);
}

// Looks at every working particle system in each tick, so one living particle at any time is
// enough to be seen.
TEST_F(RaidFights, WindMudAndSnaresAreSeen) {
    AddBattleEffects();
    for (const char* modifier : {"", "Headwind", "Mud", "Snares"}) {
        NewBattle();
        if (*modifier) AddModifier(modifier, 1);
        for (const float y : {-2.0f, 0.0f, 2.0f})
            AddGroup("SpearmanGroup", 1, {-2, y}, Side::Left);
        for (Unit* unit : UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right)))
            ++unit->m_preventMovement;
        Start();
        bool isSeen = false;
        for (int tick = 0; tick < 5 * kTicksPerSecond; ++tick) {
            Tick();
            // The cast gives null for renderers of other kinds, and those are passed over.
            for (const auto* renderer : Engine::Renderer::Working())
                if (const auto* particles = dynamic_cast<const Engine::ParticleSystem*>(renderer))
                    isSeen |= !particles->Particles().empty();
        }
        // This works both ways: with a modifier something must have been seen, and without one
        // nothing may, or particles from elsewhere would pass for those of the modifier.
        EXPECT_EQ(isSeen, *modifier != 0) << modifier;
    }
}

// The buff of a modifier has to be there again as soon as its bearer is resurrected. No tick lies
// between Resurrect and the check, so it can't rely on being handed out later.
TEST_F(RaidFights, WindMudAndSnaresWaitForWhoReturnsFromDeath) {
    for (const std::string modifier : {"Headwind", "Mud", "Snares"}) {
        SCOPED_TRACE(modifier);
        NewBattle();
        AddModifier(modifier, 1);
        Unit* const own = UnitsOf(AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left)).front();
        AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right);
        Start();
        Tick();
        // An assertion, because the rest would prove nothing if the buff had not been there before
        // the death.
        ASSERT_TRUE(own->m_buffManager->HasBuff(modifier));
        own->Die(nullptr, DamageType::Undefined, false, false, false);
        for (int tick = 0; tick < 2 * kTicksPerSecond; ++tick) {
            Tick();
            EXPECT_EQ(own->m_pushVel, 0) << "the wind leaves the dead alone";
        }
        own->Resurrect(nullptr, 1);
        EXPECT_TRUE(own->m_buffManager->HasBuff(modifier));
    }
}

TEST_F(RaidFights, AnArmyTakesAHeartInTwoToFourBattles) {
    // With a step of 1 each number of stars is fought, and with 9 only 1, 10, 19 and so on.
    const int fights = WholeOrShort(24, 5), step = WholeOrShort(1, 9);
    for (const Ref<Backend::RaidBoss>& boss : m_game->raids) {
        const int most = static_cast<int>(std::ssize(RulesOf(*boss).ratingThresholds));
        for (int stars = 1; stars <= most; stars += step) {
            SCOPED_TRACE(boss->raid->name + " with " + std::to_string(stars) + " stars");
            // Seeded with the stars, so that the draws don't depend on which bosses or stars were
            // played before.
            Random chance(stars);
            float broken = 0;
            for (int i = 0; i < fights; ++i) {
                // This goes 1, 2/3, 1/3 and begins again. Of 24 fights each value gets eight,
                // while 5 fights use the last one only once.
                const float heartsLeft = static_cast<float>(3 - i % 3) / 3;  // the world's boss gets angry
                const Outcome outcome = Fight(*boss, stars, heartsLeft, chance);
                broken += outcome.armor / static_cast<float>(fights);
                EXPECT_LT(outcome.afterTenSeconds, 1);
                // He walks a little to those who appear behind him.
                EXPECT_LT(outcome.back, 5) << "many small soldiers don't move a giant";
            }
            const float slack = WholeOrShort(1.2f, 1.5f);  // the fewer fights, the less they tell
            // Two to four battles for a heart mean that each breaks between a half and a quarter
            // of it. A slack of 1.2 lets the mean lie between about 0.21 and 0.6, and one of 1.5
            // between about 0.17 and 0.75.
            EXPECT_GE(broken, 1 / 4.0f / slack);
            EXPECT_LE(broken, 1 / 2.0f * slack);
        }
    }
}

/// Neither those who stun nor those who freeze, whatever they carry.
TEST_F(RaidFights, NobodyHoldsABossForMoreThanAThirdOfABattle) {
    const struct {
        Backend::ArmyRows rows;
        std::vector<std::string> artifacts;
    } armies[] = {{{{"ShieldbearerGroup", "ShieldbearerGroup"},
                    {"BattleMonkGroup", "BattleMonkGroup", "BattleMonkGroup", "BattleMonkGroup"},
                    {"FrostMageGroup"}},
                   {"warHorn"}},
                  {{{"FrostMageGroup", "FrostMageGroup", "FrostMageGroup", "FrostMageGroup"},
                    {"FrostMageGroup", "FrostMageGroup", "FrostMageGroup"}},
                   {"frostHeart", "longNight"}}};
    const int fights = WholeOrShort(12, 2);
    for (const Ref<Backend::RaidBoss>& boss : m_game->raids)
        for (const auto& army : armies) {
            Random chance(1);
            float held = 0;
            for (int i = 0; i < fights; ++i)
                held += Fight(*boss, 1, 1, chance, army.rows, army.artifacts).held;
            // The mean is judged, not the single battle: shares of 0.4 and 0.2 make 0.3 and pass.
            EXPECT_LE(held / static_cast<float>(fights), 1 / 3.0f)
                << boss->raid->name << " and " << army.artifacts[0];
        }
}

/// Else one artifact would take a heart in each battle, and another would end it at once.
TEST_F(RaidFights, BossesStandWhatTurnsOrFellsOthers) {
    for (const Ref<Backend::RaidBoss>& boss : m_game->raids) {
        SCOPED_TRACE(boss->raid->name);
        NewBattle();
        const Ref<Unit> own = UnitsOf(AddGroup("FrostMageGroup", 5, {-12, 0}, Side::Left)).front();
        // The first group of the level has to be the one with the boss, who is looked up right
        // after.
        AddGroup(boss->level->unitGroupsOnSlide.front()->levelInfo->unitType, 5, {-12, 0}, Side::Right);
        const Ref<Unit> unit = m_battle->m_opponentLevel->GetBossUnitOnLevel();
        auto* crown = Artifacts::ArtifactEffect::GetArtifactEffect("BurnMasteryInstantDamageEffect", {});
        crown->InitializeUniqueInstance(0.1f, 0.1f, false, m_battle, "emberCrown");
        m_battle->m_opponentSideValues->m_plagueResistanceMaxValue = 0.5f;  // by the best plague chalice
        Start();
        Tick();
        crown->TakeEffectOnUnits(unit, nullptr);
        unit->AddBuff("Burning", own);
        // Read before the next tick, so that only what the flame takes at once is measured. The
        // crown's value is 0.1, yet a boss loses a hundredth of his health, and cinderhulk
        // nothing.
        const float lost = 1 - unit->m_uli.health / unit->m_uli.maxHealth;
        EXPECT_NEAR(lost, boss->raid->name == "cinderhulk" ? 0 : 0.01f, 1e-4f);
        unit->AddBuff("RatPlague", own);
        EXPECT_FALSE(unit->m_buffManager->HasBuff("RatPlague")) << "it takes a share of all health";
        unit->m_buffManager->AddBuff("TendrilMC", crown);
        EXPECT_TRUE(unit->m_enemy);
        EXPECT_EQ(std::ranges::count(ImmunitiesOf(*unit->m_data), ImmunityTypes::MINDCONTROL), 1)
            << "players can read it";
        Tick();
        // A boss who had changed sides could leave the right side without anybody, which would
        // show only after a tick.
        EXPECT_FALSE(m_battle->m_ended);
        unit->AddBuff("Stunned", own);
        EXPECT_EQ(unit->m_preventAbilities, 0);
        // The common stun left the counter at 0. This one has to raise it to exactly 1, and the
        // chill after it must neither add to that nor take it away.
        unit->AddBuff("BossStun", unit);
        unit->AddBuff("Chilled", own);
        EXPECT_EQ(unit->m_preventAbilities, 1) << "the ballista's bolt holds it, whatever else hits";
        const bool isSlowed = unit->GetMovementSpeed().multiplier < 1;
        EXPECT_EQ(isSlowed, boss->raid->name != "palecrown");
        // The immunity must be listed once for a boss who isn't slowed and not at all for one who
        // is, so that what players read agrees with what happens.
        EXPECT_EQ(std::ranges::count(ImmunitiesOf(*unit->m_data), ImmunityTypes::SLOW), !isSlowed);
    }
}

/// Beams and fireballs touch them many times a second.
TEST_F(RaidFights, AnEmberCrownHurtsBossesOnceInASecond) {
    Unit* const own = UnitsOf(AddGroup("FireMageGroup", 5, {-12, 0}, Side::Left)).front();
    Unit* const man = UnitsOf(AddGroup("SwordsmanGroup", 5, {-12, 4}, Side::Right)).front();
    AddGroup("PalecrownGroup", 5, {-12, 0}, Side::Right);
    Unit* const boss = m_battle->m_opponentLevel->GetBossUnitOnLevel();
    auto* crown = Artifacts::ArtifactEffect::GetArtifactEffect("BurnMasteryInstantDamageEffect", {});
    crown->InitializeUniqueInstance(0.1f, 0.1f, false, m_battle, "emberCrown");
    Start();
    Tick();
    // Lays several flames on a unit without a tick between them and gives the loss as a share of
    // full health. Health is read anew in each call, so what was lost in the ticks before doesn't
    // count.
    const auto lostTo = [&](int flames, Unit* unit) {
        const float before = unit->m_uli.health;
        for (int i = 0; i < flames; ++i)
            unit->AddBuff("Burning", own);
        return (before - unit->m_uli.health) / unit->m_uli.maxHealth;
    };
    for (Unit* unit : {man, boss})
        crown->TakeEffectOnUnits(unit, nullptr);
    // Three flames of 0.1 each take 0.3 from a common soldier, while the boss pays 0.01 for the
    // first and nothing for the other two.
    EXPECT_NEAR(lostTo(3, man), 0.3f, 0.01f);
    EXPECT_NEAR(lostTo(3, boss), 0.01f, 1e-4f);
    Tick(kTicksPerSecond / 2);
    EXPECT_EQ(lostTo(3, boss), 0);
    // The 30 ticks before and these 31 make 61, just past the full second after which a flame
    // hurts the boss again.
    Tick(kTicksPerSecond / 2 + 1);
    EXPECT_NEAR(lostTo(3, boss), 0.01f, 1e-4f);
}

TEST_F(RaidFights, FrostStonesGuardTheirKingUntilTheyAreBroken) {
    // The result is dereferenced twice, once for the iterator and once for the Ref, so a raid of
    // this name must exist.
    const Backend::RaidBoss& king = **std::ranges::find(
        m_game->raids, "palecrown", [](const Ref<Backend::RaidBoss>& boss) { return boss->raid->name; });
    std::vector<Ref<Unit>> stones;
    for (const auto& group : king.level->unitGroupsOnSlide) {
        const UnitGroupLevelInfo& info = *group->levelInfo;
        const bool isStone = info.unitType == "FrostStoneGroup";
        // Only the king and his stones are set up, so that no other group of the level gets in the
        // way of the blows.
        if (!isStone && info.unitType != "PalecrownGroup") continue;
        const Vector2 place(info.positionX * BrindlemarkLevel::LayerWidthByRank(m_rank),
                            info.positionY * BrindlemarkLevel::LayerHeightByRank(m_rank));
        for (Unit* unit : UnitsOf(AddGroup(info.unitType, 1, place, Side::Right)))
            if (isStone) stones.emplace_back(unit);
    }
    // The four shares below fit three stones only: one blow with all of them standing and one
    // after each fall.
    ASSERT_EQ(stones.size(), 3u);
    const Ref<Unit> own = UnitsOf(AddGroup("GolemGroup", 5, {-12, 0}, Side::Left)).front();
    const Ref<Unit> boss = m_battle->m_opponentLevel->GetBossUnitOnLevel();
    // Sprites of this name count only if they reach further than 1 in x, so small ones are not
    // taken for the dome.
    const auto isDomeSeen = [] {
        return std::ranges::any_of(Engine::Renderer::Working(), [](const Engine::Renderer* renderer) {
            const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(renderer);
            return picture && picture->m_sprite && picture->m_sprite->Name().starts_with("bossbarrier") &&
                   picture->WorldBounds().Extents().x > 1;
        });
    };
    boss->UpdateBossHeart(1, 1);
    Start();
    // Each broken stone lets a quarter more through: a blow of 1000 takes 250 with three stones
    // standing, then 500, 750 and 1000. The dome is to be seen only in the first round. In the
    // last round no stone is left, and the loop ends before back() would be called on an empty
    // list.
    for (const float share : {0.25f, 0.5f, 0.75f, 1.0f}) {
        Tick(2 * kTicksPerSecond);
        const float before = boss->m_uli.health;
        boss->Damage(1000, own, DamageType::Melee);
        EXPECT_NEAR(before - boss->m_uli.health, 1000 * share, 1) << stones.size() << " stones stand";
        EXPECT_EQ(isDomeSeen(), stones.size() == 3);
        if (stones.empty()) break;
        stones.back()->Die(own, DamageType::Melee, false, false, false);
        stones.pop_back();
    }
}

}  // namespace
}  // namespace Brindlemark
