#include "data/Clan.h"

#include <algorithm>

#include "base/Document.h"
#include "data/ClanChat.h"
#include "data/Donations.h"
#include "data/Leaderboards.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

static HttpC* AskForClan(URL* url, const RequestCallbacks& callbacks) {
    return GET(url, callbacks.ok, FailuresOf(callbacks));
}

static HttpC* Send(std::string_view endpoint, Bytes body, const RequestCallbacks& callbacks) {
    return POST(EndpointURL(endpoint), std::move(body), callbacks.ok, FailuresOf(callbacks));
}

// --- The clan

HttpC* TeamDataObject::CreateTeam(const RequestCallbacks& callbacks) const {
    return Send(ServerUrls::TEAM_CREATE, ToBSON(), callbacks);
}

HttpC* TeamSettingsDataObject::UpdateTeamSettings(const TeamDataObject& settings,
                                                  const RequestCallbacks& callbacks) {
    return Send(ServerUrls::TEAM_UPDATE, settings.ToBSON(), callbacks);
}

HttpC* TeamDataObject::GetRecommendedTeams(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_RECOMMENDED), callbacks);
}

HttpC* TeamDataObject::GetMany(const std::vector<std::string>& teamIds, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_GETMANY, {{"teamIds", URL::Escape(::Join(teamIds, ","))}}),
                      callbacks);
}

HttpC* TeamDataObject::GetTeam(std::string_view teamId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_GET, {{"teamId", teamId}}), callbacks);
}

HttpC* TeamDataObject::GetMembers(std::string_view teamId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_MEMBERS, {{"teamId", teamId}}), callbacks);
}

HttpC* TeamDataObject::JoinTeam(std::string_view teamId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_JOIN, {{"teamId", teamId}}), callbacks);
}

HttpC* TeamDataObject::LeaveTeam(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_LEAVE), callbacks);
}

// --- Its members

static HttpC* ChangeRole(std::string_view endpoint, std::string_view playerId, TeamRole role,
                         const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(endpoint, {{"playerId", playerId}, {"fromRole", static_cast<int>(role)}}),
                      callbacks);
}

HttpC* TeamDataObject::Promote(std::string_view playerId, TeamRole role, const RequestCallbacks& callbacks) {
    return ChangeRole(ServerUrls::TEAM_PROMOTE, playerId, role, callbacks);
}

HttpC* TeamDataObject::Demote(std::string_view playerId, TeamRole role, const RequestCallbacks& callbacks) {
    return ChangeRole(ServerUrls::TEAM_DEMOTE, playerId, role, callbacks);
}

HttpC* TeamDataObject::TransferLeadership(std::string_view playerId, TeamRole role,
                                          const RequestCallbacks& callbacks) {
    return ChangeRole(ServerUrls::TEAM_TRANSFELEADERSHIP, playerId, role, callbacks);
}

HttpC* TeamDataObject::Kick(std::string_view playerId, std::string_view reason,
                            const RequestCallbacks& callbacks) {
    return Send(ServerUrls::TEAM_KICK, WriteBson({{"reason", reason}, {"playerId", playerId}}), callbacks);
}

HttpC* TeamDataObject::AcknowledgeKick(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_KICK_ACKNOWLEDGE), callbacks);
}

HttpC* TeamDataObject::AcknowledgeApplicationApproval(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::APPLICATION_APPROVAL_ACKNOWLEDGE), callbacks);
}

// --- Searches

static HttpC* Find(std::string_view endpoint, std::string_view query, const RequestCallbacks& callbacks) {
    constexpr int kMost = 50;
    return AskForClan(EndpointURL(endpoint, {{"query", URL::Escape(query)}, {"limit", kMost}}), callbacks);
}

HttpC* TeamDataObject::FindTeam(std::string_view searchTerm, const RequestCallbacks& callbacks) {
    return Find(ServerUrls::TEAM_FIND, searchTerm, callbacks);
}

HttpC* TeamDataObject::FindPlayer(std::string_view query, const RequestCallbacks& callbacks) {
    return Find(ServerUrls::TEAM_FINDPLAYER, query, callbacks);
}

