#include "data/ClanChat.h"

#include <algorithm>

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

/// What "type" says, and the class.
struct Kind {
    std::string_view name;
    Maker<ChatEventDataObject> maker;
};
template <class T>
constexpr Kind KindOf(std::string_view name) {
    return {name, MakerOf<ChatEventDataObject, T>()};
}
static constexpr Kind kKinds[] = {KindOf<Message>("message"),
                                  KindOf<AdminMessage>("adminMessage"),
                                  KindOf<Leave>("leave"),
                                  KindOf<Join>("join"),
                                  KindOf<Apply>("apply"),
                                  KindOf<ApplicationAccepted>("applicationAccepted"),
                                  KindOf<ApplicationDeclined>("applicationDeclined"),
                                  KindOf<FragmentRequest>("fragmentRequest"),
                                  KindOf<InvitationAccepted>("invitationAccepted"),
                                  KindOf<Promoted>("promoted"),
                                  KindOf<Demoted>("demoted"),
                                  KindOf<Kicked>("kicked"),
                                  KindOf<LeadershipChange>("leadershipChange"),
                                  KindOf<ClanCreated>("created"),
                                  KindOf<FragmentRequestUpdate>("fragmentRequestUpdate"),
                                  KindOf<RemoveMessage>("removeMessage"),
                                  KindOf<PlayerMmrChange>("playerMmrChange"),
                                  KindOf<RaidPlayerUpdate>("raidPlayerUpdate"),
                                  KindOf<ClanChange>("clanChange"),
                                  KindOf<RaidResult>("raidResult"),
                                  KindOf<RaidStart>("raidStart")};

ChatEventDataObject* ChatEventDataObject::ForDocument(const BsonReader& document) {
    BsonReader field = document;
    if (!field.Find("type")) return nullptr;
    const auto kind = std::ranges::find(kKinds, field.AsText().value_or(""), &Kind::name);
    return kind == std::end(kKinds) ? nullptr : kind->maker.make();
}

std::string_view ChatEventDataObject::KindName() const {
    const auto kind = std::ranges::find(kKinds, TypeName(), [](const Kind& each) { return each.maker.name; });
    return kind == std::end(kKinds) ? "" : kind->name;
}

int FragmentRequest::GetDonationCount(std::string_view playerId) const {
    const Ref<DonorData>* donor = donors.Find(playerId);
    return donor ? (*donor)->dons : 0;
}

void FragmentRequest::UpdateDonors(const Donors& news) {
    MergeDonors(donors, news);
}

}  // namespace Brindlemark::Data
