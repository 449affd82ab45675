#include <algorithm>
#include <map>
#include <tuple>

#include "backend/clans/Clans.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"

namespace Data = Brindlemark::Data;

namespace Backend {

namespace {

int ScoreAfter(const Clan& clan, int raid) {
    std::map<int, int> changes;
    for (const auto& [number, change] : clan.raidResults)
        if (number <= raid) changes[number] = change;
    int score = clan.team->raidScore;
    for (const auto& [number, change] : changes)
        score = std::max(score + change, 0);
    return score;
}

Raid RaidOf(const Context& context, const Clan& clan, const Encounter& encounter) {
    const RaidRules& rules = kClanRaid.rules(context.Definitions());
    return {kClanRaid, encounter, clan.Id(),
            rules.GetStarRatingForRaidScore(ScoreAfter(clan, encounter.number - 1))};
}

template <class Entry>
Entry* EntryFor(const Context& context, const Raid& raid) {
    const Data::Raid& boss = *BossOf(context, raid).raid;
    Entry* entry = New<Entry>();
    entry->teamRaidId = raid.Id("run");
    entry->raidName = boss.name;
    entry->portrait = boss.portrait;
    entry->starRating = raid.starRating;
    return entry;
}

/// Once, also when a clock that was wrong leads to it again.
template <class Entry>
void TellOnce(const Context& context, Clan& clan, Entry& told) {
    std::erase_if(clan.entries, [&](const Ref<Data::ChatEntryDataObject>& entry) {
        const auto* earlier = dynamic_cast<const Entry*>(entry.Get());
        return earlier && earlier->teamRaidId == told.teamRaidId;
    });
    Happen(context, clan, told);
}

Data::RaidResult* ResultOf(const Context& context, const Clan& clan, const Raid& raid) {
    auto* told = EntryFor<Data::RaidResult>(context, raid);
    const int before = ScoreAfter(clan, raid.encounter.number - 1);
    told->raidScoreBefore = before;
    told->raidScoreDelta = ScoreAfter(clan, raid.encounter.number) - before;
    const std::vector<Ref<RaidResults>> all = ResultsAt(context, raid, context.now);
    const auto best = std::ranges::max_element(all, {}, [](const auto& results) { return results->damage; });
    if (best != all.end()) {
        told->topDamager = New<Data::RaidResult::TopDamager>();
        told->topDamager->playerId = (*best)->playerId;
        told->topDamager->name = NameOf(context, (*best)->playerId);
        told->topDamager->lifeDamage = static_cast<int>((*best)->lifeDamage);
        told->topDamager->damage = static_cast<double>((*best)->damage);
    }
    return told;
}

/// Whether the clan has heard just that.
bool WasTold(const Clan& clan, const Data::RaidResult& result) {
    const auto news = [](const Data::RaidResult& told) {
        return std::tuple(told.teamRaidId, told.raidScoreDelta,
                          told.topDamager ? told.topDamager->ToBSON() : Bytes());
    };
    return std::ranges::any_of(clan.entries, [&](const Ref<Data::ChatEntryDataObject>& entry) {
        const auto* earlier = dynamic_cast<const Data::RaidResult*>(entry.Get());
        return earlier && news(*earlier) == news(result);
    });
}

}  // namespace

int RaidScoreAt(const Context& context, const SampleClan& clan, int64_t time) {
    const RaidRules& rules = kClanRaid.rules(context.Definitions());
    const int secondStar = rules.ratingThresholds[1], win = rules.raidWinScoreAmount;
    // Beginners who join shall be able to fight its bosses, so they are still the weakest.
    if (clan.joinReq == 0) return Random(SeedOf(clan.name)).Range(1, secondStar);
    // Others win two raids of four and lose as much in the rest, each time in another order.
    constexpr int kRound = 4;
    const int ended = Encounter::LastEnded(rules, time) + 1;
    Random chance(SeedOf(clan.name + std::to_string(ended / kRound)));
    int score = secondStar + 2 * win + clan.joinReq / 4, wins = kRound / 2;
    for (int left = kRound; left > kRound - ended % kRound; --left) {
        const bool hasWon = chance.Range(0, left) < wins;
        wins -= hasWon;
        score += hasWon ? win : -win;
    }
    return score;
}

int RaidScoreAt(const Context& context, const Clan& clan, int64_t time) {
    for (const auto& [season, score] : clan.raidScores)
        if (season >= SeasonAt(time) && season < SeasonAt(context.now)) return score;
    return ScoreAfter(clan, Encounter::LastEnded(kClanRaid.rules(context.Definitions()), time));
}

void EndRaidsOf(const Context& context, const Clan& clan) {
    constexpr int kMost = 10;
    const RaidRules& rules = kClanRaid.rules(context.Definitions());
    const int last = Encounter::LastEnded(rules, context.now);
    if (last < 0 || clan.lastRaid == last) return;
    Clan& changed = *EditClan(context, clan.Id());
    if (changed.firstRaid < 0) changed.firstRaid = (changed.lastRaid < 0 ? last : changed.lastRaid) + 1;
    OrderedMap<int, int>& results = changed.raidResults;
    // After a clock was ahead, those that it left out are still to come.
    const bool wasAhead = changed.lastRaid > last;
    for (int number = std::max(wasAhead ? 0 : changed.lastRaid + 1, last - kMost + 1); number <= last;
         ++number) {
        const Raid raid = RaidOf(context, changed, Encounter::Of(rules, number));
        // A clock that was wrong may lead here again, or to before the clan's time. What is known then stays,
        // unless players have fought since.
        const bool isKnown = results.Contains(number), hasNews = PartyOf(context, raid).hasNews;
        if (hasNews || (!isKnown && number >= changed.firstRaid)) {
            results.Set(number, ScoreChange(context, raid));
            if (hasNews) EditParty(context, raid).hasNews = false;
            // A clock that is far ahead adds as many as end at once.
            if (const int old = results.Count() - 2 * kMost - 1; old >= 0)
                ForgetParty(context,
                            {kClanRaid, Encounter::Of(rules, results.ItemAt(old).key), changed.Id()});
        } else if (!isKnown || number < last || wasAhead) {
            continue;
        }
        const Context atEnd(context, raid.encounter.end);
        TellOnce(atEnd, changed, *ResultOf(atEnd, changed, raid));
    }
    changed.lastRaid = last;
}

void EndRaidAgain(const Context& context, const Raid& raid) {
    const int number = raid.encounter.number;
    const Clan* clan = context.realm.Find<Clan>(raid.clan);
    if (!clan || clan->lastRaid != number) return;
    // The next boss keeps the stars with which it has come.
    if (Encounter::At(kClanRaid.rules(context.Definitions()), context.now).number != number) return;
    Clan& changed = *context.realm.Edit<Clan>(raid.clan);
    changed.raidResults.Set(number, ScoreChange(context, raid));
    EditParty(context, raid).hasNews = false;
    Data::RaidResult& result = *ResultOf(context, changed, raid);
    if (!WasTold(changed, result)) TellOnce(context, changed, result);
}

void FollowRaids(const Context& context, const std::string& id) {
    const Clan* clan = context.realm.Find<Clan>(id);
    if (!clan) return;
    EndRaidsOf(context, *clan);
    const Encounter encounter = Encounter::At(kClanRaid.rules(context.Definitions()), context.now);
    if (context.now >= encounter.end || clan->begunRaid == encounter.number) return;
    Clan& told = *context.realm.Edit<Clan>(id);
    told.begunRaid = encounter.number;
    TellOnce(context, told, *EntryFor<Data::RaidStart>(context, RaidOf(context, told, encounter)));
}

void TellClanOfBattle(const Context& context, const Raid& raid, const RaidResults& results) {
    auto* told = New<Data::RaidPlayerUpdate>();
    told->id = raid.Id("run");
    told->playerId = results.playerId;
    told->damage = results.damage;
    told->damages = results.damages;
    told->lifeDamage = static_cast<int>(results.lifeDamage);
    told->rationsUsed = results.rationsUsed;
    told->healthPoolDamage =
        HeartsLost(ResultsAt(context, raid, context.now), HeartsOf(context, raid, PartyOf(context, raid)));
    TellClan(context, raid.clan, *told);
}

void TellClanOfBattles(const Context& context, const std::string& id) {
    const Clan* clan = context.realm.Find<Clan>(id);
    const Encounter encounter = Encounter::At(kClanRaid.rules(context.Definitions()), context.now);
    if (!clan || context.now >= encounter.end) return;
    const int64_t before = std::exchange(clan->m_toldOfRaidUntil, context.now);
    if (before < encounter.start) return;
    const Raid raid = RaidOf(context, *clan, encounter);
    for (const Ref<RaidResults>& results : ResultsAt(context, raid, context.now)) {
        const bool isNew = results->lastStart && results->lastStart->ToUnixMilliseconds() > before;
        if (isNew && !IsPlayer(context, results->playerId)) TellClanOfBattle(context, raid, *results);
    }
}

}  // namespace Backend
