/*
 * Effects here act mostly on the applier: they run tome effects, raise and drop shields, scale
 * damage and ability power, or move the unit. Those that act between uses hook into the unit's
 * callbacks and answer when damage is dealt or taken. State such as a broken shield, a decay timer
 * or a last position lives in the effect object, so it carries over from one ApplyTo to the next.
 * TalentEffects hands out the makers through which the classes are reached.
 */
#include <algorithm>
#include <limits>
#include <optional>
#include <utility>

#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/StatEffects.h"
#include "battle/units/Unit.h"
#include "data/Inventory.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"

// What tomes and talents add to what units do.

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

// --- Tomes

/// Sets off what tomes do at the start of a battle, for units whose data says that they do it later.
class ActivateOnStartTomeEffect final : public OnApplier<> {
  public:
    EFFECT(ActivateOnStartTomeEffect)
    void ApplyTo(Unit* unit) override {
        // The index and the fresh size() on each round keep the loop valid if an effect adds to
        // the list while it runs. The temporary Ref lasts until TakeEffect returns, so the call
        // does not lean on the list element staying in place.
        for (size_t i = 0; i < unit->m_tomes.m_onMatchStartEffects.size(); ++i)
            Ref<ITomeEffect>(unit->m_tomes.m_onMatchStartEffects[i])->TakeEffect(unit, std::nullopt);
        // Set last, so an effect in the loop that reads the multiplier still sees the former
        // value.
        unit->m_cooldownTomeEffectTimeMultiplier = 1;
    }
    void RemoveFrom(Unit*) override {}
};

/// The unit learns one more tome.
class AddTomeInRuntime final : public OnApplier<> {
  public:
    EFFECT(AddTomeInRuntime)
    void ReadValues(Values& values) override {
        values.Read("tomeId", m_tomeId);
        values.Read("skillLevel", m_skillLevel);
    }
    void ApplyTo(Unit* unit) override {
        const Ref<Data::InventorySkill> skill = New<Data::InventorySkill>(m_tomeId);
        skill->skillLevel = m_skillLevel;
        // Only entries marked onInit or preInit take effect here, at once, because the tome joins
        // a unit that already exists. The others are left for their own activation.
        for (const EffectEntry& entry : unit->m_tomes.InitializeGRBTomes({{1, skill}}))
            if (entry.activationType == "onInit" || entry.activationType == "preInit")
                entry.effect->TakeEffect(unit, std::nullopt);
    }
    void RemoveFrom(Unit*) override {}

  private:
    std::string m_tomeId;
    int m_skillLevel = 0;
};

/// A shield that holds until the next wound; using the effect raises it again.
class BlockTomeDefenceRegainEffect final : public OnApplier<StatEffect> {
  public:
    EFFECT(BlockTomeDefenceRegainEffect)
    BlockTomeDefenceRegainEffect() : OnApplier(AllResistance) {}
    void ReadValues(Values& values) override { values.Read("defenceMultiplier", m_defenceMultiplier); }
    // The callback is registered here and not in ApplyTo, so raising the shield again does not
    // register it again.
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        StatEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (applier)
            applier->m_callbacks.AddOnDamageCallback(
                {this, &BlockTomeDefenceRegainEffect::RemoveMultipliers});
    }
    void ApplyTo(Unit* unit) override { ChangeDirectly(unit, m_defenceMultiplier); }
    // The end of the buff leaves the shield up; the damage callback is what takes it down.
    void RemoveFrom(Unit*) override {}
    // The registered callback still uses this object after ApplyTo has returned.
    bool WorksOn() const override { return true; }

  private:
    void RemoveMultipliers(float, DamageType) {
        // Damage while the shield is already down changes nothing, since only an existing entry is
        // removed.
        if (m_applier) TakeBack(m_applier);
    }
    float m_defenceMultiplier = 0;
};

/// A shield that may break at each use, and then is gone for good.
class CorruptedBlockTomeEffect final : public OnApplier<StatEffect> {
  public:
    EFFECT(CorruptedBlockTomeEffect)
    CorruptedBlockTomeEffect() : OnApplier(AllResistance) {}
    void ReadValues(Values& values) override {
        values.Read("applyProbability", m_applyProbability);
        values.Read("defenceMultiplier", m_defenceMultiplier);
    }
    void ApplyTo(Unit* unit) override {
        if (m_removed) return;
        const float roll = RollNext(Main::m_gameTicks);
        // A roll equal to the probability already breaks the shield. With 0.8, a roll of 0.5
        // writes the multiplier, while 0.93 takes the entry back and sets m_removed; later uses
        // then return before they roll.
        m_removed = roll >= m_applyProbability;
        if (m_removed) return TakeBack(unit);
        ChangeDirectly(unit, m_defenceMultiplier);
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_applyProbability = 0, m_defenceMultiplier = 0;
    bool m_removed = false;
};

/// Some blows hit much harder, all others less.
class CorruptedCriticalStrikeEffect final : public OnApplier<> {
  public:
    EFFECT(CorruptedCriticalStrikeEffect)
    void ReadValues(Values& values) override {
        values.Read("potency", m_critChance);
        values.Read("critMultiplier", m_critMultiplier);
    }
    void ApplyTo(Unit* unit) override {
        unit->m_callbacks.AddModifyDealthDamageCallback(
            {this, &CorruptedCriticalStrikeEffect::RollForCritMultiplier});
    }
    void RemoveFrom(Unit*) override {}
    bool WorksOn() const override { return true; }

