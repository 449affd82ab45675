/*
 * Takes the effects of particular units through their whole course, from grabs, tongues and jumps
 * to plagues and fire, and checks who was hit, where units stand and which buffs they have. SetUp
 * keeps everybody but m_unit from moving and acting, so that what happens comes from the effect
 * under test. Define brings in data for effects, buffs and abilities, Make builds an effect, and
 * Live applies it before each tick, while recorders keep the uses of the abilities that it sets
 * off.
 */
#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "framework/Main.h"

namespace Brindlemark {
namespace {

using namespace ChipmunkProWrapper;

/// One unit acts, and all others wait far away.
class SignatureEffectsTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        // One index serves both sides, so there must be at least as many enemies as own units.
        // They stand in two columns 24 apart, at y = -7, -5, -3 and so on.
        for (size_t i = 0; i < m_own.size(); ++i) {
            Put(m_own[i], {-12, 2 * static_cast<float>(i) - 7});
            Put(m_enemies[i], {12, 2 * static_cast<float>(i) - 7});
            m_own[i]->m_preventAbilities = m_own[i]->m_preventMovement = 1;
            m_enemies[i]->m_preventAbilities = m_enemies[i]->m_preventMovement = 1;
        }
        m_unit = m_own[0];
        m_foe = m_enemies[0];
        m_unit->m_preventAbilities = m_unit->m_preventMovement = 0;
        Put(m_unit, {0, 0});
    }
    /// Uses the effect in each tick.
    void Live(Effect* effect, float seconds) {
        // A part of a tick is dropped: 1.1 seconds make 66 ticks.
        for (int tick = 0; tick < static_cast<int>(seconds * 60); ++tick) {
            // A new list for each tick, so that targets don't pile up from one use to the next.
            TargetList targets;
            effect->Apply(m_unit->m_TC->transform->Position(), Vector3(0), targets);
            Tick();
        }
    }

    Unit *m_unit = nullptr, *m_foe = nullptr;
};

// --- Holding on

TEST_F(SignatureEffectsTest, GrabAndLetGo) {
    m_unit->RemoveAbility("SpearThrust");
    const Ref<Recorder> grab = AddRecorder(m_unit, "Grab"), hold = AddRecorder(m_unit, "Hold"),
                        release = AddRecorder(m_unit, "Release");
    const Ref<Effect> roots =
        Make("ApplyPersistentBuff",
             R"("targetMask": "Enemy", "maxResults": "10", "range": "4", "maxTargets": "2",
                "hitFrequency": "0.5", "queryFrequency": "0.25", "weightLimit": "50",
                "onGrabAbility": "Grab", "onTickAbility": "Hold", "onReleaseAbility": "Release")",
             m_unit);
    // Adds up targets, not uses: one use on two units counts as 2.
    const auto count = [](const Recorder* recorder) {
        size_t all = 0;
        for (const TargetList& targets : recorder->m_uses)
            all += targets.size();
        return all;
    };
    for (size_t i = 0; i < 3; ++i) {
        Put(m_enemies[i], {2, static_cast<float>(i)});
        Use(Make("ResurrectUnitOnceOnDeath", "", m_enemies[i]));
    }
    Tick();
    Live(roots, 1.1f);
    EXPECT_EQ(count(grab), 2u);
    // Two units are held, and each is hit every half second, which makes four hits in 1.1 seconds.
    // The third enemy is in range too but is not taken, because maxTargets is 2.
    EXPECT_EQ(count(hold), 4u);
    EXPECT_EQ(count(release), 0u);
    const Ref<Unit> victim = grab->m_uses[0][0].unit;
    victim->Die(nullptr, DamageType::Melee, false, false, true);
    // The effect is not applied during this second, so the release can't wait for its next use.
    Tick(60);
    EXPECT_EQ(count(release), 1u) << "also when it comes back to life";
    Live(roots, 0.5f);
    EXPECT_EQ(count(grab), 3u) << "there is room for another";
    // Whoever can't use abilities lets go of both units, which makes 1 + 2 = 3 releases. Two more
    // are grabbed afterwards and released by the death of the one who holds them, which makes 5.
    ++m_unit->m_preventAbilities;
    Live(roots, 0.1f);
    EXPECT_EQ(count(release), 3u);
    m_unit->m_preventAbilities = 0;
    Live(roots, 0.5f);
    m_unit->Die(nullptr, DamageType::Melee, false, false, true);
    EXPECT_EQ(count(release), 5u);
    roots->Destroy();
}

