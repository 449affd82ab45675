/*
 * Keeps a clan's chat: messages, requests for unit fragments, the gifts that answer them, and
 * reports. Whatever shall stay in the history goes through `Happen`, which gives it an id and a
 * date, publishes it to the clan's channel, stores it in `clan.entries` and lets the clan react.
 * Passing news, such as a changed rating or a gift, is only published. A donation runs from
 * `Donate` through `RoomFor`, which finds how much is allowed, to `GiveFragments`, which books it.
 * `clan.entries` runs from oldest to newest, and the searches and the history walk it backwards.
 * The routes at the end lead the player's calls to the handlers.
 */
#include <algorithm>

#include "backend/bots/ClanMates.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "data/Donations.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"
#include "data/Units.h"

namespace Data = Brindlemark::Data;
using Brindlemark::DonationCounter;
using Brindlemark::DonationLimits;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

DateTime TimeOf(int64_t milliseconds) {
    return DateTime::FromUnixMilliseconds(milliseconds);
}

const Data::DonationConfig& Rules(const Context& context) {
    return *context.Definitions().donationConfig;
}

// Empty when the definitions don't have the group.
std::string_view RarityOf(const Context& context, const FragmentRequest& request) {
    const Data::UnitGroupDataObject* group = FindUnitGroup(context.Definitions(), request.unitGroup);
    return group ? std::string_view(group->rarity) : "";
}

/// The newest ones stay, and requests for as long as something follows from them.
void ForgetOldEntries(const Context& context, Clan& clan) {
    constexpr int kMostEntries = 200;
    // A request matters while it can be filled and while it holds back the next one, so the longer
    // of the two spans counts: with a cooldown of 60 minutes and a duration of 90 it is 90.
    const int64_t wait =
        std::max(Rules(context).requestCooldownMinutes, Rules(context).requestDurationMinutes);
    int left = kMostEntries;
    std::vector<Ref<ChatEntryDataObject>> kept;
    // From the newest to the oldest, so that the places go to the latest entries. Requests don't
    // use up a place: 200 messages and 5 recent requests leave 205 entries.
    for (size_t i = clan.entries.size(); i-- > 0;) {
        const Ref<ChatEntryDataObject>& entry = clan.entries[i];
        const auto* request = dynamic_cast<const FragmentRequest*>(entry.Get());
        // A player's latest request stays however old it is, because `LastRequestOf` can find it
        // only here. Requests of others go when the time is over.
        const bool stays = request ? context.now < entry->dt.ToUnixMilliseconds() + wait * kMinuteMs ||
                                         (IsPlayer(context, request->playerId) &&
                                          LastRequestOf(clan, request->playerId) == request)
                                   : left-- > 0;
        if (stays) kept.push_back(entry);
    }
    // They were gathered newest first. The backward searches need the newest at the end again.
    std::ranges::reverse(kept);
    clan.entries = std::move(kept);
}

}  // namespace

// --- What everybody hears

void TellClan(const Context& context, std::string_view clan, ChatEventDataObject& event,
              const std::string& lastFor) {
    // Set here, just before the event is turned into JSON, so that callers needn't fill it in.
    event.type = event.KindName();
    context.Publish(std::string(kClanChannel) + std::string(clan), event.ToJSON(), lastFor);
}

// The one way into the history. The id and date must be set before `TellClan`, since that sends
// the entry as it is then. The entry is stored and old ones are dropped before `React`, which thus
// finds the clan's list up to date.
void Happen(const Context& context, Clan& clan, ChatEntryDataObject& entry, const std::string& lastFor) {
    // The raised `seq` makes the text for the id differ between two entries of one clan in the
    // same millisecond.
    entry._id = NewId(context, clan.Id() + std::to_string(++clan.seq));
    entry.dt = TimeOf(context.now);
    entry.active = true;
    // Only ever moves forward, even if the clan has been brought to a later time already.
    clan.livedUntil = std::max(clan.livedUntil, context.now);
    TellClan(context, clan.Id(), entry, lastFor);
    clan.entries.emplace_back(&entry);
    ForgetOldEntries(context, clan);
    React(context, clan, entry);
}

