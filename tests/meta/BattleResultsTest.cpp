#include "data/Match.h"
#include "meta/Widgets.h"
#include "meta/battle/UIBlockBattleResults.h"

using namespace Brindlemark;

namespace {

class BattleResults : public WidgetsTest {
  protected:
    void TearDown() override {
        m_block = nullptr;
        WidgetsTest::TearDown();
    }

    struct Result {
        const char* result;
        int gold, goldLeft, points, bonus, rating;
    };
    /// Of a player who had a rating of 90.
    void Show(const Result& result) {
        auto* match = New<Data::MatchDataObject>();
        match->playerRating = 90;
        auto* answer = New<Data::MatchResponseDataObject>();
        answer->result = result.result;
        answer->battleGoldGain = result.gold;
        answer->goldPoolLeft = result.goldLeft;
        answer->seasonXpGain = result.points;
        answer->bonusXpGain = result.bonus;
        answer->newPlayerRating = result.rating;
        m_notes->Take();
        m_block = New<UIBlockBattleResults>(
            New<UICanvas>(nullptr), Delegate<void()>(m_notes, [notes = m_notes] { notes->Add("end"); }));
        m_block->CreateResultsUI(*match, *answer);
    }

    Ref<UIBlockBattleResults> m_block;
    Ref<Notes> m_notes = New<Notes>();
};

}  // namespace

TEST_F(BattleResults, CountWhatTheBattleHasBrought) {
    const struct {
        Result result;
        const char *first, *last;
    } cases[] = {{{"win", 60, 900, 20, 15, 118}, "+60|0|90|", "+60|+35|118|"},
                 {{"win", 60, 0, 20, 0, 118}, "Daily Limit Reached!|0|90|", "Daily Limit Reached!|+20|118|"},
                 {{"loss", 0, 900, 5, 15, 80}, "0|90|", "+5|80|"},
                 {{"loss", 0, 900, -5, 0, 80}, "0|90|", "-5|80|"},
                 {{"draw", 0, 900, 0, 0, 90}, "0|90|", "0|90|"}};
    for (const auto& [result, first, last] : cases) {
        Show(result);
        EXPECT_EQ(TextsOf(m_block), first);
        Step(60 * 7);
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
    m_block->m_preventEndListener = true;
    m_block->ContinueFlow();
    EXPECT_EQ(m_notes->Take(), "");
    m_block->m_preventEndListener = false;
    m_block->ContinueFlow();
    m_block->ContinueFlow();
    EXPECT_EQ(m_notes->Take(), "end");
}
