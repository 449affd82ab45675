/*
 * Turns the effect definitions of tomes into objects that change a unit. AddTome reads a
 * definition into a prototype, filed by effect id, and notes its cooldown. MakeStacked later finds
 * the prototype by type and id, copies it, and gives the copy the sum over the tomes' levels and
 * the id under which its changes are filed. TakeEffect then works on one unit: true means that the
 * effect is done with it, false that it wants to be called again. Effects that give something and
 * those that take it back meet through that shared id, so both need the same one.
 */
#include "battle/units/TomeEffects.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/Numbers.h"
#include "base/Text.h"
#include "base/Walk.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/BuffManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "data/Tomes.h"

namespace Brindlemark {

namespace {

// Every concrete class needs this, even one derived from another concrete class. With an inherited
// GetCopy, ClearAllImmunities would be copied as a plain RemoveImmunity and lose its own
// TakeEffect. The copy constructor carries over what ReadValues has parsed, and the type name is
// what Find compares.
#define TOME_EFFECT(name)                  \
    TYPE_NAME(name)                        \
    TomeEffect* GetCopy() const override { \
        return New<name>(*this);           \
    }

/// A share of the damage that an attack has just done.
float ShareOf(std::optional<float> damage, float factor) {
    // Fractions are dropped twice, before and after the factor. Damage of 7.9 with a factor of 2
    // gives 14, not 15. Without any damage the share is 0.
    return Truncated(factor * Truncated(damage.value_or(0)));
}

// --- Stats

/// Changes the health directly: it may rise above the maximum, and nobody dies of losing it.
void ChangeHealth(Unit& unit, float change) {
    unit.m_uli.health += change;
    // The unit's health has to change first, since a gain copies the new value to the bar. A loss
    // is handed to the bar as a positive number instead. A unit without a bar only gets the new
    // health.
    if (!unit.m_healthBar) return;
    if (change < 0) return unit.m_healthBar->TakeDamage(-change);
    unit.m_healthBar->m_currentHealth = unit.m_uli.health;
}

/// Beguilers have a staff beside their beam.
float LongestReach(const Unit& unit) {
    // Starts from the unit's own range, and only abilities marked as affecting movement can raise
    // it. With a base of 2 and such an ability of 6 the answer is 6, so "reachRelative" with 0.25
    // adds 1.5.
    float reach = unit.m_baseAbilityRange;
    for (const Ref<Ability>& ability : unit.m_abilities)
        if (ability->m_affectMoving) reach = std::max(reach, ability->m_baseAbilityRange);
    return reach;
}

// All that a row of the table below may need. A row takes what it uses: "health" looks at the
// share of damage and ignores the amount, while "movement" uses none of it.
struct StatChange {
    float amount;
    int id;
    float health;  ///< the share of the damage just dealt

