#include "meta/player/QuestManager.h"

#include "content/I18n.h"
#include "data/Quests.h"
#include "meta/quests/QuestWidgets.h"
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

TEST_F(Achievements, SayHowOftenWhenItIsMoreThanOnce) {
    I18n::SetLocale("en-US",
                    {{"streak", {{"zero", "Win three"}, {"one", "Win three"}, {"other", "Win three, {0}×"}}},
                     {"kills", "Fell {0}"}});
    EXPECT_EQ(DescribeQuest("streak", 1), "Win three");
    EXPECT_EQ(DescribeQuest("streak", 10), "Win three, 10×");
    EXPECT_EQ(DescribeQuest("kills", 12000), "Fell 12000");
    I18n::SetLocale("en-US", {});
}

}  // namespace
}  // namespace Brindlemark
