/*
 * Fights the same small battle with and without a commander and compares what the units are then
 * worth. A commander is put into the player's data before his army is added, the battle is
 * started, and the fields that runes and talents change are read from the units. The expected
 * amounts come from the same definitions that describe the runes and talents, so the tests check
 * that a promise is kept and not how large it is. Later tests look at talents that act during the
 * fight, and bring about the deaths, damage or buffs they need by direct calls.
 */
#include "data/Commanders.h"

#include "Battlefield.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/Effect.h"
#include "common/Settings.h"
#include "data/Abilities.h"
#include "data/Definitions.h"
#include "data/Level.h"
#include "data/Player.h"
#include "framework/ServerTime.h"

namespace Brindlemark {
namespace {

/// What the sample game's runes and talents do for the army, against what they promise.
class CommandersTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        // The setting is static and outlives a test. The first test ends with it off, so the
        // others would depend on their order if it were not set here.
        Corbeline::Settings::isChinaUI = true;
    }

    struct Values {
        // Fight fills these so that each can serve as a divisor: the rates and the duration bonus
        // get 1 added, which turns a rate of 0 into the factor 1.
        float health, strikes, resistsFrost, resistsFire, conditionsLast;
        // Compares floats exactly, which suits the one use of it: an army whose commander has no
        // effect must match the lone army to the last bit.
        bool operator==(const Values&) const = default;
    };
    using Army = std::map<std::string, Values>;

    // Brings in a group during the battle by way of a spawning effect. The new group is taken to
    // be the last one in the unit system, so it has to be fetched right after Apply, before
    // anything else adds a group.
    static UnitGroup* CallSpearmen(Unit* caller) {
        const Ref<Effect> call = Effect::GetEffect(
            Corbeline::DataObject::FromJSON<Data::EffectDataObject>(
                R"({"effectID": "call", "effectType": "SpawnUnits", "values": {"unitGroupNames": "SpearmanGroup"}})"),
            caller, nullptr, nullptr, nullptr);
        TargetList targets;
        call->Apply(Vector3(0), Vector3(0), targets);
        auto& groups = BrindlemarkUnitSystem::Get().m_unitGroups;
        return groups.At(groups.Count() - 1);
    }

    /// Without a commander the army fights alone.
    void NewBattleLedBy(CommanderSlotConfig* commander) {
        // The order matters: the commander is stored in the data of the battle that NewBattle has
        // just made, and is there before TakeUp and before the callers add any group.
        NewBattle();
        if (commander) m_battle->m_playerData->resources->commanders = {commander};
        TakeUp(Side::Left);
    }
    /// A unit of each group, and one that comes later.
    Army Fight(CommanderSlotConfig* commander) {
        NewBattleLedBy(commander);
        std::map<std::string, const UnitGroup*> groups;
        float y = -3;
        // y is raised before it is used, so the groups stand at -1.5, 0, 1.5 and 3.
        for (const char* name : {"SpearmanGroup", "ArcherGroup", "ShieldbearerGroup", "PriestGroup"})
            groups[name] = AddGroup(name, 1, {-6, y += 1.5f}, Side::Left);
        AddGroup("SpearmanGroup", 1, {-12, 0}, Side::Right);
        Start();
        Tick();
        // The key begins with the name of the ordinary spearmen, so the starts_with test in the
        // caller expects the same bonus for both. This group comes after Start, which shows
        // whether bonuses reach latecomers too.
        groups["SpearmanGroup, called"] = CallSpearmen(UnitsOf(groups["PriestGroup"]).front());
        Army army;
        for (const auto& [name, group] : groups) {
            // The first unit speaks for its whole group.
            const Unit& unit = *UnitsOf(group).front();
            army[name] = {unit.m_uli.maxHealth, unit.m_abilitySpeedMultipliers.m_expo,
                          unit.m_immunities.m_freezeImmunityRate + 1,
                          unit.m_immunities.m_burnImmunityRate + 1,
                          unit.m_outgoingBuffDurationMultiplier + 1};
        }
        return army;
    }
    // Gives a commander without runes or talents. The callers hold it in a Ref, which keeps it for
    // as many battles as they fight with it.
    static CommanderSlotConfig* Commander() {
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = "captainAda";
        commander->active = true;
        return commander;
    }
};

