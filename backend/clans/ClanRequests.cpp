/*
 * Answers the clan requests of the game, from founding and searching to roles, applications and
 * invitations. The table at the end ties a path to a handler, which reads the request from the
 * Call, tests the rules with Demand, changes the realm through the shared clan functions and
 * returns an answer object, or null when there is nothing to show. A failed Demand ends the
 * request, so the code after it relies on what was tested. Members and applications live in the
 * clan, while a player's invitations, the ids of clans applied to and the notice of a kick live in
 * that player's Standing.
 */
#include <algorithm>
#include <set>

#include "backend/bots/ClanMates.h"
#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Routes.h"
#include "backend/raids/Raids.h"
#include "data/Gacha.h"
#include "data/Inventory.h"

namespace Data = Brindlemark::Data;
using Brindlemark::Data::ClanLimits;
using JoinType = Brindlemark::Data::TeamDataObject::JoinType;

namespace Backend {

namespace {

const std::string& Me(const Call& call) {
    return call.Player().playerId;
}

// Looks the clan up after BringUpToDate, so that the reference comes from the state after the
// update. An unknown id is refused here, which is why callers use the result without a test for
// null.
const Clan& ClanNamed(const Call& call, const std::string& id) {
    BringUpToDate(call, id);
    const Clan* clan = FindClan(call, id);
    Demand(clan != nullptr, "team_info_teamDoesNotExist");
    return *clan;
}

int CountOf(const Clan& clan) {
    return static_cast<int>(clan.members.size());
}
bool IsFull(const Clan& clan) {
    return CountOf(clan) >= ClanLimits::kMembers;
}

const DataObject* ShowMembers(const Context& context, const Clan& clan) {
    auto* answer = New<Data::TeamMembers>();
    answer->members = MembersOf(context, clan);
    return answer;
}

// Keeps the order of the given clans, so sorting and cutting must be done before the call.
const DataObject* ShowClans(const Call& call, const std::vector<const Clan*>& clans) {
    auto* answer = New<Data::TeamList>();
    for (const Clan* clan : clans)
        answer->data.emplace_back(ShowClan(call, *clan));
    return answer;
}

// --- Founding and changing

/// Two lines would be too small to read.
void CheckLine(std::string_view text) {
    Demand(Trim(text).find('\n') == text.npos);
}

// Measures the trimmed name, which is the form TakeSettings stores, so spaces at the ends can't
// help a short name over the limit. Lengths are in UTF-16 units: a character outside the basic
// plane, such as most emoji, counts as two.
void CheckName(std::string_view name) {
    const int length = Utf16Length(Trim(name));
    Demand(length >= ClanLimits::kShortestName, "team_info_badDataClanNameIsTooShort");
    Demand(length <= ClanLimits::kLongestName, "team_info_badDataClanNameIsTooLong");
    CheckLine(name);
}

// Unlike a name, a tag is stored as sent, so its full length counts, spaces included. The extra
// test on the trimmed text refuses a tag that is long enough but made of nothing but spaces.
void CheckTag(std::string_view tag) {
    Demand(Utf16Length(tag) >= ClanLimits::kShortestTag && !Trim(tag).empty(),
           "team_info_badDataClanTagIsTooShort");
    Demand(Utf16Length(tag) <= ClanLimits::kLongestTag, "team_info_badDataClanTagIsTooLong");
    CheckLine(tag);
}

/// Refuses wrong values of what can be changed without paying.
void CheckSettings(const TeamDataObject& settings) {
    constexpr int kHighestRating = 4500;
    const auto& countries = TeamLocations::GetCountries();
    // The location must equal one of the listed country codes exactly; the projection compares the
    // code and not the whole entry.
    Demand(std::ranges::count(countries, settings.location, &LocationNameAndCode::countryCode) > 0,
           "team_info_creationInvalidLocationCode");
    // An enum from a request can hold a number that has no name, hence the range test. It relies
    // on Open being the smallest and Closed the largest value of JoinType.
    Demand(settings.joinType >= JoinType::Open && settings.joinType <= JoinType::Closed);
    Demand(settings.joinReq >= 0 && settings.joinReq <= kHighestRating);
    Demand(Utf16Length(settings.desc) <= ClanLimits::kLongestDescription,
           "team_info_badDataDescriptionIsTooLong");
    // Banner ids are numbered from 1 up to and including kBanners, and the sent id must match one
    // of them.
    bool isBanner = false;
    for (int i = 1; i <= ClanLimits::kBanners; ++i)
        isBanner |= settings.bannerID == Data::ClanBannerId(i);
    Demand(isBanner);
}

// A null name or tag means "leave as it is". The other fields are overwritten without such a test,
// so a request to update must carry all of them, changed or not. Nothing is checked here: callers
// run the checks first.
void TakeSettings(const TeamDataObject& settings, TeamDataObject& team) {
    if (!settings.name.IsNull()) team.name = Trim(settings.name);
    if (!settings.clanTag.IsNull()) team.clanTag = settings.clanTag;
    team.bannerID = settings.bannerID;
    team.joinType = settings.joinType;
    team.location = settings.location;
    team.joinReq = settings.joinReq;
    team.desc = settings.desc;
}

void PayFor(Call& call, const Data::BasicResource& price, std::string_view refusal) {
    Demand(TryPay(call, price.category, price.name, price.amount), refusal);
}

// Payment comes after the checks of clan, rank, name, tag and settings, so a request refused by
// one of them costs nothing. The clan is added once the price is paid.
const DataObject* Create(Call& call) {
    const TeamDataObject& settings = call.Body<TeamDataObject>();
    const Data::TeamConfigDataObject& prices = *call.Definitions().inventoryConfig->teamPrices;
    Demand(!ClanOf(call, Me(call)), "team_info_creatorAlreadyInTeam");
    Demand(call.Player().rank >= prices.requiredCreationRank, "team_info_creationNotEnoughResources");
    CheckName(settings.name);
    CheckTag(settings.clanTag);
    CheckSettings(settings);
    PayFor(call, *prices.creationCost, "team_info_creationNotEnoughResources");

    // The same id serves as the key in the realm, as the id shown to the game and as the source of
    // the unique tag, so it must be made before the other three.
    const std::string id = NewId(call, Me(call)).Text();
    Clan& clan = call.realm.Add<Clan>(id);
    clan.team->id = id;
    clan.team->uniqueTag = UniqueTag(id);
    TakeSettings(settings, *clan.team);
    // Falls back to "en-US" when the game has no lines for the founder's locale. Recommend
    // compares this value with a player's locale.
    clan.language = call.game.lines.Contains(call.Player().locale) ? call.Player().locale : "en-US";
    clan.foundedAt = clan.livedUntil = call.now;
    clan.isDescribed = true;
    // The founder joins before the answer is built, so ShowClan already finds them as the Leader.
    AddMember(call, clan, Me(call), TeamRole::Leader);
    auto* created = New<Data::ClanCreated>();
    created->playerId = Me(call);
    created->name = call.Player().name;
    Happen(call, clan, *created);

    auto* answer = New<Data::TeamCreationDataObject>();
    answer->team = ShowClan(call, clan, true);
    answer->raidData = ShowClanRaid(call);
    // Taken after PayFor, so the game gets what is left once the price is paid.
    answer->resources = &call.Resources();
    return answer;
}

// Splits the settings in two: name and tag need a permission of their own and cost resources when
// they change, while the rest needs just the general permission to edit and is free.
const DataObject* Update(Call& call) {
    constexpr std::string_view kNotAllowed = "team_info_settingHandlingNotPossibleWithCurrentRole",
                               kTooPoor = "team_info_settingNotEnoughResources";
    const TeamDataObject& settings = call.Body<TeamDataObject>();
    const Data::TeamConfigDataObject& prices = *call.Definitions().inventoryConfig->teamPrices;
    Clan& clan = OwnClan(call);
    const TeamMembership* me = clan.Find(Me(call));
    Demand(Data::WhyNotEdit(me).empty(), kNotAllowed);
    // A name or tag that is sent but equals the present one is no change and costs nothing. With
    // "Foxes" stored, " Foxes " trims to the same name, so hasNewName is false and both its check
    // and its payment are skipped. Tags are compared untrimmed, as they are stored.
    const bool hasNewName = !settings.name.IsNull() && Trim(settings.name) != clan.team->name,
               hasNewTag = !settings.clanTag.IsNull() && !(settings.clanTag == clan.team->clanTag);
    Demand(!hasNewName || Data::WhyNotEditName(me).empty(), kNotAllowed);
    Demand(!hasNewTag || Data::WhyNotEditTag(me).empty(), kNotAllowed);
    if (hasNewName) CheckName(settings.name);
    if (hasNewTag) CheckTag(settings.clanTag);
    CheckSettings(settings);
    // The two prices are separate: changing both in one request charges both. Payment waits until
    // the values have passed their checks.
    if (hasNewName) PayFor(call, *prices.nameChangeCost, kTooPoor);
    if (hasNewTag) PayFor(call, *prices.tagChangeCost, kTooPoor);
    TakeSettings(settings, *clan.team);
    clan.isDescribed = true;
    TellClanOfLook(call, Me(call));

    auto* answer = New<Data::TeamUpdateDataObject>();
    answer->team = ShowClan(call, clan, true);
    answer->resources = &call.Resources();
    return answer;
}

// --- Looking

std::vector<const Clan*> ByRating(const Context& context, std::vector<const Clan*> clans) {
    std::vector<std::pair<int, const Clan*>> rated;
    for (const Clan* clan : clans)
        rated.emplace_back(RatingOf(context, *clan), clan);
    std::ranges::stable_sort(rated, std::greater(), [](const auto& each) { return each.first; });
    // Writes back into the parameter, which is the function's own copy and has exactly as many
    // places as there are rated clans.
    std::ranges::transform(rated, clans.begin(), [](const auto& each) { return each.second; });
    return clans;
}

// Gathers what the rules of joining need to know about the player in relation to one clan.
Data::Newcomer Newcomer(const Call& call, const Clan& clan) {
    Data::Newcomer who{.mmr = call.Player().mmr, .isInClan = ClanOf(call, Me(call)) != nullptr};
    // An application counts until kApplicationMs after it was sent, and a rejected one counts just
    // as well, since isRejected isn't looked at. At exactly that moment it has lapsed.
    for (const Ref<Application>& application : clan.applications)
        who.hasApplied |= application->player == Me(call) && call.now < application->time + kApplicationMs;
    if (const Standing* standing = call.realm.Find<Standing>(Me(call))) {
        for (const auto& invite : standing->invites)
            who.isInvited |= invite->clanId == clan.Id();
    }
    return who;
}

/// Those that would let the player in: at once, or after an application. Their language comes first.
const DataObject* Recommend(Call& call) {
    constexpr size_t kMost = 12;
    std::vector<const Clan*> clans = ByRating(call, AllClans(call));
    std::erase_if(clans, [&](const Clan* clan) {
        Data::Newcomer who = Newcomer(call, *clan);
        // Membership is masked out, so a player who is already in a clan still gets suggestions
        // instead of an empty list.
        who.isInClan = false;
        return !Data::WhyNotJoin(who, *ShowClan(call, *clan)).empty();
    });
    // Both partitions are stable and the later one weighs more. The result is four groups: open
    // clans in the player's language, other clans in that language, open clans in other languages,
    // then the rest, with the highest rating first inside a group. Swapping the two calls would
    // put openness above language.
    std::ranges::stable_partition(clans,
                                  [](const Clan* clan) { return clan->team->joinType == JoinType::Open; });
    std::ranges::stable_partition(clans,
                                  [&](const Clan* clan) { return clan->language == call.Player().locale; });
    // The minimum matters: a plain resize to 12 would fill a shorter list with null pointers,
    // which ShowClans would then follow.
    clans.resize(std::min(clans.size(), kMost));
    return ShowClans(call, clans);
}

const DataObject* ShowOne(Call& call) {
    return ShowClan(call, ClanNamed(call, call.Text("teamId")));
}

// A single unknown id refuses the whole request, since ClanNamed demands that the clan exists.
// ShowProfiles, by contrast, skips unknown ids.
const DataObject* ShowMany(Call& call) {
    std::vector<const Clan*> clans;
    for (const std::string& id : Split(call.Text("teamIds"), ','))
        clans.push_back(&ClanNamed(call, id));
    return ShowClans(call, clans);
}

const DataObject* ShowMembersOf(Call& call) {
    return ShowMembers(call, ClanNamed(call, call.Text("teamId")));
}

// Turns typed text into the form the searches compare with: trimmed and in lower case, so "  Foxes
// " becomes "foxes". The limit of 60 applies to the text as sent, spaces included, and text of
// spaces alone counts as empty.
std::string Query(const Call& call, std::string_view text) {
    constexpr int kLongest = 60;
    Demand(!Trim(text).empty(), "team_info_searchQueryEmpty");
    Demand(Utf16Length(text) <= kLongest, "team_info_searchQueryTooLong");
    return ToLower(Trim(text));
}

// Lowers just the first text, so the part must already be in lower case, as Query returns it. An
// empty part is found in any text, which is how Search treats an absent name.
bool Contains(std::string_view text, std::string_view part) {
    return ToLower(text).find(part) != std::string::npos;
}

/// The game shows the last one on top.
const DataObject* ShowFound(const Call& call, const std::function<bool(const Clan&)>& fits) {
    constexpr size_t kMost = 30;
    std::vector<const Clan*> clans = AllClans(call);
    std::erase_if(clans, [&](const Clan* clan) { return !fits(*clan); });
    clans = ByRating(call, clans);
    clans.resize(std::min(clans.size(), kMost));
    std::ranges::reverse(clans);
    return ShowClans(call, clans);
}

// Buckets are 500 points wide and follow from the number of the enum value. The one numbered 3 has
// place 2 and takes 1000 to 1499, since the lower end belongs to it and the upper end to the next.
// The top bucket has no upper end.
bool IsIn(Data::RatingBucket bucket, int rating) {
    constexpr int kStep = 500;
    const int place = static_cast<int>(bucket) - 1;
    return bucket == Data::RatingBucket::any ||
           (rating >= place * kStep &&
            (bucket == Data::RatingBucket::mmr4500plus || rating < (place + 1) * kStep));
}

bool IsIn(Data::TeamSearchDataObject::MemberCountBucket bucket, int members) {
    using enum Data::TeamSearchDataObject::MemberCountBucket;
    const int most = ClanLimits::kMembers;
    // The row is picked by the number of the enum value, so the rows must stay in the order of the
    // enum and a new bucket needs a row here. Both ends are included: row 3 takes 7 to 12, so a
    // clan of 13 falls into the next one. The second row means "has room" and the last "full".
    const std::pair<int, int> ranges[] = {{0, most}, {0, most - 1}, {1, 6}, {7, 12}, {13, 18}, {most, most}};
    const auto& [first, last] = ranges[static_cast<size_t>(bucket)];
    return members >= first && members <= last;
}

/// A filter of the search. An absent one lets everything through; refuses unknown words.
template <class Bucket>
Bucket BucketOf(const Document& filters, std::string_view name) {
    if (filters[name].IsNull()) return Bucket::any;
    const std::optional<Bucket> bucket = ParseEnum<Bucket>(filters[name].AsText());
    Demand(bucket.has_value());
    return *bucket;
}

// A clan must pass all the filters given. The lambda refers to the local filter values, which is
// fine because ShowFound calls it before it returns.
const DataObject* Search(Call& call) {
    const std::optional<Document> filters = ReadBson(call.body);
    Demand(filters.has_value());
    const std::string text = (*filters)["text"].IsNull() ? "" : Query(call, (*filters)["text"].AsText());
    const std::string& location = (*filters)["location"].AsText();
    const int joinType = (*filters)["joinType"].AsInt32();
    const auto rating = BucketOf<Data::RatingBucket>(*filters, "ratingBucket");
    const auto members =
        BucketOf<Data::TeamSearchDataObject::MemberCountBucket>(*filters, "memberCountBucket");
    return ShowFound(call, [&](const Clan& clan) {
        // An empty location and a joinType of 0 switch their filters off. The rating bucket is
        // held against the rating that the clan requires for joining, not against the clan's own
        // rating, which decides just the order of the results.
        return Contains(clan.team->name, text) && (location.empty() || clan.team->location == location) &&
               (joinType == 0 || static_cast<int>(clan.team->joinType) == joinType) &&
               IsIn(rating, clan.team->joinReq) && IsIn(members, CountOf(clan));
    });
}

const DataObject* FindByName(Call& call) {
    const std::string text = Query(call, call.Text("query"));
    return ShowFound(call, [&](const Clan& clan) { return Contains(clan.team->name, text); });
}

// Unlike the search by name, this needs the whole tag to match, either the unique one or the one
// the clan chose. The query is in lower case, so the chosen tag is lowered before comparing, while
// the unique one is compared as stored.
const DataObject* FindByTag(Call& call) {
    const std::string tag = Query(call, call.Text("query"));
    return ShowFound(call, [&](const Clan& clan) {
        return clan.team->uniqueTag == tag || ToLower(clan.team->clanTag) == tag;
    });
}

// --- Players

const DataObject* ShowPlayers(const Call& call, const std::function<bool(const Person&)>& fits) {
    constexpr size_t kMost = 50;
    std::vector<Ranked> people = SearchPeople(call, fits);
    people.resize(std::min(people.size(), kMost));
    auto* answer = New<Data::PlayerProfileList>();
    for (const Ranked& player : people)
        answer->data.emplace_back(FindProfile(call, player.person));
    return answer;
}

const DataObject* SearchPlayers(Call& call) {
    const std::optional<Document> filters = ReadBson(call.body);
    Demand(filters.has_value());
    const std::string name = (*filters)["name"].IsNull() ? "" : Query(call, (*filters)["name"].AsText());
    const auto rating = BucketOf<Data::RatingBucket>(*filters, "ratingBucket");
    // The filter has three states: null shows everybody, true just players in a clan, false just
    // players without one.
    const Document& inClan = (*filters)["inClan"];
    // Collecting the member ids once makes the test for each person a quick lookup instead of a
    // walk through all clans. The set holds views of ids owned by the members, so clans mustn't
    // change while it is in use. Without the filter it stays empty and isn't consulted.
    std::set<std::string_view> members;
    for (const Clan* clan : inClan.IsNull() ? std::vector<const Clan*>() : AllClans(call))
        for (const Ref<Member>& member : clan->members)
            members.insert(member->id);
    return ShowPlayers(call, [&](const Person& person) {
        return person.name.find(name) != person.name.npos && IsIn(rating, person.mmr) &&
               (inClan.IsNull() || inClan.AsBool() == members.contains(person.id));
    });
}

const DataObject* FindPlayers(Call& call) {
    const std::string name = Query(call, call.Text("query"));
    return ShowPlayers(call,
                       [&](const Person& person) { return person.name.find(name) != person.name.npos; });
}

const DataObject* FindPlayersByTag(Call& call) {
    const std::string tag = Query(call, call.Text("query"));
    return ShowPlayers(call, [&](const Person& person) { return person.tag == tag; });
}

/// The profiles of players and bots. Unknown ids are left out.
const DataObject* ShowProfiles(Call& call) {
    constexpr size_t kMost = 200;
    const std::vector<std::string> ids = Split(call.Text("playerIds"), ',');
    // The limit counts ids as sent, before any lookup, so repeated and unknown ones count too.
    // With 201 ids the whole request is refused rather than cut short.
    Demand(ids.size() <= kMost);
    auto* answer = New<Data::PlayerProfileList>();
    for (const std::string& id : ids)
        if (PlayerProfileData* profile = FindProfile(call, id)) answer->data.emplace_back(profile);
    return answer;
}

// --- Coming and going

const DataObject* ShowJoined(const Call& call, const Clan& clan) {
    auto* answer = New<Data::TeamJoinDataObject>();
    answer->team = ShowClan(call, clan, true);
    answer->raidData = ShowClanRaid(call);
    return answer;
}

// Of the join types only Open gets through; the other three are refused one by one so that the
// player learns what is required instead. The clan is opened for editing after the last check.
const DataObject* Enter(Call& call) {
    const Clan& clan = ClanNamed(call, call.Text("teamId"));
    const JoinType joinType = clan.team->joinType;
    Demand(!ClanOf(call, Me(call)), "team_error_alreadyInClan");
    Demand(!IsFull(clan), "team_info_joinFailFullClan");
    Demand(joinType != JoinType::Apply, "team_info_joinApplicationIsRequired");
    Demand(joinType != JoinType::Invitation, "team_info_joinInviteIsRequired");
    Demand(joinType != JoinType::Closed, "team_info_joinFailClosedClan");
    Demand(call.Player().mmr >= clan.team->joinReq, "team_info_applicationJoinRequirementNotMet");
    Clan& joined = *EditClan(call, clan.Id());
    JoinClan(call, joined, Me(call));
    return ShowJoined(call, joined);
}

const DataObject* Exit(Call& call) {
    LeaveClan(call, OwnClan(call), Me(call));
    return nullptr;
}

/// Somebody in the same clan, with the role that the player has seen.
Member& Other(const Call& call, const Clan& clan, std::string_view id) {
    Member* member = clan.Find(id);
    Demand(member && id != Me(call), "team_info_operateFailedTargetNotInClan");
    return *member;
}
// The request names the role that was on the player's screen, which guards against acting on an
// outdated list. If two players both promote the same Member, the second request still says Member
// while the role has moved on, so it is refused and the target rises one step, not two.
Member& OtherAsSeen(const Call& call, const Clan& clan) {
    Member& member = Other(call, clan, call.Text("playerId"));
    Demand(call.Int("fromRole") == static_cast<int>(member.role), "team_info_roleNotAsExpected");
    return member;
}

const DataObject* Promote(Call& call) {
    Clan& clan = OwnClan(call);
    const Member& me = *clan.Find(Me(call));
    Member& member = OtherAsSeen(call, clan);
    Demand(Data::WhyNotPromote(me, member).empty(), "team_info_roleTooLow");
    // A step that would hand over leadership is turned away here, since it changes two members at
    // once. TransferLeadership handles that case.
    Demand(!Data::IsHandover(me, member), "team_info_roleChangeFailed");
    ChangeRole(call, clan, me, member, Data::NextRole(member.role));
    return ShowMembers(call, clan);
}

const DataObject* Demote(Call& call) {
    Clan& clan = OwnClan(call);
    const Member& me = *clan.Find(Me(call));
    Member& member = OtherAsSeen(call, clan);
    // Tested before the permission, so that the lowest role gets its own message and PreviousRole
    // isn't asked for a role below it.
    Demand(member.role != TeamRole::Member, "team_info_roleMemberCannotBeDemoted");
    Demand(Data::WhyNotDemote(me, member).empty(), "team_info_roleTooLow");
    ChangeRole(call, clan, me, member, Data::PreviousRole(member.role));
    return ShowMembers(call, clan);
}

// Both members are editable here because leadership passes from one to the other. The caller's
// role is tested first, so somebody who isn't the leader hears about their own role and not about
// the target's.
const DataObject* TransferLeadership(Call& call) {
    Clan& clan = OwnClan(call);
    Member& me = *clan.Find(Me(call));
    Member& member = OtherAsSeen(call, clan);
    Demand(me.role == TeamRole::Leader, "team_info_roleTooLow");
    Demand(Data::IsHandover(me, member), "team_info_roleLeaderCanOnlyBeTransferredToCoLeaders");
    HandOver(call, clan, me, member);
    return ShowMembers(call, clan);
}

const DataObject* Kick(Call& call) {
    const std::optional<Document> body = ReadBson(call.body);
    Demand(body.has_value());
    const std::string& reason = (*body)["reason"].AsText();
    Clan& clan = OwnClan(call);
    // Uses Other and not OtherAsSeen: a kick doesn't depend on which role the player last saw.
    const Member& member = Other(call, clan, (*body)["playerId"].AsText());
    Demand(Data::WhyNotKick(*clan.Find(Me(call)), member).empty(), "team_info_roleTooLow");
    Demand(Utf16Length(reason) <= ClanLimits::kLongestReason);
    // The id is copied into a string of its own because KickOut removes the member that holds it.
    // For the same reason the member reference mustn't be used after this call.
    KickOut(call, clan, *clan.Find(Me(call)), std::string(member.id), reason);
    return ShowMembers(call, clan);
}

// Clears the notice of a kick. A player without a Standing has none, and the request still
// succeeds, so repeating it does no harm.
const DataObject* AcknowledgeKick(Call& call) {
    if (Standing* standing = call.realm.Edit<Standing>(Me(call))) standing->kicked = nullptr;
    return nullptr;
}

const DataObject* AcknowledgeApproval(Call& call) {
    const Clan* clan = ClanOf(call, Me(call));
    // The name is cleared in the player's own member record. Somebody who has left the clan in the
    // meantime has no such record, and the request then does nothing.
    if (clan) EditClan(call, clan->Id())->Find(Me(call))->acceptorName.clear();
    return nullptr;
}

// --- Applications

Data::TeamApplicationDataObject* Show(const Clan& clan, const Application& application) {
    auto* record = New<Data::TeamApplicationDataObject>();
    record->id = application.id;
    record->clanId = clan.Id();
    record->playerId = application.player;
    record->application = application.text;
    record->creationTime = DateTime::FromUnixMilliseconds(application.time);
    record->rejected = application.isRejected;
    return record;
}

// Shared by CanApply and SendApplication, so the question beforehand gets the same refusals as the
// sending itself. The length of the text is tested just when sending, as CanApply has no text.
void CheckApplication(const Call& call, const Clan& clan) {
    Demand(!ClanOf(call, Me(call)), "team_info_applierAlreadyInClan");
    Demand(clan.team->joinType == JoinType::Apply, "team_info_applicationsNotEnabled");
    Demand(!IsFull(clan), "team_info_applicationClanIsFull");
    Demand(call.Player().mmr >= clan.team->joinReq, "team_info_applicationJoinRequirementNotMet");
    for (const Ref<Application>& application : clan.applications) {
        // Skips other players' applications and those that have lapsed. If kApplicationMs were
        // 500, one sent at 1000 would block a new one through 1499 and no longer at 1500. A
        // rejected one blocks for the same time, with a message of its own.
        if (application->player != Me(call) || call.now >= application->time + kApplicationMs) continue;
        Refuse(application->isRejected ? "team_info_applicationAlreadyRejected"
                                       : "team_info_applicationAlreadyPending");
    }
}

const DataObject* SendApplication(Call& call) {
    const auto& application = call.Body<Data::TeamApplicationDataObject>();
    CheckApplication(call, ClanNamed(call, application.clanId));
    Demand(Utf16Length(application.application) <= ClanLimits::kLongestApplication);
    Clan& clan = *EditClan(call, application.clanId);
    return Show(clan, ApplyTo(call, clan, Me(call), application.application));
}

const DataObject* CanApply(Call& call) {
    CheckApplication(call, ClanNamed(call, call.Text("clanId")));
    return nullptr;
}

// The Standing lists just the ids of clans, and the applications themselves are read from those
// clans. Clans that have ended and applications that have lapsed are passed over, while rejected
// ones are shown with their mark until they lapse.
const DataObject* ShowOwnApplications(Call& call) {
    auto* answer = New<Data::TeamApplicationList>();
    const Standing* standing = call.realm.Find<Standing>(Me(call));
    if (!standing) return answer;
    for (const std::string& id : standing->applications) {
        const Clan* clan = FindClan(call, id);
        if (!clan) continue;
        for (const Ref<Application>& application : clan->applications) {
            if (application->player == Me(call) && call.now < application->time + kApplicationMs)
                answer->data.emplace_back(Show(*clan, *application));
        }
    }
    return answer;
}

const DataObject* ShowClansApplications(Call& call) {
    const Clan& clan = OwnClan(call, "team_error_applicationGetNotPartOfClan");
    auto* answer = New<Data::TeamApplicationList>();
    for (const Application* application : OpenApplications(call, clan))
        answer->data.emplace_back(Show(clan, *application));
    return answer;
}

// The common part of Accept and Decline. The search covers just the player's own clan, so the id
// of an application to another clan is reported as one that doesn't exist.
Clan& Answer(Call& call, bool isAccepted) {
    Clan& clan = OwnClan(call);
    Demand(clan.Find(Me(call))->role >= TeamRole::Elder,
           "team_info_applicationHandlingNotPossibleWithCurrentRole");
    const auto application =
        std::ranges::find(clan.applications, call.Text("applicationId"), &Application::id);
    // The comparison with end() must come first, since the tests after it follow the iterator.
    Demand(application != clan.applications.end() && !(*application)->isRejected &&
               call.now < (*application)->time + kApplicationMs,
           "team_info_applicationDoesNotExist");
    // These two matter just for accepting. An application can still be declined when the clan is
    // full or the applicant has joined another.
    if (isAccepted) {
        Demand(!ClanOf(call, (*application)->player), "team_info_applicantAlreadyInClan");
        Demand(!IsFull(clan), "team_info_applicationClanIsFull");
    }
    DecideApplication(call, clan, **application, Me(call), isAccepted);
    return clan;
}

const DataObject* Accept(Call& call) {
    return ShowMembers(call, Answer(call, true));
}

const DataObject* Decline(Call& call) {
    Answer(call, false);
    return nullptr;
}

// --- Invitations

using Invitation = Data::TeamInviteDataObject;

// Drops invitations whose clan no longer exists. Invite runs it on the stored list, InvitationsOf
// on a copy.
void ForgetEndedClans(const Context& context, std::vector<Ref<Invitation>>& invites) {
    std::erase_if(invites, [&](const auto& invite) { return !FindClan(context, invite->clanId); });
}

const DataObject* Invite(Call& call) {
    Clan& clan = OwnClan(call);
    const std::string id = call.Text("playerId");
    Demand(clan.Find(Me(call))->role > TeamRole::Member, "team_info_roleTooLow");
    Demand(clan.team->joinType != JoinType::Closed, "team_info_inviteNotEnabled");
    Demand(!IsFull(clan), "team_info_inviteSendFailedClanIsFull");
    Demand(FindProfile(call, id) != nullptr);
    Demand(!ClanOf(call, id), "team_info_inviteSendFailedAlreadyInClan");
    std::vector<Ref<Invitation>>& invites = EditStanding(call, id).invites;
    // Ended clans go first, so that their invitations don't take up any of the five places counted
    // below. With four left a new one still fits; with five it is refused.
    ForgetEndedClans(call, invites);
    Demand(std::ranges::count(invites, clan.Id(), &Invitation::clanId) == 0,
           "team_info_inviteSendFailedAlreadyPending");
    constexpr size_t kMost = 5;
    Demand(invites.size() < kMost, "team_info_inviteInboxIsFull");
    auto* invitation = New<Invitation>();
    invitation->_id = NewId(call, clan.Id() + id);
    invitation->clanId = clan.Id();
    invitation->inviterId = Me(call);
    invitation->inviteeId = id;
    // Stored before the two calls below, so the invitation is already in the invitee's Standing
    // when they run.
    invites.emplace_back(invitation);
    TellOfClans(call, id);
    ReactToInvitation(call, clan, *invitation);
    return nullptr;
}

// Works on a copy of the list, so that merely looking doesn't change the stored one. The clans of
// the returned invitations have been found to exist, which ShowInvitationDetails relies on.
std::vector<Ref<Invitation>> InvitationsOf(const Call& call) {
    const Standing* standing = call.realm.Find<Standing>(Me(call));
    std::vector<Ref<Invitation>> invites = standing ? standing->invites : std::vector<Ref<Invitation>>();
    ForgetEndedClans(call, invites);
    return invites;
}

const DataObject* ShowInvitations(Call& call) {
    auto* answer = New<Data::TeamInviteList>();
    answer->data = InvitationsOf(call);
    return answer;
}

const DataObject* ShowInvitationDetails(Call& call) {
    const std::vector<std::string> ids = Split(call.Text("inviteIds"), ',');
    auto* answer = New<Invitation::InviteDatas>();
    // Walks the player's own invitations and picks those asked for, so ids that belong to somebody
    // else simply find nothing. An inviter without a profile is left out, so the two lists can
    // differ in length and mustn't be matched by position.
    for (const Ref<Invitation>& invite : InvitationsOf(call)) {
        if (std::ranges::count(ids, invite->_id.Text()) == 0) continue;
        answer->clans.emplace_back(ShowClan(call, *FindClan(call, invite->clanId)));
        if (PlayerProfileData* inviter = FindProfile(call, invite->inviterId))
            answer->invitors.emplace_back(inviter);
    }
    return answer;
}

// Removes an invitation from the player's own list and hands it to the caller; accepting and
// declining both use it up this way.
Ref<Invitation> TakeInvitation(const Call& call) {
    std::vector<Ref<Invitation>>& invites = EditStanding(call, Me(call)).invites;
    const auto invite =
        std::ranges::find(invites, call.Text("inviteId"), [](const auto& each) { return each->_id.Text(); });
    Demand(invite != invites.end(), "team_info_inviteDoesNotExist");
    // The Ref is copied out first, because erase makes the iterator invalid and drops the list's
    // hold on the invitation.
    const Ref<Invitation> taken = *invite;
    invites.erase(invite);
    return taken;
}

// An invitation stands in for the clan's entry rules: neither the join type nor the required
// rating is tested, unlike in Enter. A free place is still needed, and the player must not be in a
// clan.
const DataObject* FollowInvitation(Call& call) {
    const Ref<Invitation> invite = TakeInvitation(call);
    Demand(!ClanOf(call, Me(call)), "team_error_alreadyInClan");
    const Clan& clan = ClanNamed(call, invite->clanId);
    Demand(!IsFull(clan), "team_info_joinFailFullClan");
    Clan& joined = *EditClan(call, clan.Id());
    AcceptInvitation(call, joined, Me(call), *invite);
    return ShowJoined(call, joined);
}

const DataObject* DeclineInvitation(Call& call) {
    TakeInvitation(call);
    return nullptr;
}

// InClans is instantiated with the handler as its template argument, so a new handler needs the
// same shape as these: it takes a Call& and returns a const DataObject*.
constexpr Route kClanEndpoints[] = {
    {"/v1/team/create", &InClans<Create>},
    {"/v1/team/update", &InClans<Update>},
    {"/v1/team/recommended", &InClans<Recommend>},
    {"/v1/team/get", &InClans<ShowOne>},
    {"/v1/team/getMany", &InClans<ShowMany>},
    {"/v1/team/members", &InClans<ShowMembersOf>},
    {"/v1/team/search", &InClans<Search>},
    {"/v1/team/find", &InClans<FindByName>},
    {"/v1/team/searchByTag", &InClans<FindByTag>},
    {"/v1/team/searchPlayer", &InClans<SearchPlayers>},
    {"/v1/team/findPlayer", &InClans<FindPlayers>},
    {"/v1/team/searchPlayerByTag", &InClans<FindPlayersByTag>},
    {"/v1/team/getProfiles", &InClans<ShowProfiles>},
    {"/v1/team/join", &InClans<Enter>},
    {"/v1/team/leave", &InClans<Exit>},
    {"/v1/team/promote", &InClans<Promote>},
    {"/v1/team/demote", &InClans<Demote>},
    {"/v1/team/transferLeadership", &InClans<TransferLeadership>},
    {"/v1/team/kick", &InClans<Kick>},
    {"/v1/team/acknowledgeKick", &InClans<AcknowledgeKick>},
    {"/v1/team/acknowledgeApplicationApproval", &InClans<AcknowledgeApproval>},
    {"/v1/team/apply", &InClans<SendApplication>},
    {"/v1/team/canApply", &InClans<CanApply>},
    {"/v1/team/playerApplications", &InClans<ShowOwnApplications>},
    {"/v1/team/getApplications", &InClans<ShowClansApplications>},
    {"/v1/team/acceptApplication", &InClans<Accept>},
    {"/v1/team/declineApplication", &InClans<Decline>},
    {"/v1/team/invite", &InClans<Invite>},
    {"/v1/team/getInvites", &InClans<ShowInvitations>},
    {"/v1/team/getInviteDatas", &InClans<ShowInvitationDetails>},
    {"/v1/team/acceptInvite", &InClans<FollowInvitation>},
    {"/v1/team/declineInvite", &InClans<DeclineInvitation>},
};

}  // namespace

// The span doesn't copy the table but points to it, which works because the table has static
// storage and lasts as long as the program.
const std::span<const Route> kClanRoutes = kClanEndpoints;

}  // namespace Backend
