/*
 * Gives a faction's units strength, healing or abilities, either on a timer or from the start of
 * the battle. The ring and the light each have a main effect that keeps the time and lists of
 * smaller effects that it sets off. The smaller ones enter those lists in their own Prepare
 * through ForEachMain, and Unlink empties the lists again. The two wards share a base that lists
 * the army's units of order at battle start; one uses the list at once, the other whenever a unit
 * becomes afraid. FactionArtifacts hands out the table from which all of them are made.
 */
#include <array>
#include <set>

#include "base/Random.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/UnitDatabase.h"
#include "content/SoundManager.h"
#include "framework/CameraS.h"
#include "framework/ParticleEffectManager.h"

// Artifacts for units of some factions.

namespace Brindlemark::Artifacts {

namespace {

// The sound fields are empty until ReadValues fills them, and an empty name plays nothing.
void PlayIfAny(const std::string& sound) {
    if (!sound.empty()) SoundManager::PlaySingleShot(sound, Vector3(0));
}

// --- The Ring of Unity makes one faction after the other strong

class RingOfUnityMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(RingOfUnityMainEffect)
    void ReadValues(Values& values) override { values.Read("ringOfUnitySoundEvent", m_soundEventName); }
    // Runs as a clock, not for one unit. Turns that ran out end first, then the on-trigger
    // effects, and only then may the next faction begin, so a faction whose old turn ends in this
    // update can be made strong again without being weakened afterwards.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        const float dt = Main::m_gameDeltaTime;
        // Each faction counts down by itself. With a m_primaryValue of 8 and a new faction every 5
        // seconds, two factions are strong together for 3 seconds.
        for (Turn& turn : m_turns) {
            if (!turn.isStrong) continue;
            turn.timeLeft -= dt;
            if (turn.timeLeft >= 0) continue;
            turn.isStrong = false;
            Weaken(turn.faction);
        }
        // One timer serves all affected units, and each activation sets it back to 0.
        if (m_onTriggerArtifactTimerIsRunning) {
            m_onTriggerArtifactTimer += dt;
            if (m_onTriggerArtifactTimer >= m_onTriggerArtifactEffectDuration) EndOnTriggerEffects();
        }
        m_activationTimer += dt;
        if (m_activationTimer <= ROTATING_ACTIVATION_TIME) return;
        // Subtracting keeps the overshoot, so the rhythm doesn't drift: at 5.02 the next round
        // starts from 0.02. Setting it to 0 would lose a bit of time in each round.
        m_activationTimer -= ROTATING_ACTIVATION_TIME;
        Turn& turn = m_turns[m_nextActivatingFaction];
        // Wraps from the last faction to the first, 3 to 0, so each faction has its turn again
        // after four activations, or 20 seconds.
        m_nextActivatingFaction = (m_nextActivatingFaction + 1) % m_turns.size();
        Strengthen(turn.faction, battle);
        turn.isStrong = true;
        turn.timeLeft = m_primaryValue;
        m_onTriggerArtifactTimerIsRunning = true;
        m_onTriggerArtifactTimer = 0;
        Pulse(battle);
        PlayIfAny(m_soundEventName);
    }

    // Filled by the smaller effects in their Prepare. The duration comes from there too, and the
    // last one prepared sets it.
    ArtifactEffects m_onTriggerArtifactEffects;
    float m_onTriggerArtifactEffectDuration = 0;

  private:
    static constexpr float ROTATING_ACTIVATION_TIME = 5;
    // The time left counts only while isStrong is set; a new turn overwrites it.
    struct Turn {
        UnitTypes faction;
        bool isStrong = false;
        float timeLeft = 0;
    };

