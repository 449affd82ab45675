#include "framework/Extensions.h"

#include <gtest/gtest.h>

#include "framework/Main.h"

namespace {

TEST(Extensions, CountsFromNow) {
    Main::m_EPOCHSeconds = 1600000000;
    const DateTime soon(2020, 9, 13, 12, 28, 10);
    EXPECT_EQ(Extensions::SecondsFromNow(soon), 90);
    EXPECT_EQ(Extensions::MinutesFromNowAccordingToServerTime(soon), 1.5);
    EXPECT_EQ(Extensions::SecondsFromUtcMidNight(DateTime(2020, 1, 1, 1, 2, 3, 500).ToLocal()), 3723.5);
    EXPECT_EQ(Extensions::Convert1To7(0), 7);
    EXPECT_EQ(Extensions::Convert1To7(3), 3);
}

TEST(Extensions, AddDaysThroughTheBeginningOfSummerTime) {
    const DateTime noon(2024, 10, 5, 2, 30);
    for (const DateTime& time : {noon, noon.ToLocal()})
        EXPECT_EQ((Extensions::AddTime(time, 1, 0, -30, 1.5, -1500) - time).TotalHours(), 23.5);
}

TEST(Extensions, ShufflingLeavesTheBattlesChanceAlone) {
    const uint64_t state = SharedRandom().State();
    std::vector<int> list = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    const std::vector<int> before = list;
    int moved = 0;
    for (int i = 0; i < 10; ++i) {
        Extensions::Shuffle(list);
        if (list != before) ++moved;
    }
    EXPECT_GT(moved, 5);
    std::sort(list.begin(), list.end());
    EXPECT_EQ(list, before);
    EXPECT_EQ(SharedRandom().State(), state);
}

TEST(RomanNumerals, WritesNumbers) {
    const std::pair<int, const char*> cases[] = {{1994, "MCMXCIV"}, {3999, "MMMCMXCIX"}, {4, "IV"}, {0, ""}};
    for (const auto& [number, text] : cases)
        EXPECT_EQ(RomanNumerals::ToRoman(number), text);
    EXPECT_THROW(RomanNumerals::ToRoman(4000), std::out_of_range);
}

}  // namespace