// Does nothing for a change of 0 or for somebody without a clan. The news is published but not
// stored, so it doesn't turn up in the history later.
void TellClanOfRating(const Context& context, const std::string& person, int change) {
    const Clan* clan = change == 0 ? nullptr : ClanOf(context, person);
    if (!clan) return;
    auto* told = New<Data::PlayerMmrChange>();
    told->id = person;
    told->mmrChange = change;
    TellClan(context, clan->Id(), *told);
}

// Carries nothing but the id of the person, and isn't stored in the history either.
void TellClanOfLook(const Context& context, const std::string& person) {
    const Clan* clan = ClanOf(context, person);
    if (!clan) return;
    auto* told = New<Data::ClanChange>();
    told->id = person;
    TellClan(context, clan->Id(), *told);
}

// Takes the text as it is. `SendMessage` cleans and measures what players write before it comes
// here.
void Say(const Context& context, Clan& clan, const std::string& who, std::string_view text) {
    auto* message = New<Data::Message>();
    message->playerId = who;
    message->name = NameOf(context, who);
    message->content = text;
    Happen(context, clan, *message);
}

// --- Fragments

bool IsOpen(const Context& context, const FragmentRequest& request) {
    // Both must hold: something is still wanted and the time isn't over. The end itself is
    // outside: asked at 12:00 with a duration of 60 minutes, it is closed at 13:00 sharp.
    return request.donationsLeft > 0 &&
           context.now < request.dt.ToUnixMilliseconds() + Rules(context).requestDurationMinutes * kMinuteMs;
}

template <class Fits>
static FragmentRequest* FindLastRequest(const Clan& clan, const Fits& fits) {
    // Backwards, so the first hit is the newest one.
    for (size_t i = clan.entries.size(); i-- > 0;) {
        auto* request = dynamic_cast<FragmentRequest*>(clan.entries[i].Get());
        if (request && fits(*request)) return request;
    }
    return nullptr;
}

// Null for an unknown id and also for a request that `ForgetOldEntries` has dropped.
FragmentRequest* FindRequest(const Clan& clan, std::string_view id) {
    return FindLastRequest(clan, [id](const FragmentRequest& request) { return request.GetId() == id; });
}

// The newest request, whether open or closed; null when none is left. `ForgetOldEntries` compares
// the pointer itself, so this must return the stored entry and not a copy.
FragmentRequest* LastRequestOf(const Clan& clan, std::string_view person) {
    return FindLastRequest(clan, [=](const FragmentRequest& request) { return request.playerId == person; });
}

// What games see of a request, worked out for this moment: `active` tells whether it is open now,
// so a record that is kept for later can be out of date.
Data::FragmentRequestDataObject* RecordOf(const Context& context, const Clan& clan,
                                          const FragmentRequest& request) {
    auto* record = New<Data::FragmentRequestDataObject>();
    record->_id = request._id;
    record->active = IsOpen(context, request);
    record->playerId = request.playerId;
    record->clanId = clan.Id();
    record->dt = request.dt;
    // Uses the cooldown and not the duration: it is when the person may ask again, which matches
    // `nextRequest` in `Request`, and not when this request closes.
    record->reservationEnd =
        TimeOf(request.dt.ToUnixMilliseconds() + Rules(context).requestCooldownMinutes * kMinuteMs);
    record->unitGroup = request.unitGroup;
    record->rarity = RarityOf(context, request);
    record->donationsLeft = request.donationsLeft;
    record->maxDonations = request.maxDonations;
    record->donors = request.donors;
    return record;
}

// Gives the moment since which the player may ask again, which lies in the past or is now. None
// while the cooldown still runs, when no request has set it, or without a clan.
std::optional<int64_t> NextFragmentRequest(const Context& context, const Account& account) {
    const std::string& id = account.player->playerId;
    const Standing* standing = context.realm.Find<Standing>(id);
    const bool isDue = standing && standing->nextRequest > 0 && standing->nextRequest <= context.now;
    return isDue && ClanOf(context, id) ? std::optional(standing->nextRequest) : std::nullopt;
}

