/*
 * Throws randomly assembled effect records at fighting units to see that no mix of type, keys and
 * values brings the game down, and checks that an unknown effect id is reported with its owner.
 * The random test splits two word lists, draws records from them, wraps each in an ability and
 * lets the battle run. Its generator has a fixed seed, so the draws repeat from run to run. Both
 * tests judge by the log, read through LogReader.
 */
#include "EffectsTest.h"
#include "Long.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/EffectTypes.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

// The names of values that a record may get, as one string split at spaces. The compiler joins the
// pieces, so each but the last must end with a space or two names would merge. A key not listed
// here is not tried, apart from those the test sets itself. Names are drawn without regard to the
// effect type, so many records hold keys that their effect has no use for.
constexpr const char* kKeys =
    "multiplier potency buffName particleEffect procChance maxTargets ignoreUnits damageMultiplier offsetY "
    "amount "
    "cooldown aoeRange targetMask factionDamageBonus activatedAbilityName percentage speedMultiplier range "
    "lineWidth "
    "targetSelf abilityToInterrupt abilities selfHeal offsetX index maxValue materialName bonusDamageFaction "
    "resistance particleInstance doNotTargetSelf thresholdHealthPercentage abilityName animations "
    "setAnimation "
    "limit affectedEffectAbilities addEffectType force duration particleSystemName constantParticleEffect "
    "projectileName projectileAmount cooldownOnActivation maxChainValue healthNumber value probability "
    "skeletonUnitGroup minSpawnedSkeletonCount maxSpawnedSkeletonCount skeletonConversionChance "
    "maxGroupAliveCount "
    "unitCount unitGroupNames spawnType spawnFlying startHeight flyingForceMin flyingForceMax cloneUnit "
    "healthAddition cloneAllTargets cloneGroup damageType onDeathAbilityID repeatDamageMultiplier "
    "maxRepeatDamageMultiplier causeIncrementDamage minMultiplier maxMultiplier buffTag lowCap pickFromPool "
    "faction "
    "maxResults invertedPositions useApplierGroup factionFilter useAttackPower findClosest melee ranged "
    "dodgeChance "
    "effectName movement arc width minAcceptedRange normalComponent knockbackForce knockBackForce "
    "knockBackChance "
    "buffChance procPerTarget availableBuffs activationFrequency applyStunEffect buff affectedAbilities "
    "maxStack "
    "scaling tweenLength instant thresholdHealth healthReductionPerTick stackIncreaseTime addedRange delay "
    "directTarget shootTwoProjectiles delayOnSecondProjectile shootMultipleProjectiles radius useScaling "
    "angleRange subRange critChance appliesTo useTargetListForFirstTargetPosition effectList abilityNames "
    "amountOfTargets useAbilityRange useTargetEffectRange moveBehindFarthest targetSingleUnit targetMass "
    "minRange maxRange maxLenght landingAbility ascendCooldown ascendLenght descendLenght "
    "rollingTickAbilityName rollingDistance rollingBuffName hitFrequency queryFrequency weightLimit "
    "onReleaseAbility onGrabAbility onTickAbility dead corpseSpawnChance charmedUnitDamage "
    "resurrectionChance resurrectedHealth skeletonGroupName tomeId defenceMultiplier applyProbability "
    "critMultiplier decayPerTick decayTickInterval breathAbilityName breathTickAbilityName "
    "gasTickAbilityName barrageTickAbilityName particleTickAbilityName pingPongFrequency "
    "pingPongFanningAngle tongueImpactAbilityName eatAbilityName landingAbilityName jumpingSpeed "
    "minJumpLenght pullForce consumeDistance tonguePullingLenght tongueMaxLenght tongueFlightSpeed jumpRange "
    "jumpMinRange jumpBaseAirTime rateLossPerHit rateRegainPerSecond bossBuffName percentageDamage "
    "tickInterval spreadRange";
