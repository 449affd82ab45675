/*
 * Checks effects that choose targets, and some that act on what was chosen. The fixture puts
 * enemies at fixed places around the first own unit, so that an expected choice can be worked out
 * from distances and angles. Chosen applies an effect to an empty target list and turns the result
 * into a string of enemy numbers; other tests fill the list first, to see what an effect keeps,
 * adds or hands on. Effects read the state of the battle when they are applied, so tests move,
 * hurt or stun units first and then ask again.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetEffect.h"
#include "data/Cosmetics.h"

namespace Brindlemark {
namespace {

/// The first spearman stands in the middle, and eight enemies around him.
class TargetEffectsTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        // Distances from the middle are about 3.6, 4.1, 5.6, 2, 6, 3, 7.5 and 9.9, in the order of
        // the enemies' numbers. Expected results below rest on them, so moving one enemy changes
        // many cases.
        constexpr Vector2 kPlaces[] = {{2, 3}, {4, 1},  {0.9f, 5.5f}, {0, -2},
                                       {6, 0}, {-3, 0}, {0, 7.5f},    {7, 7}};
        ASSERT_EQ(m_enemies.size(), std::size(kPlaces));
        // The other friends stand in a column 12 to the left, outside the small ranges used here,
        // so "own" means the applier unless a test moves them.
        for (size_t i = 0; i < m_own.size(); ++i)
            Put(m_own[i], i == 0 ? Vector2(0) : Vector2(-12, static_cast<float>(i) - 4));
        for (size_t i = 0; i < m_enemies.size(); ++i)
            Put(m_enemies[i], kPlaces[i]);
        Tick();
    }
    // Also keeps the unit from walking off or using abilities by itself, which would spoil places
    // and health while the battle ticks.
    static void Put(Unit* unit, Vector2 place) {
        unit->m_preventMovement = 1;
        unit->m_preventAbilities = 1;
        EffectsTest::Put(unit, place);
    }
    /// The numbers of the enemies, and "own" for others, in order.
    std::string Names(const TargetList& targets, bool sorted = true) const {
        std::vector<std::string> names;
        for (const UnitApply& target : targets) {
            // An enemy's index is its number. Whoever isn't among the enemies becomes "own", so
            // this can't tell one friend from another.
            const auto enemy = std::ranges::find(m_enemies, target.unit.Get());
            names.push_back(enemy == m_enemies.end() ? "own" : std::to_string(enemy - m_enemies.begin()));
        }
        // Sorting makes the result independent of the order in which an effect finds units. Pass
        // false where that order is what is being tested.
        if (sorted) std::ranges::sort(names);
        return Join(names, " ");
    }
    // Applies the effect from the middle, where the first spearman stands, towards the given
    // point. The list starts empty, so whoever is in it afterwards was put there by the effect.
    std::string Chosen(Effect* effect, Vector2 to = Vector2(0), bool sorted = true) const {
        TargetList targets;
        effect->Apply(Vector3(0), Vector3(to, 0), targets);
        return Names(targets, sorted);
    }
};

TEST_F(TargetEffectsTest, ChooseByPlace) {
    // The stun sets enemy 0 apart: a filter for units with the "Stun" tag drops him from "0 1 3
    // 5", while TargetVoidboundEffect with its special filter takes him alone.
    m_enemies[0]->AddBuff("Stunned", m_own[0], 1000, true);
    // Ranges reach to a unit's edge rather than its centre: enemy 1 is 4.12 away and still counts
    // for a circle of 4. A cone of 90 degrees reaches 45 to either side, so towards (0, 10) it
    // takes enemy 0 at about 34 degrees, but towards (10, 0) he is at 56 and falls out, while
    // enemy 1 at 14 is in.
    const struct {
        const char *type, *values;
        // Gives the direction, and for TargetLineEffect also the end of the line.
        // TargetFixedLineEffect goes by its own range: although it aims 100 away, a range of 1
        // doesn't get to enemy 3 at distance 2.
        Vector2 to;
        const char* chosen;
    } cases[] = {
        {"TargetCircleEffect", R"("range": "4")", {0, 0}, "0 1 3 5"},
        {"TargetCircleEffect", R"("range": "4", "maxResults": "1")", {0, 0}, "3"},
        {"TargetCircleEffect", R"("range": "4", "findClosest": "true")", {0, 0}, "3"},
        {"TargetCircleEffect", R"("range": "4", "filterUnitWithBuffTags": "Burn,Stun")", {0, 0}, "1 3 5"},
        {"TargetCircleEffect", R"("range": "4", "factionFilter": "0")", {0, 0}, ""},
        {"TargetCircleEffect", R"("range": "4", "factionInclusionFilter": "1,2")", {0, 0}, ""},
        {"TargetCircleEffect", R"("range": "4", "targetMask": "FriendlyGround")", {0, 0}, "own"},
        {"TargetCircleEffect",
         R"("range": "4", "targetMask": "FriendlyGround", "useApplierGroup": "true")",
         {0, 0},
         ""},
        {"TargetCircleEffect",
         R"("useAttackPower": "true", "attackPowerRangeMultiplier": "0.1")",
         {0, 0},
         "0 1 3 5"},
        {"TargetCircleStickyEffect", R"("range": "2.5", "maxTargets": "3")", {0, 0}, "3"},
        {"TargetConeEffect", R"("range": "5", "arc": "90")", {0, 10}, "0"},
        {"TargetConeEffect", R"("range": "5", "arc": "90")", {10, 0}, "1"},
        {"TargetClosesUnitsFromConeQuery", R"("range": "5", "arc": "359")", {10, 0}, "0 1 3 5"},
        {"TargetRectEffect", R"("range": "6", "width": "2")", {0, 10}, "2"},
        {"TargetRectEffect", R"("range": "7", "width": "2")", {10, 0}, "1 4"},
        {"TargetLineEffect", "", {10, 0}, "4"},
        {"TargetLineEffect", R"("lineWidth": "0.8")", {10, 0}, "1 4"},
        {"TargetLineEffect", R"("lineWidth": "0.8", "maxResults": "1")", {10, 0}, "1"},
        {"TargetFixedLineEffect", R"("range": "4")", {0, -100}, "3"},
        {"TargetFixedLineEffect", R"("range": "1")", {0, -100}, ""},
        {"TargetSelfEffect", "", {0, 0}, "own"},
        {"TargetVoidboundEffect", R"("range": "4", "filterSpecialEnemyWithBuffTags": "Stun")", {0, 0}, "0"},
        {"TargetConeChainEffect", R"("range": "3", "subRange": "7", "arc": "90")", {10, 0}, "1 3 7"},
        {"TargetConeChainEffect",
         R"("range": "3", "subRange": "7", "arc": "90", "maxResults": "2")",
         {10, 0},
         "1 3"},
        {"TargetConeChainEffect", R"("range": "1", "subRange": "7", "arc": "90")", {10, 0}, ""},
        {"TargetConeChainEffect",
         R"("range": "3", "subRange": "5", "arc": "90", "critChance": "1", "appliesTo": "damageMelee")",
         {10, 0},
         "1"},
        {"TargetConeChainEffect",
         R"("range": "3", "subRange": "5", "arc": "90", "critChance": "1", "appliesTo": "support")",
         {10, 0},
         "1 3"},
        {"TargetForkedConeChainEffect",
         R"("range": "8", "subRange": "5", "arc": "359")",
         {10, 0},
         "0 1 2 3 4 6"},
        {"ValkyrieSecondaryTargetingEffect", R"("range": "2.5", "maxTargets": "3")", {0, 0}, "3"},
    };
    for (const auto& [type, values, to, chosen] : cases) {
        // A row that doesn't name a mask or a limit gets "Enemy" and "30". The values "range": "4"
        // thus grow by both pairs, while a row with its own "maxResults" gets just the mask. An
        // empty string takes its first pair without a comma.
        std::string all = values;
        for (const auto& [key, value] : {std::pair("targetMask", "Enemy"), {"maxResults", "30"}})
            if (all.find(key) == all.npos)
                all += (all.empty() ? "\"" : ", \"") + std::string(key) + "\": \"" + value + "\"";
        const Ref<Effect> effect = Make(type, all, m_own[0]);
        // Makes sure that the name led to the type it stands for, before the choice is judged.
        EXPECT_EQ(effect->TypeName(), type);
        EXPECT_EQ(Chosen(effect, to), chosen) << type << " " << all;
        effect->Destroy();
    }
}

TEST_F(TargetEffectsTest, PickSomeOfThem) {
    // Ends right after the key, so that each effect can append its own range and further values.
    const std::string around = R"("targetMask": "Enemy", "maxResults": "30", "range": )";
    const Ref<Effect> far = Make("TargetFarthestEffect", around + R"("6.2", "maxTargets": "2")", m_own[0]);
    // Farthest first, hence unsorted: enemy 4 at 6 and then enemy 2 at 5.6. Enemy 6 at 7.5 is
    // beyond 6.2.
    EXPECT_EQ(Chosen(far, {}, false), "4 2");
    const Ref<Effect> any = Make("TargetRandomInsideCircle", around + R"("4", "maxTargets": "3")", m_own[0]);
    EXPECT_EQ(Chosen(any), "") << "they look like the applier";
    // With the applier's skin gone the same effect finds targets. The skin is kept here and put
    // back after the draws.
    const Ref<Data::SkinDataObject> skin = std::exchange(m_own[0]->m_skin, nullptr);
    std::set<std::string> picks;
    for (int i = 0; i < 60; ++i)
        picks.insert(Chosen(any));
    m_own[0]->m_skin = skin;
    // Three out of the four in range make four possible sets. If they are equally likely, 60 draws
    // miss a given one with a chance of about 3 in 100 million.
    EXPECT_EQ(picks, (std::set<std::string>{"0 1 3", "0 1 5", "0 3 5", "1 3 5"}));

    const Ref<Effect> filter =
        Make("TargetOnHitTargetIfWithinRange", R"("range": "4", "targetMask": "Enemy")", m_own[0]);
    // This effect narrows a list that it is given, so it starts from all enemies instead of an
    // empty list.
    TargetList targets = Targets(m_enemies);
    filter->Apply(Vector3(0), Vector3(0), targets);
    EXPECT_EQ(Names(targets), "0 1 3 5");
}

TEST_F(TargetEffectsTest, StickToTheirTargets) {
    const Ref<Effect> sticky =
        Make("TargetCircleStickyEffect",
             R"("targetMask": "Enemy", "maxResults": "30", "range": "4", "maxTargets": "2")", m_own[0]);
    const std::string first = Chosen(sticky);
    // Two numbers of one digit and a space. The checks below rely on this when they read the
    // targets from first[0] and first[2].
    EXPECT_EQ(first.size(), 3u);
    // Everybody who wasn't chosen moves to within 1.3 of the middle, nearer than the chosen two,
    // who are at least 2 away. An effect that simply took the nearest would now change its mind.
    for (size_t i = 0; i < m_enemies.size(); ++i)
        if (first.find(std::to_string(i)) == first.npos) Put(m_enemies[i], {static_cast<float>(i) * 0.1f, 1});
    Tick();
    EXPECT_EQ(Chosen(sticky), first) << "although others are nearer";
    // One of the two goes more than 11 away, out of the range of 4. He must be replaced, while the
    // other one stays.
    Put(m_enemies[static_cast<size_t>(first[0] - '0')], {9, -7});
    Tick();
    const std::string next = Chosen(sticky);
    EXPECT_EQ(next.size(), 3u);
    EXPECT_EQ(next.find(first[0]), next.npos);
    EXPECT_NE(next.find(first[2]), next.npos);
}

TEST_F(TargetEffectsTest, HealFromOneToTheNext) {
    // Four friends stand in a row from (-1, -6) to (-4, -6), 1 apart, and the rest 8 beyond its
    // end, too far for a link of 2.5. With the second one stunned, the link from the first to the
    // third is 2 long and still holds.
    for (size_t i = 1; i < m_own.size(); ++i)
        Put(m_own[i], {i < 5 ? -static_cast<float>(i) : -12.0f, -6});
    Tick();
    m_own[2]->AddBuff("Stunned", m_enemies[0], 1000, true);
    // The first heal is 30 * 0.5 = 15, and the next ones are smaller.
    m_own[0]->m_uli.attackPower = 30;
    const Ref<Effect> chain = Make("TargetVoidboundChainEffect",
                                   R"("targetMask": "FriendlyAllGround", "maxResults": "30", "range": "8",
                                      "subRange": "2.5", "filterUnitWithBuffTags": "Stun",
                                      "multiplier": "0.5", "maxChainValue": "5")",
                                   m_own[0]);
    TargetList targets;
    chain->Apply(Vector3(0), Vector3(0), targets);
    ASSERT_EQ(targets.size(), 3u) << "all who aren't stunned";
    EXPECT_EQ(targets[0].linkCount, 3);
    for (const int healed : {15, 13, 12}) {
        // The heal also gives the place in the chain: 15 is the first, and 14 - healed makes 1 of
        // 13 and 2 of 12.
        const UnitApply& target = targets[static_cast<size_t>(healed == 15 ? 0 : 14 - healed)];
        EXPECT_EQ(target.unit->m_uli.health, 50 + healed);
    }
}

TEST_F(TargetEffectsTest, ChooseByWhatTheUnitFights) {
    Unit* const unit = m_own[0];
    const Ref<Ability> thrust = unit->m_abilities[0];
    // The effect is made for this ability and goes by its range. Enemy 1 at 4.12 is still within 4
    // thanks to his width, enemy 4 at 6 isn't.
    thrust->m_abilityRange = 4;
    const std::string enemies = R"("targetMask": "Enemy", "maxResults": "30")";
    const Ref<Effect> same = Make("ChangeTargetToUnitsMovementTarget", enemies, unit, unit, nullptr, thrust);
    EXPECT_EQ(Chosen(same), "");
    unit->m_target = m_enemies[1];
    EXPECT_EQ(Chosen(same), "1");
    unit->m_target = m_enemies[4];
    EXPECT_EQ(Chosen(same), "") << "too far away";

    // Now the unit's own target is the one to be left out: of "0 1 3 5" first 3 is missing and
    // then 5.
    unit->m_target = m_enemies[3];
    const Ref<Effect> others =
        Make("ValkyrieSecondaryTargetingEffect", enemies + R"(, "range": "4", "maxTargets": "8")", unit);
    EXPECT_EQ(Chosen(others), "0 1 5");
    unit->m_target = m_enemies[5];
    EXPECT_EQ(Chosen(others), "0 1 3");

    const Ref<Effect> anybody = Make("FindNewTargetOnMapForEachSuppliedTarget", enemies, unit);
    std::set<const Unit*> found;
    for (int i = 0; i < 40; ++i) {
        // The three entries are placeholders that the effect replaces one for one. This makes 120
        // picks in 40 rounds, enough for each of the eight enemies to turn up.
        TargetList targets = Targets({unit, unit, unit});
        anybody->Apply(Vector3(0), Vector3(0), targets);
        EXPECT_EQ(targets.size(), 3u);
        for (const UnitApply& target : targets)
            found.insert(target.unit);
    }
    EXPECT_EQ(found, (std::set<const Unit*>(m_enemies.begin(), m_enemies.end())));
}

TEST_F(TargetEffectsTest, FindTheBoss) {
    const Ref<Effect> boss = Make("TargetBossOnLevel", "", m_own[0]),
                      vulnerable = Make("TargetBossIfNotImmune", "", m_own[0]);
    EXPECT_EQ(Chosen(boss), "");
    // Enemy 6 gets a copy of his data, so that changing it doesn't make bosses of others who use
    // the same data. No range is given, and he is found at 7.5.
    auto* data = New<UnitData>(*m_enemies[6]->m_data);
    data->boss = true;
    m_enemies[6]->m_data = data;
    EXPECT_EQ(Chosen(boss), "6");
    EXPECT_EQ(Chosen(vulnerable), "6");
    // Two items of 0.5 under different ids are enough for the effect to take the boss as immune.
    for (const int id : {1, 2})
        m_enemies[6]->m_reduceAllTypeDamageMultipliers.AddItem(0.5f, id);
    EXPECT_EQ(Chosen(vulnerable), "");
}

TEST_F(TargetEffectsTest, HandTargetsToOthers) {
    // The two abilities leave different marks, 7 and 9, so health tells which of them reached
    // whom.
    Define(R"("effects": [{"effectID": "to7", "effectType": "SetUnitHealthToValue", "values": {"value": "7"}},
                          {"effectID": "to9", "effectType": "SetUnitHealthToValue", "values": {"value": "9"}}],
              "abilities": [{"name": "First", "triggers": "noTrigger", "effectIds": ["to7"]},
                            {"name": "Second", "triggers": "noTrigger", "effectIds": ["to9"]}])");
    for (const char* name : {"First", "Second"})
        m_own[0]->m_abilities.push_back(New<Ability>(m_own[0], UnitDatabase::GetAbilityData(name)));
    TargetList targets;
    // The nearest isn't first in the list, so the effect has to sort by distance itself: 3 at 2
    // and 5 at 3 come before 4 at 6.
    for (const int i : {4, 3, 5})
        targets.emplace_back(m_enemies[static_cast<size_t>(i)], Vector3(0),
                             m_enemies[static_cast<size_t>(i)]->m_TC->transform->Position());
    Make("PickTwoOfTheClosestTargetsAndPassThemSeparatelyToAnAbility", R"("abilityNames": "First,Second")",
         m_own[0])
        ->Apply(Vector3(0), Vector3(0), targets);
    EXPECT_EQ(m_enemies[3]->m_uli.health, 7);
    EXPECT_EQ(m_enemies[5]->m_uli.health, 9);
    EXPECT_GT(m_enemies[4]->m_uli.health, 9);

    Use(Make("SearchEnemyAndApplyEffectsBasedOnHitPosition",
             R"("targetMask": "Enemy", "maxResults": "30", "range": "3", "effectList": "to7")", m_own[0]),
        {m_enemies[0]});
    // Within 3 of enemy 0 are he himself, 1 at 2.8 and 2 at 2.7. Enemy 3 is too far from him and
    // has his 7 from the ability above, while 5 keeps his 9.
    for (size_t i = 0; i < m_enemies.size(); ++i)
        EXPECT_EQ(m_enemies[i]->m_uli.health == 7, i <= 3) << i;
}

TEST_F(TargetEffectsTest, SeeTheOtherSideAfterTheirUnitHasSwitched) {
    const Ref<Effect> effect =
        Make("TargetCircleEffect", R"("targetMask": "Enemy", "maxResults": "30", "range": "4")", m_own[0]);
    // Unit and effect are switched separately, and both have to be. Those around are then on the
    // unit's own side, and its former friends are too far away to be found in their place.
    m_own[0]->SwitchTeam();
    effect->SwitchTeam();
    EXPECT_EQ(Chosen(effect), "");
    m_own[0]->SwitchTeam();
    effect->SwitchTeam();
    EXPECT_EQ(Chosen(effect), "0 1 3 5");
}

TEST_F(TargetEffectsTest, FilterWhatOthersChose) {
    Unit *const self = m_own[0], *const friendly = m_own[1], *const foe = m_enemies[0];
    // Gives the units to a new effect as its targets and returns who is left, as sorted letters: e
    // for the foe, f for the friend, s for the unit itself.
    const auto filter = [&](const char* type, const char* values, const std::vector<Unit*>& units) {
        TargetList targets = Targets(units);
        Make(type, values, self)->Apply(Vector3(0), Vector3(0), targets);
        std::string names;
        for (const UnitApply& target : targets)
            names += target.unit == self       ? 's'
                     : target.unit == friendly ? 'f'
                     : target.unit == foe      ? 'e'
                                               : '?';
        std::ranges::sort(names);
        return names;
    };
    self->m_uli.health = 25;
    const std::vector all{self, friendly, foe};
    EXPECT_EQ(filter("AddApplierToTargetList", "", {foe}), "es");
    EXPECT_EQ(filter("ClearTargets", "", all), "");
    EXPECT_EQ(filter("FilterUnitsOfAFactionAway", "", all), "e");
    // Nobody here belongs to faction 3, so nobody goes.
    EXPECT_EQ(filter("FilterUnitsOfAFactionAway", R"("targetFaction": "3")", all), "efs");
    EXPECT_EQ(filter("FilterUnitsOfOwnSideOnlyFromTargetList", "", all), "fs");
    // In contrast to AddApplierToTargetList, the foe is gone from the result. The list is emptied
    // at 26 health too, where the applier isn't added; 25 is the highest value that still counts.
    EXPECT_EQ(filter("IfHealthBelowThresholdAddApplierToTargetList", "", {foe}), "s");
    self->m_uli.health = 26;
    EXPECT_EQ(filter("IfHealthBelowThresholdAddApplierToTargetList", "", {foe}), "");
    self->m_uli.health = friendly->m_uli.health = 100;
    EXPECT_EQ(filter("FilterToOneTargetWithConditionOrInjury", "", all), "");
    self->m_uli.health = 99;
    EXPECT_EQ(filter("FilterToOneTargetWithConditionOrInjury", "", all), "s");
    // A condition goes before an injury: the friend has full health but is chilled, and is taken
    // instead of the unit with 99.
    friendly->AddBuff("Chilled", foe, 1000, true);
    EXPECT_EQ(filter("FilterToOneTargetWithConditionOrInjury", "", all), "f");
}

TEST_F(TargetEffectsTest, LookForSomebodyToHelp) {
    Define(
        R"("effects": [{"effectID": "help", "effectType": "SetUnitHealthToValue", "values": {"value": "77"}}],
              "abilities": [{"name": "Help", "triggers": "noTrigger", "cooldown": 1, "effectIds": ["help"]}])");
    // The same ability is used by both queries, and 77 marks whom it reached. The druid's goes to
    // the hurt friend, the necromancer's to a single enemy.
    for (const bool isDruid : {true, false}) {
        Unit* const healer = m_own[isDruid ? 0 : 1];
        healer->m_abilities.push_back(New<Ability>(healer, UnitDatabase::GetAbilityData("Help")));
        // Health is set anew for both rounds, so that the friend healed in the first is hurt again
        // in the second.
        m_enemies[4]->m_uli.health = 10;
        for (Unit* unit : m_own)
            unit->m_uli.health = unit->m_uli.maxHealth;
        m_own[5]->m_uli.health = 30;
        const std::string mask = isDruid ? "FriendlyAllGround" : "Enemy";
        const Ref<Effect> query =
            Make(isDruid ? "DruidEffectQuery" : "NecromancerTargetingQuery",
                 R"("maxResults": "30", "range": "100", "targetMask": ")" + mask + "\"", healer);
        for (int tick = 0; tick < 20; ++tick) {
            Use(query);
            Tick();
        }
        EXPECT_EQ(m_own[5]->m_uli.health, isDruid ? 77 : 30);
        // Counts the marked enemies without asking which one it was.
        EXPECT_EQ(
            std::ranges::count_if(m_enemies, [](const Unit* enemy) { return enemy->m_uli.health == 77; }),
            isDruid ? 0 : 1);
    }
}

TEST_F(TargetEffectsTest, EndTheirUnit) {
    // Uses the effect with one enemy or with nobody, and tells whether the unit is dead right
    // afterwards.
    const auto use = [&](Unit* unit, Effect* effect, bool hasTarget) {
        Use(effect, hasTarget ? std::vector{m_enemies[0]} : std::vector<Unit*>());
        return unit->m_dead;
    };
    const Ref<Effect> bomb = Make("IfTargetFoundKillSelf", "", m_own[1]);
    EXPECT_FALSE(use(m_own[1], bomb, false));
    EXPECT_TRUE(use(m_own[1], bomb, true));

    const Ref<Effect> lonely = Make("IfNoTargetFoundKillSelf", R"("delay": "1")", m_own[2], m_own[2]);
    // Starts the delay. The target found 30 ticks later calls it off, so the unit outlives the 60
    // ticks after that.
    use(m_own[2], lonely, false);
    Tick(30);
    use(m_own[2], lonely, true);
    Tick(60);
    // Starts a new delay of 1, which ends between 50 and 65 ticks from here. The unit dies while
    // the battle ticks, without another use of the effect.
    EXPECT_FALSE(use(m_own[2], lonely, false));
    Tick(50);
    EXPECT_FALSE(m_own[2]->m_dead);
    Tick(15);
    EXPECT_TRUE(m_own[2]->m_dead);
}

}  // namespace
}  // namespace Brindlemark
