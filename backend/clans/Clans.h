#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/core/Call.h"
#include "data/ClanChat.h"
#include "data/ClanRules.h"
#include "data/Player.h"

namespace Backend {

using Brindlemark::Data::ChatEntryDataObject;
using Brindlemark::Data::ChatEventDataObject;
using Brindlemark::Data::FragmentRequest;
using Brindlemark::Data::PlayerProfileData;
using Brindlemark::Data::TeamDataObject;
using Brindlemark::Data::TeamMembership;
using Brindlemark::Data::TeamRole;

/// A player or a bot in a clan.
class Member : public TeamMembership {
  public:
    RECORD(Member)
    std::string id;
    // Of bots, since they came into the clan.
    int ratingGained = 0;
    int given = 0;  ///< of fragments, by their weight
};

class Application : public DataObject {
  public:
    RECORD(Application)
    std::string id;
    std::string player;
    std::string text;
    int64_t time = 0;
    bool isRejected = false;
};

/// What a bot does in its clan, and when.
class Deed : public DataObject {
  public:
    RECORD(Deed)
    enum class Kind {
        Write,
        Greet,
        Reply,
        Answer,
        Welcome,
        Thank,
        Fight,
        Ask,
        Give,
        Decide,
        Promote,
        Arrive,  ///< somebody new
        Come,    ///< after an invitation
        Depart,
        Leave
    };
    Kind kind = Kind::Write;
    std::string who;    ///< "" for whoever can
    std::string about;  ///< a player, a request or an application
    int64_t time = 0;
};

class ClanEntry;

/// A clan that players have founded or entered.
class Clan : public DataObject, public Listed {
  public:
    RECORD(Clan)
    using Entry = ClanEntry;
    DataObject* MakeEntry() const override;

    Ref<TeamDataObject> team = New<TeamDataObject>();  ///< without what follows from its members
    std::vector<Ref<Member>> members;
    std::vector<Ref<ChatEntryDataObject>> entries;  ///< from the oldest
    std::vector<Ref<Application>> applications;
    std::vector<Ref<Deed>> planned;
    std::string language;
    int64_t foundedAt = 0;     ///< by a player; 0 for those of the sample game
    bool isDescribed = false;  ///< by its members, and no longer by the sample game
    int64_t livedUntil = 0;    ///< when something happened last
    int seq = 0;               ///< how many entries there have been
    // By their number; -1 for none yet.
    int firstRaid = -1;  ///< since which they count: the team's record has the score from before
    int lastRaid = -1;   ///< the last one that was over when somebody looked
    int begunRaid = -1;  ///< the last one of which the members were told
    /// What those that are over do to the score, which is worked out from them (`RaidScoreAt`). After a clock
    /// was ahead, some have yet to come.
    OrderedMap<int, int> raidResults;
    /// The raids' score with which seasons ended before the first one, by the season's number.
    OrderedMap<int, int> raidScores;
    /// What its members were worth together when seasons ended, by their number.
    OrderedMap<int, int> ratings;

    const std::string& Id() const { return team->id.Value(); }
    Member* Find(std::string_view person) const;

