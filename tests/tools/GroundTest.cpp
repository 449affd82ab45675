/*
 * Checks painted ground from the single byte up to the finished picture. Brushes change a Mask of
 * densities, a tile cache turns the mask into outlines, and from these come front faces and belts;
 * the first tests call those steps directly and compare them with slow but simple geometry. The
 * later ones use the GroundTest fixture, where an AutoGeometryLayer does the same work on a
 * running field, with physics, props and drawing. There a change is painted first and looked at
 * after a Step, which gives the manager its turn to update. Layers are found through the manager's
 * shared list, so one left behind would count in whatever is asked of the manager next.
 */
#include <cmath>
#include <map>

#include "Long.h"
#include "base/Random.h"
#include "engine/Renderer.h"
#include "framework/ValueTypes.h"
#include "physics/ChipmunkProS.h"
#include "support/Framework.h"
#include "support/Picture.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ToolScene.h"
#include "tools/ground/Meshes.h"
#include "tools/ground/Props.h"

using namespace Corbeline;
using namespace ChipmunkProWrapper;

namespace {

using enum AGDrawMode;

// One unit is one sample, so a mask of 30 by 17 spans 0 to 30 and 0 to 17.
cpBB Whole(const Mask& mask) {
    return {0, 0, static_cast<float>(mask.width), static_cast<float>(mask.height)};
}

/// Strokes here and there, as editors paint them.
void PaintAnywhere(Mask& mask, Random& random) {
    for (int stroke = random.Range(1, 6); stroke > 0; --stroke) {
        const Brush brush(static_cast<float>(random.Range(4, 13)), random.Range(0, 4) == 0, 0.5f, 0.5f);
        // One of the values that Range gives takes ground away, the others add, so that paintings
        // don't end up empty.
        const AGDrawMode mode = random.Range(0, 3) == 0 ? SUB : ADD;
        Vector2 place(random.Range(0, mask.width), random.Range(0, mask.height));
        const Vector2 step(random.Range(-2, 3), random.Range(-2, 3));
        // Nothing keeps the six dabs on the field: a stroke that starts at 0 and steps by -2
        // leaves it at once, so Paint has to cut brushes off at the borders.
        for (int dab = 0; dab < 6; ++dab, place += step)
            Paint(mask, brush, place, mode, true);
    }
}

/// What the samples say that the outlines are made of: between them the ground's edge runs straight. Absent
/// where two solid ones lie across from each other: outlines may join them or not.
std::optional<bool> IsSolid(const Mask& mask, const cpBB& tile, Vector2 point) {
    // Has to agree with the 5 that CoverWhatIsSolid hands to the tile cache. With other cells the
    // edges expected here would bend in other places than those of the outlines.
    constexpr int kSamples = 5;
    // Lies between two bytes: 127 is empty and 128 is solid, so no sample sits right on the limit.
    // Only mixed values can.
    constexpr float kSolid = 127.5f;
    const auto density = [&](Vector2 at) {
        // Samples sit in the middle of their squares, hence the half: {3, 3} becomes {2.5, 2.5},
        // the mean of the samples 2 and 3 both ways. Beyond the outermost samples their values
        // simply go on.
        const Vector2 place = glm::clamp(at - 0.5f, Vector2(0), Vector2(mask.width - 1, mask.height - 1));
        const int x = static_cast<int>(place.x), y = static_cast<int>(place.y);
        // On the last column or row there is no neighbour to read. Its part is 0 there, so taking
        // the same sample twice doesn't change the result.
        const int right = std::min(x + 1, mask.width - 1), top = std::min(y + 1, mask.height - 1);
        const Vector2 part = place - glm::floor(place);
        return glm::mix(glm::mix<float>(mask.At(x, y), mask.At(right, y), part.x),
                        glm::mix<float>(mask.At(x, top), mask.At(right, top), part.x), part.y);
    };
    const float step = (tile.r - tile.l) / kSamples;
    // Lower left corner of the cell around the point. With a tile from 10 to 20 the step is 2, and
    // 13.5 falls in the cell that starts at 12.
    const Vector2 corner(tile.l, tile.b), low = corner + glm::floor((point - corner) / step) * step;
    const Vector2 corners[] = {low, low + Vector2(step, 0), low + step, low + Vector2(0, step)};
    // The solid part of the cell as a polygon. The corners are visited counterclockwise and each
    // crossing is added between its two corners, so the points come out in order and the polygon
    // is convex.
    std::vector<Vector2> solid;
    int crossings = 0;
    for (size_t i = 0; i < 4; ++i) {
        const Vector2 here = corners[i], next = corners[(i + 1) % 4];
        const float before = density(here), after = density(next);
        if (before >= kSolid) solid.push_back(here);
        // Also keeps the division below from a zero: values on different sides of the limit can't
        // be equal.
        if ((before >= kSolid) == (after >= kSolid)) continue;
        // From 200 to 100 the limit is met after 72.5 / 100 of the side.
        solid.push_back(glm::mix(here, next, (kSolid - before) / (after - before)));
        ++crossings;
    }
    // Every side is crossed only if solid and empty corners alternate. Both ways to join them are
    // right, so there is no answer.
    if (crossings == 4) return {};
    bool isInside = false;  // of what is more than a line
    // Inside means left of every side, which is enough for a convex polygon. An empty cell has no
    // sides and yields false, and so does one whose solid points all fall on one spot, since
    // nothing is truly left of them.
    for (size_t i = 0; i < solid.size(); ++i) {
        const Vector2 way = solid[(i + 1) % solid.size()] - solid[i], there = point - solid[i];
        const float left = way.x * there.y - way.y * there.x;
        if (left < 0) return false;
        isInside |= left > 0;
    }
    return isInside;
}

// Works for triangles of either winding: a point is outside as soon as it has one side to its left
// and another to its right. A point exactly on a side counts as right of it.
bool Covers(const Engine::Mesh& mesh, Vector2 point) {
    for (size_t i = 0; i + 2 < mesh.m_triangles.size(); i += 3) {
        bool isLeft = false, isRight = false;
        for (size_t corner = 0; corner < 3; ++corner) {
            const Vector2 a(mesh.m_positions[mesh.m_triangles[i + corner]]);
            const Vector2 b(mesh.m_positions[mesh.m_triangles[i + (corner + 1) % 3]]);
            const float side = (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
            (side > 0 ? isLeft : isRight) = true;
        }
        if (!isLeft || !isRight) return true;
    }
    return false;
}

}  // namespace

// Half sizes go to the even neighbour: 4.5 becomes 4 and 5.5 becomes 6, hence the 36 bytes. With
// an even width the middle is the sample at width / 2, here 3, and half of 255 is cut to 127.
TEST(BrushTest, IsStrongestInTheMiddle) {
    EXPECT_EQ(Brush(4.5f, false, 0.5f, 0.5f).m_width, 4);
    const Brush round(5.5f, false, 0.5f, 0.5f);
    ASSERT_EQ(round.m_bytes.size(), 36u);
    EXPECT_EQ(round.m_bytes[3 + 3 * 6], 127);
    EXPECT_EQ(round.m_bytes[0], 0);
    EXPECT_EQ(round.m_bytes[5 + 3 * 6], 84) << "2 of 3 away from the middle";
    // A square brush is full everywhere, whatever the two numbers after it are.
    EXPECT_EQ(Brush(3, true, 0.1f, 0.5f).m_bytes, Bytes(9, 255));
    EXPECT_TRUE(Brush(nullptr).m_bytes.empty());
}

TEST(MaskTest, TakesDabs) {
    Brush dot(1, true, 1, 1);
    // Each call starts from a new mask with the same value everywhere and a brush of one byte, so
    // the result depends on the arguments alone. It also checks that Paint reports a changed area
    // exactly when some byte differs, for instance none for weight 0.
    const auto paint = [&](uint8_t before, uint8_t weight, AGDrawMode mode, Vector2 place, bool soften) {
        Mask mask(6, 5);
        mask.bytes.assign(mask.bytes.size(), before);
        dot.m_bytes = {weight};
        const std::optional<cpBB> changed = Paint(mask, dot, place, mode, soften);
        EXPECT_EQ(changed.has_value(), mask.bytes != Bytes(30, before));
        return mask;
    };
    for (int weight = 0; weight < 256; ++weight)
        EXPECT_EQ(paint(0, static_cast<uint8_t>(weight), ADD, {3, 3}, false).At(2, 2), weight);
    // ADD fills a share of what is missing up to 255: 155 * 128 / 255 is 77.8, and 177.8 is cut to
    // 177. SUB takes a share of what is there: 51 is a fifth of 255, so 200 drops to 160.
    EXPECT_EQ(paint(100, 128, ADD, {3, 3}, false).At(2, 2), 177);
    EXPECT_EQ(paint(200, 255, SUB, {3, 3}, false).At(2, 2), 0);
    EXPECT_EQ(paint(200, 51, SUB, {3, 3}, false).At(2, 2), 160);
    EXPECT_EQ(paint(0, 200, ADD, {3, 3}, true).At(2, 2), 200) << "right in the middle of its square";
    // Off the middle, a softened dab is shared between neighbours, three quarters here and one
    // quarter there. Together they still make 200.
    const Mask soft = paint(0, 200, ADD, {2.5f, 3}, true);
    EXPECT_EQ(soft.At(2, 2), 150);
    EXPECT_EQ(soft.At(1, 2), 50);
    // The first two places are within the field's 6 by 5 units, yet this brush reaches no sample
    // from them either.
    for (const Vector2 outside :
         {Vector2(1, 3), Vector2(3, 1), Vector2(-9, 3), Vector2(6.6f, 3), Vector2(3, 99)})
        EXPECT_EQ(paint(0, 255, ADD, outside, false), Mask(6, 5));
}

TEST(MaskTest, StaysInTheMiddleOfOtherFields) {
    Random random(3);
    Mask mask(28, 16);
    PaintAnywhere(mask, random);
    // A mark in the last corner, to see how far the content moves.
    mask.bytes.back() = 99;
    const Mask large = Centred(mask, 51, 29);
    // The free space is 23 by 13, and its odd unit goes to the far side: 11 before and 12 after, 6
    // below and 7 above. The way back has to round alike, or the content would come back shifted
    // by one.
    EXPECT_EQ(large.At(11 + 27, 6 + 15), 99);
    EXPECT_EQ(Centred(large, 28, 16), mask);
}

TEST(GroundOutlines, CoverWhatIsSolid) {
    // Mostly sizes that tiles of 10 don't divide evenly, and one field smaller than any tile.
    constexpr IntVector2 kFields[] = {{30, 17}, {28, 16}, {51, 29}, {10, 10}, {1, 1}, {7, 33}};
    Random random(1);
    for (int painting = 0; painting < WholeOrShort(1000, 100); ++painting) {
        SCOPED_TRACE(painting);
        const IntVector2 field = kFields[painting % 6];
        Mask mask(field.x, field.y);
        if (painting % 10 == 9) {
            PregenerateRandomGround(mask, static_cast<float>(painting));
        } else {
            PaintAnywhere(mask, random);
        }
        // The area between the outermost samples, which sit half a unit inside the field. For the
        // field of 1 by 1 it shrinks to a point. Then follow the side of a tile and the samples
        // along it.
        AutoGeometryWrapper::BasicTileCache cache(
            mask.bytes, mask.width,
            {0.5f, 0.5f, static_cast<float>(field.x) - 0.5f, static_cast<float>(field.y) - 0.5f}, 10, 5);
        cache.SetMarchProperties(false, 0.1f);
        cache.EnsureRect(Whole(mask));
        for (const CachedTile* tile : cache.TakeDirtyTiles()) {
            const Ref<Engine::Mesh> face =
                FrontFace(CloseOutlines(*tile), Vector2(0), Vector2(field.x, field.y));
            int wrong = 0;
            for (int i = 0; i < 100; ++i) {
                // A grid of 10 by 10 points over the tile. The fractions keep them off the borders
                // of the cells, where a point would belong to two of them.
                const Vector2 point(tile->bounds.l + 0.53f + static_cast<float>(i % 10),
                                    tile->bounds.b + 0.47f + static_cast<float>(i / 10));
                const bool isCovered = face && Covers(*face, point);
                // A tile without ground may have no face, which covers nothing. Where IsSolid has
                // no answer, the mesh is taken at its word and can't be wrong.
                wrong += IsSolid(mask, tile->bounds, point).value_or(isCovered) != isCovered;
            }
            EXPECT_LE(wrong, 10) << tile->bounds.ToString();
        }
        EndFrame();
    }
}

TEST(GroundBelts, FollowTheEdge) {
    using enum AutoGeometryBeltStyle;
    const AgPolygon line{{{0, 0}, {4, 0}, {8, 0}, {12, 0}}, {{0, 1}, {0, 1}, {0, 1}, {0, 1}}};
    // A closed outline repeats its first point at the end, so four corners take five points.
    const AgPolygon square{
        {{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}}, {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {-1, 0}}, true};
    // Each outline point gives two vertices, so the line has 8 for 3 quads. Hard corners share
    // nothing between quads: 4 quads of 4 vertices make 16. Soft ones share, and the repeated
    // point adds none, which leaves 8.
    const struct {
        const char* name;
        const AgPolygon& outline;
        AutoGeometryBeltStyle style;
        float hardAngle;
        size_t vertices, quads;
        Vector3 away;  ///< from the first vertex
    } kCases[] = {
        {"down", line, Ground, 5, 8, 3, {0, 0, 2}},
        {"up", line, Wall, 5, 8, 3, {0, 0, -2}},
        {"flat", line, Fan, 5, 8, 3, {0, 2, 0.2f}},
        {"hard corners", square, Ground, 5, 16, 4, {0, 0, 2}},
        {"soft corners", square, Ground, 180, 8, 4, {0, 0, 2}},
        {"flat ones have no hard corners", square, Fan, 5, 8, 4, {-2, 0, 0.2f}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        AutoGeometryElement* kind = New<AutoGeometryElement>();
        kind->m_beltStyle = c.style;
        kind->m_beltHardEdgeAngle = c.hardAngle;
        Engine::Mesh* mesh = New<Engine::Mesh>();
        AddBelt(*mesh, c.outline, *kind, {1, 1});
        ASSERT_EQ(mesh->m_positions.size(), c.vertices);
        EXPECT_EQ(mesh->m_triangles.size(), 6 * c.quads);
        // The last argument of AddBelt is taken off every position, so the outline's {0, 0} lands
        // on {-1, -1}.
        EXPECT_EQ(mesh->m_positions[0], Vector3(-1, -1, 0));
        EXPECT_EQ(mesh->m_positions[1] - mesh->m_positions[0], c.away);
        for (size_t i = 0; i < mesh->m_triangles.size(); i += 6) {
            // The first and third index of a quad lie along the outline. All sides of both
            // outlines are 4 long, whereas a quad between the repeated point and the first would
            // have length 0.
            const Vector3 along =
                mesh->m_positions[mesh->m_triangles[i + 2]] - mesh->m_positions[mesh->m_triangles[i]];
            EXPECT_EQ(glm::length(along), 4) << "no face joins a corner to itself";
        }
    }
    EndFrame();
}

// --- On the field

namespace {

// A field with physics but no gravity, on which layers are made, painted and stepped. Tests that
// need things to fall set gravity themselves.
class GroundTest : public ScreenTest {
  protected:
    // The constructor runs before SetUp, so ScreenTest::SetUp already finds this size.
    GroundTest() {
        m_screenWidth = 800;
        m_screenHeight = 400;
    }
    void SetUp() override {
        ScreenTest::SetUp();
        ChipmunkProS::Initialize();
        ucpSpaceSetGravity(Vector2(0));
    }
    void TearDown() override {
        // Takes care of layers that a test keeps or leaves behind when an ASSERT ends it early. It
        // relies on Destroy taking the layer off the list, and has to come before the screen and
        // the physics are shut down.
        while (!AutoGeometryManager::m_layers.empty())
            AutoGeometryManager::m_layers.back()->Destroy();
        ScreenTest::TearDown();
        ChipmunkProS::Shutdown();
        EndFrame();
    }
    void DuringStates() override {
        // The ground goes first, so that the physics of the same tick works with what this update
        // left.
        AutoGeometryManager::Update();
        ChipmunkProS::Update(Main::m_dt);
    }

    /// All that stands on the field, by its place.
    static auto Shown() {
        // Sorted by place and name, so the order of objects in the scene doesn't matter when two
        // states are compared. The vertices are copied and outlive their meshes. Two meshes with
        // the same place and name would count as one.
        std::map<std::tuple<float, float, std::string>,
                 std::pair<std::vector<Vector3>, std::vector<uint32_t>>>
            shown;
        for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots()) {
            for (const Engine::MeshRenderer* renderer : root->FindAll<Engine::MeshRenderer>(false)) {
                const Engine::Mesh* mesh = renderer->GetMesh();
                const Vector3 place = renderer->Owner()->Position();
                if (mesh && mesh->Name().starts_with("Ground"))
                    shown[{place.x, place.y, mesh->Name()}] = {mesh->m_positions, mesh->m_triangles};
            }
        }
        return shown;
    }
};

}  // namespace

TEST_F(GroundTest, LooksTheSameWhetherItWasPaintedOrRead) {
    Random random(2);
    for (int painting = 0; painting < WholeOrShort(200, 20); ++painting) {
        SCOPED_TRACE(painting);
        Ref<AutoGeometryLayer> painted = New<AutoGeometryLayer>(New<AutoGeometryElement>(), Mask(51, 29));
        for (int dab = 0; dab < 40; ++dab) {
            // Layers are centred on the origin, so a field of 51 by 29 reaches from -25.5 to 25.5
            // and from -14.5 to 14.5.
            const Vector2 place(random.Range(-26, 26), random.Range(-15, 15));
            painted->PaintWithBrush(Brush(static_cast<float>(random.Range(4, 9)), false, 0.9f, 0.5f), place,
                                    dab % 4 == 3 ? SUB : ADD, true);
            // Stepping only now and then lets some updates take one dab and others several, and
            // the final ground must not depend on that.
            if (dab % 3 == 0) Step();
        }
        Step();
        const auto before = Shown();
        // Without this, two empty fields would pass as equal.
        EXPECT_GT(before.size(), 4u);
        const Mask mask = painted->GetMask();
        painted->Destroy();
        Step();
        // Leftovers of the painted layer would mix with the meshes of the one that is read.
        EXPECT_TRUE(Shown().empty());
        Ref<AutoGeometryLayer> read = New<AutoGeometryLayer>(New<AutoGeometryElement>(), mask);
        Step();
        EXPECT_TRUE(Shown() == before);
        read->Destroy();
        Step();
    }
}

TEST_F(GroundTest, MirroredGroundHasMirroredEdges) {
    // Even and odd widths, so that the middle and the borders fall on different places within the
    // tiles.
    for (int width = 20; width < 45; ++width) {
        SCOPED_TRACE(width);
        Mask mask(width, 17);
        Paint(mask, Brush(6, false, 1, 0.8f), Vector2(width, 17) * 0.5f, ADD, true);
        const Mask mirrored = Mirrored(mask);
        // The larger of each sample and its mirror image makes the mask exactly symmetric, even
        // where the brush can't sit right in the middle. Mirrored gave a mask of its own, so
        // samples changed here aren't read again.
        for (size_t i = 0; i < mask.bytes.size(); ++i)
            mask.bytes[i] = std::max(mask.bytes[i], mirrored.bytes[i]);
        Ref<AutoGeometryLayer> rock = New<AutoGeometryLayer>(New<AutoGeometryElement>(), mask);
        float left = 0, right = 0;
        // There is no Step before this: a new layer has to show its ground at once.
        for (const auto& [place, mesh] : Shown()) {
            for (const Vector3 vertex : mesh.first) {
                // Vertices are relative to their object, so its place is added before tiles are
                // compared.
                left = std::min(left, vertex.x + std::get<0>(place));
                right = std::max(right, vertex.x + std::get<0>(place));
            }
        }
        EXPECT_GT(right, 2);
        EXPECT_NEAR(-left, right, 0.1f);
        rock->Destroy();
        Step();
    }
}

TEST_F(GroundTest, GoesBackToWhatItWas) {
    Random random(5);
    Mask mask(51, 29);
    PaintAnywhere(mask, random);
    Ref<AutoGeometryLayer> layer = New<AutoGeometryLayer>(New<AutoGeometryElement>(), mask);
    Step();
    const auto before = Shown();
    // No Step in between, so all these changes are still waiting when they are reverted.
    for (int dab = 0; dab < 30; ++dab)
        layer->PaintWithBrush(Brush(9, true, 1, 1), {random.Range(-26, 26), random.Range(-15, 15)},
                              dab % 2 ? SUB : ADD, false);
    // Makes sure that there is something to revert.
    EXPECT_NE(layer->GetMask(), mask);
    layer->RevertAllDirtyTiles(mask);
    EXPECT_EQ(layer->GetMask(), mask);
    Step();
    EXPECT_TRUE(Shown() == before);
}

TEST_F(GroundTest, TheMostSolidGroundCountsWhereTwoMeet) {
    const auto add = [](uint8_t value) {
        Mask mask(10, 10);
        // On a field of 10 by 10 around the origin, sample 5 covers 0 to 1, so its middle is
        // kPlace. kBeside is the middle of the next square, which stays 0.
        mask.bytes[mask.IndexOf(5, 5)] = value;
        return New<AutoGeometryLayer>(New<AutoGeometryElement>(), mask);
    };
    // The larger value wins and the first layer wins a tie. 127 is not found even with tolerance
    // 0, as it is below half, and a tolerance of 220 rules out 210 too.
    const struct {
        uint8_t first, second, tolerance;
        int found;  ///< -1 for none
    } kCases[] = {
        {200, 100, 0, 0}, {130, 130, 0, 0}, {130, 131, 0, 1}, {120, 127, 0, -1}, {200, 210, 220, -1}};
    constexpr Vector2 kPlace(0.5f, 0.5f), kBeside(1.5f, 0.5f);
    for (const auto& c : kCases) {
        const Ref<AutoGeometryLayer> layers[] = {add(c.first), add(c.second)};
        const AutoGeometryLayer* found = AutoGeometryManager::GetLayerAtWorldPos(kPlace, c.tolerance);
        EXPECT_EQ(found, c.found < 0 ? nullptr : layers[c.found].Get()) << +c.first << " " << +c.second;
        // The layer that asks is left out: with 200 and 100 the answer is 100, not 200.
        EXPECT_EQ(AutoGeometryManager::GetBiggestValueFromLayers(layers[0], kPlace), c.second);
        // This asks for less than the search above: 120 is inside too, though no layer is found
        // there.
        EXPECT_TRUE(layers[0]->PointInsideGround(kPlace));
        EXPECT_FALSE(layers[0]->PointInsideGround(kBeside));
        for (const Ref<AutoGeometryLayer>& layer : layers)
            layer->Destroy();
    }
}

/// The other one leaves 155 of a square.
TEST_F(GroundTest, DoesNotPileUpOnOthers) {
    using enum LookupUpdateMode;
    constexpr Vector2 kShared(0.5f, 0.5f), kFree(1.5f, 0.5f);
    Mask hill(10, 10);
    hill.bytes[hill.IndexOf(5, 5)] = 100;
    const Ref<AutoGeometryLayer> own = New<AutoGeometryLayer>(New<AutoGeometryElement>(), Mask(10, 10)),
                                 other = New<AutoGeometryLayer>(New<AutoGeometryElement>(), hill);
    // The table has to be brought up to date before the dab, which is limited by it. The brush is
    // wide enough to reach both squares from kFree.
    const auto painted = [&](LookupUpdateMode mode) {
        AutoGeometryManager::UpdateMaxValueLookupTable(own, mode);
        own->PaintWithBrush(Brush(4, true, 1, 1), kFree, ADD, false);
        return own->ReadDataFromWorldPos(kShared);
    };
    EXPECT_EQ(painted(LEVEL_LOADED), 155);
    EXPECT_EQ(own->ReadDataFromWorldPos(kFree), 255);
    // A second full dab adds nothing to the 155. After NEW_LEVEL the other layer no longer limits
    // it and the square fills up.
    EXPECT_EQ(painted(IN_EDITOR), 155);
    EXPECT_EQ(painted(NEW_LEVEL), 255);
    own->Destroy();
    other->Destroy();
}

TEST_F(GroundTest, BallsRollFromTileToTile) {
    Mask mask(140, 45);
    const auto height = [](float x) { return 38 - x * 0.25f; };
    for (int y = 0; y < mask.height; ++y) {
        for (int x = 0; x < mask.width; ++x) {
            // How far the middle of the sample lies below the slope. The density rises over 4
            // units, from 0 at 2 above it to 255 at 2 below, and is half on the line. Such an even
            // ramp gives a straight edge, so any jolt comes from the joints.
            const float above = height(static_cast<float>(x) + 0.5f) - static_cast<float>(y) - 0.5f;
            mask.bytes[mask.IndexOf(x, y)] =
                static_cast<uint8_t>(std::clamp(above / 4 + 0.5f, 0.0f, 1.0f) * 255);
        }
    }
    Ref<AutoGeometryLayer> hill = New<AutoGeometryLayer>(New<AutoGeometryElement>(), mask);
    ucpSpaceSetGravity({0, -10});
    const Vector2 along = glm::normalize(Vector2(4, -1)), up(-along.y, along.x);
    constexpr float kRadius = 1;
    // Taking off half the field turns mask places into world places: {5, 36.75} becomes {-65,
    // 14.25}. Hops are measured from here, so the ball has to start at the height at which it
    // rolls.
    const Vector2 start = Vector2(5, height(5)) - Vector2(70, 22.5f) + up * (1 + kRadius);
    TransformC* tc = TransformS::AddComponent(EntityManager::AddEntity(), Vector3(start, 0));
    const ChipmunkBodyC* ball = ChipmunkProS::AddDynamicBody(
        tc, {ucpCircleShape(kRadius, {.categories = 0x101, .mass = 1, .friction = 0.5f})});
    Vector2 last(0);
    float largestJolt = 0, largestHop = 0, farthest = 0;
    // The limit ends the test if the ball gets stuck. 110 units along the slope end well before
    // the hill does.
    for (int tick = 0; tick < 1200 && farthest < 110; ++tick) {
        Step();
        const Vector2 speed = ucpBodyGetVel(ball->body), way = ucpBodyGetPos(ball->body) - start;
        // Rolling changes the speed along the slope only, so a change across it is a bump. The
        // first ticks are left out while the ball settles.
        if (tick > 30) largestJolt = std::max(largestJolt, std::abs(glm::dot(speed - last, up)));
        largestHop = std::max(largestHop, std::abs(glm::dot(way, up)));
        farthest = glm::dot(way, along);
        last = speed;
    }
    EXPECT_GE(farthest, 110) << "ten tiles";
    EXPECT_LT(largestJolt, 0.3f);
    EXPECT_LT(largestHop, 0.3f);
}

TEST_F(GroundTest, ThingsStandOnItUntilItsTileIsPainted) {
    AddToolComponents();
    // The bush takes two numbers of the choice, the ghost none and the stone the next one. An
    // entry without settings takes none either.
    constexpr std::string_view kLibrary = R"({
        "components": [{"class": "AGPropStorage", "props": ["Bush", "Ghost", "Stone", "Nothing"]}],
        "children": [
            {"name": "Bush", "active": false, "components": [{"class": "AGPropSettings", "probability": 2}]},
            {"name": "Ghost", "active": false, "components": [{"class": "AGPropSettings", "probability": 0}]},
            {"name": "Stone", "active": false, "components": [{"class": "AGPropSettings", "radius": 1}]},
            {"name": "Nothing", "active": false}
        ]})";
    const Ref<Engine::ObjectTemplate> library = Engine::Resources::Read<Engine::ObjectTemplate>(
        {"props/all", ".template", Bytes(kLibrary.begin(), kLibrary.end())});
    Engine::Resources::Keep(Engine::ObjectTemplate::kTypeName, "props/all", library);
    auto* kind = New<AutoGeometryElement>();
    kind->m_beltPropStorageName = "props/all";
    Ref<AutoGeometryLayer> layer = New<AutoGeometryLayer>(kind, Mask(30, 17));
    layer->PaintWithBrush(Brush(8, true, 1, 1), {0, 0}, ADD, false);
    Step();
    // The square around the origin doesn't reach this tile, so it has no props.
    EXPECT_FALSE(layer->PropsAt({13, -7}));
    AutoGeometryProps* props = layer->PropsAt({0, 0});
    ASSERT_TRUE(props);

    const auto stones = [] {
        // Collects props of every kind, so a single one found also means that no bush was placed.
        std::vector<const Engine::SceneObject*> found;
        for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots())
            for (const AGPropSettings* settings : root->FindAll<AGPropSettings>(false))
                found.push_back(settings->Owner());
        return found;
    };
    const auto meets = [] {
        ucpPointQueryInfo found;
        // A negative distance means that the point is inside a shape. The middle of a stone of
        // radius 1 is deeper than half a unit.
        return ucpSpacePointQueryNearest({1, 0}, 0.5f, {0, 1, 1}, found) && found.distance < -0.5f;
    };
    EXPECT_TRUE(props->AddTestProp({1, 0, 0}, {0, 1, 0}, 2)) << "behind the bush, which counts twice";
    // 0 and 1 are the bush and 2 is the stone, so 3 is past the end.
    EXPECT_FALSE(props->AddTestProp({1, 0, 0}, {0, 1, 0}, 3));
    Step();
    ASSERT_EQ(stones().size(), 1u);
    EXPECT_TRUE(stones()[0]->Name().starts_with("Stone"));
    EXPECT_EQ(stones()[0]->Position(), Vector3(1, 0, -90));
    EXPECT_TRUE(meets());
    // The dab covers about 1 to 5 both ways and misses the middle of the stone at {1, 0}. The
    // stone goes because its tile was painted, not because its ground is gone.
    layer->PaintWithBrush(Brush(4, true, 1, 1), {3, 3}, SUB, false);
    Step(2);
    EXPECT_TRUE(stones().empty());
    EXPECT_FALSE(meets());
}

