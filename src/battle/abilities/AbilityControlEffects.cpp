/*
 * Effects through which an ability steers abilities, its own unit's or those of the units it hits:
 * they use, interrupt, block, speed up, restyle, add or remove them. Each class takes its settings
 * in ReadValues and then works either in Apply, mostly on m_applier or m_applyingAbility, or in
 * ApplyTo and RemoveFrom, one unit at a time. What lasts is kept outside the effect, as flags on
 * an Ability or counters on a Unit, so what Apply raises has to be lowered by the matching Remove.
 * Abilities looked up by name are cached in a Ref and let go in Unlink. AbilityControlEffects at
 * the end hands out the makers.
 */
#include <algorithm>
#include <utility>

#include "battle/BattleRandom.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/OnDeathEffect.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "framework/Main.h"
#include "framework/TransformS.h"

namespace Brindlemark {

namespace {

// --- Use

class ActivateAbilityWithTargets final : public Effect {
  public:
    EFFECT(ActivateAbilityWithTargets)
    void ReadValues(Values& values) override {
        values.Read("abilityName", m_abilityName);
        values.Read("procChance", m_procChance);
    }
    // The targets are passed on as they are, so the other ability works on the same units.
    // SeedNext stands before the checks and so runs on each call, whatever comes of it. With a
    // procChance of 0.25 a roll of 0.2 goes through and one of 0.3 does not; the default of 10000
    // lets a roll between 0 and 1 through.
    void Apply(Vector3, Vector3, TargetList& targets) override {
        SeedNext();
        if (!m_applier || m_procChance < SharedRandom().NextDouble()) return;
        // If several abilities share the name, the last in the list is taken. This is the overload
        // of UseAbility that can also wind up, so one call need not bring the ability to its
        // effect.
        if (const Ref<Ability> ability = LastNamed(m_applier->m_abilities, m_abilityName))
            ability->UseAbility(&targets);
    }

  private:
    std::string m_abilityName;
    float m_procChance = 10000;
};

/// Uses an ability when something else has raised its flag, once in a frame at most.
class ActivateAbilityIfFlagIsChecked final : public Effect {
  public:
    EFFECT(ActivateAbilityIfFlagIsChecked)
    void ReadValues(Values& values) override { values.Read("activatedAbilityName", m_activatedAbilityName); }
    // The ability is sought among the unit's m_noTriggerAbilities until it is found once, then
    // kept. When it isn't found, or was already used in this tick, the flag stays up: raised again
    // in tick 7 after a use in tick 7, it is honoured by the first Apply in a later tick.
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_abilityToActivate && m_applier)
            m_abilityToActivate = FirstNamed(m_applier->m_noTriggerAbilities, m_activatedAbilityName);
        if (!m_activateAbilityOnNextCheck || !m_abilityToActivate ||
            m_lastActivationGameTick == Main::m_gameTicks)
            return;
        // Noted before the use, so that if the ability leads back to this effect, the check above
        // ends it instead of going round again.
        m_lastActivationGameTick = Main::m_gameTicks;
        m_abilityToActivate->UseAbility();
        // Lowered after the use, so a Raise that comes while the ability runs is settled together
        // with this one.
        m_activateAbilityOnNextCheck = false;
    }
    // Only sets a flag, so several raises between two checks lead to one use.
    void Raise() { m_activateAbilityOnNextCheck = true; }

  private:
    // An ability holds its effects by Ref and this effect holds an ability by Ref; letting go here
    // breaks such a ring.
    void Unlink() override {
        Effect::Unlink();
        m_abilityToActivate = nullptr;
    }
    std::string m_activatedAbilityName;
    bool m_activateAbilityOnNextCheck = false;
    Ref<Ability> m_abilityToActivate;
    // Starting at 0 means that a check in tick 0 counts as already done.
    int m_lastActivationGameTick = 0;
};

