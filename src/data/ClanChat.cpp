#include "data/ClanChat.h"

#include "base/Factory.h"
#include "data/Members.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(ChatEventDataObject, DataObject, id, _id, type)
RECORD_MEMBERS(ChatEntryDataObject, ChatEventDataObject, ch, dt, active)
RECORD_MEMBERS(Message, ChatEntryDataObject, playerId, name, content, censored)
RECORD_MEMBERS(AdminMessage, ChatEntryDataObject, adminId, name, content)
RECORD_MEMBERS(MemberEvent, ChatEntryDataObject, playerId, name)
RECORD_MEMBERS(Apply, ChatEntryDataObject, applicationId, playerId, name, content, censored)
RECORD_MEMBERS(ApplicationAnswer, ChatEntryDataObject, applicationId, applierId, applierName, accepterId,
               accepterName)
RECORD_MEMBERS(InvitationAccepted, ChatEntryDataObject, invitationId, playerId, playerName, inviterId,
               inviterName)
RECORD_MEMBERS(MemberChange, ChatEntryDataObject, playerId, playerName, operatorId, operatorName)
RECORD_MEMBERS(Promoted, MemberChange, newRole)
RECORD_MEMBERS(Demoted, MemberChange, newRole)
RECORD_MEMBERS(Kicked, MemberChange, reason)
RECORD_MEMBERS(FragmentRequest, ChatEntryDataObject, playerId, playerName, unitGroup, donationsLeft,
               maxDonations, donors)
RECORD_MEMBERS(RaidResult, ChatEntryDataObject, teamRaidId, raidName, portrait, starRating, raidScoreDelta,
               raidScoreBefore, topDamager)
RECORD_MEMBERS(RaidResult::TopDamager, DataObject, playerId, name, lifeDamage, damage)
RECORD_MEMBERS(RaidStart, ChatEntryDataObject, teamRaidId, raidName, portrait, starRating)
RECORD_MEMBERS(PlayerMmrChange, ChatUpdateDataObject, mmrChange)
RECORD_MEMBERS(RaidPlayerUpdate, ChatUpdateDataObject, playerId, damage, damages, battleDamage, lifeDamage,
               rationsUsed, healthPoolDamage)
RECORD_MEMBERS(FragmentRequestUpdate, ChatUpdateDataObject, epochMs, donors, donationsLeft)
RECORD_MEMBERS(ChatHistory, DataObject, data)

int FragmentRequest::GetDonationCount(std::string_view playerId) const {
    const Ref<DonorData>* donor = donors.Find(playerId);
    return donor ? (*donor)->dons : 0;
}

void FragmentRequest::UpdateDonors(const Donors& news) {
    MergeDonors(donors, news);
}

ChatEventDataObject* ChatEventDataObject::ForDocument(const BsonReader& document) {
    static constexpr Maker<ChatEventDataObject> kinds[] = {
        MakerOf<ChatEventDataObject, Message>("message"),
        MakerOf<ChatEventDataObject, AdminMessage>("adminMessage"),
        MakerOf<ChatEventDataObject, Leave>("leave"),
        MakerOf<ChatEventDataObject, Join>("join"),
        MakerOf<ChatEventDataObject, Apply>("apply"),
        MakerOf<ChatEventDataObject, ApplicationAccepted>("applicationAccepted"),
        MakerOf<ChatEventDataObject, ApplicationDeclined>("applicationDeclined"),
        MakerOf<ChatEventDataObject, FragmentRequest>("fragmentRequest"),
        MakerOf<ChatEventDataObject, InvitationAccepted>("invitationAccepted"),
        MakerOf<ChatEventDataObject, Promoted>("promoted"),
        MakerOf<ChatEventDataObject, Demoted>("demoted"),
        MakerOf<ChatEventDataObject, Kicked>("kicked"),
        MakerOf<ChatEventDataObject, LeadershipChange>("leadershipChange"),
        MakerOf<ChatEventDataObject, ClanCreated>("created"),
        MakerOf<ChatEventDataObject, FragmentRequestUpdate>("fragmentRequestUpdate"),
        MakerOf<ChatEventDataObject, RemoveMessage>("removeMessage"),
        MakerOf<ChatEventDataObject, PlayerMmrChange>("playerMmrChange"),
        MakerOf<ChatEventDataObject, RaidPlayerUpdate>("raidPlayerUpdate"),
        MakerOf<ChatEventDataObject, RaidResult>("raidResult"),
        MakerOf<ChatEventDataObject, RaidStart>("raidStart")};
    BsonReader field = document;
    return field.Find("type") ? MakeByName(kinds, field.AsText().value_or("")) : nullptr;
}

}  // namespace Brindlemark::Data
