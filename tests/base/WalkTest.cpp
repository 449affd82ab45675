#include "base/Walk.h"

#include <gtest/gtest.h>

namespace {

/// Visits 1 to 5; what happens at 3 and 4 changes the list.
template <Walk walk>
std::vector<int> Visited(int removedAt3, int removedAt4) {
    std::vector<int> list{1, 2, 3, 4, 5}, visited;
    VisitEach<walk>(list, [&](int number) {
        visited.push_back(number);
        if (number == 3 || number == 4) std::erase(list, number == 3 ? removedAt3 : removedAt4);
        list.push_back(number + 10);
    });
    return visited;
}

TEST(Walks, PassOverNobodyWhileTheListChanges) {
    using Numbers = std::vector<int>;
    EXPECT_EQ(Visited<Walk::FromFirst>(3, 4), Numbers({1, 2, 3, 4, 5})) << "they take themselves out";
    EXPECT_EQ(Visited<Walk::FromLast>(3, 4), Numbers({5, 4, 3, 2, 1}));
    EXPECT_EQ(Visited<Walk::FromFirst>(1, 5), Numbers({1, 2, 3, 4})) << "who has gone isn't visited";
    EXPECT_EQ(Visited<Walk::FromLast>(5, 1), Numbers({5, 4, 3, 2}));
}

}  // namespace
