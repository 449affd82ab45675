#include <algorithm>
#include <cmath>

#include "backend/bots/ClanMates.h"
#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"
#include "base/Crypto.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Rations.h"

namespace Data = Brindlemark::Data;

namespace Backend {

RECORD_MEMBERS(RaidParty, DataObject, people, size, results, rewarded, hasNews, heartsFor)

namespace {

constexpr int64_t kWeekMs = 7 * kDayMs, kFirstMonday = 1'704'067'200'000;

/// The days of a week on which raids begin, as times since Monday.
std::vector<int64_t> StartsInWeek(const RaidRules& rules) {
    std::vector<int64_t> starts;
    for (const int day : rules.raidStartDays)
        starts.push_back((day - 1) * kDayMs + rules.raidStartOffsetMinute * kMinuteMs);
    return starts;
}

std::string RowOf(const Raid& raid) {
    return std::string(raid.kind.name) + "/" + raid.clan + "/" + std::to_string(raid.encounter.number);
}

/// Chance falls the same way for a person in an encounter, whoever asks.
Random ChanceOf(const Raid& raid, std::string_view person) {
    return Random(SeedOf(RowOf(raid) + "/" + std::string(person)));
}

// --- Bots, who fight beside the players

/// A bot in a raid.
struct Fighter {
    std::string name;
    int hearts = 0;  ///< that they take until the end
};

/// The bots of the world's raids, from all ratings.
std::vector<std::string> PeopleOfWorld(const Context& context) {
    std::vector<std::string> all, some;
    for (const Ref<Opponent>& person : context.game.opponents) {
        if (!person->isWanderer && RankAt(context.Definitions(), person->mmr) >=
                                       kWorldRaid.rules(context.Definitions()).pveFeatureUnlockRank)
            all.push_back(person->name);
    }
    const size_t wanted = std::min(static_cast<size_t>(context.game.raiders->worldPlayers), all.size());
    for (size_t i = 0; i < wanted; ++i)
        some.push_back(all[i * all.size() / wanted]);
    return some;
}

const RaiderType& TypeOf(const Context& context, std::string_view person) {
    const auto& types = context.game.raiders->types;
    return *types[static_cast<size_t>(SeedOf(person)) / 3 % types.size()];
}

/// The bots of a raid, with the hearts that all of them take together dealt out by their strength.
std::vector<Fighter> FightersOf(const Context& context, const Raid& raid, const RaidParty& party) {
    const std::vector<double>& range =
        raid.IsClans() ? context.game.raiders->clanShare : context.game.raiders->worldShare;
    const double share = std::lerp(range[0], range[1], ChanceOf(raid, "").NextDouble());
    std::vector<double> strengths;
    double strengthOfAll = 0;
    for (const std::string& person : party.people) {
        const double form = 0.7 + 0.6 * ChanceOf(raid, person).NextDouble();
        strengthOfAll += strengths.emplace_back(TypeOf(context, person).strength * form);
    }
    std::vector<Fighter> fighters;
    double dealt = 0;
    int taken = 0;
    for (size_t i = 0; i < strengths.size(); ++i) {
        dealt += strengths[i] / strengthOfAll * share * HeartsOf(context, raid, party);
        const int soFar = RoundToInt32(dealt);
        fighters.push_back({party.people[i], soFar - taken});
        taken = soFar;
    }
    return fighters;
}

/// How many battles the rations of an encounter allow.
int MostBattles(const Context& context, const Raid& raid) {
    const MetaDataObject& all = context.Definitions();
    const Data::RationsConfig& rations = raid.IsClans()
                                             ? static_cast<const Data::RationsConfig&>(*all.raidRationsConfig)
                                             : *all.etherealRationsConfig;
    const auto time = [](int64_t milliseconds) { return DateTime::FromUnixMilliseconds(milliseconds); };
    const int cycles = rations.ElapsedCycles(time(raid.encounter.start), time(raid.encounter.end));
    return rations.maxAmount + cycles * rations.rationsPerCycle;
}

int ArmorAgainst(const Context& context, const Raid& raid, const std::string& person) {
    int stars = raid.starRating;
    if (const Opponent* opponent = raid.IsClans() ? nullptr : FindOpponent(context.game, person)) {
        const RaidRules& rules = raid.kind.rules(context.Definitions());
        stars = RankAt(context.Definitions(), opponent->mmr) - rules.pveFeatureUnlockRank + 1;
    }
    return Data::AtStars(BossOf(context, raid).raid->bossUnitHealth, stars);
}

/// What a bot has done in the raid until then; none before its first battle. Each plays at hours of its own,
/// where the raid has some.
RaidResults* WhatDid(const Context& context, const Raid& raid, const Fighter& fighter, int64_t time) {
    Random chance = ChanceOf(raid, fighter.name);
    chance.NextDouble();  // FightersOf has used the first number
    const int most = MostBattles(context, raid);
    const double wish = most * TypeOf(context, fighter.name).activity * (0.8 + 0.4 * chance.NextDouble());
    const int battles = std::max(std::min(RoundToInt32(wish), most), fighter.hearts);
    const double armor = ArmorAgainst(context, raid, fighter.name);
    // Many only scratch it, so that nobody stands at the end alone.
    const double part = chance.NextDouble();
    const double damage = (fighter.hearts + 0.02 + 0.88 * part * part) * armor;

    const int64_t last = raid.encounter.end - (BossOf(context, raid).raid->battleDurationSeconds +
                                               Data::RaidState::WAITING_FOR_RESULTS_EXTRA_SECONDS) *
                                                  int64_t{1000};
    std::vector<int64_t> times;
    for (int i = 0; i < battles; ++i) {
        int64_t when = 0;
        for (int tries = 0; tries < 8 && (tries == 0 || !IsAwake(fighter.name, when)); ++tries)
            when = raid.encounter.start +
                   TruncToInt64(chance.NextDouble() * static_cast<double>(last - raid.encounter.start));
        times.push_back(when);
    }
    std::ranges::sort(times);
    std::vector<double> luck;
    double luckOfAll = 0;
    for (int i = 0; i < battles; ++i)
        luckOfAll += luck.emplace_back(0.7 + 0.6 * chance.NextDouble());

    double dealt = 0;
    auto* results = New<RaidResults>();
    results->playerId = fighter.name;
    for (size_t i = 0; i < times.size() && times[i] <= time; ++i) {
        const double blow = damage * luck[i] / luckOfAll;
        dealt += blow;
        ++results->tries;
        results->AddDamage(blow);
        results->lastStart = DateTime::FromUnixMilliseconds(times[i]);
    }
    if (results->tries == 0) return nullptr;
    results->rationsUsed = results->tries;
    results->damage = results->GetTotalDamage();
    results->lifeDamage = TruncToInt32(dealt / armor);
    results->accumulatedArmorDamage =
        static_cast<float>(dealt - static_cast<double>(results->lifeDamage) * armor);
    return results;
}

}  // namespace

// --- Encounters

Encounter Encounter::Of(const RaidRules& rules, int number) {
    const std::vector<int64_t> starts = StartsInWeek(rules);
    const int perWeek = static_cast<int>(starts.size());
    const int64_t start =
        kFirstMonday + number / perWeek * kWeekMs + starts[static_cast<size_t>(number % perWeek)];
    return {number, start, start + rules.raidDurationMinutes * kMinuteMs};
}

Encounter Encounter::At(const RaidRules& rules, int64_t time) {
    const std::vector<int64_t> starts = StartsInWeek(rules);
    const int week = static_cast<int>(std::max<int64_t>(time - kFirstMonday, 0) / kWeekMs);
    const int64_t sinceMonday = time - kFirstMonday - week * kWeekMs;
    const auto begun = std::ranges::count_if(starts, [&](int64_t start) { return start <= sinceMonday; });
    return Of(rules, std::max(week * static_cast<int>(starts.size()) + static_cast<int>(begun) - 1, 0));
}

int Encounter::LastEnded(const RaidRules& rules, int64_t time) {
    const Encounter last = At(rules, time);
    return last.end > time ? last.number - 1 : last.number;
}

std::string Raid::Id(std::string_view of) const {
    return Md5Hex(AsBytes(std::string(of) + "/" + RowOf(*this))).substr(0, 24);
}

const RaidBoss& BossOf(const Context& context, const Raid& raid) {
    const std::vector<std::string>& rotation = raid.kind.rotation(context.Definitions());
    const std::string& id = rotation[static_cast<size_t>(raid.encounter.number) % rotation.size()];
    return **std::ranges::find(context.game.raids, id,
                               [](const auto& boss) { return boss->raid->_id.Text(); });
}

// --- Who fights

bool RaidParty::Has(std::string_view person) const {
    return results.Contains(person) || std::ranges::count(people, person) > 0;
}

int HeartsOf(const Context& context, const Raid& raid, const RaidParty& party) {
    const Raiders& rules = *context.game.raiders;
    return raid.IsClans() ? std::max(rules.heartsPerMember * party.size, rules.fewestHearts)
                          : rules.worldHearts;
}

const RaidParty& PartyOf(const Context& context, const Raid& raid) {
    const RaidParty* kept = context.realm.Find<RaidParty>(RowOf(raid));
    if (kept && raid.IsClans()) return *kept;
    RaidParty* party = kept ? kept->DeepCopy<RaidParty>() : New<RaidParty>();
    if (!raid.IsClans()) {
        party->people = PeopleOfWorld(context);
    } else if (const Clan* clan = FindClan(context, raid.clan)) {
        party->size = static_cast<int>(clan->members.size());
        for (const Ref<Member>& member : clan->members)
            if (!IsPlayer(context, member->id)) party->people.push_back(member->id);
    }
    return *party;
}

RaidParty& EditParty(const Context& context, const Raid& raid) {
    const std::string row = RowOf(raid);
    if (RaidParty* party = context.realm.Edit<RaidParty>(row)) return *party;
    return context.realm.Add<RaidParty>(
        row, raid.IsClans() ? PartyOf(context, raid).DeepCopy<RaidParty>() : New<RaidParty>());
}

void ForgetParty(const Context& context, const Raid& raid) {
    context.realm.Remove<RaidParty>(RowOf(raid));
}

bool WasRewarded(const Context& context, const Raid& raid, const std::string& player) {
    const RaidParty* party = context.realm.Find<RaidParty>(RowOf(raid));
    return party && std::ranges::count(party->rewarded, player) > 0;
}

void KeepClansParty(const Context& context, const std::string& clan) {
    const Encounter encounter = Encounter::At(kClanRaid.rules(context.Definitions()), context.now);
    const Clan* members = context.realm.Find<Clan>(clan);
    if (members && !members->members.empty() && context.now < encounter.end)
        EditParty(context, {kClanRaid, encounter, clan});
}

std::vector<Ref<RaidResults>> ResultsAt(const Context& context, const Raid& raid, int64_t time,
                                        RaidResults* own) {
    const RaidParty& party = PartyOf(context, raid);
    std::vector<Ref<RaidResults>> all;
    for (const Fighter& fighter : FightersOf(context, raid, party))
        if (RaidResults* results = WhatDid(context, raid, fighter, time)) all.emplace_back(results);
    for (const auto& [player, results] : party.results)
        if (results->tries > 0 && (!own || player != own->playerId)) all.emplace_back(results);
    if (own && own->tries > 0) all.emplace_back(own);
    return all;
}

int HeartsLost(const std::vector<Ref<RaidResults>>& results, int hearts) {
    int64_t lost = 0;
    for (const Ref<RaidResults>& each : results)
        lost += each->lifeDamage;
    return static_cast<int>(std::min<int64_t>(lost, hearts));
}

int ScoreChange(const Context& context, const Raid& raid) {
    const RaidRules& rules = raid.kind.rules(context.Definitions());
    const int hearts = HeartsOf(context, raid, PartyOf(context, raid));
    const int left = hearts - HeartsLost(ResultsAt(context, raid, raid.encounter.end), hearts);
    if (left == 0) return rules.raidWinScoreAmount;
    return -RoundToInt32(static_cast<double>(rules.maxRaidScoreLoss) * left / hearts);
}

/// Adds the hearts that somebody took from the world's boss to those of the clans that they took them for.
static void CountHearts(const Context& context, const Encounter& encounter, const RaidParty* party,
                        const RaidResults& results, OrderedMap<std::string, int>& hearts) {
    const std::string& person = results.playerId;
    int taken = static_cast<int>(results.lifeDamage);
    if (const auto* noted = party ? party->heartsFor.Find(person) : nullptr) {
        for (const auto& [clan, count] : *noted) {
            if (FindClan(context, clan)) hearts[clan] += count;  // others have ended
            taken -= count;
        }
    }
    // Nobody notes it of bots, nor was it always noted of players: that goes to the clan they are in, unless
    // they came later.
    const Clan* clan = taken > 0 ? ClanOf(context, person) : nullptr;
    if (clan && clan->Find(person)->joinDate.ToUnixMilliseconds() < encounter.end)
        hearts[clan->Id()] += taken;
}

std::vector<ClanHearts> HeartsOfClans(const Context& context, int season) {
    OrderedMap<std::string, int> hearts;
    const RaidRules& rules = kWorldRaid.rules(context.Definitions());
    const int64_t end = std::min(SeasonStart(season + 1), context.now);
    for (Encounter encounter = Encounter::At(rules, end); encounter.start >= SeasonStart(season);
         encounter = Encounter::Of(rules, encounter.number - 1)) {
        const Raid raid = {kWorldRaid, encounter, "", 1};
        const RaidParty* party = context.realm.Find<RaidParty>(RowOf(raid));
        for (const Ref<RaidResults>& results : ResultsAt(context, raid, context.now))
            CountHearts(context, encounter, party, *results, hearts);
        if (encounter.number == 0) break;
    }
    std::vector<ClanHearts> clans;
    for (const auto& [clan, count] : hearts)
        clans.push_back({clan, count});
    std::ranges::sort(clans, [](const ClanHearts& a, const ClanHearts& b) {
        return a.hearts != b.hearts ? a.hearts > b.hearts : a.clan < b.clan;
    });
    return clans;
}

}  // namespace Backend
