#pragma once

#include <stdexcept>
#include <utility>

#include "base/Delegate.h"

/// What a comparison says about its first element.
enum class ComparisonResult { LESS = 0, EQUAL = 1, MORE = 2 };

/// Sorts lists and arrays in place, from one position to another, both included. Where equal elements end up
/// is part of the game: battles step units in this order. So nothing here may be replaced by another
/// algorithm, and comparisons need not be strict orders.
class SortingAlgorithms {
  public:
    /// Whether `a` goes before `b`. Functions and closures serve as well.
    template <class T>
    using ComparisonFunction = Delegate<bool(const T& a, const T& b)>;
    template <class T>
    using ComparisonFunctionWithEquality = Delegate<ComparisonResult(const T& a, const T& b)>;

    /// Equal elements keep their order.
    template <class List, class Comparison>
    static void InsertionSort(List& list, int arrayStartIndex, int arrayEndIndex,
                              const Comparison& goesBefore) {
        CheckRange(list, arrayStartIndex, arrayEndIndex);
        for (int i = arrayStartIndex + 1; i <= arrayEndIndex; ++i) {
            for (int j = i; j > arrayStartIndex && goesBefore(At(list, j), At(list, j - 1)); --j)
                Swap(list, j, j - 1);
        }
    }

    /// Takes time and stack by the square of the length, and by the length, when the list is in order
    /// already.
    template <class List, class Comparison>
    static void QuickSort(List& list, int arrayStartIndex, int arrayEndIndex, const Comparison& goesBefore) {
        CheckRange(list, arrayStartIndex, arrayEndIndex);
        while (arrayStartIndex < arrayEndIndex) {
            const int pivot = QuickSortPartition(list, arrayStartIndex, arrayEndIndex, goesBefore);
            QuickSort(list, arrayStartIndex, pivot - 1, goesBefore);
            arrayStartIndex = pivot + 1;
        }
    }

    /// Asks the comparisons in turn until one doesn't answer EQUAL.
    template <class List, class Comparisons>
    static void QuickSortWithTiebreakers(List& list, int arrayStartIndex, int arrayEndIndex,
                                         const Comparisons& comparisons) {
        QuickSort(list, arrayStartIndex, arrayEndIndex, [&comparisons](const auto& a, const auto& b) {
            for (const auto& compare : comparisons) {
                const ComparisonResult result = compare(a, b);
                if (result != ComparisonResult::EQUAL) return result == ComparisonResult::LESS;
            }
            return false;
        });
    }

    /// Puts what goes before the last element in front of it and the rest behind; answers where it now
    /// stands.
    template <class List, class Comparison>
    static int QuickSortPartition(List& list, int startIndex, int listEndIndex,
                                  const Comparison& goesBefore) {
        const auto& pivot = At(list, listEndIndex);
        int store = startIndex;
        for (int i = startIndex; i < listEndIndex; ++i) {
            if (goesBefore(At(list, i), pivot)) Swap(list, store++, i);
        }
        Swap(list, store, listEndIndex);
        return store;
    }

  private:
    template <class List>
    static auto& At(List& list, int position) {
        return list[static_cast<size_t>(position)];
    }
    template <class List>
    static void Swap(List& list, int a, int b) {
        using std::swap;
        if (a != b) swap(At(list, a), At(list, b));
    }
    template <class List>
    static void CheckRange(const List& list, int start, int end) {
        if (start < end && (start < 0 || end >= static_cast<int>(std::size(list))))
            throw std::out_of_range("sorting beyond the list");
    }
};
