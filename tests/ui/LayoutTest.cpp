/*
 * Checks how components get size and place from parent, screen and their own other side. Tests
 * build a small tree, call Update on its root and compare the result, often as the text of
 * PlaceOf: centre x, centre y, width, height. The origin is the middle of the screen and y points
 * up. Further tests cover sizes that would depend on themselves, the safe area, values scaled by
 * aspect ratio, the extent of a canvas and changes made through the helper on the scene object.
 */
#include "base/Guard.h"
#include "engine/Platform.h"
#include "ui/UITest.h"
#include "ui/core/UIComponentHelper.h"

using enum RelativeTo;

namespace {

class Layout : public UITest {
  protected:
    static void SetScreen(int width, int height) {
        UIManager::ScreenWidth = width;
        UIManager::ScreenHeight = height;
    }
};

TEST_F(Layout, MeasuresAndAlignsBetweenTheParentsMargins) {
    SetScreen(1920, 1080);
    auto* root = New<UIComponent>(nullptr);
    root->SetMargins();
    auto* child =
        Add<UIComponent>(root, {.width = 0.5 * ParentWidth, .height = 0.5 * ParentWidth, .align = {0, 1}});
    root->Update();
    // The default margin is 0.02 of the shorter side, 1080. That leaves 1920 - 43.2 = 1876.8
    // across, and half of it is 938.4 for both width and height.
    EXPECT_FLOAT_EQ(root->m_actualMargins.l, 21.6f);
    EXPECT_FLOAT_EQ(child->m_actualWidth, 938.4f);
    EXPECT_FLOAT_EQ(child->m_actualHeight, 938.4f);
    const Vector3 place = child->m_TC->transform->LocalPosition();
    // Left aligned, the centre is at -960 + 21.6 + 469.2 = -469.2. Top aligned, it is at 540 -
    // 21.6 - 469.2 = 49.2.
    EXPECT_NEAR(place.x, -469.2f, 1e-3f);
    EXPECT_NEAR(place.y, 49.2f, 1e-3f);
    EXPECT_EQ(place.z, -1);
}

/// In a parent of 200 x 100 in the middle of the screen, with margins of 30 left, 10 right and 20 below.
TEST_F(Layout, TakesSharesOfWhatIsAskedFor) {
    // The margins leave x from -70 to 90 and y from -30 to 50, an area of 160 x 80 around (10,
    // 10). Shares of the parent, alignment and offsets count within it: the last case moves down
    // by half of 80, from 10 to -30.
    const struct {
        const char* what;
        UIPlace place;
        const char* expected;
    } cases[] = {
        {"nothing", {}, "10 10 160 80"},
        {"the parent's whole size", {.ignoreParentMargins = true}, "0 0 200 100"},
        {"a square as high as the parent", {.width = 1 * OwnHeight}, "10 10 80 80"},
        {"half as high as wide", {.width = 60 * World, .height = 0.5 * OwnWidth}, "10 10 60 30"},
        {"pixels", {.width = 20 * World, .height = 10 * World, .align = {0, 0}}, "-60 -25 20 10"},
        {"the screen",
         {.width = 0.1 * ScreenWidth, .height = 0.1 * ScreenHeight, .align = {.x = 1}},
         "70 10 40 30"},
        {"its sides",
         {.width = 0.1 * ScreenShortest, .height = 0.1 * ScreenLongest, .align = {.y = 1}},
         "10 30 30 40"},
        {"their average", {.width = 0.1 * ScreenAverage, .height = 1 * OwnWidth}, "10 10 35 35"},
        {"siblings, outside of a list", {.width = 1 * Siblings}, "10 10 0 80"},
        {"a place beside itself",
         {.width = 20 * World, .height = 10 * World, .offset = {1 * OwnWidth, -0.5 * ParentHeight}},
         "30 -30 20 10"},
    };
    for (const auto& [what, place, expected] : cases) {
        auto* parent = New<UIComponent>(nullptr);
        // Margins are given as left, right, top, bottom, unlike cpBB, which runs left, bottom,
        // right, top.
        parent->Place({.width = 200 * World, .height = 100 * World, .margins = {30, 10, 0, 20, World}});
        auto* child = Add<UIComponent>(parent, place);
        parent->Update();
        EXPECT_EQ(PlaceOf(child), expected) << what;
    }
}

TEST_F(Layout, NeverLetsASizeWaitForItself) {
    auto* root = New<UIComponent>(nullptr);
    auto* child = New<UIComponent>(root);
    child->SetWidth(1, OwnWidth);
    // A width measured by itself falls back to the screen's width.
    EXPECT_EQ(child->m_widthRelativeTo, ScreenWidth);
    child->SetHeight(1, OwnWidth);
    child->SetWidth(1, OwnHeight);
    // When each side would be measured by the other, the newer setting stands and the older falls
    // back to the screen.
    EXPECT_EQ(child->m_heightRelativeTo, ScreenHeight);
    child->SetHeight(1, OwnWidth);
    EXPECT_EQ(child->m_widthRelativeTo, ScreenWidth);
    root->SetSize(1, 1, ParentHeight);
    // A root has no parent to measure, so its width goes by the screen's height, while the height
    // keeps its setting.
    EXPECT_EQ(root->m_widthRelativeTo, ScreenHeight);
    EXPECT_EQ(root->m_heightRelativeTo, ParentHeight) << "counts once the root gets a parent";
}

TEST_F(Layout, KeepsTheNotchFree) {
    // Puts the platform's values back when the test ends, as Info is shared and changed in place
    // below.
    const ScopedValue<Engine::PlatformInfo> device(Engine::Platform::Info(), Engine::Platform::Info());
    Engine::PlatformInfo& info = Engine::Platform::Info();
    auto* root = New<UIComponent>(nullptr);
    info.safeArea = {0, 0, 400, 300};
    root->AdjustMarginsForNotch(0.1f);
    EXPECT_EQ(root->m_margins, cpBB(0)) << "there is none";
    EXPECT_NEAR(UIManager::DefaultXOffSet(), 0.0175f, 1e-6f);

    // The safe area is given by its edges, so 30 of 400 are lost on either side. That share,
    // 0.075, is added to the usual offset of 0.0175. The margin itself goes only to the right in
    // this orientation.
    info.safeArea = {30, 0, 370, 300};
    info.orientation = Engine::ScreenOrientation::LandscapeRight;
    root->AdjustMarginsForNotch(0.1f);
    EXPECT_EQ(root->m_margins, cpBB(0, 0, 0.1f, 0));
    EXPECT_NEAR(UIManager::DefaultXOffSet(), 0.0925f, 1e-6f);
}

TEST_F(Layout, FitsValuesToTheScreensForm) {
    // The first pair of functions reaches 10 at 4:3 and 20 at 19:9. At 16:9 that is 10 + 10 *
    // 0.444 / 0.778 = 15.714. The third reaches 20 at 16:9 already. The points given to the
    // parabola lie on the square of the ratio, so 19:9 gives 2.111 squared, 4.457.
    const struct {
        int width, height;
        float clamped, unclamped, to16by9, two, three, parabola;
    } cases[] = {
        {1000, 1000, 10, 5.714f, 10, 1, 1, 1},
        {1200, 900, 10, 10, 10, 1.333f, 1.333f, 1.778f},
        {1600, 900, 15.714f, 15.714f, 20, 1.778f, 1.778f, 3.160f},
        {1900, 900, 20, 20, 20, 2, 2.333f, 4.457f},
        {3000, 1000, 20, 31.429f, 20, 2, 5, 9},
    };
    for (const auto& [width, height, clamped, unclamped, to16by9, two, three, parabola] : cases) {
        SCOPED_TRACE(width);
        SetScreen(width, height);
        EXPECT_NEAR(UIManager::ScaleValueByAspectRatio(10, 20), clamped, 1e-3f);
        EXPECT_NEAR(UIManager::ScaleValueByAspectRatioUnclamped(10, 20), unclamped, 1e-3f);
        EXPECT_NEAR(UIManager::ScaleValueTo16by9DownFromTallerAspectRatios(10, 20), to16by9, 1e-3f);
        EXPECT_NEAR(UIManager::ScaleValueByAspectRatioTwoReferencePoints({1, 2}, {1, 2}), two, 1e-3f);
        EXPECT_NEAR(UIManager::ScaleValueByAspectRatioThreeReferencePoints({1, 2, 3}, {1, 2, 5}), three,
                    1e-3f);
        EXPECT_NEAR(UIManager::ScaleValueByAspectRatioParabola({1, 2, 3}, {1, 4, 9}), parabola, 1e-3f);
    }
    SetScreen(2000, 1000);
    // Both reference ratios are equal, which leaves no span to divide by; the first value is
    // returned.
    EXPECT_EQ(UIManager::ScaleValueByAspectRatioTwoReferencePoints({1.5f, 1.5f}, {3, 4}), 3);
}

TEST_F(Layout, MeasuresWhatStandsOnACanvas) {
    auto* canvas = New<UICanvas>(nullptr);
    canvas->Update();
    // An empty canvas reports a negative width, not zero, with its centre at 0.
    EXPECT_EQ(canvas->m_contentWidth, -199998);
    EXPECT_EQ(canvas->m_contentCenterX, 0);
    Add<UIComponent>(canvas, {.width = 10 * World, .height = 10 * World});
    Add<UIComponent>(canvas, {.width = 20 * World, .height = 10 * World, .offset = {100, 0, World}});
    // A rogue component is left out of the measure, or this one would widen the content by a whole
    // screen.
    Add<UIComponent>(canvas, {.offset = {1, 0, ScreenWidth}})->SetRogue();
    TransformS::SetScale(canvas->m_TC, 0.5f);
    canvas->Update();
    // The two counted children reach from -5 to 5 and from 90 to 110, so the content spans -5 to
    // 110: 115 wide with its middle at 52.5. The canvas's own scale of 0.5 does not enter.
    EXPECT_EQ(canvas->m_contentWidth, 115);
    EXPECT_EQ(canvas->m_contentCenterX, 52.5f);
    EXPECT_EQ(canvas->m_TC->transform->LocalScale(), Vector3(0.5f)) << "it goes on popping up";
}

TEST_F(Layout, TellsWhereAComponentIsOnTheScreen) {
    auto* root = New<UIComponent>(nullptr);
    auto* child =
        Add<UIComponent>(root, {.width = 0.5 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 1}});
    root->Update();
    const Rect expected{0.5f, 0.25f, 0.5f, 0.5f};
    EXPECT_EQ(child->GetUVRect(), expected);
    EXPECT_EQ(child->GetRectInScreenSpace(), expected);
    child->Place({.width = 0.25 * ParentWidth});
    root->Update();
    EXPECT_EQ(child->GetUVRect(), (Rect{0.5f, 0.25f, 0.25f, 0.5f})) << "a texture stays where it was";
    // The child now covers 0.75 to 1 across. With the flag the corner is taken from there and x is
    // doubled: 0.75 becomes 1.5 and the width 0.25 becomes 0.5. Without it, the corner from the
    // first call is kept.
    EXPECT_EQ(child->GetUVRect(2, 1, true), (Rect{1.5f, 0.25f, 0.5f, 0.5f}));
}

TEST_F(Layout, CanBeChangedOnTheSceneObject) {
    // Helpers exist only while this switch is on, so it must be set before the components are
    // made.
    const ScopedValue<bool> helpers(UIComponent::USE_HELPERS, true);
    auto* root = New<UIComponent>(nullptr);
    auto* child = Add<UIComponent>(root, {.width = 0.5 * ParentWidth, .margins = {1, 2, 3, 4, World}});
    root->Update();
    auto* helper = child->m_TC->transform->Find<UIComponentHelper>();
    EXPECT_EQ(helper->m_width, 0.5f);
    EXPECT_EQ(helper->m_marginTop, 3);
    helper->m_width = 0.25f;
    helper->m_horizontalAlign = 0;
    helper->UpdateUIRoot();
    // A quarter of 400 is 100, and left aligned its centre is at -200 + 50 = -150. The child's own
    // margins do not move it; they count for what stands inside it.
    EXPECT_EQ(PlaceOf(child), "-150 0 100 300");
}

}  // namespace
