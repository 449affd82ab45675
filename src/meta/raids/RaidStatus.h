#pragma once

#include <string>

#include "base/DateTime.h"

namespace Brindlemark {

class RaidKind;

namespace Data {
class PlayerData;
class RaidRules;
class RaidState;
}  // namespace Data

/// What a raid means for the player right now.
enum class RaidStatus {
    NOT_AVAILABLE,
    LOCKED,
    NO_CLAN,
    WAITING_NEXT_RAID,
    TUTORIAL,
    RUNNING,
    WAITING_RESULTS,
    CLAIM_REWARD,
    LOADING,
    NO_CLAN_PREVIOUS_RAID_UNFINISHED  ///< the player fought in it, and has left the clan
};

/// All that a raid's status follows from.
struct RaidSituation {
    /// How it is now for a player.
    static RaidSituation Of(const RaidKind& kind, Data::PlayerData& player);

    const Data::RaidRules* rules = nullptr;
    int rank = 0;
    bool needsClan = false;
    std::string playerId;
    std::string owner;  ///< whose run it has to be; "" without a clan
    const Data::RaidState* raid = nullptr;
    std::string unclaimed;    ///< the run that has a reward to claim
    bool hasSeenEnd = false;  ///< of the boss in this run
    DateTime now;

    // What only the screen knows.
    int failedLoads = 0;  ///< one after the other
    bool isLessonDue = false;
};

constexpr int kRaidLoads = 3, kSecondsBetweenRaidLoads = 6;

RaidStatus StatusOf(const RaidSituation& situation);

}  // namespace Brindlemark
