#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Ads.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Season.h"
#include "meta/Widgets.h"
#include "meta/battle/GoldAdButton.h"
#include "meta/battle/UIBlockBattleResults.h"
#include "meta/progression/PathBar.h"
#include "meta/progression/RankButton.h"

using namespace Brindlemark;

namespace {

class BattleResults : public WidgetsTest {
  protected:
    void SetUp() override {
        WidgetsTest::SetUp();
        GameRules::Set(R"({"seasonData": {"rpRequirements": [100, 30, 100], "offseasonStepRp": 50},
                           "eraConfig": {}})");
        GameManager::m_ftueManager = New<FtueManager>();
        m_screen = New<BmState>(IBmState{.m_playerData = Corbeline::DataObject::FromJSON<Data::PlayerData>(
                                             R"({"resources": {}, "seasonData": {}})")});
    }
    void TearDown() override {
        m_block = nullptr;
        m_screen->Exit();
        m_screen = nullptr;
        GameManager::m_ftueManager = nullptr;
        WidgetsTest::TearDown();
    }

    struct Result {
        const char* result;
        int gold, goldLeft, points, bonus, rating;
        UIBlockBattleResults::Gains gains = {};
    };
    /// Of a player who had 90 season points and a rating of 90.
    void Show(const Result& result) {
        auto* start = New<Data::MatchStartDataObject>();
        start->match = New<Data::MatchDataObject>();
        start->match->playerRating = 90;
        auto* answer = New<Data::MatchResponseDataObject>();
        answer->result = result.result;
        answer->battleGoldGain = result.gold;
        answer->goldPoolLeft = result.goldLeft;
        answer->seasonXpGain = result.points;
        answer->bonusXpGain = result.bonus;
        answer->playerSeasonXp = 90 + result.points + result.bonus;
        answer->newPlayerRating = result.rating;
        m_notes->Take();
        auto* screen = New<UICanvas>(nullptr);
        auto* banner = New<UICanvas>(screen);
        m_block = New<UIBlockBattleResults>(
            screen, Delegate<void()>(m_notes, [notes = m_notes] { notes->Add("end"); }));
        m_block->CreateResultsUI(m_screen, banner, *start, *answer, result.gains);
    }

    Ref<UIBlockBattleResults> m_block;
    Ref<BmState> m_screen;
    Ref<Notes> m_notes = New<Notes>();
};

}  // namespace

TEST_F(BattleResults, CountWhatTheBattleHasBrought) {
    const struct {
        Result result;
        const char *first, *last;
    } cases[] = {{{"win", 60, 900, 20, 25, 118}, "+60|0|", "+60|+45|"},  // over two steps
                 {{"win", 60, 0, 20, 0, 118}, "Daily limit reached!|0|", "Daily limit reached!|+20|"},
                 {{"win", 60, 900, 20, 0, 118, {.keys = 3, .mana = 1}}, "+60|+3|+1|0|", "+60|+3|+1|+20|"},
                 {{"win", 60, 900, 20, 0, 118, {.keys = 0}},
                  "+60|No slots available|0|",
                  "+60|No slots available|+20|"},
                 {{"loss", 0, 900, 5, 0, 80, {.keys = 0}}, "0|", "+5|"},
                 {{"loss", 0, 900, -5, 0, 80}, "0|", "-5|"},
                 {{"draw", 0, 900, 0, 0, 90}, "0|", "0|"}};
    for (const auto& [result, first, last] : cases) {
        Show(result);
        EXPECT_EQ(TextsOf(m_block), first);
        Step(60 * 12);
        EXPECT_EQ(TextsOf(m_block), last);
        EXPECT_EQ(m_notes->Take(), "") << "it waits for the player";
        m_block->GetRoot()->DestroyNow();
    }
}

