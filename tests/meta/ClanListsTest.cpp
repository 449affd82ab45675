/*
 * Checks how typed search text is split into names and tags, when a player counts as having just
 * played, and how a board cache shares, keeps and renews what a server sends. The cache tests run
 * against a fake server that records each request and holds the callback until the test answers,
 * so a test decides what is still on its way. Time is the shared server clock, which the fixture
 * sets by hand and puts back afterwards. The order of asking, answering and letting time pass is
 * therefore the whole subject.
 */
#include <gtest/gtest.h>

#include "content/I18n.h"
#include "data/Player.h"
#include "framework/ServerTime.h"
#include "meta/clans/ClanSearch.h"
#include "meta/clans/Leaderboards.h"
#include "meta/clans/PlayerEntryUI.h"

namespace Brindlemark {
namespace {

/// What searches make of what was typed.
TEST(SearchTexts, AreNamesOrTags) {
    const auto& clans = SearchText::kClans;
    const auto& players = SearchText::kPlayers;
    // The marker depends on the rules: "#" starts a tag for clans and "@" for players, so "#abc"
    // typed for a player stays a plain name. An accepted clan tag comes back in lower case.
    // Filters excuse a blank clan search but not a bad tag.
    const struct {
        std::string typed;
        const SearchText::Rules& rules;
        bool hasFilters;
        std::string name, tag, whyNot;
    } cases[] = {
        {"Owls", clans, false, "Owls", "", ""},
        {"#AbC9", clans, false, "", "abc9", ""},
        {"#ab-c", clans, true, "", "", "clan_search_clan_tag_not_valid_error"},
        {"#", clans, true, "", "", "clan_search_clan_name_not_long_enough_error"},
        {"\u6708\u5f13", clans, false, "\u6708\u5f13", "", ""},
        {"", clans, false, "", "", "clan_search_clan_not_enough_parameters_error"},
        {" ", clans, true, "", "", ""},
        {"@x", players, false, "", "x", ""},
        {"@x y", players, false, "", "", "clan_not_a_valid_player_tag"},
        {"ab", players, true, "", "", "clan_player_search_name_not_long_enough_error"},
        {"abc", players, false, "abc", "", ""},
        {"#abc", players, false, "#abc", "", ""},
        {"", players, false, "", "", "clan_no_player_search_input_error"},
    };
    for (const auto& each : cases) {
        const SearchText text = SearchText::Read(each.typed, each.rules, each.hasFilters);
        EXPECT_EQ(text.name, each.name) << each.typed;
        EXPECT_EQ(text.tag, each.tag) << each.typed;
        // whyNot in the table is a translation key, filled in with the shortest name length of the
        // same rules. An empty key means no complaint and is compared as it is.
        EXPECT_EQ(text.whyNot,
                  each.whyNot.empty() ? "" : I18n::Translate(each.whyNot, {each.rules.shortestName}))
            << each.typed;
    }
}

TEST(PlayersElsewhere, AreThereWhileTheyFight) {
    const DateTime now = Corbeline::ServerTime::UtcNow();
    Ref<Data::PlayerProfileData> player = New<Data::PlayerProfileData>();
    player->lastLogin = now - TimeSpan::FromSeconds(3600);
    // The login lies an hour back, so the last spin has to decide: 60 seconds ago still counts,
    // 600 seconds ago doesn't.
    for (const auto& [minutes, isThere] : {std::pair{1, true}, {10, false}}) {
        player->lastSpin = now - TimeSpan::FromSeconds(60 * minutes);
        EXPECT_EQ(PlayerEntryUI::HasJustPlayed(*player), isThere) << minutes;
    }
}

/// Boards whose server is the test.
class BoardCaches : public testing::Test {
  protected:
    using Cache = BoardCache<ClanLeaderboardEntries>;
    struct Server final : Object {
        // Answers nothing by itself. A second request overwrites the callback of the first, so a
        // test has to answer one age before it makes the cache load another.
        void Load(int age, const Cache::Callback& loaded) {
            asked.push_back(age);
            answer = loaded;
        }
        std::vector<int> asked;
        Cache::Callback answer;
    };

    void SetUp() override { Corbeline::ServerTime::Sync(m_now); }
    void TearDown() override {
        // The server clock is shared by the whole program, so later tests would otherwise run in
        // the time set here.
        Corbeline::ServerTime::Sync(DateTime::UtcNow().ToUnixMilliseconds());
        m_server->answer = nullptr;  // which holds the boards
        m_server = nullptr;
        m_cache = nullptr;
    }
    // The clock counts in milliseconds, and m_now keeps the sum, so several calls add up.
    void Pass(int seconds) { Corbeline::ServerTime::Sync(m_now += 1000LL * seconds); }
    /// What is told goes to the end of the log; "-" for none.
    bool Ask(int age, char who) {
        // True means that the callback was answered during the call, false that it has to wait for
        // the server.
        return m_cache->GetEntries(age, {m_server, [this, who](ClanLeaderboardEntries* board) {
                                             m_told += who + (board ? board->eraName : "-") + " ";
                                         }});
    }
    static ClanLeaderboardEntries* BoardOf(const char* era) {
        auto* board = New<ClanLeaderboardEntries>();
        board->eraName = era;
        return board;
    }

    int64_t m_now = 1'700'000'000'000;
    std::string m_told;
    Ref<Server> m_server = New<Server>();
    // Declared after m_server because members are initialized in that order and the loader needs
    // the server. With 3 boards the ages 0 to 2 exist; others are answered with null without a
    // request.
    Ref<Cache> m_cache = New<Cache>(3, Cache::Load(m_server, &Server::Load));
};

TEST_F(BoardCaches, AskOnceAndTellAll) {
    EXPECT_FALSE(Ask(1, 'a'));
    EXPECT_FALSE(Ask(1, 'b'));
    // One answer serves both who wait, in the order they asked. From then on age 1 is told from
    // the cache, which is why asked holds a single entry at the end.
    m_server->answer(BoardOf("lanterns"));
    EXPECT_TRUE(Ask(1, 'c'));
    EXPECT_TRUE(Ask(3, 'd')) << "there is none";
    EXPECT_TRUE(Ask(-1, 'e'));
    EXPECT_EQ(m_told, "alanterns blanterns clanterns d- e- ");
    EXPECT_EQ(m_server->asked, std::vector{1});
}

TEST_F(BoardCaches, AskAnewForWhatChanges) {
    for (const int age : {0, 1}) {
        Ask(age, 'a');
        m_server->answer(BoardOf("old"));
    }
    // Exactly at the limit the board of age 0 is still good; one second later it is stale, while
    // age 1 stays good however old it is.
    Pass(Cache::kUpToDateSeconds);
    EXPECT_TRUE(Ask(0, 'b'));
    Pass(1);
    EXPECT_TRUE(Ask(1, 'c')) << "it has ended";
    EXPECT_FALSE(Ask(0, 'd'));
    m_server->answer(BoardOf("new"));
    m_cache->Forget(0);
    // Forget drops a board that was fresh a moment ago, so this has to load again. The null answer
    // reaches 'e' as "-" but leaves nothing behind, so 'f' waits too and never appears in the log.
    EXPECT_FALSE(Ask(0, 'e'));
    m_server->answer(nullptr);
    EXPECT_FALSE(Ask(0, 'f')) << "what can't be read isn't kept";
    EXPECT_EQ(m_told, "aold aold bold cold dnew e- ");
}

}  // namespace
}  // namespace Brindlemark