// Goes by rank alone and leaves out groups tagged "hideInventory". `Request` has a different test:
// it also takes groups that the player has unlocked beyond the rank, and doesn't look at the tag.
std::vector<const Data::UnitGroupDataObject*> RequestableGroups(const Context& context, int rank) {
    std::vector<const Data::UnitGroupDataObject*> groups;
    for (const Ref<Data::UnitGroupDataObject>& group : context.Definitions().groups) {
        if (group->isLive && group->isRequestable && group->unlockRank <= rank &&
            std::ranges::count(group->tags, "hideInventory") == 0)
            groups.push_back(group);
    }
    return groups;
}

// Doesn't look at cooldowns or unlocks; for players `Request` does so first.
FragmentRequest& AskForFragments(const Context& context, Clan& clan, const std::string& who,
                                 const std::string& unitGroup) {
    const int rank = RankAt(context.Definitions(), RatingOf(context, &clan, who));
    auto* request = New<FragmentRequest>();
    request->playerId = who;
    request->playerName = NameOf(context, who);
    request->unitGroup = unitGroup;
    // `RarityOf` reads `unitGroup` from the request, so that must be set before. Both numbers
    // start equal; only `donationsLeft` falls with the gifts.
    request->donationsLeft = request->maxDonations =
        Rules(context).GetRequestAmount(rank, RarityOf(context, *request));
    Happen(context, clan, *request);
    return *request;
}

/// Counts anew when the day or week is over: at the hour that the rules tell, weeks on Monday.
static void Renew(const Context& context, Ref<DonationCounter>& counter, int days) {
    // Day 0 of Unix time was a Thursday, so the first Monday is four days later.
    constexpr int64_t kFirstMonday = 4 * kDayMs;
    const int64_t shift =
        Rules(context).dailyDonationResetHour * 60 * kMinuteMs + (days == 7 ? kFirstMonday : 0);
    // The division rounds down to whole periods, counted from the shifted start. With a reset at 5
    // o'clock, day 10 at 03:00 is 9 days and 22 hours after the shift, so the period began on day
    // 9 at 05:00. At 06:00 it is day 10 at 05:00.
    const int64_t begin = (context.now - shift) / (days * kDayMs) * (days * kDayMs) + shift;
    // Still the same period, so what was counted stays. Otherwise a new counter takes its place.
    if (counter && counter->day.ToUnixMilliseconds() == begin) return;
    counter = New<DonationCounter>();
    counter->day = TimeOf(begin);
}

// Works on a copy, so asking changes nothing in the standing; whoever wants to keep the renewed
// counters must store the result, as `Donate` does. Both counters exist afterwards, even for
// somebody who has never donated.
DonationLimits* DonationsOf(const Context& context, const Standing& standing) {
    auto* limits =
        standing.donations ? standing.donations->DeepCopy<DonationLimits>() : New<DonationLimits>();
    Renew(context, limits->dailyDonations, 1);
    Renew(context, limits->weeklyMythicDonations, 7);
    return limits;
}

// How much `who` may give to this request now. `who` must be a member of the clan, because the
// entry found for a player is used without a test.
Data::DonationRoom RoomFor(const Context& context, const Clan& clan, const FragmentRequest& request,
                           const std::string& who) {
    Data::Donor donor;
    donor.rank = RankAt(context.Definitions(), RatingOf(context, &clan, who));
    // For a bot the stock is set to what is still wanted, so it never is what limits the gift.
    // Players get their real stock below, along with what they gave in this day and week.
    donor.fragments = request.donationsLeft;
    donor.givenForRequest = request.GetDonationCount(who);
    if (const Account* account = IsPlayer(context, who) ? context.realm.Find<Account>(who) : nullptr) {
        donor.fragments = account->player->resources->GetFragmentAmount(request.unitGroup);
        donor.isNew = Data::DonationCooldownLeftAt(Rules(context), *clan.Find(who), TimeOf(context.now)) > 0;
        if (const Standing* standing = context.realm.Find<Standing>(who)) {
            const DonationLimits* given = DonationsOf(context, *standing);
            donor.givenToday = given->dailyDonations->amount;
            donor.givenMythicInWeek = given->weeklyMythicDonations->amount;
        }
    }
    return Data::RoomToDonate(Rules(context), donor, request.donationsLeft, RarityOf(context, request));
}