    // Replaces what the same id has filed before, so applying an effect again doesn't pile it up.
    // Entries under other ids stay.
    void File(FloatArrayWithIDs& modifiers) const { modifiers.AddOrReplace(amount, id); }
};

// Joins a stat's name in the data to the code that changes it. The lambdas capture nothing, so
// they fit a plain function pointer and the table can be constexpr.
struct Stat {
    std::string_view name;
    void (*change)(Unit& unit, const StatChange& by);
};

// The names have to match the data letter for letter. Rows differ in what a second application
// does: those that file under an id replace their entry, "maxDamagePerSingleHit" overwrites
// whatever was there, and "critChance", "conditionAvoidance" and "projectileSpeed" add once more.
// A critChance of 0.1 applied twice gives 0.2.
constexpr Stat kTomeStats[] = {
    {"attackPower", [](Unit& unit, const StatChange& by) { by.File(unit.m_attackPowerMultipliers); }},
    {"abilityPower", [](Unit& unit, const StatChange& by) { by.File(unit.m_abilityPotencyMultipliers); }},
    {"meleeDefense", [](Unit& unit, const StatChange& by) { by.File(unit.m_reduceMeleeDamageMultipliers); }},
    {"rangedDefense",
     [](Unit& unit, const StatChange& by) { by.File(unit.m_reduceRangedDamageMultipliers); }},
    {"defense",
     [](Unit& unit, const StatChange& by) {
         by.File(unit.m_reduceMeleeDamageMultipliers);
         by.File(unit.m_reduceRangedDamageMultipliers);
     }},
    {"speed", [](Unit& unit, const StatChange& by) { by.File(unit.m_movementSpeedModifiers); }},
    {"abilitySpeed",
     [](Unit& unit, const StatChange& by) { unit.AddOrReplaceAbilitySpeedMultiplier(by.amount, by.id); }},
    {"maxHealth",
     [](Unit& unit, const StatChange& by) {
         unit.AddMaxHealthMultiplierAndRetainHealthPercentage(by.amount, by.id);
     }},
    {"force_resistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddForceImmunityRate(by.amount, by.id); }},
    {"mindControlResistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddMindControlImmunityRate(by.amount); }},
    {"plague_resistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddPlagueImmunityRate(by.amount); }},
    {"burn_resistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddBurnImmunityRate(by.amount); }},
    {"frozenResistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddFreezeImmunityRate(by.amount); }},
    {"fear_resistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddFearImmunityRate(by.amount); }},
    {"demoralize_resistance",
     [](Unit& unit, const StatChange& by) { unit.m_immunities.AddDemoralziedImmunityRate(by.amount); }},
    {"critChance", [](Unit& unit, const StatChange& by) { unit.m_critChance += by.amount; }},
    {"conditionAvoidance",
     [](Unit& unit, const StatChange& by) { unit.m_conditionAvoidanceChance += by.amount; }},
    {"projectileSpeed",
     [](Unit& unit, const StatChange& by) { unit.m_projectileSpeedMultiplier += by.amount; }},
    {"maxDamagePerSingleHit",
     [](Unit& unit, const StatChange& by) { unit.m_maxDamageFromSingleHitRelativeToMaxHP = by.amount; }},
    {"reach", [](Unit& unit, const StatChange& by) { unit.AddUnitRange(by.amount, true); }},
    {"reachRelative",
     [](Unit& unit, const StatChange& by) { unit.AddUnitRange(LongestReach(unit) * by.amount, true); }},
    {"healthRelative",
     [](Unit& unit, const StatChange& by) {
         // Measured by the maximum, not by the present health, and rounded up: 0.1 of 105 is 10.5
         // and changes the health by 11.
         ChangeHealth(unit, RoundedUp(by.amount * unit.m_uli.maxHealth));
     }},
    {"health", [](Unit& unit, const StatChange& by) { ChangeHealth(unit, by.health); }},
    {"movement",
     [](Unit& unit, const StatChange&) {
         // A counter rather than a flag, so several causes can hold the unit at the same time.
         // Each application adds one. The two calls after it make the unit stand still at once.
         ++unit.m_preventMovement;
         unit.SetMoving(false);
         unit.SetIdling(true);
     }},
};

// Applies one row of kTomeStats. The row is looked up once while reading, so TakeEffect doesn't
// compare names in battle.
class ChangeBaseStat final : public TomeEffect {
  public:
    TOME_EFFECT(ChangeBaseStat)
    void ReadValues(Values& values) override {
        std::string name;
        values.Read("stat", name);
        const Stat* stat = std::ranges::find(kTomeStats, name, &Stat::name);
        // An unknown name becomes null, never the end of the table, which must not be
        // dereferenced. TakeEffect then changes nothing and reports that it is done. Copies may
        // share the pointer, as the table is static.
        m_stat = stat == std::end(kTomeStats) ? nullptr : stat;
        values.Read("removeAfterApplying", m_removeAfterApplying);
        // Matters to the "health" row alone, as the factor on the damage just dealt: 0.5 with
        // damage of 50 gives 25. A negative factor takes health away.
        values.Read("constant", m_constantFactor);
    }
    bool TakeEffect(Unit* unit, std::optional<float> damage) const override {
        if (!m_stat) return true;
        m_stat->change(*unit, {m_amount, m_tomeId, ShareOf(damage, m_constantFactor)});
        return m_removeAfterApplying;
    }

  private:
    const Stat* m_stat = nullptr;
    bool m_removeAfterApplying = true;
    float m_constantFactor = 1;
};

/// Takes back what the same tome has given.
class RemoveTomeStatChange final : public TomeEffect {
  public:
    TOME_EFFECT(RemoveTomeStatChange)
    void ReadValues(Values& values) override {
        values.Require("stat", m_stat);
        values.Read("removeAfterApplying", m_removeAfterApplying);
    }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        // "defense" was filed in two lists, so it has to leave both. The tome id must be the one
        // under which ChangeBaseStat filed it.
        if (m_stat == "defense") {
            unit->m_reduceMeleeDamageMultipliers.RemoveIfExists(m_tomeId);
            unit->m_reduceRangedDamageMultipliers.RemoveIfExists(m_tomeId);
        } else if (m_stat == "attackPower") {
            unit->m_attackPowerMultipliers.RemoveIfExists(m_tomeId);
        } else if (m_stat == "speed") {
            unit->m_movementSpeedModifiers.RemoveIfExists(m_tomeId);
        } else {
            // Any other stat is left as it is, and the effect ends whatever removeAfterApplying
            // says.
            return true;
        }
        return m_removeAfterApplying;
    }

  private:
    std::string m_stat;
    bool m_removeAfterApplying = true;
};

/// Holds while the unit has little health.
class LowHealthEffect : public TomeEffect {
  public:
    // A subclass with its own ReadValues has to call this one too, as BuffAttackOnDamage does.
    // Otherwise its threshold stays at the default of 0.5.
    void ReadValues(Values& values) override { values.ReadLeniently("hpThreshold", m_healthThreshold); }

  protected:
    bool IsLow(const Unit* unit) const {
        // The threshold itself counts as low: with 0.5, a unit at 50 of 100 is low.
        return m_healthThreshold >= unit->m_uli.health / unit->m_uli.maxHealth;
    }
};

// Follows the health both ways: the bonus comes when the unit is low and goes when it has
// recovered.
class BuffAttackOnDamage final : public LowHealthEffect {
  public:
    TOME_EFFECT(BuffAttackOnDamage)
    void ReadValues(Values& values) override {
        LowHealthEffect::ReadValues(values);
        values.Read("hasSpeedBuff", m_hasSpeedBuff);
    }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        Change(unit->m_attackPowerMultipliers, IsLow(unit));
        if (m_hasSpeedBuff) Change(unit->m_movementSpeedModifiers, IsLow(unit));
        // Must stay on the unit, because a later call has to take the bonus back after healing.
        return false;
    }

  private:
    void Change(FloatArrayWithIDs& modifiers, bool isLow) const {
        // Replacing keeps repeated calls while low from adding up. The removal also runs for units
        // that were never low, so it has to put up with a missing entry.
        if (isLow) {
            modifiers.AddOrReplace(m_amount, m_tomeId);
        } else {
            modifiers.RemoveIfExists(m_tomeId);
        }
    }
    bool m_hasSpeedBuff = false;
};

// Unlike BuffAttackOnDamage this happens once. It waits for the first call that finds the unit
// low, gives the speed and is done, so later healing doesn't take the speed back.
class BuffSpeedOnDamage final : public LowHealthEffect {
  public:
    TOME_EFFECT(BuffSpeedOnDamage)
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        if (!IsLow(unit)) return false;
        unit->m_movementSpeedModifiers.AddOrReplace(m_amount, m_tomeId);
        return true;
    }
};

class ApplySelfDamage final : public TomeEffect {
  public:
    TOME_EFFECT(ApplySelfDamage)
    void ReadValues(Values& values) override {
        values.Read("constant", m_constant);
        values.Read("removeAfterApplying", m_removeAfterUse);
    }
    bool TakeEffect(Unit* unit, std::optional<float> damage) const override {
        // Goes through Damage, with nobody named as the one who deals it, whereas the "health"
        // stat changes the number directly. The factor is 0 by default, so data has to give
        // "constant" for the unit to lose anything.
        unit->Damage(ShareOf(damage, m_constant), nullptr, DamageType::Melee);
        return m_removeAfterUse;
    }

  private:
    float m_constant = 0;
    bool m_removeAfterUse = true;
};

// --- Immunities

constexpr int kForbiddenBuffs[] = {BuffTag::CONDITION_TAG_ID, BuffTag::SLOWED_TAG_ID, BuffTag::STUN_TAG_ID,
                                   BuffTag::CHARM_TAG_ID};

/// Lets nothing harm the unit.
class AddImmunity final : public TomeEffect {
  public:
    TOME_EFFECT(AddImmunity)
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        // Filed under the tome id, like the force immunity and the tags below, so that
        // RemoveImmunity can withdraw this tome's share and leave that of others.
        unit->m_reduceAllTypeDamageMultipliers.AddOrReplace(1, m_tomeId);
        unit->m_immunities.AddForceImmunityRate(1, m_tomeId);
        // This turns away buffs to come. Nothing here removes those that the unit already has.
        for (const int tag : kForbiddenBuffs)
            unit->AddBuffIgnoreTag(tag, m_tomeId);
        return true;
    }
};

// The mirror of AddImmunity: whatever is added there has to be taken back here, under the same id.
// Both walk kForbiddenBuffs, so a new tag in that list is covered on both sides.
class RemoveImmunity : public TomeEffect {
  public:
    TOME_EFFECT(RemoveImmunity)
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        unit->m_reduceAllTypeDamageMultipliers.RemoveIfExists(m_tomeId);
        unit->m_immunities.RemoveForceImmunityRate(m_tomeId);
        for (const int tag : kForbiddenBuffs)
            unit->RemoveBuffIgnoreTag(tag, m_tomeId);
        return true;
    }
};

class ClearAllImmunities final : public RemoveImmunity {
  public:
    TOME_EFFECT(ClearAllImmunities)
    bool TakeEffect(Unit* unit, std::optional<float> damage) const override {
        // This part takes back only what was filed under this effect's own tome id. The rates
        // below are cleared no matter who gave them.
        RemoveImmunity::TakeEffect(unit, damage);
        // Rates of 1 also keep buffs away. Only these operations end that as well.
        unit->m_immunities.AddStunImmunityRate(-unit->m_immunities.m_stunImmunityRate);
        // The amount to take away is the present rate itself, so that nothing of it remains.
        unit->m_immunities.RemoveDemoralizedImmunityRate(unit->m_immunities.m_demoralizedImmunityRate);
        unit->m_immunities.RemoveCharmImmunityRate(unit->m_immunities.m_charmImmunityRate);
        unit->m_immunities.RemoveMindControlImmunityRate(unit->m_immunities.m_mindControlImmunityRate);
        unit->m_immunities.RemoveBurnImmunityRate(unit->m_immunities.m_burnImmunityRate);
        unit->m_immunities.RemovePlagueImmunityRate(unit->m_immunities.m_plagueImmunityRate);
        unit->m_immunities.RemoveFreezeImmunityRate(unit->m_immunities.m_freezeImmunityRate);
        unit->m_immunities.RemoveFearImmunityRate(unit->m_immunities.m_fearImmunityRate);
        // Set directly, without an id, because the call above has only withdrawn this tome's own
        // force immunity.
        unit->m_immunities.m_forceImmunityRate = unit->m_abilityAndMovementSpeedDebuffResistance = 0;
        return true;
    }
};

// --- Buffs, abilities and their effects

class AddBuffToUnit final : public TomeEffect {
  public:
    TOME_EFFECT(AddBuffToUnit)
    void ReadValues(Values& values) override { values.Read("buffID", m_buffID); }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        // The summed amount travels as the custom value, so one buff id can serve tomes of
        // different levels.
        unit->m_buffManager->AddBuff(m_buffID, unit, {.customValue = m_amount});
        return true;
    }

  private:
    std::string m_buffID;
};

using KeyValues = OrderedMap<std::string, std::string>;

/// "key.value,key.value": the values of an effect that is made in the battle.
KeyValues ReadKeyValues(Values& values) {
    constexpr std::string_view kKey = "setKeyValues";
    KeyValues pairs;
    // A missing key is no fault and gives an empty list.
    const std::string* text = values.Find(kKey);
    if (!text) return pairs;
    for (const std::string& item : Split(*text, ',')) {
        const std::vector<std::string> parts = Split(item, '.');
        const std::string* known = pairs.Find(parts[0]);
        // An item needs a key and a value, and a key may come again only with the same value.
        // "a.1,b.2" gives a=1 and b=2, and "a.1,a.1" passes, but "a.1,a.2" is a fault. A fault
        // keeps the whole effect out of the table, since AddEffect checks for it.
        if (parts.size() < 2 || (known && *known != parts[1])) {
            values.AddFault(kKey, *text);
            break;
        }
        pairs.Set(parts[0], parts[1]);
    }
    return pairs;
}

// Builds in battle the same kind of object that data definitions are, so abilities can take
// either.
const Data::EffectDataObject* MakeEffectData(std::string id, std::string type, KeyValues values) {
    auto* data = New<Data::EffectDataObject>();
    data->effectID = std::move(id);
    data->effectType = std::move(type);
    data->values = std::move(values);
    data->GetSortOrder();
    return data;
}

/// Gives the unit an ability of the data, or one with an effect that is as strong as the tomes.
class AddAbilityToUnit final : public TomeEffect {
  public:
    TOME_EFFECT(AddAbilityToUnit)
    void ReadValues(Values& values) override {
        values.Read("cooldown", m_cooldown);
        values.Read("effect", m_effectType);
        values.Read("abilityId", m_abilityId);
        values.Read("activationType", m_activationType);
        values.Read("triggerTypes", m_triggerTypes);
        m_keyValues = ReadKeyValues(values);
        // TakeEffect sets this key itself from the summed amount, so data must not give it as
        // well.
        if (m_keyValues.Contains("potency")) values.AddFault("setKeyValues", "potency");
        // Parsed into the base class's field, while the text stays among the key values and
        // reaches the new effect too. Text that is no number is a fault.
        if (const std::string* probability = m_keyValues.Find("applyProbability")) {
            m_probability = ParseFloat(*probability);
            if (!m_probability) values.AddFault("applyProbability", *probability);
        }
    }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        // Without an effect type the ability comes ready-made from the data. An unknown id adds
        // nothing and ends the effect. Of the activation types only kAtOnce counts on this path.
        if (m_effectType.empty()) {
            const Data::AbilityDataObject* data = UnitDatabase::GetAbilityData(m_abilityId);
            if (!data) return true;
            const Ref<Ability> ability = New<Ability>(unit, data);
            if (m_activationType == kAtOnce) ability->UseAbility();
            unit->m_abilities.push_back(ability);
            return true;
        }
        // The amount goes into the values and into the id, so effects of different strength get
        // different ids: "Spark" with the text "1.5" becomes "Spark_1.5".
        const std::string potency = FloatText(m_amount);
        // A copy, because the method is const and a further use must start from the values that
        // were read.
        KeyValues values = m_keyValues;
        values.Set("potency", potency);
        const Ref<Ability> ability =
            New<Ability>(unit, m_cooldown, MakeEffectData(m_effectId + "_" + potency, m_effectType, values));
        ability->m_ignoreSpeedMultiplier = true;
        Activate(unit, ability);
        unit->m_abilities.push_back(ability);
        return true;
    }

