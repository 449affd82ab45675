/*
 * Makes the bots of a clan talk, give, ask, fight, come and go. Time is caught up on demand:
 * BringUpToDate finds out how far a clan has lived, and LetBotsAct goes through the rest minute by
 * minute. It merges the deeds that DeedsIn derives for each minute with those stored in
 * clan.planned, and Do carries out each with the clock set to its own time. The React functions
 * fill clan.planned when something happens. Chance is seeded by names, times and the chat's
 * counter, so the same state leads to the same deeds.
 */
#include "backend/bots/ClanMates.h"

#include <algorithm>
#include <set>

#include "backend/clans/Clans.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "data/Donations.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Units.h"

namespace Data = Brindlemark::Data;
using JoinType = Brindlemark::Data::TeamDataObject::JoinType;
using Kind = Backend::Deed::Kind;

namespace Backend {

namespace {

constexpr int64_t kSecondMs = 1000, kHourMs = 60 * kMinuteMs;

// --- When a bot is awake. It follows from its name.

struct Hours {
    // Hours of the day in UTC. The span may run past midnight.
    int first, count;
};

Hours HoursOf(std::string_view person) {
    const int seed = SeedOf(person);
    // Dividing by 24 first keeps the length apart from the beginning. A seed of 50 gives a start
    // at 2 and 9 + 2 = 11 hours, so this bot is awake until 13.
    return {seed % 24, 9 + seed / 24 % 5};
}

int HoursUntil(const Hours& hours, int64_t time) {
    // Counts the hours since the bot got up, across midnight. With a start at 22 and 9 hours, 3
    // o'clock is 5 hours in, hence awake and 0; 10 o'clock is 12 hours in, and 12 remain until 22.
    const int hour = static_cast<int>(time / kHourMs % 24), passed = (hour - hours.first + 24) % 24;
    return passed < hours.count ? 0 : 24 - passed;
}

/// The clan's bots who are awake. One always is: when all sleep, whoever gets up first.
std::vector<Member*> Awake(const Context& context, const Clan& clan, int64_t time) {
    std::vector<Member*> awake;
    Member* next = nullptr;
    // More than any real wait, so that the first bot is taken as a candidate in any case. Of bots
    // with equal waits the earlier member stays.
    int wait = 25;
    for (const Ref<Member>& member : clan.members) {
        if (IsPlayer(context, member->id)) continue;
        const int until = HoursUntil(HoursOf(member->id), time);
        if (until == 0) awake.push_back(member);
        if (until < wait) next = member;
        wait = std::min(wait, until);
    }
    if (awake.empty() && next) awake.push_back(next);
    return awake;
}

// Leaves out players without an account, so that callers can look up the account of each result
// without a check.
std::vector<Member*> PlayersIn(const Context& context, const Clan& clan) {
    std::vector<Member*> players;
    for (const Ref<Member>& member : clan.members)
        if (IsPlayer(context, member->id) && context.realm.FindEntry<Account>(member->id))
            players.push_back(member);
    return players;
}

// --- Chance

const Habit& HabitOf(const Context& context, std::string_view person) {
    const auto& habits = context.game.habits;
    // Divided by 7 so that the habit doesn't simply follow the waking hours, which come from the
    // same seed. The game needs at least one habit.
    return *habits.ItemAt(SeedOf(person) / 7 % habits.Count()).value;
}

/// Chance that only changes with the next entry of the clan's chat: who asks again gets the same.
Random ChanceIn(const Clan& clan, int salt = 0) {
    // The salt tells apart draws that are made while the chat stands still, such as those for two
    // gifts to one request.
    return Random(SeedOf(clan.Id() + std::to_string(clan.seq)) + salt);
}

template <class T>
const T& Pick(const std::vector<T>& from, Random& chance) {
    // The list must not be empty; callers see to that.
    return from[static_cast<size_t>(chance.Range(0, static_cast<int>(from.size())))];
}

// What `about` holds depends on the kind: a person, or the id of a request, an application or an
// invitation. `who` stays empty where the one who acts is only chosen when the time has come.
void Plan(Clan& clan, Kind kind, int64_t time, const std::string& who = {}, const std::string& about = {}) {
    auto* deed = New<Deed>();
    deed->kind = kind;
    deed->time = time;
    deed->who = who;
    deed->about = about;
    clan.planned.emplace_back(deed);
}

bool IsPlanned(const Clan& clan, Kind kind, std::string_view about) {
    // Neither the time nor who acts matters: one plan of a kind about the same person or thing is
    // enough.
    return std::ranges::any_of(
        clan.planned, [&](const Ref<Deed>& deed) { return deed->kind == kind && deed->about == about; });
}

// --- Talk

using Messages = std::vector<const Data::Message*>;

/// What was said last in the chat, from the newest back.
Messages LastMessages(const Clan& clan, size_t most) {
    Messages messages;
    // The index is lowered after the comparison, so the walk ends at 0 without wrapping round.
    // Entries that aren't messages are passed over and don't count towards the limit.
    for (size_t i = clan.entries.size(); i-- > 0 && messages.size() < most;) {
        if (const auto* message = dynamic_cast<const Data::Message*>(clan.entries[i].Get()))
            messages.push_back(message);
    }
    return messages;
}

/// Nobody repeats what was said a moment ago, or even today if there is something else to say. "" when there
/// is nothing.
std::string LineFor(const Context& context, const Clan& clan, std::string_view occasion,
                    const std::string& about, Random& chance) {
    std::vector<std::string> lines;
    // Names are filled in before the comparison with the chat, so a greeting for one person
    // doesn't use up the same greeting for another.
    for (const std::string& line : context.game.lines.At(clan.language).At(occasion))
        lines.push_back(FormatText(line, {about.empty() ? about : NameOf(context, about)}));
    // First leaves out what the last 60 messages said, and if that leaves nothing, only the last
    // 20. With 30 lines that were all said in the last 60 messages, 15 of them in the last 20, the
    // other 15 are left to choose from.
    for (const size_t remembered : {60, 20}) {
        std::vector<std::string> fresh = lines;
        for (const Data::Message* message : LastMessages(clan, remembered))
            std::erase(fresh, message->content);
        if (!fresh.empty()) return Pick(fresh, chance);
    }
    return "";
}

void SayLine(const Context& context, Clan& clan, const std::string& who, std::string_view occasion,
             const std::string& about, Random& chance) {
    const std::string line = LineFor(context, clan, occasion, about, chance);
    if (!line.empty()) Say(context, clan, who, line);
}

/// A bot says something by itself. Bots do so twice in ten minutes at most.
void Chat(const Context& context, Clan& clan, const std::string& who, std::string_view occasion,
          Random& chance) {
    const auto isRecent = [&](const Data::Message* message) {
        return !IsPlayer(context, message->playerId) &&
               message->dt.ToUnixMilliseconds() > context.now - 10 * kMinuteMs;
    };
    // Looks at the last four messages only. Once players have written enough in between, the bots'
    // older lines drop out of view and they may speak up again.
    if (std::ranges::count_if(LastMessages(clan, 4), isRecent) < 2)
        SayLine(context, clan, who, occasion, "", chance);
}

bool IsQuestion(std::string_view text) {
    // The second is the full-width question mark of East Asian texts.
    return text.find('?') != text.npos || text.find("？") != text.npos;
}

void PlanAnswer(const Context& context, Clan& clan, const Data::Message& message) {
    Random chance = ChanceIn(clan);
    const bool isPlayer = IsPlayer(context, message.playerId);
    const Messages last = LastMessages(clan, 3);
    // For a bot's message: once the last three messages are all from bots it gets no answer, and
    // otherwise only about three in ten go on to the steps below. A player's message passes in any
    // case.
    const bool isAlone = std::ranges::none_of(
        last, [&](const Data::Message* each) { return IsPlayer(context, each->playerId); });
    // Bots would go on answering each other for ever.
    if (!isPlayer && ((isAlone && last.size() == 3) || chance.Value() > 0.3f)) return;
    const bool isQuestion = IsQuestion(message.content);
    // Several messages in a row get one reply: while a greeting or a reply to somebody is planned,
    // only a question of theirs leads to another plan.
    if (!isQuestion &&
        (IsPlanned(clan, Kind::Greet, message.playerId) || IsPlanned(clan, Kind::Reply, message.playerId)))
        return;

    // Who opens a conversation is answered in any case, like questions.
    const bool isFirst =
        isPlayer && std::ranges::none_of(LastMessages(clan, 20), [&](const Data::Message* each) {
            // The message may be in the chat already, and must not count as an earlier one of its
            // own author.
            return each != &message && each->playerId == message.playerId &&
                   each->dt.ToUnixMilliseconds() > context.now - kHourMs;
        });
    std::vector<Member*> others = Awake(context, clan, context.now);
    std::erase_if(others, [&](const Member* member) { return member->id == message.playerId; });
    if (others.empty()) return;
    // For questions and first messages somebody is picked at once. Otherwise the bots draw in the
    // order of the members until one feels like answering; when none does, nothing is planned.
    const Member* who = isQuestion || isFirst ? Pick(others, chance) : nullptr;
    for (const Member* member : others)
        if (!who && chance.Value() < HabitOf(context, member->id).answers) who = member;
    const Kind kind = isQuestion ? Kind::Answer : isFirst ? Kind::Greet : Kind::Reply;
    // The delay makes it look as if somebody were typing. Whether both are still members is only
    // checked when the deed is done.
    if (who) Plan(clan, kind, context.now + chance.Range(5, 25) * kSecondMs, who->id, message.playerId);
}

void PlanWelcome(const Context& context, Clan& clan, const std::string& newcomer) {
    Random chance = ChanceIn(clan);
    std::vector<Member*> others = Awake(context, clan, context.now);
    // A bot that has just come in would otherwise be able to welcome itself.
    std::erase_if(others, [&](const Member* member) { return member->id == newcomer; });
    if (others.empty()) return;
    Plan(clan, Kind::Welcome, context.now + chance.Range(5, 25) * kSecondMs, Pick(others, chance)->id,
         newcomer);
}

// --- Fragments

/// Which group's fragments a bot asks for: if it can, one that players in the clan can give.
std::string GroupToAskFor(const Context& context, const Clan& clan, const std::string& who, Random& chance) {
    std::vector<std::string> groups, owned;
    const int rank = RankAt(context.Definitions(), RatingOf(context, &clan, who));
    for (const Data::UnitGroupDataObject* group : RequestableGroups(context, rank)) {
        constexpr int kMythic = 3;
        if (Brindlemark::ItemKinds::GetRarityValue(group->rarity) == kMythic) continue;
        groups.push_back(group->name);
        for (const Member* member : PlayersIn(context, clan)) {
            const PlayerResources& resources = *context.realm.Find<Account>(member->id)->player->resources;
            // A group goes in once for each player who has some of it, which makes it likelier: if
            // two players have one group and one has another, the first is chosen two times out of
            // three.
            if (resources.GetFragmentAmount(group->name) > 0) owned.push_back(group->name);
        }
    }
    // Empty when there is no group to ask for; Ask then does nothing.
    return groups.empty() ? "" : Pick(owned.empty() ? groups : owned, chance);
}

bool CanAsk(const Context& context, const Clan& clan, std::string_view who) {
    const FragmentRequest* last = LastRequestOf(clan, who);
    const int64_t cooldown = context.Definitions().donationConfig->requestCooldownMinutes * kMinuteMs;
    // Who hasn't asked yet can do so at once; others when the cooldown since their last request is
    // over.
    return !last || context.now >= last->dt.ToUnixMilliseconds() + cooldown;
}

void Ask(const Context& context, Clan& clan, const std::string& who, Random& chance) {
    const std::string group = GroupToAskFor(context, clan, who, chance);
    if (!group.empty() && CanAsk(context, clan, who)) AskForFragments(context, clan, who, group);
}

/// Whether a player could give something, but nobody asks for it.
bool LacksRequests(const Context& context, const Clan& clan) {
    return std::ranges::any_of(PlayersIn(context, clan), [&](const Member* member) {
        const OrderedMap<std::string, int>& fragments =
            context.realm.Find<Account>(member->id)->player->resources->fragments;
        // A made-up request that never enters the chat. It serves to ask RoomFor about each group
        // that the player has, as if somebody wanted one fragment of it.
        FragmentRequest& any = *New<FragmentRequest>();
        any.donationsLeft = 1;
        const bool canGive = std::ranges::any_of(fragments, [&](const auto& group) {
            any.unitGroup = group.key;
            return group.value > 0 && RoomFor(context, clan, any, member->id).amount > 0;
        });
        // The player's own requests don't count, nor do those that are closed or to which they
        // can't give anything.
        return canGive && std::ranges::none_of(clan.entries, [&](const Ref<ChatEntryDataObject>& entry) {
                   const auto* request = dynamic_cast<const FragmentRequest*>(entry.Get());
                   return request && request->playerId != member->id && IsOpen(context, *request) &&
                          RoomFor(context, clan, *request, member->id).amount > 0;
               });
    });
}

/// When bots give fragments for a request. Players get theirs soon, so that one or two messages tell of all
/// of them, but friends come first; requests of bots wait, so that players can give, too.
void PlanGift(const Context& context, Clan& clan, const FragmentRequest& request) {
    constexpr int kForFriends = 120;
    // There is one planned gift per request at a time. ReactToGift plans the next one after each
    // gift, until the request is no longer open.
    if (!IsOpen(context, request) || IsPlanned(clan, Kind::Give, request.GetId())) return;
    Random chance = ChanceIn(clan, request.donationsLeft);
    const bool isForPlayer = IsPlayer(context, request.playerId),
               isFirst = request.donationsLeft == request.maxDonations;
    // A player waits some seconds, a bot from a quarter to three quarters of an hour.
    int seconds = isForPlayer ? chance.Range(5, 15) : chance.Range(900, 2700);
    // Only before the first gift, and only when another player is in the clan: 5 to 15 seconds
    // become 125 to 135.
    if (isForPlayer && isFirst && PlayersIn(context, clan).size() > 1) seconds += kForFriends;
    Plan(clan, Kind::Give, context.now + seconds * kSecondMs, "", request.GetId());
}

void Give(const Context& context, Clan& clan, const std::string& id) {
    FragmentRequest* request = FindRequest(clan, id);
    // The request may have been met or may have gone since the gift was planned.
    if (!request || !IsOpen(context, *request)) return;
    Random chance = ChanceIn(clan, request->donationsLeft);
    const auto cannotGive = [&](const Member* member) {
        return member->id == request->playerId || IsPlayer(context, member->id) ||
               RoomFor(context, clan, *request, member->id).amount == 0;
    };
    std::vector<Member*> donors = Awake(context, clan, context.now);
    std::erase_if(donors, cannotGive);
    // When nobody who is awake can give, it is tried again ten minutes later, but only if some
    // member at all could; otherwise the plan would renew itself without end.
    if (donors.empty()) {
        // Somebody who sleeps now may have some.
        if (!std::ranges::all_of(clan.members, cannotGive, &Ref<Member>::Get))
            Plan(clan, Kind::Give, context.now + 10 * kMinuteMs, "", id);
        return;
    }
    // Begins with anybody, so that there is a donor in any case. Then each donor draws, and the
    // last one to succeed takes over, which favours those whose habit is to give.
    const Member* donor = Pick(donors, chance);
    for (const Member* member : donors)
        if (chance.Value() < HabitOf(context, member->id).gives / 2) donor = member;
    const bool isForPlayer = IsPlayer(context, request->playerId);
    // A player gets all that the donor may give at once, a bot a single fragment, which leaves
    // room for gifts of players.
    GiveFragments(context, clan, *request, donor->id,
                  isForPlayer ? RoomFor(context, clan, *request, donor->id).amount : 1);
}

// --- Coming and going

/// How many members a clan should have. Who founds one isn't alone for long.
int WantedMembers(const Context& context, const Clan& clan) {
    // A clan with no founding time came with the game and aims at the size given there. If the
    // game doesn't have it any more, it wants nobody.
    if (clan.foundedAt == 0) {
        const auto sample = std::ranges::find(context.game.clans, clan.Id(), &SampleClan::id);
        return sample == context.game.clans.end() ? 0 : (*sample)->size;
    }
    constexpr double kFirst = 1, kAfterDay = 5, kAfterWeek = 15;
    const double days = static_cast<double>(context.now - clan.foundedAt) / kDayMs;
    // Grows evenly from 1 to 5 in the first day and to 15 by the seventh: 3 after half a day, 10
    // after four days, and 15 from then on.
    if (days < 1) return RoundToInt32(kFirst + (kAfterDay - kFirst) * days);
    return RoundToInt32(std::min(kAfterDay + (kAfterWeek - kAfterDay) * (days - 1) / 6, kAfterWeek));
}

bool LacksMembers(const Context& context, const Clan& clan) {
    // Players don't count towards the wanted number. Open applications do, as if they were
    // accepted, or more bots would apply while the first still wait.
    const int others = static_cast<int>(clan.members.size() - PlayersIn(context, clan).size() +
                                        OpenApplications(context, clan).size());
    // The second condition is the limit for the whole clan, players included.
    return others < WantedMembers(context, clan) && std::ssize(clan.members) < Data::ClanLimits::kMembers;
}

/// The bot who decides for the clan; none when players lead.
Member* Chief(const Context& context, const Clan& clan) {
    // Null also when nobody has the leader's role. Decisions are then left alone.
    for (const Ref<Member>& member : clan.members)
        if (member->role == TeamRole::Leader) return IsPlayer(context, member->id) ? nullptr : member.Get();
    return nullptr;
}

/// A bot without a clan comes in: at once, by an application or by an invitation, as the clan has it.
void Arrive(const Context& context, Clan& clan, Random& chance) {
    if (!LacksMembers(context, clan)) return;
    // Goes through all clans, since a bot may be in one at a time, and one whose application is
    // open somewhere isn't free either.
    std::set<std::string, std::less<>> taken;
    for (const Clan* other : AllClans(context)) {
        for (const Ref<Member>& member : other->members)
            taken.insert(member->id);
        for (const Ref<Application>& application : other->applications)
            taken.insert(application->player);
    }
    std::vector<std::string> free;
    // Bots are held to the clan's required rating, like anybody.
    for (const Ref<Opponent>& person : context.game.opponents)
        if (!person->isWanderer && person->mmr >= clan.team->joinReq && !taken.contains(person->name))
            free.push_back(person->name);
    if (free.empty()) return;
    const std::string who = Pick(free, chance);
    if (clan.team->joinType == JoinType::Open) return JoinClan(context, clan, who);
    if (clan.team->joinType == JoinType::Apply)
        ApplyTo(context, clan, who, LineFor(context, clan, "application", "", chance));
    // An invitation needs somebody who invites. Where a player leads such a clan no bot comes in
    // by itself, only those whom they invite.
    if (clan.team->joinType != JoinType::Invitation || !Chief(context, clan)) return;
    auto* invitation = New<Data::TeamInviteDataObject>();
    // Made up on the spot and accepted at once, so that the bot comes in the same way as somebody
    // who was really invited.
    invitation->_id = NewId(context, clan.Id() + who);
    invitation->inviterId = Chief(context, clan)->id;
    AcceptInvitation(context, clan, who, *invitation);
}

/// Most of those who are invited follow.
void Come(const Context& context, Clan& clan, const std::string& who, const std::string& id, Random& chance) {
    std::vector<Ref<Data::TeamInviteDataObject>>& invites = EditStanding(context, who).invites;
    const auto invite = std::ranges::find(invites, id, [](const auto& each) { return each->_id.Text(); });
    // The invitation may have gone since the answer was planned.
    if (invite == invites.end()) return;
    // Holds on to the invitation, which is taken off the list before it is used. It is used up
    // even if the bot stays away.
    const Ref<Data::TeamInviteDataObject> taken = *invite;
    invites.erase(invite);
    // The bot may have joined another clan since then, or this one may have filled up.
    const bool canCome = !ClanOf(context, who) && std::ssize(clan.members) < Data::ClanLimits::kMembers;
    if (canCome && chance.Value() < 0.6f) AcceptInvitation(context, clan, who, *taken);
}

void Decide(const Context& context, Clan& clan, const std::string& id) {
    const Member* chief = Chief(context, clan);
    const std::vector<Application*> open = OpenApplications(context, clan);
    const auto application = std::ranges::find(open, id, &Application::id);
    // Nothing is decided when a player has taken over the lead meanwhile, or when the application
    // is no longer open.
    if (!chief || application == open.end()) return;
    // A full clan or a rating below the required one leads to a refusal, which goes through
    // DecideApplication as well.
    const bool isWelcome = std::ssize(clan.members) < Data::ClanLimits::kMembers &&
                           RatingOf(context, nullptr, (*application)->player) >= clan.team->joinReq;
    DecideApplication(context, clan, **application, chief->id, isWelcome);
}

/// Players who were absent on the last thirty days on which somebody played have to go. Leaders stay.
void SendAwayTheAbsent(const Context& context, Clan& clan) {
    const Member* chief = Chief(context, clan);
    if (!chief) return;
    Random chance = ChanceIn(clan);
    // Counts only days on which somebody played, so a pause of everybody costs nobody their place.
    // At 45 days, a player last counted on day 14 has to go, and one of day 15 can stay.
    const int today = context.realm.Find<Commons>("")->days;
    for (const Member* member : PlayersIn(context, clan)) {
        // The id is copied, since the member it belongs to is about to be removed. The loop runs
        // over a list of its own, which that doesn't disturb.
        if (today - context.realm.Find<Account>(member->id)->countedDay > 30)
            KickOut(context, clan, *chief, std::string(member->id),
                    LineFor(context, clan, "away", "", chance));
    }
}

// --- Roles

/// The role that a member has earned by this season's donations.
TeamRole RoleFor(const Context& context, const Member& member) {
    constexpr int kForElder = 30, kForCoLeader = 150;
    const int given = member.seasonDonations.In(SeasonAt(context.now));
    // 29 donations leave a member as they are, 30 earn the elder's role and 150 the co-leader's.
    return given >= kForCoLeader ? TeamRole::CoLeader
           : given >= kForElder  ? TeamRole::Elder
                                 : TeamRole::Member;
}

void Promote(const Context& context, Clan& clan, const std::string& whom) {
    const Member* chief = Chief(context, clan);
    Member* member = clan.Find(whom);
    // Worked out anew, since role and donations may have changed since the plan was made. It goes
    // up one role at a time, and fewer donations never take a role away.
    if (chief && member && RoleFor(context, *member) > member->role)
        ChangeRole(context, clan, *chief, *member, Data::NextRole(member->role));
}

// --- Battles

/// Ratings go up and down, and stay near where they were.
void Fight(const Context& context, Clan& clan, Member& who, Random& chance) {
    constexpr float kFar = 400;
    // The more a bot has gained, the less it wins: at 100 above its start the chance is 0.25, at
    // 100 below it 0.75. This draws ratings back to where they began.
    const bool hasWon = chance.Value() < 0.5f - static_cast<float>(who.ratingGained) / kFar;
    const int change = hasWon ? context.game.battleRewards->winMmr : -context.game.battleRewards->loseMmr;
    // A loss that would bring the bot below a new player's rating doesn't take place at all.
    if (RatingOf(context, &clan, who.id) + change < context.game.newPlayer->mmr) return;
    who.ratingGained += change;
    // Marks the clan as having lived up to this battle, so that BringUpToDate doesn't go through
    // the time before it again.
    clan.livedUntil = std::max(clan.livedUntil, context.now);
    TellClanOfRating(context, who.id, change);
    if (chance.Value() < HabitOf(context, who.id).answers / 3)
        Chat(context, clan, who.id, hasWon ? "victory" : "defeat", chance);
}

// --- All deeds

/// Deeds that are a line about somebody, with the occasion for which there are lines.
constexpr std::pair<Kind, const char*> kOccasions[] = {{Kind::Greet, "hello"},
                                                       {Kind::Reply, "reply"},
                                                       {Kind::Answer, "answer"},
                                                       {Kind::Welcome, "welcome"},
                                                       {Kind::Thank, "thanks"}};

void Do(const Context& context, Clan& clan, const Deed& deed) {
    // The second of the deed is the salt, so that deeds between two chat entries don't all draw
    // the same.
    Random chance = ChanceIn(clan, static_cast<int>(deed.time / kSecondMs));
    // These five come first because they need no acting member: `who` is empty for four of them,
    // and for an invited bot it names somebody who isn't in the clan yet.
    if (deed.kind == Kind::Give) return Give(context, clan, deed.about);
    if (deed.kind == Kind::Decide) return Decide(context, clan, deed.about);
    if (deed.kind == Kind::Promote) return Promote(context, clan, deed.about);
    if (deed.kind == Kind::Arrive) return Arrive(context, clan, chance);
    if (deed.kind == Kind::Come) return Come(context, clan, deed.who, deed.about, chance);

    // All other deeds are those of a member, who may have left since they were planned.
    Member* who = clan.Find(deed.who);
    if (!who) return;
    // A copy, because leaving the clan removes the member that holds the id.
    const std::string name = who->id;
    for (const auto& [kind, occasion] : kOccasions) {
        if (kind != deed.kind) continue;
        // Who is meant may have gone again meanwhile.
        if (clan.Find(deed.about)) SayLine(context, clan, name, occasion, deed.about, chance);
        return;
    }
    if (deed.kind == Kind::Write) return Chat(context, clan, name, "greeting", chance);
    if (deed.kind == Kind::Fight) return Fight(context, clan, *who, chance);
    if (deed.kind == Kind::Ask) return Ask(context, clan, name, chance);
    if (deed.kind == Kind::Leave) return LeaveClan(context, clan, name);
    // Whoever departs says farewell first. Leaving is a deed of its own 20 seconds later, so the
    // line appears while they are still a member.
    SayLine(context, clan, name, "farewell", "", chance);
    Plan(clan, Kind::Leave, context.now + 20 * kSecondMs, name);
}

/// Clans in which nobody plays stand still, but for players who want to get in.
bool IsAlive(const Context& context, const Clan& clan) {
    return !PlayersIn(context, clan).empty() ||
           std::ranges::any_of(OpenApplications(context, clan), [&](const Application* application) {
               // Otherwise the application of a player to a clan of bots would wait without
               // anybody to decide it.
               return IsPlayer(context, application->player);
           });
}

/// What members do by themselves in a minute. It follows from the clan, their names and the minute.
std::vector<Deed*> DeedsIn(const Context& context, const Clan& clan, int64_t minute) {
    std::vector<Deed*> deeds;
    const int64_t begin = minute * kMinuteMs;
    const int salt = SeedOf(clan.Id()) + static_cast<int>(minute);
    const auto add = [&](Kind kind, const std::string& who, Random& chance) {
        auto* deed = New<Deed>();
        deed->kind = kind;
        deed->who = who;
        // Anywhere within the minute. This draws from the same chance as the choice itself, so the
        // order of the calls is part of the result.
        deed->time = begin + chance.Range(0, static_cast<int>(kMinuteMs));
        deeds.push_back(deed);
    };
    const std::vector<Member*> awake = Awake(context, clan, begin);
    // Who looks at a clan in which nobody plays shall find the same members when they come into it.
    const bool mayChange = IsAlive(context, clan);
    for (const Member* member : awake) {
        const Habit& habit = HabitOf(context, member->id);
        Random chance(SeedOf(member->id) ^ salt);
        // The draw goes over all the minutes for which the bot is awake in a day. With 10 hours
        // that is 0 to 600, so a habit of 3 times a day is hit in 3 minutes out of 600.
        double draw = chance.NextDouble() * HoursOf(member->id).count * 60;
        const std::pair<Kind, double> choices[] = {{Kind::Write, habit.writes},
                                                   {Kind::Fight, habit.fights},
                                                   {Kind::Ask, habit.asks},
                                                   {Kind::Depart, mayChange ? 1 / habit.stays : 0}};
        // The habits lie end to end along the draw: with 3 for writing and 10 for fighting, a draw
        // of 4 passes the first and falls into the second. After a hit the draw is negative, so a
        // bot does one of these at most in a minute.
        for (const auto& [kind, timesADay] : choices) {
            if (draw >= 0 && draw < timesADay) add(kind, member->id, chance);
            draw -= timesADay;
        }
    }
    Random chance(salt);
    // Who founds a clan looks out for members, of whom the first is planned; others have the time.
    const bool isLookingOut =
        clan.foundedAt > 0 ? context.now > clan.foundedAt + kMinuteMs : chance.Value() < 0.01f;
    // From a minute after its founding, a founder's clan looks for members every minute; others do
    // in about one minute out of a hundred.
    if (mayChange && isLookingOut && LacksMembers(context, clan)) add(Kind::Arrive, "", chance);
    // Gives players something to do: when they have fragments but nobody to give them to, a bot
    // soon asks.
    if (!awake.empty() && chance.Value() < 0.3f && LacksRequests(context, clan))
        add(Kind::Ask, Pick(awake, chance)->id, chance);
    // LetBotsAct relies on this order.
    std::ranges::sort(deeds, {}, &Deed::time);
    return deeds;
}

/// Does what was planned until then, in its order.
void DoPlanned(const Context& context, const std::string& id, int64_t until) {
    for (;;) {
        // Looked up again in each round, since a deed can plan others, and the clan itself may be
        // gone after one.
        const Clan* clan = context.realm.Find<Clan>(id);
        if (!clan || clan->planned.empty()) return;
        const Ref<Deed> next = *std::ranges::min_element(clan->planned, {}, &Deed::time);
        if (next->time > until) return;
        Clan& changed = *context.realm.Edit<Clan>(id);
        // Taken off before it is done. A gift plans the next gift for the same request, and
        // IsPlanned would take this one for it and stop the chain.
        std::erase(changed.planned, next);
        // The clock stands at the deed's own time, so what it plans counts from there, and is done
        // in this same loop if it is due by then.
        Do(Context(context, next->time), changed, *next);
    }
}

/// The clock was ahead, and isn't any more: nothing may wait for what has happened then.
void BeginNow(const Context& context, Clan& clan) {
    const auto endBy = [](int64_t latest, DateTime& time) {
        if (time.ToUnixMilliseconds() > latest) time = DateTime::FromUnixMilliseconds(latest);
    };
    clan.livedUntil = std::min(clan.livedUntil, context.now);
    clan.foundedAt = std::min(clan.foundedAt, context.now);
    // Plans are kept but brought within the next hour, or the bots would do nothing until the old
    // clock's time came round.
    for (const Ref<Deed>& deed : clan.planned)
        deed->time = std::min(deed->time, context.now + kHourMs);
    for (const Ref<Application>& application : clan.applications)
        application->time = std::min(application->time, context.now);
    for (const Ref<ChatEntryDataObject>& entry : clan.entries)
        endBy(context.now, entry->dt);
    for (const Ref<Member>& member : clan.members)
        endBy(context.now, member->joinDate);
    // Takes all ratings out and puts back those of past seasons. One for the present season would
    // stand in the way of the real one when it ends.
    const OrderedMap<int, int> ratings = std::exchange(clan.ratings, {});
    for (const auto& [season, rating] : ratings)
        if (season < SeasonAt(context.now)) clan.ratings.Set(season, rating);
}

}  // namespace

void BringUpToDate(const Context& context, const std::string& id) {
    const Clan* clan = context.realm.Find<Clan>(id);
    if (!clan) return;
    if (!IsAlive(context, *clan)) {
        // Nobody plays there any more. What was planned is done now, and not after a player has come back.
        DoPlanned(context, id, context.now);
        if (const Clan* left = context.realm.Find<Clan>(id)) EndRaidsOf(context, *left);
        return;
    }
    const bool hasRatingToCome = std::ranges::any_of(
        clan->ratings, [&](const auto& rating) { return rating.key >= SeasonAt(context.now); });
    // A minute ahead is let pass as ordinary; more means that the clock was set back.
    if (clan->livedUntil > context.now + kMinuteMs || hasRatingToCome) {
        BeginNow(context, *context.realm.Edit<Clan>(id));
        EndRaidsOf(context, *clan);
    }
    // This mark is held down separately, or the time until the old clock's hour would count as
    // lived already.
    clan->m_lookedUntil = std::min(clan->m_lookedUntil, context.now);
    const int64_t lived = std::max(clan->livedUntil, clan->m_lookedUntil);
    if (context.now <= lived) return;
    // The ended season's rating is that of its last members: nobody has left or fought since.
    if (const int season = SeasonAt(lived); season < SeasonAt(context.now) && !clan->ratings.Find(season))
        context.realm.Edit<Clan>(id)->ratings.Set(season, RatingOf(Context(context, lived), *clan));
    // After a long absence only the last day is played through. What was planned before that is
    // still done first, at its own times.
    LetBotsAct(context, id, std::max(lived, context.now - kDayMs));
    // The look for absent players is due when a new hour has begun: from 10:59 to 11:01 it is,
    // from 11:01 to 11:30 it isn't.
    if (context.now / kHourMs == lived / kHourMs) return;
    if (Clan* changed = context.realm.Edit<Clan>(id)) SendAwayTheAbsent(context, *changed);
}

bool IsAwake(std::string_view person, int64_t time) {
    // Goes by the bot's own hours only; the one who stays up so that the clan isn't empty doesn't
    // count here, but in SitsUp.
    return HoursUntil(HoursOf(person), time) == 0;
}

int64_t LastAwake(std::string_view person, int64_t time) {
    const Hours hours = HoursOf(person);
    // Whole hours since the bot went to bed, negative while it is awake. With a start at 8 and 10
    // hours, at 20:30 it is 12 - 10 = 2, which gives 18:00.
    const int64_t hour = time / kHourMs, asleep = (hour % 24 - hours.first + 24) % 24 - hours.count;
    return asleep < 0 ? time : (hour - asleep) * kHourMs;
}

bool SitsUp(const Context& context, const Clan& clan, std::string_view person) {
    // Such a bot should be asleep by its own hours, but Awake has chosen it because nobody else is
    // up.
    return !IsAwake(person, context.now) &&
           std::ranges::count(Awake(context, clan, context.now), person, &Member::id) > 0;
}

void LetBotsAct(const Context& context, const std::string& id, int64_t from) {
    DoPlanned(context, id, from);
    for (int64_t minute = from / kMinuteMs; minute <= context.now / kMinuteMs; ++minute) {
        // Asked for again every minute, since the clan may have been dissolved in the one before.
        const Clan* clan = context.realm.Find<Clan>(id);
        if (!clan) return;
        const int64_t begin = std::max(from, minute * kMinuteMs - 1);
        FollowRaids(Context(context, std::clamp(minute * kMinuteMs, from, context.now)), id);
        for (const Deed* deed : DeedsIn(Context(context, std::max(begin, from)), *clan, minute)) {
            // The beginning is left out and the end is included. Two calls that share a minute
            // work out the same deeds for it, but each deed falls into the span of only one of
            // them.
            if (deed->time <= from || deed->time > context.now) continue;
            // Planned deeds that are due before this one go first, so the chat stays in order.
            DoPlanned(context, id, deed->time);
            if (Clan* changed = context.realm.Edit<Clan>(id))
                Do(Context(context, deed->time), *changed, *deed);
        }
        // The planned deeds for the rest of the minute, also those that the minute's own deeds
        // have just led to.
        DoPlanned(context, id, std::min((minute + 1) * kMinuteMs - 1, context.now));
    }
    if (const Clan* clan = context.realm.Find<Clan>(id)) clan->m_lookedUntil = context.now;
}

void BringClansUpToDate(const Context& context, const std::string& player) {
    const Standing* standing = context.realm.Find<Standing>(player);
    if (!standing) return;
    const int64_t cooldown = context.Definitions().donationConfig->requestCooldownMinutes * kMinuteMs;
    if (standing->nextRequest > context.now + cooldown)  // the clock was ahead
        context.realm.Edit<Standing>(player)->nextRequest = context.now + cooldown;
    // A copy, since catching up can accept an application and so change the standing. Clans where
    // the player has applied are included, because their chiefs have to decide.
    std::vector<std::string> clans = standing->applications;
    clans.push_back(standing->clan);
    for (const std::string& clan : clans)
        if (!clan.empty()) BringUpToDate(context, clan);
}

/// When members do something next: within a minute, after which their deeds are worked out anew.
static int64_t NextDeed(const Context& context, const Clan& clan) {
    const int64_t minute = context.now / kMinuteMs;
    // The end of the minute is the latest, even if nothing happens until then. Planned deeds
    // aren't looked at here; ServeListeners checks for them each time.
    int64_t next = (minute + 1) * kMinuteMs;
    for (const Deed* deed : DeedsIn(context, clan, minute))
        if (deed->time > context.now) next = std::min(next, deed->time);
    return next;
}

void ServeListeners(const Context& context, const std::string& id) {
    const Clan* clan = context.realm.Find<Clan>(id);
    if (!clan) return;
    const bool isPlanned =
        std::ranges::any_of(clan->planned, [&](const Ref<Deed>& deed) { return deed->time <= context.now; });
    // The quiet never lasts longer than a minute, so a mark further ahead comes from a clock that
    // was set back and is ignored.
    const bool isQuiet = context.now < clan->m_quietUntil && context.now > clan->m_quietUntil - kMinuteMs;
    if (isQuiet && !isPlanned) return;
    BringUpToDate(context, id);
    TellClanOfBattles(context, id);
    // Asked for again, because catching up may have changed or dissolved the clan.
    clan = context.realm.Find<Clan>(id);
    if (!clan) return;
    std::set<std::string> awake;
    for (const Member* member : Awake(context, *clan, context.now))
        awake.insert(member->id);
    // Bots have no connection of their own, so those who are awake are entered as guests of the
    // clan's channel.
    context.connections.SetGuests(std::string(kClanChannel) + id, awake);
    clan->m_quietUntil = NextDeed(context, *clan);
}

// --- Answers to what happens

void React(const Context& context, Clan& clan, const ChatEntryDataObject& entry) {
    if (const auto* message = dynamic_cast<const Data::Message*>(&entry)) {
        // The kind of the entry decides. The three ways to come in all lead to a welcome, but each
        // holds the newcomer in a field of its own. Entries of other kinds lead to nothing.
        PlanAnswer(context, clan, *message);
    } else if (const auto* joined = dynamic_cast<const Data::Join*>(&entry)) {
        PlanWelcome(context, clan, joined->playerId);
    } else if (const auto* followed = dynamic_cast<const Data::InvitationAccepted*>(&entry)) {
        PlanWelcome(context, clan, followed->playerId);
    } else if (const auto* accepted = dynamic_cast<const Data::ApplicationAccepted*>(&entry)) {
        PlanWelcome(context, clan, accepted->applierId);
    } else if (const auto* request = dynamic_cast<const FragmentRequest*>(&entry)) {
        PlanGift(context, clan, *request);
    } else if (const auto* application = dynamic_cast<const Data::Apply*>(&entry)) {
        // Where a player leads, the application is left to them.
        if (Chief(context, clan))
            Plan(clan, Kind::Decide, context.now + kMinuteMs, "", application->applicationId);
    } else if (dynamic_cast<const Data::ClanCreated*>(&entry)) {
        // The first member for a new clan comes after 40 seconds; DeedsIn only takes over after a
        // minute.
        Plan(clan, Kind::Arrive, context.now + 40 * kSecondMs);
    }
}

void ReactToGift(const Context& context, Clan& clan, const FragmentRequest& request,
                 const std::string& donor) {
    // Goes on with the next gift, whoever gave this one. Thanks and promotion are for players who
    // give.
    PlanGift(context, clan, request);
    if (!IsPlayer(context, donor)) return;
    Random chance = ChanceIn(clan, request.donationsLeft);
    const bool isAsleep = !IsAwake(request.playerId, context.now);
    // A bot that sleeps doesn't thank, and several gifts in a short time get one thanks.
    if (!IsPlayer(context, request.playerId) && !isAsleep && !IsPlanned(clan, Kind::Thank, donor))
        Plan(clan, Kind::Thank, context.now + chance.Range(10, 40) * kSecondMs, request.playerId, donor);
    const Member& member = *clan.Find(donor);
    // Only plans it; Promote checks again when the time has come. The donor has to be a member,
    // since the lookup above isn't checked.
    if (RoleFor(context, member) > member.role && !IsPlanned(clan, Kind::Promote, donor))
        Plan(clan, Kind::Promote, context.now + chance.Range(1, 10) * kMinuteMs, "", donor);
}

void ReactToInvitation(const Context& context, Clan& clan, const Data::TeamInviteDataObject& invitation) {
    if (IsPlayer(context, invitation.inviteeId)) return;
    // Each has their own, or all who are invited at once would come or stay away together.
    Random chance = ChanceIn(clan, SeedOf(invitation.inviteeId));
    // The invitation's id goes along, so that Come can find it among the bot's invitations one to
    // five minutes later.
    Plan(clan, Kind::Come, context.now + chance.Range(60, 300) * kSecondMs, invitation.inviteeId,
         invitation._id.Text());
}

}  // namespace Backend
