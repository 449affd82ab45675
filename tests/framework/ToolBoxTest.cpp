/*
 * Checks the toolbox of free-standing helpers: numbers and angles, plane geometry, curves,
 * sorting, meshes, scene search, shuffling, colours, pictures and texts. Most tests feed in small
 * values whose results can be worked out by hand, often as a table of cases. Some helpers also
 * leave results in static members of `ToolBox`, such as the last crossing point, which hold until
 * a later call overwrites them and so must be read straight after the call they belong to.
 */
#include "framework/ToolBox.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/Bson.h"
#include "base/DateTime.h"
#include "engine/Mesh.h"
#include "engine/Scene.h"
#include "engine/Texture.h"

namespace {

TEST(ToolBox, ComparesAndWrapsNumbers) {
    // Differences as small as 0.00005 count as equal, in both directions; 0.001 is a real
    // difference.
    EXPECT_FALSE(ToolBox::IsLess(1, 1.00005f));
    EXPECT_FALSE(ToolBox::IsGreater(1.00005f, 1));
    EXPECT_TRUE(ToolBox::IsLess(1, 1.001f));
    // With the bounds the wrong way round, the upper one wins.
    EXPECT_EQ(ToolBox::limitBetween(5, 10, 0), 0);
    EXPECT_EQ(ToolBox::limitBetween(-0.5f, 0, 1), 0);
    EXPECT_EQ(ToolBox::getPositionBetween(15, 10, 20), 0.5f);
    // The range has no width. 1 / 0 is infinite and is cut to 1, while 0 / 0 isn't a number and
    // passes through the cut.
    EXPECT_EQ(ToolBox::getPositionBetween(3, 2, 2), 1);
    EXPECT_TRUE(std::isnan(ToolBox::getPositionBetween(2, 2, 2)));

    // Whole numbers include both ends, so 0 to 10 has eleven places and 11 rolls over to 0. For 2
    // to 4 the span is 3, and -7 + 3 * 3 = 2. A reversed range gives its minimum.
    const int whole[][4] = {{11, 0, 10, 0}, {-1, 0, 10, 10}, {10, 0, 10, 10}, {-7, 2, 4, 2}, {5, 3, 2, 3}};
    for (const auto& [value, min, max, result] : whole)
        EXPECT_EQ(ToolBox::getRolledValue(value, min, max), result) << value;
    // For fractions the upper end is already the lower one again: the span of 0 to 10 is 10, so 10
    // gives 0 and -2.5 gives 7.5. An empty range gives its only value.
    const float parts[][4] = {{10, 0, 10, 0}, {3, 5, 5, 5}, {-2.5f, 0, 10, 7.5f}};
    for (const auto& [value, min, max, result] : parts)
        EXPECT_EQ(ToolBox::getRolledValue(value, min, max), result) << value;

    EXPECT_EQ(ToolBox::getCappedAngle(-90), 270);
    EXPECT_EQ(ToolBox::getCappedAngle(360), 0);
    // Takes the short way across 0: from 350 to 10 is 20 degrees, and half of that ends at 360,
    // which is given as 0.
    EXPECT_EQ(ToolBox::interpolateAngles(350, 10, 0.5f), 0);
    EXPECT_EQ(ToolBox::interpolateAngles(10, 350, 0.5f), 0);
    EXPECT_EQ(ToolBox::interpolateAngles(90, 180, 0.5f), 135);
}

TEST(ToolBox, LinesCrossOrTouch) {
    // In order: a crossing at (2, 2), two segments sharing the end (4, 4), one that stops at (1,
    // 1) before it reaches the other, and two parallel ones. A shared end counts as touching but
    // not as crossing inside.
    const struct {
        Vector2 a, b, c, d;
        bool crossInside, touch;
    } cases[] = {{{0, 0}, {4, 4}, {0, 4}, {4, 0}, true, true},
                 {{0, 0}, {4, 4}, {4, 4}, {8, 0}, false, true},
                 {{0, 0}, {1, 1}, {0, 4}, {4, 0}, false, false},
                 {{0, 0}, {4, 0}, {0, 1}, {4, 1}, false, false}};
    for (const auto& [a, b, c, d, crossInside, touch] : cases) {
        // A point that none of the cases meets in, so a change shows that a place was written.
        Vector2 place(-1);
        EXPECT_EQ(ToolBox::lineSegmentsIntersect(a, b, c, d, true), crossInside);
        EXPECT_EQ(ToolBox::DoLinesIntersect(a, b, c, d, place), touch);
        EXPECT_EQ(place != Vector2(-1), touch);
        if (crossInside) {
            EXPECT_EQ(ToolBox::lastLineIntersectionPoint, place);
        }
    }
    // Left over from the last case of the table, so the parallel pair has to stay at its end.
    EXPECT_EQ(ToolBox::lastOutDistLine1, std::numeric_limits<float>::max()) << "parallel lines";
    // Here lines are endless: the crossing (4, 0) lies beyond the end of the first. The distances
    // count in lengths of their own line, so it is 4 along the first, of length 1, and 1 / 4 along
    // the second, of length 4.
    EXPECT_TRUE(ToolBox::linesIntersect({0, 0}, {1, 0}, {4, -1}, {4, 3}));
    EXPECT_EQ(ToolBox::lastOutDistLine1, 4);
    EXPECT_EQ(ToolBox::lastOutDistLine2, 0.25f);
}

TEST(ToolBox, MeasuresShapes) {
    EXPECT_EQ(ToolBox::DistanceFromPointToLine({1, 5}, {0, 2}, {9, 2}), 3);
    // The flag keeps the point on the segment; without it the line goes on and the foot of the
    // perpendicular is (6, 0).
    EXPECT_EQ(ToolBox::GetClosetPoint({0, 0}, {4, 0}, {6, 3}, true), Vector2(4, 0));
    EXPECT_EQ(ToolBox::GetClosetPoint({0, 0}, {4, 0}, {6, 3}, false), Vector2(6, 0));
    EXPECT_EQ(ToolBox::calculateNormal({0, 0}, {5, 0}), Vector2(0, 1));

    // The circle just touches the line at (2, 0), which counts. Moved to x = -2, its nearest point
    // is the end (0, 0), about 3.6 away and beyond the radius 3.
    EXPECT_TRUE(ToolBox::CircleSegmentIntersect({2, 3, 0}, 3, {0, 0, 0}, {9, 0, 0}));
    EXPECT_EQ(ToolBox::outVector3, Vector3(2, 0, 0));
    EXPECT_FALSE(ToolBox::CircleSegmentIntersect({-2, 3, 0}, 3, {0, 0, 0}, {9, 0, 0}));

    const Vector2 a{0, 0}, b{4, 0}, c{0, 4};
    EXPECT_TRUE(ToolBox::PointInTriangle({1, 1}, a, b, c));
    EXPECT_TRUE(ToolBox::PointInTriangle({1, 1}, a, c, b));
    EXPECT_FALSE(ToolBox::PointInTriangle({3, 3}, a, b, c));
    // Inside and outside don't depend on the order of the corners, but a point exactly on an edge
    // belongs to the triangle in one order and not in the other.
    EXPECT_NE(ToolBox::PointInTriangle({2, 0}, a, b, c), ToolBox::PointInTriangle({2, 0}, a, c, b)) << "edge";

    constexpr float kQuarterTurn = 1.5707963f;
    // The point is 2 above the centre. Upright, the half-axis there is 2 and (2 / 2)² = 1, exactly
    // on the edge; after a quarter turn it is 4 and (2 / 4)² = 0.25.
    EXPECT_NEAR(ToolBox::PointInsideEllipse({1, 3}, {1, 1}, {4, 2}, 0), 1, 1e-5);
    EXPECT_NEAR(ToolBox::PointInsideEllipse({1, 3}, {1, 1}, {4, 2}, kQuarterTurn), 0.25, 1e-5);
}

TEST(ToolBox, CurvesGoThroughTheirEnds) {
    const Vector2 p0{1, 2}, p1{3, 7}, p2{6, -1}, p3{8, 4};
    EXPECT_EQ(ToolBox::GetBezierPoint(0, p0, p1, p2, p3), p0);
    EXPECT_EQ(ToolBox::GetBezierPoint(1, p0, p1, p2, p3), p3);
    // At one half the four points weigh 1, 3, 3 and 1 eighths, which gives (4.5, 3) here.
    const Vector2 middle = (p0 + 3.0f * p1 + 3.0f * p2 + p3) / 8.0f;
    EXPECT_LT(glm::distance(ToolBox::GetBezierPoint(0.5f, p0, p1, p2, p3), middle), 1e-5f);
    EXPECT_LT(glm::distance(ToolBox::GetCenterOfMass(p0, p1, p2, p3, 0.5f), middle), 1e-5f);
    EXPECT_EQ(ToolBox::TangentOnBezier(p0, p1, p2, p3, 0), 3.0f * (p1 - p0));
    // Unlike the Bézier curve, the spline runs from the second point to the third; the outer two
    // just shape it.
    EXPECT_EQ(ToolBox::PointOnBezierSpline(p0, p1, p2, p3, 0), p1);
    EXPECT_EQ(ToolBox::PointOnBezierSpline(p0, p1, p2, p3, 1), p2);

    double length = 0;
    // The length is that of the quadratic curve through the first three points; the fourth has no
    // part in it. A thousand short chords serve as the measure.
    const auto quadratic = [&](float t) {
        return (1 - t) * (1 - t) * p0 + 2 * t * (1 - t) * p1 + t * t * p2;
    };
    for (int i = 0; i < 1000; ++i)
        length += glm::distance(quadratic(static_cast<float>(i) / 1000),
                                quadratic(static_cast<float>(i + 1) / 1000));
    EXPECT_NEAR(ToolBox::LengthOfBezier(p0, p1, p2, p3), length, 1e-3);
    // Evenly spaced points on a line make the squared term p0 - 2 * p1 + p2 vanish, and the length
    // must still come out as 2.
    EXPECT_EQ(ToolBox::LengthOfBezier({0, 0}, {1, 0}, {2, 0}, {}), 2);
}

TEST(ToolBox, SortsByKeysAndKeepsTheOrderOfEqualOnes) {
    std::vector<int> table = {7, 8, 9};
    std::vector<float> keys = {2, 1, 2};
    EXPECT_EQ(ToolBox::sortTable(table, keys), (std::vector<int>{8, 7, 9}));
    // The keys are sorted in place along with the table, so they must be set again before the next
    // use.
    EXPECT_EQ(keys, (std::vector<float>{1, 2, 2}));

    // One key stands for three indices. The third triangle has the smallest key and goes first,
    // the two equal ones keep their order, and the single 99, which makes no triangle, stays at
    // the end.
    std::vector<uint32_t> triangles = {0, 1, 2, 3, 4, 5, 6, 7, 8, 99};
    keys = {2, 2, 1};
    EXPECT_EQ(ToolBox::sortTriangles(triangles, keys),
              (std::vector<uint32_t>{6, 7, 8, 0, 1, 2, 3, 4, 5, 99}));
}

TEST(ToolBox, PreparesMeshes) {
    const Ref<Engine::Mesh> stairs = New<Engine::Mesh>();
    // Three triangles, each flat at one depth: 5, 1 and 9. Sorted, they come as 9, 5, 1.
    for (const float z : {5.0f, 1.0f, 9.0f})
        stairs->m_positions.insert(stairs->m_positions.end(), 3, Vector3(0, 0, z));
    stairs->m_triangles = {0, 1, 2, 3, 4, 5, 6, 7, 8};
    ToolBox::sortMeshOnZAxis(stairs);
    EXPECT_EQ(stairs->m_triangles, (std::vector<uint32_t>{6, 7, 8, 0, 1, 2, 3, 4, 5})) << "the deepest first";

    const Ref<Engine::Mesh> flat = ToolBox::DuplicateMesh(Engine::Mesh::Quad());
    ToolBox::calculateMeshTangents(flat, true);
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(Vector3(flat->m_tangents[i]), Vector3(1, 0, 0)) << "along the picture's x";
        // The w of a tangent holds the sign that makes normal, tangent and the picture's y fit
        // together; with the wrong sign this would point down.
        const Vector3 up =
            glm::cross(flat->m_normals[i], Vector3(flat->m_tangents[i])) * flat->m_tangents[i].w;
        EXPECT_EQ(up, Vector3(0, 1, 0));
    }
    // With all coordinates equal the picture has no direction to follow, and dividing by its area
    // would give no number, so a fixed tangent is expected.
    flat->m_uvs.assign(4, Vector2(0));
    ToolBox::calculateMeshTangents(flat, false);
    EXPECT_EQ(flat->m_tangents[0], Vector4(1, 0, 0, 1)) << "also without a picture";
}

