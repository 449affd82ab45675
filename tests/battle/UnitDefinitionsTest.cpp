#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/UnitAssets.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "support/GameRules.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

class UnitDefinitionsTest : public testing::Test {
  protected:
    UnitDefinitionsTest() { UnitDatabase::Initialize(); }
    ~UnitDefinitionsTest() override { UnitDatabase::Shutdown(); }

    static const UnitData* Unit(const std::string& members) {
        GameRules::Set(R"({"units": [{"name": "U", "colliderShape": "circle", )" + members + "}]}");
        return UnitDatabase::GetUnit("U");
    }
    static const UnitGroupData* Group(const std::string& members) {
        GameRules::Set(R"({"units": [{"name": "U", "colliderShape": "circle"}],
                           "groups": [{"name": "G", "unitName": "U", "formation": "line", )" +
                       members + "}]}");
        return UnitDatabase::GetUnitGroup("G");
    }

    GameRules m_rules;
    LogReader m_log;
};

using Names = std::vector<std::string>;

template <class T>
Names NamesOf(const std::vector<const T*>& definitions) {
    Names names;
    for (const T* definition : definitions)
        names.push_back(definition->name);
    return names;
}

// --- Units

TEST_F(UnitDefinitionsTest, GrowWithTheirLevel) {
    const struct {
        int health;
        const char* gain;
        int level;
        float expected;
    } cases[] = {{100, "0.1", 0, 100},   {100, "0.1", 5, 150},  {100, "0.025", 1, 102},
                 {100, "0.035", 1, 104}, {100, "-0.5", 3, -50}, {0, "0.1", 5, 0}};
    for (const auto& [health, gain, level, expected] : cases) {
        const UnitData* unit =
            Unit("\"baseHealth\": " + std::to_string(health) + ", \"healthGainPerLevel\": " + gain +
                 ", \"baseAttackPower\": 11, \"attackPowerGainPerLevel\": 0.5");
        EXPECT_EQ(unit->GetMaxHealthForLevel(level), expected) << gain << " " << level;
        const UnitLevelInfo info = unit->GetLevelInfo(level);
        EXPECT_EQ(info.health, expected);
        EXPECT_EQ(info.maxSanity, expected);
        EXPECT_EQ(info.attackPower, static_cast<int>(unit->GetAttackPowerForLevel(level)));
    }
}

TEST_F(UnitDefinitionsTest, HaveTheFlagsOfTheirTags) {
    const UnitData* tower = Unit(R"("unitTags": ["structure", "grb", "stone"])");
    EXPECT_TRUE(tower->structure && tower->doNotCountTowardsWinCondition && tower->grb_boss);
    EXPECT_FALSE(tower->boss || tower->dividePercentageDamageByTen || tower->trap);
    EXPECT_TRUE(tower->unitTags.contains("stone"));
    const UnitData* boss = Unit(R"("unitTags": ["boss", "immuneToPreventAbilities", "Immortal"])");
    EXPECT_TRUE(boss->boss && boss->dividePercentageDamageByTen && boss->immuneToPreventAbilitiesFlag);
    EXPECT_FALSE(boss->grb_boss || boss->immortal || boss->doNotCountTowardsWinCondition);
}

TEST_F(UnitDefinitionsTest, ReadTheirFreeValues) {
    const UnitData* unit = Unit(R"("values": {"graphicalScale": "1.5", "ignoreUnitTags": "a,, b",
        "friendlyFactionTargetingFilter": "1,x,2", "abilityPowerUIMultiplier": "0,5"})");
    EXPECT_EQ(unit->graphicalScale, 1.5f);
    EXPECT_EQ(unit->ignoreUnitTags, (Names{"a", "", " b"}));
    EXPECT_EQ(unit->friendlyFactionTargetingFilter, 2);
    EXPECT_EQ(unit->abilityPowerUIMultiplier, 1) << "0,5 is no number";
    EXPECT_NE(m_log.Text().find("Unit U: value \"abilityPowerUIMultiplier\""), std::string::npos)
        << m_log.Text();
    EXPECT_EQ(Unit(R"("values": {"friendlyFactionTargetingFilter": "0,3"})")->friendlyFactionTargetingFilter,
              9);
}

