/*
 * Moves a clan through its raids as time passes and tells its members about it. FollowRaids first
 * settles the raids that have ended, through EndRaidsOf and EndRaid, and then announces the
 * running one once. TellClanOfBattles looks at the running raid too, and passes on the new battles
 * of members for whom IsReal is false. The clan itself remembers how far this has come, in
 * lastRaid, begunRaid and m_toldOfRaidUntil.
 */
#include <algorithm>

#include "backend/Clans.h"
#include "backend/Endpoints.h"
#include "backend/Raids.h"

namespace Data = Brindlemark::Data;

namespace Backend {

namespace {

// The stars follow from the clan's score at the time of the call, so this has to be called before
// EndRaid changes that score.
Raid RaidOf(const Scene& scene, const Clan& clan, const Encounter& encounter) {
    const RaidRules& rules = kClanRaid.rules(scene.Definitions());
    return {kClanRaid, encounter, clan.Id(), rules.GetStarRatingForRaidScore(clan.team->raidScore)};
}

template <class Entry>
Entry* EntryFor(const Scene& scene, const Raid& raid) {
    const Data::Raid& boss = *BossOf(scene, raid).raid;
    Entry* entry = New<Entry>();
    entry->teamRaidId = raid.Id("run");
    entry->raidName = boss.name;
    entry->portrait = boss.portrait;
    entry->starRating = raid.starRating;
    return entry;
}

void EndRaid(const Scene& scene, Clan& clan, const Raid& raid) {
    int& score = clan.team->raidScore;
    auto* told = EntryFor<Data::RaidResult>(scene, raid);
    told->raidScoreBefore = score;
    // A loss takes no more than there is: with a score of 30 and a change of -50 the delta is -30,
    // and the score ends at 0.
    told->raidScoreDelta = std::max(ScoreChange(scene, raid), -score);
    const int lastSeason = SeasonAt(scene.now) - 1;
    // The first raid to end in a season keeps the score from before it as that of the last season,
    // so this must precede the addition below.
    if (!clan.raidScores.Find(lastSeason)) clan.raidScores.Set(lastSeason, score);
    score += told->raidScoreDelta;
    const std::vector<Ref<RaidResults>> all = ResultsAt(scene, raid, scene.now);
    const auto best = std::ranges::max_element(all, {}, [](const auto& results) { return results->damage; });
    // Without results there is no top damager. Among equals the first one counts.
    if (best != all.end()) {
        told->topDamager = New<Data::RaidResult::TopDamager>();
        told->topDamager->playerId = (*best)->playerId;
        told->topDamager->name = NameOf(scene, (*best)->playerId);
        told->topDamager->lifeDamage = static_cast<int>((*best)->lifeDamage);
        told->topDamager->damage = static_cast<double>((*best)->damage);
    }
    Happen(scene, clan, *told);
}

}  // namespace

void EndRaidsOf(const Scene& scene, const Clan& clan) {
    constexpr int kMost = 10;
    const RaidRules& rules = kClanRaid.rules(scene.Definitions());
    int last = Encounter::At(rules, scene.now).number;
    // A raid that still runs isn't due, but one that ends exactly now is.
    if (Encounter::Of(rules, last).end > scene.now) --last;
    if (clan.lastRaid == last) return;
    Clan& changed = *EditClan(scene, clan.Id());
    // A clan without a mark settles nothing and only gets one. Others make up for ten raids at
    // most: with lastRaid 5 and last 30, those from 21 to 30.
    const int first = changed.lastRaid < 0 ? last + 1 : std::max(changed.lastRaid + 1, last - kMost + 1);
    for (int number = first; number <= last; ++number) {
        const Encounter encounter = Encounter::Of(rules, number);
        // Each raid is settled as of its own end, which decides the season and the results that
        // count. RaidOf is asked anew each time, since the raid before may have changed the stars.
        EndRaid(Scene(scene, encounter.end), changed, RaidOf(scene, changed, encounter));
        ForgetParty(scene, {kClanRaid, Encounter::Of(rules, std::max(number - kMost, 0)), changed.Id()});
    }
    changed.lastRaid = last;
}

void FollowRaids(const Scene& scene, const std::string& id) {
    const Clan* clan = scene.realm.Find<Clan>(id);
    if (!clan) return;
    EndRaidsOf(scene, *clan);
    const Encounter encounter = Encounter::At(kClanRaid.rules(scene.Definitions()), scene.now);
    // The encounter found for this time may be over already; then there is nothing to announce
    // until the next one.
    if (scene.now >= encounter.end || clan->begunRaid == encounter.number) return;
    Clan& told = *scene.realm.Edit<Clan>(id);
    told.begunRaid = encounter.number;
    Happen(scene, told, *EntryFor<Data::RaidStart>(scene, RaidOf(scene, told, encounter)));
}

void TellClanOfBattle(const Scene& scene, const Raid& raid, const RaidResults& results) {
    auto* told = New<Data::RaidPlayerUpdate>();
    told->id = raid.Id("run");
    told->playerId = results.playerId;
    told->damage = results.damage;
    told->damages = results.damages;
    told->lifeDamage = static_cast<int>(results.lifeDamage);
    told->rationsUsed = results.rationsUsed;
    // This is the loss of the whole party so far, while the fields above are the totals of one
    // player.
    told->healthPoolDamage =
        HeartsLost(ResultsAt(scene, raid, scene.now), HeartsOf(scene, raid, PartyOf(scene, raid)));
    TellClan(scene, raid.clan, *told);
}

void TellClanOfBattles(const Scene& scene, const std::string& id) {
    const Clan* clan = scene.realm.Find<Clan>(id);
    const Encounter encounter = Encounter::At(kClanRaid.rules(scene.Definitions()), scene.now);
    if (!clan || scene.now >= encounter.end) return;
    const int64_t before = std::exchange(clan->m_toldOfRaidUntil, scene.now);
    // The first look at a raid only sets the mark. Later ones tell what began since: with a mark
    // of 5000, a battle from 5400 is told and one from 5000 isn't.
    if (before < encounter.start) return;
    const Raid raid = RaidOf(scene, *clan, encounter);
    for (const Ref<RaidResults>& results : ResultsAt(scene, raid, scene.now)) {
        const bool isNew = results->lastStart && results->lastStart->ToUnixMilliseconds() > before;
        if (isNew && !IsReal(scene, results->playerId)) TellClanOfBattle(scene, raid, *results);
    }
}

}  // namespace Backend