TEST(ToolBox, SearchesTheSceneFromTheTopDown) {
    using Engine::SceneObject;
    SceneObject* body = SceneObject::Create("body");
    const auto addTo = [](SceneObject* parent, const char* name, bool isStatic) {
        SceneObject* object = SceneObject::Create(name);
        object->SetParent(parent);
        object->m_static = isStatic;
        return object;
    };
    SceneObject* arm = addTo(body, "arm", false);
    SceneObject* hand = addTo(arm, "hand", true);
    SceneObject* otherHand = addTo(body, "hand", true);
    // The search goes down a branch before it turns to the next, so the arm's hand is found ahead
    // of the one directly below the body, though it lies deeper.
    EXPECT_EQ(ToolBox::SearchHierarchyForBone(body, "hand"), hand);
    EXPECT_EQ(ToolBox::SearchHierarchyForBone(body, "body"), body);
    EXPECT_EQ(ToolBox::SearchHierarchyForBone(body, "foot"), nullptr);
    // The arm isn't static itself, yet what hangs below it is still visited.
    EXPECT_EQ(ToolBox::GetAllChildrenTaggedStatic(body), (std::vector<SceneObject*>{hand, otherHand}));
    // The objects live in the shared scene and would otherwise still be there for later tests.
    Engine::Scene::Reset();
}

