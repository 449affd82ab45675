#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Maths.h"
#include "base/Numbers.h"
#include "base/OrderedMap.h"
#include "base/Random.h"
#include "base/Text.h"

namespace {

TEST(Numbers, ConvertWithoutSurprises) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(RoundToInt32(2.5), 2);
    EXPECT_EQ(RoundToInt32(3.5), 4);
    EXPECT_EQ(RoundToInt32(-0.5), 0);
    EXPECT_EQ(TruncToInt32(-2.9), -2);
    EXPECT_EQ(TruncToInt32(1e12), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(TruncToInt32(-1e12), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(TruncToInt64(9.3e18), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(TruncToInt32(nan), 0);
    EXPECT_EQ(Wrap32(int64_t{1} << 31), std::numeric_limits<int32_t>::min());
}

TEST(Numbers, AreWrittenAsDataHoldsThem) {
    EXPECT_EQ(IntText(7, 2), "07");
    EXPECT_EQ(IntText(-7, 2), "-07");
    EXPECT_EQ(FloatText(0.1f), "0.1");
    EXPECT_EQ(FloatText(1234567.0f), "1234567");
    EXPECT_EQ(FixedText(1.005, 1), "1.0");
    EXPECT_EQ(FixedText(-0.001, 2), "0.00");
    EXPECT_EQ(ShortText(1.50, 2), "1.5");
    EXPECT_EQ(ShortText(100, 2), "100");
}

TEST(Numbers, AreReadWholeOrNotAtAll) {
    EXPECT_EQ(ParseInt32(" +12 "), 12);
    EXPECT_EQ(ParseInt32("12x"), std::nullopt);
    EXPECT_EQ(ParseInt32(""), std::nullopt);
    EXPECT_EQ(ParseInt32("+-1"), std::nullopt);
    EXPECT_EQ(ParseInt32("3000000000"), std::nullopt);
    EXPECT_EQ(ParseFloat("-1.5e2"), -150.0f);
    EXPECT_EQ(ParseFloat("1,5"), std::nullopt);
    EXPECT_EQ(ParseBool("TRUE"), true);
    EXPECT_EQ(ParseHex("fF"), 255u);
    EXPECT_EQ(ParseHex("0x1"), std::nullopt);
}

TEST(Text, CountsAndCutsInUtf16Units) {
    const std::string text = "a\u00e9\uac00\U0001F600z";
    EXPECT_EQ(Utf16Length(text), 6);
    EXPECT_EQ(Utf16Substring(text, 1, 2), "\u00e9\uac00");
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    EXPECT_EQ(Utf16Substring(text, 3, 1), "\uFFFD") << "half a character";
    EXPECT_EQ(Utf16Length("\xff\xc0\x80"), 3) << "broken bytes count one each";
    EXPECT_EQ(ToUpper("stra\u00dfe \u0444\u0456"), "STRA\u00dfE \u0424\u0406");
    EXPECT_EQ(Split("a,,b", ','), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_FALSE(NullableText() == "");
    EXPECT_TRUE(NullableText("") == "");
}

TEST(Text, IsTrimmedOfAllThatNobodySees) {
    EXPECT_EQ(Trim(" \tAda  Bo\r\n"), "Ada  Bo");
    EXPECT_EQ(Trim("\u3000\uD55C \U0001F600\u200B"), "\uD55C \U0001F600");
    for (const char* blank : {"", "  ", "\u3000\u3000\u3000", "\u200B\u00A0\u3164"})
        EXPECT_EQ(Trim(blank), "");
}

TEST(DateTime, KeepsCalendarAndKind) {
    const DateTime leap(2024, 2, 29, 23, 59, 58, 123);
    EXPECT_EQ(leap.Format("yyyy-MM-ddTHH:mm:ss.fffZ"), "2024-02-29T23:59:58.123Z");
    EXPECT_EQ((leap + TimeSpan::FromSeconds(2)).Format("MMdd HHmmss"), "0301 000000");
    EXPECT_EQ(leap.DayOfWeek(), 4);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(leap.ToUnixMilliseconds()), leap);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(-1).Format("yyyy ss.fff"), "1969 59.999");
    EXPECT_EQ(DateTime::ParseIso("2024-02-29T23:59:58.123+02:00")->Hour(), 21);
    EXPECT_FALSE(DateTime::ParseIso("2023-02-29T00:00:00"));
    EXPECT_FALSE(DateTime::ParseIso("2023-02-2xT00:00:00"));
    EXPECT_EQ(DateTime().Format("yyyy-MM-dd"), "0001-01-01");
    EXPECT_EQ((DateTime() - TimeSpan{std::numeric_limits<int64_t>::max()}).Ticks(), 0);
}

TEST(DateTime, IsTheSameMomentInEachZone) {
    const DateTime summer(2024, 1, 1, 12), winter(2024, 7, 1, 12);
    EXPECT_EQ(summer.ToLocal().Format("HH:mm"), "22:30");
    EXPECT_EQ(winter.ToLocal().Format("HH:mm"), "21:30");
    EXPECT_EQ(winter.ToLocal(), winter);
    EXPECT_LT(summer.ToLocal(), summer + TimeSpan{1});
    EXPECT_EQ((winter.ToLocal() - summer).TotalDays(), 182);
    EXPECT_EQ(DateTime().ToLocal(), DateTime());
}

TEST(Random, NeighbouringSeedsGiveUnrelatedFirstDraws) {
    // Over 10,000 seeds in a row, first draws must fill ten bins evenly and not follow one another.
    int bins[10] = {};
    int rises = 0;
    float last = 0;
    for (int seed = 0; seed < 10000; ++seed) {
        const float draw = Random(seed).Value();
        ASSERT_GE(draw, 0);
        ASSERT_LE(draw, 1);
        ++bins[std::min(9, static_cast<int>(draw * 10))];
        rises += draw > last;
        last = draw;
    }
    for (int count : bins)
        EXPECT_NEAR(count, 1000, 130);
    EXPECT_NEAR(rises, 5000, 250);
    Random random(3);
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(random.Range(0, -1), 0);
}

TEST(OrderedMap, IsWalkedInTheOrderOfFirstAdding) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    map.Set("b", 4);
    EXPECT_TRUE(map.Remove(std::string_view("a")));
    map["a"] = 5;
    std::string order;
    for (const auto& [key, value] : map)
        order += key + std::to_string(value);
    EXPECT_EQ(order, "b4c3a5");
    EXPECT_EQ(*map.Find("c"), 3);
    EXPECT_THROW(map.At("x"), std::out_of_range);
}

TEST(OrderedMap, FindsEachKeyWhileItGrowsAndShrinks) {
    OrderedMap<int, int> map;
    std::vector<std::pair<int, int>> expected;
    Random random(5);
    for (int step = 0; step < 2000; ++step) {
        const int key = random.Range(0, 40);
        const auto place = std::ranges::find(expected, key, &std::pair<int, int>::first);
        // By turns more are added or taken out.
        if (random.Range(0, 10) < (step / 200 % 2 == 0 ? 8 : 2)) {
            map.Set(key, step);
            place == expected.end() ? expected.emplace_back(key, step) : * place = {key, step};
        } else {
            EXPECT_EQ(map.Remove(key), place != expected.end());
            if (place != expected.end()) expected.erase(place);
        }
        ASSERT_EQ(map.Count(), std::ssize(expected));
        for (int i = 0; i < map.Count(); ++i) {
            ASSERT_EQ(std::pair(map.ItemAt(i).key, map.ItemAt(i).value), expected[static_cast<size_t>(i)]);
            ASSERT_EQ(*map.Find(expected[static_cast<size_t>(i)].first),
                      expected[static_cast<size_t>(i)].second);
        }
    }
}

TEST(Maths, ColoursAreReadWholeOrNotAtAll) {
    EXPECT_EQ(ParseColor("FF0033"), (Color{1, 0, 0.2f, 1}));
    EXPECT_EQ(ParseColor("#00ff0033"), (Color{0, 1, 0, 0.2f}));
    for (const char* text : {"", "#", "FFF", "FF00331", "FF00GG", "red"})
        EXPECT_FALSE(ParseColor(text)) << text;
}

enum class Rarity { common, epic = 7 };
ENUM_NAMES(Rarity, common, epic)

TEST(EnumNames, GoBothWays) {
    EXPECT_EQ(EnumText(Rarity::epic), "epic");
    EXPECT_EQ(EnumText(static_cast<Rarity>(1)), "");
    EXPECT_EQ(ParseEnum<Rarity>("epic"), Rarity::epic);
    EXPECT_FALSE(ParseEnum<Rarity>("Epic"));
    EXPECT_EQ(ParseEnum<Rarity>("EPIC", LetterCase::Ignored), Rarity::epic);
    EXPECT_FALSE(ParseEnum<Rarity>(""));
}

TEST(Maths, EulerAnglesTurnAboutZThenXThenY) {
    const auto near = [](Vector3 a, Vector3 b) { return glm::length(a - b) < 0.01f; };
    // A quarter turn about z carries right to up; tilting about x then moves that up-vector to forward.
    EXPECT_TRUE(near(FromEuler({0, 0, 90}) * Vector3(1, 0, 0), {0, 1, 0}));
    EXPECT_TRUE(near(FromEuler({90, 0, 90}) * Vector3(1, 0, 0), {0, 0, 1}));
    for (const Vector3 angles :
         {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(315, 0, 359), Vector3(0)}) {
        EXPECT_TRUE(near(ToEuler(FromEuler(angles)), angles) ||
                    near(FromEuler(ToEuler(FromEuler(angles))) * Vector3(1, 2, 3),
                         FromEuler(angles) * Vector3(1, 2, 3)));
    }
    EXPECT_TRUE(near(ToEuler(FromEuler({300, 200, 100})), {300, 200, 100}));
    EXPECT_TRUE(near(FromEuler(ToEuler(FromEuler({90, 30, 10}))) * Vector3(1, 2, 3),
                     FromEuler({90, 30, 10}) * Vector3(1, 2, 3)));
    EXPECT_TRUE(near(LookRotation({1, 0, 0}, {0, 1, 0}) * Vector3(0, 0, 1), {1, 0, 0}));
}

}  // namespace
