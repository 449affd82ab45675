#include <map>

#include "backend/Backend.h"
#include "data/Inventory.h"

namespace Backend {
namespace {

class TutorialTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_game->hasBeginners = true;
    }

    Document Battle(const char* what, int number) {
        const int rank = number < 4 ? 0 : 1;
        return Ask("/" + std::string(what) + "?index=" + std::to_string(number - 4 * rank) +
                   "&rank=" + std::to_string(rank));
    }
    Document Search(int number) { return Battle("v2/match/tutorial", number); }
    Document Finish(int number) { return Battle("v3/match/completeTutorial", number); }
    int Coins() { return Login()["resources"]["coins"].AsInt32(); }
};

TEST_F(TutorialTest, ABeginnerFightsNineBattlesInTheirOrderAndEachCountsOnce) {
    Document player = Login();
    EXPECT_EQ(player["mmr"].AsInt32(), 0);
    EXPECT_TRUE(player["ftueList"].AsArray().empty());
    const int ratings[] = {10, 20, 20, 30, 40, 50, 60, 70, 80};
    for (int number = 0; number < 9; ++number) {
        SCOPED_TRACE(number);
        for (const int other : {number - 1, number + 1}) {
            if (other < 0 || other > 8) continue;
            Search(other);
            EXPECT_EQ(m_error, "VALIDATION_ERROR");
        }
        Finish(number + 1);
        EXPECT_EQ(m_error, "VALIDATION_ERROR");
        if (number == 5) Restart();
        EXPECT_FALSE(Search(number)["match"]["opponentArmy"]["unitGroupsOnSlide"].AsArray().empty());
        const int before = Coins();
        const Document result = Finish(number);
        EXPECT_EQ(result["newPlayerRating"].AsInt32(), ratings[number]);
        // The answer was lost. The rank may have risen since.
        const Document again = Finish(number);
        EXPECT_EQ(again["battleGoldGain"].AsInt32(), result["battleGoldGain"].AsInt32());
        EXPECT_EQ(Coins(), before + result["battleGoldGain"].AsInt32());
    }
    player = Login();
    std::map<std::string, int> quests;
    for (const Document& quest : player["questProgress"]["seasonalQuests"].AsArray())
        quests[quest["quest"].AsText()] = quest["currentAmount"].AsInt32();
    EXPECT_EQ(quests["seasonWin"], 8) << "one was lost";
    EXPECT_GT(quests["seasonKill"], 80);
    const Document::Array achievements = player["quests"].AsArray();
    const auto streaks = std::ranges::find(achievements, "Streakster",
                                           [](const Document& each) { return each["quest"].AsText(); });
    ASSERT_NE(streaks, achievements.end());
    EXPECT_EQ((*streaks)["currentAmount"].AsInt32(), 2) << "six in a row after the lost one";
    EXPECT_EQ(player["wins"].AsInt32(), 0) << "or the first real opponents would be too strong";
    EXPECT_EQ(player["rank"].AsInt32(), 1);
    EXPECT_EQ(player["gachaSlots"][0]["keys"].AsInt32(), 5) << "the last one was to be won for a chest";
    const Document::Array units = player["unlocks"]["unitGroups"].AsArray();
    for (const char* group : {"SwordsmanGroup", "CrossbowmanGroup"})
        EXPECT_EQ(std::ranges::count(units, Document(group)), 1) << group << " can be in chests now";
}

TEST_F(TutorialTest, ANewSeasonLiftsNobodyOverTheirLessons) {
    Login();
    Search(0);
    const int rating = Finish(0)["newPlayerRating"].AsInt32();
    m_now += 14 * int64_t{86'400'000};
    EXPECT_EQ(Login()["mmr"].AsInt32(), rating);
}

TEST_F(TutorialTest, BeginnersUnlockUnitsWithTheFirstThatTheyFind) {
    const auto has = [this](const char* group) {
        return std::ranges::count(Login()["unlocks"]["unitGroups"].AsArray(), Document(group)) > 0;
    };
    for (const char* group : {"SpearmanGroup", "ArcherGroup", "SwarmerGroup"})
        EXPECT_TRUE(has(group)) << group << " belongs to the first rank";
    for (int number = 0; number < 7; ++number) {
        Search(number);
        Finish(number);
    }
    EXPECT_FALSE(has("ShieldbearerGroup"));
    Ask("/v1/inventory/claimRankReward?mmr=60&index=1");
    EXPECT_TRUE(has("ShieldbearerGroup")) << m_error;
}

TEST_F(TutorialTest, TheGameMakesBeginnersArmiesForEvents) {
    const auto army = [this](const char* version) {
        const Document armies = Login()["eventLevels"];
        return *std::ranges::find(armies.AsArray(), version,
                                  [](const Document& each) { return each["version"].AsText(); });
    };
    const Document first = Login()["levels"][0]["unitGroupsOnSlide"];
    ASSERT_EQ(first.AsArray().size(), 2u);
    for (const char* version : {"hunt", "skirmish", "pve_0", "global-raid_0"}) {
        SCOPED_TRACE(version);
        Document made = army(version);
        EXPECT_TRUE(made["id"].IsNull()) << "which tells the game to do so";
        EXPECT_TRUE(made["unitGroupsOnSlide"].AsArray().empty());

        // Once they got some of their first units, which still stand there unless they were moved.
        Document group = first[1];
        for (const bool wasMoved : {false, true}) {
            group.Set("positionY", wasMoved ? 4.0 : 0.0);
            made.Set("id", "of the server");
            made.Set("unitGroupsOnSlide", Document::Array{first[0], group});
            Ask("/v1/level/event/save", {{"eventLevels", Document::Array{made}}});
            ASSERT_EQ(m_error, "");
            EXPECT_EQ(army(version)["id"].IsNull(), !wasMoved);
            EXPECT_EQ(army(version)["unitGroupsOnSlide"].AsArray().empty(), !wasMoved);
        }
    }
}

TEST_F(TutorialTest, GiftsOfLessonsAreGivenOnceAndShownAgain) {
    Login();
    const auto gems = [this] { return Login()["resources"]["gems"].AsInt32(); };
    const int before = gems();
    const Document given = Ask("/v2/player/ftue?value=32");
    EXPECT_EQ(given["claimedGachas"].AsArray().size(), 1u);
    const int after = gems();
    EXPECT_GT(after, before);
    EXPECT_EQ(Ask("/v2/player/ftue?value=32")["claimedGachas"].AsArray().size(), 1u);
    EXPECT_EQ(gems(), after);
    for (const char* unknown : {"-1", "34", "43", "1000", "gems"}) {
        Ask("/v2/player/ftue?value=" + std::string(unknown));
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << unknown;
    }
}

TEST_F(TutorialTest, WhoKnowsTheGameHasNoRewardOfItsBeginningsToClaim) {
    m_game->hasBeginners = false;
    Login();
    for (const int rating : {10, 20, 30, 60}) {
        Ask("/v1/inventory/claimRankReward?mmr=" + std::to_string(rating) + "&index=0");
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << rating;
    }
    // A login with that rating reports all lessons that are behind it.
    EXPECT_TRUE(Ask("/v2/player/ftue?value=32")["claimedGachas"].AsArray().empty());
}

}  // namespace
}  // namespace Backend
