#include "meta/raids/RaidStatus.h"

#include <gtest/gtest.h>

#include "data/Raid.h"

namespace Brindlemark {

namespace {

DateTime Utc(int day, int hour, int minute = 0) {  // 1 January 2024 was a Monday
    return {2024, 1, day, hour, minute};
}

/// A raid that runs on Monday and Tuesday, and in which the player has fought.
struct Fixture {
    Fixture() {
        rules->pveFeatureUnlockRank = 4;
        rules->raidStartDays = {1, 3};
        auto* results = New<Data::TeamRaidData::ParticipationData>();
        results->tries = 1;
        raid->raid = New<Data::Raid>();
        raid->raid->battleDurationSeconds = 60;
        raid->teamRaid = New<Data::TeamRaidData>();
        raid->teamRaid->teamId = "owls";
        raid->teamRaid->participants.Set("me", results);
        raid->raidEncounter = New<Data::RaidEncounterData>();
        raid->raidEncounter->start = Utc(1, 0);
        raid->raidEncounter->end = Utc(2, 23);
    }
    Data::TeamRaidData::ParticipationData* Own() const { return raid->teamRaid->GetParticipationData("me"); }

    Ref<Data::RaidConfig> rules = New<Data::RaidConfig>();
    Ref<Data::RaidData> raid = New<Data::RaidData>();
    RaidSituation situation = {.rules = rules,
                               .rank = 4,
                               .needsClan = true,
                               .playerId = "me",
                               .owner = "owls",
                               .raid = raid,
                               .unclaimed = "run",
                               .now = Utc(1, 12)};
};

}  // namespace

TEST(RaidStatus, FollowsFromWhatIsKnown) {
    using enum RaidStatus;
    using F = Fixture;
    using S = RaidSituation;
    const auto ended = [](S& s) {
        s.now = Utc(2, 23, 1);
        s.hasSeenEnd = true;
    };
    const auto leave = [](S& s) { s.owner = ""; };
    const auto changeClan = [](S& s) { s.owner = "bats"; };
    const auto nothingToClaim = [](S& s) { s.unclaimed = ""; };
    const struct {
        const char* name;
        RaidStatus status;
        void (*change)(F&, S&);
        std::vector<void (*)(S&)> more;
    } cases[] = {
        {"usual", RUNNING, [](F&, S&) {}, {}},
        {"no rules", LOCKED, [](F&, S& s) { s.rules = nullptr; }, {}},
        {"too low a rank", LOCKED, [](F&, S& s) { s.rank = 3; }, {leave}},
        {"left the clan", NO_CLAN_PREVIOUS_RAID_UNFINISHED, [](F&, S&) {}, {leave}},
        {"left the clan before the end", CLAIM_REWARD, [](F&, S&) {}, {leave, ended}},
        {"left the clan and sees the end", RUNNING, [](F&, S& s) { s.now = Utc(2, 23, 1); }, {leave}},
        {"left the clan without a fight", NO_CLAN, [](F& f, S&) { f.Own()->tries = 0; }, {leave}},
        {"claimed without a clan", NO_CLAN, [](F&, S&) {}, {leave, ended, nothingToClaim}},
        {"no record", LOADING, [](F&, S& s) { s.raid = nullptr; }, {}},
        {"no record after three loads",
         NOT_AVAILABLE,
         [](F&, S& s) { s.raid = nullptr, s.failedLoads = 3; },
         {}},
        {"a run without its boss", LOADING, [](F& f, S&) { f.raid->raid = nullptr; }, {}},
        {"a run without its encounter", LOADING, [](F& f, S&) { f.raid->raidEncounter = nullptr; }, {}},
        {"no run yet",
         WAITING_NEXT_RAID,
         [](F& f, S& s) {
             f.raid->teamRaid = nullptr, s.now = Utc(1, 0), f.raid->raidEncounter->start = Utc(1, 1);
         },
         {}},
        {"no run although it has begun", LOADING, [](F& f, S&) { f.raid->teamRaid = nullptr; }, {}},
        {"not in it", WAITING_NEXT_RAID, [](F& f, S&) { f.raid->teamRaid->participants.Clear(); }, {}},
        {"not in it when the next one begins",
         LOADING,
         [](F& f, S& s) { f.raid->teamRaid->participants.Clear(), s.now = Utc(3, 0, 1); },
         {}},
        {"another clan's", WAITING_NEXT_RAID, [](F&, S&) {}, {changeClan}},
        {"another clan's has ended", CLAIM_REWARD, [](F&, S&) {}, {changeClan, ended}},
        {"another clan's end is to be seen", RUNNING, [](F&, S& s) { s.now = Utc(2, 23, 1); }, {changeClan}},
        {"last battle under way", WAITING_RESULTS, [](F&, S& s) { s.now = Utc(2, 22, 59); }, {}},
        {"a lesson is due", RUNNING, [](F&, S& s) { s.isLessonDue = true; }, {}},
        {"a lesson before the first fight",
         TUTORIAL,
         [](F& f, S& s) { f.Own()->tries = 0, s.isLessonDue = true; },
         {}},
        {"ended", CLAIM_REWARD, [](F&, S&) {}, {ended}},
        {"ended unseen", RUNNING, [](F&, S& s) { s.now = Utc(2, 23, 1); }, {}},
        {"ended and claimed", LOADING, [](F&, S&) {}, {ended, nothingToClaim}},
        {"ended unseen without a fight", LOADING, [](F&, S& s) { s.now = Utc(2, 23, 1); }, {nothingToClaim}},
    };
    for (const auto& c : cases) {
        Fixture fixture;
        c.change(fixture, fixture.situation);
        for (const auto change : c.more)
            change(fixture.situation);
        EXPECT_EQ(StatusOf(fixture.situation), c.status) << c.name;
    }
}

}  // namespace Brindlemark