// The other half of ActivateAbilityIfFlagIsChecked: it finds that effect in one of the applier's
// abilities and raises its flag. The use itself waits until that effect is applied.
class RaiseAbilityActivationFlag final : public Effect {
  public:
    EFFECT(RaiseAbilityActivationFlag)
    void ReadValues(Values& values) override { values.Read("activatedAbilityName", m_activatedAbilityName); }
    // The search runs again on each Apply until it succeeds; from then on the effect found is
    // kept.
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_abilityToActivate) FindFlag();
        if (m_abilityToActivate) m_abilityToActivate->Raise();
    }

  private:
    // The name here is that of the ability which carries the checking effect, not of the one that
    // is used in the end. Abilities with the right name but no such effect are passed over, and
    // the first match wins.
    void FindFlag() {
        if (!m_applier) return;
        for (const Ref<Ability>& ability : m_applier->m_abilities) {
            if (ability->m_name != m_activatedAbilityName) continue;
            for (const Ref<Effect>& effect : ability->m_effects)
                if (auto* flag = dynamic_cast<ActivateAbilityIfFlagIsChecked*>(effect.Get())) {
                    m_abilityToActivate = flag;
                    return;
                }
        }
    }
    void Unlink() override {
        Effect::Unlink();
        m_abilityToActivate = nullptr;
    }
    std::string m_activatedAbilityName;
    Ref<ActivateAbilityIfFlagIsChecked> m_abilityToActivate;
};

// Wraps another effect, given by name, and applies it where a unit dies.
class AddOnDeathEffect final : public OnDeathEffect {
  public:
    EFFECT(AddOnDeathEffect)
    void ReadValues(Values& values) override { values.Read("effectName", m_effectName); }
    // The wrapped effect is made once, with the same applier, target, buff and ability as this
    // one, and serves for each death.
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        m_effect =
            GetEffect(m_effectName, "effect " + m_name, applier, target, applyingBuff, applyingAbility);
    }
    // The wrapped effect was made for this one alone, so it is destroyed along with it, and first,
    // while this effect is still intact.
    void Destroy() override {
        if (m_effect) m_effect->Destroy();
        Effect::Destroy();
    }

  private:
    // The dead unit is the sole target, and its position is both start and end, so that the effect
    // takes place where it fell.
    void Died(Unit* unit) override {
        const Vector3 place = unit->m_TC->transform->Position();
        TargetList targets{UnitApply(unit, place, place)};
        m_effect->Apply(place, place, targets);
    }
    void Unlink() override {
        Effect::Unlink();
        m_effect = nullptr;
    }
    std::string m_effectName;
    Ref<Effect> m_effect;
};

// --- Interrupt and block

class InterruptAbilities final : public Effect {
  public:
    EFFECT(InterruptAbilities)
    void ReadValues(Values& values) override {
        values.Read("targetSelf", m_targetSelf);
        values.Read("markBlocked", m_markBlocked);
    }
    // With targetSelf the list of targets is ignored and the applier's own abilities are
    // interrupted, with the applying ability passed along. Otherwise Effect::Apply deals with the
    // targets.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_targetSelf) {
            Effect::Apply(from, to, targets);
        } else if (m_applier) {
            m_applier->InterruptAbilities(m_applyingAbility, m_markBlocked);
        }
    }
    // For units reached as targets markBlocked is not consulted: it counts with targetSelf only.
    void ApplyTo(Unit* unit) override { unit->InterruptAbilities(nullptr, false); }

  private:
    bool m_targetSelf = false, m_markBlocked = false;
};

