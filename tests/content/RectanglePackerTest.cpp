/*
 * Packs small sheets and checks the result, first against exact coordinates, then against the
 * rules on borders and gaps in random rounds. Later batches go around what earlier calls placed,
 * until a reset empties the sheet.
 */
#include "content/RectanglePacker.h"

#include <gtest/gtest.h>

#include "base/Random.h"

namespace Brindlemark {
namespace {

TEST(RectanglePacker, PlacesFromTheLeftAndLeavesOutWhatIsTooLarge) {
    RectanglePacker packer(100, 100, 2);
    packer.insertRectangle(50, 50, 7);
    packer.insertRectangle(101, 5, 8);
    EXPECT_EQ(packer.packRectangles(false), 1);
    EXPECT_EQ(packer.rectangles()[0], (IntegerRectangle{0, 0, 50, 50, 7}));

    // The first square and its gap of 2 leave a strip from y = 52 that the 100 by 48 rectangle
    // would fill exactly. The 48 by 46 one, inserted last, takes the strip's left end first, so
    // the wide one is dropped.
    packer.insertRectangle(46, 98, 1);
    packer.insertRectangle(100, 48, 2);
    packer.insertRectangle(48, 46, 3);
    packer.packRectangles(false);
    ASSERT_EQ(packer.rectangleCount(), 3);
    EXPECT_EQ(packer.packStartIndex, 1);
    EXPECT_EQ(packer.rectangles()[1], (IntegerRectangle{0, 52, 48, 46, 3})) << "the last one goes first";
    EXPECT_EQ(packer.rectangles()[2], (IntegerRectangle{52, 0, 46, 98, 1}));

    packer.reset(20, 10, 0);
    packer.insertRectangle(5, 10, 1);
    packer.insertRectangle(15, 10, 2);
    EXPECT_EQ(packer.packRectangles(true), 2);
    EXPECT_EQ(packer.rectangles()[0].id, 2) << "the widest first";
    EXPECT_EQ(packer.packedWidth(), 20);
}

TEST(RectanglePacker, KeepsRectanglesApart) {
    Random random(5);
    for (int round = 0; round < 50; ++round) {
        const int padding = random.Range(0, 4);
        RectanglePacker packer(256, 256, padding);
        for (int i = 0; i < 60; ++i) {
            packer.insertRectangle(random.Range(1, 60), random.Range(1, 60), i);
            // Batches end at 19, 39 and 59; the middle one is packed with false.
            if (i % 20 == 19) packer.packRectangles(i % 40 == 19);
        }
        ASSERT_GT(packer.rectangleCount(), 30);
        for (const IntegerRectangle& a : packer.rectangles()) {
            ASSERT_TRUE(a.x >= 0 && a.y >= 0 && a.Right() <= 256 && a.Bottom() <= 256);
            for (const IntegerRectangle& b : packer.rectangles()) {
                // A gap along one axis is enough. Comparing addresses skips a rectangle paired
                // with itself.
                ASSERT_TRUE(&a == &b || a.Right() + padding <= b.x || b.Right() + padding <= a.x ||
                            a.Bottom() + padding <= b.y || b.Bottom() + padding <= a.y);
            }
        }
    }
}

}  // namespace
}  // namespace Brindlemark