    /// Until then nothing was due. It may be forgotten.
    mutable int64_t m_lookedUntil = 0;
    /// Until then listeners have nothing to hear, unless something is planned. It may be forgotten, too.
    mutable int64_t m_quietUntil = 0;
    /// Until then listeners know who has fought the clan's boss. It may be forgotten, too.
    mutable int64_t m_toldOfRaidUntil = 0;
};

/// The clan without its talk and plans.
class ClanEntry : public Clan {
  public:
    RECORD(ClanEntry)
    OrderedMap<std::string, int> ratingsGained;  ///< by members who are bots
};

/// How a player or a bot stands with clans. Bots only have one after they have left the clan in which the
/// sample game has them, or joined another.
class Standing : public DataObject {
  public:
    RECORD(Standing)
    std::string clan;                       ///< "" for none
    std::vector<std::string> applications;  ///< the clans that may let them in
    std::vector<Ref<Brindlemark::Data::TeamInviteDataObject>> invites;
    Ref<KickReason> kicked;  ///< the player has yet to read of it
    Ref<Brindlemark::DonationLimits> donations;
    int64_t nextRequest = 0;  ///< when they can ask for fragments again
    std::vector<std::string> reported;
};

/// Its members hear there at once what happens.
inline constexpr std::string_view kClanChannel = "clan:";

// --- Clans and people

/// What tells apart clans of the same name and tag: games show it behind "#".
std::string UniqueTag(std::string_view clan);
bool IsPlayer(const Context& context, std::string_view person);  ///< and no bot
std::string NameOf(const Context& context, const std::string& person);
/// None for a clan that doesn't exist. Clans that nobody has entered are made of the sample game.
const Clan* FindClan(const Context& context, std::string_view id);
/// For changing it; the clan has a history from then on.
Clan* EditClan(const Context& context, std::string_view id);
/// To be searched and sorted: their entries.
std::vector<const Clan*> AllClans(const Context& context);
/// None for who is in no clan.
const Clan* ClanOf(const Context& context, std::string_view person);
Standing& EditStanding(const Context& context, const std::string& person);

int RatingOf(const Context& context, const Clan* clan, std::string_view person);
/// Of all members together.
int RatingOf(const Context& context, const Clan& clan);
/// As games get it: with the member's place in the clan.
PlayerProfileData* ProfileIn(const Context& context, const Clan* clan, const std::string& person);
/// Members whose record is lost are left out.
std::vector<Ref<PlayerProfileData>> MembersOf(const Context& context, const Clan& clan);
/// As the player who asks may see it.
TeamDataObject* ShowClan(const Call& call, const Clan& clan, bool withMembers = false);
/// What the login tells of clans.
void AddClan(Call& call, PlayerData& player);
/// What the game doesn't know of the player's clan; none for nothing.
Brindlemark::Data::ClanUpdateDataObject* NewsOfClan(Call& call, std::string_view knownClan);

// --- What happens in clans. Players and bots do it by the same functions.

/// A new id for a clan or an entry of its chat: it begins with the time, and no other has it.
ObjectId NewId(const Context& context, const std::string& purpose);

/// Tells everybody in the clan.
void TellClan(const Context& context, std::string_view clan, ChatEventDataObject& event,
              const std::string& lastFor = {});
/// Keeps an entry in the clan's chat, and tells everybody. Bots may answer to it.
void Happen(const Context& context, Clan& clan, ChatEntryDataObject& entry, const std::string& lastFor = {});

// These tell nobody anything when the person has no clan.
void TellClanOfRating(const Context& context, const std::string& person, int change);
/// Of a new name or look, theirs or the clan's.
void TellClanOfLook(const Context& context, const std::string& person);

void Say(const Context& context, Clan& clan, const std::string& who, std::string_view text);
/// Adds a member without telling the clan.
Member& AddMember(const Context& context, Clan& clan, const std::string& who, TeamRole role);
void JoinClan(const Context& context, Clan& clan, const std::string& who);
void AcceptInvitation(const Context& context, Clan& clan, const std::string& who,
                      const Brindlemark::Data::TeamInviteDataObject& invitation);
/// The next in role leads when the leader goes. A founded clan ends with its last member.
void LeaveClan(const Context& context, Clan& clan, const std::string& who);
void KickOut(const Context& context, Clan& clan, const Member& who, const std::string& whom,
             std::string_view reason);
void ChangeRole(const Context& context, Clan& clan, const Member& who, Member& whom, TeamRole role);
void HandOver(const Context& context, Clan& clan, Member& who, Member& whom);

/// Tells a player's game that a clan has invited them or let them in.
void TellOfClans(const Context& context, const std::string& person);

/// How long applications wait for an answer.
constexpr int64_t kApplicationMs = 48 * 60 * kMinuteMs;
std::vector<Application*> OpenApplications(const Context& context, const Clan& clan);
Application& ApplyTo(const Context& context, Clan& clan, const std::string& who, std::string_view text);
/// `who` is a member.
void DecideApplication(const Context& context, Clan& clan, Application& application, const std::string& who,
                       bool isAccepted);

bool IsOpen(const Context& context, const FragmentRequest& request);
/// As the player gets it who has asked.
Brindlemark::Data::FragmentRequestDataObject* RecordOf(const Context& context, const Clan& clan,
                                                       const FragmentRequest& request);
/// What somebody has given today and in this week.
Brindlemark::DonationLimits* DonationsOf(const Context& context, const Standing& standing);
FragmentRequest* FindRequest(const Clan& clan, std::string_view id);
/// The last one that they made; none when it was forgotten.
FragmentRequest* LastRequestOf(const Clan& clan, std::string_view person);
FragmentRequest& AskForFragments(const Context& context, Clan& clan, const std::string& who,
                                 const std::string& unitGroup);
/// Since when the player can ask again; none for who has never asked, and without a clan.
std::optional<int64_t> NextFragmentRequest(const Context& context, const Account& account);
/// What somebody may still give; `reason` says why not more.
Brindlemark::Data::DonationRoom RoomFor(const Context& context, const Clan& clan,
                                        const FragmentRequest& request, const std::string& who);
void GiveFragments(const Context& context, Clan& clan, FragmentRequest& request, const std::string& who,
                   int amount);
/// Unit groups that players of that rank can ask for.
std::vector<const Brindlemark::Data::UnitGroupDataObject*> RequestableGroups(const Context& context,
                                                                             int rank);

// --- Requests

/// The asking player's clan, for changing it.
Clan& OwnClan(const Call& call, std::string_view refusal = "team_info_playerNotInClan");

/// Clans have codes of their own: games show their texts, and anything else ends in a new login.
template <Endpoint endpoint>
const DataObject* InClans(Call& call) {
    try {
        return endpoint(call);
    } catch (const Refusal& refusal) {
        if (refusal.code == "VALIDATION_ERROR") Refuse("team_unknown_error");
        throw;
    }
}

}  // namespace Backend
