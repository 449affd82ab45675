/*
 * Tests how hunt progress from two sources is kept apart: answers of the server and values set
 * directly while the game runs. A test prepares an answer, asks for new data, steps until the
 * requests are done and then reads the progress. The loader is used through static calls and the
 * events live in GameManager, so they have to be cleared between tests.
 */
#include "meta/player/EventConfigDataLoader.h"

#include "common/GameManager.h"
#include "data/Events.h"
#include "meta/LobbyTest.h"

namespace Brindlemark {
namespace {

class EventDataTest : public LobbyTest {
  protected:
    void SetUp() override {
        LobbyTest::SetUp();
        // The rules are in place before EnterLobby builds a lobby from the player's data.
        GameRules::Set(R"({"inventoryConfig": {}, "raidRationsConfig": {"maxAmount": 3},
                           "energyRationsConfig": {}, "etherealRationsConfig": {}})");
        EnterLobby(R"({"rank": 3, "resources": {"coins": 100}})");
    }
    void TearDown() override {
        // The list is static and would carry this test's hunt into the next one.
        GameManager::m_eventDatas->clear();
        LobbyTest::TearDown();
    }
    void AnswerHunt(int progress) {
        Answer<Data::EventListDataObject>(
            (R"({"events": [{"eventType": "hunt", "huntProgress": {"townProgress": )" +
             std::to_string(progress) + "}}]}")
                .c_str());
    }
    // The count is that of all requests since the test began, not of new ones. A request is listed
    // before its answer is in, hence the second condition on live components.
    void WaitForAnswers(size_t count) {
        EXPECT_TRUE(StepUntil(
            [&] { return m_server.Requests().size() == count && HttpS::LiveComponents().empty(); }));
        Step();
    }
    static int Progress() { return EventConfigDataLoader::Hunt()->huntProgress->townProgress; }
};

TEST_F(EventDataTest, IsNotTakenBackByAnAnswerThatWasOnItsWay) {
    AnswerHunt(1);
    EventConfigDataLoader::GetNewData();
    WaitForAnswers(1);
    ASSERT_EQ(Progress(), 1);

    EventConfigDataLoader::GetNewData();
    // Waits just until the second request has gone out, not until it is answered, so that the
    // newer progress is set while an answer is under way.
    EXPECT_TRUE(StepUntil([&] { return m_server.Requests().size() == 2; }));
    auto* newer = New<Data::PlayerHuntDataObject>();
    newer->townProgress = 2;
    EventConfigDataLoader::SetHuntProgress(newer);
    AnswerHunt(3);
    // Ends at the first value other than 2. A late answer that took the progress back to 1 would
    // end it as well, and then the check for 3 fails.
    EXPECT_TRUE(StepUntil([] { return Progress() != 2; }));
    EXPECT_EQ(Progress(), 3) << "it asks again";
}

TEST_F(EventDataTest, IsOfTheHuntThatRuns) {
    AnswerHunt(1);
    EventConfigDataLoader::GetNewData();
    WaitForAnswers(1);
    auto* last = New<Data::PlayerHuntDataObject>();
    // One below the identifier of the hunt that runs makes this the progress of another hunt, so
    // its 2 must not replace the 1.
    last->huntId = EventConfigDataLoader::Hunt()->identifier - 1;
    last->townProgress = 2;
    EventConfigDataLoader::SetHuntProgress(last);
    EXPECT_EQ(Progress(), 1);
}

}  // namespace
}  // namespace Brindlemark