    void Prepare(BattleFight* battle) override {
        if (battle) ShowActiveFromStart();
    }
    // Works on the units present at this moment; one that joins later has to wait for the
    // faction's next turn. The entries are stored under m_effectID, so a second call replaces them
    // instead of stacking, and Weaken can find them again.
    void Strengthen(UnitTypes faction, BattleFight* battle) {
        ForEachUnit([&](Unit* unit) {
            if (!IsOf(unit, faction) || !CameWithArmy(unit)) return;
            unit->m_attackPowerMultipliers.AddOrReplace(m_secondaryValue, m_effectID);
            unit->AddOrReplaceAbilitySpeedMultiplier(m_secondaryValue, m_effectID);
            TakeEffects(m_onTriggerArtifactEffects, unit, battle);
            // Remembered only when there is an effect to take back later. EndOnTriggerEffects
            // relies on this.
            if (!m_onTriggerArtifactEffects.empty()) m_affectedUnits.emplace_back(unit);
        });
    }
    // Uses the same filter and the same ID as Strengthen, and the two must stay alike. A unit that
    // joined in between has no entry, which RemoveIfExists allows for.
    void Weaken(UnitTypes faction) {
        ForEachUnit([&](Unit* unit) {
            if (!IsOf(unit, faction) || !CameWithArmy(unit)) return;
            unit->m_attackPowerMultipliers.RemoveIfExists(m_effectID);
            unit->m_abilitySpeedMultipliers.RemoveIfExists(m_effectID);
        });
    }
    void EndOnTriggerEffects() {
        m_onTriggerArtifactTimerIsRunning = false;
        // The exchange leaves m_affectedUnits empty for the next activation. Calling front() is
        // allowed in the loop because units are listed only while m_onTriggerArtifactEffects has
        // an entry, and Unlink clears both together. Only the first effect's ID is removed.
        for (const Ref<Unit>& unit : std::exchange(m_affectedUnits, {}))
            unit->m_reduceAllTypeDamageMultipliers.RemoveIfExists(
                m_onTriggerArtifactEffects.front()->m_effectID);
    }
    void Unlink() override {
        m_onTriggerArtifactEffects.clear();
        m_affectedUnits.clear();
    }

    // Starts full, so the first update in which time passes already makes a faction strong, rather
    // than the one 5 seconds later.
    float m_activationTimer = ROTATING_ACTIVATION_TIME;
    // The order here is the order in which the factions take their turns.
    std::array<Turn, 4> m_turns{
        {{UnitTypes::CONSTRUCT}, {UnitTypes::NATURE}, {UnitTypes::ORDER}, {UnitTypes::CHAOS}}};
    size_t m_nextActivatingFaction = 0;
    float m_onTriggerArtifactTimer = 0;
    bool m_onTriggerArtifactTimerIsRunning = false;
    std::vector<Ref<Unit>> m_affectedUnits;
    std::string m_soundEventName;
};

/// Those whom the ring makes strong can't be hurt for a while.
class RingOfUnityImmunity final : public ArtifactEffect {
  public:
    TYPE_NAME(RingOfUnityImmunity)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        // Stored under this effect's own ID, not the ring's. The ring reads that ID from its list
        // to take the entry away when the time is over.
        if (unit) unit->m_reduceAllTypeDamageMultipliers.AddOrReplace(1, m_effectID);
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // The ring decides when and on whom this effect works. Here m_primaryValue is therefore a
        // time in seconds, not a strength.
        ForEachMain<RingOfUnityMainEffect>(*this, [this](auto& ring) {
            ring.m_onTriggerArtifactEffects.emplace_back(this);
            ring.m_onTriggerArtifactEffectDuration = m_primaryValue;
        });
    }
};

/// For each faction that the army has.
class RingOfUnityMaxHealthBoost final : public ArtifactEffect {
  public:
    TYPE_NAME(RingOfUnityMaxHealthBoost)
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (!unit || !IsOwn(unit)) return;
        // Counts as at least one faction, so the boost doesn't vanish while the set is empty. With
        // a m_primaryValue of 0.05, three factions give 0.15, and none or one gives 0.05.
        const float factions = static_cast<float>(std::max<size_t>(m_differentFactions.size(), 1));
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_primaryValue * factions, m_effectID);
    }

  private:
    void Prepare(BattleFight* battle) override {
        // Counting waits for the start of the battle, because units may still come to the field
        // after Prepare.
        if (battle) AtBattleStart({this, &RingOfUnityMaxHealthBoost::CalculateAmountOfFactionsOnThisSide});
    }
    void CalculateAmountOfFactionsOnThisSide(BattleFight* /*battle*/) {
        ForEachUnit([this](Unit* unit) {
            if (!IsOwn(unit)) return;
            std::vector<UnitTypes> factions;
            // One unit can belong to several factions, and the set keeps each once: a unit of
            // order and one of both order and nature make two.
            UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(unit->unitFactionBitmap, factions);
            m_differentFactions.insert(factions.begin(), factions.end());
        });
    }
    std::set<UnitTypes> m_differentFactions;
};

class RingOfUnityReduceOwnFactionDamage final : public ArtifactEffect {
  public:
    TYPE_NAME(RingOfUnityReduceOwnFactionDamage)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        // Goes through the units itself and ignores the one it is given. A repeated call replaces
        // the entry under m_effectID and adds nothing.
        ForEachUnit([this](Unit* unit) {
            if (IsOwn(unit))
                unit->m_ownFactionReduceDamageMultiplier.AddOrReplace(m_primaryValue, m_effectID);
        });
    }
};