// --- Tongues

TEST_F(SignatureEffectsTest, TonguesPullUnitsInAndEatThem) {
    // Has to come before GetAbilityData, which looks up the ability by this name.
    Define(R"("effects": [{"effectID": "eat", "effectType": "ConsumeUnit", "values": {}}],
              "abilities": [{"name": "Eat", "triggers": "noTrigger", "cooldown": 3, "effectIds": ["eat"]}])");
    m_unit->RemoveAbility("SpearThrust");
    // A copy, so that other units with the same data keep their speed.
    auto* data = New<UnitData>(*m_unit->m_data);
    data->movementSpeed = 0;  // it only jumps
    m_unit->m_data = data;
    const Ref<Ability> reach = New<Ability>(m_unit, UnitDatabase::GetAbilityData("Eat"));
    reach->m_abilityRange = 10;
    m_unit->m_abilities.push_back(reach);
    const std::string values = R"("eatAbilityName": "Eat", "tongueImpactAbilityName": "Impact",
                                  "landingAbilityName": "Landing", "consumeDistance": "1")";
    const Ref<Recorder> impact = AddRecorder(m_unit, "Impact"), landing = AddRecorder(m_unit, "Landing");
    for (const bool isHeavy : {false, true}) {
        SCOPED_TRACE(isHeavy);
        Unit* const foe = m_enemies[isHeavy];
        Put(foe, {7, 0});
        if (isHeavy) ucpBodySetMass(foe->m_cmb->body, 200);
        m_unit->m_target = foe;
        const Ref<Effect> tongue = Make("TongueConsumeAttack", values, m_unit, m_unit, nullptr, reach);
        Live(tongue, 0.6f);
        // The recorder is shared by both rounds, hence one impact after the first and two after
        // the second.
        EXPECT_EQ(impact->m_uses.size(), isHeavy ? 2u : 1u);
        EXPECT_LT(Place(foe).x, 6.5f) << "it comes nearer";
        Live(tongue, 2.5f);
        // After 3.1 seconds in all, the light foe has been eaten, while the one with a mass of 200
        // has only been pulled.
        EXPECT_EQ(foe->m_removed, !isHeavy);
        tongue->Destroy();
    }

    Put(m_unit, {0, 0});
    m_unit->m_target = nullptr;
    const Ref<Effect> tongue = Make("TongueConsumeAttack", values, m_unit, m_unit, nullptr, reach);
    for (Unit* enemy : m_enemies)
        enemy->m_invisible = 1;
    Live(tongue, 1.9f);
    EXPECT_NEAR(Place(m_unit).x, 5, 0.5f) << "nobody is in reach: it jumps on";
    EXPECT_EQ(landing->m_uses.size(), 1u);
    tongue->Destroy();
}

// --- Jumps

