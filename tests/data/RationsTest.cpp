#include "data/Rations.h"

#include "data/Player.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

TEST(Rations, ComeInAtTheSameMomentsEachDay) {
    GameRules rules;
    const struct {
        int frequency, hourOffset;
        const char *now, *next;
    } cases[] = {
        {3, 0, "2024-03-05T07:59:59Z", "2024-03-05T08:00:00Z"},
        {3, 0, "2024-03-05T08:00:00Z", "2024-03-05T16:00:00Z"},
        {2, 2, "2024-03-05T01:00:00Z", "2024-03-05T02:00:00Z"},
        {2, 2, "2024-03-05T13:30:00Z", "2024-03-05T14:00:00Z"},
        {0, 0, "2024-03-05T13:30:00Z", "9999-12-31T00:00:00Z"},
    };
    for (const auto& [frequency, hourOffset, now, next] : cases) {
        auto* config = New<RaidRationsConfig>();
        config->rechargeFrequencyPerDay = frequency;
        config->hourOffset = hourOffset;
        GameRules::SetTime(now);
        EXPECT_EQ(config->NextCycle(GameRules::Time(now)), GameRules::Time(next)) << now;
        if (frequency > 0) {
            const TimeSpan left = GameRules::Time(next) - GameRules::Time(now);
            EXPECT_EQ(config->GetNewRationsInSeconds(), left.TotalSeconds());
        }
    }
    // A seventh of a day isn't a whole number of milliseconds.
    auto* config = New<RaidRationsConfig>();
    config->rechargeFrequencyPerDay = 7;
    const DateTime first = config->NextCycle(GameRules::Time("2024-03-05T00:00:00Z"));
    EXPECT_EQ((config->NextCycle(first) - first).TotalMilliseconds(), 12'342'857);
}

TEST(Rations, AreCountedWhenSomebodyAsks) {
    GameRules rules;
    GameRules::Set(R"({
        "raidRationsConfig": {"rationsPerCycle": 2, "rechargeFrequencyPerDay": 4, "maxAmount": 10},
        "etherealRationsConfig": {"rationsPerCycle": 2, "rechargeFrequencyPerDay": 4, "maxAmount": 10},
        "energyRationsConfig": {"rationsPerCycle": 0, "rechargeFrequencyPerDay": 0, "maxAmount": 10}})");
    const auto counter = []<class Counter>(Counter* rations, int amount) {
        rations->amount = amount;
        rations->dt = GameRules::Time("2024-03-05T05:00:00Z");
        return rations;
    };
    const Ref<PlayerRations> raid = counter(New<PlayerRations>(), 3),
                             full = counter(New<PlayerRations>(), 12);
    const Ref<EtherealRations> more = counter(New<EtherealRations>(), 12);
    const Ref<SagaEnergyRations> never = counter(New<SagaEnergyRations>(), 3);
    const struct {
        const char* now;
        int raid, full, more;
    } cases[] = {{"2024-03-05T05:59:59Z", 3, 10, 12},
                 {"2024-03-05T06:00:00Z", 5, 10, 12},
                 {"2024-03-05T18:30:00Z", 9, 10, 12},
                 {"2024-03-09T00:00:00Z", 10, 10, 12}};
    for (const auto& expected : cases) {
        GameRules::SetTime(expected.now);
        EXPECT_EQ(raid->CurrentAmount(), expected.raid) << expected.now;
        EXPECT_EQ(full->CurrentAmount(), expected.full) << expected.now;
        EXPECT_EQ(more->CurrentAmount(), expected.more) << expected.now;
        EXPECT_EQ(never->CurrentAmount(), 3) << expected.now;
    }
    EXPECT_FALSE(raid->HasNewRations());

    // Only rations of the clan's raid are kept within their limits.
    raid->Increment(-11);
    EXPECT_EQ(raid->amount, 0);
    raid->Increment(99);
    EXPECT_EQ(raid->amount, 10);
    more->Increment(-13);
    EXPECT_EQ(more->amount, -1);

    GameRules::Set("{}");
    GameRules::SetTime("2024-03-10T00:00:00Z");
    EXPECT_EQ(raid->CurrentAmount(), 10) << "a server without rules gives none";
    raid->Increment(-3);
    EXPECT_EQ(raid->amount, 7);
}

}  // namespace
}  // namespace Brindlemark::Data