namespace {

// Belts of this style run towards larger z, away from the camera of the picture below; those of
// Raised come towards it.
struct Sunken final : AutoGeometryElement {
    Sunken() { m_beltStyle = AutoGeometryBeltStyle::Ground; }
};
struct Raised final : AutoGeometryElement {
    Raised() { m_beltStyle = AutoGeometryBeltStyle::Wall; }
};

}  // namespace

TEST_F(GroundTest, ShowsHillsCavesAndIslands) {
    Engine::Camera* camera = CameraS::m_mainCamera;
    camera->m_background = {0.45f, 0.6f, 0.3f, 1};
    // Only with perspective do belts that run straight along z show up in the picture.
    camera->m_orthographic = false;
    camera->m_fieldOfView = 40;
    camera->Owner()->SetPosition({0, 0, -52});
    int third = 0;
    for (AutoGeometryElement* kind :
         {static_cast<AutoGeometryElement*>(New<Sunken>()), static_cast<AutoGeometryElement*>(New<Raised>()),
          New<AutoGeometryElement>()}) {
        Mask mask(60, 44);
        // The three hills stand side by side at 10.5, 30 and 49.5, each in a mask of its own.
        const Vector2 middle(10.5f + 19.5f * static_cast<float>(third++), 22);
        for (int y = 0; y < mask.height; ++y) {
            for (int x = 0; x < mask.width; ++x) {
                const Vector2 way = Vector2(x, y) + 0.5f - middle;
                const float away = glm::length(way * Vector2(1, 0.8f));
                // Solid up to 8.5 from the middle, except for a ring between 2.5 and 5.5: a hill
                // with a cave and an island in it. At 7 the density is 1.5, which gives 255; at 4
                // it is -1.5, which gives 0.
                const float density = std::min(8.5f - away, std::max(away - 5.5f, 2.5f - away));
                mask.bytes[mask.IndexOf(x, y)] =
                    static_cast<uint8_t>(std::clamp(density * 0.5f + 0.5f, 0.0f, 1.0f) * 255);
            }
        }
        New<AutoGeometryLayer>(kind, mask);
    }
    Step(4);
    EXPECT_TRUE(PictureTest::LooksLike("ground"));
}