// Breaks off the named abilities of the applier and bars them from use until Remove. Apply and
// Remove have to come in pairs, or the bar stays.
class InterruptAbilityAndSetCooldownToZero final : public Effect {
  public:
    EFFECT(InterruptAbilityAndSetCooldownToZero)
    void ReadValues(Values& values) override { values.Read("abilityToInterrupt", m_abilities); }
    void Apply(Vector3, Vector3, TargetList&) override {
        for (const std::string& name : m_abilities)
            if (Ability* ability = Own(name)) {
                ability->Interrupt(true);
                ability->m_preventAbilityFromBeingUsed = true;
            }
    }
    // Takes back both the interruption and the bar. The bar is a plain flag and not a count, so
    // one Remove lifts it however often Apply has run.
    void Remove(TargetList&) override {
        for (const std::string& name : m_abilities) {
            if (m_applier) m_applier->UnInterruptAbilityByName(name);
            if (Ability* ability = Own(name)) ability->m_preventAbilityFromBeingUsed = false;
        }
    }

  private:
    // Looked up anew each time and not kept, so no Unlink is needed. Null without an applier or
    // when no ability has that name; of several, the first.
    Ability* Own(const std::string& name) const {
        return m_applier ? FirstNamed(m_applier->m_abilities, name) : nullptr;
    }
    std::vector<std::string> m_abilities;
};

// Interrupts one ability of the applier by name from Apply until Remove.
class InterruptSpecificOwnAbility final : public Effect {
  public:
    EFFECT(InterruptSpecificOwnAbility)
    void ReadValues(Values& values) override { values.Read("abilityToInterrupt", m_ability); }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (m_applier) m_applier->InterruptAbilityByName(m_ability);
    }
    void Remove(TargetList&) override {
        if (m_applier) m_applier->UnInterruptAbilityByName(m_ability);
    }

  private:
    std::string m_ability = "ERROR";
};

// Lifts an interruption made by name. It has no Remove of its own, so nothing is put back when it
// ends.
class UnInterruptSpecificAbility final : public Effect {
  public:
    EFFECT(UnInterruptSpecificAbility)
    void ReadValues(Values& values) override { values.Read("abilityToInterrupt", m_ability); }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (m_applier) m_applier->UnInterruptAbilityByName(m_ability);
    }

  private:
    std::string m_ability = "ERROR";
};

// Blocks the ability that carries it under conditions that can change from moment to moment. Apply
// only marks the ability; whether the block holds is asked through GetAbilityBlocking.
class LimitAbilityUsage final : public Effect {
  public:
    EFFECT(LimitAbilityUsage)
    void ReadValues(Values& values) override {
        values.Read("moving", m_moving);
        values.Read("buffName", m_buffName);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;
    }
    // Either condition is enough. "moving" blocks while the applier cannot move, not while it
    // walks; an empty buffName switches the second condition off.
    bool GetAbilityBlocking() override {
        return m_applier && ((m_moving && !m_applier->CanMove()) ||
                             (!m_buffName.empty() && m_applier->m_buffManager->HasBuff(m_buffName)));
    }

  private:
    bool m_moving = false;
    std::string m_buffName;
};

