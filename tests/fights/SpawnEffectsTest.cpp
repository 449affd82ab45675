/*
 * Runs the effects that put new units into a battle, turn corpses into skeletons, clone or merge
 * units, or change whose side they are on, and reads the battle's state afterwards. An effect is
 * built by Make from a type name and a fragment of JSON values, run by Use and taken back by Undo.
 * Spawns are measured by difference: NewGroups runs an action and returns the groups added at the
 * end of the battle system's list. Tests that need corpses call Kill and then Tick before the
 * effect is used. Team and merge tests read the battle's unit counts first and compare them
 * afterwards.
 */
#include "EffectsTest.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "data/GameConfig.h"

namespace Brindlemark {
namespace {

class SpawnEffectsTest : public EffectsTest {
  protected:
    using Groups = std::vector<UnitGroup*>;

    /// From the oldest to the newest.
    static Groups GroupsOnTheField() {
        // Copies the pointers out, so that a caller keeps a fixed snapshot while the battle goes
        // on changing its own list. The groups themselves still belong to the battle.
        Groups groups;
        auto& all = BrindlemarkUnitSystem::Get().m_unitGroups;
        for (UnitGroup* group : all)
            groups.push_back(group);
        return groups;
    }
    /// Those that came while `act` ran.
    template <class Act>
    static Groups NewGroups(Act act) {
        // Only the number of groups is kept, so `act` must not make groups leave the list: what
        // counts as new is whatever lies past the old length. With 6 groups before and 8 after,
        // the last two are returned.
        const size_t before = GroupsOnTheField().size();
        act();
        const Groups all = GroupsOnTheField();
        // The start is held to the current length, so a list that has become shorter gives an
        // empty result instead of a range that begins past its end.
        return {all.begin() + static_cast<ptrdiff_t>(std::min(before, all.size())), all.end()};
    }
    // Leaves m_disableCorpseSpawn as it is, unlike Kill, because its caller only needs the group
    // to count as fallen.
    static void KillAll(const UnitGroup* group) {
        for (Unit* unit : UnitsOf(group))
            unit->Die(nullptr, DamageType::Undefined, false, false, false);
    }
    static void Kill(Unit* unit) {
        // Cleared before Die so that the unit can leave a body; the skeleton tests depend on one.
        unit->m_disableCorpseSpawn = false;
        unit->Die(nullptr, DamageType::Melee, false, false, false);
    }
};

// --- Spawners

TEST_F(SpawnEffectsTest, SpawnWhatDataSays) {
    // Two columns are needed because the limit on living groups depends on what earlier uses left
    // behind. With "unitCount" 3 and a limit of 2, the first use still brings all 3, so the limit
    // is compared before a use and not for each group; the second use finds 3 alive and brings
    // none. With one group per use and the same limit, 0 and then 1 are alive, so both uses
    // succeed. A limit of 0 or below allows nothing. An unknown name uses up its turn:
    // "Nobodies,SkeletonGroup" with a count of 2 yields one group.
    const struct {
        const char* values;
        size_t first, second;  ///< groups at the first and second use
    } cases[] = {
        {R"("unitGroupNames": "SkeletonGroup")", 1, 1},
        {R"("unitGroupNames": "SkeletonGroup,WolfGroup", "unitCount": "3")", 3, 3},
        {R"("unitGroupNames": "SkeletonGroup", "unitCount": "3", "maxGroupAliveCount": "2")", 3, 0},
        {R"("unitGroupNames": "SkeletonGroup", "maxGroupAliveCount": "2")", 1, 1},
        {R"("unitGroupNames": "SkeletonGroup", "maxGroupAliveCount": "0")", 0, 0},
        {R"("unitGroupNames": "SkeletonGroup", "maxGroupAliveCount": "-2")", 0, 0},
        {R"("unitGroupNames": "Nobodies,SkeletonGroup", "unitCount": "2")", 1, 1},
        {R"("cloneUnit": "true")", 1, 1},
        {R"("unitCount": "3")", 0, 0},
    };
    for (const auto& [values, first, second] : cases) {
        // One effect serves both uses of a row. A fresh one for the second use would not show
        // whether the limit remembers the groups of the first.
        const Ref<Effect> effect = Make("SpawnUnits", values, m_own[0]);
        EXPECT_EQ(NewGroups([&] { Use(effect); }).size(), first) << values;
        EXPECT_EQ(NewGroups([&] { Use(effect); }).size(), second) << values;
    }
}

TEST_F(SpawnEffectsTest, SpawnBesideTheUnitAndForItsSide) {
    // An enemy is chosen because its offset has to be mirrored: "offsetX" 2 is expected at -2 from
    // the unit, while "offsetY" 1 keeps its sign.
    Unit* const unit = m_enemies[0];
    const Groups groups = NewGroups([&] {
        Use(Make("SpawnUnits",
                 R"("unitGroupNames": "WolfGroup", "offsetX": "2", "offsetY": "1", "offsetZ": "3")", unit));
    });
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_TRUE(groups[0]->m_enemy);
    // The height goes to the group's transform, while the two flat offsets are checked on the
    // wolves' own places.
    EXPECT_EQ(groups[0]->m_TC->transform->Position().z, 3);
    // The link to the summoner is the identifier of its group, not of the single unit.
    EXPECT_EQ(groups[0]->m_mainSpawnerUnitIdentifier, unit->m_parent->m_uniqueIndentifier);
    for (const Unit* wolf : UnitsOf(groups[0])) {
        EXPECT_TRUE(wolf->m_enemy);
        EXPECT_LT(glm::length(Place(wolf) - Place(unit) - Vector2(-2, 1)), 0.2f) << "where it looks";
    }
}

TEST_F(SpawnEffectsTest, SummonersWaitUntilAGroupHasFallen) {
    Define(R"("abilities": [{"name": "Summon", "effectIds": ["summon"]}],
              "effects": [{"effectID": "summon", "effectType": "SpawnUnits",
                           "values": {"unitGroupNames": "SkeletonGroup", "maxGroupAliveCount": "2"}}])");
    auto* ability = New<Ability>(m_own[0], UnitDatabase::GetAbilityData("Summon"));
    // The ability builds its own effects from the data. This one has to be used, and not one from
    // Make, since blocking is passed between the effect and the ability that holds it.
    SpawnUnits* effect = dynamic_cast<SpawnUnits*>(ability->m_effects[0].Get());
    ASSERT_TRUE(effect);
    Groups groups;
    for (int i = 0; i < 2; ++i) {
        // Checked before each use: with 0 and with 1 living group the limit of 2 is not reached,
        // so the ability must still be free.
        EXPECT_FALSE(ability->m_blockedByEffect);
        for (UnitGroup* group : NewGroups([&] { Use(effect); }))
            groups.push_back(group);
    }
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_TRUE(ability->m_blockedByEffect);
    EXPECT_TRUE(effect->GetAbilityBlocking());
    // One death takes the living groups from 2 to 1, below the limit. The effect is asked
    // directly, so no tick is needed for the answer to change.
    KillAll(groups[0]);
    EXPECT_FALSE(effect->GetAbilityBlocking());
    ability->Destroy();
}

TEST_F(SpawnEffectsTest, ThrowWhatTheySpawn) {
    // Set before the spawn, because the ghoul is expected to carry this multiplier from the moment
    // it appears.
    m_own[0]->m_sideDependantValues->m_solarPulseSummonedDamageMultiplier = 1.5f;
    const Groups groups = NewGroups([&] {
        Use(Make("SpawnUnits",
                 R"("unitGroupNames": "GhoulGroup", "spawnFlying": "true", "startHeight": "-1",
                    "spawnDirXMin": "2", "spawnDirYMax": "-1")",
                 m_own[0]));
    });
    ASSERT_EQ(groups.size(), 1u);
    const Unit* ghoul = UnitsOf(groups[0])[0];
    // Read before any tick, while the body still has the speed it was thrown with.
    const Vector2 velocity = ChipmunkProWrapper::ucpBodyGetVel(ghoul->m_cmb->body);
    EXPECT_GE(velocity.x, 6);
    EXPECT_LE(velocity.x, 10);
    // The speed is random but the direction is not: it follows (2, -1), so y is minus half of x. A
    // throw with x = 8 has y = -4.
    EXPECT_NEAR(velocity.y, velocity.x / -2, 1e-4f);
    EXPECT_EQ(ghoul->m_knockVel, 22);
    EXPECT_EQ(ghoul->m_summonedDamageMultiplier, 1.5f);
    EXPECT_TRUE(ghoul->m_inAir);
    Tick(90);
    EXPECT_EQ(ghoul->m_locomotionState, UnitLocomotionState::Normal) << "and it has landed";
}

TEST_F(SpawnEffectsTest, SpawnAroundAPlaceWithoutAUnit) {
    const Ref<Effect> effect =
        Make("SpawnUnits", R"("unitGroupNames": "SkeletonGroup", "unitCount": "5")", nullptr);
    const Groups groups = NewGroups([&] {
        // With no unit and no targets, everything comes from the two vectors. The checks below tie
        // the first one's x, 1.5, to the radius of the spread and its y, 4, to the lowest upgrade
        // level; the second is the centre.
        TargetList none;
        effect->Apply({1.5f, 4, 0}, {3, 2, 0}, none);
    });
    ASSERT_EQ(groups.size(), 5u);
    for (const UnitGroup* group : groups) {
        // Without a unit to take the side from, the groups join the player's side.
        EXPECT_FALSE(group->m_enemy);
        EXPECT_GE(group->m_upgradeLevel, 4);
        EXPECT_LE(group->m_upgradeLevel, 5);
        EXPECT_LE(glm::length(group->m_groupPos - Vector2(3, 2)), 1.5f);
    }
}

TEST_F(SpawnEffectsTest, ChooseGroupsByChance) {
    // Asks for the list of names without spawning anything, so invented names such as "A" and "B"
    // will do for the types that don't look them up. Each call makes a new effect, so equal
    // results can't come from a list remembered inside one.
    const auto choose = [](const char* type, const char* names, std::string& id) {
        const Ref<Effect> effect = Make("SpawnUnits",
                                        R"("unitCount": "20", "spawnType": ")" + std::string(type) +
                                            R"(", "unitGroupNames": ")" + names + "\"",
                                        nullptr);
        return static_cast<SpawnUnits*>(effect.Get())->GetSpawnableUnitGroups(0, 0, id);
    };
    const int unlockRank = UnitDatabase::GetUnitGroup("SpearmanGroup")->unlockRank;
    // A premise of the random cases below: they expect SpearmanGroup to be available, so the test
    // stops here if the data unlocks it later.
    ASSERT_EQ(unlockRank, 0);
    std::string id;
    // Fixed names are taken in turn: even places hold "A" and odd ones "B", so the last of 20, at
    // index 19, is "B". The id stays empty for this type.
    EXPECT_EQ(choose("fixed", "A,B", id)[19], "B");
    EXPECT_EQ(id, "");
    const std::vector<std::string> random = choose("random", "Nobodies,SpearmanGroup", id);
    // Random choice drops unknown names before drawing, so every one of the 20 draws falls on the
    // only name left. With none left, as below, the list is empty.
    EXPECT_EQ(std::ranges::count(random, "SpearmanGroup"), 20);
    EXPECT_NE(id, "");
    EXPECT_TRUE(choose("random", "Nobodies", id).empty());
    const std::vector<std::string> seeded = choose("randomSeeded", "A,B", id);
    // Loose bounds, as the split depends on the seed: they only show that both names are drawn.
    EXPECT_GT(std::ranges::count(seeded, "A"), 3);
    EXPECT_GT(std::ranges::count(seeded, "B"), 3);
    EXPECT_EQ(choose("randomSeeded", "A,B", id), seeded) << "the same for all battles of a session";

