/*
 * Sends touches, wheel turns and scroll calls to scrollable canvases and checks where the content
 * comes to rest. The main fixture nests a list of 500 rows in a page that scrolls too, so several
 * tests ask which of the two moves. A scroll position rests between 0 at the begin and 1 at the
 * end, and the tests let frames pass before they measure. Others cover a map that moves and zooms
 * both ways, and cells that are filled late.
 */
#include "engine/Input.h"
#include "engine/Pointer.h"
#include "ui/UITest.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/WhenSeen.h"

using namespace Corbeline;
using enum RelativeTo;

namespace {

/// A long list in a page that scrolls itself.
class Scrolling : public UITest {
  protected:
    Scrolling() {
        m_screenWidth = 800;
        m_screenHeight = 450;
    }
    void SetUp() override {
        UITest::SetUp();
        // On a screen 450 high, a title of 150, the list's window of 300 and 300 more make a page
        // of 750. At first the title thus fills 300 to 450 and the list 0 to 300, which is why the
        // tests touch at 370 and 100.
        m_page = New<UIScrollableCanvas>(nullptr);
        auto* sections = New<UIVerticalList>(m_page);
        Add<UICTextFitted>(sections, {.width = 600 * World, .height = 150 * World}, "Treasury",
                           UIConfig::GetBodyFontData());
        m_list = Add<UIScrollableCanvas>(sections, {.width = 600 * World, .height = 300 * World});
        auto* rows = New<UIVerticalList>(m_list);
        for (int i = 0; i < 500; ++i) {
            auto* row = Add<UICanvas>(rows, {.width = 600 * World, .height = 60 * World});
            Add<UICSpriteFitted>(row, {.width = 50 * World, .height = 50 * World, .align = {.x = 0}},
                                 SpriteS::GetFrame("resource_gold"));
            Add<UICTextFitted>(row, {.width = 400 * World, .height = 40 * World},
                               "Chest " + std::to_string(i), UIConfig::GetBodyFontData());
        }
        Add<UICTextFitted>(sections, {.width = 600 * World, .height = 300 * World}, "Armoury",
                           UIConfig::GetBodyFontData());
        m_page->Update();
        Step(3);
    }
    void TearDown() override {
        m_page = m_list = nullptr;
        UITest::TearDown();
    }

    /// Up, from a place at that height; a flick lifts the finger while it moves.
    void Swipe(float height, float way, bool isFlick) {
        constexpr int kFrames = 6;
        Vector2 place(400, height);
        Engine::Input::FingerDown(0, place);
        Step();
        for (int i = 0; i < kFrames; ++i) {
            place.y += way / kFrames;
            Engine::Input::FingerMove(0, place);
            Step();
        }
        // The finger rests for 20 frames before it lifts, so no speed is left for coasting.
        if (!isFlick) Step(20);
        Engine::Input::FingerUp(0, place);
        Step();
    }

    Ref<UIScrollableCanvas> m_page, m_list;
};

TEST_F(Scrolling, AListOf500RowsInAPage) {
    constexpr float kList = 100, kTitle = 370;
    Swipe(kList, 120, true);
    const float flicked = m_list->ScrollPosition().y;
    EXPECT_GT(flicked, 0);
    Step(120);
    EXPECT_GT(m_list->ScrollPosition().y, flicked) << "it coasts";
    EXPECT_EQ(m_page->ScrollPosition().y, 0) << "the page stands still meanwhile";

    m_list->SetScrollPosition(0, 1);
    Step();
    // Already at its end, the list can only be stretched by this swipe and has to return to 1.
    Swipe(kList, 120, false);
    Step(120);
    EXPECT_NEAR(m_list->ScrollPosition().y, 1, 1e-3) << "it has sprung back";

    Swipe(kTitle, 60, false);
    Step(60);
    EXPECT_GT(m_page->ScrollPosition().y, 0);
}

TEST_F(Scrolling, TheMouseWheelScrollsWhatLiesUnderThePointer) {
    for (const auto& [height, scrolls, rests] :
         {std::tuple(100.0f, m_list.Get(), m_page.Get()), {370.0f, m_page.Get(), m_list.Get()}}) {
        const float before = rests->ScrollPosition().y;
        Engine::Input::PointTo({400, height});
        Engine::Input::TurnWheel(-1);
        Step(60);
        EXPECT_GT(scrolls->ScrollPosition().y, 0);
        EXPECT_EQ(rests->ScrollPosition().y, before);
        // Five steps back are more than the one forward, so the canvas has to stop at its begin.
        Engine::Input::TurnWheel(5);
        Step(60);
        EXPECT_NEAR(scrolls->ScrollPosition().y, 0, 1e-3);
    }
}

TEST_F(Scrolling, TwoFingersOnATouchPadScrollPathsBothWays) {
    m_page->DestroyNow();
    auto* path = New<UICSeasonProgressBarScrollableCanvas>(nullptr);
    Add<UICanvas>(path, {.width = 5000 * World, .height = 100 * World});
    path->Update();
    Step(2);
    Engine::Input::PointTo({400, 225});
    const auto turn = [this, path](float steps, float sideways) {
        const float before = path->ScrollPosition().x;
        Engine::Input::TurnWheel(steps, sideways);
        Step(60);
        return path->ScrollPosition().x - before;
    };
    // A plain wheel turn moves this sideways path as well, and a negative one leads onwards. The
    // turn of 2 comes first to leave room for going back.
    EXPECT_GT(turn(0, 2), 0);
    EXPECT_LT(turn(0, -1), 0);
    EXPECT_GT(turn(-2, 0), 0);
    EXPECT_LT(turn(1, 0), 0);
}

}  // namespace

