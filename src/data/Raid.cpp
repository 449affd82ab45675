#include "data/Raid.h"

#include <functional>
#include <numeric>

#include "data/Clan.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Quests.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(RaidBattleModifierScalingConfig, DataObject, tier1, tier2, tier3)
RECORD_MEMBERS(RaidRules, DataObject, pveFeatureUnlockRank, maxRaidScoreLoss, raidWinScoreAmount,
               ratingThresholds, unitLevels, rewardRanks, minimumPlayerScale, modifierCount, modifierScaling,
               raidStartDays, raidStartOffsetMinute, raidDurationMinutes, starRatingRewardPenaltyOnLoss)
RECORD_MEMBERS(RaidConfig, RaidRules)
RECORD_MEMBERS(GlobalRaidConfig, RaidRules)
RECORD_MEMBERS(RaidRotationConfig, DataObject, raidIds)
RECORD_MEMBERS(Raid, DataObject, _id, name, description, portrait, raidType, battleDurationSeconds, levelName,
               healthPool, disabled, bossUnitHealth, bossUnitAttackPower)
RECORD_MEMBERS(RaidModifierData, EffectDataObject, targetingTypes, cooldown, primaryGameplayValue,
               secondaryGameplayValue, primaryValueUIType, secondaryValueUIType)
RECORD_MEMBERS(RaidEncounter, DataObject, _id, raidId, modifiers, end, start, bossLife, bossLifeDamage,
               runningNumber, seasonNumber)
RECORD_MEMBERS(RaidEncounterData, RaidEncounter, raidRewards)
RECORD_MEMBERS(RaidEncounterData::RewardData, DataObject, gachaName, damageThreshold)
RECORD_MEMBERS(GlobalRaidEncounterData, RaidEncounter, raidRewards, raidRewards2)
RECORD_MEMBERS(GlobalRaidEncounterData::RewardData, DataObject, LooseTier, WinTier, damageThreshold)
RECORD_MEMBERS(RaidParticipation, DataObject, damages, damage, lifeDamage, tries, rationsUsed, lastStart)
RECORD_MEMBERS(RaidRun, DataObject, _id, raidEncounterId, raidId, starRating, healthPool, healthPoolDamage,
               resultSent, bossDefeatedTimeStamp)
RECORD_MEMBERS(TeamRaidData, RaidRun, teamId, participants, playerAmountUsedForScaling)
RECORD_MEMBERS(TeamRaidData::ParticipationData, RaidParticipation, accumulatedArmorDamage)
RECORD_MEMBERS(PlayerRaidData, RaidRun, playerId, results, participants, topTries)
RECORD_MEMBERS(PlayerRaidData::ResultsData, RaidParticipation, playerId, accumulatedArmorDamage)
RECORD_MEMBERS(RaidState, DataObject, raid, raidLevel, activeRaid)
RECORD_MEMBERS(RaidData, RaidState, teamRaid, raidEncounter)
RECORD_MEMBERS(GlobalRaidData, RaidState, playerRaid, raidEncounter)
RECORD_MEMBERS(RaidClaimData, DataObject, newRaidData, claimReward, quests)
RECORD_MEMBERS(GlobalRaidClaimData, DataObject, newRaidData, claimReward, quests)
RECORD_MEMBERS(GRBTopClan, DataObject, name, clanTag, bannerID)
RECORD_MEMBERS(UnitBossDamageEntry, DataObject, unitGroupType, powerStonesOnUnit, unitLevel, damageAmount)
RECORD_MEMBERS(RaidBattleResultMetrics, DataObject, damagePerUnitGroup, timeToBreakArmor, forfeited,
               enemiesKilled)
RECORD_MEMBERS(RaidBattleResultMessage, DataObject, teamRaidId, damage, damageThresholdMet, metrics)
RECORD_MEMBERS(RaidBattleRequestResult, DataObject, raidData, playerResources, playerDamages)
RECORD_MEMBERS(GlobalRaidBattleRequestResult, DataObject, globalRaidData, playerResources, playerDamages)
RECORD_MEMBERS(RaidBattleResultResponse, DataObject, teamRaidUpdate)
RECORD_MEMBERS(GlobalRaidBattleResultResponse, DataObject, playerRaidUpdate, topDamagesLeaderboard,
               topTriesLeaderboard, bossLifeDamage, grbClanLeaderboard)
