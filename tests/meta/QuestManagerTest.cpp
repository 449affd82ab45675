#include "meta/player/QuestManager.h"

#include "data/Quests.h"
#include "support/Framework.h"
#include "support/GameRules.h"

namespace Brindlemark {
namespace {

class Achievements : public FrameworkTest {
  protected:
    GameRules m_rules;
};

TEST_F(Achievements, AreListedInTheServersOrder) {
    GameRules::Set(R"({"achievements": [
        {"identifier": "first", "category": "sidequest", "sortOrder": 1, "tiers": [{"requiredAmount": 1}]},
        {"identifier": "third", "category": "sidequest", "sortOrder": 3, "tiers": [{"requiredAmount": 1}]},
        {"identifier": "other", "category": "socialquest", "sortOrder": 4, "tiers": [{"requiredAmount": 1}]},
        {"identifier": "second", "category": "sidequest", "sortOrder": 2, "tiers": [{"requiredAmount": 1}]}]})");
    const Ref<QuestManager> quests = New<QuestManager>(QuestManager::Records());
    std::string order;
    for (const Ref<QuestData>& quest : quests->GetCategory("sidequest"))
        order += quest->m_achievement->identifier + " ";
    EXPECT_EQ(order, "first second third ");
}

}  // namespace
}  // namespace Brindlemark