  private:
    // The numbers are those that data writes, 1 to 4, so neither the order nor the start may
    // change.
    enum Activation { kOnDamage = 1, kOnDeath, kAlways, kAtOnce };  // else on its cooldown

    void Activate(Unit* unit, Ability* ability) const {
        // A range check that relies on the numbers being consecutive. The default 0, or a number
        // such as 5, leaves the flag off and registers the ability with none of the lists below.
        ability->m_trigger = m_activationType >= kOnDamage && m_activationType <= kAtOnce;
        if (m_activationType == kOnDamage) unit->AddDamageAbility(Trigger(ability));
        if (m_activationType == kOnDeath) unit->AddDeathAbility(Trigger(ability));
        if (m_activationType == kAlways) unit->AddAlwaysTriggerAbility(ability);
        if (m_activationType == kAtOnce) ability->UseAbility();
    }
    // Turns the words from data into flags. They are used for damage and death; for the other
    // activations triggerTypes has no effect. Without any words all flags are false.
    AbilityTrigger Trigger(Ability* ability) const {
        const auto has = [this](std::string_view word) {
            return std::ranges::count(m_triggerTypes, word) > 0;
        };
        return {.m_ability = ability,
                .m_melee = has("onMelee"),
                .m_ranged = has("onRanged"),
                .m_condition = has("onCondition"),
                .m_buff = has("onBuff"),
                .m_any = has("any")};
    }