    auto* node = dynamic_cast<UnitGroupNode*>(m_own[0]->m_graphElement.Get());
    // With no "unitGroupNames" in the values, a random spawn falls back to the groups registered
    // under the spawner id of the unit's node.
    node->m_spawnerId = "den";
    UnitDatabase::AddSpawnerUnitGroups("den", {"WolfGroup"});
    const Groups groups = NewGroups([&] { Use(Make("SpawnUnits", R"("spawnType": "random")", m_own[0])); });
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_EQ(groups[0]->m_data->name, "WolfGroup");
    // The registered groups are held by UnitDatabase and not by this battle, so they are removed
    // before another test can draw from them.
    UnitDatabase::ClearSpawnerUnitGroups();
}

// --- The undead

TEST_F(SpawnEffectsTest, RaiseTheDeadOnce) {
    // Ends inside an open quote on purpose: each use below appends the chance and the closing
    // quote.
    const std::string values = R"("skeletonUnitGroup": "SkeletonGroup", "skeletonConversionChance": ")";
    Unit *const corpse = m_enemies[0], *const safe = m_enemies[1], *const living = m_enemies[2];
    safe->AddBuff("PreventSkeleton", safe, 1000, true);
    for (Unit* unit : {corpse, safe})
        Kill(unit);
    // A body can't be raised at the moment of death; it takes some ticks to become active, which
    // the next line asserts.
    Tick(90);
    ASSERT_TRUE(corpse->m_corpseIsActive);
    // A chance of -1 must fail and must also leave the corpse unused, since the same one is raised
    // below.
    EXPECT_TRUE(
        NewGroups([&] { Use(Make("ChangeUnitToSkeleton", values + "-1\"", m_own[0]), {corpse}); }).empty());

    const Ref<Effect> raise =
        Make("ChangeUnitToSkeleton",
             values + R"(1", "minSpawnedSkeletonCount": "2", "maxSpawnedSkeletonCount": "4")", m_own[0]);
    // Remembered now, because raising removes the corpse.
    const Vector2 place = Place(corpse);
    // The corpse is listed twice with a living unit between. A single new group shows that the
    // second mention finds it already used and that the living are passed over.
    const Groups groups = NewGroups([&] { Use(raise, {corpse, living, corpse}); });
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_FALSE(groups[0]->m_enemy);
    // The upper count is exclusive: a minimum of 2 and a maximum of 4 give 2 or 3 skeletons.
    EXPECT_GE(Living(groups[0]), 2);
    EXPECT_LE(Living(groups[0]), 3);
    EXPECT_LT(glm::length(Place(UnitsOf(groups[0])[0]) - place), 0.3f);
    EXPECT_TRUE(corpse->m_removed);
    EXPECT_TRUE(NewGroups([&] { Use(raise, {living}); }).empty());
}

