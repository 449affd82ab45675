#pragma once

#include <utility>

#include "battle/abilities/UnitApply.h"
#include "battle/abilities/Values.h"
#include "native/ChipmunkProWrapper.h"

namespace Brindlemark {

class Ability;
class BattleFight;
class Buff;
class Projectile;
class Unit;

namespace Artifacts {
class ArtifactEffect;
}
namespace Data {
class EffectDataObject;
}

/// What an ability, a buff or a projectile does. Data names the class and gives its values; each owner gets a
/// copy of its own. A class states only what is special about it:
///
///     /// Wakes the dead.
///     class ResurrectUnits final : public Effect {
///       public:
///         EFFECT(ResurrectUnits)
///         void ReadValues(Values& values) override { values.Read("healthPercentage", m_health); }
///         void ApplyTo(Unit* unit) override { unit->Resurrect(m_applier, m_health); }
///
///       private:
///         float m_health = 0.5f;
///     };
///
/// and has a line in the table at the end of its source file. Members with plain values are copied. What
/// belongs to one copy alone (a buffer, an entity, a list of units) is made in Initialize().
class Effect : public Object {
  public:
    /// The effect that data describes, for its owner. Where that can't be made, the log says so with the
    /// record's id, and the effect does nothing.
    static Effect* GetEffect(const Data::EffectDataObject* data, Unit* applier, Unit* target = nullptr,
                             Buff* applyingBuff = nullptr, Ability* applyingAbility = nullptr,
                             Projectile* projectile = nullptr);

    /// The same for an effect that the owner's data names. An unknown name is logged with the owner's.
    static Effect* GetEffect(const std::string& id, const std::string& owner, Unit* applier,
                             Unit* target = nullptr, Buff* applyingBuff = nullptr,
                             Ability* applyingAbility = nullptr, Projectile* projectile = nullptr);

    void ParseData(const Data::EffectDataObject* data);
    /// Those derived from another effect call its ReadValues() first.
    virtual void ReadValues(Values& values) {}

    /// What another type of effect with the same values would be described by. Each gets an id of its own.
    static const Data::EffectDataObject* AddedEffectData(const Data::EffectDataObject& source,
                                                         const std::string& type);

    /// Gets a new unique id.
    virtual void Initialize(Unit* applier, Unit* target = nullptr, Buff* applyingBuff = nullptr,
                            Ability* applyingAbility = nullptr);
    /// True: the ability must not be used now.
    virtual bool GetAbilityBlocking() { return false; }
    virtual Effect* GetCopy() const = 0;
    virtual void SetApplier(Unit* applier);
    virtual void SetStacks(int stacks) { m_stacks = stacks; }
    /// The applier has changed sides.
    virtual void SwitchTeam() {}

    /// `from` and `to` are places on the field.
    virtual void Apply(Vector3 from, Vector3 to, TargetList& targets);
    /// Takes back what Apply() did, where that lasts.
    virtual void Remove(TargetList& targets);
    /// For each unit among the targets, first to last. Those who have left the battle are passed over.
    virtual void ApplyTo(Unit* unit) {}
    virtual void RemoveFrom(Unit* unit) {}

    /// It lasts until Remove() takes it back. Buffs do that, but most projectiles don't.
    virtual bool NeedsBuff() const { return false; }
    /// True for those that leave callbacks on units which outlast their buff.
    virtual bool WorksOn() const { return false; }
    virtual void Destroy() { Retire(); }

    std::string m_name;  ///< the record's id
    std::string m_type;
    Ref<const Data::EffectDataObject> m_data;  ///< with its values
    ucpShapeFilter m_filter;
    Ref<Unit> m_applier;  ///< on whose behalf it acts
    Ref<Unit> m_target;   ///< who carries it
    Ref<Projectile> m_projectile;
    int m_stacks = 1;
    Ref<Buff> m_applyingBuff;
    Ref<Ability> m_applyingAbility;
    /// Under which it files what it gives to units.
    int m_effectUniqueID = 0;
    int m_sortOrder = 0;
    Ref<BattleFight> m_battleState;  ///< only for effects on the whole battle

  protected:
    /// None for a unit that has left the battle.
    static Unit* Present(Unit* unit);
    /// For effects that add up: how many uses Remove() takes back. A buff that was renewed ends all of its
    /// own.
    int UsesToTakeBack() { return m_applyingBuff ? std::exchange(m_uses, 0) : 1; }
    int m_uses = 0;
    /// The artifact that gave the buff, if one did.
    Artifacts::ArtifactEffect* Artifact() const;
    void Unlink() override;
};

// Bases for effects that choose in another way whom they work on. Each can stand on a base of its own.

/// On the applier, whatever the targets are.
template <class Base = Effect>
class OnApplier : public Base {
  public:
    using Base::Base;
    void Apply(Vector3, Vector3, TargetList&) override {
        if (Unit* unit = this->Present(this->m_applier)) this->ApplyTo(unit);
    }
    void Remove(TargetList&) override {
        if (Unit* unit = this->Present(this->m_applier)) this->RemoveFrom(unit);
    }
};

/// On who carries the buff, whatever the targets are.
template <class Base = Effect>
class OnCarrier : public Base {
  public:
    using Base::Base;
    void Apply(Vector3, Vector3, TargetList&) override {
        if (Unit* unit = this->Present(this->m_target)) this->ApplyTo(unit);
    }
    void Remove(TargetList&) override {
        if (Unit* unit = this->Present(this->m_target)) this->RemoveFrom(unit);
    }
};

/// From the last target to the first.
template <class Base = Effect>
class FromLast : public Base {
  public:
    using Base::Base;
    void Apply(Vector3, Vector3, TargetList& targets) override {
        for (size_t i = targets.size(); i-- > 0;)
            if (Unit* unit = i < targets.size() ? this->Present(targets[i].unit) : nullptr)
                this->ApplyTo(unit);
    }
    void Remove(TargetList& targets) override {
        for (size_t i = targets.size(); i-- > 0;)
            if (Unit* unit = i < targets.size() ? this->Present(targets[i].unit) : nullptr)
                this->RemoveFrom(unit);
    }
};

/// States an effect's class.
#define EFFECT(name)                   \
    TYPE_NAME(name)                    \
    Effect* GetCopy() const override { \
        return New<name>(*this);       \
    }

/// Stands in for what can't be made.
class EmptyEffect final : public Effect {
  public:
    EFFECT(EmptyEffect)
    void Apply(Vector3, Vector3, TargetList&) override {}
};

}  // namespace Brindlemark
