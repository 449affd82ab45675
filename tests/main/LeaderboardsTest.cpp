#include "data/GameConfig.h"
#include "data/Season.h"
#include "framework/ServerTime.h"
#include "main/ClanScreens.h"
#include "meta/clans/Leaderboards.h"

namespace Brindlemark {
namespace {

class LeaderboardScreens : public ClanScreens {
  protected:
    void SetUp() override {
        ClanScreens::SetUp();
        Open();
        m_player.Tap("Leaderboards tab");
        m_player.Wait(1);
    }
    /// Rows come one after the other.
    void WaitForRows() {
        m_player.WaitUntil([this] { return m_player.Sees("1.") && m_player.Sees("5."); }, "the best");
    }
    using PlayerBoards = BoardCache<PlayerLeaderboardEntries>;
    /// The board of players comes once the test answers.
    void AskForPlayers(PlayerBoards::Callback& answer) {
        const auto ask = [&answer](int, const PlayerBoards::Callback& loaded) { answer = loaded; };
        Leaderboards::Current().m_players = New<PlayerBoards>(1, PlayerBoards::Load(nullptr, ask));
        m_player.Tap("Players");
        m_player.WaitUntil([&] { return static_cast<bool>(answer); }, "the question");
    }
    static const PlayerEntryUI* FindFirst() {
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (const PlayerEntryUI* row = FindPlayer(*root, "")) return row;
        throw std::runtime_error("nobody is on the board");
    }
    bool ShowsHearts() {
        return std::ranges::any_of(m_player.Texts(), [](const std::string& text) {
            return text.find("raid_boss_heart") != text.npos;
        });
    }
    static int CountRows(const UIComponent& component) {
        int rows = dynamic_cast<const PlayerEntryUI*>(&component) ? 1 : 0;
        for (const Ref<UIComponent>& child : component.m_childs)
            rows += CountRows(*child);
        return rows;
    }
    /// As the board tells it.
    std::string Season() {
        const std::vector<std::string> texts = m_player.Texts();
        const auto found = std::ranges::find_if(
            texts, [](const std::string& text) { return text.find(" - Season ") != text.npos; });
        return found == texts.end() ? "" : *found;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, LeaderboardScreens, kAllScreens);

TEST_P(LeaderboardScreens, GoThroughSixSeasons) {
    WaitForRows();
    TakePicture("boards_1_clans");
    const Vector2 arrow = PixelOf(m_player.WaitFor("previousSeason"));
    m_player.Tap("Players");
    WaitForRows();
    EXPECT_NEAR(PixelOf(m_player.WaitFor("previousSeason")).x, arrow.x, 1) << "it stays under the finger";
    TakePicture("boards_2_players");
    const std::string best = FindFirst()->m_profile->name;
    int rows = 0;
    for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
        rows += CountRows(*root);
    EXPECT_LT(rows, 15) << "only those in view are made";
    std::vector<std::string> seasons{Season()};
    while (seasons.size() < 6) {
        m_player.Tap("previousSeason");
        m_player.WaitUntil([&] { return std::ranges::count(seasons, Season()) == 0; }, "another season");
        seasons.push_back(Season());
    }
    WaitForRows();
    TakePicture("boards_3_oldest");
    m_player.Tap("previousSeason");
    EXPECT_EQ(Season(), seasons.back());
    for (int i = 0; i < 5; ++i)
        m_player.Tap("nextSeason");
    WaitForRows();
    EXPECT_EQ(Season(), seasons.front());
    EXPECT_EQ(FindFirst()->m_profile->name, best);

    m_player.Tap("World raid");
    m_player.Tap("previousSeason");  // this one's raids may be still to come
    WaitForRows();
    TakePicture("boards_4_world");
    m_player.Tap("Raids");
    WaitForRows();
    TakePicture("boards_5_raids");
    EXPECT_FALSE(ShowsHearts());

    using Raids = BoardCache<Data::RaidLeaderboard>;
    Leaderboards::Current().m_raids = New<Raids>(0, Raids::Load());
    m_player.Tap("Clans");
    m_player.Tap("Raids");
    m_player.WaitFor("There is nobody here yet.");
    TakePicture("boards_6_empty");
}

TEST_P(LeaderboardScreens, CountDownToTheSeasonsEnd) {
    for (const auto& [seconds, text] :
         {std::pair(9.5 * 60, "9min left"), {30, "1min left"}, {-150, "Ended 2min ago"}}) {
        GameConfig::m_seasonConfig->endTime =
            Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(seconds);
        m_player.WaitFor(text);
    }
}

TEST_P(LeaderboardScreens, PassOverAnswersThatComeTooLate) {
    PlayerBoards::Callback answer;
    AskForPlayers(answer);
    m_player.Tap("Clans");
    WaitForRows();
    const Ref<PlayerLeaderboardEntries> board = New<PlayerLeaderboardEntries>();
    board->players.emplace_back(New<Data::PlayerProfileData>());
    Self().leaderBoardPos = 1234;
    answer(board);
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.Sees("5."));
    m_player.Tap("Players");
    m_player.WaitFor("1234.");  // the player's own row, below the best
    TapPlayer("Ada");
    answer = nullptr;
}

TEST_P(LeaderboardScreens, GiveEqualPlayersTheSamePlace) {
    PlayerBoards::Callback answer;
    AskForPlayers(answer);
    const Ref<PlayerLeaderboardEntries> board = New<PlayerLeaderboardEntries>();
    for (const auto& [name, rating] :
         {std::pair("Bela", 9000), {"Carl", 8000}, {"Dana", 8000}, {"Emil", 7000}}) {
        auto* player = New<Data::PlayerProfileData>();
        player->playerId = player->name = name;
        board->players.emplace_back(player);
        board->leaderboardMmr.Set(name, rating);
        board->top5players.emplace_back(name);
    }
    answer(board);
    m_player.WaitFor("4.");
    const std::vector<std::string> texts = m_player.Texts();
    EXPECT_EQ(std::ranges::count(texts, "2."), 2);
    EXPECT_EQ(std::ranges::count(texts, "3."), 0);
    TakePicture("boards_8_equal");
    answer = nullptr;
}

TEST_P(LeaderboardScreens, ComeBehindWhatHasOpenedMeanwhile) {
    PlayerBoards::Callback answer;
    AskForPlayers(answer);
    m_player.Tap("OpenTopRankedPlayerRewardInformation");
    m_player.Wait(1);
    const Ref<PlayerLeaderboardEntries> board = New<PlayerLeaderboardEntries>();
    for (int i = 0; i < 10; ++i)
        board->players.emplace_back(New<Data::PlayerProfileData>());
    answer(board);
    m_player.Wait(0.5);
    TakePicture("boards_7_late");
    m_player.Tap("Rewards");
    answer = nullptr;
}

TEST_P(LeaderboardScreens, OpenOnThatOfTheWorldsRaids) {
    Close();
    Lobby()->CallAction("ACTION_TOP_GRB_CLAN_BUTTON");
    m_player.Tap("previousSeason");  // this one's raids may be still to come
    WaitForRows();
    EXPECT_TRUE(ShowsHearts());
    Close();
    Open();
    m_player.Tap("Leaderboards tab");
    WaitForRows();
    EXPECT_FALSE(ShowsHearts()) << "only that once";
}

TEST_P(LeaderboardScreens, LeadToPlayersAndRewards) {
    m_player.Tap("Players");
    WaitForRows();
    m_player.Tap("OpenTopRankedPlayerRewardInformation");
    m_player.Wait(1);
    TakePicture("popup_best_five");
    m_player.Tap("Rewards");
    m_player.Wait(1);
    TakePicture("popup_best_five_rewards");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    TapPlayer();
    m_player.WaitFor("Gift points");
}

}  // namespace
}  // namespace Brindlemark