// --- Light surges over the faction of order, and heals

class OrderFactionArtifactMainEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(OrderFactionArtifactMainEffect)
    void ReadValues(Values& values) override { values.Read("surgeOfLightSoundEvent", m_soundEventName); }
    // Does nothing until the interval of m_primaryValue has passed. Then the army's units of order
    // are cleansed, and after all of them the effects of every second surge follow.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        if (!m_interval.Passes(m_primaryValue)) return;
        ForEachUnit([&](Unit* unit) {
            if (IsOf(unit, UnitTypes::ORDER) && CameWithArmy(unit)) Cleanse(unit, battle);
        });
        // The counter is raised before the test, so surges 2, 4, 6 and so on set these effects
        // off. They get no unit and must find their targets themselves.
        if (++m_activationCount % 2 == 0) TakeEffects(m_onEverySecondTriggerEffects, nullptr, battle);
        Pulse(battle);
        ParticleEffectManager::PlayEffectAtPosition("SurgeOfLight", {0, CameraS::m_mainCamera->m_size, 0});
        PlayIfAny(m_soundEventName);
    }

    ArtifactEffects m_onTriggerArtifactEffects, m_onEverySecondTriggerEffects;

  private:
    void Cleanse(Unit* unit, BattleFight* battle) {
        // Asked before any buff is removed, as taking off mind control below could change the
        // answer. A unit that came with the army but isn't its own at this moment keeps burn and
        // frost in this surge.
        const bool isControlled = !IsOwn(unit);
        // Fractions are dropped: a maximum of 205 with a share of 0.1 heals 20, not 20.5.
        unit->Heal(Truncated(unit->m_uli.maxHealth * m_secondaryValue), nullptr);
        unit->RemoveBuffWithTag(BuffTag::PLAGUE_TAG_ID);
        unit->RemoveBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID);
        if (!isControlled) {
            unit->RemoveBuffWithTag(BuffTag::BURN_TAG_ID);
            unit->RemoveBuffWithTag(BuffTag::FROZEN_CONDITION_TAG_ID);
        }
        // Comes after the heal, so an effect that looks at the unit's health sees it with the heal
        // already given.
        TakeEffects(m_onTriggerArtifactEffects, unit, battle);
    }
    void Unlink() override {
        m_onTriggerArtifactEffects.clear();
        m_onEverySecondTriggerEffects.clear();
    }
    Interval m_interval;
    int m_activationCount = 0;
    std::string m_soundEventName;
};

/// Every second surge stuns all of the other side.
class OrderFactionArtifactStunEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(OrderFactionArtifactStunEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        // The main effect passes no unit here, so the targets are gathered anew at each call.
        ForEachUnit([this](Unit* unit) {
            if (!IsOwn(unit)) Give(unit, m_buffName);
        });
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        // Enters only the list for every second surge. In the other list it would run once for
        // each cleansed unit.
        ForEachMain<OrderFactionArtifactMainEffect>(
            *this, [this](auto& light) { light.m_onEverySecondTriggerEffects.emplace_back(this); });
    }
    std::string m_buffName;
};

class OrderFactionArtifactWoundedHealEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(OrderFactionArtifactWoundedHealEffect)
    void ReadValues(Values& values) override { values.ReadLeniently("healingThreshold", m_healingThreshold); }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        // A unit exactly at the threshold still counts as wounded: 100 of 200 with a threshold of
        // 0.5 is healed.
        if (unit && unit->m_uli.health / unit->m_uli.maxHealth <= m_healingThreshold)
            unit->Heal(Truncated(unit->m_uli.maxHealth * m_secondaryValue), nullptr);
    }

  private:
    void Prepare(BattleFight* /*battle*/) override {
        ForEachMain<OrderFactionArtifactMainEffect>(
            *this, [this](auto& light) { light.m_onTriggerArtifactEffects.emplace_back(this); });
    }
    float m_healingThreshold = 0.5f;
};

// --- The Ward of the Righteous, for armies with many units of order

/// Knows the army's units of order that are there when the battle begins: an opponent's army comes to the
/// field after its artifacts were prepared.
class Ward : public ArtifactEffect {
  protected:
    // Only registers the listing; m_orderUnits stays empty until the battle starts. A class that
    // overrides this must call it, or its list is never filled.
    void Prepare(BattleFight* battle) override {
        if (!battle) return;
        AtBattleStart({this, [this] {
                           ForEachUnit([this](Unit* unit) {
                               if (IsOf(unit, UnitTypes::ORDER) && CameWithArmy(unit))
                                   m_orderUnits.emplace_back(unit);
                           });
                           // Called after the loop, so that an override finds the full list.
                           Listed();
                       }});
    }
    virtual void Listed() {}
    void Unlink() override { m_orderUnits.clear(); }
    std::vector<Ref<Unit>> m_orderUnits;
};