RECORD_MEMBERS(GlobalRaidLeaderBoardEntries, DataObject, data)
RECORD_MEMBERS(RaidLeaderboardEntry, DataObject, _id, raidScore, raidScoreCapEncounterNumber)
RECORD_MEMBERS(RaidLeaderboard, DataObject, seasonNumber, eraName, seasonEndTime, clans, entries)

// --- Star ratings and times

int RaidRules::GetStarRatingForRaidScore(int raidScore) const {
    const auto above = std::ranges::find_if(ratingThresholds, [&](int score) { return raidScore < score; });
    return static_cast<int>(above - ratingThresholds.begin());
}

float RaidRules::GetRaidScoreRatioToNextStarRankThreshold(int raidScore) const {
    int previous = 0;
    for (const int threshold : ratingThresholds) {
        if (raidScore < threshold)
            return static_cast<float>(raidScore - previous) / static_cast<float>(threshold - previous);
        previous = threshold;
    }
    return 1;
}

float RaidRules::GetModifierScaleValue(int modifier, int stars) const {
    using Tiers = RaidBattleModifierScalingConfig;
    static constexpr std::array kTiers = {&Tiers::tier1, &Tiers::tier2, &Tiers::tier3};
    if (!modifierScaling || modifier < 0 || modifier >= std::ssize(kTiers)) return 0;
    return AtStars((*modifierScaling).*kTiers[static_cast<size_t>(modifier)], stars);
}

DateTime RaidRules::GetNextRaidStartDateTime(const DateTime& now) const {
    constexpr int64_t kMinute = 600'000'000, kDay = 1440 * kMinute;
    const DateTime utc = now.ToUtc();
    const int64_t midnight = utc.Ticks() / kDay * kDay;
    const bool hasPassed = utc.Hour() * 60 + utc.Minute() > raidStartOffsetMinute;
    for (int day = hasPassed; day < hasPassed + 7; ++day) {
        const DateTime date = DateTime::FromTicks(midnight + day * kDay);
        const int weekday = date.DayOfWeek() ? date.DayOfWeek() : 7;
        if (std::ranges::count(raidStartDays, weekday) > 0)
            return date + TimeSpan{raidStartOffsetMinute * kMinute};
    }
    return utc;
}

DateTime RaidState::StartTime() const {
    return Encounter() ? Encounter()->start : DateTime();
}

DateTime RaidState::ResultsReady() const {
    return Encounter() ? Encounter()->end : DateTime();
}

DateTime RaidState::BattleLock() const {
    const int battle = raid ? raid->battleDurationSeconds : 0;
    return ResultsReady() - TimeSpan::FromSeconds(battle + WAITING_FOR_RESULTS_EXTRA_SECONDS);
}

DateTime RaidState::NextRaid(const RaidRules& rules, const DateTime& now) const {
    if (!Encounter()) return rules.GetNextRaidStartDateTime(now);
    return StartTime() >= now ? StartTime() : rules.GetNextRaidStartDateTime(ResultsReady());
}

// --- Battles

int64_t RaidParticipation::GetBestDamage() const {
    return damages->empty() ? 0 : std::ranges::max(*damages);
}

int64_t RaidParticipation::GetTotalDamage() const {
    if (damages.IsNull()) return damage;
    if (damages->size() <= COUNTED_TRIES)
        return std::accumulate(damages->begin(), damages->end(), int64_t{0});
    std::vector<int64_t> best = damages;
    std::ranges::sort(best, std::greater());
    return std::accumulate(best.begin(), best.begin() + COUNTED_TRIES, int64_t{0});
}

void RaidParticipation::AddDamage(double battleDamage) {
    std::vector<int64_t>& all = damages.Edit();
    const int64_t added = TruncToInt32(battleDamage);
    all.insert(std::ranges::upper_bound(all, added, std::greater()), added);
}

bool RaidRun::IsUpdatedBy(const RaidRun& newer) const {
    return _id == newer._id && Owner() == newer.Owner() && raidEncounterId == newer.raidEncounterId &&
           newer.healthPoolDamage >= healthPoolDamage;
}

TeamRaidData::ParticipationData* TeamRaidData::GetParticipationData(std::string_view player) const {
    const Ref<ParticipationData>* found = participants.Find(player);
    return found ? found->Get() : nullptr;
}

