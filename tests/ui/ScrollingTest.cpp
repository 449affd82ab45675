#include "engine/Input.h"
#include "ui/UITest.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ScrollableCanvas.h"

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
    Swipe(kList, 120, false);
    Step(120);
    EXPECT_NEAR(m_list->ScrollPosition().y, 1, 1e-3) << "it has sprung back";

    Swipe(kTitle, 60, false);
    Step(60);
    EXPECT_GT(m_page->ScrollPosition().y, 0);
}

}  // namespace
