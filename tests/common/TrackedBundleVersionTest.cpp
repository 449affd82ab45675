/*
 * Compares game versions in three ways: by their place in the release history, by their numbers,
 * and as text. The three can disagree about the same pair, so it matters which one a caller uses.
 */
#include "common/TrackedBundleVersion.h"

#include <gtest/gtest.h>

namespace {

using Info = TrackedBundleVersionInfo;
using Releases = TrackedBundleVersion;

TEST(TrackedBundleVersion, ReleasesCompareByTheirOrder) {
    const std::vector<const Info*> history = Releases::History();
    ASSERT_EQ(history.size(), 94u);
    for (size_t i = 0; i < history.size(); ++i)
        EXPECT_EQ(history[i]->index, static_cast<int>(i));
    EXPECT_EQ(history[52]->version, "");
    EXPECT_EQ(Releases::Current().index, 89);
    // 2.4.11 came out before 2.4.2, so the history decides here and not the numbers.
    EXPECT_TRUE(Releases::Version_2_4_11.Before(Releases::Version_2_4_2));
    EXPECT_TRUE(Releases::Current().AtLeast(Releases::Version_3_0_8));
    EXPECT_EQ(history[7]->ToString(), "2.0.1-7");
    EXPECT_LT(Info("9.9.9"), Releases::Version_1_9_5) << "it was never released";
}

// Parts compare as numbers (10 is above 9), and with equal parts the shorter version is lower.
// Malformed versions, with one part, five parts or a trailing dot, fall below even "0.1".
TEST(TrackedBundleVersion, OthersCompareByTheirNumbers) {
    const struct {
        const char *a, *b;
        int expected;
    } cases[] = {{"1.0", "1.0.0", -1},       {"1.10", "1.9", 1},      {"2.0.1", "2.0.1", 0},
                 {"1.2.3.4", "1.2.3.5", -1}, {"2.8.", "0.1", -1},     {"_undefined", "0.0", -1},
                 {"1", "0.1", -1},           {"1.2.3.4.5", "0.1", -1}};
    for (const auto& [a, b, expected] : cases) {
        const Info left{a}, right{b};
        EXPECT_EQ(Info::DefaultCompareTo(&left, &right), expected) << a << " " << b;
        EXPECT_EQ(Info::DefaultCompareTo(&right, &left), -expected) << a << " " << b;
    }
    EXPECT_EQ(Info::DefaultCompareTo(nullptr, &Releases::Version_1_0), -1);
    EXPECT_EQ(Info::DefaultCompareTo(nullptr, nullptr), 0);
}

// As text, "2.4.11" is below "2.4.2" because '1' sorts before '2'.
TEST(TrackedBundleVersion, TextComparesAsText) {
    EXPECT_TRUE(Releases::Version_2_4_11 < "2.4.2");
    EXPECT_TRUE("2.4.2" > Releases::Version_2_4_11);
    EXPECT_TRUE(Releases::Version_3_0_8 == "3.0.8");
    EXPECT_TRUE(Info() < "0.0.1");
}

}  // namespace