TEST_F(SpawnEffectsTest, EachSummonerRaisesItsOwnUndead) {
    const auto make = [this](const std::string& group) {
        return Make("ChangeUnitToSkeleton",
                    R"("skeletonConversionChance": "1", "skeletonUnitGroup": ")" + group + "\"", m_own[0]);
    };
    // Both effects exist before either is used. If the group name were shared between them, the
    // later "SkeletonGroup" would replace the wolves of the first.
    const Ref<Effect> first = make("WolfGroup"), second = make("SkeletonGroup");
    for (Unit* unit : {m_enemies[0], m_enemies[1]})
        Kill(unit);
    Tick(90);
    const Groups wolves = NewGroups([&] { Use(first, {m_enemies[0]}); });
    const Groups skeletons = NewGroups([&] { Use(second, {m_enemies[1]}); });
    ASSERT_TRUE(wolves.size() == 1 && skeletons.size() == 1);
    EXPECT_EQ(wolves[0]->m_data->name, "WolfGroup");
    EXPECT_EQ(skeletons[0]->m_data->name, "SkeletonGroup");
}

// --- Clones

TEST_F(SpawnEffectsTest, CloneThemselves) {
    for (Unit* unit : {m_own[0], m_enemies[0]}) {
        UnitGroup* group = unit->m_parent;
        // Run for a unit of each side, as cloning must work the same way for both.
        const Ref<Effect> clone =
            Make("CloneUnitEffect", R"("healthAddition": "0.5", "damageMultiplier": "-0.25")", unit);
        const size_t before = group->m_children.size();
        Use(clone);
        Use(clone);
        ASSERT_EQ(group->m_children.size(), before + 1) << "a group grows by one";
        EXPECT_LT(glm::length(Place(UnitsOf(group).back()) - Place(unit)), 0.1f);
        // The bonuses belong to the whole group, the original included, and hold the plain values
        // after two uses, so the second use added neither a unit nor another share.
        for (const Unit* each : UnitsOf(group)) {
            EXPECT_EQ(each->m_attackPowerMultipliers.m_linear, -0.25f);
            EXPECT_EQ(each->m_maxHealthMultipliers.m_linear, 0.5f);
        }
    }
}

