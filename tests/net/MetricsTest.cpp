/*
 * Checks which events and amounts the metrics report, by putting recorders in place of the
 * analytics and attribution services. The recorders turn each call into plain text, so an
 * expectation covers names, parameters and their order at once. Some events are sent once for each
 * installation, which makes the order of calls within a test matter: the same call gives a shorter
 * text the second time.
 */
#include "net/Metrics.h"

#include "base/Guard.h"
#include "common/Settings.h"
#include "data/InstallationTest.h"
#include "engine/Sdk.h"

namespace Brindlemark {
namespace {

class MetricsTest : public InstallationTest {
  protected:
    void TearDown() override {
        // Settings close before the base class takes away the installation.
        Settings::Shutdown();
        InstallationTest::TearDown();
    }
};

TEST_F(MetricsTest, TellsHowFarPlayersHaveCome) {
    struct Events : Engine::Analytics {
        // A property is written as name=value and a parameter as key:value, so that the two can't
        // be mixed up in the text.
        void SetUserProperty(const std::string& name, const std::string& value) override {
            m_text += name + "=" + value + " ";
        }
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            m_text += name + " ";
            for (const auto& [key, value] : parameters)
                m_text += key + ":" + value + " ";
        }
        // Empties the text, so the next expectation sees only what came after this one.
        std::string Take() { return std::exchange(m_text, {}); }
        std::string m_text;
    } events;
    // Declared after the recorder, so it is gone before the recorder it points to.
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &events);
    // Only exact milestones are told: 15 and 500 give an event, while 14 and 16 give none.
    for (const int wins : {14, 15, 16, 500})
        Metrics::SendBattlesWon(wins);
    EXPECT_EQ(events.Take(), "battle_won_15 battle_won_500 ");
    Metrics::SendRankUp(3);
    EXPECT_EQ(events.Take(), "current_rank=3 pvp_rank_up new_rank:3 RANK_PROGRESSION_rank_3_start ");
    Metrics::SendRankUp(3);
    EXPECT_EQ(events.Take(), "current_rank=3 pvp_rank_up new_rank:3 ") << "once for each installation";
    // The start event is kept apart for each rank, so rank 9 brings its own although rank 3 has
    // been told.
    Metrics::SendRankUp(9);
    Metrics::SendLeagueUp(2);
    EXPECT_EQ(events.Take(), "current_rank=9 pvp_rank_up new_rank:9 RANK_PROGRESSION_rank_9_start league_2 ");
    // An ordinary quest gives only the general event. Joining adds a funnel event, and that one
    // doesn't come again the second time.
    Metrics::SendQuestComplete("kill");
    Metrics::SendQuestComplete("joinDiscord");
    Metrics::SendQuestComplete("joinDiscord");
    EXPECT_EQ(events.Take(),
              "quest_complete quest_id:kill quest_complete quest_id:joinDiscord QUEST_FUNNEL_discord_join "
              "quest_complete quest_id:joinDiscord ");
    for (const int groups : {19, 20, 21, 100})
        Metrics::SendUnitsUnlocked(groups);
    EXPECT_EQ(events.Take(), "units_unlocked_20 units_unlocked_100 ");
    // The false makes it a loss. The numbers differ from one another, so a swapped argument would
    // show in the text.
    Metrics::SendSkirmishEventMatchWon(false, 5, 12, 3, 4, "m");
    EXPECT_EQ(events.Take(),
              "skirmish_match_loss skirmish_number:5 skirmish_week_id:12 match_number:3 "
              "player_rank:4 match_id:m ");
}

TEST_F(MetricsTest, TellsWhatAdvertisementsEarn) {
    struct Events : Engine::Analytics {
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            for (const auto& [key, value] : parameters) {
                // Only the amounts are recorded, so other parameters don't matter to this test.
                if (key == "revenue" || key == "value") m_text += name + " " + value + " ";
            }
        }
        std::string m_text;
    } events;
    struct Revenue : Engine::Attribution {
        void ReportRevenue(const std::string& currency, double amount,
                           const Engine::SdkParameters&) override {
            m_text += currency + " " + std::to_string(amount);
        }
        std::string m_text;
    } revenue;
    const ScopedValue<Engine::Analytics*> analytics(Engine::Sdk::analytics, &events);
    const ScopedValue<Engine::Attribution*> attribution(Engine::Sdk::attribution, &revenue);
    // 250 for a thousand impressions is 250 / 1000 = 0.25 for one, and it is the amount for one
    // that must be reported. std::to_string writes it with six decimals.
    Metrics::SendAdImpression({.dollars = 0.25, .dollarsForThousand = 250, .placement = "AdRollOffer"});
    EXPECT_EQ(events.m_text, "fh_ad_monetization 0.25 ad_impression 0.25 ");
    EXPECT_EQ(revenue.m_text, "USD 0.250000");
}

}  // namespace
}  // namespace Brindlemark
