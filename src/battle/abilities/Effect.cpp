/*
 * Turns records of effects into working effects and holds the behaviour they share. GetEffect()
 * asks UnitDatabase for the class by the record's id; if there is none yet, MakePrototype() makes
 * one by its type name and reads its values, and the caller gets a copy. Initialize() then ties
 * the effect to its applier, target, buff and ability. Bad data leads to an EmptyEffect and a line
 * in the log, so the units still get an effect that can be applied.
 */
#include "battle/abilities/Effect.h"

#include <algorithm>
#include <unordered_map>

#include "battle/abilities/Ability.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "framework/Debug.h"

namespace Brindlemark {

// Gathers the tables of the effect families into one list, with the empty effect also under two
// old names.
std::vector<Maker<Effect>> AllEffects() {
    // Data may still name two that do nothing any more.
    std::vector<Maker<Effect>> all = {MakerOf<Effect, EmptyEffect>(),
                                      MakerOf<Effect, EmptyEffect>("UnholyLandEffect"),
                                      MakerOf<Effect, EmptyEffect>("IfAttackOverTresholdAddBuffToApplier")};
    for (const auto family :
         {AbilityControlEffects, AreaEffects,       AreaTargetEffects, BuffEffects,   ChainTargetEffects,
          ChannelEffects,        DamageEffects,     DeathEffects,      FilterEffects, ForceEffects,
          GrabEffects,           HealEffects,       ImmunityEffects,   JumpEffects,   LineTargetEffects,
          PickTargetEffects,     ProjectileEffects, SignatureEffects,  SpawnEffects,  SpecialTargetEffects,
          SpreadingEffects,      StatEffects,       TalentEffects,     TargetEffects, TeleportEffects,
          TransformEffects,      VisualEffects})
        all.insert(all.end(), family().begin(), family().end());
    return all;
}

// The table is built at the first call. Its keys are views, so the makers' names must outlive the
// list they came from, which is gone by then. If a name occurs twice, the first maker stays. An
// unknown type gives null.
Effect* MakeEffect(std::string_view type) {
    static const auto makers = [] {
        std::unordered_map<std::string_view, Effect* (*)()> byName;
        for (const Maker<Effect>& maker : AllEffects())
            byName.emplace(maker.name, maker.make);
        return byName;
    }();
    const auto maker = makers.find(type);
    return maker == makers.end() ? nullptr : maker->second();
}

namespace {

Effect* MakePrototype(const Data::EffectDataObject* data) {
    Effect* effect = MakeEffect(data->effectType);
    std::string fault;
    if (!effect) {
        fault = "there is no such type: " + data->effectType;
    } else {
        // The record comes first, so that ReadValues() can already use the id and the type. Faults
        // are gathered while reading and asked for once at the end.
        effect->ParseData(data);
        Values values(data->values);
        effect->ReadValues(values);
        fault = values.Fault();
    }
    if (fault.empty()) return effect;
    Debug::LogImportantLiveError("Tried to create effect of type " + data->effectID +
                                 ", failed to create the effect: " + fault);
    effect = New<EmptyEffect>();
    // The empty effect takes over the record's id, so it can be filed as the prototype for that
    // record.
    effect->ParseData(data);
    return effect;
}

/// The effects that are being made, from the innermost outwards: some have others.
struct Making {
    const Data::EffectDataObject* data;
    const Making* outer;
};
// Head of a list whose links live on the stack of the running GetEffect() calls; null when nothing
// is being made.
const Making* s_making = nullptr;

// Compares ids rather than addresses, so two records with the same id count as one. A link has no
// data when an empty effect is being made.
bool IsBeingMade(const Data::EffectDataObject& data) {
    for (const Making* making = s_making; making; making = making->outer)
        if (making->data && making->data->effectID == data.effectID) return true;
    return false;
}

}  // namespace

Effect* Effect::GetEffect(const Data::EffectDataObject* data, Unit* applier, Unit* target, Buff* applyingBuff,
                          Ability* applyingAbility, Projectile* projectile) {
    // If A makes B and B asks for A again, the inner A becomes an empty effect, which ends the
    // circle.
    if (data && IsBeingMade(*data)) {
        LogOnce(LogLevel::Error, "effect " + data->effectID + " would make itself again and again");
        data = nullptr;
    }
    // Must stay in scope until the return, because reading values, copying and Initialize() may
    // all ask for further effects. ScopedValue then puts the outer link back.
    const Making here{data, s_making};
    const ScopedValue making(s_making, &here);
    Effect* effect = data ? UnitDatabase::GetEffectClass(data->effectID) : New<EmptyEffect>();
    if (!effect) {
        Effect* prototype = MakePrototype(data);
        UnitDatabase::AddEffectClass(prototype);
        // The prototype itself isn't handed out, so what its users change doesn't reach later
        // copies.
        effect = prototype->GetCopy();
    }
    // Set before Initialize(), so that overrides can already use the projectile.
    effect->m_projectile = projectile;
    effect->Initialize(applier, target, applyingBuff, applyingAbility);
    return effect;
}

Effect* Effect::GetEffect(const std::string& id, const std::string& owner, Unit* applier, Unit* target,
                          Buff* applyingBuff, Ability* applyingAbility, Projectile* projectile) {
    const Data::EffectDataObject* data = UnitDatabase::GetEffectData(id);
    if (!data) LogOnce(LogLevel::Warning, owner + " has an unknown effect: " + id);
    // An unknown id arrives as null data, which gives an empty effect.
    return GetEffect(data, applier, target, applyingBuff, applyingAbility, projectile);
}

const Data::EffectDataObject* Effect::AddedEffectData(const Data::EffectDataObject& source,
                                                      const std::string& type) {
    auto* data = New<Data::EffectDataObject>();
    // A source "Fire" with the type "Burn" gives "Fire/Burn". The id has to differ, since
    // prototypes are looked up by it and a circle is recognized by it.
    data->effectID = source.effectID + "/" + type;
    data->effectType = type;
    data->values = source.values;
    data->GetSortOrder();
    return data;
}

void Effect::ParseData(const Data::EffectDataObject* data) {
    m_data = data;
    m_name = data->effectID;
    m_type = data->effectType;
    m_sortOrder = data->sortOrder;
}

void Effect::Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) {
    m_applier = applier;
    m_target = target;
    m_applyingBuff = applyingBuff;
    m_applyingAbility = applyingAbility;
    // Drawn anew at each call, so copies of one prototype don't share the id under which they file
    // what they give.
    m_effectUniqueID = BattleFight::GetUniqueEffectID();
}

