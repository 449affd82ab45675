/*
 * Turns the tomes a unit's group has learned into effects and sets them off during a battle.
 * InitializeGRBTomes stacks equal effects, makes one object for each stack and files it by
 * activation type; those with a cooldown go into the unit's own list, which UpdateCooldownTomes
 * counts down. TakeEffect returns true when an effect is spent, and it then leaves its list. Since
 * an effect may change the lists or remove the unit while it runs, the loops go from the last
 * entry and check again afterwards.
 */
#include "battle/units/UnitTomes.h"

#include <algorithm>

#include "base/Walk.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/TomeEffects.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "framework/Main.h"

namespace Brindlemark {

namespace {

using Stacked = StackedTomeEffectDataObjects;

/// Effects with the same id add up when their tomes are of one family.
std::vector<Stacked> StackTomeEffects(const std::array<Data::TomeDataObject*, 4>& tomes) {
    std::vector<Stacked> stacked;
    std::vector<std::string_view> families;  // of each of them
    for (const Data::TomeDataObject* tome : tomes) {
        if (!tome) continue;
        // One id for each tome. A stack keeps the id of the tome that opened it, also when later
        // tomes add their levels.
        const int id = BattleFight::GetUniqueEffectID();
        for (const Data::TomeEffectDataObject* effect : Backwards(tome->effects)) {
            if (!effect) continue;
            size_t place = 0;
            // Both family and effect id have to match. Two tomes of one family with levels 1 and 3
            // and the same effect give one stack with the levels 1 and 3; with different families
            // they give two stacks.
            while (place < stacked.size() &&
                   (families[place] != tome->family || stacked[place].effect->effectID != effect->effectID))
                ++place;
            if (place == stacked.size()) {
                stacked.push_back({effect, id, {}});
                families.push_back(tome->family);
            }
            stacked[place].levels.push_back(tome->tomeLevel);
        }
    }
    return stacked;
}

}  // namespace

void UnitTomes::InitializeTomesForBattle(UnitGroup* parentUnitGroup) {
    // The returned entries aren't needed here, since the effects are already filed in their lists.
    if (parentUnitGroup) InitializeGRBTomes(parentUnitGroup->m_tomesAttachedToGroup);
}

std::vector<EffectEntry> UnitTomes::InitializeGRBTomes(
    const std::map<int, Ref<Data::InventorySkill>>& skills) {
    // The lookup gets a copy, so the caller's map stays as it is.
    std::map<int, Ref<Data::InventorySkill>> learned = skills;
    const std::vector<Stacked> stacked =
        StackTomeEffects(UnitDatabase::GetTomeDataObjectsFromTomeIdentifiers(learned));
    std::vector<EffectEntry> entries;
    for (const auto& entry : Backwards(stacked)) {
        ITomeEffect* effect = ParsedTomeEffectsTable::MakeStacked(entry);
        // Effects that the table can't make are left out of both the lists and the result.
        if (!effect) continue;
        const std::string& activationType = entry.effect->effectActivationType;
        AddEffectToActivationTables(activationType, effect, entry);
        entries.push_back({effect, activationType});
    }
    return entries;
}

// A type that matches nothing here is filed nowhere, though InitializeGRBTomes still returns the
// effect to its caller.
void UnitTomes::AddEffectToActivationTables(const std::string& activationType, ITomeEffect* effect,
                                            const Stacked& entry) {
    if (activationType == "preInit") m_preMatchStartEffects.emplace_back(effect);
    if (activationType == "onInit") m_onMatchStartEffects.emplace_back(effect);
    if (activationType == "afterAttack") m_afterAttackEffects.emplace_back(effect);
    if (activationType == "afterDamage") m_afterDamageEffects.emplace_back(effect);

    const bool isShared = activationType == "decreasingCooldown";
    if (activationType != "coolDown" && !isShared) return;
    const std::vector<float>* byLevel = ParsedTomeEffectsTable::FindCooldown(entry.effect->effectID);
    if (!byLevel) return;
    float period = byLevel->front();
    if (isShared) {
        // More tomes make it come sooner: a first value of 12 with three stacked levels gives 4.
        // It can't divide by zero, as each stack is given a level when it is opened.
        period /= static_cast<float>(entry.levels.size());
    } else if (byLevel->size() > 1) {
        // With a single value in the table all levels share that one instead.
        period = ParsedTomeEffectsTable::Sum(*byLevel, entry.levels);
    }
    // Starts with the full period, so the effect first comes after one cooldown and not at once.
    m_unit.m_onCoolDownTomeEffects.push_back({effect, period, period});
}

void UnitTomes::ActivateAfterAttackTomeAbilities(std::optional<float> damageDealt) {
    VisitEach<Walk::FromLast>(m_afterAttackEffects, [&](const Ref<ITomeEffect>& effect) {
        // Looks the effect up by value, because its place may have changed while it ran.
        if (effect->TakeEffect(&m_unit, damageDealt)) std::erase(m_afterAttackEffects, effect);
    });
    CallEach<Walk::FromLast>(m_unit.m_callbacks.m_afterAttackCallbacks, &m_unit);
}

void UnitTomes::ActivateAfterDamage() {
    VisitEach<Walk::FromLast>(m_afterDamageEffects, [&](const Ref<ITomeEffect>& effect) {
        if (effect->TakeEffect(&m_unit, std::nullopt)) std::erase(m_afterDamageEffects, effect);
    });
}

void UnitTomes::UpdateCooldownTomes() {
    std::vector<CooldownTomeEffect>& effects = m_unit.m_onCoolDownTomeEffects;
    // The clamp means the multiplier can slow cooldowns or halt them at 0, but not speed them up.
    const float dt =
        Main::m_gameDeltaTime * std::clamp(m_unit.m_cooldownTomeEffectTimeMultiplier, 0.0f, 1.0f);
    for (size_t i = effects.size(); i-- > 0 && !m_unit.m_removed;) {
        if (i >= effects.size()) continue;
        effects[i].m_currentRemainingCooldown -= dt;
        if (effects[i].m_currentRemainingCooldown > 0) continue;
        // A reference of its own, so the effect outlives its run even if that clears the list. The
        // checks of i guard against a list that has become shorter.
        const Ref<ITomeEffect> effect = effects[i].m_tomeEffect;
        const bool isSpent = effect->TakeEffect(&m_unit, std::nullopt);
        if (i >= effects.size()) continue;
        if (isSpent) {
            effects.erase(effects.begin() + static_cast<ptrdiff_t>(i));
        } else {
            // Adds the period instead of setting it, so the overshoot isn't lost: -0.05 with a
            // period of 2 leaves 1.95.
            effects[i].m_currentRemainingCooldown += effects[i].m_coolDown;
        }
    }
}

void UnitTomes::Clear() {
    for (auto* effects :
         {&m_afterAttackEffects, &m_afterDamageEffects, &m_onMatchStartEffects, &m_preMatchStartEffects})
        effects->clear();
    m_unit.m_onCoolDownTomeEffects.clear();
}

}  // namespace Brindlemark
