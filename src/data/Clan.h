#pragma once

#include <compare>
#include <set>

#include "base/EnumNames.h"
#include "data/Callbacks.h"
#include "data/DataObject.h"

/// Why a player is no longer in a clan.
class KickReason : public Corbeline::DataObject {
  public:
    RECORD(KickReason)
    std::string teamId;
    std::string teamName;
    std::string kickerName;
    std::string reason;
};

/// What it takes to join a clan.
struct TeamJoinRequirement {
    int rank = 0;
    int mmr = 0;

    // Compared with a player's rating, only the rating counts.
    auto operator<=>(int rating) const { return mmr <=> rating; }
    bool operator==(int rating) const { return mmr == rating; }
};

/// A country or region that a clan can give as its own.
struct LocationNameAndCode {
    std::string countryCode;
    std::string name;
    std::string sprite;  ///< its flag
};

class TeamLocations {
  public:
    /// All countries, and at the end "International".
    static const std::vector<LocationNameAndCode>& GetCountries();
    /// The flag's sprite: "1f1fa-1f1f8" for "US".
    static std::string GetEmojiSpriteFromCountryCode(std::string_view countryCode);
    static std::vector<LocationNameAndCode> GetCustomLocations();
};

namespace Brindlemark {

/// What was donated in a season.
struct SeasonDonations {
    VALUE_RECORD
    int seasonNumber = 0;
    int value = 0;

    /// 0 when they are of another season.
    int In(int season) const { return seasonNumber == season ? value : 0; }
    /// Seasons before are over; what belongs to a later one stays.
    void Add(int amount, int season);
};

namespace Data {

using Corbeline::DataObject;
// Requests call back with the answer, which AnswerOf<T>() reads.
using Corbeline::RequestCallbacks;

class BasicResource;
class PlayerProfileData;
class PlayerResources;
class RaidData;

enum class TeamRole { Member = 10, Elder = 20, CoLeader = 50, Leader = 99 };
ENUM_NAMES(TeamRole, Member, Elder, CoLeader, Leader)

/// What searches for clans and players know of ratings.
enum class RatingBucket {
    any,
    mmr0to500,
    mmr500to1000,
    mmr1000to1500,
    mmr1500to2000,
    mmr2000to2500,
    mmr2500to3000,
    mmr3000to3500,
    mmr3500to4000,
    mmr4000to4500,
    mmr4500plus
};
ENUM_NAMES(RatingBucket, any, mmr0to500, mmr500to1000, mmr1000to1500, mmr1500to2000, mmr2000to2500,
           mmr2500to3000, mmr3000to3500, mmr3500to4000, mmr4000to4500, mmr4500plus)

/// A clan.
class TeamDataObject : public DataObject {
  public:
    RECORD(TeamDataObject)
    /// How players get in; searches take Any.
    enum class JoinType { Any, Open, Apply, Invitation, Closed };

    NullableText id;
    NullableText uniqueTag;  ///< made by the server
    NullableText name;
    NullableText clanTag;  ///< chosen by the leader
    std::string bannerID;
    std::string desc;
    JoinType joinType = JoinType::Any;
    std::string location;  ///< a country's code
    int joinReq = 0;       ///< the rating that it takes
    int memberCount = 0;
    int mmr = 0;  ///< of all members together
    int raidScore = 0;
    int heartsClaimed = 0;
    NullableText lastRaidEncounter;
    SeasonDonations seasonDonations;
    Nullable<std::vector<Ref<PlayerProfileData>>> members;
    Nullable<OrderedMap<std::string, Ref<PlayerProfileData>>> playerIDToPlayerProfileIndex;
    std::set<std::string, std::less<>> online;  ///< the members who play right now; the game's own

    /// Lets members be found by their ids; of two with one id, the last counts.
    void IndexMembers();
    /// By id; none for a stranger, and before the members were indexed.
    PlayerProfileData* FindMember(std::string_view playerId) const;
    /// Members must have been indexed before others can be added.
    void AddPlayerToTeam(PlayerProfileData* player);
    void RemovePlayerFromTeam(std::string_view playerID);

    int GetDonationValueInCurrentSeason() const;
    void IncreaceSeasonDonationValue(int value);

    // --- Requests

    /// Founds the clan as it is described here. The answer is a TeamCreationDataObject.
    HttpC* CreateTeam(const RequestCallbacks& callbacks) const;
    /// The answer is a TeamList.
    static HttpC* GetRecommendedTeams(const RequestCallbacks& callbacks);
    static HttpC* GetMany(const std::vector<std::string>& teamIds, const RequestCallbacks& callbacks);
    /// The answer is the clan.
    static HttpC* GetTeam(std::string_view teamId, const RequestCallbacks& callbacks);
    /// The answer is a TeamJoinDataObject.
    static HttpC* JoinTeam(std::string_view teamId, const RequestCallbacks& callbacks);
    static HttpC* LeaveTeam(const RequestCallbacks& callbacks);