TEST_F(UnitDefinitionsTest, ListTheStatsOfUpgradeScreens) {
    const auto stats = [](const UnitData* unit) {
        Names names;
        for (const auto& stat : unit->iconStatPairs)
            names.push_back(stat.key);
        return names;
    };
    EXPECT_EQ(stats(Unit(R"("category": "")")), (Names{"attack", "swingTime", "health", "unitCount"}));
    const UnitData* unit = Unit(R"("upgradeIconTags": ["dps", "luck", "health", "dps"])");
    EXPECT_EQ(stats(unit), (Names{"dps", "health"}));
    EXPECT_EQ(*unit->iconStatPairs.Find("dps"), "upgrade_stat_damage");
}

class Aim final : public TargetEffect {
  public:
    EFFECT(Aim)
    float GetRangeByAttackPower(int attackPower) const override {
        return static_cast<float>(attackPower) / 2;
    }
};

TEST_F(UnitDefinitionsTest, TellWhatTheirAbilitiesDo) {
    GameRules::Set(R"({
        "effects": [{"effectID": "aim", "effectType": "TargetCircleEffect"},
                    {"effectID": "hit", "effectType": "CauseDamage"}, {"effectID": "heal", "effectType": "Heal"}],
        "abilities": [{"name": "Heal", "cooldown": 7, "abilitySpeed": 1, "abilityRange": 9, "effectIds": ["heal"]},
                      {"name": "Burn", "abilityRange": 2, "effectIds": ["aim", "hit"]},
                      {"name": "Cut", "cooldown": 2, "abilitySpeed": 1, "abilityRange": 3, "animationName": "Attack",
                       "effectIds": ["unknown", "hit"]},
                      {"name": "Load", "abilityRange": 5, "effectIds": ["heal"]},
                      {"name": "Shot", "triggers": "noTrigger", "abilityRange": 6, "effectIds": ["hit"]}],
        "units": [{"name": "All", "abilityIds": ["Nothing", "Heal", "Burn", "Cut"], "baseAttackPower": 100,
                   "attackPowerGainPerLevel": 0.1},
                  {"name": "Healer", "abilityIds": ["Heal"], "baseAttackPower": 2,
                   "values": {"abilityPowerUIMultiplier": "3"}},
                  {"name": "Burner", "abilityIds": ["Burn"], "baseAttackPower": 2},
                  {"name": "Engine", "abilityIds": ["Load", "Shot"], "baseAttackPower": 2,
                   "values": {"abilityPowerUIMultiplier": "0.5"}}]})");
    Aim* aim = New<Aim>();
    aim->m_name = "aim";
    aim->m_range = 4;
    UnitDatabase::AddEffectClass(aim);

    UnitGroupData group;
    const struct {
        const char *unit, *stat;
        float amount;
    } cases[] = {
        {"All", "attack", 110},     {"All", "dps", 40},         {"All", "abilityRange", 2},
        {"All", "swingTime", 3},    {"All", "effectRange", 4},  {"All", "unitCount", 1},
        {"All", "luck", 0},         {"Healer", "dps", 120},     {"Healer", "abilityRange", 9},
        {"Healer", "swingTime", 8}, {"Healer", "buff", 6},      {"Healer", "effectRange", 0},
        {"Burner", "dps", 120},     {"Burner", "swingTime", 0}, {"Engine", "abilityRange", 5},
        {"Engine", "attack", 1},
    };
    for (const auto& [unit, stat, amount] : cases)
        EXPECT_EQ(UnitDatabase::GetUnit(unit)->GetStatAmount(stat, group, 1).amount, amount)
            << unit << " " << stat;
    EXPECT_TRUE(UnitDatabase::GetUnit("All")->GetStatAmount("swingTime", group, 1).isSeconds);
    EXPECT_TRUE(UnitDatabase::GetUnit("All")->GetStatAmount("buff", group, 1).isPercentage);
    for (const char* name : {"ShieldmageGroup", "PriestGroup", "DruidGroup"}) {
        group.name = name;
        EXPECT_FALSE(UnitDatabase::GetUnit("All")->GetStatAmount("buff", group, 1).isPercentage) << name;
    }

    aim->m_useAttackPower = true;
    EXPECT_EQ(UnitDatabase::GetUnit("All")->CalculateEffectRange(2), 60);
}

