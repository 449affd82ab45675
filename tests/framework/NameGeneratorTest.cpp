/*
 * Checks a generator that learns from sample names which letter follows a group of three, and
 * builds new names from that. Its letter table is asked directly, then whole names are drawn.
 */
#include "framework/NameGenerator.h"

#include <gtest/gtest.h>

#include "base/Text.h"

namespace {

using Samples = std::vector<std::string_view>;

TEST(MarkovNameGenerator, FollowsItsSamples) {
    const Samples one = {"Alba", "ab"};
    const Ref<MarkovNameGenerator> generator = New<MarkovNameGenerator>(one, 3, 4);
    // In "Alba" the letters ALB are followed by A; LBA ends the name, so there is no next letter
    // and '?' comes back.
    EXPECT_EQ(generator->GetLetter(u"ALB"), u'A');
    EXPECT_EQ(generator->GetLetter(u"LBA"), u'?');
    EXPECT_EQ(generator->NextName(), "Alba");
    EXPECT_EQ(generator->NextName(), "Alba") << "there is no other, so it gives up";

    // One sample may hold several names, parted by a comma.
    const Samples two = {"anna, Berta"};
    const Ref<MarkovNameGenerator> both = New<MarkovNameGenerator>(two, 3, 4);
    EXPECT_EQ(both->GetLetter(u"ANN"), u'A');
    EXPECT_EQ(both->GetLetter(u"BER"), u'T');
    EXPECT_EQ(New<MarkovNameGenerator>(Samples(), 0, 0)->NextName(), "");
}

TEST(MarkovNameGenerator, MakesManyNamesFromTheGamesOwn) {
    EXPECT_EQ(SeedNames::names.size(), 794u);
    const Ref<MarkovNameGenerator> generator = New<MarkovNameGenerator>(SeedNames::names, 3, 5);
    std::set<std::string> names;
    for (int i = 0; i < 500; ++i) {
        const std::string name = generator->NextName();
        // A repeated name would make the insertion fail.
        EXPECT_TRUE(names.insert(name).second) << name << " came twice";
        EXPECT_GE(name.size(), 5u);
        EXPECT_EQ(name, ToUpper(name.substr(0, 1)) + ToLower(name.substr(1)));
    }
}

}  // namespace