// Does two separate things: units of m_targetFaction ignore a buff tag, and the listed units of
// order gain an ability if there are enough of them.
class WardOfTheRighteousMainEffect final : public Ward {
  public:
    TYPE_NAME(WardOfTheRighteousMainEffect)
    void ReadValues(Values& values) override {
        values.Read("buffIgnoreTag", m_buffIgnoreTag);
        values.Read("abilityName", m_abilityName);
        values.ReadLeniently("faction", m_targetFaction);
        values.ReadLeniently("requiredOrderUnitPercentage", m_requiredOrderUnitPercentage);
        values.Read("markFrameActiveAtStart", m_markFrameActiveAtStart);
        values.Read("pulseIconAtStart", m_pulseIconAtStart);
    }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit && IsOf(unit, m_targetFaction))
            unit->AddBuffIgnoreTag(BuffData::GetBuffTagIntID(m_buffIgnoreTag), m_effectID);
    }

  private:
    void Prepare(BattleFight* battle) override {
        Ward::Prepare(battle);
        if (!battle) return;
        if (m_markFrameActiveAtStart) ShowActiveFromStart();
        if (m_pulseIconAtStart) AtBattleStart({this, [this](BattleFight* started) { Pulse(started); }});
    }
    // Needs a share of all of m_singleUnits, which are counted here without asking for their side.
    // With 12 units and 50 percent required, 6 of order are enough (600 against 600) and 5 are not
    // (500 against 600). Multiplying instead of dividing also keeps a count of 0 harmless.
    void Listed() override {
        const int all = BrindlemarkUnitSystem::Get().m_singleUnits.Count();
        const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(m_abilityName);
        if (!ability || static_cast<float>(m_orderUnits.size()) * 100 <
                            m_requiredOrderUnitPercentage * static_cast<float>(all))
            return;
        // Each unit gets an Ability object of its own, bound to it; only the ability's data is
        // shared.
        for (const Ref<Unit>& unit : m_orderUnits)
            unit->m_abilities.emplace_back(New<Ability>(unit.Get(), ability));
    }
    std::string m_buffIgnoreTag, m_abilityName;
    int m_targetFaction = 0;
    float m_requiredOrderUnitPercentage = 0;
    bool m_markFrameActiveAtStart = false, m_pulseIconAtStart = false;
};

/// When one of the army's units is afraid, those of order hurry.
class WardOfTheRighteousSpeedBoostOnFear final : public Ward {
  public:
    TYPE_NAME(WardOfTheRighteousSpeedBoostOnFear)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("procChance", m_procChance);
    }
    // Appends a callback to the unit's buff manager, so a second call for the same unit would make
    // it answer twice.
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit)
            unit->m_buffManager->buffAppliedSuccesfullyCallbacks.emplace_back(
                this, &WardOfTheRighteousSpeedBoostOnFear::ApplySpeedBoost);
    }

  private:
    void ApplySpeedBoost(const BuffData* buff) {
        if (!buff->HasTag(BuffTag::FEAR_TAG_ID)) return;
        // Rolled only for buffs of fear, so other buffs use up no roll. With a chance of 0.25, a
        // roll of 0.4 ends here and one of 0.2 goes on.
        if (m_procChance < RollNext(Main::m_gameTicks)) return;
        // Giving a buff can run callbacks, this one among them. The copy keeps the loop valid, and
        // the units held, should m_orderUnits change meanwhile.
        const std::vector<Ref<Unit>> units = m_orderUnits;
        for (const Ref<Unit>& unit : units)
            if (!unit->m_dead) Give(unit, m_buffName);
    }
    std::string m_buffName = "ControlArtifactRandomMC";
    // Far above the rolls, so until a chance is read every fear counts.
    float m_procChance = 10000;
};

}  // namespace

// The rows are static, so the result can refer to them after the function returns. Ward has no
// row, being only a base.
ArtifactMakers FactionArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<RingOfUnityMainEffect>(),
        Row<RingOfUnityImmunity>(),
        Row<RingOfUnityMaxHealthBoost>(),
        Row<RingOfUnityReduceOwnFactionDamage>(),
        Row<OrderFactionArtifactMainEffect>(),
        Row<OrderFactionArtifactStunEffect>(),
        Row<OrderFactionArtifactWoundedHealEffect>(),
        Row<WardOfTheRighteousMainEffect>(),
        Row<WardOfTheRighteousSpeedBoostOnFear>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
