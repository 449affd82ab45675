/*
 * Changes what units are: merges a group into one strong unit, or gives a unit another skin,
 * faction, side or the ethereal state. The merge works on whole groups and is undone by building
 * the units anew, while the others act on one unit at a time. Some of them write straight to the
 * battle's count of units per side, so an edit there can change when a battle ends.
 */
#include "base/Numbers.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Formation.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "data/Cosmetics.h"
#include "framework/TransformS.h"

namespace Brindlemark {

void MergeUnitEffect::ApplyEffectToUnitGroup(UnitGroup* group) {
    // Taken before the group's count is overwritten, as the multipliers and the battle's count
    // depend on it. Four living units give others = 3, and 3 come off their side's count.
    const int living = group->m_childAliveCount;
    if (living < 2) return;
    while (group->m_children.size() > 1) {
        // Copied out of the list, as RemoveChild takes the unit from the group and it is still
        // needed for Destroy.
        const Ref<UnitBase> last = group->m_children.back();
        group->RemoveChild(last);
        last->Destroy();
    }
    group->m_mergeHasBeenApplied = true;
    group->m_childAliveCount = 1;
    group->SetupFormationUsingOverridenUnitAmount(1);
    if (group->m_editing) group->CreateEditPhysics();

    auto* unit = static_cast<Unit*>(group->m_children.front().Get());
    // Has to follow the setup for one unit above, so that the first position is the one meant for
    // a lone unit.
    const Vector2 place = group->m_formation->m_formationPositions.front();
    unit->AssignNewFormationPos(place);
    const float others = static_cast<float>(living - 1);
    constexpr int kId = BattleFight::MERGE_STAT_BUFFS_GLOBAL_BUFF_ID;
    unit->AddMaxHealthMultiplierAndRetainHealthPercentage(others, kId);
    unit->m_attackPowerMultipliers.AddOrReplace(others, kId);
    TransformS::SetPosition(unit->m_TC, Vector3(place, 0));
    if (!unit->m_cmb) return;
    ChipmunkProWrapper::ucpBodySetPos(unit->m_cmb->body, unit->m_TC->transform->Position());
    if (group->m_battleState && !unit->m_data->doNotCountTowardsWinCondition)
        (group->m_enemy ? group->m_battleState->m_enemyUnitCount : group->m_battleState->m_ownUnitCount) -=
            living - 1;
}

void MergeUnitEffect::RemoveEffectsFromUnitGroup(UnitGroup* group) {
    // A group whose last unit has died isn't brought back, and one that has a single unit by its
    // data has nothing to undo.
    if (group->m_childAliveCount != 1 || group->m_group.unitCount <= 1) return;
    group->m_mergeHasBeenApplied = false;
    group->RecreateUnits();
}

namespace {

// --- What units are

class ChangeUnitSkinToSecondForm final : public FromLast<> {
  public:
    EFFECT(ChangeUnitSkinToSecondForm)
    void ApplyTo(Unit* unit) override {
        const std::string* form = unit->m_skin ? unit->m_skin->values.Find("additionalPackedSkin") : nullptr;
        if (form) unit->m_looks.ChangeRigSkinDuringBattle(UnitDatabase::GetSkin(*form));
    }
};

class ChangeFactionEffect final : public OnApplier<> {
  public:
    EFFECT(ChangeFactionEffect)
    void ReadValues(Values& values) override {
        // Without the value m_faction stays -1 and ApplyTo does nothing. Text that isn't a number
        // gives 0, which is applied like any other faction.
        if (const std::string* faction = values.Find("faction")) m_faction = ParseInt32(*faction).value_or(0);
    }
    void ApplyTo(Unit* unit) override {
        if (m_faction >= 0 && !IsEthereal(unit))
            unit->unitFactionBitmap = UnitFactionHelpers::FormatBitMapFromUnitTypeInts({m_faction});
    }

  private:
    int m_faction = -1;
};

/// Makes the unit ethereal for as long as the buff lasts.
class ChangeFactionToEthereal final : public OnCarrier<> {
  public:
    EFFECT(ChangeFactionToEthereal)
    void ApplyTo(Unit* unit) override {
        AddEtherealVisualOnlyVersionToUnit(unit);
        unit->m_body.UpdateCollisionShapeFilter(false);
    }
    void RemoveFrom(Unit* unit) override {
        if (!unit->m_parent) return;
        RemoveEtherealVisualOnlyVersionFromUnit(unit, !unit->m_matChanged);
        // The collision filter is renewed only for the living, and after the ethereal version has
        // been taken off.
        if (!unit->m_dead) unit->m_body.UpdateCollisionShapeFilter(false);
    }
};

// --- For whom they fight

void SwitchSide(Unit* unit, bool isSwitched) {
    unit->SwitchTeam();
    unit->m_teamSwitched = isSwitched;
}

class SwitchTeam final : public Effect {
  public:
    EFFECT(SwitchTeam)
    void ApplyTo(Unit* unit) override {
        const bool isFriend = m_applier && m_applier->m_enemy == unit->m_enemy;
        // Units on the applier's side, already switched or dead are left alone. A missing applier
        // counts as no friend, so the unit does switch.
        if (!isFriend && !unit->m_teamSwitched && !unit->m_dead) SwitchSide(unit, true);
    }
    void RemoveFrom(Unit* unit) override {
        // Goes by the flag, so a unit that ApplyTo passed over as a friend and that never switched
        // isn't turned now.
        if (unit->m_teamSwitched && !unit->m_dead) SwitchSide(unit, false);
    }
};

class SwitchOwnTeam final : public OnApplier<> {
  public:
    EFFECT(SwitchOwnTeam)
    void ApplyTo(Unit* unit) override { SwitchSide(unit, true); }
};

/// Changes how many living units of a side count. The battle goes on until one side has none.
class ChangeUnitCountOnOwnSide final : public FromLast<> {
  public:
    EFFECT(ChangeUnitCountOnOwnSide)
    void ReadValues(Values& values) override { values.Read("amount", m_amount); }
    void ApplyTo(Unit* unit) override {
        // The amount may be negative: with -1, a count of 3 becomes 2. Without a battle nothing
        // changes.
        if (BattleFight* battle = unit->m_battleState)
            (unit->m_enemy ? battle->m_enemyUnitCount : battle->m_ownUnitCount) += m_amount;
    }

  private:
    int m_amount = 0;
};

}  // namespace

EffectMakers TransformEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ChangeFactionEffect>(),
        MakerOf<Effect, ChangeFactionToEthereal>(),
        MakerOf<Effect, ChangeUnitCountOnOwnSide>(),
        MakerOf<Effect, ChangeUnitSkinToSecondForm>(),
        MakerOf<Effect, MergeUnitEffect>(),
        MakerOf<Effect, SwitchOwnTeam>(),
        MakerOf<Effect, SwitchTeam>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