using BothWays = UITest;

TEST_F(BothWays, TheContentStaysUnderTheFingerAtAnyZoom) {
    auto* map = New<UIScrollableCanvas>(nullptr);
    map->m_maxScrollInertialX = map->m_maxScrollInertialY;
    auto* land = Add<UICanvas>(map, {.width = 1500 * World, .height = 1200 * World});
    auto* town = Add<UICanvas>(land, {.width = 10 * World, .height = 10 * World});
    map->Update();
    map->SetScrollPosition(0.5f, 0.5f);
    Step(2);
    const auto drag = [this](Vector2 by) {
        Vector2 place(200, 150);
        Engine::Input::FingerDown(0, place);
        Step();
        for (int i = 0; i < 20; ++i) {
            place += by / 20.0f;
            Engine::Input::FingerMove(0, place);
            Step();
        }
        Step(20);
        Engine::Input::FingerUp(0, place);
        Step(60);
    };
    for (const float zoom : {1.0f, 2.0f, 0.5f}) {
        SCOPED_TRACE(zoom);
        map->SetZoom(zoom);
        Step();
        const Vector2 before = PixelOf(town);
        drag({60, -40});
        EXPECT_NEAR(PixelOf(town).x, before.x + 60, 15);
        EXPECT_NEAR(PixelOf(town).y, before.y - 40, 15);
        drag({-60, 40});

        // Forty drags add up to 7600 by 5600, more than the land's 3000 x 2400 at zoom 2, so the
        // far corner is reached at each zoom.
        for (int i = 0; i < 40; ++i)
            drag({-190, 140});
        // From the land's centre, half of 1500 x 1200 times the zoom leads to its lower right
        // corner, which must meet that of a screen 400 wide.
        const Vector2 corner = PixelOf(land) + Vector2(750, -600) * zoom;
        EXPECT_NEAR(corner.x, 400, 2) << "the right end";
        EXPECT_NEAR(corner.y, 0, 2) << "the lower end";
        map->SetScrollPosition(0.5f, 0.5f);
        Step(2);
    }
}

/// In pixels, of a window's lower and upper edge.
static std::pair<float, float> EdgesOf(const UIComponent* window) {
    // The viewport is in shares of the screen, and 450 is the height that the Scrolling fixture
    // sets; a test with another height can't use this.
    const Rect& seen = window->m_camera->m_viewport;
    return {450 * seen.y, 450 * (seen.y + seen.height)};
}

TEST_F(Scrolling, LeadsToARowFromWhereverItStands) {
    const auto [bottom, top] = EdgesOf(m_list);
    for (const size_t row : {100, 400, 100, 0, 499}) {
        const UIComponent* shown = m_list->m_childs[0]->m_childs[row];
        // Half the height above the centre is the row's upper edge. It is worked out when the
        // action runs, from where the row stands at that moment.
        const auto edge = [shown] {
            return shown->m_TC->transform->Position().y + shown->GetActualHeight() / 2;
        };
        // The release of the touch that asks for it doesn't end it.
        m_list->SetHitAction({m_list, [&] { m_list->ScrollToYPositionWhileClampingToNormalBounds(edge()); }});
        // A swipe of no length is a tap, whose release runs the action above.
        Swipe(bottom + 50, 0, true);
        Step(120);
        // A row 60 high has its centre 30 below the window's top. Row 499 can't get there, as the
        // content ends with it, and stops 30 above the lower edge.
        EXPECT_NEAR(PixelOf(shown).y, row == 499 ? bottom + 30 : top - 30, 2) << row;
    }
    // A list that was just made stands at its begin, and was told where it stood before.
    m_list->SetScrollPosition(0, 0);
    Step();
    m_list->SetScrollPosition(0, 0.7f);
    const UIComponent* first = m_list->m_childs[0]->m_childs[0];
    // No Step lies between the two calls, so this target must win over the 0.7 that was just set.
    m_list->ScrollToYPositionWhileClampingToNormalBounds(first->m_TC->transform->Position().y +
                                                         first->GetActualHeight() / 2);
    Step(120);
    EXPECT_NEAR(PixelOf(first).y, top - 30, 2);
}