// Books a gift that has been settled already and checks nothing itself. The amount must have been
// limited by `RoomFor`, or `donationsLeft` could fall below zero, and a player must have paid for
// it before.
void GiveFragments(const Context& context, Clan& clan, FragmentRequest& request, const std::string& who,
                   int amount) {
    Ref<Data::DonorData>& donor = request.donors[who];
    // The first gift of this person creates the record; later ones add to it.
    if (!donor) donor = New<Data::DonorData>();
    donor->dons += amount;
    request.donationsLeft -= amount;
    // Seasons count weight and not pieces: 3 fragments with a weight of 5 add 15, to the clan and
    // to the member alike.
    const int weight = amount * Rules(context).GetDonationWeight(RarityOf(context, request));
    const int season = SeasonAt(context.now);
    clan.team->seasonDonations.Add(weight, season);
    Member& member = *clan.Find(who);
    member.seasonDonations.Add(weight, season);
    // Only for bots. For players `Donate` adds the same weight to `totalDonations`.
    if (!IsPlayer(context, who)) member.given += weight;

    auto* told = New<Data::FragmentRequestUpdate>();
    told->id = request.GetId();
    told->donors = request.donors;
    told->donationsLeft = request.donationsLeft;
    told->epochMs = context.now;
    // A player gets the fragments at once, without having to collect them. For a bot there is no
    // account to fill.
    if (Account* account =
            IsPlayer(context, request.playerId) ? context.realm.Edit<Account>(request.playerId) : nullptr) {
        PlayerResources& resources = *account->player->resources;
        resources.IncrementFragments(request.unitGroup, amount);
        // Games compare it with the date of their own record, which may have the gift already.
        told->epochMs = std::max(context.now, resources.epochMs + 1);
    }
    clan.livedUntil = std::max(clan.livedUntil, context.now);
    // The request in the history has been changed in place, so the update is only published and
    // not stored as an entry of its own.
    TellClan(context, clan.Id(), *told);
    ReactToGift(context, clan, request, who);
}

