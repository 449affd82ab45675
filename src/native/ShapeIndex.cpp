/*
 * Keeps the entries in grid order by a counting sort, so that a query reads a row of cells as one
 * stretch of memory. Between sorts, additions and moves go to the tail, which each query reads in
 * full, and removals only leave a mark.
 */
#include "native/ShapeIndex.h"

namespace Native {

int ShapeIndex::Add(const Entry& entry) {
    m_entries.push_back(entry);
    return static_cast<int>(m_entries.size()) - 1;
}

// The entry stays until Sort(), so that the places of the others hold.
void ShapeIndex::Remove(int place) {
    m_entries[place].filter = {};  // no query finds it
    m_entries[place].isGone = true;
}

int ShapeIndex::Move(int place) {
    // Entries in the tail are found wherever they are.
    if (place >= m_starts[kOutside]) return place;
    const Entry entry = m_entries[place];
    Remove(place);
    return Add(entry);
}

/// Cells across the stretch where most entries are: a few that are far away must not make the cells large.
ShapeIndex::Axis ShapeIndex::AxisOf(const std::vector<Entry>& entries, float Vector2::* coordinate) {
    const double count = static_cast<double>(entries.size());
    double sum = 0, deviations = 0;
    for (const Entry& entry : entries)
        sum += entry.center.*coordinate;
    const double mean = sum / count;
    for (const Entry& entry : entries)
        deviations += std::abs(entry.center.*coordinate - mean);

    // Centres at 0 and 10 have mean 5 and average deviation 5, so the cells span -10 to 20. The
    // minimum avoids dividing by zero when all coordinates are equal.
    const double reach = std::max(3 * deviations / count, 1e-3);
    return {static_cast<float>(mean - reach), static_cast<float>(kCells / (2 * reach))};
}

void ShapeIndex::Sort() {
    std::erase_if(m_entries, [](const Entry& entry) { return entry.isGone; });
    m_starts = {};
    m_largestRadius = 0;
    if (m_entries.empty()) return;

    m_columns = AxisOf(m_entries, &Vector2::x);
    m_rows = AxisOf(m_entries, &Vector2::y);
    float radii = 0;
    for (const Entry& entry : m_entries)
        radii += entry.radius;
    // Larger entries go to the tail, else their radius would widen every search.
    const float largestInCells = 4 * radii / static_cast<float>(m_entries.size());

    m_cells.clear();
    for (const Entry& entry : m_entries) {
        int cell = kOutside;
        if (entry.radius <= largestInCells) {
            cell = Row(entry.center.y) * kCells + Column(entry.center.x);
            m_largestRadius = std::max(m_largestRadius, entry.radius);
        }
        m_cells.push_back(cell);
        // Counted one cell further on, so that the running sum below gives each cell's start.
        if (cell < kOutside) ++m_starts[cell + 1];
    }
    for (int cell = 0; cell < kOutside; ++cell)
        m_starts[cell + 1] += m_starts[cell];

    std::array<int, kOutside + 1> next = m_starts;
    m_sorted.resize(m_entries.size());
    for (size_t i = 0; i < m_entries.size(); ++i)
        m_sorted[next[m_cells[i]]++] = m_entries[i];
    m_entries.swap(m_sorted);
}

}  // namespace Native