    // The answer is the TeamMembers. Roles are those that the player has seen: nothing happens when somebody
    // else has changed them meanwhile.
    static HttpC* GetMembers(std::string_view teamId, const RequestCallbacks& callbacks);
    static HttpC* Promote(std::string_view playerId, TeamRole role, const RequestCallbacks& callbacks);
    static HttpC* Demote(std::string_view playerId, TeamRole role, const RequestCallbacks& callbacks);
    static HttpC* TransferLeadership(std::string_view playerId, TeamRole role,
                                     const RequestCallbacks& callbacks);
    static HttpC* Kick(std::string_view playerId, std::string_view reason, const RequestCallbacks& callbacks);

    /// By a part of the name. The answer is a TeamList.
    static HttpC* FindTeam(std::string_view searchTerm, const RequestCallbacks& callbacks);
    /// The answer is a PlayerProfileList.
    static HttpC* FindPlayer(std::string_view query, const RequestCallbacks& callbacks);

    // The player has read that they were kicked or let in.
    static HttpC* AcknowledgeKick(const RequestCallbacks& callbacks = {});
    static HttpC* AcknowledgeApplicationApproval(const RequestCallbacks& callbacks = {});
};
ENUM_NAMES(TeamDataObject::JoinType, Any, Open, Apply, Invitation, Closed)

/// Changes a clan.
struct TeamSettingsDataObject {
    /// As it is described there; a name or tag that is absent stays. The answer is a TeamUpdateDataObject.
    static HttpC* UpdateTeamSettings(const TeamDataObject& settings, const RequestCallbacks& callbacks);
};

/// Looks for clans. The answers are TeamLists, with the best at the end.
struct TeamSearchDataObject {
    enum class MemberCountBucket { any, notFull, m1to6, m7to12, m13to18, full };

    std::string text;  ///< a part of the name
    TeamDataObject::JoinType joinType = TeamDataObject::JoinType::Any;
    RatingBucket ratingBucket = RatingBucket::any;  ///< of the rating that it takes to join
    MemberCountBucket memberCountBucket = MemberCountBucket::any;
    std::string location;  ///< a country's code, or "" for all

    HttpC* SearchTeam(const RequestCallbacks& callbacks) const;
    /// By what stands behind "#", or by the short tag.
    static HttpC* SearchTeamByTag(std::string_view tag, const RequestCallbacks& callbacks);
};
ENUM_NAMES(TeamSearchDataObject::MemberCountBucket, any, notFull, m1to6, m7to12, m13to18, full)

/// A player's place in a clan.
class TeamMembership : public DataObject {
  public:
    RECORD(TeamMembership)
    std::string teamId;
    std::string clanTag;
    DateTime joinDate;
    TeamRole role{};
    std::string acceptorName;
    std::string bannerId;
    SeasonDonations seasonDonations;

    int GetDonationValueInCurrentSeason() const;
    void IncreaceSeasonDonationValue(int value);
};

/// What it takes to make or change a clan.
class TeamConfigDataObject : public DataObject {
  public:
    RECORD(TeamConfigDataObject)
    Ref<BasicResource> creationCost;
    Ref<BasicResource> nameChangeCost;
    Ref<BasicResource> tagChangeCost;
    int requiredCreationRank = 0;
};

/// Keeps a player out of a clan.
class TeamBanDataObject : public DataObject {
  public:
    RECORD(TeamBanDataObject)
    std::string playerId;
    std::string clanId;
    std::string reason;
    DateTime issueTime;
};

// Answers

class TeamList : public DataObject {
  public:
    RECORD(TeamList)
    std::vector<Ref<TeamDataObject>> data;
};

class TeamMembers : public DataObject {
  public:
    RECORD(TeamMembers)
    std::vector<Ref<PlayerProfileData>> members;
};

/// Answers who made a clan.
class TeamCreationDataObject : public DataObject {
  public:
    RECORD(TeamCreationDataObject)
    Ref<TeamDataObject> team;
    Ref<PlayerResources> resources;
    Ref<RaidData> raidData;
};

/// Answers who changed a clan.
class TeamUpdateDataObject : public DataObject {
  public:
    RECORD(TeamUpdateDataObject)
    Ref<TeamDataObject> team;
    Ref<PlayerResources> resources;
};

/// Answers who joined a clan.
class TeamJoinDataObject : public DataObject {
  public:
    RECORD(TeamJoinDataObject)
    Ref<TeamDataObject> team;
    Ref<RaidData> raidData;
};

/// Tells a player who looks for an opponent that something happened to their place in a clan.
class ClanUpdateDataObject : public DataObject {
  public:
    RECORD(ClanUpdateDataObject)
    bool clanUpdate = false;  ///< nothing else counts without it
    Ref<TeamDataObject> newClan;
    Ref<KickReason> kicked;
    Ref<RaidData> raidData;
};

// Applications and invitations

/// A player asks to be let into a clan.
class TeamApplicationDataObject : public DataObject {
  public:
    RECORD(TeamApplicationDataObject)
    static constexpr int APPLICATION_COOLDOWN_HOURS = 48;