TEST(ToolBox, ShufflesWithOneDrawLessThanElements) {
    SharedRandom().Seed(1);
    std::string word = "abcdef";
    ToolBox::shuffleArray(word);
    // The generator is shared, so a draw too many or too few would change the random numbers that
    // follow. Six letters take five draws and a single element none; seeding again and drawing
    // five times must lead to the same state.
    const uint64_t after = SharedRandom().State();
    std::sort(word.begin(), word.end());
    EXPECT_EQ(word, "abcdef");
    std::vector<Vector2> single(1);
    ToolBox::shuffleArray(single);
    EXPECT_EQ(SharedRandom().State(), after);
    SharedRandom().Seed(1);
    for (int i = 0; i < 5; ++i)
        SharedRandom().Next();
    EXPECT_EQ(SharedRandom().State(), after);
}

TEST(ToolBox, ReadsAndWritesColours) {
    // Alpha has no place in the text, so the 7 is lost, and reading gives full alpha.
    EXPECT_EQ(ToolBox::ColorToHex({255, 128, 0, 7}), "FF8000");
    // Upper and lower case are the same, and what follows the sixth digit is ignored. Too few
    // digits and a leading # are errors of different kinds.
    EXPECT_EQ(ToolBox::HexToColor("fF8000xx"), (Color{1, 128.0f / 255, 0, 1}));
    EXPECT_THROW(ToolBox::HexToColor("FF800"), std::out_of_range);
    EXPECT_THROW(ToolBox::HexToColor("#FF8000"), std::invalid_argument);
}

