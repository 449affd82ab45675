/*
 * Checks where paged, framed and headered canvases stand on a screen of 400 by 300, and who takes
 * their containers along when they go. Places read as x, y, width and height, with x and y counted
 * from the middle of the screen to the middle of the component.
 */
#include "ui/UITest.h"
#include "ui/widgets/PagedCanvas.h"

using enum RelativeTo;

namespace {

using Pages = UITest;

struct Page : UICanvas {
    // Records the call, so that the test can tell when a page gets the focus.
    void Focus() override { m_hasFocus = true; }
    bool m_hasFocus = false;
};

TEST_F(Pages, GlideIntoTheWindow) {
    auto* pages = New<UIPagedCanvas>(nullptr);
    Page* second = nullptr;
    for (int i = 0; i < 3; ++i) {
        // The pages stand side by side, one screen width apart: at 0, 400 and 800.
        auto* page = Add<Page>(pages, {.offset = {1.0 * i, 0, ParentWidth}});
        if (i == 1) second = page;
    }
    pages->Update();
    Step();
    const auto place = [&] { return std::lround(pages->WindowTC()->transform->LocalPosition().x); };
    EXPECT_EQ(place(), 0);
    pages->NextPage();
    Step();
    EXPECT_TRUE(pages->IsChangingPage());
    EXPECT_NEAR(place(), 0.4747 * 400, 1);
    // Focus comes at the end of the glide, not at its start.
    EXPECT_FALSE(second->m_hasFocus);
    Step(60);
    EXPECT_FALSE(pages->IsChangingPage());
    EXPECT_EQ(place(), 400);
    EXPECT_TRUE(second->m_hasFocus);

    pages->GoToPage(2, true);
    Step();
    EXPECT_EQ(place(), 800);
    pages->DestroyChildren();
    EXPECT_EQ(pages->GetCurrentPage(), 0);
}

TEST_F(Pages, StandBetweenHeaderAndFooter) {
    struct {
        double header, footer;
        // A header of 90 and a footer of 30 leave 300 - 120 = 180, and the middle sinks by (90 -
        // 30) / 2 = 30.
        const char* place;
    } const cases[] = {
        {0, 0, "0 0 400 300"}, {60, 0, "0 -30 400 240"}, {0, 60, "0 30 400 240"}, {90, 30, "0 -30 400 180"}};
    for (const auto& one : cases) {
        const auto strip = [](double height) {
            return height > 0 ? Add<UICanvas>(nullptr, {.height = height * World}) : nullptr;
        };
        auto* panel = New<UIPanel>(nullptr, "Panel", strip(one.header), strip(one.footer));
        const Handle<UICanvas> container = panel->m_container;
        container->Update();
        EXPECT_EQ(PlaceOf(panel), one.place);
        panel->Destroy();
        EXPECT_FALSE(container) << "the container goes with it";
    }
    EXPECT_TRUE(UIManager::m_uiComponents.empty());
}

TEST_F(Pages, OfOneKindLieBelowAHeader) {
    auto* screen = New<UICanvas>(nullptr);
    auto* below = New<UIHeaderedCanvas>(screen, "List", 60 * World, 30 * World);
    screen->Update();
    EXPECT_EQ(PlaceOf(below->m_header), "0 120 400 60");
    // Only the header takes height from the canvas; the footer lies over its lowest 30.
    EXPECT_EQ(PlaceOf(below), "0 -30 400 240");
    EXPECT_EQ(PlaceOf(below->m_footer), "0 -135 400 30");

    const Handle<UICanvas> container = below->m_container;
    below->Destroy();
    EXPECT_TRUE(container) << "its parent has it";
    auto* alone = New<UIHeaderedCanvas>(nullptr, "List", 60 * World);
    const Handle<UICanvas> own = alone->m_container;
    alone->Destroy();
    EXPECT_FALSE(own);
}

}  // namespace
