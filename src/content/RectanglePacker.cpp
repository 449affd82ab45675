#include "content/RectanglePacker.h"

#include <algorithm>

namespace Brindlemark {

/// The last one takes its place.
static void RemoveAt(std::vector<IntegerRectangle>& areas, size_t index) {
    areas[index] = areas.back();
    areas.pop_back();
}

void RectanglePacker::reset(int width, int height, int padding) {
    mWidth = width;
    mPadding = padding;
    mPackedWidth = mPackedHeight = 0;
    mInsertList.clear();
    mInsertedRectangles.clear();
    mFreeAreas = {{0, 0, width, height}};
}

void RectanglePacker::insertRectangle(int width, int height, int id) {
    mInsertList.push_back({0, 0, width, height, id});
}

int RectanglePacker::packRectangles(bool sort) {
    if (sort) std::ranges::stable_sort(mInsertList, {}, &IntegerRectangle::width);
    packStartIndex = rectangleCount();
    for (; !mInsertList.empty(); mInsertList.pop_back()) {
        IntegerRectangle rectangle = mInsertList.back();
        const int index = getFreeAreaIndex(rectangle.width, rectangle.height);
        if (index < 0) continue;
        rectangle.x = mFreeAreas[static_cast<size_t>(index)].x;
        rectangle.y = mFreeAreas[static_cast<size_t>(index)].y;
        generateNewFreeAreas(rectangle);
        mInsertedRectangles.push_back(rectangle);
        mPackedWidth = std::max(mPackedWidth, rectangle.Right());
        mPackedHeight = std::max(mPackedHeight, rectangle.Bottom());
    }
    return rectangleCount();
}

int RectanglePacker::getFreeAreaIndex(int width, int height) const {
    int best = -1;
    for (int i = static_cast<int>(mFreeAreas.size()); i-- > 0;) {
        const IntegerRectangle& area = mFreeAreas[static_cast<size_t>(i)];
        if (best >= 0 && area.x >= mFreeAreas[static_cast<size_t>(best)].x) continue;
        // Beyond all that is placed, nothing has to keep a distance.
        const int padding = area.x < mPackedWidth || area.y < mPackedHeight ? mPadding : 0;
        if (width + padding > area.width || height + padding > area.height) continue;
        best = i;
        const bool fillsWidth = width + padding == area.width && area.width <= area.height;
        const bool fillsHeight = height + padding == area.height && area.height <= area.width;
        if ((fillsWidth && area.Right() < mWidth) || fillsHeight) break;
    }
    return best;
}

void RectanglePacker::generateNewFreeAreas(const IntegerRectangle& target) {
    const IntegerRectangle divider{target.x, target.y, target.width + mPadding, target.height + mPadding};
    std::vector<IntegerRectangle> results;
    for (size_t i = mFreeAreas.size(); i-- > 0;) {
        const IntegerRectangle area = mFreeAreas[i];
        // Those that only touch the divider on the right or below are renewed as well.
        if (target.x >= area.Right() || divider.Right() + 1 <= area.x || target.y >= area.Bottom() ||
            divider.Bottom() + 1 <= area.y)
            continue;
        generateDividedAreas(divider, area, results);
        RemoveAt(mFreeAreas, i);
    }
    filterSelfSubAreas(results);
    mFreeAreas.insert(mFreeAreas.end(), results.rbegin(), results.rend());
}

void RectanglePacker::generateDividedAreas(const IntegerRectangle& divider, const IntegerRectangle& area,
                                           std::vector<IntegerRectangle>& results) {
    const size_t before = results.size();
    const int right = area.Right() - divider.Right(), left = divider.x - area.x;
    const int below = area.Bottom() - divider.Bottom(), above = divider.y - area.y;
    if (right > 0) results.push_back({divider.Right(), area.y, right, area.height});
    if (left > 0) results.push_back({area.x, area.y, left, area.height});
    if (below > 0) results.push_back({area.x, divider.Bottom(), area.width, below});
    if (above > 0) results.push_back({area.x, area.y, area.width, above});
    const bool isOnlyTouched = divider.width < area.width || divider.height < area.height;
    if (results.size() == before && isOnlyTouched) results.push_back(area);
}

void RectanglePacker::filterSelfSubAreas(std::vector<IntegerRectangle>& areas) {
    for (size_t i = areas.size(); i-- > 0;) {
        const IntegerRectangle& area = areas[i];
        const auto holdsArea = [&area](const IntegerRectangle& other) {
            return &other != &area && area.x >= other.x && area.y >= other.y &&
                   area.Right() <= other.Right() && area.Bottom() <= other.Bottom();
        };
        if (std::ranges::any_of(areas, holdsArea)) RemoveAt(areas, i);
    }
}

}  // namespace Brindlemark