TEST(ToolBox, SamplesPictures) {
    const Ref<Engine::Texture> texture = New<Engine::Texture>(4, 2);
    const Engine::Color32 red{255, 0, 0, 255}, blue{0, 0, 255, 255}, faint{9, 9, 9, 128};
    texture->SetPixels(0, 0, 4, 2, std::vector{red, blue, red, blue, faint, blue, blue, red});
    // A share of 0.5 takes pixels 0, 2, 4 and 6: red, red, faint and blue. The flag leaves out the
    // faint one, whose alpha is 128.
    const std::vector<Color> everySecond = ToolBox::SampleColorsFromTexture(texture, 0.5f, 0, true);
    EXPECT_EQ(everySecond, (std::vector<Color>{{1, 0, 0, 1}, {1, 0, 0, 1}, {0, 0, 1, 1}}));
    // A share above 1 takes the eight pixels there are, once each.
    EXPECT_EQ(ToolBox::SampleColorsFromTexture(texture, 5, 0, false).size(), 8u);
    EXPECT_EQ(ToolBox::SampleColorsFromArray({kWhite, kBlack, kWhite}, 0.5f, 0, false).size(), 2u);
    const Color average = ToolBox::GetAverageColorFromTexture(texture, 0.5f, 0, true);
    // Two reds and one blue remain, so red averages 2 / 3.
    EXPECT_NEAR(average.r, 2.0 / 3, 1e-5);
    EXPECT_EQ(ToolBox::AverageColorOfColorArray({}), kClear);

    // The first pair is the size as a share, here 2 by 1 pixels, and the second the place within
    // the room left over: 1 means the far end, columns 2 and 3.
    const Ref<Engine::Texture> right = ToolBox::CropTexture(texture, {0.5f, 0.5f}, {1, 0});
    EXPECT_EQ(right->Pixels(0, 0, 2, 1), (std::vector{red, blue}));
    // Here the numbers are what is cut from the sides: a quarter, one column, from the left and
    // half, two columns, from the right, which leaves column 1; of the rows the first remains.
    const Ref<Engine::Texture> inner = ToolBox::CropTexture(texture, 0.25f, 0.5f, 0, 0.5f);
    EXPECT_EQ(inner->Pixels(0, 0, 1, 1), std::vector{blue});
    EXPECT_EQ(inner->Width() * inner->Height(), 1);
}

