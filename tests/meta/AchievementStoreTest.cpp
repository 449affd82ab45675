/*
 * Tests the achievements kept by a static manager: progress that is added or set, completion, and
 * the way to JSON and back. The manager is filled before each test and shut down after it, so no
 * progress carries over.
 */
#include "meta/quests/AchievementStore.h"

#include <gtest/gtest.h>

namespace {

class AchievementStore : public testing::Test {
  protected:
    void SetUp() override {
        // The last two numbers are the target and the value at the start: "ten" begins at 5 of 10.
        // A target of 0 is there to try the percentage without a division.
        AchievementManager::Initialize({New<Achievement>("ten", "Ten", "Do it ten times", 10, 5),
                                        New<Achievement>("three", "Three", "", 3, 0),
                                        New<Achievement>("none", "None", "", 0, 0)});
    }
    void TearDown() override { AchievementManager::Shutdown(); }
    static const Achievement& Its(const char* id) { return *AchievementManager::GetByIdentifier(id); }
};

using Ids = std::vector<std::string>;

TEST_F(AchievementStore, CountsInPercent) {
    struct Step {
        const char* id;
        int value;
        bool isAdded;
        int percent;
        bool isCompleted;
    };
    // The steps build on each other. Adding stops at the target and completes: 9 + 3 gives 10, so
    // 100 percent. Setting does neither: 5 of 3 is 166 percent and not completed. Fractions are
    // rounded down, so -1 of 3 is -34.
    const Step steps[] = {
        {"ten", 0, false, 0, false},     {"ten", 3, true, 30, false},      {"ten", 6, true, 90, false},
        {"ten", 3, true, 100, true},     {"ten", 1, true, 100, true},      {"three", 1, true, 33, false},
        {"three", 5, false, 166, false}, {"three", -1, false, -34, false}, {"none", 4, true, 0, false}};
    for (const Step& step : steps) {
        SCOPED_TRACE(std::string(step.id) + " " + std::to_string(step.value));
        if (step.isAdded) {
            AchievementManager::IncrementProgress(step.id, step.value);
        } else {
            AchievementManager::UpdateProgress(step.id, step.value);
        }
        EXPECT_EQ(Its(step.id).PercentCompleted(), step.percent);
        EXPECT_EQ(AchievementManager::IsCompleted(step.id), step.isCompleted);
        // Progress below zero marks an achievement as hidden.
        EXPECT_EQ(Its(step.id).IsHidden(), step.percent < 0);
    }
    EXPECT_EQ(Its("ten").CurrentValue(), 10);
    EXPECT_EQ(AchievementManager::Completed().size(), 1u);
    // The answer lists what this call has completed, so "ten", which was completed by counting, is
    // missing from it.
    EXPECT_EQ(AchievementManager::Complete("ten"), Ids());
    EXPECT_EQ(AchievementManager::Complete("three"), Ids{"three"});
    EXPECT_EQ(AchievementManager::IncrementProgress("unknown", 1), Ids());
}

TEST_F(AchievementStore, TravelsAsJson) {
    EXPECT_EQ(AchievementManager::ListToJson({}), "[]");
    EXPECT_EQ(Its("ten").ToJson(),
              R"({"id":"ten","name":"Ten","description":"Do it ten times","value":5,"target":10})");
    // 7.5 is rounded to 8, which is 80 percent. Entries without a value, without an id or that are
    // no objects are passed over, and the rest of the list still counts.
    AchievementManager::UpdateFromJson(R"([{"id": "ten", "value": 7.5}, {"id": "three"}, 4, {"value": 2}])");
    EXPECT_EQ(Its("ten").PercentCompleted(), 80);
    EXPECT_EQ(Its("three").CurrentValue(), 0);
    // An object in place of a list and broken text change nothing.
    AchievementManager::UpdateFromJson(R"({"id": "ten", "value": 1})");
    AchievementManager::UpdateFromJson("[{");
    EXPECT_EQ(Its("ten").CurrentValue(), 8);
    const Ref<Achievement> read = New<Achievement>(ReadJson(R"({"id": "new", "target": 4})").value());
    EXPECT_EQ(read->Id(), "new");
    EXPECT_EQ(read->TargetValue(), 4);
}

}  // namespace