TEST_F(UnitDefinitionsTest, TellWhichGroupsTheirAbilitiesRaise) {
    GameRules::Set(R"({"effects": [{"effectID": "raise", "effectType": "ChangeUnitToSkeleton"}],
                       "abilities": [{"name": "Raise", "effectIds": ["raise"]}],
                       "units": [{"name": "Necromancer", "abilityIds": ["Raise"]}, {"name": "Peasant"}]})");
    auto* raise = New<ChangeUnitToSkeleton>();
    raise->m_name = "raise";
    UnitDatabase::AddEffectClass(raise);
    const Names groups = UnitDatabase::GetUnit("Necromancer")->GetSpawnableUnitGroups(1, 1).groups;
    EXPECT_EQ(std::ranges::count(groups, "SkeletonGroupWithCorpse"), 1);
    EXPECT_TRUE(UnitDatabase::GetUnit("Peasant")->GetSpawnableUnitGroups(1, 1).groups.empty());
}

// --- Unit groups

TEST_F(UnitDefinitionsTest, GroupsHaveTheirCostFactionsAndRoles) {
    const struct {
        const char* members;
        int cost, factions;
        std::vector<UnitRoles> roles;
    } cases[] = {
        {R"("rarity": "silver", "unitMultiFactions": ["order", "chaos", "elves"], "roles": ["tank", "support"])",
         2,
         9,
         {UnitRoles::SUPPORT, UnitRoles::TANK}},
        {R"("rarity": "silver", "tags": ["ignoreLevelSaving"], "unitMultiFactions": [], "unitFaction": 2)",
         0,
         0,
         {}},
        {R"("rarity": "wooden", "unitFaction": 2, "roles": ["cook", "damageRanged"])",
         1,
         4,
         {UnitRoles::DAMAGE_RANGED}},
    };
    for (const auto& [members, cost, factions, roles] : cases) {
        const UnitGroupData* group = Group(members);
        EXPECT_EQ(group->cost, cost) << members;
        EXPECT_EQ(group->unitFactionBitmap, factions) << members;
        EXPECT_EQ(group->unitRoles, roles) << members;
    }
}

TEST_F(UnitDefinitionsTest, GroupsGetMoreUnitsWithTheirLevel) {
    const UnitGroupData* group = Group(R"("parameters": [{"level": 2, "parameters": {"unitCount": "12"}},
                                                         {"level": 1, "parameters": {"unitCount": "8"}}])");
    EXPECT_EQ(group->GetLevelInfo(7).unitCount, 8) << "without rules, the lowest level counts";
    GameRules::Set(R"({"unitUpgradeCostConfig": {"unitGroupSizeScalingLevels": [1, 5, 10]}})");
    const std::pair<int, int> cases[] = {{0, 8}, {4, 8}, {5, 12}, {9, 12}, {12, 12}};
    for (const auto& [level, count] : cases)
        EXPECT_EQ(group->GetLevelInfo(level).unitCount, count) << level;
    EXPECT_EQ(Group(R"("parameters": [{"level": 1}])")->GetLevelInfo(1).unitCount, 1);
}