TEST_F(Scrolling, GlidesToAChildOnlyAlongItsContent) {
    const auto [bottom, top] = EdgesOf(m_list);
    const float column = PixelOf(m_list->m_childs[0]).x;
    for (const size_t row : {200, 499}) {
        const UIComponent* shown = m_list->m_childs[0]->m_childs[row];
        const UIComponent* picture = shown->m_childs[0];  // at the row's left
        // The picture lies left of the middle, so a scroll that centred it in both directions
        // would shift the column; that is checked in each frame, not just at the end.
        m_list->ScrollToChild(picture);
        for (int i = 0; i < 60; ++i) {
            Step();
            ASSERT_NEAR(PixelOf(m_list->m_childs[0]).x, column, 1) << "sideways";
        }
        EXPECT_NEAR(PixelOf(picture).y, row == 499 ? bottom + 30 : (bottom + top) / 2, 2) << row;
    }
}

TEST_F(Scrolling, TakesAPositionAlsoWhileItMayNotMove) {
    m_list->FreezeScroll();
    m_list->SetScrollPosition(0, 1);
    Step();
    EXPECT_NEAR(PixelOf(m_list->m_childs[0]->m_childs.back()).y, EdgesOf(m_list).first + 30, 1);
    // Freezing stops the finger, not the program: this swipe must leave the 1 untouched.
    Swipe(100, 120, true);
    EXPECT_EQ(m_list->ScrollPosition().y, 1);
}

TEST_F(Scrolling, StandsWhereItWasSentLast) {
    UIComponent* row = m_list->m_childs[0]->m_childs[250];
    // Both calls come before the next Step, and the later one must count, in either order.
    m_list->SetScrollPositionToChild(row);
    m_list->SetScrollPosition(0, 0.2f);
    Step();
    EXPECT_NEAR(m_list->ScrollPosition().y, 0.2f, 1e-3);
    m_list->SetScrollPosition(0, 0.2f);
    m_list->SetScrollPositionToChild(row);
    Step();
    // Row 250 has its centre at 250 * 60 + 30 = 15030; less half the window, 150, that is 14880 of
    // the 29700 that can scroll, or 0.501.
    EXPECT_NEAR(m_list->ScrollPosition().y, 0.5f, 1e-2);
}

TEST_F(Scrolling, FillsCellsOnceTheyAreSeen) {
    m_page->DestroyNow();
    auto* list = New<UIScrollableCanvas>(nullptr);
    auto* rows = New<UIVerticalList>(list);
    std::vector<int> filled;
    for (int i = 0; i < 100; ++i) {
        auto* cell = Add<UICanvas>(rows, {.width = 600 * World, .height = 90 * World});
        // The index is captured by value because the delegate runs after the loop has moved on.
        New<UIWhenSeen>(cell, Delegate<void()>(cell, [&filled, i] { filled.push_back(i); }));
    }
    list->Update();
    Step();
    EXPECT_EQ(filled.size(), 6u) << "five, and one ahead";
    Step(20);
    // Half a screen is 225, or two and a half cells of 90; the third is partly within it, so 5 + 3
    // = 8.
    EXPECT_EQ(filled.size(), 8u) << "no more than half a screen ahead";
    list->SetScrollPosition(0, 1);
    Step(2);
    for (const int last : {95, 96, 97, 98, 99})
        EXPECT_EQ(std::ranges::count(filled, last), 1);
    // Cells passed over by the jump stay empty, so far fewer than 100 are filled.
    EXPECT_LT(filled.size(), 20u);
}

TEST_F(Scrolling, WhatIsFilledLateIsAsSmallAsItsPlace) {
    m_page->DestroyNow();
    auto* place = Add<UICanvas>(nullptr, {.width = 100 * World, .height = 100 * World});
    TransformS::SetScale(place->m_TC, 0.5f);
    Handle<UICSpriteFitted> gold;
    New<UIWhenSeen>(place, Delegate<void()>(place, [&] {
                        gold = New<UICSpriteFitted>(place, SpriteS::GetFrame("resource_gold"));
                    }));
    place->Update();
    Step();
    ASSERT_TRUE(gold && gold->m_TC->transform->ChildCount() == 1);
    // The half is inherited from the place; a sprite scaled by 0.5 itself would come out at a
    // quarter.
    EXPECT_EQ(gold->m_TC->transform->Child(0)->LocalScale(), Vector3(1));
    EXPECT_EQ(place->m_TC->transform->LocalScale(), Vector3(0.5f));
}