HttpC* TeamSearchDataObject::SearchTeam(const RequestCallbacks& callbacks) const {
    Document filters = Document::Fields{};
    if (!text.empty()) filters.Set("text", text);
    if (memberCountBucket != MemberCountBucket::any)
        filters.Set("memberCountBucket", EnumText(memberCountBucket));
    if (!location.empty()) filters.Set("location", location);
    if (ratingBucket != RatingBucket::any) filters.Set("ratingBucket", EnumText(ratingBucket));
    if (joinType != TeamDataObject::JoinType::Any) filters.Set("joinType", static_cast<int>(joinType));
    return Send(ServerUrls::TEAM_SEARCH, WriteBson(filters), callbacks);
}

HttpC* TeamSearchDataObject::SearchTeamByTag(std::string_view tag, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_SEARCH_BY_TAG, {{"query", URL::Escape(tag)}}), callbacks);
}

HttpC* PlayerSearchDataObject::SearchPlayer(const RequestCallbacks& callbacks) const {
    Document filters = Document::Fields{};
    if (!name.empty()) filters.Set("name", name);
    if (ratingBucket != RatingBucket::any) filters.Set("ratingBucket", EnumText(ratingBucket));
    if (status != ClanMemberShipStatus::irrelevant)
        filters.Set("inClan", status == ClanMemberShipStatus::inClan);
    return Send(ServerUrls::TEAM_PLAYERSEARCH, WriteBson(filters), callbacks);
}

HttpC* PlayerSearchDataObject::SearchPlayerByTag(std::string_view tag, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_PLAYERSEARCH_BY_TAG, {{"query", URL::Escape(tag)}}),
                      callbacks);
}

// --- Applications and invitations

HttpC* TeamApplicationDataObject::Apply(std::string_view clanId, std::string_view application,
                                        const RequestCallbacks& callbacks) {
    auto* record = New<TeamApplicationDataObject>();
    record->clanId = clanId;
    record->application = application;
    return Send(ServerUrls::TEAM_APPLY, record->ToBSON(), callbacks);
}

HttpC* TeamApplicationDataObject::CanApply(std::string_view clanId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_CAN_APPLY, {{"clanId", clanId}}), callbacks);
}

HttpC* TeamApplicationDataObject::GetPlayerApplications(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_GET_PLAYERAPPLICATIONS), callbacks);
}

HttpC* TeamApplicationDataObject::GetTeamApplications(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_GET_APPLICATIONS), callbacks);
}

HttpC* TeamApplicationDataObject::AcceptApplication(std::string_view applicationId,
                                                    const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_APPLY_ACCEPT, {{"applicationId", applicationId}}),
                      callbacks);
}

HttpC* TeamApplicationDataObject::DeclineApplication(std::string_view applicationId,
                                                     const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_APPLY_DECLINE, {{"applicationId", applicationId}}),
                      callbacks);
}

HttpC* TeamInviteDataObject::Invite(std::string_view inviteeId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_INVITE, {{"playerId", inviteeId}}), callbacks);
}

HttpC* TeamInviteDataObject::GetInvites(const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_INVITE_GET), callbacks);
}

HttpC* TeamInviteDataObject::GetInviteDatas(const std::vector<Ref<TeamInviteDataObject>>& invites,
                                            const RequestCallbacks& callbacks) {
    std::vector<std::string> ids;
    for (const Ref<TeamInviteDataObject>& invite : invites)
        ids.push_back(invite->_id.Text());
    return AskForClan(
        EndpointURL(ServerUrls::TEAM_INVITE_GETDATAS, {{"inviteIds", URL::Escape(::Join(ids, ","))}}),
        callbacks);
}

HttpC* TeamInviteDataObject::AcceptInvite(std::string_view inviteId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_INVITE_ACCEPT, {{"inviteId", inviteId}}), callbacks);
}

HttpC* TeamInviteDataObject::DeclineInvite(std::string_view inviteId, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_INVITE_DECLINE, {{"inviteId", inviteId}}), callbacks);
}

// --- Reports

static HttpC* Report(std::string_view endpoint, std::string_view id, std::string_view reason,
                     const RequestCallbacks& callbacks) {
    auto* report = New<ReportingDataObject>();
    report->id = id;
    report->reason = reason;
    return Send(endpoint, report->ToBSON(), callbacks);
}

HttpC* ReportingDataObject::ReportMessage(std::string_view messageId, std::string_view reason,
                                          const RequestCallbacks& callbacks) {
    return Report(ServerUrls::REPORT_MESSAGE, messageId, reason, callbacks);
}