/// Holds units still. A buff may apply it again and again: it counts once.
class PreventUnitUpdates final : public Effect {
  public:
    EFFECT(PreventUnitUpdates)
    void ReadValues(Values& values) override {
        values.Read("movement", m_movement);
        values.Read("abilities", m_abilities);
        values.Read("animations", m_animations);
        values.Read("setAnimation", m_setAnimation);
        values.Read("loopAnimation", m_loopAnimation);
        values.Read("setAnimation2", m_setAnimation2);
        values.Read("loopAnimation2", m_loopAnimation2);
        values.Read("ignoreUnit", m_ignoreUnit);
    }
    // One flag stands for the whole list of targets: three calls of Apply and then one Remove
    // change the counters by +1 and -1. A further Apply with other targets does nothing until
    // Remove has run.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!std::exchange(m_applied, true)) Effect::Apply(from, to, targets);
    }
    void Remove(TargetList& targets) override {
        if (std::exchange(m_applied, false)) Effect::Remove(targets);
    }
    void ApplyTo(Unit* unit) override {
        if (unit->m_data->name == m_ignoreUnit) return;
        // Comes before Count, so that the unit has taken on the new pose when its animations are
        // stopped.
        if (!m_setAnimation.empty()) PlayOverride(unit, m_setAnimation, m_loopAnimation);
        Count(unit, 1);
        if (m_movement) unit->SetMoving(false);
        // The second animation takes over when the first has ended. The lambda holds the unit by
        // Ref because it runs later, when this call is long over.
        if (!m_setAnimation2.empty())
            unit->m_animation->SetAnimationEndEvent(
                m_setAnimation, {this, [this, held = Ref<Unit>(unit)] {
                                     held->m_animation->StopOverrideAnimation();
                                     PlayOverride(held, m_setAnimation2, m_loopAnimation2);
                                 }});
    }
    // Needs the same test for the ignored unit as ApplyTo, or that unit's counters would drop
    // without having been raised. Both animations are stopped, since either may be playing by now.
    void RemoveFrom(Unit* unit) override {
        if (unit->m_data->name == m_ignoreUnit) return;
        Count(unit, -1);
        for (const std::string& animation : {m_setAnimation, m_setAnimation2})
            if (!animation.empty()) unit->m_animation->StopSpecificOverrideAnimation(animation);
    }

  private:
    // Counters and not flags, so that several holds can overlap: with two of them movement stands
    // at 2, and when one ends it is 1 and the unit is still held. The settings and the immunity
    // must be the same on the way up and down for the sum to return to 0.
    void Count(Unit* unit, int change) const {
        if (m_movement) unit->m_preventMovement += change;
        if (m_abilities && !unit->m_data->immuneToPreventAbilitiesFlag) unit->m_preventAbilities += change;
        if (m_animations) unit->m_stopAnimations += change;
    }
    // The tick of 0 brings the animation into effect at once without moving it forward.
    static void PlayOverride(Unit* unit, const std::string& animation, bool loop) {
        unit->m_animation->PlayOverrideAnimation(animation, loop);
        unit->m_animation->TickAnimation(0);
    }

    bool m_movement = false, m_abilities = false, m_animations = false;
    bool m_loopAnimation = true, m_loopAnimation2 = true, m_applied = false;
    std::string m_setAnimation, m_setAnimation2, m_ignoreUnit;
};

// --- Cooldowns

class ReduceAttackCooldownByRandomAmount final : public Effect {
  public:
    EFFECT(ReduceAttackCooldownByRandomAmount)
    void ReadValues(Values& values) override { values.Read("amount", m_amount); }
    // The cooldown counts up, so adding to it shortens the wait: with an amount of 0.5 a roll of
    // 0.4 makes the ability ready 0.2 seconds sooner. The roll is drawn even without an ability.
    void Apply(Vector3, Vector3, TargetList&) override {
        const float roll = RollNext();
        if (m_applyingAbility) m_applyingAbility->m_currentCooldown += roll * m_amount;
    }

  private:
    float m_amount = 0;
};

// Sets the counters of the applier's abilities back to 0. As they count upwards, each ability has
// its whole cooldown before it again.
class ResetAbilityCooldowns final : public Effect {
  public:
    EFFECT(ResetAbilityCooldowns)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        for (const Ref<Ability>& ability : m_applier->m_abilities)
            ability->ResetCooldown();
    }
};

// The opposite of ResetAbilityCooldowns: by chance, it puts the counter of the applying ability at
// its end, so that the cooldown is over at once.
class ResetAttackCooldown final : public Effect {
  public:
    EFFECT(ResetAttackCooldown)
    void ReadValues(Values& values) override {
        // The chance is called "limit" in the data.
        values.Read("limit", m_procChance);
        values.Read("cooldown", m_coolDown);
    }
    // A roll up to the chance goes through, but not sooner than m_coolDown after the last success.
    // With the defaults and a success at 10 seconds, a roll of 0.3 fails at 10.2 and works at
    // 10.25. Failed tries don't move that time.
    void Apply(Vector3, Vector3, TargetList&) override {
        const float roll = RollNext();
        const double now = Main::m_gameplayTimeSinceAppStart;
        if (!m_applyingAbility || roll > m_procChance || now < m_lastProcTime + m_coolDown) return;
        m_lastProcTime = now;
        m_applyingAbility->EndCooldown();
    }

