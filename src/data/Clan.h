#pragma once

#include <compare>

#include "base/EnumNames.h"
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
};

namespace Data {

using Corbeline::DataObject;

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
    std::string name;
    std::string clanTag;  ///< chosen by the leader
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
    std::vector<std::string> online;  ///< the members who play right now

    /// Lets members be found by their ids; of two with one id, the last counts.
    void IndexMembers();
};
ENUM_NAMES(TeamDataObject::JoinType, Any, Open, Apply, Invitation, Closed)

/// Looks for clans.
class TeamSearchDataObject {
  public:
    enum class MemberCountBucket { any, notFull, m1to6, m7to12, m13to18, full };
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
    std::string clanId;
    std::string application;  ///< the text
    std::string id;
    std::string playerId;
    DateTime creationTime;
    bool rejected = false;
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
};

/// Looks for players.
class PlayerSearchDataObject : public DataObject {
  public:
    RECORD(PlayerSearchDataObject)
    enum class ClanMemberShipStatus { irrelevant = -1, notInClan, inClan };

    std::string name;
    RatingBucket ratingBucket = RatingBucket::any;
    ClanMemberShipStatus status = ClanMemberShipStatus::notInClan;
};

/// Reports a message or clan.
class ReportingDataObject : public DataObject {
  public:
    RECORD(ReportingDataObject)
    std::string id;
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

}  // namespace Data
}  // namespace Brindlemark