TEST(ToolBox, CleansAndPrintsTexts) {
    const Bytes bytes = {1, 2}, none;
    EXPECT_EQ(ToolBox::PrintBytes(&bytes), "new byte[] { 1, 2 }");
    EXPECT_EQ(ToolBox::PrintBytes(&none), "new byte[] {  }");
    EXPECT_EQ(ToolBox::PrintBytes(nullptr), "Null");
    // The é takes two bytes in UTF-8 and has to move as one character.
    EXPECT_EQ(ToolBox::ReverseString("a\u00e9b"), "b\u00e9a");
    EXPECT_EQ(ToolBox::RemoveSpecialCharacters("a-b_c.d \u00e9!"), "ab_c.d");
    // A comma between quotes becomes | so that the line can be split at the others, and the quotes
    // go. If the closing quote is missing, the comma stays as it is.
    const char* lines[][2] = {{R"(1,"a,b",2)", "1,a|b,2"}, {R"(1,"a,b)", "1,a,b"}, {"1,2", "1,2"}};
    for (const auto& [line, result] : lines)
        EXPECT_EQ(ToolBox::replaceCommasInsideBracketsAndRemoveBrackets(line), result);
}

TEST(ToolBox, ReadsTheTimeOfAnId) {
    // The first four bytes of an id are seconds since 1970: 0x5f5e1000 is 1600000000.
    EXPECT_EQ(ToolBox::GetDateTime(*ObjectId::Parse("5f5e10000000000000000000")),
              DateTime(2020, 9, 13, 12, 26, 40));
    // 0x80000000 is negative as a signed 32-bit number and would land in 1901.
    EXPECT_EQ(ToolBox::GetDateTime(*ObjectId::Parse("800000000000000000000000")).Year(), 2038);
}

TEST(ToolBox, TellsTimes) {
    // The two largest units are shown and the rest is dropped: 90061 s are a day, an hour, a
    // minute and a second, written "1d 1h".
    const struct {
        int seconds;
        bool space;
        const char* text;
    } timers[] = {{59, true, "59s"},     {60, true, "1m 0s"},    {3599, false, "59m59s"},
                  {3600, true, "1h 0m"}, {90061, true, "1d 1h"}, {-5, true, "-5s"}};
    for (const auto& [seconds, space, text] : timers)
        EXPECT_EQ(ToolBox::GetTimerStringFromSeconds(seconds, space), text);
    EXPECT_EQ(ToolBox::getTimeStringFromSeconds(5.25), "05.250");
    EXPECT_EQ(ToolBox::getTimeStringFromSeconds(65.5), "01:05.500");
    // Hours are left out and so are minutes that are zero: 3605 s are 1 h 0 min 5 s, of which the
    // 5 remains.
    EXPECT_EQ(ToolBox::getTimeStringFromSeconds(3605), "05.000");

    // 11 to 13 take "th" in spite of their last digit, and so does 111, while 101 goes by its 1.
    // Zero and negative numbers get no ending.
    const std::pair<int, const char*> ordinals[] = {
        {1, "1st"},   {2, "2nd"},   {3, "3rd"},     {4, "4th"},     {11, "11th"}, {12, "12th"},
        {13, "13th"}, {21, "21st"}, {101, "101st"}, {111, "111th"}, {0, "0"},     {-3, "-3"}};
    for (const auto& [number, text] : ordinals)
        EXPECT_EQ(ToolBox::AddOrdinal(number), text);
}

}  // namespace