  private:
    float m_procChance = 0.5f, m_coolDown = 0.25f;  // seconds between two
    double m_lastProcTime = 0;
};

// Changes m_baseCooldown, the value without the unit's speed, for each ability of that name;
// m_cooldown is not written here. It has no RemoveFrom, so the change outlasts the effect.
class SetOwnAbilityCooldownTo final : public Effect {
  public:
    EFFECT(SetOwnAbilityCooldownTo)
    void ReadValues(Values& values) override {
        values.Read("abilityName", m_abilityName);
        values.Read("cooldown", m_cooldown);
    }
    void ApplyTo(Unit* unit) override {
        for (const Ref<Ability>& ability : unit->m_abilities)
            if (ability->m_name == m_abilityName) ability->m_baseCooldown = m_cooldown;
    }

  private:
    std::string m_abilityName = "ERROR";
    float m_cooldown = 0;
};

// --- Animations

/// Stands at ease until the attack is ready again.
class PlayAnimationInCoolDownEffect final : public Effect {
  public:
    EFFECT(PlayAnimationInCoolDownEffect)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_attackAbility && !FindAttack()) return;
        const float cooldown = m_attackAbility->m_currentCooldown;
        // m_wasInIdle keeps the animation from being started afresh on each call. With a cooldown
        // of 2 seconds it starts at the first call that finds the counter between 0 and 2 and the
        // attack not winding up; once the counter reaches 2 the flag falls, ready for the next
        // round.
        if (!m_wasInIdle) {
            if (cooldown <= 0 || cooldown >= m_attackAbility->m_cooldown || m_attackAbility->m_inUse) return;
            m_applier->m_animation->Play("ActiveIdle", true);
            m_wasInIdle = true;
        }
        if (cooldown >= m_attackAbility->m_cooldown) m_wasInIdle = false;
    }

  private:
    // The attack is known by its animation, "Attack". Abilities named like the one that carries
    // this effect are skipped, so that it doesn't wait for itself. Once found, the attack is kept
    // even if its animation name changes later.
    bool FindAttack() {
        if (!m_applier) return false;
        for (const Ref<Ability>& ability : m_applier->m_abilities) {
            if (ability->m_animationName != "Attack" ||
                (m_applyingAbility && ability->m_name == m_applyingAbility->m_name))
                continue;
            m_attackAbility = ability;
            return true;
        }
        return false;
    }
    void Unlink() override {
        Effect::Unlink();
        m_attackAbility = nullptr;
    }
    Ref<Ability> m_attackAbility;
    bool m_wasInIdle = false;
};

class PlayUnitAnimation final : public Effect {
  public:
    EFFECT(PlayUnitAnimation)
    void ReadValues(Values& values) override { values.Read("animationName", m_animationName); }
    void ApplyTo(Unit* unit) override {
        // While an ability is animating the unit, that animation goes first and this one is
        // dropped, not put off.
        if (!unit->m_animatingAbility) unit->m_animation->Play(m_animationName, true, true);
    }

  private:
    std::string m_animationName = "Idle";
};

class RandomiseAbilityAnimation final : public Effect {
  public:
    EFFECT(RandomiseAbilityAnimation)
    void ReadValues(Values& values) override { values.Read("animations", m_animations); }
    // The choice is written into the ability and stays there until the next Apply. An empty list
    // ends it before an index is drawn, as there would be nothing to point at.
    void Apply(Vector3, Vector3, TargetList&) override {
        if (m_animations.empty() || !m_applyingAbility) return;
        RollInTick();
        m_applyingAbility->m_animationName = m_animations[RandomIndex(m_animations.size())];
        m_applyingAbility->m_animatedAbility = true;  // also one that had none of its own
    }