TEST_F(SignatureEffectsTest, ChampionsJumpAndStrike) {
    const Ref<Recorder> landing = AddRecorder(m_unit, "Landing");
    Put(m_foe, {8, 0});
    m_unit->m_target = m_foe;
    const Ref<Effect> routine = Make("EternalChampionsAI", R"("landingAbility": "Landing")", m_unit);
    std::set<std::pair<int, int>> held;  // movement, abilities
    for (int tick = 0; tick < 120 && landing->m_uses.empty(); ++tick) {
        // A little more than a sixtieth of a second, so that Live rounds down to one tick and not
        // to none.
        Live(routine, 1.01f / 60);
        held.emplace(m_unit->m_preventMovement, m_unit->m_preventAbilities);
    }
    EXPECT_EQ(landing->m_uses.size(), 1u);
    EXPECT_LT(glm::distance(Place(m_unit), Place(m_foe)), 2);
    // These two states and no others may be seen after a tick: both held, or only the abilities.
    // So the unit never gets to use abilities of its own on the way, though it may move for a part
    // of it.
    EXPECT_EQ(held, (std::set<std::pair<int, int>>{{1, 1}, {0, 1}}));
    Undo(routine);
    EXPECT_EQ(m_unit->m_preventMovement + m_unit->m_preventAbilities, 0) << "whatever it was doing";
}

// --- Altars

TEST_F(SignatureEffectsTest, AltarsStrengthenTheBossWhileTheyAreAttacked) {
    const Ref<Effect> altar = Make("FireAltarTick", R"("bossBuffName": "Enraged")", m_unit);
    // Used once while there is no boss yet, which the effect has to bear.
    Use(altar);
    auto* data = New<UnitData>(*m_foe->m_data);
    data->boss = true;
    m_foe->m_data = data;
    const auto isStrong = [&] {
        Use(altar);
        return m_foe->m_buffManager->HasBuff("Enraged");
    };
    EXPECT_FALSE(isStrong());
    m_unit->Damage(1, m_foe, DamageType::Melee);
    EXPECT_TRUE(isStrong());
    // One use more than a second has ticks, with no new damage to the altar in between.
    for (int tick = 0; tick < 61; ++tick)
        Use(altar);
    EXPECT_FALSE(isStrong()) << "the fire is whole after a second";
}

// --- What spreads

TEST_F(SignatureEffectsTest, PlaguesHurtSlowAndSpread) {
    Define(R"("effects": [{"effectID": "plague", "effectType": "PlagueTickEffect",
                           "values": {"percentageDamage": "0.1", "tickInterval": "1", "spreadRange": "3"}}],
              "buffs": [{"name": "Plague", "duration": 60, "maxStacks": 1, "tags": "Plague", "tickInterval": 0.5,
                         "onTickEffectIds": ["plague"]}])");
    Unit *const near = m_own[1], *const far = m_own[2];
    Put(near, {1, 1});
    SideDependantUnitValues& side = *m_unit->m_sideDependantValues;
    // The plague helps for one second and does harm after that. Its tenth is one of full health,
    // 10 points of 100, so the health goes from 50 to 60 and back to 50.
    side.m_plagueSpeedEffectReversalTime = 1;
    m_unit->m_uli.health = 50;
    m_unit->AddBuff("Plague", m_foe);
    // The buff ticks every 30 ticks. The checks come at 32, 62 and 122, each shortly after such a
    // tick, so that its result is there.
    Tick(32);
    EXPECT_EQ(m_unit->m_movementSpeedModifiers.m_linear, 0.25f) << "faster at first";
    Tick(30);
    EXPECT_EQ(m_unit->m_uli.health, 60) << "and healed";
    EXPECT_TRUE(near->m_buffManager->HasBuff("Plague"));
    EXPECT_FALSE(far->m_buffManager->HasBuff("Plague"));
    Tick(60);
    EXPECT_EQ(m_unit->m_movementSpeedModifiers.m_linear, -0.25f);
    EXPECT_EQ(m_unit->m_uli.health, 50);
    m_unit->RemoveBuff("Plague");
    EXPECT_EQ(m_unit->m_movementSpeedModifiers.m_linear, 0);

    // This one second has to win over the 60 in the buff's own data, so the plague is gone after
    // 70 ticks.
    side.m_plagueLenghtOnUnits = 1;
    m_unit->AddBuff("Plague", m_foe);
    Tick(70);
    EXPECT_FALSE(m_unit->m_buffManager->HasBuff("Plague"));
}