TEST_F(UnitDefinitionsTest, GroupsTakeTomesInTheirSlots) {
    using enum UnitGroupData::TOME_TYPE;
    using Types = std::vector<UnitGroupData::TOME_TYPE>;
    const UnitGroupData* group = Group(R"("slot1Tomes": ["ability", "offensive"],
                                          "slot2Tomes": ["movement", "offensive", "movement"],
                                          "slot3Tomes": ["cooking"])");
    EXPECT_EQ(group->GetSlotTypesForIndex(0), (Types{OFFENSIVE, ABILITIES}));
    EXPECT_EQ(group->GetSlotTypesForIndex(2), Types{});
    EXPECT_EQ(group->NumberOfValidSkillSlots(), 2);
    EXPECT_EQ(group->GetSlotTypesForAllSlots(), (Types{OFFENSIVE, ABILITIES, MOVEMENT}));
    EXPECT_FALSE(Group(R"("slot1Tomes": [])")->HasSlots());
}

TEST_F(UnitDefinitionsTest, GroupsAreSortedAndSplitForTheScreens) {
    GameRules::Set(R"({"units": [{"name": "U"}], "groups": [
        {"name": "a", "unitName": "U", "isLive": true, "rarity": "gold", "unitMultiFactions": ["order", "chaos"]},
        {"name": "b", "unitName": "U", "isLive": true, "rarity": "bronze", "displayOrder": 2, "roles": ["tank"]},
        {"name": "c", "unitName": "U", "isLive": true, "rarity": "bronze", "displayOrder": 1,
         "roles": ["tank", "support"], "unitFaction": 3},
        {"name": "hidden", "unitName": "U", "rarity": "bronze"}]})");
    UnitGroupSorting::Groups groups = UnitDatabase::GetUnitGroups();
    UnitGroupSorting::SortUnitList(groups);
    EXPECT_EQ(NamesOf(groups), (Names{"c", "b", "a"}));

    UnitGroupSorting::Inventory inventory;
    for (const char* name : {"a", "b", "c"})
        inventory.push_back({UnitDatabase::GetUnitGroup(name)});
    const auto text = [](const UnitGroupSorting::Categories& categories) {
        std::string all;
        for (const UnitInventoryCategory& category : categories) {
            all += category.categoryNameTranslationKey + ":";
            for (const UnitGroupWithAvailability& entry : category.categoryContent)
                all += entry.group->name;
            all += " ";
        }
        return all;
    };
    EXPECT_EQ(text(UnitGroupSorting::SplitInventoryIntoOneMasterList(inventory)),
              "all_units_category_header:cba ");
    EXPECT_EQ(text(UnitGroupSorting::SplitUnitInventoryAccordingToRarity(inventory)),
              "Common:cb Rare: Mythic:a ");
    EXPECT_EQ(text(UnitGroupSorting::SplitUnitInventoryAccordingToUnitRoles(inventory)),
              "inventory_header_melee_damage: inventory_header_ranged_damage: inventory_header_tank:cb "
              "inventory_header_support:c ");
    EXPECT_EQ(text(UnitGroupSorting::SplitUnitInventoryAccordingToFaction(inventory)),
              "faction_human:ba faction_undead:ca faction_beast: faction_construct: ");
}

TEST_F(UnitDefinitionsTest, GroupsComeInTheOrderInWhichTheSagaGivesThem) {
    GameRules::Set(R"({"sagaEncounters": [
        {"region": 2, "chapter": 0, "index": 1, "number": 31, "rewards": {"unitUnlocks": ["late"]}},
        {"region": 1, "chapter": 2, "index": 3, "number": 23, "rewards": {"unitUnlocks": ["early"]}}]})");
    UnitGroupData late, early, never;
    late.name = "late";
    early.name = "early";
    EXPECT_EQ(UnitGroupSorting::SortGroupsBasedUnlockLevel(&early, &late), ComparisonResult::LESS);
    EXPECT_EQ(UnitGroupSorting::SortGroupsBasedUnlockLevel(&never, &late), ComparisonResult::MORE);
    EXPECT_EQ(UnitGroupSorting::SortGroupsBasedUnlockLevel(&never, &never), ComparisonResult::EQUAL);
}

// --- The database

