/*
 * Paints rectangles into a byte grid and checks the outlines that a tile cache finds in it. Fill
 * writes the bytes, marks the touched area dirty and has its tiles brought up to date, so a test
 * can read polylines through TileAt right away. Grid and cache last for the whole test, hence
 * later fills draw over earlier ones. GoesAround judges a line by its extent and turning direction
 * rather than by its vertices, so hard and soft marching pass the same check.
 */
#include "native/AutoGeometryWrapper.h"

#include <gtest/gtest.h>

#include <set>

using namespace ChipmunkProWrapper;

namespace AutoGeometryWrapper {
namespace {

/// Ground of 64 x 32 bytes, one unit each, in tiles of 16 units.
class AutoGeometryTest : public testing::Test {
  protected:
    static constexpr int kWidth = 64, kHeight = 32;

    void Fill(int left, int bottom, int right, int top, uint8_t density) {
        for (int y = bottom; y < top; ++y)
            std::fill_n(&m_density[left + y * kWidth], right - left, density);
        // An edge runs between a painted sample and its unpainted neighbour, so the area grows by
        // one unit: painting from x = 16 also changes the outline near the sample at 15.5, which
        // lies in the tile before.
        const cpBB bounds(left - 1, bottom - 1, right + 1, top + 1);
        m_cache.MarkDirtyRect(bounds);
        m_cache.EnsureRect(bounds);
    }
    CachedTile& TileAt(float x, float y) { return *m_cache.TilesInRect({x, y, x, y}).at(0); }

    /// Whether the line is a loop around the box, within half a sample, that turns this way.
    static bool GoesAround(const Polyline& line, const cpBB& box, bool clockwise) {
        // Starts inside out, so that the first merge replaces it; this works for coordinates
        // within 999 of zero.
        cpBB extent(999, 999, -999, -999);
        float area = 0;
        for (size_t i = 0; i < line.vertices.size(); ++i) {
            const Vector2 a = line.vertices[i], b = line.vertices[(i + 1) % line.vertices.size()];
            extent = ucpBBMerge(extent, {a.x, a.y, a.x, a.y});
            // Sums up to twice the signed area, positive for clockwise with y upwards: (0,0),
            // (0,1), (1,1), (1,0) gives 0 + 2 + 0 + 0.
            area += (b.x - a.x) * (b.y + a.y);
        }
        const auto isNear = [](float x, float y) { return std::abs(x - y) <= 0.5f; };
        return line.IsLooped() && (area > 0) == clockwise && isNear(extent.l, box.l) &&
               isNear(extent.b, box.b) && isNear(extent.r, box.r) && isNear(extent.t, box.t);
    }

    std::vector<uint8_t> m_density = std::vector<uint8_t>(kWidth * kHeight);
    // Has to stay below m_density, from which it is built, since members are initialised in order
    // of declaration. The bounds run from the centre of the first sample to that of the last.
    BasicTileCache m_cache{m_density, kWidth, {0.5f, 0.5f, kWidth - 0.5f, kHeight - 0.5f}, 16, 16};
};

TEST_F(AutoGeometryTest, GivesLoopsForIslandsAndHoles) {
    for (bool hard : {true, false}) {
        m_cache.SetMarchProperties(hard, 0.1f);
        Fill(4, 4, 12, 10, 255);
        ASSERT_EQ(TileAt(8, 8).polylines.size(), 1);
        EXPECT_TRUE(GoesAround(TileAt(8, 8).polylines[0], {4, 4, 12, 10}, true)) << hard;

        // Covers the tile from 16 to 32 with a margin, so that the only outline left in it is that
        // of the hole.
        Fill(14, 0, 34, 20, 255);
        Fill(20, 4, 28, 10, 0);
        ASSERT_EQ(TileAt(24, 8).polylines.size(), 1);
        EXPECT_TRUE(GoesAround(TileAt(24, 8).polylines[0], {20, 4, 28, 10}, false)) << hard;
        Fill(0, 0, kWidth, kHeight, 0);
    }
}

TEST_F(AutoGeometryTest, OutlinesGoOnInTheNextTile) {
    Fill(10, 5, 40, 12, 255);
    const auto ends = [&](float x) {
        std::set<std::pair<float, float>> found;
        for (const Polyline& line : TileAt(x, 8).polylines) {
            EXPECT_FALSE(line.IsLooped());
            for (Vector2 end : {line.vertices.front(), line.vertices.back()})
                found.insert({end.x, end.y});
        }
        return found;
    };
    // The left tile holds one open line with both ends on the border at 16; the middle one holds a
    // lower and an upper line, hence four ends.
    EXPECT_EQ(ends(8), (std::set<std::pair<float, float>>{{16, 5}, {16, 12}}));
    EXPECT_EQ(ends(24), (std::set<std::pair<float, float>>{{16, 5}, {16, 12}, {32, 5}, {32, 12}}));
}

TEST_F(AutoGeometryTest, FindsAnewOnlyWhatWasPainted) {
    m_cache.EnsureRect({0, 0, kWidth, kHeight});
    const std::vector<CachedTile*> all = m_cache.TakeDirtyTiles();
    EXPECT_EQ(all.size(), 8) << "none beyond the ground";
    EXPECT_TRUE(all[0]->polylines.empty());
    EXPECT_TRUE(m_cache.TakeDirtyTiles().empty());

    m_cache.EnsureRect({0, 0, kWidth, kHeight});
    EXPECT_TRUE(m_cache.TakeDirtyTiles().empty());
    // With its margin of one this spans 17 to 31 and stays inside a single tile. Painting there
    // twice must still list the tile once.
    Fill(18, 2, 30, 14, 255);
    Fill(20, 2, 30, 14, 255);
    EXPECT_EQ(m_cache.TakeDirtyTiles(), std::vector<CachedTile*>{all[1]});
    EXPECT_EQ(all[1]->bounds, cpBB(16, 0, 32, 16));

    m_cache.EnsureRect({-1000, -1000, 1000, 1000});
    EXPECT_EQ(m_cache.TilesInRect({-1000, -1000, 1000, 1000}).size(), 8);
}

}  // namespace
}  // namespace AutoGeometryWrapper