TEST_F(SpawnEffectsTest, CloneEnemies) {
    const Ref<Effect> clone =
        Make("CloneEnemyEffect", R"("speedMultiplier": "0.5", "cloneGroup": "false")", m_own[0]);
    // Two targets, but one group with one unit comes out, standing by the first target: the effect
    // stops after one clone. The clone fights for the caster's side.
    const Groups groups = NewGroups([&] { Use(clone, {m_enemies[0], m_enemies[1]}); });
    ASSERT_EQ(groups.size(), 1u);
    ASSERT_EQ(groups[0]->m_children.size(), 1u);
    const Unit* unit = UnitsOf(groups[0])[0];
    EXPECT_FALSE(unit->m_enemy);
    EXPECT_EQ(unit->m_movementSpeedModifiers.m_linear, 0.5f);
    EXPECT_LT(glm::length(Place(unit) - Place(m_enemies[0])), 0.2f);
}

TEST_F(SpawnEffectsTest, StaticUnitsFindRoomForTheirClones) {
    NewBattle();
    DefineFigure("Tower");
    UnitGroup* tower = AddGroup("TowerGroup", 1, {-4, 0}, Side::Left);
    AddGroup("SpearmanGroup", 1, {-6, 4}, Side::Right);
    Start();
    Unit* unit = UnitsOf(tower)[0];
    for (int i = 0; i < 4; ++i) {
        // Brings the group's nominal size in line with the living before each use. Without it the
        // group would stop growing after one clone, as CloneThemselves shows.
        tower->m_group.unitCount = tower->m_childAliveCount;
        Use(Make("CloneUnitEffect", "", unit));
    }
    const std::vector<Unit*> all = UnitsOf(tower);
    ASSERT_EQ(all.size(), 5u);
    // Compares each pair once, 10 pairs for 5 towers. They can't push each other apart, so each
    // clone must be placed at least a collider's width away; the factor 0.99 leaves room for
    // rounding.
    for (size_t i = 0; i < all.size(); ++i)
        for (size_t other = 0; other < i; ++other)
            EXPECT_GE(glm::length(Place(all[i]) - Place(all[other])),
                      unit->m_data->colliderSizeWidth * 0.99f);
    // Now the opponent casts and the tower is the target, so the copy must change halves instead
    // of standing beside its model.
    const Groups groups = NewGroups(
        [&] { Use(Make("CloneEnemyEffect", "", m_battle->m_opponentLevel->GetAllUnits()[0]), {unit}); });
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_GT(Place(UnitsOf(groups[0])[0]).x, 2) << "on the other half";
}