    float m_cooldown = 0;
    std::string m_effectType, m_abilityId;
    int m_activationType = 0;
    std::vector<std::string> m_triggerTypes;
    KeyValues m_keyValues;
};

/// Adds an effect to all abilities of some kinds.
class AddEffectForAbility final : public TomeEffect {
  public:
    TOME_EFFECT(AddEffectForAbility)
    void ReadValues(Values& values) override {
        values.Read("affectedEffectAbilities", m_affected);
        values.Read("addEffectId", m_newId);
        values.Read("addEffectType", m_newType);
        values.Read("addedEffectId", m_knownId);
        m_keyValues = ReadKeyValues(values);
    }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        // An id of an existing effect wins over the description of a new one; if that id is
        // unknown, nothing happens. All abilities of the unit get the same object, and the Ref
        // holds it during the loop.
        const Ref<const Data::EffectDataObject> added =
            m_knownId.empty() ? NewEffect() : UnitDatabase::GetEffectData(m_knownId);
        if (!added) return true;
        // Walks over a copy, so the loop stays valid even if the unit's own list changes on the
        // way.
        const std::vector<Ref<Ability>> abilities = unit->m_abilities;
        for (const Ref<Ability>& ability : abilities)
            ability->AddEffectBeside(m_affected, added);
        return true;
    }