    std::string clanId;
    std::string application;  ///< the text
    std::string id;
    std::string playerId;
    DateTime creationTime;
    bool rejected = false;

    /// Until then the player can't apply there again.
    bool IsCooldownActive() const;

    /// The answer is the application.
    static HttpC* Apply(std::string_view clanId, std::string_view application,
                        const RequestCallbacks& callbacks);
    static HttpC* CanApply(std::string_view clanId, const RequestCallbacks& callbacks);
    // The answers are TeamApplicationLists.
    static HttpC* GetPlayerApplications(const RequestCallbacks& callbacks);
    static HttpC* GetTeamApplications(const RequestCallbacks& callbacks);
    /// The answer is the TeamMembers.
    static HttpC* AcceptApplication(std::string_view applicationId, const RequestCallbacks& callbacks);
    static HttpC* DeclineApplication(std::string_view applicationId, const RequestCallbacks& callbacks);
};

class TeamApplicationList : public DataObject {
  public:
    RECORD(TeamApplicationList)
    std::vector<Ref<TeamApplicationDataObject>> data;
};

/// A clan asks a player to join.
class TeamInviteDataObject : public DataObject {
  public:
    RECORD(TeamInviteDataObject)
    /// An invitation as it is shown.
    struct InviteData {
        std::string inviteId;
        Ref<PlayerProfileData> inviter;
        Ref<TeamDataObject> clan;
    };
    /// Who the ids in some invitations are.
    class InviteDatas : public DataObject {
      public:
        RECORD(InviteDatas)
        std::vector<Ref<PlayerProfileData>> invitors;
        std::vector<Ref<TeamDataObject>> clans;
    };

    ObjectId _id;
    std::string clanId;
    std::string inviterId;
    std::string inviteeId;

    /// When it was made, in UTC.
    DateTime GetTimeStamp() const;
    /// The invitations of which the answer tells all, in their order.
    static std::vector<InviteData> Resolve(const std::vector<Ref<TeamInviteDataObject>>& invites,
                                           const InviteDatas& answer);

    static HttpC* Invite(std::string_view inviteeId, const RequestCallbacks& callbacks);
    /// The answer is a TeamInviteList.
    static HttpC* GetInvites(const RequestCallbacks& callbacks);
    /// The answer are InviteDatas, for Resolve().
    static HttpC* GetInviteDatas(const std::vector<Ref<TeamInviteDataObject>>& invites,
                                 const RequestCallbacks& callbacks);
    /// The answer is a TeamJoinDataObject.
    static HttpC* AcceptInvite(std::string_view inviteId, const RequestCallbacks& callbacks);
    static HttpC* DeclineInvite(std::string_view inviteId, const RequestCallbacks& callbacks);
};

class TeamInviteList : public DataObject {
  public:
    RECORD(TeamInviteList)
    std::vector<Ref<TeamInviteDataObject>> data;
};

/// Looks for players. The answers are PlayerProfileLists.
class PlayerSearchDataObject : public DataObject {
  public:
    RECORD(PlayerSearchDataObject)
    enum class ClanMemberShipStatus { irrelevant = -1, notInClan, inClan };

    std::string name;
    RatingBucket ratingBucket = RatingBucket::any;
    ClanMemberShipStatus status = ClanMemberShipStatus::irrelevant;

    HttpC* SearchPlayer(const RequestCallbacks& callbacks) const;
    static HttpC* SearchPlayerByTag(std::string_view tag, const RequestCallbacks& callbacks);
};

/// Reports a message or clan.
class ReportingDataObject : public DataObject {
  public:
    RECORD(ReportingDataObject)
    std::string id;
    std::string reason;