namespace {

// --- What players ask for

template <class Fits>
const DataObject* History(Call& call, const Fits& fits) {
    const Clan& clan = OwnClan(call, "team_info_chatFailedNotInClan");
    // Fetched once before the loop, to tell which applications in the chat still wait for an
    // answer.
    const std::vector<Application*> applications = OpenApplications(call, clan);
    auto* history = New<Data::ChatHistory>();
    // The answer lists the newest entry first, the reverse of how the clan stores them.
    for (size_t i = clan.entries.size(); i-- > 0;) {
        const Ref<ChatEntryDataObject>& entry = clan.entries[i];
        const auto* request = dynamic_cast<const FragmentRequest*>(entry.Get());
        const auto* apply = dynamic_cast<const Data::Apply*>(entry.Get());
        // Closed requests and settled applications are hidden here though they may still be in
        // `clan.entries`, where a closed request can serve `AcknowledgeDonors`.
        const bool isOver =
            (request && !IsOpen(call, *request)) ||
            (apply && std::ranges::count(applications, apply->applicationId, &Application::id) == 0);
        if (!isOver && fits(*entry)) history->data.push_back(entry);
    }
    return history;
}

const DataObject* ShowHistory(Call& call) {
    return History(call, [](const ChatEntryDataObject&) { return true; });
}

const DataObject* ShowHistorySince(Call& call) {
    const std::optional<Document> body = ReadBson(call.body);
    Demand(body && (*body)["since"].Kind() == ValueKind::Time);
    const int64_t since = (*body)["since"].AsTime().ToUnixMilliseconds();
    // Strictly later, so that a game which sends the date of its newest entry doesn't get that one
    // again.
    return History(call, [=](const auto& entry) { return entry.dt.ToUnixMilliseconds() > since; });
}

const DataObject* SendMessage(Call& call) {
    Clan& clan = OwnClan(call, "team_info_chatFailedNotInClan");
    const std::optional<Document> body = ReadBson(call.body);
    Demand(body.has_value());
    std::string text((*body)["message"].AsText());
    // Before trimming, so that a message of nothing but line breaks becomes blank and is refused
    // below.
    std::ranges::replace_if(text, [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    text = Trim(text);
    // Measured after trimming and in UTF-16 units, so most emoji count as two.
    Demand(!text.empty() && Utf16Length(text) <= Data::ClanLimits::kLongestMessage);
    Say(call, clan, call.Player().playerId, text);
    return clan.entries.back();
}

const DataObject* Request(Call& call) {
    Clan& clan = OwnClan(call);
    PlayerData& player = call.Player();
    Standing& standing = EditStanding(call, player.playerId);
    const Data::UnitGroupDataObject* group = FindUnitGroup(call.Definitions(), call.Text("unitGroupName"));
    // Compared with the time stored by the last request; with the cooldown just over, the same
    // millisecond is enough.
    Demand(group && group->isLive && group->isRequestable && call.now >= standing.nextRequest);
    // Either the rank is high enough or the group is among the player's own unlocks.
    Demand(group->unlockRank <= player.rank ||
           std::ranges::count(player.unlocks->unitGroups, group->name) > 0);
    const bool isMythic = ItemKinds::GetRarityValue(group->rarity) == 3;
    // Mythic groups have a second waiting time beside the common cooldown. Its date is set only
    // once the test has passed, so a refused request doesn't start the wait anew.
    if (isMythic) {
        Demand(Data::IsMythicRequestDue(Rules(call), player.lastMythicShardRequest, TimeOf(call.now)),
               Data::FragmentRequestDataObject::SERVER_ERROR_NOT_MYTHIC_DAT);
        player.lastMythicShardRequest = TimeOf(call.now);
    }
    // From here on `NextFragmentRequest` stays silent until the cooldown is over.
    standing.nextRequest = call.now + Rules(call).requestCooldownMinutes * kMinuteMs;
    const FragmentRequest& request = AskForFragments(call, clan, player.playerId, group->name);
    CountForQuests(call, Data::QuestDataObject::QUEST_REQUEST_UNITS_IN_CLAN);
    Data::FragmentRequestDataObject* record = RecordOf(call, clan, request);
    if (isMythic) record->lastMythicShardRequestUpdate = player.lastMythicShardRequest;
    return record;
}

const DataObject* Donate(Call& call) {
    using Answer = Data::FragmentDonationDataObject;
    Clan& clan = OwnClan(call);
    PlayerData& player = call.Player();
    FragmentRequest* request = FindRequest(clan, call.Text("requestId"));
    Demand(request != nullptr, Answer::SERVER_ERROR_NOT_REQUEST_FOUND);
    // Tested before `IsOpen`, which is false for a full request too. In this order a full one is
    // reported as full, and the next test can only fail because of the time.
    Demand(request->donationsLeft > 0, Answer::SERVER_ERROR_REQUEST_FULL);
    Demand(IsOpen(call, *request), Answer::SERVER_ERROR_REQUEST_NOT_ACTIVE);
    // One fragment when no amount is given. This lets the routes for one and for many share this
    // method.
    const int amount = call.Text("amount").empty() ? 1 : call.Int("amount");
    Demand(amount > 0 && request->playerId != player.playerId);
    // Cut down to what is allowed and not refused: who offers 10 with room for 4 gives 4. Only
    // when there is no room at all does the call fail.
    const int given = std::min(amount, RoomFor(call, clan, *request, player.playerId).amount);
    Demand(given > 0, Answer::SERVER_ERROR_REQUEST_DONATION_LIMIT);

    const std::string_view rarity = RarityOf(call, *request);
    const int weight = given * Rules(call).GetDonationWeight(rarity);
    Pay(call, ItemKinds::UNIT_FRAGMENT, request->unitGroup, given);
    call.Resources().coins += given * Rules(call).GetDonationGold(rarity);
    player.totalDonations += weight;
    Standing& standing = EditStanding(call, player.playerId);
    // Must come before the counting below: it stores the renewed copy, so that the gift counts for
    // the current day or week and both counters are there.
    standing.donations = DonationsOf(call, standing);
    // Mythic gifts count by pieces for the week, others by weight for the day: 2 mythic fragments
    // add 2, while 2 others with a weight of 5 add 10.
    if (ItemKinds::GetRarityValue(rarity) == 3)
        standing.donations->weeklyMythicDonations->amount += given;
    else
        standing.donations->dailyDonations->amount += weight;
    GiveFragments(call, clan, *request, player.playerId, given);

    auto* answer = New<Answer>();
    answer->resources = player.resources;
    answer->request = RecordOf(call, clan, *request);
    answer->donationLimits = standing.donations;
    answer->shardsDonated = given;
    return answer;
}

/// The player has seen who gave so much. Of a request that is gone there is nothing to note.
const DataObject* AcknowledgeDonors(Call& call) {
    const std::optional<Document> body = ReadBson(call.body);
    Demand(body.has_value());
    const std::string& id = call.Player().playerId;
    const Clan* own = ClanOf(call, id);
    // The clan is opened for changes only after the player was found to belong to one.
    Clan* clan = own ? EditClan(call, own->Id()) : nullptr;
    FragmentRequest* request = clan ? FindRequest(*clan, (*body)["requestId"].AsText()) : nullptr;
    // Only the person who asked can acknowledge gifts. For anybody else the call does nothing and
    // gives the same empty answer.
    if (!request || request->playerId != id) return nullptr;
    for (const auto& [donor, count] : (*body)["donors"].AsFields()) {
        const Ref<Data::DonorData>* known = request->donors.Find(donor);
        // Never goes back and never exceeds what was given: with 2 seen of 5, a count of 9 becomes
        // 5 and a count of 1 stays 2. Names that aren't among the donors are passed over.
        if (known) (*known)->acks = std::clamp(count.AsInt32(), (*known)->acks, (*known)->dons);
    }
    return nullptr;
}

// --- Reports

const DataObject* Report(Call& call, const std::string& what, std::string_view refusal) {
    // Messages and clans share this one list of ids, kept for each player, and the same id is
    // refused while it is still remembered.
    std::vector<std::string>& reported = EditStanding(call, call.Player().playerId).reported;
    Demand(std::ranges::count(reported, what) == 0, refusal);
    constexpr size_t kRemembered = 100;
    // The oldest makes room, so the list never grows past 100. What has dropped out can be
    // reported again.
    if (reported.size() >= kRemembered) reported.erase(reported.begin());
    reported.push_back(what);
    return nullptr;
}

const DataObject* ReportMessage(Call& call) {
    const std::string& id = call.Body<Data::ReportingDataObject>().id;
    const Clan& clan = OwnClan(call);
    // The id must be in the history of the player's own clan, so an entry that was forgotten can't
    // be reported any more.
    Demand(std::ranges::count(clan.entries, id, [](const auto& entry) { return entry->GetId(); }) > 0);
    return Report(call, id, "report_info_messageReportAlreadyExists");
}

// Works for any clan that exists, and unlike `ReportMessage` it doesn't ask whether the player is
// in one.
const DataObject* ReportClan(Call& call) {
    const std::string& id = call.Body<Data::ReportingDataObject>().id;
    Demand(FindClan(call, id), "team_info_teamDoesNotExist");
    return Report(call, id, "report_info_clanReportAlreadyExists");
}

constexpr Route kClanChatEndpoints[] = {
    {"/v1/team/chat/get", &InClans<ShowHistory>},
    {"/v1/team/chat/getSince", &InClans<ShowHistorySince>},
    {"/v1/team/chat/send", &InClans<SendMessage>},
    {"/v1/team/request", &InClans<Request>},
    {"/v1/team/donate", &InClans<Donate>},
    {"/v1/team/donateMany", &InClans<Donate>},
    {"/v1/team/acknowledgeDonations", &InClans<AcknowledgeDonors>},
    {"/v1/report/message", &InClans<ReportMessage>},
    {"/v1/report/clan", &InClans<ReportClan>},
};

}  // namespace

const std::span<const Route> kClanChatRoutes = kClanChatEndpoints;

}  // namespace Backend
