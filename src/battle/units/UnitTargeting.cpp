#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

constexpr float kLineRadius = 5, kSearchRange = 100;

Vector2 FarEnd(const Unit& unit, Vector2 position) {
    return {unit.m_enemy ? -BattleFight::m_areaWidth : BattleFight::m_areaWidth, position.y};
}

bool IsFriendToSpare(const Unit& unit, const Unit& other) {
    return other.m_enemy == unit.m_enemy &&
           (other.unitFactionBitmap & unit.m_friendlyUnitFactionTargettingFilter) > 0;
}

bool IsCandidate(const Unit& unit, const Unit& other) {
    if (other.m_dead || IsFriendToSpare(unit, other)) return false;
    for (const std::string& tag : unit.m_data->ignoreUnitTags)
        if (!other.m_data->unitTags.contains(tag)) return false;
    return !other.m_buffManager->HasAnyIgnoreTag(unit.m_data->filterTargetingIgnoreBuffTagIds);
}

/// Whom to walk to: the first one straight ahead, else the nearest.
Unit* SearchSomebody(const Unit& unit, Vector2 position) {
    const auto& charmed = unit.m_charmerTargets;
    ucpSegmentQueryInfo ahead;
    if (ucpSpaceSegmentQueryFirst(position, FarEnd(unit, position), kLineRadius, unit.m_baseTargetingFilter,
                                  ahead)) {
        Unit* other = Unit::FromShape(ahead.shape);
        if (other &&
            (charmed.empty() || (IsCandidate(unit, *other) &&
                                 std::ranges::find(charmed, other->m_charmedTarget) == charmed.end())))
            return other;
    }
    ucpPointQueryInfo near;
    if (!ucpSpacePointQueryNearest(position, kSearchRange, unit.m_baseTargetingFilter, near)) return nullptr;
    Unit* other = Unit::FromShape(near.shape);
    if (!other || !IsCandidate(unit, *other)) return nullptr;
    return std::ranges::find(charmed, Ref<Unit>(other)) == charmed.end() ? other : nullptr;
}

}  // namespace

void Unit::GetTargetPos() {
    const Vector2 position = ucpBodyGetPos(m_cmb->body);
    if (m_backupTargeting < BACKUP_TICKS) {
        ++m_backupTargeting;
    } else {
        const Unit* somebody = SearchSomebody(*this, position);
        m_backupTarget = somebody ? ucpBodyGetPos(somebody->m_cmb->body) : FarEnd(*this, position);
        m_backupTargeting = 0;
    }
    // Those who are well ahead come closer by themselves.
    const float ahead = (m_enemy ? 1.0f : -1.0f) * (position.x - m_backupTarget.x);
    if (ahead > 0.55f * m_data->colliderSizeWidth) {
        m_targetPos = FarEnd(*this, position);
    } else {
        m_targetPos = m_backupTarget + (m_looseFormation ? Vector2(0) : m_formationPos);
    }
}

void Unit::GetTargetPosForUnitsWithTargetFilter() {
    if (m_backupTargeting < BACKUP_TICKS) {
        ++m_backupTargeting;
        return;
    }
    const Vector2 position = ucpBodyGetPos(m_cmb->body);
    std::array<ucpSegmentQueryInfo, 25> hits;
    const int count =
        ucpSpaceSegmentQuery(position, FarEnd(*this, position), kLineRadius, m_baseTargetingFilter, hits);
    const Unit* closest = nullptr;
    float best = std::numeric_limits<float>::max();
    for (int i = 0; i < count; ++i) {
        const Unit* other = FromShape(hits[static_cast<size_t>(i)].shape);
        if (!other || other->m_dead || IsFriendToSpare(*this, *other)) continue;
        const float distance = std::abs(ucpBodyGetPos(other->m_cmb->body).x - position.x);
        if (distance >= best) continue;
        best = distance;
        closest = other;
    }
    if (!closest)
        closest = TargetClosestFromCircleQuery::QueryForClosestUnit(
                      kSearchRange, m_baseTargetingFilter, position, m_enemy,
                      m_friendlyUnitFactionTargettingFilter, m_data->filterTargetingIgnoreBuffTagIds, this)
                      .unit;
    m_targetPos = m_backupTarget = closest ? ucpBodyGetPos(closest->m_cmb->body) : FarEnd(*this, position);
    m_backupTargeting = 0;
}