    static HttpC* ReportMessage(std::string_view messageId, std::string_view reason,
                                const RequestCallbacks& callbacks);
    static HttpC* ReportClan(std::string_view clanId, std::string_view reason,
                             const RequestCallbacks& callbacks);
};

/// Why the server refused a request. The names are also the keys of the texts that tell the player.
enum class TeamError {
    team_error_applicationGetNotPartOfClan,
    team_error_alreadyInClan,
    team_info_searchQueryEmpty,
    team_info_searchQueryTooShort,
    team_info_searchQueryTooLong,
    team_info_applicationAlreadyPending,
    team_info_applicationClanIsFull,
    team_info_applicationJoinRequirementNotMet,
    team_info_applicationsNotEnabled,
    team_info_applicationAlreadyRejected,
    team_info_applicationDoesNotExist,
    team_info_applicationHandlingNotPossibleWithCurrentRole,
    team_info_applicantAlreadyInClan,
    team_info_applierAlreadyInClan,
    team_info_playerBanIsActive,
    team_info_creationNotEnoughResources,
    team_info_creationInvalidLocationCode,
    team_info_creatorAlreadyInTeam,
    team_info_inviteNotEnabled,
    team_info_inviteDoesNotExist,
    team_info_inviteSendFailedAlreadyInClan,
    team_info_inviteSendFailedClanIsFull,
    team_info_inviteSendFailedAlreadyPending,
    team_info_inviteInboxIsFull,
    team_info_joinErrorPlayerAlreadyInClanOrClanIsFull,
    team_info_joinInviteIsRequired,
    team_info_joinApplicationIsRequired,
    team_info_joinFailClosedClan,
    team_info_joinFailFullClan,
    team_info_settingNotEnoughResources,
    team_info_settingHandlingNotPossibleWithCurrentRole,
    team_info_roleNotAsExpected,
    team_info_roleLeaderCanOnlyBeTransferredToCoLeaders,
    team_info_roleChangeFailed,
    team_info_roleLeaderTransferFailed,
    team_info_roleMemberCannotBeDemoted,
    team_info_roleTooLow,
    team_info_operateFailedTargetNotInClan,
    team_info_removeMemberFailedNotPartOfClan,
    team_info_badDataClanTagIsTooLong,
    team_info_badDataClanTagIsTooShort,
    team_info_badDataClanNameIsTooLong,
    team_info_badDataClanNameIsTooShort,
    team_info_badDataDescriptionIsTooLong,
    team_info_chatFailedNotInClan,
    team_info_teamDoesNotExist,
    team_info_playerNotInClan,
    team_unknown_error,
    report_info_clanReportAlreadyExists,
    report_info_messageReportAlreadyExists
};
ENUM_NAMES(TeamError, team_error_applicationGetNotPartOfClan, team_error_alreadyInClan,
           team_info_searchQueryEmpty, team_info_searchQueryTooShort, team_info_searchQueryTooLong,
           team_info_applicationAlreadyPending, team_info_applicationClanIsFull,
           team_info_applicationJoinRequirementNotMet, team_info_applicationsNotEnabled,
           team_info_applicationAlreadyRejected, team_info_applicationDoesNotExist,
           team_info_applicationHandlingNotPossibleWithCurrentRole, team_info_applicantAlreadyInClan,
           team_info_applierAlreadyInClan, team_info_playerBanIsActive, team_info_creationNotEnoughResources,
           team_info_creationInvalidLocationCode, team_info_creatorAlreadyInTeam, team_info_inviteNotEnabled,
           team_info_inviteDoesNotExist, team_info_inviteSendFailedAlreadyInClan,
           team_info_inviteSendFailedClanIsFull, team_info_inviteSendFailedAlreadyPending,
           team_info_inviteInboxIsFull, team_info_joinErrorPlayerAlreadyInClanOrClanIsFull,
           team_info_joinInviteIsRequired, team_info_joinApplicationIsRequired, team_info_joinFailClosedClan,
           team_info_joinFailFullClan, team_info_settingNotEnoughResources,
           team_info_settingHandlingNotPossibleWithCurrentRole, team_info_roleNotAsExpected,
           team_info_roleLeaderCanOnlyBeTransferredToCoLeaders, team_info_roleChangeFailed,
           team_info_roleLeaderTransferFailed, team_info_roleMemberCannotBeDemoted, team_info_roleTooLow,
           team_info_operateFailedTargetNotInClan, team_info_removeMemberFailedNotPartOfClan,
           team_info_badDataClanTagIsTooLong, team_info_badDataClanTagIsTooShort,
           team_info_badDataClanNameIsTooLong, team_info_badDataClanNameIsTooShort,
           team_info_badDataDescriptionIsTooLong, team_info_chatFailedNotInClan, team_info_teamDoesNotExist,
           team_info_playerNotInClan, team_unknown_error, report_info_clanReportAlreadyExists,
           report_info_messageReportAlreadyExists)

struct TeamErrors {
    /// Of a name, such as a request's error callback gets; `team_unknown_error` for anything else.
    static TeamError GetError(const Any& error);
};

}  // namespace Data
}  // namespace Brindlemark