  private:
    /// "value" among its values stands for the amount.
    const Data::EffectDataObject* NewEffect() const {
        const std::string amount = FloatText(m_amount);
        KeyValues values;
        // With "damage.value,radius.3" and an amount written as "12", the new effect gets
        // damage=12 and radius=3. Only a value that is exactly "value" is replaced.
        for (const auto& [key, value] : m_keyValues)
            values.Set(key, value == "value" ? amount : value);
        return MakeEffectData(m_newId + amount, m_newType, std::move(values));
    }

    std::set<std::string> m_affected;
    std::string m_newId, m_newType, m_knownId;
    KeyValues m_keyValues;
};

class TomeRemoveAbilities final : public TomeEffect {
  public:
    TOME_EFFECT(TomeRemoveAbilities)
    void ReadValues(Values& values) override { values.Read("removeAbilities", m_abilities); }
    bool TakeEffect(Unit* unit, std::optional<float>) const override {
        for (const std::string& name : m_abilities) {
            // The count is needed below: a unit that loses two AssassinVanish gets two of the
            // replacement, and one that had none gets none. If the replacement is not in the data,
            // the removal still stands.
            const int removed = unit->RemoveAbility(name);
            if (name != "AssassinVanish") continue;
            const Data::AbilityDataObject* other =
                UnitDatabase::GetAbilityData("AssassinVanishWithStealthTome");
            for (int i = 0; i < removed && other; ++i)
                unit->m_abilities.push_back(New<Ability>(unit, other));
        }
        return true;
    }

