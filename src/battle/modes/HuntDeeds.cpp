/*
 * Translates deaths and buffs into hunt deeds and reports them to HuntManager, which decides
 * whether a contract asks for them. Buffs are judged by their tags through one table, for a single
 * target as well as for several at once. Battles without a hunt manager are left out early.
 */
#include "battle/modes/HuntDeeds.h"

#include "battle/abilities/BuffManager.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

namespace {

/// Deeds of the player's units count in hunting battles.
bool IsHunting(const BattleFight* battle, const Unit* applier) {
    return battle && battle->m_huntManager && applier && !applier->m_enemy;
}

/// Enemies who can't get such a buff don't count.
bool Resists(const Unit* target, int tag) {
    // Only enemies can resist; a buff on the player's own units is not held back here.
    return target->m_enemy && (target->m_buffManager->HasIgnoreTag(tag) ||
                               target->m_immunities.GetEffectiveFreezeImmunityRate() >= 1);
}

/// What it is to give somebody a buff, and to give it to several at once.
struct BuffDeed {
    int tag;
    Data::HuntLogicTypes deed;
    // Absent for deeds that have no counterpart for several targets.
    std::optional<Data::HuntLogicTypes> several = {};
};

/// The first of the buff's tags decides that means something for the target.
const BuffDeed* DeedOf(const std::vector<int>& buffTags, const Unit* target) {
    using enum Data::HuntLogicTypes;
    static constexpr BuffDeed kDeeds[] = {{BuffTag::MIND_CONTROLLED_TAG_ID, MindControl},
                                          {BuffTag::BURN_TAG_ID, Burn, BurnMultiple},
                                          {BuffTag::FROZEN_CONDITION_TAG_ID, Freeze, FreezeMultiple},
                                          {BuffTag::PLAGUE_TAG_ID, Poison, PoisonMultiple},
                                          {BuffTag::SLOWED_TAG_ID, SlowDown}};
    // The order of the buff's tags decides, not that of the table. A resisted tag is passed over,
    // so a buff with burn and slowed tags can still count as SlowDown on an enemy that ignores
    // just burn.
    for (const int tag : buffTags) {
        const auto deed = std::ranges::find(kDeeds, tag, &BuffDeed::tag);
        if (deed != std::end(kDeeds) && !Resists(target, tag)) return deed;
    }
    return nullptr;
}

}  // namespace

void RegisterKillTriggers(Unit* killed, Unit* killer, bool instaKill, bool killWithReflect) {
    // A death without a killer goes on: reports with no source match no goal, but KillWhileSlowed
    // names whoever slowed the victim and can still count.
    if (!killed->m_battleState->m_huntManager || (killer && killer->m_enemy)) return;
    using enum Data::HuntLogicTypes;
    HuntManager::Report(killer, killed, Kill);
    if (instaKill) HuntManager::Report(killer, killed, InstaKill);
    if (killWithReflect) HuntManager::Report(killer, killed, KillWithReflect);
    // At most one of these three counts, frozen before plague before slowed. The victim must still
    // have its buffs when this is called.
    if (killed->m_buffManager->HasBuffWithTag(BuffTag::FROZEN_CONDITION_TAG_ID))
        HuntManager::Report(killer, killed, KillFrozen);
    else if (killed->m_buffManager->HasBuffWithTag(BuffTag::PLAGUE_TAG_ID))
        HuntManager::Report(killer, killed, KillPoison);
    else if (killed->m_buffManager->HasBuffWithTag(BuffTag::SLOWED_TAG_ID))
        HuntManager::Report(killed->m_buffManager->GetApplierOfBuff(BuffTag::SLOWED_TAG_ID), killed,
                            KillWhileSlowed);
}

void RegisterTriggersForBuffSpecialCases(const std::string& buffName, Unit* target, Unit* applier,
                                         bool buffDidApply) {
    if (!target->m_battleState || !target->m_battleState->m_huntManager) return;
    if (buffName == "DruidAttackBuff" && applier && !applier->m_enemy && buffDidApply)
        HuntManager::Report(applier, target, Data::HuntLogicTypes::Bless);
    // The roles are swapped: the player's unit is the buff's target but the doer of the deed, and
    // it counts when the buff did not take hold.
    if (buffName == "MushroomMindControlled" && !target->m_enemy && !buffDidApply)
        HuntManager::Report(target, applier, Data::HuntLogicTypes::WalkOnMindshrooms);
}

void RegisterBuffSingleTriggers(Unit* target, Unit* applier, const std::vector<int>& buffTags) {
    const BuffDeed* deed = IsHunting(target->m_battleState, applier) ? DeedOf(buffTags, target) : nullptr;
    // Slowing somebody who is slowed already is no new deed. This has to be asked before the new
    // buff is added, or the first slowing would look like a repeated one.
    const bool isSlowAlready = deed && deed->tag == BuffTag::SLOWED_TAG_ID &&
                               target->m_buffManager->HasBuffWithTag(BuffTag::SLOWED_TAG_ID);
    if (deed && !isSlowAlready) HuntManager::Report(applier, target, deed->deed);
}

void RegisterBuffMultipleTriggers(const std::vector<int>& buffTags, const std::vector<Ref<Unit>>& targets,
                                  Unit* applier) {
    // The battle is read from the applier, so there has to be one.
    if (!IsHunting(applier->m_battleState, applier)) return;
    int count = 0;
    const BuffDeed* last = nullptr;
    for (const Ref<Unit>& target : targets) {
        const BuffDeed* deed = DeedOf(buffTags, target);
        if (!deed) continue;
        last = deed;
        ++count;
    }
    // More than one hit implies that last is set. If a freeze meets three enemies and one resists,
    // FreezeMultiple is reported with an amount of 2. There is no single target to name, so none
    // is given.
    if (count > 1 && last->several) HuntManager::Report(applier, nullptr, *last->several, count);
}

}  // namespace Brindlemark
