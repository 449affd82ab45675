/*
 * Pins down the exact order that the sorting functions produce, including among elements that
 * compare as equal. `Fighters` turns a list of ranks into elements lettered by their starting
 * place, a sort runs over an inclusive index range, and `Order` reads the letters back as one
 * string to compare.
 */
#include "framework/SortingAlgorithms.h"

#include <gtest/gtest.h>

#include <string>

namespace {

/// Places of equal rank are told apart by their letter.
struct Fighter {
    int rank;
    char letter;
};

std::vector<Fighter> Fighters(const std::vector<int>& ranks) {
    std::vector<Fighter> fighters;
    // The size before the push gives the letter, so index 0 is 'a' and index 2 is 'c'.
    for (const int rank : ranks)
        fighters.push_back({rank, static_cast<char>('a' + fighters.size())});
    return fighters;
}

std::string Order(const std::vector<Fighter>& fighters) {
    std::string order;
    for (const Fighter& fighter : fighters)
        order += fighter.letter;
    return order;
}

bool HigherRank(const Fighter& a, const Fighter& b) {
    return a.rank > b.rank;
}

TEST(SortingAlgorithms, QuickSortLeavesEqualElementsWhereBattlesExpectThem) {
    // The quick sort is not stable: three equal ranks come out as "cab". Expected strings are
    // therefore exact permutations, and another pivot choice would fail here though its result
    // were sorted. In the last case the range 2 to 8 leaves a, b and j, k, l in place.
    const struct {
        std::vector<int> ranks;
        int start, end;
        const char* order;
    } cases[] = {{{}, 0, -1, ""},
                 {{1}, 0, 0, "a"},
                 {{1, 2}, 0, 1, "ba"},
                 {{3, 1, 3, 2}, 0, 3, "cadb"},
                 {{1, 1, 1}, 0, 2, "cab"},
                 {{3, 1, 3, 2, 1, 3, 2, 2, 1, 3, 1, 2}, 0, 11, "jacfldgheibk"},
                 {{3, 1, 3, 2, 1, 3, 2, 2, 1, 3, 1, 2}, 2, 8, "abfchdgiejkl"}};
    for (const auto& [ranks, start, end, order] : cases) {
        std::vector<Fighter> fighters = Fighters(ranks);
        SortingAlgorithms::QuickSort(fighters, start, end, HigherRank);
        EXPECT_EQ(Order(fighters), order);
    }
}

TEST(SortingAlgorithms, TiebreakersAreAskedInTurn) {
    using Comparison = SortingAlgorithms::ComparisonFunctionWithEquality<Fighter>;
    const auto byRank = [](const Fighter& a, const Fighter& b) {
        if (a.rank == b.rank) return ComparisonResult::EQUAL;
        return a.rank > b.rank ? ComparisonResult::LESS : ComparisonResult::MORE;
    };
    // Letters differ between fighters, so this one settles any tie and needs no EQUAL.
    const auto lastLetterFirst = [](const Fighter& a, const Fighter& b) {
        return a.letter > b.letter ? ComparisonResult::LESS : ComparisonResult::MORE;
    };
    const std::vector<int> ranks = {3, 1, 3, 2, 1, 3};

    std::vector<Fighter> fighters = Fighters(ranks);
    SortingAlgorithms::QuickSortWithTiebreakers(fighters, 0, 5,
                                                std::vector<Comparison>{+byRank, +lastLetterFirst});
    // Rank 3 is held by a, c and f, which the second comparison turns into f, c, a; then d, then e
    // before b.
    EXPECT_EQ(Order(fighters), "fcadeb");

    std::vector<Fighter> ties = Fighters(ranks), alone = Fighters(ranks);
    SortingAlgorithms::QuickSortWithTiebreakers(ties, 0, 5, std::vector<Comparison>{+byRank});
    SortingAlgorithms::QuickSort(alone, 0, 5, HigherRank);
    EXPECT_EQ(Order(ties), Order(alone)) << "who ties with the pivot stays behind it";
}

TEST(SortingAlgorithms, InsertionSortIsStableAndStaysInItsRange) {
    // Indices 1 to 4 hold ranks 2, 1, 3, 2 and become d, b, e, c, with b still ahead of its equal
    // e. The 9 at index 5 would come first if the range were overrun.
    std::vector<Fighter> fighters = Fighters({1, 2, 1, 3, 2, 9});
    SortingAlgorithms::InsertionSort(fighters, 1, 4, HigherRank);
    EXPECT_EQ(Order(fighters), "adbecf");
    // The end is inclusive, so 6 is one past the last index, 5.
    EXPECT_THROW(SortingAlgorithms::InsertionSort(fighters, 0, 6, HigherRank), std::out_of_range);
}

}  // namespace