TEST_F(BattleResults, ATapShowsAllAndTheNextOneGoesOn) {
    Show({"win", 60, 900, 20, 15, 118});
    Step(10);
    m_block->ContinueFlow();
    Step(2);
    for (const Ref<UIComponent>& cell : m_block->m_childs.front()->m_childs)
        EXPECT_EQ(cell->m_TC->transform->LocalScale().x, 1);
    // A lesson about it comes first.
    GameManager::m_ftueManager->m_nextFtueStep = FtueSteps::seasonIntroduction;
    m_block->ContinueFlow();
    EXPECT_EQ(m_notes->Take(), "");
    GameManager::m_ftueManager->m_nextFtueStep = FtueSteps::noneATM;
    m_block->ContinueFlow();
    m_block->ContinueFlow();
    EXPECT_EQ(m_notes->Take(), "end");
}

template <class T>
static const T* Find(const UIComponent& c) {
    const auto* found = dynamic_cast<const T*>(&c);
    for (const Ref<UIComponent>& child : c.m_childs)
        if (!found) found = Find<T>(*child);
    return found;
}

/// An ad brings more of the gold, for as long as the player could see it come.
TEST_F(BattleResults, OfferMoreOfTheGold) {
    GameManager::m_ftueManager->SetFtueStepFinished(m_screen->m_playerData, FtueSteps::giveGemsToPlayer,
                                                    false);
    m_screen->m_playerData->configAdPlacement = New<AdPlacementDataObject>();
    m_screen->m_playerData->configAdPlacement->victoryRewardsDailyAvailability = 2;
    m_screen->m_playerData->playerAdPlacement = New<PlayerAdPlacementConfig>();
    Show({"win", 60, 0, 20, 0, 118});
    EXPECT_FALSE(Find<UIGoldAdButton>(*m_block)) << "there was none";
    m_block->GetRoot()->DestroyNow();
    Show({"win", 60, 900, 20, 0, 118});
    Step(60 * 12);
    Ref<const UIGoldAdButton> offer = Find<UIGoldAdButton>(*m_block);
    ASSERT_TRUE(offer);
    EXPECT_TRUE(offer->m_TAC->m_active);
    const Vector2 place = PixelOf(offer);
    m_block->ContinueFlow();
    EXPECT_EQ(m_notes->Take(), "end");
    EXPECT_FALSE(offer->m_TAC->m_active);
    m_block->GetRoot()->DestroyNow();

    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    Show({"win", 60, 900, 20, 0, 118});
    offer = Find<UIGoldAdButton>(*m_block);
    Step(65);
    Engine::Input::FingerDown(0, place);
    Step();
    Engine::Input::FingerUp(0, place);
    Step();
    m_block->ContinueFlow();
    Step(30);
    EXPECT_FALSE(TouchAreaS::IsTouchable(offer->m_TAC, place)) << "the same finger may tap on";
    Step(40);
    EXPECT_TRUE(TouchAreaS::IsTouchable(offer->m_TAC, place));
}

static bool IsShown(const UIComponent& c, std::string_view text) {
    const auto* label = dynamic_cast<const UITextBase*>(&c);
    return (label && label->Text().find(text) != std::string::npos) ||
           std::ranges::any_of(c.m_childs,
                               [&](const Ref<UIComponent>& child) { return IsShown(*child, text); });
}

/// Also where no reward waits.
TEST_F(BattleResults, LeadTheBadgeOnToTheNextStep) {
    GameManager::SetMetagame(*GameRules::Set(
        R"({"progressionThresholds": [{"mmr": 0, "rank": true}, {"mmr": 100}, {"mmr": 200}],
            "rankConfigs": [{"visuals": {"thresholdColor": "886644"}}], "seasonData": {}})"));
    m_screen->m_playerData->mmr = 120;
    m_screen->m_playerData->leaderBoardPos = 7;
    auto* screen = New<UICanvas>(nullptr);
    auto* badge = New<UICRankProgressionButton>(screen, m_screen, 90);
    screen->Update();
    EXPECT_EQ(Find<UICRankThresholdProgressBar>(*badge)->CurrentValue(), 90);
    EXPECT_TRUE(IsShown(*badge, "#7"));
    badge->CountOn(0, badge);
    EXPECT_FALSE(IsShown(*badge, "#7")) << "stands beneath the change";
    Step(60 * 3);
    EXPECT_EQ(Find<UICRankThresholdProgressBar>(*badge)->CurrentValue(), 20);
    EXPECT_FALSE(IsShown(*badge, "#7"));
    screen->DestroyNow();
}