  private:
    std::vector<std::string> m_abilities;
};

// A class has to be listed here before data can name it. LowHealthEffect is absent because it is
// abstract: it has no GetCopy.
constexpr Maker<TomeEffect> kEffects[] = {
    MakerOf<TomeEffect, AddAbilityToUnit>(),     MakerOf<TomeEffect, AddBuffToUnit>(),
    MakerOf<TomeEffect, AddEffectForAbility>(),  MakerOf<TomeEffect, AddImmunity>(),
    MakerOf<TomeEffect, ApplySelfDamage>(),      MakerOf<TomeEffect, BuffAttackOnDamage>(),
    MakerOf<TomeEffect, BuffSpeedOnDamage>(),    MakerOf<TomeEffect, ChangeBaseStat>(),
    MakerOf<TomeEffect, ClearAllImmunities>(),   MakerOf<TomeEffect, RemoveImmunity>(),
    MakerOf<TomeEffect, RemoveTomeStatChange>(), MakerOf<TomeEffect, TomeRemoveAbilities>(),
};

// The std::less<> in both maps allows a lookup by string_view without building a string.
struct Tables {
    /// By id; data may give effects of several types the same one.
    std::map<std::string, std::vector<Ref<TomeEffect>>, std::less<>> effects;
    // By id alone, so effects of different types under one id share a cooldown.
    std::map<std::string, std::vector<float>, std::less<>> cooldowns;
};