TEST_F(UnitDefinitionsTest, StayUntilANewerOneComes) {
    const Ref<const UnitGroupData> old = Group(R"("unlockRank": 1, "customPool": ["default_pool"])");
    GameRules::Set(
        R"({"units": [{"name": "U", "unitMass": 1}, {"name": "V"}, {"name": "U", "unitMass": 2}]})");
    EXPECT_EQ(UnitDatabase::GetUnitGroup("G"), old.Get());
    EXPECT_EQ(UnitDatabase::GetUnit("U")->unitMass, 2);
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnits()), (Names{"U", "V"}));
    EXPECT_NE(Group(R"("unlockRank": 2)"), old.Get());
    EXPECT_EQ(old->unlockRank, 1);
}

TEST_F(UnitDefinitionsTest, ThatAreDamagedAreMendedOrLeftOut) {
    GameRules::Set(R"({
        "units": [null, {"name": "U", "colliderShape": "blob"}, {"name": ""}], "buffs": [null], "effects": [null],
        "groups": [null, {"name": "Circle", "unitName": "U", "formation": "spiral"},
                   {"name": "Crowd", "unitName": "U", "formation": "looseCircle",
                    "parameters": [null, {"level": 1, "parameters": {"unitCount": "many"}}]},
                   {"name": "Ghosts", "unitName": "Ghost", "formation": "line"}]})");
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnits()), Names{"U"});
    EXPECT_EQ(UnitDatabase::GetUnit("U")->colliderShape, "circle");
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnitGroups()), (Names{"Circle", "Crowd"}));
    EXPECT_EQ(UnitDatabase::GetUnitGroup("Circle")->formation, "line");
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups())
        EXPECT_EQ(group->GetLevelInfo(3).unitCount, 1) << group->name;
    for (const char* fault : {"blob", "spiral", "many", "Circle has one unit", "Ghost"})
        EXPECT_NE(m_log.Text().find(fault), std::string::npos) << fault << " is not in\n" << m_log.Text();
}

TEST_F(UnitDefinitionsTest, GiveEachUserAnEffectAndProjectileOfItsOwn) {
    Aim* aim = New<Aim>();
    aim->m_name = "aim";
    UnitDatabase::AddEffectClass(aim);
    auto* changed = dynamic_cast<Aim*>(UnitDatabase::GetEffectClass("aim"));
    ASSERT_TRUE(changed);
    changed->m_range = 7;
    EXPECT_EQ(dynamic_cast<Aim*>(UnitDatabase::GetEffectClass("aim"))->m_range, 0);
    EXPECT_FALSE(UnitDatabase::GetEffectClass("hit"));

    auto* arrow = New<Projectile>();
    arrow->m_name = "arrow";
    UnitDatabase::AddProjectileClass(arrow);
    EXPECT_NE(UnitDatabase::GetProjectileClass("arrow"), arrow);
    EXPECT_FALSE(UnitDatabase::GetProjectileClass("bolt"));
}

TEST_F(UnitDefinitionsTest, FindTheTomesOfSkillSlots) {
    GameRules::Set(R"({"tomes": [{"tomeId": "slash", "isLive": true}, {"tomeId": "gone"}]})");
    const auto skill = [](const char* tomeId) {
        auto* learned = New<Data::InventorySkill>();
        learned->tomeId = tomeId;
        return learned;
    };
    std::map<int, Ref<Data::InventorySkill>> skills{
        {0, skill("gone")}, {1, nullptr}, {2, skill("slash")}, {4, skill("slash")}};
    const auto tomes = UnitDatabase::GetTomeDataObjectsFromTomeIdentifiers(skills);
    EXPECT_FALSE(tomes[0] || tomes[1] || tomes[3]);
    ASSERT_TRUE(tomes[2]);
    EXPECT_EQ(tomes[2]->tomeId, "slash");
    EXPECT_EQ(skills.size(), 3u);
}

