#pragma once

#include <vector>

namespace Brindlemark {

struct IntegerRectangle {
    int x = 0, y = 0, width = 0, height = 0;
    int id = 0;

    int Right() const { return x + width; }
    int Bottom() const { return y + height; }
    bool operator==(const IntegerRectangle&) const = default;
};

/// Places rectangles in an area, each as far to the left as it fits, with some space between them. More can
/// be placed later beside those that are there.
class RectanglePacker {
  public:
    RectanglePacker(int width, int height, int padding) { reset(width, height, padding); }
    /// Empties the area.
    void reset(int width, int height, int padding);

    /// Has a rectangle placed by the next packRectangles(). The id is the caller's.
    void insertRectangle(int width, int height, int id);
    /// Places them from the last inserted one to the first, or from the widest to the narrowest. What fits
    /// nowhere is left out. Gives the number of all that are placed.
    int packRectangles(bool sort);

    /// All that are placed, in that order.
    const std::vector<IntegerRectangle>& rectangles() const { return mInsertedRectangles; }
    int rectangleCount() const { return static_cast<int>(mInsertedRectangles.size()); }
    /// Where in the list the latest packRectangles() began.
    int packStartIndex = 0;

    /// What the placed ones take up, from the area's corner.
    int packedWidth() const { return mPackedWidth; }
    int packedHeight() const { return mPackedHeight; }

  private:
    int getFreeAreaIndex(int width, int height) const;
    void generateNewFreeAreas(const IntegerRectangle& target);
    static void generateDividedAreas(const IntegerRectangle& divider, const IntegerRectangle& area,
                                     std::vector<IntegerRectangle>& results);
    static void filterSelfSubAreas(std::vector<IntegerRectangle>& areas);

    int mWidth = 0, mPadding = 0;
    int mPackedWidth = 0, mPackedHeight = 0;
    std::vector<IntegerRectangle> mInsertList, mInsertedRectangles;
    std::vector<IntegerRectangle> mFreeAreas;  // as large as can be, so they overlap
};

}  // namespace Brindlemark