// --- What they are and for whom they fight

TEST_F(SpawnEffectsTest, MergeAGroup) {
    UnitGroup* group = m_own[0]->m_parent;
    // Both numbers are read before the merge, which changes them.
    const int living = group->m_childAliveCount, counted = m_battle->m_ownUnitCount;
    MergeUnitEffect::ApplyEffectToUnitGroup(group);
    ASSERT_EQ(group->m_children.size(), 1u);
    const float others = static_cast<float>(living - 1);
    // The one who remains gains a full share for each comrade merged into it: with 5 living, both
    // linear bonuses are 4.
    EXPECT_EQ(m_own[0]->m_maxHealthMultipliers.m_linear, others);
    EXPECT_EQ(m_own[0]->m_attackPowerMultipliers.m_linear, others);
    // The merged units leave the battle's count as well: 5 living out of 10 counted leaves 6.
    EXPECT_EQ(m_battle->m_ownUnitCount, counted - living + 1);
    Use(Make("CloneUnitEffect", "", m_own[0]));
    ASSERT_EQ(group->m_children.size(), 2u);
    // A clone made after the merge takes over the merged strength instead of starting as an
    // ordinary unit.
    EXPECT_EQ(UnitsOf(group)[1]->m_attackPowerMultipliers.m_linear, others);
    Tick();
}

TEST_F(SpawnEffectsTest, ChangeFactions) {
    // The value is a bit position: "3" gives 1 << 3 = 8, and text that is no number counts as 0
    // and gives 1. A negative value changes nothing. A unit that already has 16, the bit
    // ChangeFactionToEthereal sets, keeps it whatever is asked.
    const struct {
        const char* faction;
        int bits, expected;
    } cases[] = {{"3", 1, 8}, {"abc", 4, 1}, {"-1", 4, 4}, {"2", 16, 16}};
    for (const auto& [faction, bits, expected] : cases) {
        // Set for each row, so that no row depends on the result of the one before.
        m_own[0]->unitFactionBitmap = bits;
        Use(Make("ChangeFactionEffect", R"("faction": ")" + std::string(faction) + "\"", m_own[0]));
        EXPECT_EQ(m_own[0]->unitFactionBitmap, expected) << faction;
    }
    Unit* const unit = m_own[1];
    // Remembered to show that undoing restores the unit's earlier faction, not a fixed default.
    const int own = unit->unitFactionBitmap;
    const Ref<Effect> ethereal = Make("ChangeFactionToEthereal", "", m_own[0], unit);
    Use(ethereal);
    EXPECT_EQ(unit->unitFactionBitmap, 16);
    Undo(ethereal);
    EXPECT_EQ(unit->unitFactionBitmap, own);
}

