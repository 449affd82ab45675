#include <map>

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
                               {"category": "resource", "name": "coins", "amount": 800},
                               {"category": "resource", "name": "gems", "amount": 50}],
            "conversionInfos": [{"currency": "coins", "convertedAmount": 800}]}]})");
    const SagaDebrief debrief = SagaDebrief::Of(*rewards, {});
    std::map<std::string, int> shown;
    for (const GenericItemData* item : debrief.shown)
        shown[item->name] += item->amount;
    EXPECT_EQ(shown, (std::map<std::string, int>{{"coins", 800}, {"gems", 50}}));
    ASSERT_EQ(debrief.revealed.size(), 1u);
    EXPECT_EQ(debrief.revealed.front()->conversionInfos.size(), 1u);
}

}  // namespace
}  // namespace Brindlemark