// Four enemies stand by the bearer, most of them within the range, and the plague must still find
// the one unit of his own side. This is tried with a unit and with an artifact as its source.
TEST_F(SignatureEffectsTest, PlaguesPassOverWhomTheyDontHarm) {
    Define(R"("effects": [{"effectID": "plague", "effectType": "PlagueTickEffect",
                           "values": {"tickInterval": "0.5", "spreadRange": "3"}}],
              "buffs": [{"name": "Plague", "duration": 60, "maxStacks": 1, "tags": "Plague", "tickInterval": 0.5,
                         "values": {"enemyOnly": "true"}, "onTickEffectIds": ["plague"]}])");
    const Ref<Artifacts::ArtifactEffect> artifact = New<Artifacts::ArtifactEffect>();
    artifact->m_enemyArtifactEffect = true;
    for (const bool isByArtifact : {false, true}) {
        Unit *const first = m_own[isByArtifact], *const next = m_own[2 + isByArtifact];
        // The two cases are 12 apart, far beyond the range of 3, so the plague of one can't reach
        // the other.
        const Vector2 place(0, isByArtifact ? 6 : -6);
        Put(first, place);
        for (size_t i = 0; i < 4; ++i)
            Put(m_enemies[i], place + Vector2(1, i));
        // The first and the last in the list that is searched.
        for (const float x : {-1.0f, 1.5f}) {
            Put(next, place + Vector2(x, 0));
            if (isByArtifact) {
                first->m_buffManager->AddBuff("Plague", artifact);
            } else {
                first->AddBuff("Plague", m_foe);
            }
            Tick(32);
            EXPECT_TRUE(next->m_buffManager->HasBuff("Plague")) << isByArtifact;
            // Both are cured, or the second place would pass by what is left from the first.
            first->RemoveBuff("Plague");
            next->RemoveBuff("Plague");
        }
    }
}

TEST_F(SignatureEffectsTest, FireAndFrostSpreadByChance) {
    Define(R"("effects": [{"effectID": "wildfire", "effectType": "SpreadFireEffect",
                           "values": {"spreadRange": "3"}}],
              "buffs": [{"name": "Wildfire", "duration": 9, "tickInterval": 0.5, "maxStacks": 1, "tags": "Burn",
                         "onTickEffectIds": ["wildfire"]}])");
    Put(m_own[1], {1, 1});
    Put(m_foe, {1, -1});
    // At -1 the fire must not spread, and at 1 it must, so neither check depends on luck.
    m_unit->m_sideDependantValues->m_burnSpreadChance = -1;
    m_unit->AddBuff("Wildfire", m_foe);
    Tick(60);
    EXPECT_FALSE(m_own[1]->m_buffManager->HasBuff("Wildfire"));
    m_unit->m_sideDependantValues->m_burnSpreadChance = 1;
    Tick(60);
    EXPECT_TRUE(m_own[1]->m_buffManager->HasBuff("Wildfire"));
    EXPECT_FALSE(m_foe->m_buffManager->HasBuff("Wildfire")) << "only to the own side";

    auto* artifact = New<Artifacts::ArtifactEffect>();
    // At a half, some must be chilled but not all. How many is left open, because it is drawn.
    artifact->m_primaryValue = 0.5f;
    const Ref<Buff> buff = Buff::Create(UnitDatabase::GetBuff("Stunned"), artifact, m_unit, 5);
    Use(Make("DelayWinConditionArtifactFreezeContinouslyEffect", R"("buffName": "Chilled")", nullptr, m_unit,
             buff),
        m_enemies);
    const auto chilled = std::ranges::count_if(
        m_enemies, [](const Unit* unit) { return unit->m_buffManager->HasBuff("Chilled"); });
    EXPECT_GT(chilled, 0);
    EXPECT_LT(chilled, std::ssize(m_enemies));
    buff->Destroy();
}

}  // namespace
}  // namespace Brindlemark