void TeamRaidData::UpdateParticipantData(std::string_view player, int rationsUsed, int lifeDamage,
                                         const std::vector<int64_t>& damages) const {
    ParticipationData* member = GetParticipationData(player);
    if (!member) return;
    member->rationsUsed = rationsUsed;
    member->lifeDamage = lifeDamage;
    member->damages = damages;
    member->damage = member->GetTotalDamage();  // by which the board is sorted
}

void TeamRaidData::UpdateData(const TeamRaidData& newer) {
    if (!IsUpdatedBy(newer)) return;
    healthPoolDamage = newer.healthPoolDamage;
    resultSent = newer.resultSent;
    for (const auto& [player, results] : newer.participants)
        participants.Set(player, results);
}

PlayerRaidData::Leaderboard PlayerRaidData::LeaderboardOf(const std::vector<Ref<ResultsData>>& entries) {
    Leaderboard board;
    for (const Ref<ResultsData>& entry : entries) {
        if (entry) board.Set(entry->playerId, entry);
    }
    return board;
}

void PlayerRaidData::UpdateData(const PlayerRaidData& newer) {
    if (!IsUpdatedBy(newer)) return;
    healthPoolDamage = newer.healthPoolDamage;
    resultSent = newer.resultSent;
    results = newer.results;
    participants = newer.participants;
    topTries = newer.topTries;
}

bool RaidState::HasParticipated(std::string_view playerId) const {
    const RaidParticipation* own = Own(playerId);
    return own && own->tries > 0;
}

int RaidState::ArmorOfBoss() const {
    return raid ? std::max(AtStars(raid->bossUnitHealth, StarRating()), 1) : 1;
}

float RaidState::ArmorLeft(std::string_view playerId) const {
    const RaidParticipation* own = Own(playerId);
    const float broken = own ? own->ArmorDamage() / static_cast<float>(ArmorOfBoss()) : 0;
    return broken > 0 ? std::max(1 - broken, 0.0f) : 1;
}

void RaidState::CutModifiers(const RaidRules& rules) const {
    if (!HasCompleteData()) return;
    std::vector<std::string>& modifiers = Encounter()->modifiers;
    const int all = static_cast<int>(modifiers.size());
    modifiers.resize(
        static_cast<size_t>(std::clamp(AtStars(rules.modifierCount, StarRating(), all), 0, all)));
}

// --- The clan raid

RaidRun* RaidData::Run() const {
    return teamRaid;
}

RaidEncounter* RaidData::Encounter() const {
    return raidEncounter;
}

RaidParticipation* RaidData::Own(std::string_view playerId) const {
    return teamRaid ? teamRaid->GetParticipationData(playerId) : nullptr;
}

int RaidData::RewardStars(const RaidRules& rules) const {
    const bool costsStar = rules.starRatingRewardPenaltyOnLoss && !BossHasBeenDefeated();
    return std::max(StarRating() - costsStar, 0);
}

// --- The global raid

RaidRun* GlobalRaidData::Run() const {
    return playerRaid;
}

RaidEncounter* GlobalRaidData::Encounter() const {
    return raidEncounter;
}

RaidParticipation* GlobalRaidData::Own(std::string_view) const {
    return playerRaid ? playerRaid->results.Get() : nullptr;
}

const GlobalRaidEncounterData::RewardData* GlobalRaidEncounterData::GetReward(std::string_view list,
                                                                              int tier) const {
    const std::vector<Ref<RewardData>>* rewards = raidRewards.Find(list);
    if (!rewards || tier < 1 || tier > std::ssize(*rewards)) return nullptr;
    return (*rewards)[static_cast<size_t>(tier) - 1];
}

std::array<GlobalRaidReward, 2> GlobalRaidData::RewardsOf(std::string_view playerId) const {
    const int last = static_cast<int>(Tiers().size());
    const int damageTier = GetRewardTier(playerId, RaidBoard::Damage);
    const int triesTier = GetRewardTier(playerId, RaidBoard::Tries);
    const auto reward = [&](std::string_view list, int tier, std::string_view source) -> GlobalRaidReward {
        const auto* found = raidEncounter ? raidEncounter->GetReward(list, tier) : nullptr;
        if (!found) return {"", source};
        return {BossHasBeenDefeated() ? found->WinTier : found->LooseTier, source};
    };
    const GlobalRaidReward common = reward("common", 1, "CR");
    if (damageTier == last && triesTier == last) return {common, {}};
    return {damageTier == last ? common : reward("damage", damageTier, "DL"),
            triesTier == last ? common : reward("tries", triesTier, "AL")};
}

}  // namespace Brindlemark::Data