TEST_F(CommandersTest, DoWhatTheirRunesAndTalentsPromise) {
    const struct {
        const char *id, *group;
        // A pointer to a member lets one loop check a different field of Values for each case.
        float Values::* value;
        bool isForAll = false;
    } cases[] = {
        {"emberRune1", "SpearmanGroup", &Values::strikes},
        {"emberRune3", "SpearmanGroup", &Values::strikes},
        {"stoneRune2", "PriestGroup", &Values::health, true},
        {"windRune1", "ArcherGroup", &Values::strikes},
        {"battleCry", "SpearmanGroup", &Values::strikes},
        {"shieldOath", "ArcherGroup", &Values::health, true},
        {"eagleCall", "ArcherGroup", &Values::strikes},
        {"strongBodies", "PriestGroup", &Values::health, true},
        {"steadyHearts", "ShieldbearerGroup", &Values::resistsFire},
        {"coldBlood", "ShieldbearerGroup", &Values::resistsFrost},
        {"longArms", "ArcherGroup", &Values::conditionsLast},
        {"ironGrip", "ShieldbearerGroup", &Values::strikes},
    };
    // One battle without a commander is the measure for all the cases.
    const Army alone = Fight(nullptr);
    for (const auto& [id, group, value, isForAll] : cases) {
        SCOPED_TRACE(id);
        const Ref<CommanderSlotConfig> commander = Commander();
        float promised = 0;
        // The table does not say which ids are runes: an id without rune data is taken for a
        // talent.
        if (const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(id)) {
            auto* worn = New<AttachedRuneConfig>();
            worn->runeId = id;
            // The rune runs out a minute from now, so it is still in force while the battle below
            // is set up and read.
            worn->runeExpirationTime = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(60);
            commander->attachedRunes.Set(0, worn);
            // A rune is worth what its effect gives at its own rank, while a talent is measured at
            // the level set below.
            promised = rune->runeEffects.front()->ValueAt(rune->rank);
        } else {
            // A talent takes two entries, its id among the attached ones and its level among the
            // upgraded ones. The tests below leave out the second and expect the value of level 1.
            auto* upgraded = New<UpgradedTalentsConfig>();
            upgraded->talentId = id;
            upgraded->currentLevel = 3;
            commander->attachedTalents = {id};
            commander->upgradedTalents = {upgraded};
            promised = Definitions::GetTalentMetaData(id)->talentEffects.front()->ValueAt(3);
        }
        // With a promise of 0 the expected ratio would be 1 everywhere, and the case would pass
        // though nothing happened.
        EXPECT_GT(promised, 0);
        const Army led = Fight(commander);
        for (const auto& [name, before] : alone) {
            const bool isMeant = isForAll || name.starts_with(group);
            // A promise of 0.1 asks for a ratio of 1.1 in the groups that are meant and of 1 in
            // the others, so a bonus that spills over to the wrong group fails as well.
            EXPECT_NEAR(led.at(name).*value / (before.*value), isMeant ? 1 + promised : 1, 0.02f) << name;
        }
    }
    // In the other lobby nobody could see why.
    Corbeline::Settings::isChinaUI = false;
    // This commander has all the talents of the table at once. The runes are passed over, since no
    // talent data is found for their ids.
    const Ref<CommanderSlotConfig> unseen = Commander();
    for (const auto& test : cases)
        if (Definitions::GetTalentMetaData(test.id)) unseen->attachedTalents.emplace_back(test.id);
    EXPECT_TRUE(Fight(unseen) == alone);
}

TEST_F(CommandersTest, WildHuntsHurryWhoeverKills) {
    const Ref<CommanderSlotConfig> commander = Commander();
    commander->attachedTalents = {"wildHunt"};
    NewBattleLedBy(commander);
    const std::vector<Unit*> own = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left));
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-20, 0}, Side::Right));
    Start();
    Tick();
    // The kill is dealt by hand and names its killer, so the test need not wait for the fight to
    // bring one about.
    foes[0]->Die(own[0], DamageType::Melee, false, false, false);
    const float promised = 1 + Definitions::GetTalentMetaData("wildHunt")->talentEffects.front()->ValueAt(1);
    // The first round looks right after the kill and expects the bonus. Then 365 ticks pass, and
    // the second round expects plain speed again. The comrade who killed nobody stays at 1 in
    // both.
    for (const float expected : {promised, 1.0f}) {
        EXPECT_NEAR(own[0]->m_movementSpeedModifiers.m_expo, expected, 0.001f);
        EXPECT_NEAR(own[0]->m_abilitySpeedMultipliers.m_expo, expected, 0.001f);
        EXPECT_EQ(own[1]->m_movementSpeedModifiers.m_expo, 1);
        Tick(6 * 60 + 5);
    }
}