TEST_F(SpawnEffectsTest, SwitchSidesAndBack) {
    Unit *const traitor = m_enemies[0], *const dead = m_enemies[1];
    Kill(dead);
    // Taken after the death, so the dead unit no longer affects the comparison.
    const int ours = m_battle->m_ownUnitCount, theirs = m_battle->m_enemyUnitCount;
    const Ref<Effect> seduce = Make("SwitchTeam", "", m_own[0]);
    // The second pass must change nothing: a unit that has already switched is not switched back,
    // and the counts don't move again. The dead unit and the caster's own comrade stay where they
    // are in both.
    for (int i = 0; i < 2; ++i) {
        Use(seduce, {traitor, dead, m_own[1]});
        EXPECT_FALSE(traitor->m_enemy);
        EXPECT_TRUE(dead->m_enemy);
        EXPECT_FALSE(m_own[1]->m_enemy);
        EXPECT_EQ(m_battle->m_ownUnitCount, ours + 1);
        EXPECT_EQ(m_battle->m_enemyUnitCount, theirs - 1);
    }
    // Only the traitor returns. The comrade never switched, so undoing must not send it to the
    // enemy.
    Undo(seduce, {traitor, dead, m_own[1]});
    EXPECT_TRUE(traitor->m_enemy);
    EXPECT_FALSE(m_own[1]->m_enemy);
    EXPECT_EQ(m_battle->m_ownUnitCount, ours);
    Use(Make("SwitchOwnTeam", "", traitor));
    EXPECT_FALSE(traitor->m_enemy);
    // The amount is applied once per target, to the side that target is on now. The traitor counts
    // as ours again, so our side loses 2 * 3 = 6 and the enemy 3.
    Use(Make("ChangeUnitCountOnOwnSide", R"("amount": "-3")", m_own[0]), {m_own[0], traitor, m_enemies[2]});
    EXPECT_EQ(m_battle->m_ownUnitCount, ours + 1 - 6);
    EXPECT_EQ(m_battle->m_enemyUnitCount, theirs - 1 - 3);
}

TEST_F(SpawnEffectsTest, MindControlEnds) {
    Unit* const unit = m_enemies[0];
    // Lasts 0.1, which the 12 ticks below outlast, so the side is given back by the buff running
    // out and not by an explicit undo.
    unit->AddBuff("MindControlled", m_own[0], 0.1f, true);
    EXPECT_FALSE(unit->m_enemy);
    Tick(12);  // before those around it have killed the traitor
    EXPECT_TRUE(unit->m_enemy);
    EXPECT_FALSE(unit->m_teamSwitched);
}

TEST_F(SpawnEffectsTest, NecromancersRaiseTheFallen) {
    NewBattle();
    AddGroup("NecromancerGroup", 5, {-9, 0}, Side::Left);
    // The spearmen of both sides are collected, since the fallen of either may be raised; their
    // deaths set the upper bound for skeleton groups.
    std::vector<Unit*> fighters = UnitsOf(AddGroup("SpearmanGroup", 1, {-3, 0}, Side::Left));
    std::ranges::copy(UnitsOf(AddGroup("SpearmanGroup", 5, {-3, 0}, Side::Right)),
                      std::back_inserter(fighters));
    AddGroup("GiantGroup", 5, {-12, 0}, Side::Right);
    Start();
    int64_t risen = 0;
    // The bound of 1800 ticks keeps a battle that never ends from hanging the test.
    for (int tick = 0; tick < 30 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        const int64_t fallen = std::ranges::count_if(fighters, [](const Unit* unit) { return unit->m_dead; });
        // Counted anew each tick from the groups in the list, so after the loop it holds the
        // number at the last tick. The limit is checked every tick, because a body raised twice
        // might show only for a while.
        risen = 0;
        for (const UnitGroup* group : GroupsOnTheField()) {
            if (group->m_data->name != "SkeletonGroup") continue;
            EXPECT_FALSE(group->m_enemy);
            ++risen;
        }
        ASSERT_LE(risen, fallen);
    }
    EXPECT_GE(risen, 3);
}

}  // namespace
}  // namespace Brindlemark