HttpC* ReportingDataObject::ReportClan(std::string_view clanId, std::string_view reason,
                                       const RequestCallbacks& callbacks) {
    return Report(ServerUrls::REPORT_CLAN, clanId, reason, callbacks);
}

// --- The chat

HttpC* ChatDataObject::GetMessages(HistoryCallback ok, HttpCallback failure, ErrorCallback error) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_CHAT_GET),
                      {ReadAnswer(std::move(ok)), std::move(failure), std::move(error)});
}

HttpC* ChatDataObject::GetMessagesSince(const DateTime& since, HistoryCallback ok, HttpCallback failure,
                                        ErrorCallback error) {
    return Send(ServerUrls::TEAM_CHAT_GET_SINCE, WriteBson({{"since", since}}),
                {ReadAnswer(std::move(ok)), std::move(failure), std::move(error)});
}

HttpC* ChatDataObject::SendMessage(std::string_view message, const RequestCallbacks& callbacks) {
    return Send(ServerUrls::TEAM_CHAT_SEND, WriteBson({{"message", message}}), callbacks);
}

// --- Fragments

HttpC* FragmentRequestDataObject::Request(std::string_view unitGroupName, const RequestCallbacks& callbacks) {
    return AskForClan(EndpointURL(ServerUrls::TEAM_REQUEST, {{"unitGroupName", URL::Escape(unitGroupName)}}),
                      callbacks);
}

void FragmentRequestDataObject::AcknowledgeDonors() {
    Document counts = Document::Fields{};
    for (const auto& [player, count] : GetDonationCounts(true)) {
        counts.Set(player, count);
        donors[player]->acks = count;  // however slow the server is
    }
    Send(ServerUrls::TEAM_ACKNOLEDGE_DONATIONS, WriteBson({{"requestId", _id.Text()}, {"donors", counts}}),
         {});
}

HttpC* FragmentDonationDataObject::Donate(const DonateParameters& parameters,
                                          const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::TEAM_DONATE_MANY,
                           {{"requestId", parameters.requestId}, {"amount", parameters.amount}}),
               callbacks.ok, FailuresOf(callbacks, "resource", {"gacha", "resource"}));
}

}  // namespace Brindlemark::Data

// --- Leaderboards

namespace Brindlemark {

template <class T>
static HttpC* LoadBoard(URL* url, RecordCallback<T>& loaded) {
    return GET(url, ReadAnswer(std::move(loaded)));
}

static URL* SeasonURL(std::string_view endpoint, int season) {
    return EndpointURL(endpoint, {{"seasonNumber", season}});
}

HttpC* ClanLeaderboardEntries::Load(int season, RecordCallback<ClanLeaderboardEntries> loaded) {
    return LoadBoard(SeasonURL(ServerUrls::LEADERBOARD_CLAN, season), loaded);
}

HttpC* PlayerLeaderboardEntries::Load(int season, RecordCallback<PlayerLeaderboardEntries> loaded) {
    return LoadBoard(SeasonURL(ServerUrls::LEADERBOARD_PLAYER, season), loaded);
}

HttpC* LoadRaidLeaderboard(int season, RecordCallback<Data::RaidLeaderboard> loaded) {
    return LoadBoard(SeasonURL(ServerUrls::LEADERBOARD_RAID, season), loaded);
}

HttpC* LeaderboardMetas::Load(RecordCallback<LeaderboardMetas> loaded) {
    return LoadBoard(EndpointURL(ServerUrls::LEADERBOARD_METAS), loaded);
}

HttpC* GrbClanLeaderboardData::Load(std::string_view eraName, std::string_view eraNameUnique,
                                    RecordCallback<GrbClanLeaderboardData> loaded) {
    return LoadBoard(
        EndpointURL(ServerUrls::GRB_CLAN_LEADERBOARD,
                    {{"eraNameUnique", URL::Escape(eraNameUnique)}, {"eraName", URL::Escape(eraName)}}),
        loaded);
}

HttpC* GrbClanLeaderboardMetas::Load(RecordCallback<GrbClanLeaderboardMetas> loaded) {
    return LoadBoard(EndpointURL(ServerUrls::GRB_CLAN_LEADERBOARD_METAS), loaded);
}

}  // namespace Brindlemark
