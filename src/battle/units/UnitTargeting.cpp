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

std::string GroupName(const Unit* unit) {
    return unit && unit->m_parent ? unit->m_parent->m_data->name : std::string();
}

HuntManager* ActiveHunt(const BattleFight* battle, int category) {
    HuntManager* hunt = battle ? battle->m_huntManager.Get() : nullptr;
    return hunt && hunt->CategorySetContains(category) ? hunt : nullptr;
}

/// Enemies who can't get such a buff don't count.
bool Resists(const Unit* target, int tag) {
    return target->m_enemy &&
           (target->m_buffManager->HasIgnoreTag(tag) || target->GetEffectiveFreezeImmunityRate() >= 1);
}

}  // namespace

void Unit::RegisterTriggersForBuffSpecialCases(const std::string& buffName, Unit* target, Unit* applier,
                                               bool buffDidApply) {
    HuntManager* hunt = ActiveHunt(m_battleState, 2);
    if (!hunt) return;
    if (buffName == "DruidAttackBuff" && applier && !applier->m_enemy && buffDidApply)
        hunt->ProgressTowardsHuntTrigger(GroupName(applier), GroupName(target), Data::HuntLogicTypes::Bless,
                                         1);
    if (buffName == "MushroomMindControlled" && !target->m_enemy && !buffDidApply)
        hunt->ProgressTowardsHuntTrigger(GroupName(target), GroupName(applier),
                                         Data::HuntLogicTypes::WalkOnMindshrooms, 1);
}

void Unit::RegisterBuffSingleTriggers(Unit* target, Unit* applier, const std::vector<int>& buffTags) {
    HuntManager* hunt = applier && !applier->m_enemy ? ActiveHunt(m_battleState, 1) : nullptr;
    if (!hunt) return;
    for (const int tag : buffTags) {
        if (Resists(target, tag)) continue;
        Data::HuntLogicTypes logic;
        switch (tag) {
            case BuffTag::MIND_CONTROLLED_TAG_ID:
                logic = Data::HuntLogicTypes::MindControl;
                break;
            case BuffTag::BURN_TAG_ID:
                logic = Data::HuntLogicTypes::Burn;
                break;
            case BuffTag::FROZEN_CONDITION_TAG_ID:
                logic = Data::HuntLogicTypes::Freeze;
                break;
            case BuffTag::PLAGUE_TAG_ID:
                logic = Data::HuntLogicTypes::Poison;
                break;
            case BuffTag::SLOWED_TAG_ID:
                if (target->m_buffManager->HasBuffWithTag(tag)) return;
                logic = Data::HuntLogicTypes::SlowDown;
                break;
            default:
                continue;
        }
        return hunt->ProgressTowardsHuntTrigger(GroupName(applier), GroupName(target), logic, 1);
    }
}

void Unit::RegisterBuffMultipleTriggers(const std::vector<int>& buffTags,
                                        const std::vector<Ref<Unit>>& targets, Unit* applier) {
    HuntManager* hunt = applier && !applier->m_enemy ? ActiveHunt(m_battleState, 1) : nullptr;
    if (!hunt) return;
    int count = 0, lastTag = 0;
    for (const Ref<Unit>& target : targets) {
        const auto tag = std::ranges::find_if(buffTags, [&](int t) { return !Resists(target, t); });
        if (tag == buffTags.end()) continue;
        ++count;
        lastTag = *tag;
    }
    if (count < 2) return;
    const auto report = [&](Data::HuntLogicTypes logic) {
        hunt->ProgressTowardsHuntTrigger(GroupName(applier), {}, logic, count);
    };
    if (lastTag == BuffTag::BURN_TAG_ID) report(Data::HuntLogicTypes::BurnMultiple);
    if (lastTag == BuffTag::PLAGUE_TAG_ID) report(Data::HuntLogicTypes::PoisonMultiple);
    if (lastTag == BuffTag::FROZEN_CONDITION_TAG_ID) report(Data::HuntLogicTypes::FreezeMultiple);
}

}  // namespace Brindlemark