// ApplyTo() and RemoveFrom() may change the list of targets, so it is walked by position.

void Effect::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    // The size is read again in each round, so targets added on the way are reached too.
    for (size_t i = 0; i < targets.size(); ++i)
        if (Unit* unit = Present(targets[i].unit)) ApplyTo(unit);
}

void Effect::Remove(TargetList& targets) {
    for (size_t i = 0; i < targets.size(); ++i)
        if (Unit* unit = Present(targets[i].unit)) RemoveFrom(unit);
}

// Asks only whether the unit was removed. Dead ones pass, which the effects that wake them rely
// on.
Unit* Effect::Present(Unit* unit) {
    return unit && !unit->m_removed ? unit : nullptr;
}

void Effect::SetApplier(Unit* applier) {
    m_applier = applier;
}

// Null without a buff or when no artifact gave it, so callers have to check.
Artifacts::ArtifactEffect* Effect::Artifact() const {
    return m_applyingBuff ? m_applyingBuff->m_applyingArtifact.Get() : nullptr;
}

// Drops the links to other objects, while the record and the values stay. Overrides call this as
// well as clearing their own links.
void Effect::Unlink() {
    m_applier = m_target = nullptr;
    m_projectile = nullptr;
    m_applyingBuff = nullptr;
    m_applyingAbility = nullptr;
    m_battleState = nullptr;
}

}  // namespace Brindlemark
