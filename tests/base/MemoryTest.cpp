#include "base/Memory.h"

#include <gtest/gtest.h>

#include <string>

struct Notes {
    std::string text = "none";
};

static LobbyMemory::Value<int> s_tab = 2;
static PlayerMemory::Value<std::string> s_elixir;

TEST(MemoryTest, EndsAsAWholeAndLeavesWhatLastsLonger) {
    s_tab = 5;
    LobbyMemory::Of<Notes>().text = "first lobby";
    s_elixir = "health";

    LobbyMemory::Clear();

    EXPECT_EQ(s_tab, 2) << "as it was declared";
    EXPECT_EQ(LobbyMemory::Of<Notes>().text, "none");
    EXPECT_EQ(*s_elixir, "health");
    PlayerMemory::Clear();
    EXPECT_EQ(*s_elixir, "");
}
