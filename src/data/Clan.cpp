#include "data/Clan.h"

#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Season.h"

RECORD_MEMBERS(KickReason, Corbeline::DataObject, teamId, teamName, kickerName, reason)

namespace Brindlemark {

RECORD_MEMBERS(SeasonDonations, Corbeline::NoBase, seasonNumber, value)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(TeamDataObject, DataObject, id, uniqueTag, name, clanTag, bannerID, desc, joinType, location,
               joinReq, memberCount, mmr, raidScore, heartsClaimed, lastRaidEncounter, seasonDonations,
               members, NotWritten(playerIDToPlayerProfileIndex), NotWritten(online))
RECORD_MEMBERS(TeamMembership, DataObject, teamId, clanTag, joinDate, role, acceptorName, bannerId,
               seasonDonations)
RECORD_MEMBERS(TeamConfigDataObject, DataObject, creationCost, nameChangeCost, tagChangeCost,
               requiredCreationRank)
RECORD_MEMBERS(TeamBanDataObject, DataObject, playerId, clanId, reason, issueTime)
RECORD_MEMBERS(TeamCreationDataObject, DataObject, team, resources, raidData)
RECORD_MEMBERS(TeamUpdateDataObject, DataObject, team, resources)
RECORD_MEMBERS(TeamJoinDataObject, DataObject, team, raidData)
RECORD_MEMBERS(ClanUpdateDataObject, DataObject, clanUpdate, newClan, kicked, raidData)
RECORD_MEMBERS(TeamApplicationDataObject, DataObject, clanId, application, NotWritten(id),
               NotWritten(playerId), NotWritten(creationTime), NotWritten(rejected))
RECORD_MEMBERS(TeamInviteDataObject, DataObject, _id, clanId, inviterId, inviteeId)
RECORD_MEMBERS(TeamInviteDataObject::InviteDatas, DataObject, invitors, clans)
RECORD_MEMBERS(PlayerSearchDataObject, DataObject, name, ratingBucket, status)
RECORD_MEMBERS(ReportingDataObject, DataObject, id)

void TeamDataObject::IndexMembers() {
    OrderedMap<std::string, Ref<PlayerProfileData>> profiles;
    for (size_t i = members->size(); i-- > 0;) {
        const Ref<PlayerProfileData>& member = (*members)[i];
        if (!profiles.Contains(member->playerId)) profiles.Set(member->playerId, member);
    }
    playerIDToPlayerProfileIndex = std::move(profiles);
}

int TeamMembership::GetDonationValueInCurrentSeason() const {
    const bool isCurrent = seasonDonations.seasonNumber == GameConfig::m_seasonConfig->seasonNumber;
    return isCurrent ? seasonDonations.value : 0;
}

}  // namespace Brindlemark::Data