float Unit::GetTargetingRange() const {
    if (m_untimedForcedTarget && m_forcedTarget && !m_forcedTarget->m_dead && m_forcedTarget == m_target) {
        for (const Ref<Ability>& ability : m_abilities)
            if (ability->m_affectMoving) return ability->m_abilityRange;
    }
    return m_data->targetingRange + m_flatRangeModifiers;
}

bool Unit::AddBuff(const std::string& buffName, Unit* applier, float customDuration, bool useCustom) {
    BuffManager::Options options;
    if (useCustom) options.duration = customDuration;
    const bool applied = m_buffManager->AddBuff(buffName, applier, options);
    RegisterTriggersForBuffSpecialCases(buffName, this, applier, applied);
    return applied;
}

void Unit::AddBuffIgnoringTheFactTHatUnitMayBeDead(const std::string& buffName, Unit* applier) {
    m_buffManager->AddBuff(buffName, applier);
}

void Unit::RemoveBuff(const std::string& buffName) {
    m_buffManager->RemoveBuff(buffName);
}

void Unit::RemoveBuffWithTag(int tag) {
    m_buffManager->RemoveBuffsWithTag(tag);
}

namespace {

/// Deeds of the player's units count in hunting battles.
bool IsHunting(const BattleFight* battle, const Unit* applier) {
    return battle && battle->m_huntManager && applier && !applier->m_enemy;
}

/// Enemies who can't get such a buff don't count.
bool Resists(const Unit* target, int tag) {
    return target->m_enemy &&
           (target->m_buffManager->HasIgnoreTag(tag) || target->GetEffectiveFreezeImmunityRate() >= 1);
}

/// What it is to give somebody a buff, and to give it to several at once.
struct BuffDeed {
    int tag;
    Data::HuntLogicTypes deed;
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
    for (const int tag : buffTags) {
        const auto deed = std::ranges::find(kDeeds, tag, &BuffDeed::tag);
        if (deed != std::end(kDeeds) && !Resists(target, tag)) return deed;
    }
    return nullptr;
}

}  // namespace

void Unit::RegisterTriggersForBuffSpecialCases(const std::string& buffName, Unit* target, Unit* applier,
                                               bool buffDidApply) {
    if (!m_battleState || !m_battleState->m_huntManager) return;
    if (buffName == "DruidAttackBuff" && applier && !applier->m_enemy && buffDidApply)
        HuntManager::Report(applier, target, Data::HuntLogicTypes::Bless);
    if (buffName == "MushroomMindControlled" && !target->m_enemy && !buffDidApply)
        HuntManager::Report(target, applier, Data::HuntLogicTypes::WalkOnMindshrooms);
}

void Unit::RegisterBuffSingleTriggers(Unit* target, Unit* applier, const std::vector<int>& buffTags) {
    const BuffDeed* deed = IsHunting(m_battleState, applier) ? DeedOf(buffTags, target) : nullptr;
    const bool isSlowAlready = deed && deed->tag == BuffTag::SLOWED_TAG_ID &&
                               target->m_buffManager->HasBuffWithTag(BuffTag::SLOWED_TAG_ID);
    if (deed && !isSlowAlready) HuntManager::Report(applier, target, deed->deed);
}

void Unit::RegisterBuffMultipleTriggers(const std::vector<int>& buffTags,
                                        const std::vector<Ref<Unit>>& targets, Unit* applier) {
    if (!IsHunting(m_battleState, applier)) return;
    int count = 0;
    const BuffDeed* last = nullptr;
    for (const Ref<Unit>& target : targets) {
        const BuffDeed* deed = DeedOf(buffTags, target);
        if (!deed) continue;
        last = deed;
        ++count;
    }
    if (count > 1 && last->several) HuntManager::Report(applier, nullptr, *last->several, count);
}

}  // namespace Brindlemark
