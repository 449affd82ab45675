#include "meta/raids/RaidStatus.h"

#include "data/Player.h"
#include "data/Raid.h"
#include "data/SettingsRecords.h"
#include "framework/ServerTime.h"
#include "meta/raids/RaidKind.h"

namespace Brindlemark {

RaidSituation RaidSituation::Of(const RaidKind& kind, Data::PlayerData& player) {
    const Data::RaidState* raid = kind.State(player);
    return {.rules = kind.Rules(),
            .rank = player.rank,
            .needsClan = kind.mode == GameMode::PVE,
            .playerId = player.playerId,
            .owner = kind.Owner(player),
            .raid = raid,
            .unclaimed = kind.Unclaimed(player),
            .hasSeenEnd = raid && kind.HasSeen(&RaidKind::Seen::m_lastBossDeathAnimationSeen, *raid),
            .now = Corbeline::ServerTime::UtcNow()};
}

RaidStatus StatusOf(const RaidSituation& s) {
    using enum RaidStatus;
    if (!s.rules || s.rank < s.rules->pveFeatureUnlockRank) return LOCKED;
    const bool hasEnded = s.raid && s.raid->ResultsReady() <= s.now;
    const bool canClaim = !s.unclaimed.empty();
    // The boss goes before the chest comes.
    const RaidStatus claim = s.hasSeenEnd ? CLAIM_REWARD : RUNNING;
    if (s.needsClan && s.owner.empty()) {
        const bool hasFought = canClaim && s.raid && s.raid->HasParticipated(s.playerId);
        if (!hasFought) return NO_CLAN;
        return hasEnded ? claim : NO_CLAN_PREVIOUS_RAID_UNFINISHED;
    }

    const RaidStatus loading = s.failedLoads < kRaidLoads ? LOADING : NOT_AVAILABLE;
    const Data::RaidRun* run = s.raid ? s.raid->Run() : nullptr;
    if (!s.raid || (run && !s.raid->HasCompleteData())) return loading;
    if (!run || !s.raid->Own(s.playerId)) {
        const bool lacksRun = !run && s.raid->Encounter() && s.raid->StartTime() <= s.now;
        return lacksRun || s.raid->NextRaid(*s.rules, s.now) < s.now ? loading : WAITING_NEXT_RAID;
    }
    if (canClaim && run->Owner() != s.owner) return hasEnded ? claim : WAITING_NEXT_RAID;
    if (!hasEnded) {
        if (s.raid->BattleLock() < s.now) return WAITING_RESULTS;
        return s.isLessonDue && !s.raid->HasParticipated(s.playerId) ? TUTORIAL : RUNNING;
    }
    return canClaim ? claim : loading;
}

}  // namespace Brindlemark