// Values to pair with any key: the limits of a 32-bit integer and a number beyond them, very large
// and very small floats, a lone comma as a list without entries, and names of buffs, abilities and
// groups. Text thus lands where a number is expected and the other way round. No value can contain
// a space, since the list is split there.
constexpr const char* kValues =
    "0 1 -1 2 0.5 -0.5 7 30 1024 2147483647 -2147483648 99999999999 1e38 -1e38 1e-38 true false melee abc , "
    "Enemy "
    "EnemyGround,FriendlyAllGround FriendlyAllGround Stunned Burning MindControlled Berserking Burn,Stun "
    "Arrow Skull "
    "Fireball SkeletonGroup WolfGroup,SkeletonGroup SpearThrust CallTheFallen CauseDamage ApplyBuff "
    "MeleeDamage "
    "RaiseFallen SetOnFire random 0,1,2 Idle";

TEST_F(EffectsTest, SurviveAnyRecord) {
    const std::vector<std::string> keys = Split(kKeys, ' '), values = Split(kValues, ' ');
    const std::vector<Maker<Effect>> types = AllEffects();
    Random random(1);
    // Picks an element by reference, without copying it. The list must not be empty and must
    // outlive the result. All picks share the one generator, so an added draw changes every record
    // after it.
    const auto any = [&random](const auto& list) -> const auto& {
        return list[static_cast<size_t>(random.Range(0, static_cast<int>(list.size())))];
    };
    LogReader log;
    // The short run makes 3000 / 50 = 60 battles, the whole one 2000.
    const int records = WholeOrShort(100000, 3000);
    constexpr int kPerBattle = 50;
    // Counts on across battles, so that no two records share an id.
    int id = 0;
    // Stops after the first battle with a failure, so that the log printed at the end stays close
    // to its cause.
    for (int battle = 0; battle < records / kPerBattle && !HasFailure(); ++battle) {
        NewBattle();
        const std::vector<Unit*> fighters = UnitsOf(AddGroup("SpearmanGroup", 3, {-2, 0}, Side::Left));
        AddGroup("ArcherGroup", 3, {-3, 0}, Side::Right);
        Start();
        for (int i = 0; i < kPerBattle; ++i) {
            auto* data = New<Data::EffectDataObject>();
            data->effectID = "any" + std::to_string(++id);
            data->effectType = any(types).name;
            // Zero to five pairs; with zero the effect has to manage on its defaults.
            for (int value = random.Range(0, 6); value > 0; --value)
                data->values.Set(any(keys), any(values));
            // Set after the random pairs, because both keys can also be drawn: effects shall reach
            // both sides, but no more than five targets.
            data->values.Set("targetMask", "Enemy,FriendlyAllGround");
            data->values.Set("maxResults", "5");
            Unit* unit = any(fighters);
            // A fighter can already be off the field. Its record is dropped, but still counts as
            // one of the fifty.
            if (unit->m_removed) continue;
            const Ref<Ability> ability = New<Ability>(unit, 0.1f, data);
            // Half of the abilities also get a search for targets, so records are tried both with
            // and without one.
            if (random.Range(0, 2) == 0)
                ability->InsertEffect(Make("TargetCircleEffect", R"("range": "5",
                "maxResults": "5", "targetMask": "Enemy,FriendlyAllGround")",
                                           unit));
            unit->m_abilities.push_back(ability);
        }
        // The abilities were only handed out so far; these ticks let the units use them, many at
        // once.
        Tick(40);
    }
    EXPECT_EQ(log.Text().find("read through"), std::string::npos) << log.Text();
}

TEST_F(EffectsTest, TheLogNamesWhoLacksAnEffect) {
    // The id "none" is defined nowhere, and the buff and the ability share a name, so the message
    // must say which of the two is meant.
    Define(R"("abilities": [{"name": "Odd", "triggers": "noTrigger", "effectIds": ["none"]}],
              "buffs": [{"name": "Odd", "maxStacks": 1, "duration": 1, "onApplyEffectIds": ["none"]}])");
    LogReader log;
    m_own[0]->AddBuff("Odd", m_own[0]);
    const Ref<Ability> ability = New<Ability>(m_own[0], UnitDatabase::GetAbilityData("Odd"));
    // Using the ability must work although its only effect is unknown.
    ability->UseAbility();
    ability->Destroy();
    for (const char* owner : {"buff", "ability"})
        EXPECT_NE(log.Text().find(std::string(owner) + " Odd has an unknown effect: none"), std::string::npos)
            << log.Text();
}

}  // namespace
}  // namespace Brindlemark
