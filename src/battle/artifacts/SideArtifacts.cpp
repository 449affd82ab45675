/*
 * Writes artifact values into the record that each side keeps for the whole battle, so no single
 * unit is touched. Three templates take the fields to change as parameters and cover the plain
 * cases; three classes do the rest, where values add up or depend on the number of units.
 * SideArtifacts binds each artifact name to a class or to a template with its fields, so a further
 * plain artifact needs only a new row there.
 */
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/SideDependantUnitValues.h"

// Artifacts that change a number for all units of a side.

namespace Brindlemark::Artifacts {

namespace {

using Side = SideDependantUnitValues;
using Number = float Side::*;

// The field is a template argument, so each row in the table gets a class of its own. Sign is -1
// where the data holds a positive number that has to lower something.
template <Number Changed, int Sign = 1>
class OwnSideNumber final : public ArtifactEffect {
  public:
    TYPE_NAME(OwnSideNumber)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        // Assigns instead of adding, so of two effects on the same field the later one counts.
        // With a Sign of -1, a value of 0.2 is stored as -0.2.
        if (battle) OwnSide(*battle).*Changed = Sign * m_primaryValue;
    }
};

// The same for the opponent's record, without a sign.
template <Number Changed>
class OtherSideNumber final : public ArtifactEffect {
  public:
    TYPE_NAME(OtherSideNumber)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (battle) OtherSide(*battle).*Changed = m_primaryValue;
    }
};

/// Makes a condition worse for the opponent's units.
template <Number First, Number Second>
class Mastery final : public ArtifactEffect {
  public:
    TYPE_NAME(Mastery)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        // Both values are assigned, so calling this again changes nothing.
        OtherSide(*battle).*First = m_primaryValue;
        OtherSide(*battle).*Second = m_secondaryValue;
        ShowActive(battle);
    }
};

/// Several of these add up, unlike those of the other conditions.
class BurnMasteryArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(BurnMasteryArtifactMainEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        // Adds to what is there: two artifacts with 0.5 raise the multiplier by 1 in all. For the
        // same reason each call counts, and a repeated one for the same artifact would add its
        // values again.
        OtherSide(*battle).m_burnTickDamageMultiplier += m_primaryValue;
        OtherSide(*battle).m_burnTickLengthMultiplier += m_secondaryValue;
        ShowActive(battle);
    }
};

class AoEArtifactDamagePerTargetEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(AoEArtifactDamagePerTargetEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        // Adds up as well, but for the own side.
        if (battle) OwnSide(*battle).m_aoeDamageBonusPerTargetOnAttack += m_primaryValue;
    }
};

/// Melee fighters hit harder for each unit that the army has above a number.
class AddAttackPowerPerUnitCountOver final : public ArtifactEffect {
  public:
    TYPE_NAME(AddAttackPowerPerUnitCountOver)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!battle) return;
        // With 12 living units and a m_secondaryValue of 8 the surplus is 4, and a m_primaryValue
        // of 0.05 then gives 0.2. Below the number it is held at 0, so a small army isn't punished
        // with a negative bonus.
        const int surplus = std::max(LivingUnits(*battle) - TruncToInt32(m_secondaryValue), 0);
        // Stored under m_effectID, so each call replaces the last result and the bonus follows the
        // army as it grows and shrinks. At a surplus of 0 the entry stays, with the value 0.
        OwnSide(*battle).m_meleeAttackPowerMultipliers.AddOrReplace(
            m_primaryValue * static_cast<float>(surplus), m_effectID);
        // Shown as active only while there is a surplus.
        ShowActive(battle, surplus > 0);
    }
};

}  // namespace

ArtifactMakers SideArtifacts() {
    // All classes made from one template share the same TYPE_NAME, so their rows must give the
    // artifact's name themselves. Rows of ordinary classes do without. The compiler can't tell
    // whether a name fits its field, as the fields are all of type float.
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<OwnSideNumber<&Side::m_conditionAvoidedReflectionChance>>("AntiConditionArtifactReflectEffect"),
        Row<OwnSideNumber<&Side::m_reconstructArtifactMirrorCopyChance>>("ConstructArtifactMirrorEffect"),
        Row<OwnSideNumber<&Side::m_damageAvoidanceChancePerEtherealStack>>(
            "EtherealArtifactDamageAvoidanceEffect"),
        Row<OwnSideNumber<&Side::m_alternativeSkeletonGroupSummonChance>>(
            "ChaosFactionAlternativeSkeletonSpawnSecondaryEffect"),
        Row<OwnSideNumber<&Side::m_plagueSpeedEffectReversalTime>>("PlagueReversalEffect"),
        Row<OwnSideNumber<&Side::m_plagueLenghtOnUnits>>("PlagueRemovalEffect"),
        Row<OwnSideNumber<&Side::m_plagueSpreadBeginningOffSet>>("PlagueStopSpreadEffect"),
        Row<OwnSideNumber<&Side::m_mindControlledAttackPowerModifier, -1>>(
            "MindControlResistanceAttackPowerDebuff"),
        Row<OwnSideNumber<&Side::m_wardOfTheRighteousAttackPowerModifier, -1>>(
            "WardOfTheRighteousAttackPowerDebuff"),

        Row<OtherSideNumber<&Side::m_burnResistanceMaxValue>>("BurnMasteryArtifactMaxImmunityEffect"),
        Row<OtherSideNumber<&Side::m_burnSpreadChance>>("BurnMasterySpreadEffect"),
        Row<OtherSideNumber<&Side::m_controlWinConditionArtifactMCBuff>>(
            "ControlWinConditionArtifactTendrilBuffEffect"),
        Row<OtherSideNumber<&Side::m_freezeResistanceMaxValue>>("FreezeMasteryArtifactMaxImmunityEffect"),
        Row<OtherSideNumber<&Side::m_mindControlSpeedBoost>>("MindControlMasteryUnitSpeedEffect"),
        Row<OtherSideNumber<&Side::m_mindControlResistanceMaxValue>>("MindControlMaxResistanceEffect"),
        Row<OtherSideNumber<&Side::m_plagueResistanceMaxValue>>("PlagueMasteryMaxImmunityEffect"),
        Row<OtherSideNumber<&Side::m_plagueSpreadRangeMultiplier>>("PlagueSpreadRangeEffect"),

        Row<Mastery<&Side::m_freezeConditionTickLenghtMultiplier,
                    &Side::m_freezeConditionDamageBonusMultiplier>>("FreezeMasteryArtifactMainEffect"),
        Row<Mastery<&Side::m_sanityDamageMultiplier, &Side::m_mindControlLenghtMultiplier>>(
            "MindControlMasteryArtifact"),
        Row<Mastery<&Side::m_plagueEffectivenessMultiplier, &Side::m_plagueTickRateMultiplier>>(
            "PlagueMasteryMainEffect"),
        Row<BurnMasteryArtifactMainEffect>(),

        Row<AoEArtifactDamagePerTargetEffect>(),
        Row<AddAttackPowerPerUnitCountOver>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