  private:
    float RollForCritMultiplier(Unit*, Unit*, DamageType type) {
        // Other damage types never roll and are always weakened. For melee and ranged with a
        // chance of 0.3 and the default multipliers, a roll of 0.29 doubles the damage and one of
        // 0.3 halves it.
        if (type != DamageType::Melee && type != DamageType::Ranged) return m_critMissedMultiplier;
        return RollInTick() < m_critChance ? m_critMultiplier : m_critMissedMultiplier;
    }
    float m_critChance = 0, m_critMultiplier = 2, m_critMissedMultiplier = 0.5f;
};

/// The buff's own value makes the applier's abilities stronger, and wears off.
class SuperChargeAbilityPowerBuff : public OnApplier<> {
  public:
    EFFECT(SuperChargeAbilityPowerBuff)
    void ReadValues(Values& values) override {
        values.Read("decayPerTick", m_decayPerTick);
        values.Read("decayTickInterval", m_decayTickInterval);
    }
    void ApplyTo(Unit* unit) override {
        if (!m_applyingBuff) return;
        // A reference, so the decay is written back into the buff and the next call goes on from
        // there.
        float& power = m_applyingBuff->m_customValueSetPerBuffInstance;
        m_decayTimer += Main::m_gameDeltaTime;
        // At most one step is taken per call, and the rest of the time carries over: with an
        // interval of 1, a timer of 0.9 plus 0.3 gives 1.2, one step and 0.2 left. An interval of
        // 0 takes a step at each call.
        if (m_decayTickInterval <= m_decayTimer) {
            m_decayTimer -= m_decayTickInterval;
            // With the default step of 5, a power of 12 goes to 7, 2 and then 0, where m_least
            // stops it.
            power = std::max(power - m_decayPerTick, m_least);
        }
        unit->m_abilityPotencyMultipliers.AddOrReplace(power, m_effectUniqueID);
    }
    void RemoveFrom(Unit* unit) override {
        unit->m_abilityPotencyMultipliers.RemoveIfExists(m_effectUniqueID);
    }

  protected:
    float m_least = 0;

  private:
    float m_decayPerTick = 5, m_decayTimer = 0, m_decayTickInterval = 0;
};

/// The same, but it goes on wearing off until it is a weakness.
class CorruptedSuperChargeDecay final : public SuperChargeAbilityPowerBuff {
  public:
    // Lowering m_least to the lowest float lifts the floor, so a power of 2 goes on to -3 and
    // below.
    EFFECT(CorruptedSuperChargeDecay)
    CorruptedSuperChargeDecay() { m_least = std::numeric_limits<float>::lowest(); }
};

/// Takes the unit back to where it was at the last use; at the first, to where it came from.
class TimeWarpEffect final : public OnApplier<> {
  public:
    EFFECT(TimeWarpEffect)
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (applyingAbility) applyingAbility->m_currentCooldown = 0;
        // Without a body there is no position to note, and the first use falls back on
        // m_startPlace.
        if (applier && applier->m_cmb) m_lastPosition = ucpBodyGetPos(applier->m_cmb->body);
    }
    void ApplyTo(Unit* unit) override {
        // A dead unit neither moves nor loses its remembered place.
        if (unit->m_dead) return;
        const Vector2 place = ucpBodyGetPos(unit->m_cmb->body);
        // The present place is stored before the unit moves, so uses swap two places: a unit at B
        // with A remembered goes to A and remembers B.
        const Vector2 last = std::exchange(m_lastPosition, place).value_or(unit->m_startPlace);
        ParticleEffectManager::PlayEffectAtPosition("Vanish", Vector3(place, 0));
        ParticleEffectManager::PlayEffectAtPosition("Appear", Vector3(last, 0));
        ucpBodySetPos(unit->m_cmb->body, last);
    }
    void RemoveFrom(Unit*) override {}

  private:
    std::optional<Vector2> m_lastPosition;  // none for units that were made without a body
};

// --- Talents

/// Shooters reach farther for good, and what they shoot is faster.
class SharpShotRangeSpeedStatUpgrage final : public Effect {
  public:
    EFFECT(SharpShotRangeSpeedStatUpgrage)
    void ApplyTo(Unit* unit) override {
        const Artifacts::ArtifactEffect* talent = Artifact();
        if (!talent || !unit->m_isRangedUnit) return;
        // Added up rather than stored by id, so each further application would raise the speed
        // again: 0.2 applied twice adds 0.4.
        unit->m_projectileSpeedMultiplier += talent->m_primaryValue;
        unit->AddUnitRange(talent->m_primaryValue, true);
    }
};

}  // namespace

// The array is static, so the makers outlive the call. The classes are local to their namespace,
// so a new one has to be listed here to be reached from elsewhere.
EffectMakers TalentEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ActivateOnStartTomeEffect>(),
        MakerOf<Effect, AddTomeInRuntime>(),
        MakerOf<Effect, BlockTomeDefenceRegainEffect>(),
        MakerOf<Effect, CorruptedBlockTomeEffect>(),
        MakerOf<Effect, CorruptedCriticalStrikeEffect>(),
        MakerOf<Effect, CorruptedSuperChargeDecay>(),
        MakerOf<Effect, SharpShotRangeSpeedStatUpgrage>(),
        MakerOf<Effect, SuperChargeAbilityPowerBuff>(),
        MakerOf<Effect, TimeWarpEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
