/*
 * Turns the record of a buff into BuffData, and BuffData into a running Buff with three lists of
 * effects: for its start or a new stack, for its ticks and for its end. Create makes the effects
 * along with the buff, Apply runs the first list, Update counts the time and runs the second, and
 * Remove takes both back before it runs the third. Update and Remove share m_removed, so that a
 * buff that ends within its own tick is not ended twice.
 */
#include "battle/abilities/Buff.h"

#include <limits>

#include "battle/abilities/Effect.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/Unit.h"
#include "data/Abilities.h"
#include "framework/Main.h"

namespace Brindlemark {

BuffData::BuffData(const Data::BuffDataObject* data)
    : name(data->name),
      duration(data->duration),
      tickInterval(data->tickInterval),
      maxStacks(data->maxStacks),
      onApplyEffects(data->onApplyEffectIds),
      onTickEffects(data->onTickEffectIds),
      onRemoveEffects(data->onRemoveEffectIds) {
    Values values(data->values);
    values.Read("enemyOnly", enemyOnly);
    values.Read("keepTickTimerWhenStackingBuffs", keepTickTimerWhenStackingBuffs);
    values.Read("unending", unending);
    values.Read("allowDeadApply", allowDeadApply);
    values.Read("doNotRemoveOnUnitDeath", doNotRemoveOnUnitDeath);
    values.Read("doNotRemoveIfImmortal", doNotRemoveIfImmortal);
    values.Read("applyOnRemoveEffectsUponDeathRemoval", applyOnRemoveEffectsUponDeathRemoval);
    if (!values.Fault().empty()) LogWarning("buff " + name + ": " + values.Fault());
    if (data->tags.empty()) return;
    for (const std::string& tag : Split(data->tags, ',')) {
        tagsList.push_back(GetBuffTagIntID(tag));
        // Burn has the id 3 and so sets the value 8. A name that GetBuffTagIntID doesn't know has
        // the id 0 and sets bit 0, which belongs to no tag in BuffTag.
        tags |= 1 << tagsList.back();
    }
    condition = HasTag(BuffTag::CONDITION_TAG_ID);
}

int BuffData::GetBuffTagIntID(std::string_view buffTag) {
    // Has to keep the order of the enum in BuffTag, because the id is the place in this list plus
    // one: Burn stands at index 2 and gets 3, which is BURN_TAG_ID.
    constexpr std::string_view kNames[] = {"Condition",
                                           "MindControlled",
                                           "Burn",
                                           "Grounded",
                                           "Invisible",
                                           "Slowed",
                                           "Frozen",
                                           "Stun",
                                           "Plague",
                                           "ReversePlagueSlow",
                                           "OneHitDamageMultiplier",
                                           "Bleed",
                                           "ExtraPlague",
                                           "Fear",
                                           "Demoralized",
                                           "Charm",
                                           "Teleport"};
    const auto* name = std::ranges::find(kNames, buffTag);
    return name == std::end(kNames) ? 0 : static_cast<int>(name - kNames) + 1;
}

Buff::Buff(const BuffData* data, Unit* applier, Unit* target, float duration)
    : m_applier(applier),
      m_target(target),
      m_duration(duration),
      m_tickInterval(static_cast<float>(data->tickInterval)),
      m_maxStacks(data->maxStacks),
      m_name(data->name),
      m_tagsList(data->tagsList),
      m_tags(data->tags),
      doNotRemoveOnUnitDeath(data->doNotRemoveOnUnitDeath),
      m_doNotRemoveIfImmortal(data->doNotRemoveIfImmortal),
      applyOnRemoveEffectsUponDeathRemoval(data->applyOnRemoveEffectsUponDeathRemoval),
      m_rank(applier ? applier->m_uli.level : 0),
      m_unending(data->unending),
      m_condition(data->condition) {}

Buff* Buff::Create(const BuffData* data, Unit* applier, Unit* target, float duration) {
    Buff* buff = New<Buff>(data, applier, target, duration);
    buff->MakeEffects(data);
    return buff;
}

Buff* Buff::Create(const BuffData* data, Artifacts::ArtifactEffect* applier, Unit* target, float duration) {
    // The cast picks the overload for units, as a bare nullptr would fit the one for artifacts
    // just as well. That call makes the effects before m_applyingArtifact is set, so they can't
    // use the artifact while they are made.
    Buff* buff = Create(data, static_cast<Unit*>(nullptr), target, duration);
    buff->m_applyingArtifact = applier;
    return buff;
}

Buff* Buff::Create(const BuffData* data, BattleFight* state) {
    Buff* buff = Create(data, static_cast<Unit*>(nullptr), nullptr, data->duration);
    for (auto* effects : {&buff->m_onApplyEffects, &buff->m_onTickEffects, &buff->m_onRemoveEffects})
        for (const Ref<Effect>& effect : *effects)
            effect->m_battleState = state;
    return buff;
}

void Buff::MakeEffects(const BuffData* data) {
    const auto make = [this](const std::vector<std::string>& ids, std::vector<Ref<Effect>>& effects) {
        for (const std::string& id : ids)
            effects.push_back(Effect::GetEffect(id, "buff " + m_name, m_applier, m_target, this));
    };
    make(data->onApplyEffects, m_onApplyEffects);
    make(data->onTickEffects, m_onTickEffects);
    make(data->onRemoveEffects, m_onRemoveEffects);
}

void Buff::Destroy() {
    for (auto* effects : {&m_onApplyEffects, &m_onTickEffects, &m_onRemoveEffects})
        for (const Ref<Effect>& effect : *effects)
            effect->Destroy();
    Retire();
}

void Buff::Unlink() {
    m_onApplyEffects.clear();
    m_onTickEffects.clear();
    m_onRemoveEffects.clear();
    m_applier = m_target = nullptr;
    m_applyingArtifact = nullptr;
}

void Buff::RunEffects(const std::vector<Ref<Effect>>& effects, Vector3 from, bool takeBack) {
    TargetList targets{{m_target.Get(), Vector3(0), Vector3(0)}};
    // Goes by index and holds its own Ref, since an effect may end the buff and Unlink would then
    // empty this very list during the loop.
    for (size_t i = 0; i < effects.size(); ++i) {
        const Ref<Effect> effect = effects[i];
        effect->SetStacks(m_stacks);
        effect->Apply(from, Vector3(0), targets);
        if (takeBack) effect->Remove(targets);
    }
}

void Buff::Apply() {
    m_removed = false;
    if (m_stacks < m_maxStacks) ++m_stacks;
    // Must come before the effects, because they may move this clock themselves:
    // AddRandomVarianceToApplyingBuffTickrate sets it back, and a reset afterwards would undo
    // that.
    m_currentTime = 0;
    RunEffects(m_onApplyEffects, Vector3(0), false);
}

bool Buff::Update() {
    m_currentTime += Main::m_gameDeltaTime;
    m_duration -= Main::m_gameDeltaTime;
    const bool hasRunOut = m_duration <= 0 && !m_unending;
    // The end brings a last tick even if the interval isn't full. With a duration of 1, an
    // interval of 0.75 and 0.25 seconds per call, the third call ticks, and the fourth ticks
    // again, removes the buff and returns true. An interval of 0 ticks at each call.
    if (m_tickInterval > m_currentTime && !hasRunOut) return false;
    Tick();
    m_currentTime -= m_tickInterval;
    if (m_duration > 0 || m_unending || m_removed) return false;  // the tick may have killed the unit
    Remove();
    return true;
}

void Buff::Tick() {
    const bool hasBody = m_target && m_target->m_cmb;
    const Vector2 place = hasBody ? ChipmunkProWrapper::ucpBodyGetPos(m_target->m_cmb->body) : Vector2(0);
    RunEffects(m_onTickEffects, Vector3(place, 0), false);
}

void Buff::Remove(bool applyOnRemoveEffects) {
    m_removed = true;
    TargetList targets{{m_target.Get(), Vector3(0), Vector3(0)}};
    // Effects for ticks are taken back even if no tick has come yet. Those for the end are not in
    // this list, as RunEffects takes them back right after applying them.
    for (auto* effects : {&m_onApplyEffects, &m_onTickEffects}) {
        for (size_t i = 0; i < effects->size(); ++i) {
            const Ref<Effect> effect = (*effects)[i];
            effect->Remove(targets);
        }
    }
    if (applyOnRemoveEffects) RunEffects(m_onRemoveEffects, Vector3(0), true);
}

bool Buff::WorksOn() const {
    for (const auto* effects : {&m_onApplyEffects, &m_onTickEffects, &m_onRemoveEffects})
        if (std::ranges::any_of(*effects, [](const Ref<Effect>& effect) { return effect->WorksOn(); }))
            return true;
    return false;
}

void Buff::SetApplier(Unit* newApplier) {
    // Here the applier must not be null, unlike in the constructor, where a missing one gives rank
    // 0.
    m_applier = newApplier;
    m_rank = newApplier->m_uli.level;
    for (auto* effects : {&m_onApplyEffects, &m_onTickEffects, &m_onRemoveEffects})
        for (const Ref<Effect>& effect : *effects)
            effect->SetApplier(newApplier);
}

float Buff::GetDuration() const {
    return m_unending ? std::numeric_limits<float>::max() : m_duration;
}

}  // namespace Brindlemark
