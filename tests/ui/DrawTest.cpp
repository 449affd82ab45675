/*
 * Checks the geometry and colors behind the drawn UI, from plain points up to whole pictures.
 * Outlines are lists of points that run clockwise with y upwards; GGData adds a color and a
 * texture position to each point, and GeometryGenerator turns outlines and paths into meshes.
 * Points are compared as text, rounded to two decimals, so an expected shape can be read in place.
 * The Drawings tests alone use the UI fixture: they lay out components and look at the meshes
 * these show.
 */
#include "base/Numbers.h"
#include "engine/Mesh.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/UISprite.h"

using Engine::Mesh;
using Position = GeometryGenerator::Position;

namespace {

/// "50 -10, 40 -20", with up to two decimals.
std::string Text(const Points& points) {
    std::string text;
    for (const Vector2 point : points) {
        if (!text.empty()) text += ", ";
        // Adding 0 makes -0 a 0.
        text += ShortText(std::round(point.x * 100) / 100 + 0.0, 2) + " " +
                ShortText(std::round(point.y * 100) / 100 + 0.0, 2);
    }
    return text;
}

// Drops z, so a comparison made this way says nothing about depth.
std::string Text(const std::vector<Vector3>& points) {
    return Text(Points(points.begin(), points.end()));
}

// Closed outlines repeat their first point: the closed circle with 5 points has 4 different ones.
// A single arc point lies at the arc's end, so around 5 5 it is 6 5 and not 5 6.
TEST(Outlines, RunClockwise) {
    const Vector2 middle(0);
    // In the case that is too narrow, a corner of 20 doesn't fit into a width of 20 and is cut to
    // half of it, 10. The two lower corners then share a half circle around 0 -20, with four
    // points 60 degrees apart: 10 * cos 60 = 5 and 20 + 10 * sin 60 = 28.66 give 5 -28.66.
    const struct {
        const char* what;
        Points outline;
        const char* expected;
    } cases[] = {
        {"arc", DebugDraw::GetArc(1, 3, 90, 0), "0 1, 0.71 0.71, 1 0"},
        {"one point of an arc", DebugDraw::GetArc(1, 1, 90, 0, {5, 5}), "6 5"},
        {"circle", DebugDraw::GetCircle(1, 4), "0 -1, -1 0, 0 1, 1 0"},
        {"closed circle", DebugDraw::GetCircle(1, 5, middle, true), "1 0, 0 -1, -1 0, 0 1, 1 0"},
        {"rectangle", DebugDraw::GetRect(2, 4, {1, 0}), "2 -2, 0 -2, 0 2, 2 2"},
        {"rectangle from another corner", DebugDraw::GetRect(2, 2, middle, false, 1),
         "1 1, 1 -1, -1 -1, -1 1"},
        {"line", DebugDraw::GetLine({0, 0}, {4, 8}, 1), "0 0, 2 4, 4 8"},
        {"cut corners", DebugDraw::GetRoundedRect(100, 40, 10, 2),
         "50 -10, 40 -20, -40 -20, -50 -10, -50 10, -40 20, 40 20, 50 10, 50 -10"},
        {"too narrow for its corners", DebugDraw::GetRoundedRect(20, 60, 20, 2, middle, false),
         "10 -20, 5 -28.66, -5 -28.66, -10 -20, -10 20, -5 28.66, 5 28.66, 10 20"},
        {"too small for its corners", DebugDraw::GetRoundedRect(30, 30, 20, 1),
         "0 -20, -20 0, 0 20, 20 0, 0 -20"},
        {"flat top", DebugDraw::GetFlatTopRoundedRect(100, 40, 10, 2),
         "50 20, 50 -10, 40 -20, -40 -20, -50 -10, -50 20"},
        {"flat bottom", DebugDraw::GetFlatBottomRoundedRect(100, 40, 10, 2, middle, true),
         "-50 -20, -50 10, -40 20, 40 20, 50 10, 50 -20, -50 -20"},
        {"flat right side", DebugDraw::GetRoundedRectFlatRightSide(100, 40, 10, 2),
         "50 -20, -40 -20, -50 -10, -50 10, -40 20, 50 20"},
        {"no bulging box", DebugDraw::GetBezierRect(-1, 5, 1, 4), ""},
        {"expanded", DebugDraw::ExpandVectorArray({{0, 0}, {0, 10}, {10, 10}}, 0), "0 0, 0 10, 10 10"},
        {"band", DebugDraw::ExtrudePath({{0, 0}, {10, 0}}, 2), "0 -1, 10 -1, 10 1, 0 1"},
        {"skewed", DebugDraw::VerticalSkew({{0, 0}, {10, 0}}, 5, 4, 10), "0 -2, 10 2"},
    };
    for (const auto& [what, outline, expected] : cases)
        EXPECT_EQ(Text(outline), expected) << what;
}

TEST(Outlines, CutByHandCloseWhateverTheirCorners) {
    for (const Corners corners : {Corners{}, kAllCorners, Corners{.topLeft = true}}) {
        const Points outline = DebugDraw::GetRoundedBezierRect(200, 100, 20, 12, 2, 0.2f, corners);
        const int count = corners.topLeft + corners.topRight + corners.bottomLeft + corners.bottomRight;
        // The flags add up as 0 or 1 each, so the three cases expect 37, 61 and 43 points.
        EXPECT_EQ(outline.size(), 37u + 6u * static_cast<size_t>(count));
        EXPECT_LT(glm::distance(outline.front(), outline.back()), 0.001f);
    }
}

TEST(Colors, ComeFromTextAndNumbers) {
    EXPECT_EQ(UIColor("#ff000080"), (Color{1, 0, 0, 128.0f / 255}));
    EXPECT_EQ(UIColor(""), kWhite);
    EXPECT_EQ(UIColor("#12"), kWhite) << "such texts can come from the server";
    // Alpha takes the top byte of the number, and 0.5 * 255 = 127.5 is rounded up to 0x80. In hex
    // texts alpha comes last instead, and ColorToHex leaves it out for an opaque color.
    EXPECT_EQ(DebugDraw::ColorToUInt({0.5f, 0.5f, 0.5f, 1}), 0xFF808080u);
    EXPECT_EQ(DebugDraw::ColorToHex(DebugDraw::GetColor(255, 0, 16)), "FF0010");
    EXPECT_EQ(DebugDraw::ColorToHex(DebugDraw::UIntToColor(0x80FF0010)), "FF001080");
}

TEST(Colors, FollowTheDirection) {
    const ColorsByDirection colors{"000001", "000002", "000003", "000004",
                                   "000005", "000006", "000007", "000008"};
    // The colors differ in their last byte alone, so that byte tells which of the eight was
    // chosen.
    const auto numberAt = [&](float angle) {
        return DebugDraw::ColorToUInt(colors.GetColorByDirectionAngle(angle)) & 0xFF;
    };
    // Eight colors get 45 degrees each, centered on their direction, so 22.5 is the border between
    // the first two. -90 is the same as 270, and 270 / 45 = 6 steps lead to the seventh; 350 is
    // nearer to 360 than to 315 and wraps around to the first.
    EXPECT_EQ(numberAt(22.5f), 1u) << "of two the first one";
    EXPECT_EQ(numberAt(-90), 7u);
    EXPECT_EQ(numberAt(350), 1u);
    // Angles run clockwise from up, so 5 to the right and 5 down is 135 degrees, three steps after
    // the first color.
    EXPECT_EQ(colors.GetColorByDirection({0, 0}, {5, -5}), UIColor("000004"));
    EXPECT_THROW(ColorsByDirection().GetColorByDirectionAngle(0), std::out_of_range);
}

TEST(Shapes, HaveSharpColorsAlongTheirEdges) {
    const ColorsByDirection colors{"ff0000", "00ff00", "0000ff", "ffffff"};  // up, right, down, left
    GGData square({{1, -1}, {-1, -1}, {-1, 1}, {1, 1}, {1, -1}}, colors);
    ASSERT_EQ(square.m_vertices.size(), 8u);
    // An edge is colored by the direction it runs in, not by the side it lies on: the first edge
    // is at the bottom but runs left, so it gets the color of left. Each edge has two vertices of
    // its own, hence i / 2, which keeps colors from blending across a corner.
    const char* const expected[] = {"ffffff", "ff0000", "00ff00", "0000ff"};
    for (size_t i = 0; i < 8; ++i)
        EXPECT_EQ(square.m_vertices[i].color, UIColor(expected[i / 2])) << i;

    square = GGData({{1, -1}, {-1, -1}, {-1, 1}, {1, 1}, {1, -1}});
    // The three points between the ends are doubled, 5 + 3 = 8. The first and the last already
    // share a place and stay single.
    square.SplitVertices(30);
    EXPECT_EQ(Text(square.ToVector2Array()), "1 -1, -1 -1, -1 -1, -1 1, -1 1, 1 1, 1 1, 1 -1");
    EXPECT_TRUE(square.m_vertices[2].isDuplicate);
}

TEST(Shapes, HaveGradientsAndTextures) {
    // The third point is halfway up and at the right edge. That gives half of white, and in the
    // texture part that starts at 0.5 0 and measures 0.5 by 1 it gives 0.5 + 0.5 * 1 = 1 and 0 + 1
    // * 0.5 = 0.5.
    const GGData gg({{0, 0}, {0, 10}, {5, 5}}, VerticalGradient{"000000", "ffffff"}, Rect{0.5f, 0, 0.5f, 1});
    EXPECT_FLOAT_EQ(gg.m_vertices[2].color.r, 0.5f);
    EXPECT_EQ(gg.m_vertices[2].uv, Vector2(1, 0.5f));
    // Both points are equally high, so a share of the height would be 0 / 0. The first color and 0
    // are used instead.
    const GGData flat({{0, 3}, {10, 3}}, VerticalGradient{"000000", "ffffff"}, kWholeTexture);
    EXPECT_EQ(flat.m_vertices[1].color, kBlack) << "no height";
    EXPECT_EQ(flat.m_vertices[1].uv, Vector2(1, 0));
}

TEST(Meshes, FillOutlines) {
    const Mesh* mesh =
        GeometryGenerator::GenerateFlatMesh({DebugDraw::GetRoundedRect(100, 40, 10, 2), "00ff00"});
    // The outline has 9 points because it is closed. The mesh drops the repeated one, and 8
    // corners are filled by 8 - 2 = 6 triangles, which is 18 indices.
    EXPECT_EQ(mesh->m_positions.size(), 8u);
    ASSERT_EQ(mesh->m_triangles.size(), 18u);
    for (size_t i = 0; i < 18; i += 3) {
        const auto at = [&](size_t corner) {
            return Vector2(mesh->m_positions[mesh->m_triangles[i + corner]]);
        };
        const Vector2 a = at(1) - at(0), b = at(2) - at(0);
        EXPECT_LT(a.x * b.y - a.y * b.x, 0) << "clockwise";
    }
    // An L shape: a square of 10 without a corner of 6, so 100 - 36 = 64. The areas are summed
    // without a sign, so overlapping triangles would raise the sum.
    const Points corner{{0, 0}, {0, 10}, {4, 10}, {4, 4}, {4, 4}, {10, 4}, {10, 0}};
    const Mesh* filled = GeometryGenerator::GenerateFlatMesh({corner, "00ff00"});
    float area = 0;
    for (size_t i = 0; i < filled->m_triangles.size(); i += 3) {
        const Vector3 a = filled->m_positions[filled->m_triangles[i]];
        area += glm::length(glm::cross(filled->m_positions[filled->m_triangles[i + 1]] - a,
                                       filled->m_positions[filled->m_triangles[i + 2]] - a)) /
                2;
    }
    EXPECT_FLOAT_EQ(area, 64) << "its inner corner is there twice";
    EXPECT_EQ(GeometryGenerator::GenerateFlatMesh({{{0, 0}, {5, 5}}}), nullptr) << "nothing to fill";
    EXPECT_EQ(GeometryGenerator::GenerateFlatMesh({}), nullptr);
}

TEST(Meshes, FollowPaths) {
    // Each path point gives two vertices, the one on the left of the walking direction first.
    // Inside means the right-hand side, which is the inner side of a clockwise outline. The closed
    // square repeats its first pair, so 4 points become 10 vertices.
    const Points square{{5, -5}, {-5, -5}, {-5, 5}, {5, 5}};
    const struct {
        const char* what;
        Points path;
        Position position;
        bool closed;
        const char* expected;
    } cases[] = {
        {"line", {{0, 0}, {10, 0}}, Position::Center, false, "0 1, 0 -1, 10 1, 10 -1"},
        {"beside it", {{0, 0}, {10, 0}}, Position::Outside, false, "0 2, 0 0, 10 2, 10 0"},
        {"square", square, Position::Inside, true,
         "5 -5, 3 -3, -5 -5, -3 -3, -5 5, -3 3, 5 5, 3 3, 5 -5, 3 -3"},
        {"points at one place",
         {{0, 0}, {0, 0}, {0, 5}, {0, 5}},
         Position::Inside,
         false,
         "0 0, 2 0, 0 0, 2 0, 0 5, 2 5, 0 5, 2 5"},
        {"there and back",
         {{0, 0}, {10, 0}, {0, 0}},
         Position::Inside,
         false,
         "0 0, 0 -2, 10 0, 10 -2, 0 0, 0 2"},
    };
    for (const auto& [what, path, position, closed, expected] : cases)
        EXPECT_EQ(Text(GeometryGenerator::GeneratePathMesh(path, 2, position, closed)->m_positions), expected)
            << what;

    const Mesh* line = GeometryGenerator::GeneratePathMesh(Points{{0, 0}, {10, 0}}, 2, Position::Center);
    EXPECT_EQ(line->m_triangles, (std::vector<uint32_t>{0, 2, 1, 2, 3, 1}));
    // The second coordinate is the length walked so far, 10 at the end, and not a share from 0 to
    // 1.
    EXPECT_EQ(Text(line->m_uvs), "0 0, 1 0, 0 10, 1 10");
    EXPECT_EQ(GeometryGenerator::GeneratePathMesh(Points{{3, 3}, {3, 3}}, 2, Position::Center), nullptr);
}

TEST(Meshes, JoinOutlinesAtDifferentDepths) {
    const GGData outline({{1, -1}, {-1, -1}, {-1, 1}, {1, 1}});
    // Five pairs of vertices, as the first one is repeated to close the wall, and 4 sides * 2
    // triangles * 3 corners = 24 indices.
    const Mesh* wall = GeometryGenerator::GenerateBeltMesh(5, outline);
    EXPECT_EQ(wall->m_positions.size(), 10u);
    EXPECT_EQ(wall->m_triangles.size(), 24u);
    EXPECT_EQ(wall->m_positions[0].z, 5);
    // Outlines are joined point by point, so 2 points can't be matched with 4 and there is no
    // mesh.
    const GGData other({{1, -1}, {-1, -1}});
    EXPECT_EQ(GeometryGenerator::GenerateBeltMesh(5, outline, &other), nullptr);
}

// --- What they look like

struct Drawings : UITest {};

TEST_F(Drawings, StayWithinTheirComponent) {
    // At 5 and 0 the height is less than two corners of 10, so the corners have to shrink for the
    // outline to stay inside.
    for (const float height : {100.0f, 5.0f, 0.0f}) {
        auto* button = New<UICanvas>(nullptr);
        button->Place({.width = 40 * RelativeTo::World, .height = height * RelativeTo::World});
        button->SetDrawHandler({UIConfig::StoneMaterial(), &UIMaterial::ButtonDrawHandler});
        button->Update();
        for (const PrefabC* shown : EntityManager::GetComponentsByEntity<PrefabC>(button->m_entity))
            EXPECT_LT(shown->p_mesh->LocalBounds().Size().y, height + 5) << "bevels lie around it then";
        const UIPainter painter(button);
        for (const Points& outline :
             {painter.CutRect(10), painter.FlatBottomRect(10), painter.FlatTopRect(10)}) {
            for (const Vector2 point : outline)
                EXPECT_LE(std::abs(point.y), height / 2 + 0.001f) << height;
        }
    }
}

/// As when an answer from the server comes while a popup still bounces, and only a part of it is laid out.
TEST_F(Drawings, FollowThePopupAroundThem) {
    auto* popup = New<UICanvas>(nullptr);
    auto* plate = New<UICanvas>(popup);
    plate->SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    UIComponent* const parts[] = {plate, New<UIFittedTexture>(popup, New<Engine::Texture>(4, 4))};
    popup->Update();
    // Only the parts are laid out at this scale. A mesh fitted to the world now would be left at 1
    // / 1.25 = 0.8 when the popup is back at 1.
    TransformS::SetScale(popup->m_TC, 1.25f);
    for (UIComponent* part : parts)
        part->Update();
    TransformS::SetScale(popup->m_TC, 1);
    for (const UIComponent* part : parts) {
        const auto shown = EntityManager::GetComponentsByEntity<PrefabC>(part->m_entity);
        ASSERT_FALSE(shown.empty());
        for (const PrefabC* mesh : shown)
            EXPECT_EQ(mesh->p_object->WorldScale(), Vector3(1));
    }
}

TEST_F(Drawings, BackgroundsForScreens) {
    using H = UIDrawHandlers;
    CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
    auto* screen = New<UICanvas>(nullptr);
    float y = 1;
    for (const UIDrawDelegate& look :
         {UIDrawDelegate(&H::DarkBackgroundDrawhandler), UIDrawDelegate(&H::LighterDarkBackgroundDrawhandler),
          UIDrawDelegate(&H::BlackBackgroundDrawhandler), UIDrawDelegate(&H::RoundedListItemDrawHandler),
          UIDrawDelegate(&H::ThickOutlineDrawHandler)}) {
        Add<UICanvas>(
            screen, {.width = 150 * RelativeTo::World, .height = 45 * RelativeTo::World, .align = {0.1f, y}})
            ->SetDrawHandler(look);
        y -= 0.25f;
    }
    // Lines for those who build things.
    auto* lines = Add<UICanvas>(screen, {.width = 200 * RelativeTo::World, .align = {.x = 1}});
    screen->Update();
    const Engine::Camera* camera = lines->m_camera;
    DebugDraw::CreateBox(camera, lines->m_TC, {0, 90, 0}, 120, 60, true);
    DebugDraw::CreateCircle(camera, lines->m_TC, {-40, 10, 0}, 30, true);
    DebugDraw::CreateDashedCircle(camera, lines->m_TC, {40, 10, 0}, 30);
    DebugDraw::CreateDashedLine(camera, lines->m_TC, {-80, -50, 0}, {80, -60, 0});
    DebugDraw::CreateMesh(camera, lines->m_TC, Mesh::Quad(80, 40));
    EXPECT_TRUE(PictureTest::LooksLike("backgrounds"));

    // Has to come after the picture, since it removes what the DebugDraw calls above have added.
    DebugDraw::Clear(camera, lines->m_TC);
    EXPECT_TRUE(EntityManager::GetComponentsByEntity<PrefabC>(lines->m_entity).empty());
}

}  // namespace
