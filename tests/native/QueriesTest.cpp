/*
 * Checks the queries of the space against a plain look at each shape, then checks their edge
 * cases. For the comparison, MeasureAll walks the shape records of the world and asks Chipmunk
 * about each one, while Measures turns the results of a query into the same kind of map, from
 * component index to distance or alpha. ExpectSame can therefore compare the two whatever the
 * order of the results. The remaining tests cover too little room, finding nothing, the point of a
 * hit, queries by a shape and bodies that were moved.
 */
#include <algorithm>
#include <set>

#include "SpaceTest.h"
#include "base/Random.h"
#include "native/World.h"

namespace {

using QueriesTest = SpaceTest;

/// Shapes of all kinds and sizes; a few are very large or far away.
void AddRandomShape(int index, Random& random) {
    const auto draw = [&](float reach) {
        // Drawn before y in a statement of its own, since C++ leaves the order of evaluating two
        // arguments open and the shapes could otherwise differ between compilers.
        const float x = random.Range(-reach, reach);
        return Vector2(x, random.Range(-reach, reach));
    };
    const float size = index % 40 == 0 ? 12 : random.Range(0.2f, 1.5f);
    const ucpBodyId body = ucpAddKinematicBody(index);
    ucpBodySetPos(body, draw(index % 50 == 0 ? 3000 : 20));
    // The third corner has a y from 0 to 2 * size, above the base at -1, so the triangle never
    // collapses into a line.
    const Vector2 corners[] = {{-size, -1}, {size, -1}, draw(size) + Vector2(0, size)};
    const ucpShapeId shape = index % 5 == 0   ? ucpSegmentShapeNew(body, {0, 0}, corners[2], 0.1f, 0)
                             : index % 5 == 1 ? ucpPolyShapeNew(body, corners, {}, 0.1f, 0)
                                              : ucpCircleShapeNew(body, size, {0.1f, 0}, 0);
    ucpSpaceAddShape(shape);
    // Spreads groups 0 to 6, categories 1, 2 and 4 and masks 1 to 4. The query filter below has
    // categories 3, so a mask of 4 shuts it out: 4 & 3 = 0 for index 3, 7, 11 and so on.
    ucpShapeSetFilter(shape, {index % 7u, 1u << index % 3, 1u + index % 4});
    ucpShapeSetSensor(shape, index % 4 == 0);
}

/// What a look at each single shape gives: the measure by component index.
template <class Measure>
std::map<int, float> MeasureAll(const ucpShapeFilter& filter, Measure measure) {
    std::map<int, float> found;
    Native::g_world.shapes.Visit([&](uint32_t slot) {
        const Native::ShapeRecord& record = Native::g_world.shapes[slot];
        const ucpShapeId shape = Native::g_world.shapes.IdOf(slot);
        if (!Native::Meet(ucpShapeGetFilter(shape), filter)) return;
        if (const std::optional<double> value = measure(record.shape))
            found[ucpGetBodyComponentIndexByShape(shape)] = static_cast<float>(*value);
    });
    return found;
}

template <class Info>
std::map<int, float> Measures(std::span<const Info> records, float Info::* measure) {
    std::map<int, float> found;
    for (const Info& info : records)
        found[ucpGetBodyComponentIndexByShape(info.shape)] = info.*measure;
    return found;
}

void ExpectSame(const std::map<int, float>& found, const std::map<int, float>& expected, int round) {
    // Equal sizes, together with at() below, which throws for an index that wasn't found, mean
    // that both maps hold the same shapes.
    ASSERT_EQ(found.size(), expected.size()) << round;
    for (const auto& [index, measure] : expected)
        EXPECT_NEAR(found.at(index), measure, 2e-3f) << round;
}

/// The smallest measure, or none.
std::map<int, float> SmallestOf(const std::map<int, float>& all) {
    // For an empty map this gives end(), and the empty map itself is then returned.
    const auto smallest = std::min_element(all.begin(), all.end(),
                                           [](const auto& a, const auto& b) { return a.second < b.second; });
    return smallest == all.end() ? all : std::map<int, float>{*smallest};
}

TEST_F(QueriesTest, FindWhatALookAtEachShapeFinds) {
    Random random;
    // More room than the 600 shapes need, so no result is cut off.
    std::vector<ucpPointQueryInfo> points(1000);
    std::vector<ucpSegmentQueryInfo> hits(1000);
    size_t total = 0;
    for (int i = 0; i < 600; ++i) {
        AddRandomShape(i, random);
        // Steps only once in a hundred rounds, so most queries run over shapes added since the
        // last step, which must be found as well.
        if (i % 100 == 50) Step();
        const Vector2 start(random.Range(-22.0f, 22.0f), random.Range(-22.0f, 22.0f));
        const Vector2 end(random.Range(-22.0f, 22.0f), random.Range(-22.0f, 22.0f));
        // Each ninth range reaches even the far shapes: 3000 on both axes is about 4243 away,
        // below 5000.
        const float range = i % 9 ? random.Range(0.0f, 6.0f) : 5000, radius = random.Range(0.0f, 2.0f);
        const ucpShapeFilter filter{i % 5u, 3, 7};

        const auto distance = [&](const Chipmunk::cpShape* shape) -> std::optional<double> {
            Chipmunk::cpPointQueryInfo info;
            // The range itself is excluded. The distance is measured from the surface and is
            // negative inside a shape.
            if (Chipmunk::cpShapePointQuery(shape, ToLibrary(start), &info) >= range) return {};
            return info.distance;
        };
        const int count = ucpSpacePointQuery(start, range, filter, points);
        ExpectSame(Measures<ucpPointQueryInfo>({points.data(), size_t(count)}, &ucpPointQueryInfo::distance),
                   MeasureAll(filter, distance), i);
        total += count;

        ucpPointQueryInfo nearest;
        // The bool also serves as the length of the span below: one record if something was found,
        // none if not.
        const bool isNear{ucpSpacePointQueryNearest(start, range, filter, nearest)};
        ExpectSame(Measures<ucpPointQueryInfo>({&nearest, isNear}, &ucpPointQueryInfo::distance),
                   SmallestOf(MeasureAll(filter, distance)), i);

        const auto alpha = [&](const Chipmunk::cpShape* shape) -> std::optional<double> {
            Chipmunk::cpSegmentQueryInfo info;
            if (!Chipmunk::cpShapeSegmentQuery(shape, ToLibrary(start), ToLibrary(end), radius, &info))
                return {};
            return info.alpha;
        };
        const int hitCount = ucpSpaceSegmentQuery(start, end, radius, filter, hits);
        ExpectSame(
            Measures<ucpSegmentQueryInfo>({hits.data(), size_t(hitCount)}, &ucpSegmentQueryInfo::alpha),
            MeasureAll(filter, alpha), i);

        ucpSegmentQueryInfo first;
        const bool isHit{ucpSpaceSegmentQueryFirst(start, end, radius, filter, first)};
        EXPECT_EQ(isHit, !MeasureAll(filter, alpha).empty()) << i;
        if (isHit) {
            // Compares the alpha alone, not the shape, because two shapes can be met equally
            // early.
            EXPECT_NEAR(first.alpha, SmallestOf(MeasureAll(filter, alpha)).begin()->second, 2e-3f) << i;
        }
    }
    // Makes sure that the comparisons above weren't mostly between empty maps.
    EXPECT_GT(total, 5000);
}

TEST_F(QueriesTest, KeepTheNearestWhenThereIsNoRoomForAll) {
    // As 7 and 20 share no factor, i * 7 % 20 takes each place from 0 to 19 once, in the order 0,
    // 7, 14, 1. The nearest circles are thus not the first ones added.
    for (int i = 0; i < 20; ++i)
        AddCircle({static_cast<float>(i * 7 % 20), 0}, 0.4f);
    std::vector<ucpPointQueryInfo> points(5);
    std::vector<ucpSegmentQueryInfo> hits(5);
    // Offers three of the five records, so the fourth shows whether anything was written past the
    // end.
    ASSERT_EQ(ucpSpacePointQuery({0, 0}, 100, kEverything, std::span(points).first(3)), 3);
    ASSERT_EQ(ucpSpaceSegmentQuery({-5, 0}, {50, 0}, 1, kEverything, std::span(hits).first(3)), 3);
    std::set<float> places, hitPlaces;
    for (int i = 0; i < 3; ++i) {
        // The distance is taken from the surface, so adding the radius of 0.4 gives back the place
        // of the centre. The hit point is on the left edge, which needs the same correction.
        places.insert(std::round(points[i].distance + 0.4f));
        hitPlaces.insert(std::round(hits[i].point.x + 0.4f));
    }
    EXPECT_EQ(places, (std::set<float>{0, 1, 2}));
    EXPECT_EQ(hitPlaces, (std::set<float>{0, 1, 2}));
    EXPECT_FALSE(points[3].shape);
    EXPECT_FALSE(hits[3].shape);
    // The result counts the records written, not the shapes in range.
    EXPECT_EQ(ucpSpacePointQuery({0, 0}, 100, kEverything, {}), 0);
}

TEST_F(QueriesTest, FindNothingWithoutWriting) {
    AddCircle({0, 0});
    // The 77 stands in both records to show at the end that a query without a result leaves them
    // as they were.
    ucpPointQueryInfo point{.distance = 77};
    ucpSegmentQueryInfo hit{.alpha = 77};
    const ucpShapeFilter none;
    EXPECT_EQ(ucpSpacePointQuery({9, 0}, 1, kEverything, {&point, 1}), 0);
    EXPECT_EQ(ucpSpacePointQuery({0, 0}, 1, none, {&point, 1}), 0);
    EXPECT_FALSE(ucpSpacePointQueryNearest({9, 0}, 1, kEverything, point));
    // An infinite range rules out distance as the reason, leaving only the filter, which by
    // default lets nothing through.
    EXPECT_FALSE(ucpSpacePointQueryNearest({9, 0}, std::numeric_limits<float>::infinity(), none, point));
    EXPECT_EQ(ucpSpaceSegmentQuery({9, 0}, {9, 9}, 1, kEverything, {&hit, 1}), 0);
    EXPECT_FALSE(ucpSpaceSegmentQueryFirst({9, 0}, {9, 9}, 1, kEverything, hit));
    EXPECT_EQ(point.distance, 77);
    EXPECT_EQ(hit.alpha, 77);
}

TEST_F(QueriesTest, SayWhereALineMeetsTheShape) {
    AddCircle({0, 0});
    // The point is on the surface of the shape, not on the middle of the thick line: with radius
    // 0.5 that middle is at -1.5 on contact, while the point is (-1, 0). A start inside the shape
    // is itself the point.
    const struct {
        Vector2 start, end;
        float radius;
        Vector2 point;
    } cases[] = {
        {{-5, 0}, {5, 0}, 0.5f, {-1, 0}},   // on the way
        {{0.5f, 0}, {5, 0}, 0, {0.5f, 0}},  // begins inside
        {{2, 0}, {9, 0}, 3, {1, 0}},        // touches from the beginning
    };
    for (const auto& [start, end, radius, point] : cases) {
        ucpSegmentQueryInfo hit;
        ASSERT_TRUE(ucpSpaceSegmentQueryFirst(start, end, radius, kEverything, hit));
        EXPECT_NEAR(ucpvdist(hit.point, point), 0, 1e-5f) << start.x;
    }
}

TEST_F(QueriesTest, ShapesLookWhereTheirBodyWasJustPut) {
    for (int i = 0; i < 10; ++i)
        AddCircle({3.0f * i, 0}, 0.5f);
    const Vector2 cone[] = {{0, 0}, {4, -1}, {4, 1}};
    const ucpBodyId body = ucpAddKinematicBody(99);
    const ucpShapeId shape = ucpPolyShapeNew(body, cone, {}, 0, 0);
    ucpSpaceAddShape(shape);
    ucpShapeSetFilter(shape, kEverything);

    // Runs without a step or reindexing, so the shape has to look from where its body is now.
    const auto found = [&] {
        std::vector<ucpPointQueryInfo> results(10);
        std::set<int> indexes;
        const int count = ucpSpaceShapeQuery(shape, results);
        for (int i = 0; i < count; ++i) {
            indexes.insert(ucpGetBodyComponentIndexByShape(results[i].shape));
            EXPECT_LE(results[i].distance, 0);
        }
        // The record after the last result stays empty; at most two of the ten are used here, so
        // the index is valid.
        EXPECT_FALSE(results[count].shape);
        return indexes;
    };
    // The cone covers x from 0 to 4 and the circles are 3 apart, so it meets those at 0 and 3. Its
    // own shape, with index 99, must not be among the results.
    EXPECT_EQ(found(), (std::set<int>{0, 1}));
    ucpBodySetPos(body, {12, 0});
    EXPECT_EQ(found(), (std::set<int>{4, 5}));
    // Half a turn makes the cone reach from 12 back to 8, to the circles at 9 and 12.
    ucpBodySetAngle(body, 3.14159265f);
    EXPECT_EQ(found(), (std::set<int>{3, 4}));
    ucpShapeSetFilter(shape, {});
    EXPECT_EQ(found(), std::set<int>());
}

TEST_F(QueriesTest, FollowMovesAfterAStepOrReindexing) {
    const ucpBodyId body = AddCircle({0, 0}, 1, 0, ucpBodyType::STATIC);
    const auto isAt = [&](Vector2 point) {
        ucpPointQueryInfo info;
        // A range of 0 still finds a shape that has the point inside.
        return static_cast<bool>(ucpSpacePointQueryNearest(point, 0, kEverything, info));
    };
    Step();
    EXPECT_TRUE(isAt({0, 0}));
    ucpBodySetPos(body, {50, 0});
    // Lets queries see the moved static body without a step; the step below must not bring back
    // the old place.
    ucpSpaceReindexShapesForBody(body);
    EXPECT_TRUE(isAt({50, 0}));
    EXPECT_FALSE(isAt({0, 0}));
    Step();
    EXPECT_TRUE(isAt({50, 0}));
    ucpRemoveBody(body);
    EXPECT_FALSE(isAt({50, 0}));
}

}  // namespace
