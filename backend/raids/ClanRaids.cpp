#include <algorithm>

#include "backend/clans/Clans.h"
#include "backend/endpoints/Season.h"
#include "backend/raids/Raids.h"

namespace Data = Brindlemark::Data;

namespace Backend {

namespace {

Raid RaidOf(const Context& context, const Clan& clan, const Encounter& encounter) {
    const RaidRules& rules = kClanRaid.rules(context.Definitions());
    return {kClanRaid, encounter, clan.Id(), rules.GetStarRatingForRaidScore(clan.team->raidScore)};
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

void EndRaid(const Context& context, Clan& clan, const Raid& raid) {
    int& score = clan.team->raidScore;
    auto* told = EntryFor<Data::RaidResult>(context, raid);
    told->raidScoreBefore = score;
    told->raidScoreDelta = std::max(ScoreChange(context, raid), -score);
    const int lastSeason = SeasonAt(context.now) - 1;
    const Encounter before = Encounter::Of(kClanRaid.rules(context.Definitions()), raid.encounter.number - 1);
    if (SeasonAt(before.end) == lastSeason || !clan.raidScores.Find(lastSeason))
        clan.raidScores.Set(lastSeason, score);
    score += told->raidScoreDelta;
    clan.raidChanges.Set(raid.encounter.number, told->raidScoreDelta);
    const std::vector<Ref<RaidResults>> all = ResultsAt(context, raid, context.now);
    const auto best = std::ranges::max_element(all, {}, [](const auto& results) { return results->damage; });
    if (best != all.end()) {
        told->topDamager = New<Data::RaidResult::TopDamager>();
        told->topDamager->playerId = (*best)->playerId;
        told->topDamager->name = NameOf(context, (*best)->playerId);
        told->topDamager->lifeDamage = static_cast<int>((*best)->lifeDamage);
        told->topDamager->damage = static_cast<double>((*best)->damage);
    }
    TellOnce(context, clan, *told);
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

void EndRaidsOf(const Context& context, const Clan& clan) {
    constexpr int kMost = 10;
    const RaidRules& rules = kClanRaid.rules(context.Definitions());
    const int last = Encounter::LastEnded(rules, context.now);
    if (last < 0 || clan.lastRaid == last) return;
    Clan& changed = *EditClan(context, clan.Id());
    const int first = changed.lastRaid < 0 ? last + 1 : std::max(changed.lastRaid + 1, last - kMost + 1);
    for (const auto& [number, change] : changed.raidChanges) {
        const bool counted = number <= changed.lastRaid, counts = number <= last && number < first;
        changed.team->raidScore += change * (counts - counted);
    }
    for (int number = first; number <= last; ++number) {
        const Encounter encounter = Encounter::Of(rules, number);
        EndRaid(Context(context, encounter.end), changed, RaidOf(context, changed, encounter));
        ForgetParty(context, {kClanRaid, Encounter::Of(rules, std::max(number - kMost, 0)), changed.Id()});
    }
    changed.lastRaid = last;
    // A clock that is far ahead adds as many as are ended at once.
    while (changed.raidChanges.Count() > 2 * kMost)
        changed.raidChanges.Remove(changed.raidChanges.ItemAt(0).key);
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
