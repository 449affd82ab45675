#include "data/Commanders.h"

#include "Battlefield.h"
#include "battle/abilities/Effect.h"
#include "battle/artifacts/ArmyEffects.h"
#include "common/BmState.h"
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
        BmState::s_armySlotsType = +[](const Ref<PlayerInventoryData>&) { return GameMode::PVP; };
        Corbeline::Settings::isChinaUI = true;
    }
    void TearDown() override {
        BmState::s_armySlotsType = nullptr;
        Battlefield::TearDown();
    }

    struct Values {
        float health, strikes, runs, resistsFrost, resistsFire, conditionsLast;
        bool operator==(const Values&) const = default;
    };
    using Army = std::map<std::string, Values>;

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

    /// A unit of each group, and one that comes later. Without a commander it fights alone.
    Army Fight(CommanderSlotConfig* commander) {
        NewBattle();
        m_battle->m_playerData = New<Data::PlayerData>();
        m_battle->m_playerData->resources = New<Data::PlayerResources>();
        m_battle->m_currentLevelData = New<Data::LevelData>();
        m_battle->m_opponentLevelData = New<Data::LevelData>();
        if (commander) m_battle->m_playerData->resources->commanders = {commander};
        std::set<std::string> unitNames;
        Artifacts::ArmyEffects(*m_battle, false, unitNames).ProcessArmy();
        std::map<std::string, const UnitGroup*> groups;
        float y = -3;
        for (const char* name : {"SpearmanGroup", "ArcherGroup", "ShieldbearerGroup", "PriestGroup"})
            groups[name] = AddGroup(name, 1, {-6, y += 1.5f}, Side::Left);
        AddGroup("SpearmanGroup", 1, {-12, 0}, Side::Right);
        Start();
        Tick();
        groups["SpearmanGroup, called"] = CallSpearmen(UnitsOf(groups["PriestGroup"]).front());
        Army army;
        for (const auto& [name, group] : groups) {
            const Unit& unit = *UnitsOf(group).front();
            army[name] = {unit.m_uli.maxHealth,
                          unit.m_abilitySpeedMultipliers.m_expo,
                          unit.m_movementSpeedModifiers.m_expo,
                          unit.m_immunities.m_freezeImmunityRate + 1,
                          unit.m_immunities.m_burnImmunityRate + 1,
                          unit.m_outgoingBuffDurationMultiplier + 1};
        }
        return army;
    }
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
        float Values::* value;
        bool isForAll = false;
    } cases[] = {
        {"emberRune1", "SpearmanGroup", &Values::strikes},
        {"emberRune3", "SpearmanGroup", &Values::strikes},
        {"stoneRune2", "PriestGroup", &Values::health, true},
        {"windRune1", "SpearmanGroup", &Values::runs},
        {"battleCry", "SpearmanGroup", &Values::strikes},
        {"shieldOath", "ArcherGroup", &Values::health, true},
        {"eagleCall", "ArcherGroup", &Values::strikes},
        {"wildHunt", "SpearmanGroup", &Values::runs},
        {"strongBodies", "PriestGroup", &Values::health, true},
        {"quickFeet", "SpearmanGroup", &Values::runs},
        {"steadyHearts", "ShieldbearerGroup", &Values::resistsFire},
        {"coldBlood", "ShieldbearerGroup", &Values::resistsFrost},
        {"longArms", "ArcherGroup", &Values::conditionsLast},
        {"ironGrip", "ShieldbearerGroup", &Values::strikes},
    };
    const Army alone = Fight(nullptr);
    for (const auto& [id, group, value, isForAll] : cases) {
        SCOPED_TRACE(id);
        const Ref<CommanderSlotConfig> commander = Commander();
        float promised = 0;
        if (const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(id)) {
            auto* worn = New<AttachedRuneConfig>();
            worn->runeId = id;
            worn->runeExpirationTime = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(60);
            commander->attachedRunes.Set(0, worn);
            promised = rune->runeEffects.front()->ValueAt(rune->rank);
        } else {
            auto* upgraded = New<UpgradedTalentsConfig>();
            upgraded->talentId = id;
            upgraded->currentLevel = 3;
            commander->attachedTalents = {id};
            commander->upgradedTalents = {upgraded};
            promised = Definitions::GetTalentMetaData(id)->talentEffects.front()->ValueAt(3);
        }
        EXPECT_GT(promised, 0);
        const Army led = Fight(commander);
        for (const auto& [name, before] : alone) {
            const bool isMeant = isForAll || name.starts_with(group);
            EXPECT_NEAR(led.at(name).*value / (before.*value), isMeant ? 1 + promised : 1, 0.02f) << name;
        }
    }
    // In the other lobby nobody could see why.
    Corbeline::Settings::isChinaUI = false;
    const Ref<CommanderSlotConfig> unseen = Commander();
    for (const auto& test : cases)
        if (Definitions::GetTalentMetaData(test.id)) unseen->attachedTalents.emplace_back(test.id);
    EXPECT_TRUE(Fight(unseen) == alone);
}

}  // namespace
}  // namespace Brindlemark
