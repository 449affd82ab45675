/*
 * Finds, builds and changes clans, and keeps track of who is in which. Clans come from two places,
 * the realm's records and the sample game: FindClan and ClanOf build a sample clan afresh when the
 * realm has none, while EditClan stores it first, so changes have to go through EditClan.
 * Membership is kept twice, in the clan's members and in the person's Standing, and AddMember and
 * RemoveMember change both. Joining, leaving, kicks, roles and applications change this state and
 * then hand a chat entry to Happen. ShowClan, AddClan and NewsOfClan turn it into copies for
 * games.
 */
#include "backend/clans/Clans.h"

#include <algorithm>

#include "backend/bots/ClanMates.h"
#include "backend/bots/Opponents.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "base/Crypto.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "data/Members.h"
#include "data/RealTime.h"

namespace Data = Brindlemark::Data;

namespace Backend {

// The three mutable marks of Clan (m_lookedUntil and the like) are not named in its list below, in
// keeping with their being allowed to be forgotten.
RECORD_MEMBERS(Member, TeamMembership, id, ratingGained, given)
RECORD_MEMBERS(Application, DataObject, id, player, text, time, isRejected)
RECORD_MEMBERS(Deed, DataObject, kind, who, about, time)
RECORD_MEMBERS(Clan, DataObject, team, members, entries, applications, planned, language, foundedAt,
               isDescribed, livedUntil, seq, firstRaid, lastRaid, begunRaid, raidResults, raidScores, ratings)
RECORD_MEMBERS(ClanEntry, Clan, ratingsGained)
RECORD_MEMBERS(Standing, DataObject, clan, applications, invites, kicked, donations, nextRequest, reported)

namespace {

DateTime Time(int64_t milliseconds) {
    return DateTime::FromUnixMilliseconds(milliseconds);
}

// --- Clans of the sample game

const SampleClan* FindSample(const SampleGame& game, std::string_view id) {
    // Compares the ids of the sample clans one by one. The result points into the game's own data,
    // so nobody has to free it.
    const auto clan = std::ranges::find(game.clans, id, &SampleClan::id);
    return clan == game.clans.end() ? nullptr : clan->Get();
}

// Ranks by place in the sample's list, from 0. In a clan of 30, place 0 leads, 1 to 3 are
// co-leaders (3 * 10 <= 30), 4 to 7 are elders (7 * 4 = 28 <= 30) and the rest are members. Below
// 10 people nobody becomes co-leader.
TeamRole RoleAt(size_t place, size_t size) {
    if (place == 0) return TeamRole::Leader;
    if (place * 10 <= size) return TeamRole::CoLeader;
    return place * 4 <= size ? TeamRole::Elder : TeamRole::Member;
}

/// Makes a clan whose members have been there for a long time.
Clan* Build(const Context& context, const SampleClan& sample) {
    // Nothing is stored here: each call gives a new clan that is lost unless the caller adds it to
    // the realm.
    auto* clan = New<Clan>();
    clan->language = sample.language;
    TeamDataObject& team = *clan->team;
    team.id = sample.id;
    team.uniqueTag = UniqueTag(sample.id);
    team.name = sample.name;
    team.clanTag = sample.clanTag;
    team.bannerID = sample.bannerID;
    team.joinType = static_cast<TeamDataObject::JoinType>(sample.joinType);
    team.location = sample.location;
    team.joinReq = sample.joinReq;
    const int season = SeasonAt(context.now);
    team.raidScore = RaidScoreAt(context, sample, context.now);
    clan->lastRaid = Encounter::LastEnded(kClanRaid.rules(context.Definitions()), context.now);
    // Covers the seasons before the current one that boards still show. Each score is taken at the
    // last millisecond of its season, one before the next season starts.
    for (int past = season - kSeasonsOnBoards + 1; past < season; ++past)
        clan->raidScores.Set(past, RaidScoreAt(context, sample, SeasonStart(past + 1) - 1));

    // Runs from 0 at the season's start towards 1 at its end, so that gifts grow with the season:
    // a bot that draws 200 has given 100 at half time.
    const double shareOfSeason = static_cast<double>(context.now - SeasonStart(season)) / kSeasonMs;
    for (const std::string& name : sample.members) {
        // Seeded by the name, so that building the clan again draws the same numbers for the same
        // bot. The order of the draws below counts too: a new one in between would change those
        // after it.
        Random chance(SeedOf(name));
        auto* member = New<Member>();
        member->id = name;
        member->role = RoleAt(clan->members.size(), sample.members.size());
        // The boards of the last seasons count them in.
        constexpr int kShortest = 90, kLongest = 390;
        // A leader gets another 390 days on top of the draw, which puts them at 480 or more,
        // before everybody else in the clan.
        const int days =
            chance.Range(kShortest, kLongest) + (member->role == TeamRole::Leader ? kLongest : 0);
        // Whole days are counted back from today's midnight, and a drawn minute of the day is
        // added.
        member->joinDate = Time((context.now / kDayMs - days) * kDayMs + chance.Range(0, 1440) * kMinuteMs);
        member->given = TruncToInt32(chance.Range(20, 400) * shareOfSeason);
        member->seasonDonations = {season, member->given};
        // The team's sum for the season is built up from the same numbers as its members', so the
        // two agree.
        team.seasonDonations.Add(member->seasonDonations.value, season);
        clan->members.emplace_back(member);
    }
    return clan;
}

/// The clan of the sample game that a bot begins in; "" for none.
std::string_view FirstClanOf(const SampleGame& game, std::string_view person) {
    // The first clan in the game's order wins if a name is in several. The view that is returned
    // points into the game's data.
    for (const Ref<SampleClan>& clan : game.clans)
        if (std::ranges::count(clan->members, person) > 0) return clan->id;
    return "";
}

}  // namespace

std::string UniqueTag(std::string_view clan) {
    // Skips the first eight characters, which in ids from NewId are the time, and takes the next
    // six: "65a1b2c3d4e5f60718293a4b" gives "d4e5f6". An id of fewer than eight characters makes
    // substr throw.
    return std::string(clan.substr(8, 6));
}

// Gathers what lists of clans need. Up to the last line the entry shares its objects with the
// clan; the deep copy parts them, so that later changes to the clan don't reach the entry.
DataObject* Clan::MakeEntry() const {
    auto* entry = New<ClanEntry>();
    entry->team = team;
    entry->members = members;
    entry->applications = applications;
    entry->language = language;
    entry->isDescribed = isDescribed;
    entry->raidResults = raidResults;
    entry->raidScores = raidScores;
    entry->ratings = ratings;
    for (const Ref<Member>& member : members)
        if (member->ratingGained != 0) entry->ratingsGained.Set(member->id, member->ratingGained);
    return entry->DeepCopy<ClanEntry>();
}

// Gives the clan's own member and no copy, even from a const clan: whoever changes it changes the
// clan.
Member* Clan::Find(std::string_view person) const {
    const auto member = std::ranges::find(members, person, &Member::id);
    return member == members.end() ? nullptr : member->Get();
}

// --- Clans and people

bool IsPlayer(const Context& context, std::string_view person) {
    // Whoever isn't among the game's opponents counts as a player, so an unknown id does as well.
    return !FindOpponent(context.game, person);
}

// Bots go by their id, which is their name. A player whose account isn't found is shown by the id,
// too.
std::string NameOf(const Context& context, const std::string& person) {
    const Account* account = IsPlayer(context, person) ? context.realm.Find<Account>(person) : nullptr;
    return account ? account->player->name : person;
}

const Clan* FindClan(const Context& context, std::string_view id) {
    // The realm comes first: once a sample clan is stored there, its record counts and the sample
    // no longer does.
    if (const Clan* clan = context.realm.Find<Clan>(id)) return clan;
    const SampleClan* sample = FindSample(context.game, id);
    return sample ? Build(context, *sample) : nullptr;
}

Clan* EditClan(const Context& context, std::string_view id) {
    if (Clan* clan = context.realm.Edit<Clan>(id)) return clan;
    const SampleClan* sample = FindSample(context.game, id);
    // Neither place knows the id. Callers get null, as from FindClan.
    if (!sample) return nullptr;
    context.realm.Add<Clan>(id, Build(context, *sample));
    // Lets the bots act from a day ago, so that whoever enters finds a clan with something behind
    // it. The clan has to be in the realm before this, as only its id is handed over.
    LetBotsAct(context, sample->id, context.now - kDayMs);
    Clan* clan = context.realm.Edit<Clan>(id);
    // Players have looked at it before they came, so the day's battles and gifts are in it already.
    const Clan* seen = Build(context, *sample);
    // Only the team and the members go back to what the sample gives. Anything else that the bots'
    // day has left on the clan, such as chat and plans, stays.
    clan->team = seen->team;
    clan->members = seen->members;
    return clan;
}

// Stored clans come as their entries, without chat and plans. Sample clans are built only if the
// realm has no entry for them, so that no clan appears twice.
std::vector<const Clan*> AllClans(const Context& context) {
    std::vector<const Clan*> clans;
    for (const auto& [id, clan] : context.realm.List<Clan>())
        clans.push_back(clan);
    for (const Ref<SampleClan>& sample : context.game.clans)
        if (!context.realm.FindEntry<Clan>(sample->id)) clans.push_back(Build(context, *sample));
    return clans;
}

const Clan* ClanOf(const Context& context, std::string_view person) {
    // A standing decides even when its clan is "": a bot that has left its sample clan must not
    // fall back into it. Only those without a standing are looked up in the sample game.
    const Standing* standing = context.realm.Find<Standing>(person);
    const std::string_view id =
        standing ? std::string_view(standing->clan) : FirstClanOf(context.game, person);
    const Clan* clan = id.empty() ? nullptr : FindClan(context, id);
    // The clan itself has the last word: a standing that names a clan without this person in it
    // counts as no clan. Callers may therefore use the result of Find for the same person without
    // a check.
    return clan && clan->Find(person) ? clan : nullptr;
}

Standing& EditStanding(const Context& context, const std::string& person) {
    if (Standing* standing = context.realm.Edit<Standing>(person)) return *standing;
    Standing& standing = context.realm.Add<Standing>(person);
    // From now on this record is asked instead of the sample game, so it has to start with the
    // bot's sample clan. Otherwise a bot would drop out of its clan as soon as anything about it
    // was noted.
    standing.clan = FirstClanOf(context.game, person);
    return standing;
}

// Bots have their fixed rating plus what they gained in this clan: 1500 and a gain of 40 make
// 1540, but 1500 when `clan` is null or they aren't in it. A player without an account entry
// counts 0.
int RatingOf(const Context& context, const Clan* clan, std::string_view person) {
    if (const Opponent* opponent = FindOpponent(context.game, person)) {
        const Member* member = clan ? clan->Find(person) : nullptr;
        return opponent->mmr + (member ? member->ratingGained : 0);
    }
    const PlayerEntry* player = context.realm.FindEntry<Account>(person);
    return player ? RatingNow(context, *player) : 0;
}

int RatingOf(const Context& context, const Clan& clan) {
    int rating = 0;
    for (const Ref<Member>& member : clan.members)
        rating += RatingOf(context, &clan, member->id);
    return rating;
}

// Looks first and edits afterwards, so that a refused call stores nothing. EditClan finds the clan
// because it searches the same two places as ClanOf.
Clan& OwnClan(const Call& call, std::string_view refusal) {
    const Clan* clan = ClanOf(call, call.Player().playerId);
    Demand(clan != nullptr, refusal);
    return *EditClan(call, clan->Id());
}

// --- What games get

static TeamMembership* MembershipIn(const Clan& clan, const Member& member) {
    // Works on a copy. Id, tag and banner are filled in from the clan each time, so a new tag or
    // banner needs no change to the stored members.
    auto* membership = member.DeepCopy<TeamMembership>();
    membership->teamId = clan.Id();
    membership->clanTag = clan.team->clanTag;
    membership->bannerId = clan.team->bannerID;
    return membership;
}

// May return null when there is no profile. For somebody outside the clan the profile comes back
// without a team.
PlayerProfileData* ProfileIn(const Context& context, const Clan* clan, const std::string& person) {
    PlayerProfileData* profile = ProfileWithoutClan(context, person, RatingOf(context, clan, person));
    const Member* member = clan ? clan->Find(person) : nullptr;
    if (!profile || !member) return profile;
    profile->team = MembershipIn(*clan, *member);
    profile->totalDonations += member->given;
    // Bots and players for whom SitsUp holds appear as having logged in and spun just now.
    if (SitsUp(context, *clan, person))
        profile->lastLogin = profile->lastSpin = DateTime::FromUnixMilliseconds(context.now);
    return profile;
}

std::vector<Ref<PlayerProfileData>> MembersOf(const Context& context, const Clan& clan) {
    std::vector<Ref<PlayerProfileData>> members;
    for (const Ref<Member>& member : clan.members)
        if (PlayerProfileData* profile = ProfileIn(context, &clan, member->id)) members.emplace_back(profile);
    return members;
}

TeamDataObject* ShowClan(const Call& call, const Clan& clan, bool withMembers) {
    auto* team = clan.team->DeepCopy<TeamDataObject>();
    // Until members describe the clan themselves, the sample's text in the asking player's
    // language is shown. Without one for that language the team's own text stays.
    const SampleClan* sample = clan.isDescribed ? nullptr : FindSample(call.game, clan.Id());
    const std::string* text = sample ? sample->desc.Find(call.Player().locale) : nullptr;
    if (text) team->desc = *text;
    // Count, rating and raid score follow from the members and the time, so they are worked out
    // for each answer and set on the copy only.
    team->memberCount = static_cast<int>(clan.members.size());
    team->mmr = RatingOf(call, clan);
    team->raidScore = RaidScoreAt(call, clan, call.now);
    if (withMembers) team->members = MembersOf(call, clan);
    return team;
}

void AddClan(Call& call, PlayerData& player) {
    const std::string& id = player.playerId;
    if (const Clan* clan = ClanOf(call, id)) {
        player.team = MembershipIn(*clan, *clan->Find(id));
        player.teamData = ShowClan(call, *clan, true);
        if (const FragmentRequest* request = LastRequestOf(*clan, id))
            player.fragmentRequest = RecordOf(call, *clan, *request);
    }
    const Standing* standing = call.realm.Find<Standing>(id);
    if (!standing) return;
    player.teamInvites = standing->invites;
    player.kicked = standing->kicked;
    // Invites, kicks and limits hang on the standing and not on the clan, so that players without
    // a clan get them as well.
    player.donationLimits = DonationsOf(call, *standing);
    // Nothing to add if the clan's chat already gave a request, or if the waiting time is over.
    if (player.fragmentRequest || standing->nextRequest <= call.now) return;
    // The request has gone with their last clan, but they have to wait in the next one, too.
    player.fragmentRequest = New<Data::FragmentRequestDataObject>();
    player.fragmentRequest->reservationEnd = Time(standing->nextRequest);
}

Data::ClanUpdateDataObject* NewsOfClan(Call& call, std::string_view knownClan) {
    const std::string& id = call.Player().playerId;
    const Clan* clan = ClanOf(call, id);
    const Standing* standing = call.realm.Find<Standing>(id);
    // Until they have read of a kick: the game may only have noticed that the clan is closed to it.
    const bool wasKicked = !clan && standing && standing->kicked;
    // Null means that nothing is new. A player whose game knows clan A and who is now in B gets B;
    // one who is still in A, or who left without being kicked, gets nothing.
    if (!wasKicked && (!clan || knownClan == clan->Id())) return nullptr;
    auto* news = New<Data::ClanUpdateDataObject>();
    news->clanUpdate = true;
    if (clan)
        news->newClan = ShowClan(call, *clan, true);
    else
        news->kicked = standing->kicked;
    news->raidData = ShowClanRaid(call);
    return news;
}

// --- What happens with members

ObjectId NewId(const Context& context, const std::string& purpose) {
    // Ids tell in their first four bytes when they were made.
    const auto seconds = static_cast<uint32_t>(context.now / 1000);
    // The highest byte comes first, so that ids written as text sort by the second in which they
    // were made.
    const uint8_t time[] = {static_cast<uint8_t>(seconds >> 24), static_cast<uint8_t>(seconds >> 16),
                            static_cast<uint8_t>(seconds >> 8), static_cast<uint8_t>(seconds)};
    // The same purpose in the same millisecond gives the same id, so callers have to put into it
    // what tells things apart, as ApplyTo does with clan and person. Eight digits of time and
    // these sixteen make the 24 of an ObjectId.
    const std::string rest = Md5Hex(AsBytes(purpose + "/" + std::to_string(context.now))).substr(0, 16);
    return ObjectId::Parse(HexText(time) + rest).value();
}

/// Removes what somebody asks the clan for from its chat: requests for fragments, or applications.
template <class Question>
static void TakeBack(const Context& context, Clan& clan, const std::string& who) {
    // Each entry is announced as removed while it still exists, since its id is read from it.
    // Entries of other types or from other people stay.
    std::erase_if(clan.entries, [&](const Ref<ChatEntryDataObject>& entry) {
        const auto* question = dynamic_cast<const Question*>(entry.Get());
        if (!question || question->playerId != who) return false;
        auto* gone = New<Data::RemoveMessage>();
        gone->id = question->GetId();
        TellClan(context, clan.Id(), *gone);
        return true;
    });
}

// Doesn't take the person out of an earlier clan, nor check whether they are already in this one:
// callers have to see to both first.
Member& AddMember(const Context& context, Clan& clan, const std::string& who, TeamRole role) {
    // Comes before the list of members changes, here as in RemoveMember.
    KeepClansParty(context, clan.Id());
    Standing& standing = EditStanding(context, who);
    standing.clan = clan.Id();
    // Empties the list and walks through what was in it: somebody who has found a clan waits for
    // no other. If this clan is among them, its application is dropped as well, so callers that
    // still need it must hold it.
    for (const std::string& id : std::exchange(standing.applications, {})) {
        Clan* other = context.realm.Edit<Clan>(id);
        if (!other) continue;
        TakeBack<Data::Apply>(context, *other, who);
        std::erase_if(other->applications,
                      [&](const auto& application) { return application->player == who; });
    }
    // Joining settles the notice of an earlier kick. Of the invites only this clan's go; those
    // from others remain.
    standing.kicked = nullptr;
    std::erase_if(standing.invites, [&](const auto& invite) { return invite->clanId == clan.Id(); });
    auto* member = New<Member>();
    member->id = who;
    member->role = role;
    member->joinDate = Time(context.now);
    clan.members.emplace_back(member);
    return *member;
}

// Takes away everything that would go on in the person's name: open requests, planned deeds and
// the membership. `who` is read again after the member is erased, so it must not be the string
// inside that member.
static void RemoveMember(const Context& context, Clan& clan, const std::string& who) {
    KeepClansParty(context, clan.Id());
    TakeBack<FragmentRequest>(context, clan, who);
    std::erase_if(clan.planned, [&](const Ref<Deed>& deed) { return deed->who == who; });
    std::erase_if(clan.members, [&](const Ref<Member>& member) { return member->id == who; });
    // The standing stays with an empty clan, which is what keeps a bot out of its sample clan.
    EditStanding(context, who).clan.clear();
}

void JoinClan(const Context& context, Clan& clan, const std::string& who) {
    AddMember(context, clan, who, TeamRole::Member);
    auto* joined = New<Data::Join>();
    joined->playerId = who;
    joined->name = NameOf(context, who);
    Happen(context, clan, *joined);
}

void AcceptInvitation(const Context& context, Clan& clan, const std::string& who,
                      const Data::TeamInviteDataObject& invitation) {
    // This drops the clan's invites from the standing, yet `invitation` is read below: the caller
    // has to keep it alive.
    AddMember(context, clan, who, TeamRole::Member);
    auto* accepted = New<Data::InvitationAccepted>();
    accepted->invitationId = invitation._id.Text();
    accepted->playerId = who;
    accepted->playerName = NameOf(context, who);
    accepted->inviterId = invitation.inviterId;
    accepted->inviterName = NameOf(context, invitation.inviterId);
    Happen(context, clan, *accepted);
}

/// The highest but the leader; of equals players before bots, and then whoever came first.
static Member& NextLeader(const Context& context, const Clan& clan) {
    // Must not end up empty, or there is no smallest element to return. LeaveClan calls this only
    // with more than one member.
    std::vector<Member*> others;
    for (const Ref<Member>& member : clan.members)
        if (member->role != TeamRole::Leader) others.push_back(member);
    return **std::ranges::min_element(others, {}, [&](const Member* member) {
        // The smallest tuple wins, so the role is negated to put the highest first, and false (a
        // player) comes before true (a bot). A co-leading bot goes before an elder player, but
        // after a co-leading player who joined later.
        return std::tuple(-static_cast<int>(member->role), !IsPlayer(context, member->id),
                          member->joinDate.ToUnixMilliseconds());
    });
}

// `who` has to be a member, as the result of Find is used unchecked. Leadership passes on before
// the removal, so that those who stay are never without a leader.
void LeaveClan(const Context& context, Clan& clan, const std::string& who) {
    Member& leaving = *clan.Find(who);
    if (leaving.role == TeamRole::Leader && clan.members.size() > 1)
        HandOver(context, clan, leaving, NextLeader(context, clan));
    RemoveMember(context, clan, who);
    auto* left = New<Data::Leave>();
    left->playerId = who;
    left->name = NameOf(context, who);
    Happen(context, clan, *left, who);
    // Comes last, because Happen above still needs the clan.
    if (clan.members.empty()) context.realm.Remove<Clan>(clan.Id());
}

// Fills in what entries about one member acting on another have in common. Names are written down
// as they are now, so the chat keeps them after a later change.
template <class Change>
static Change& ChangeOf(const Context& context, const Member& who, const std::string& whom) {
    auto* change = New<Change>();
    change->playerId = whom;
    change->playerName = NameOf(context, whom);
    change->operatorId = who.id;
    change->operatorName = NameOf(context, who.id);
    return *change;
}

void KickOut(const Context& context, Clan& clan, const Member& who, const std::string& whom,
             std::string_view reason) {
    auto& kicked = ChangeOf<Data::Kicked>(context, who, whom);
    kicked.reason = reason;
    RemoveMember(context, clan, whom);
    // The notice goes into the standing because the person no longer belongs to the clan. AddClan
    // and NewsOfClan show it until AddMember clears it.
    Ref<KickReason>& told = EditStanding(context, whom).kicked;
    told = New<KickReason>();
    told->teamId = clan.Id();
    told->teamName = clan.team->name;
    told->kickerName = kicked.operatorName;
    told->reason = reason;
    Happen(context, clan, kicked, whom);
}

void ChangeRole(const Context& context, Clan& clan, const Member& who, Member& whom, TeamRole role) {
    // Has to be compared before the role is overwritten. It relies on higher roles having greater
    // values; an equal role would be told as a demotion.
    const bool isPromoted = role > whom.role;
    whom.role = role;
    if (isPromoted) {
        auto& promoted = ChangeOf<Data::Promoted>(context, who, whom.id);
        promoted.newRole = role;
        return Happen(context, clan, promoted);
    }
    auto& demoted = ChangeOf<Data::Demoted>(context, who, whom.id);
    demoted.newRole = role;
    Happen(context, clan, demoted);
}

// Both roles change before anybody is told, and a single entry stands for the two. The old leader
// stays on as co-leader.
void HandOver(const Context& context, Clan& clan, Member& who, Member& whom) {
    who.role = TeamRole::CoLeader;
    whom.role = TeamRole::Leader;
    Happen(context, clan, ChangeOf<Data::LeadershipChange>(context, who, whom.id));
}

void TellOfClans(const Context& context, const std::string& person) {
    // Bots have no game to tell, and without an account there is nobody to reach, so both are
    // passed over.
    const Account* account = IsPlayer(context, person) ? context.realm.Find<Account>(person) : nullptr;
    if (account) context.Tell(*account->player, *New<Data::ClanNews>());
}

// --- Applications

std::vector<Application*> OpenApplications(const Context& context, const Clan& clan) {
    std::vector<Application*> open;
    for (const Ref<Application>& application : clan.applications) {
        // An application waits for less than 48 hours: exactly 48 hours after it was made it is
        // over, the same limit at which ApplyTo deletes it.
        const bool waits = !application->isRejected && context.now < application->time + kApplicationMs;
        // Whoever is in a clan by now is left out. The pointers belong to the clan and last only
        // while its applications do.
        if (waits && !ClanOf(context, application->player)) open.push_back(application);
    }
    return open;
}

Application& ApplyTo(const Context& context, Clan& clan, const std::string& who, std::string_view text) {
    // Clears out old applications whenever a new one comes. Rejected ones stay until their time is
    // over, too.
    std::erase_if(clan.applications,
                  [&](const auto& old) { return context.now >= old->time + kApplicationMs; });
    auto* application = New<Application>();
    application->id = NewId(context, clan.Id() + who).Text();
    application->player = who;
    application->text = text;
    application->time = context.now;
    clan.applications.emplace_back(application);
    // The standing remembers where somebody applied, so that AddMember can find and withdraw it
    // all. Each clan is noted once, even after several applications.
    std::vector<std::string>& clans = EditStanding(context, who).applications;
    if (std::ranges::count(clans, clan.Id()) == 0) clans.push_back(clan.Id());

    auto* told = New<Data::Apply>();
    told->applicationId = application->id;
    told->playerId = who;
    told->name = NameOf(context, who);
    told->content = text;
    Happen(context, clan, *told);
    return *application;
}

template <class Answer>
static void TellAnswer(const Context& context, Clan& clan, const Application& application,
                       const std::string& who) {
    auto* answer = New<Answer>();
    answer->applicationId = application.id;
    answer->applierId = application.player;
    answer->applierName = NameOf(context, application.player);
    answer->accepterId = who;
    answer->accepterName = NameOf(context, who);
    Happen(context, clan, *answer);
}

void DecideApplication(const Context& context, Clan& clan, Application& application, const std::string& who,
                       bool isAccepted) {
    // AddMember erases the application from the clan's list, and `application` is read after that.
    // Without this reference it could be gone by then.
    const Ref<Application> held = &application;
    if (!isAccepted) {
        // The rejected application stays in the list with its mark, and OpenApplications passes
        // over it.
        application.isRejected = true;
        return TellAnswer<Data::ApplicationDeclined>(context, clan, application, who);
    }
    AddMember(context, clan, application.player, TeamRole::Member).acceptorName = NameOf(context, who);
    // The new member's own game is told separately from the clan's chat, and only after they have
    // been added, so that it finds the clan when it asks.
    TellOfClans(context, application.player);
    TellAnswer<Data::ApplicationAccepted>(context, clan, application, who);
}

}  // namespace Backend
