/*
 * Lists which members make up the leaderboard records, each list headed by the class and its base.
 * The classes and their requests are declared in the header.
 */
#include "data/Leaderboards.h"

#include "data/Clan.h"
#include "data/Members.h"
#include "data/Player.h"

using Corbeline::DataObject;

namespace Brindlemark {

// A member that is added to a class has to be named in its list as well, or it stays outside the
// record.
RECORD_MEMBERS(ClanLeaderboardEntries, DataObject, seasonNumber, eraName, leaderboardMmr, seasonEndTime,
               clans)
RECORD_MEMBERS(PlayerLeaderboardEntries, DataObject, seasonNumber, eraName, leaderboardMmr, seasonEndTime,
               players, top5players)
RECORD_MEMBERS(LeaderboardMetas, DataObject, teamMetas, firstPlayerLeaderboardSeason,
               firstTeamLeaderboardSeason, firstRaidLeaderboardSeason)
RECORD_MEMBERS(LeaderboardMetas::Meta, DataObject, seasonNumber, eraName, seasonEndTime)
RECORD_MEMBERS(GrbClanLeaderboardEntry, DataObject, teamId, heartsClaimed)
RECORD_MEMBERS(GrbClanLeaderboardData, DataObject, clans, entries, eraName)
RECORD_MEMBERS(GrbClanLeaderboardMetas, DataObject, grbClanLeaderboardMeta)
RECORD_MEMBERS(GrbClanLeaderboardMetas::Meta, DataObject, eraName, eraNameUnique)

}  // namespace Brindlemark