/// What lies behind it can only be lost.
TEST_F(BattleResults, KeepTheBarFullAtTheEndOfTheLeagues) {
    GameManager::SetMetagame(*GameRules::Set(
        R"({"progressionThresholds": [{"mmr": 0, "rank": true}], "rankConfigs": [{"visuals": {"thresholdColor": "886644"}}],
            "seasonData": {"leagueConfig": {"maxSubstepsCountPerLeague": 1, "leagues": [
                {"name": "Oak", "mmr": 100, "visuals": {"bannerColor": "886644"}, "substeps": [{"mmrOffset": 0}]}]}}})"));
    m_screen->m_playerData->mmr = 120;
    auto* screen = New<UICanvas>(nullptr);
    auto* badge = New<UICRankProgressionButton>(screen, m_screen, 150);
    screen->Update();
    badge->CountOn(0, badge);
    Step(60 * 3);
    EXPECT_TRUE(Find<UICRankThresholdProgressBar>(*badge)->IsFull());
    screen->DestroyNow();
}

/// Also one that the player has reached before and fallen back from.
TEST_F(BattleResults, RemindOfRewardsThatWaitedBefore) {
    GameManager::SetMetagame(*GameRules::Set(
        R"({"progressionThresholds": [{"mmr": 0, "rank": true}, {"mmr": 100, "reward": "WoodenWagon"}, {"mmr": 200}],
            "rankConfigs": [{"visuals": {"thresholdColor": "886644"}}], "seasonData": {}})"));
    Data::PlayerData& player = *m_screen->m_playerData;
    auto* screen = New<UICanvas>(nullptr);
    const auto reminds = [&](int best, int before, int now) {
        player.topRewardMmr = best;
        player.mmr = now;
        auto* badge = New<UICRankProgressionButton>(screen, m_screen, before);
        return IsShown(*badge, I18n::Translate("CLAIM REWARDS"));
    };
    EXPECT_TRUE(reminds(150, 60, 90));
    EXPECT_TRUE(reminds(110, 110, 80));
    EXPECT_FALSE(reminds(120, 90, 120)) << "that is told when it is counted";
    screen->DestroyNow();
}

/// It leaps when a reward comes, not at each battle while that waits.
TEST_F(BattleResults, LetTheBadgeLeapOnce) {
    GameManager::SetMetagame(*GameRules::Set(
        R"({"progressionThresholds": [{"mmr": 0, "rank": true}, {"mmr": 100, "reward": "WoodenWagon"}, {"mmr": 200}],
            "rankConfigs": [{"visuals": {"thresholdColor": "886644"}}], "seasonData": {}})"));
    Data::PlayerData& player = *m_screen->m_playerData;
    player.mmr = 90;
    auto* screen = New<UICanvas>(nullptr);
    auto* badge = New<UICRankProgressionButton>(screen, m_screen);
    screen->Update();
    const auto leapsAt = [&](int rating) {
        player.mmr = rating;
        Step(1);
        const bool leaps = badge->m_TC->transform->LocalScale().x < 0.9f;
        Step(60);
        return leaps;
    };
    EXPECT_FALSE(leapsAt(95));
    EXPECT_TRUE(leapsAt(120));
    EXPECT_FALSE(leapsAt(110));
    EXPECT_FALSE(leapsAt(130));
    screen->DestroyNow();
}
