#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "native/ChipmunkProWrapper.h"

namespace Native {

/// Whether two filters let their shapes or query meet.
inline bool Meet(const ucpShapeFilter& a, const ucpShapeFilter& b) {
    return (a.group != b.group || a.group == 0) && (a.categories & b.mask) && (b.categories & a.mask);
}

/// Where the shapes of the space are, as flat records sorted by the cells of a grid. Queries and contacts
/// look here: in a crowd that is many times as fast as the library's own tree.
class ShapeIndex {
  public:
    /// A circle around the shape, or the shape itself if it is one.
    struct Entry {
        Vector2 center{0};
        float radius = 0;
        ucpShapeFilter filter;
        uint32_t shape = 0;  ///< its slot
        uint8_t collisionType = 0;
        bool isCircle = false;
        bool isGone = false;
    };

    /// Answers the entry's place, which later calls of Sort() may change.
    int Add(const Entry& entry);
    void Remove(int place);
    /// Makes an entry that was moved since the last Sort() findable, and answers its new place.
    int Move(int place);
    Entry& operator[](int place) { return m_entries[place]; }
    const std::vector<Entry>& Entries() const { return m_entries; }

    /// Puts the entries into the grid again after they moved, without those that were removed.
    void Sort();

    /// About how far apart neighbours are.
    float Spacing() const { return 1 / m_columns.cellsPerUnit; }

    /// Calls `visit` with each entry that may overlap the area, and with some that don't.
    template <class Visit>
    void VisitNear(const cpBB& area, Visit visit) const {
        const int left = Column(area.l - m_largestRadius), right = Column(area.r + m_largestRadius);
        const int bottom = Row(area.b - m_largestRadius), top = Row(area.t + m_largestRadius);
        for (int row = bottom; row <= top; ++row)
            VisitRange(m_starts[row * kCells + left], m_starts[row * kCells + right + 1], visit);
        VisitRange(m_starts[kOutside], static_cast<int>(m_entries.size()), visit);
    }

  private:
    static constexpr int kCells = 32;                 // on each side of the grid
    static constexpr int kOutside = kCells * kCells;  // stands for a cell of those that the grid doesn't hold

    /// The cells that a line of numbers is cut into. What lies beyond the ends counts to the last cells.
    struct Axis {
        float start = 0;
        float cellsPerUnit = 1;
        int CellOf(float value) const {
            // In this order it gives a cell for any value.
            return static_cast<int>(std::max(0.0f, std::min((value - start) * cellsPerUnit, kCells - 1.0f)));
        }
    };

    template <class Visit>
    void VisitRange(int from, int to, Visit& visit) const {
        for (int i = from; i < to; ++i)
            visit(m_entries[i]);
    }
    int Column(float x) const { return m_columns.CellOf(x); }
    int Row(float y) const { return m_rows.CellOf(y); }

    static Axis AxisOf(const std::vector<Entry>& entries, float Vector2::* coordinate);

    // Sorted by cells, row after row; behind them those outside of the grid: new ones, and some that are much
    // larger than most.
    std::vector<Entry> m_entries, m_sorted;
    std::vector<int> m_cells;
    std::array<int, kOutside + 1> m_starts{};  // where each cell's entries begin
    Axis m_columns, m_rows;
    float m_largestRadius = 0;  // of those in cells
};

}  // namespace Native
