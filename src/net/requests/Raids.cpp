/*
 * Covers clan and global raids: fetching the current raid, starting a battle, sending its result,
 * claiming rewards and filling the leaderboards. Battles, results and claims share BattleOptions,
 * while fetching the raid queues under a tag of its own. A clan raid is named by teamRaidId and a
 * global one by playerRaidId. The two leaderboards are fetched one after the other, and the chain
 * goes on even if one does not arrive.
 */
#include "data/Raid.h"

#include "data/Level.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "net/UnsentResult.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static RequestOptions BattleOptions(const RequestCallbacks& callbacks) {
    // Tagged "resource" but waiting for "raid" too, so a battle does not start while the current
    // raid is still being fetched. These are the same tags that quest claims use.
    return FailuresOf(callbacks, "resource", {"raid", "gacha", "resource"});
}

HttpC* RaidData::CurrentRaid(const RequestCallbacks& callbacks) {
    // Waits just for other fetches of a raid, clan or global, as both use this tag.
    return GET(EndpointURL(ServerUrls::PVE_CURRENT_RAID), callbacks.ok,
               FailuresOf(callbacks, "raid", {"raid"}));
}

HttpC* GlobalRaidData::CurrentRaid(const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::GRB_CURRENT_RAID), callbacks.ok,
               FailuresOf(callbacks, "raid", {"raid"}));
}

HttpC* RaidClaimData::ClaimRaid(std::string_view teamRaidId, const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::PVE_CLAIM_RAID, {{"teamRaidId", teamRaidId}}), callbacks.ok,
               BattleOptions(callbacks));
}

HttpC* GlobalRaidClaimData::ClaimRaid(std::string_view playerRaidId,
                                      const std::array<GlobalRaidReward, 2>& rewards,
                                      const RequestCallbacks& callbacks) {
    // The array is spread over numbered keys that count from 1: rewards[0] becomes reward1 and
    // reward1Source. The order of the array therefore matters.
    URL* url = EndpointURL(ServerUrls::GRB_CLAIM_RAID, {{"playerRaidId", playerRaidId},
                                                        {"reward1", rewards[0].chest},
                                                        {"reward2", rewards[1].chest},
                                                        {"reward1Source", rewards[0].source},
                                                        {"reward2Source", rewards[1].source}});
    return GET(url, callbacks.ok, BattleOptions(callbacks));
}

HttpC* RaidBattleRequestResult::BeginBattle(std::string_view teamRaidId, int rationsUsed, bool premiumRation,
                                            const EventLevelUpdateData& armies,
                                            const RequestCallbacks& callbacks) {
    // The armies go in the body, while the active one is also named in the address, under the key
    // version.
    URL* url = EndpointURL(ServerUrls::PVE_GET_ENCOUNTER, {{"teamRaidId", teamRaidId},
                                                           {"rationsUsed", rationsUsed},
                                                           {"premiumRation", premiumRation},
                                                           {"version", armies.activeArmy}});
    return POST(url, armies.ToBSON(), callbacks.ok, BattleOptions(callbacks));
}

HttpC* GlobalRaidBattleRequestResult::BeginBattle(std::string_view playerRaidId, int rationsUsed,
                                                  const EventLevelUpdateData& armies,
                                                  const RequestCallbacks& callbacks) {
    // Takes no premium ration, unlike the clan raid; otherwise armies and version are sent in the
    // same way.
    URL* url = EndpointURL(
        ServerUrls::GRB_GET_RAID_ENCOUNTER,
        {{"playerRaidId", playerRaidId}, {"rationsUsed", rationsUsed}, {"version", armies.activeArmy}});
    return POST(url, armies.ToBSON(), callbacks.ok, BattleOptions(callbacks));
}

HttpC* RaidBattleResultMessage::SendToClanRaid(const RequestCallbacks& callbacks) const {
    // Kept like a match result, but with BattleOptions, so it waits for the three resource tags
    // and not for everything.
    return UnsentResult::Keep(POST(EndpointURL(ServerUrls::PVE_SEND_ENCOUNTER_RESULT), ToBSON(), callbacks.ok,
                                   BattleOptions(callbacks)));
}

HttpC* RaidBattleResultMessage::SendToGlobalRaid(const RequestCallbacks& callbacks) const {
    return UnsentResult::Keep(POST(EndpointURL(ServerUrls::GRB_SEND_ENCOUNTER_RESULT), ToBSON(), callbacks.ok,
                                   BattleOptions(callbacks)));
}

HttpC* GlobalRaidLeaderBoardEntries::GetFromServer(RaidBoard board, std::string_view encounterId,
                                                   const RequestCallbacks& callbacks) {
    // Anything other than Damage gets the board of tries.
    const std::string_view endpoint = board == RaidBoard::Damage ? ServerUrls::GET_TOP_DAMAGE_LEADERBOARD
                                                                 : ServerUrls::GET_TOP_TRIES_LEADERBOARD;
    return GET(EndpointURL(endpoint, {{"raidEncounterId", encounterId}}), callbacks.ok,
               FailuresOf(callbacks));
}

/// Puts a board into the player's run, if it comes.
static void FetchLeaderboard(GlobalRaidData* raid, RaidBoard board, const Delegate<void()>& then) {
    // The run is captured now, not read when the answer comes, so the entries land in the run they
    // were asked for even if raid->playerRaid has changed since.
    const auto fill = [run = raid->playerRaid, board, then](GlobalRaidLeaderBoardEntries* entries) {
        if (entries) {
            // A pointer to the member picks the list to fill: participants for damage, topTries
            // otherwise. Without entries, the old list stays as it was.
            auto place =
                board == RaidBoard::Damage ? &PlayerRaidData::participants : &PlayerRaidData::topTries;
            (*run).*place = PlayerRaidData::LeaderboardOf(entries->data);
        }
        // Runs with or without entries, since the next step hangs on it.
        then();
    };
    // Failure and error lead to the same next step as success. Without this, a lost answer would
    // leave the caller of FetchLeaderboards waiting for done.
    const auto goOn = [then] { then(); };
    GlobalRaidLeaderBoardEntries::GetFromServer(board, raid->raidEncounter->_id.Text(),
                                                {.ok = ReadAnswer<GlobalRaidLeaderBoardEntries>({raid, fill}),
                                                 .fail = {raid, goOn},
                                                 .error = {raid, goOn}});
}

void GlobalRaidData::FetchLeaderboards(const Delegate<void()>& done) {
    // The caller may pass an empty delegate, so it is tested here once for every way out.
    const auto finish = [done] {
        if (done) done();
    };
    // With incomplete data nothing is sent, and done runs before this method returns. This check
    // must stay first, as FetchLeaderboard reads the run and the encounter without testing them.
    if (!HasCompleteData()) return finish();
    // Built first but run second: damage is fetched, then tries, then finish is called.
    const auto fetchTries = [this, finish] { FetchLeaderboard(this, RaidBoard::Tries, {this, finish}); };
    FetchLeaderboard(this, RaidBoard::Damage, {this, fetchTries});
}

}  // namespace Brindlemark::Data