TEST_F(CommandersTest, QuickFeetSaveMeleeFightersWhileTheyRun) {
    const Ref<CommanderSlotConfig> commander = Commander();
    commander->attachedTalents = {"quickFeet"};
    NewBattleLedBy(commander);
    Unit* const fighter = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left)).front();
    Unit* const archer = UnitsOf(AddGroup("ArcherGroup", 1, {-14, 3}, Side::Left)).front();
    Unit* const foe = UnitsOf(AddGroup("SpearmanGroup", 1, {-14, 0}, Side::Right)).front();
    Start();
    Tick(30);
    // Returns the share of a blow that gets through. Health is set to 10000 first, so 1000 points
    // cannot kill and earlier wounds do not count: with a promise of 0.2 the unit loses 800 and
    // the result is 0.8.
    const auto suffers = [](Unit* unit) {
        unit->m_uli.health = unit->m_uli.maxHealth = 10000;
        unit->Damage(1000, nullptr, DamageType::Ranged);
        return (10000 - unit->m_uli.health) / 1000;
    };
    const float promised = Definitions::GetTalentMetaData("quickFeet")->talentEffects.front()->ValueAt(1);
    // The archer shows that the talent leaves out ranged units, and the foe that it leaves out the
    // other side. All three must be moving, or a full loss would prove nothing about them.
    for (Unit* unit : {fighter, archer, foe}) {
        EXPECT_TRUE(unit->m_moving);
        EXPECT_NEAR(suffers(unit), unit == fighter ? 1 - promised : 1, 0.002f);
    }
    // Holding the same fighter in place takes his protection away, which ties it to the running
    // and not to the unit.
    fighter->m_preventMovement = 1;
    Tick(30);
    EXPECT_FALSE(fighter->m_moving);
    EXPECT_NEAR(suffers(fighter), 1, 0.002f);
}

TEST_F(CommandersTest, MaelstromsDrawEnemiesToTheMiddle) {
    const Ref<CommanderSlotConfig> commander = Commander();
    commander->attachedTalents = {"maelstrom"};
    /// How far enemies are from the middle at the end of it.
    const auto distance = [this](CommanderSlotConfig* leader) {
        NewBattleLedBy(leader);
        std::vector<Unit*> own, enemies;
        for (const float y : {-2.5f, 2.5f}) {
            std::ranges::copy(UnitsOf(AddGroup("SpearmanGroup", 1, {-14, y}, Side::Left)),
                              std::back_inserter(own));
            std::ranges::copy(UnitsOf(AddGroup("SpearmanGroup", 1, {-14, y}, Side::Right)),
                              std::back_inserter(enemies));
        }
        Start();
        Tick(6 * 60);
        const auto isDrawn = [](const Unit* unit) { return unit->m_buffManager->HasBuff("Drawn"); };
        EXPECT_EQ(std::ranges::count_if(own, isDrawn), 0);
        EXPECT_EQ(std::ranges::any_of(enemies, isDrawn), leader != nullptr);
        // Positions are taken after 360 ticks. The 120 ticks that follow serve only to see that
        // the buff is still there.
        float sum = 0;
        for (const Unit* unit : enemies)
            sum += std::abs(unit->m_TC->transform->Position().y);
        Tick(2 * 60);
        EXPECT_EQ(std::ranges::any_of(enemies, isDrawn), leader != nullptr) << "long enough to matter";
        return sum / static_cast<float>(enemies.size());
    };
    const float alone = distance(nullptr), led = distance(commander);
    // A margin of 0.3 keeps small differences between two battles from passing for a pull.
    EXPECT_LT(led, alone - 0.3f);
}

TEST_F(CommandersTest, FightersWithMindsOfTheirOwnTurnTheirTempters) {
    const Ref<CommanderSlotConfig> commander = Commander();
    commander->attachedTalents = {"ownMinds"};
    NewBattleLedBy(commander);
    Unit* fighter = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left)).front();
    Unit* archer = UnitsOf(AddGroup("ArcherGroup", 1, {-9, 3}, Side::Left)).front();
    const std::vector<Unit*> foes = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Right));
    Start();
    Tick();
    // The fighter dies and comes back before anyone tempts him, so his one refusal has to outlast
    // a death.
    fighter->Die(nullptr, DamageType::Undefined, false, false, false);
    Tick(60);
    fighter->Resurrect(nullptr, 1);
    fighter->AddBuff("MindControlled", foes[0]);
    EXPECT_FALSE(fighter->m_enemy) << "whether it died before or not";
    // The tempter has changed sides instead of his victim.
    EXPECT_FALSE(foes[0]->m_enemy);
    fighter->AddBuff("MindControlled", foes[1]);
    EXPECT_TRUE(fighter->m_enemy) << "only the first time";
    // The archer is tempted for the first time and still goes over, so the talent covers melee
    // fighters and not the whole army.
    archer->AddBuff("MindControlled", foes[2]);
    EXPECT_TRUE(archer->m_enemy);
}

}  // namespace
}  // namespace Brindlemark