TEST_F(UnitDefinitionsTest, AreChosenByRankPoolAndSkin) {
    GameRules::Set(
        R"({"units": [{"name": "U", "defaultSkin": "plain", "skins": ["red"]}, {"name": "V"}], "groups": [
        {"name": "a", "unitName": "V", "unlockRank": 0, "isLive": true, "customPool": ["other", "default_pool"]},
        {"name": "b", "unitName": "U", "unlockRank": 2, "isLive": true, "tags": ["elite"]},
        {"name": "c", "unitName": "U", "unlockRank": 1, "customPool": ["other"]},
        {"name": "d", "unitName": "U", "unlockRank": 2, "isLive": true}]})");
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnitGroupsInRank(2)), (Names{"b", "d"}));
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnitGroupsInRank(2, "elite")), Names{"d"});
    EXPECT_EQ(NamesOf(UnitDatabase::GetUnitGroupsUnlockedUntilRank(2)), (Names{"b", "d", "c", "a"}));
    EXPECT_TRUE(UnitDatabase::GetUnitGroupsUnlockedUntilRank(-1).empty());
    EXPECT_EQ(NamesOf(UnitDatabase::GetAllUnitGroupMetaDatas()), (Names{"a", "b", "c", "d"}));
    EXPECT_EQ(NamesOf(UnitDatabase::GetAllUnitGroupMetaDatas("elite")), (Names{"a", "d"}));
    std::vector<const UnitGroupData*> groups = UnitDatabase::GetUnitGroups();
    UnitDatabase::RemoveAllExceptDefaultPoolUnitsFromList(groups);
    EXPECT_EQ(NamesOf(groups), Names{"a"});
    EXPECT_EQ(UnitDatabase::GetSkinOwnerGroup("red")->name, "b");
    EXPECT_EQ(UnitDatabase::GetSkinOwnerGroup("plain")->name, "b");
    EXPECT_FALSE(UnitDatabase::GetSkinOwnerGroup("blue"));
}

TEST_F(UnitDefinitionsTest, ForgetTheAtlasesOfPackedSkins) {
    UnitAssets::s_containsBundle = +[](std::string_view bundle) { return bundle == "wolf-grey"; };
    for (const char* asset : {"bear", "bear-red", "wolf", "wolf-grey"}) {
        UnitDatabase::AddRuntimeRigAtlasData(asset, "text");
        UnitDatabase::AddAnimationData(asset, {});
    }
    UnitDatabase::RemoveRigAtlasDatas({"bear-red", "wolf-grey"});
    UnitAssets::s_containsBundle = {};
    const std::pair<const char*, bool> cases[] = {
        {"bear", false}, {"bear-red", true}, {"wolf", true}, {"wolf-grey", false}};
    for (const auto& [asset, isKept] : cases) {
        EXPECT_EQ(UnitDatabase::GetRuntimeRigAtlasData(asset) != nullptr, isKept) << asset;
        EXPECT_EQ(UnitDatabase::GetAnimations(asset) != nullptr, isKept) << asset;
    }
}

// --- Modifiers

TEST(StatModifiers, CombineWhatEachIdHasApplied) {
    FloatArrayWithIDs modifiers(3);
    EXPECT_EQ(modifiers.m_expo * modifiers.m_rexpo + modifiers.m_linear, 1);
    EXPECT_TRUE(modifiers.AddOrReplace(0.25f, 7));
    EXPECT_FALSE(modifiers.AddOrReplace(0.5f, 7));
    EXPECT_EQ(modifiers.Count(), 1);
    EXPECT_TRUE(modifiers.AddOrReplace(1.5f, 8));
    EXPECT_EQ(modifiers.m_expo, 3.75f);
    EXPECT_EQ(modifiers.m_rexpo, 0) << "nothing comes through, rather than less than nothing";
    EXPECT_EQ(modifiers.m_linear, 2);
    modifiers.RemoveIfExists(9);
    modifiers.RemoveIfExists(8);
    EXPECT_EQ(modifiers.m_expo, 1.5f);
    EXPECT_EQ(modifiers.m_rexpo, 0.5f);
}

TEST(StatModifiers, LoseOneMemberAtATime) {
    FloatArrayWithIDs modifiers(1);
    for (int key = 1; key <= 3; ++key)
        modifiers.AddItem(static_cast<float>(key), key);
    modifiers.RemoveIfExists(1);
    EXPECT_EQ(modifiers.KeyAt(0), 3);
    EXPECT_EQ(modifiers.KeyAt(1), 2);
    modifiers.AddItem(8, 3);
    modifiers.RemoveIfExists(3);
    EXPECT_EQ(modifiers.m_linear, 5) << "the later one goes";
}