  private:
    std::vector<std::string> m_animations;
};

// --- Give and take

/// Adds an effect to each ability that has one of some kinds, and to what it shoots.
class AddNewEffectToAbility final : public Effect {
  public:
    EFFECT(AddNewEffectToAbility)
    void ReadValues(Values& values) override {
        values.Read("affectedEffectAbilities", m_affected);
        values.Read("addEffectType", m_addEffectType);
    }
    void ApplyTo(Unit* unit) override {
        const Data::EffectDataObject* added = AddedEffectData(*m_data, m_addEffectType);
        // A copy, so that the loop stays valid even if adding an effect changes the unit's own
        // list.
        const std::vector<Ref<Ability>> abilities = unit->m_abilities;
        for (const Ref<Ability>& ability : abilities)
            ability->AddEffectBeside(m_affected, added);
    }

  private:
    std::set<std::string> m_affected;
    std::string m_addEffectType;
};

// Takes the named abilities away for good: it has no RemoveFrom that would give them back.
class RemoveAbility final : public Effect {
  public:
    EFFECT(RemoveAbility)
    void ReadValues(Values& values) override { values.Read("abilities", m_abilities); }
    void ApplyTo(Unit* unit) override {
        for (const std::string& name : m_abilities)
            unit->RemoveAbility(name);
    }

  private:
    std::vector<std::string> m_abilities;
};

// Gives units abilities for as long as the effect lasts.
class AddAbilityToTalent final : public Effect {
  public:
    EFFECT(AddAbilityToTalent)
    void ReadValues(Values& values) override { values.Read("abilities", m_abilities); }
    // Names without data are skipped. Nothing checks whether the unit has the ability already, so
    // applying twice adds it twice.
    void ApplyTo(Unit* unit) override {
        for (const std::string& name : m_abilities)
            if (const Data::AbilityDataObject* data = UnitDatabase::GetAbilityData(name))
                unit->m_abilities.push_back(New<Ability>(unit, data));
    }
    // Works from the names alone, since the abilities that were added are not remembered.
    void RemoveFrom(Unit* unit) override {
        for (const std::string& name : m_abilities)
            unit->RemoveAbility(name, false);
    }

  private:
    std::vector<std::string> m_abilities;
};

}  // namespace

// The classes above are local to this file, so a new one can be made elsewhere only if it is
// listed here. The table is static because the result may refer to it after the return. It is in
// alphabetical order.
EffectMakers AbilityControlEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ActivateAbilityIfFlagIsChecked>(),
        MakerOf<Effect, ActivateAbilityWithTargets>(),
        MakerOf<Effect, AddAbilityToTalent>(),
        MakerOf<Effect, AddNewEffectToAbility>(),
        MakerOf<Effect, AddOnDeathEffect>(),
        MakerOf<Effect, InterruptAbilities>(),
        MakerOf<Effect, InterruptAbilityAndSetCooldownToZero>(),
        MakerOf<Effect, InterruptSpecificOwnAbility>(),
        MakerOf<Effect, LimitAbilityUsage>(),
        MakerOf<Effect, PlayAnimationInCoolDownEffect>(),
        MakerOf<Effect, PlayUnitAnimation>(),
        MakerOf<Effect, PreventUnitUpdates>(),
        MakerOf<Effect, RaiseAbilityActivationFlag>(),
        MakerOf<Effect, RandomiseAbilityAnimation>(),
        MakerOf<Effect, ReduceAttackCooldownByRandomAmount>(),
        MakerOf<Effect, RemoveAbility>(),
        MakerOf<Effect, ResetAbilityCooldowns>(),
        MakerOf<Effect, ResetAttackCooldown>(),
        MakerOf<Effect, SetOwnAbilityCooldownTo>(),
        MakerOf<Effect, UnInterruptSpecificAbility>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