// Made on first use, so it doesn't depend on the order in which other static objects are set up.
Tables& AllTomes() {
    static Tables tables;
    return tables;
}

void AddEffect(const Data::TomeDataObject& tome, const Data::TomeEffectDataObject& data) {
    Values values(data.values);
    // The first definition of a type and id stays, and a repeated one is not parsed again.
    const bool isKnown = ParsedTomeEffectsTable::Find(data.effectType, data.effectID);
    // Null for a type that kEffects doesn't have as well as for a known effect. In both cases the
    // cooldown below is still read.
    if (TomeEffect* effect = isKnown ? nullptr : MakeByName(kEffects, data.effectType)) {
        effect->m_effectId = data.effectID;
        values.Read("value", effect->m_values);
        effect->ReadValues(values);
        // Checked after all reading and before filing, so a faulty effect is never found later.
        // Its cooldown is skipped too.
        if (!values.Fault().empty())
            return LogOnce(LogLevel::Error,
                           "tome " + tome.tomeId + ", effect " + data.effectID + ": " + values.Fault());
        AllTomes().effects[data.effectID].push_back(effect);
    }
    if (!values.Has("coolDown")) return;
    std::vector<float> cooldown;
    values.Read("coolDown", cooldown);
    // emplace leaves an existing entry alone, so here as well the first definition counts.
    AllTomes().cooldowns.emplace(data.effectID, std::move(cooldown));
}

}  // namespace

std::span<const Maker<TomeEffect>> TomeEffect::Classes() {
    return kEffects;
}

void ParsedTomeEffectsTable::AddTome(const Data::TomeDataObject& tome) {
    for (const Ref<Data::TomeEffectDataObject>& effect : tome.effects)
        if (effect) AddEffect(tome, *effect);
}

void ParsedTomeEffectsTable::Shutdown() {
    // Pointers that Find and FindCooldown have handed out must not be used after this. Effects
    // from MakeStacked are separate objects and don't depend on the tables.
    AllTomes() = {};
}

const TomeEffect* ParsedTomeEffectsTable::Find(std::string_view type, std::string_view effectId) {
    const auto effects = AllTomes().effects.find(effectId);
    if (effects == AllTomes().effects.end()) return nullptr;
    // One id can hold several types, so the id alone doesn't decide. Effects whose values were
    // faulty were never filed and are not found either.
    for (const Ref<TomeEffect>& effect : effects->second)
        if (effect->TypeName() == type) return effect;
    return nullptr;
}

const std::vector<float>* ParsedTomeEffectsTable::FindCooldown(std::string_view effectId) {
    const auto cooldown = AllTomes().cooldowns.find(effectId);
    // Points into the map. Its entries keep their place when more tomes are added, so the pointer
    // holds until Shutdown.
    return cooldown == AllTomes().cooldowns.end() ? nullptr : &cooldown->second;
}

TomeEffect* ParsedTomeEffectsTable::MakeStacked(const StackedTomeEffectDataObjects& stacked) {
    const TomeEffect* parsed = Find(stacked.effect->effectType, stacked.effect->effectID);
    if (!parsed) return nullptr;
    // The prototype is shared by all units, so the amount and the tome id may be written only to
    // the copy. The stacked effect must point to a definition, as it is read without a check.
    TomeEffect* effect = parsed->GetCopy();
    effect->m_amount = Sum(effect->m_values, stacked.levels);
    effect->m_tomeId = stacked.uniqueID;
    return effect;
}

float ParsedTomeEffectsTable::Sum(const std::vector<float>& byLevel, const std::vector<int>& levels) {
    // Needed before the clamp, whose upper bound would be -1 for an empty list, below its lower
    // bound.
    if (byLevel.empty()) return 0;
    float sum = 0;
    // Levels count from 0, and those outside the list take the nearest end. With the numbers 5, 8,
    // 12 and the levels 0, 2, 7 the sum is 5 + 12 + 12 = 29. The order of adding can affect the
    // rounding of a float sum.
    for (const int level : Backwards(levels))
        sum += byLevel[static_cast<size_t>(std::clamp(level, 0, static_cast<int>(byLevel.size()) - 1))];
    return sum;
}

}  // namespace Brindlemark