TEST(StatModifiers, OfSpeedHaveAFloor) {
    KeyedFloatArrayWithMinMemberValue speed(3);
    speed.AddItem(-1.5f, 1);
    EXPECT_EQ(speed.m_expo, 0);
    EXPECT_EQ(speed.m_rexpo, 2.5f);
    speed.AddOrReplace(-0.5f, 1);
    speed.AddItem(0.25f, 2);
    EXPECT_EQ(speed.m_expo, 0.625f);
    speed.SetFloor(0);
    EXPECT_EQ(speed.m_expo, 1.25f);
}

TEST(SideValues, ShareTheHealthOfTheEndlessMarch) {
    SideDependantUnitValues& side = *New<SideDependantUnitValues>();
    side.m_endlessMarchUnitHPTotalMaxHPAtStart = side.m_endlessMarchUnitHPTotalAmount = 100;
    side.EndlessMarchUnitDamaged(30, DamageType::Melee);
    side.EndlessMarchUnitHealed(10);
    EXPECT_EQ(side.m_endlessMarchUnitHPTotalAmount, 80);
    side.EndlessMarchUnitHealed(50);
    EXPECT_EQ(side.m_endlessMarchUnitHPTotalAmount, 100);
    side.EndlessMarchUnitDamaged(500, DamageType::Melee);
    EXPECT_EQ(side.m_endlessMarchUnitHPTotalAmount, 0);
}

// --- Factions and roles

TEST(Factions, AreListedByNumberOrAsOnTheScreens) {
    using enum UnitTypes;
    using Helpers = UnitFactionHelpers;
    using Factions = std::vector<UnitTypes>;
    EXPECT_EQ(Helpers::UnrollFactionBitmapIntoIndividualFactions(31),
              (Factions{ORDER, CHAOS, NATURE, CONSTRUCT}));
    Factions factions{ETHEREAL};
    Helpers::UnrollFactionBitmapIntoIndividualFactions(31, factions);
    EXPECT_EQ(factions, (Factions{ORDER, NATURE, CONSTRUCT, CHAOS}));
    EXPECT_EQ(Helpers::FormatBitMapFromUnitTypeInts({0, 3, 35}), 9);
    EXPECT_EQ(Helpers::UnitFactionBitmapToLocalizedString(9), "faction_human/faction_undead");
    EXPECT_EQ(Helpers::UnitFactionBitmapToLocalizedString(16), "");
    EXPECT_EQ(Helpers::UnitFactionToLocalizationString(static_cast<UnitTypes>(5)), "");
    EXPECT_EQ(Helpers::GetUnitFactionID("Ethreal"), ETHEREAL);
    EXPECT_EQ(Helpers::GetUnitFactionID("Ethereal"), ORDER);
}

TEST(Roles, AndImmunitiesHaveTheirNames) {
    using enum UnitRoles;
    std::vector<UnitRoles> roles{TANK, SUPPORT, DAMAGE_MELEE};
    EXPECT_EQ(UnitRoleHelpers::SortUnitRolesForDisplayOnUI(roles),
              (std::vector<UnitRoles>{SUPPORT, DAMAGE_MELEE, TANK}));
    EXPECT_EQ(UnitRoleHelpers::GetUISpriteFrameNameForRoleEnum(static_cast<UnitRoles>(9)),
              "unitclass_icon_tank");
    const std::pair<int, const char*> immunities[] = {
        {0, ""}, {1, "immunity_stun"}, {9, "immunity_demoralize"}, {11, "immunity_teleport"}, {12, ""}};
    for (const auto& [number, key] : immunities)
        EXPECT_EQ(UnitDebuffImmunities::GetTranslationKeyForImmunityType(static_cast<ImmunityTypes>(number)),
                  key);
}

}  // namespace
}  // namespace Brindlemark
