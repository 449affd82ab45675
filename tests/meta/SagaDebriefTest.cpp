#include "data/Gacha.h"
#include "meta/LobbyTest.h"
#include "meta/saga/SagaBattleState.h"

namespace Brindlemark {
namespace {

using SagaDebriefs = LobbyTest;

TEST_F(SagaDebriefs, ShowTheGoldForADuplicateOnItsCardOnly) {
    GameRules::Set(R"({"raidRationsConfig": {}, "energyRationsConfig": {}, "etherealRationsConfig": {}})");
    EnterLobby(R"({"resources": {}})");
    const Ref<Data::ClaimedPlayerGachaData> rewards =
        Corbeline::DataObject::FromJSON<Data::ClaimedPlayerGachaData>(R"({"claimedGachas": [{
            "addedResources": [{"category": "resource", "name": "coins", "amount": 800},
                               {"category": "resource", "name": "coins", "amount": 50}],
            "conversionInfos": [{"currency": "coins", "convertedAmount": 800}]}]})");
    const SagaDebrief debrief = SagaDebrief::Of(*rewards, {});
    ASSERT_EQ(debrief.shown.size(), 1u);
    EXPECT_EQ(debrief.shown.front()->amount, 50);
    ASSERT_EQ(debrief.revealed.size(), 1u);
    EXPECT_EQ(debrief.revealed.front()->conversionInfos.size(), 1u);
}

}  // namespace
}  // namespace Brindlemark
