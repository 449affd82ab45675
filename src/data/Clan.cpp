#include "data/Clan.h"

#include <algorithm>

#include "base/Any.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "framework/ServerTime.h"

using Corbeline::ServerTime;

RECORD_MEMBERS(KickReason, Corbeline::DataObject, teamId, teamName, kickerName, reason)

namespace Brindlemark {

RECORD_MEMBERS(SeasonDonations, Corbeline::NoBase, seasonNumber, value)

void SeasonDonations::Add(int amount, int season) {
    if (seasonNumber > season) return;
    value = In(season) + amount;
    seasonNumber = season;
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(TeamDataObject, DataObject, id, uniqueTag, name, clanTag, bannerID, desc, joinType, location,
               joinReq, memberCount, mmr, raidScore, heartsClaimed, lastRaidEncounter, seasonDonations,
               members, NotWritten(playerIDToPlayerProfileIndex))
RECORD_MEMBERS(TeamMembership, DataObject, teamId, clanTag, joinDate, role, acceptorName, bannerId,
               seasonDonations)
RECORD_MEMBERS(TeamConfigDataObject, DataObject, creationCost, nameChangeCost, tagChangeCost,
               requiredCreationRank)
RECORD_MEMBERS(TeamBanDataObject, DataObject, playerId, clanId, reason, issueTime)
RECORD_MEMBERS(TeamList, DataObject, data)
RECORD_MEMBERS(TeamMembers, DataObject, members)
RECORD_MEMBERS(TeamCreationDataObject, DataObject, team, resources, raidData)
RECORD_MEMBERS(TeamUpdateDataObject, DataObject, team, resources)
RECORD_MEMBERS(TeamJoinDataObject, DataObject, team, raidData)
RECORD_MEMBERS(ClanUpdateDataObject, DataObject, clanUpdate, newClan, kicked, raidData)
RECORD_MEMBERS(TeamApplicationDataObject, DataObject, clanId, application, NotWritten(id),
               NotWritten(playerId), NotWritten(creationTime), NotWritten(rejected))
RECORD_MEMBERS(TeamApplicationList, DataObject, data)
RECORD_MEMBERS(TeamInviteDataObject, DataObject, _id, clanId, inviterId, inviteeId)
RECORD_MEMBERS(TeamInviteDataObject::InviteDatas, DataObject, invitors, clans)
RECORD_MEMBERS(TeamInviteList, DataObject, data)
RECORD_MEMBERS(PlayerSearchDataObject, DataObject, name, ratingBucket, status)
RECORD_MEMBERS(ReportingDataObject, DataObject, id, reason)

static int CurrentSeason() {
    return GameConfig::m_seasonConfig ? GameConfig::m_seasonConfig->seasonNumber : 0;
}

void TeamDataObject::IndexMembers() {
    OrderedMap<std::string, Ref<PlayerProfileData>> profiles;
    for (size_t i = members->size(); i-- > 0;) {
        const Ref<PlayerProfileData>& member = (*members)[i];
        if (!profiles.Contains(member->playerId)) profiles.Set(member->playerId, member);
    }
    playerIDToPlayerProfileIndex = std::move(profiles);
}

PlayerProfileData* TeamDataObject::FindMember(std::string_view playerId) const {
    const Ref<PlayerProfileData>* member = playerIDToPlayerProfileIndex->Find(playerId);
    return member ? member->Get() : nullptr;
}

void TeamDataObject::AddPlayerToTeam(PlayerProfileData* player) {
    if (!playerIDToPlayerProfileIndex.IsNull() && !FindMember(player->playerId)) {
        playerIDToPlayerProfileIndex.Edit().Set(player->playerId, player);
        members.Edit().emplace_back(player);
        mmr += player->mmr;
    }
    memberCount = static_cast<int>(members->size());
}

void TeamDataObject::RemovePlayerFromTeam(std::string_view playerID) {
    if (!playerIDToPlayerProfileIndex.IsNull()) playerIDToPlayerProfileIndex.Edit().Remove(playerID);
    std::vector<Ref<PlayerProfileData>>& list = members.Edit();
    const auto isThem = [&](const Ref<PlayerProfileData>& member) { return member->playerId == playerID; };
    const auto last = std::find_if(list.rbegin(), list.rend(), isThem);
    if (last != list.rend()) {
        mmr -= (*last)->mmr;
        list.erase(std::next(last).base());
    }
    memberCount = static_cast<int>(list.size());
}

int TeamDataObject::GetDonationValueInCurrentSeason() const {
    return seasonDonations.In(CurrentSeason());
}

void TeamDataObject::IncreaceSeasonDonationValue(int value) {
    seasonDonations.Add(value, CurrentSeason());
}

int TeamMembership::GetDonationValueInCurrentSeason() const {
    return seasonDonations.In(CurrentSeason());
}

void TeamMembership::IncreaceSeasonDonationValue(int value) {
    seasonDonations.Add(value, CurrentSeason());
}

// --- Applications and invitations

bool TeamApplicationDataObject::IsCooldownActive() const {
    return (ServerTime::UtcNow() - creationTime).TotalHours() < APPLICATION_COOLDOWN_HOURS;
}

DateTime TeamInviteDataObject::GetTimeStamp() const {
    // Ids begin with the second in which they were made.
    int64_t seconds = 0;
    for (size_t i = 0; i < 4; ++i)
        seconds = seconds << 8 | _id.bytes[i];
    return DateTime::FromUnixMilliseconds(seconds * 1000);
}

std::vector<TeamInviteDataObject::InviteData> TeamInviteDataObject::Resolve(
    const std::vector<Ref<TeamInviteDataObject>>& invites, const InviteDatas& answer) {
    std::vector<InviteData> resolved;
    for (const Ref<TeamInviteDataObject>& invite : invites) {
        const auto clan = std::find_if(answer.clans.rbegin(), answer.clans.rend(),
                                       [&](const auto& team) { return team->id == invite->clanId; });
        const auto inviter =
            std::find_if(answer.invitors.rbegin(), answer.invitors.rend(),
                         [&](const auto& player) { return player->playerId == invite->inviterId; });
        if (clan != answer.clans.rend() && inviter != answer.invitors.rend())
            resolved.push_back({invite->_id.Text(), *inviter, *clan});
    }
    return resolved;
}

// --- Errors

TeamError TeamErrors::GetError(const Any& error) {
    return ParseEnum<TeamError>(error.Get<std::string>()).value_or(TeamError::team_unknown_error);
}

}  // namespace Brindlemark::Data
