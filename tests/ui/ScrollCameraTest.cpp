/*
 * Drives a camera that scrolls tall content behind a small window, by simulated finger drags. Each
 * frame runs a step and then UpdateCameraPosition, in that order. Position is the middle of the
 * view, 0 being the content's top and lower values lying further down: with 400 of content and a
 * window of 100 it rests between -50 and -350.
 */
#include "engine/Camera.h"
#include "engine/Input.h"
#include "ui/UITest.h"
#include "ui/widgets/VerticalScrollCamera.h"

namespace {

using enum RelativeTo;

/// A window of 200 x 100 in the middle of the screen, whose content is higher.
class ScrollCamera : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        m_window = New<UICanvas>(nullptr);
        m_window->Place({.width = 200 * World, .height = 100 * World});
        m_window->Update();
        m_scroll = New<VerticalScrollCamera>(m_window);
        m_scroll->m_height = 400;
    }
    void TearDown() override {
        m_scroll = nullptr;
        m_window = nullptr;
        UITest::TearDown();
    }

    void Steps(int frames) {
        for (int i = 0; i < frames; ++i) {
            Step();
            m_scroll->UpdateCameraPosition();
        }
    }
    /// Moves a finger up by so much in each frame. Answers how far the content went along.
    float Drag(float pixels, int frames, bool lifts = false) {
        const float before = m_scroll->Position();
        Vector2 place(200, 150);
        Engine::Input::FingerDown(0, place);
        Steps(1);
        for (int i = 0; i < frames; ++i) {
            place.y += pixels;
            Engine::Input::FingerMove(0, place);
            Steps(1);
        }
        // Read before the finger lifts, so coasting isn't counted. Going down the content lowers
        // the position, hence before minus after.
        const float after = m_scroll->Position();
        if (lifts) Engine::Input::FingerUp(0, place);
        return before - after;
    }

    Ref<UICanvas> m_window;
    Ref<VerticalScrollCamera> m_scroll;
};

TEST_F(ScrollCamera, ShowsTheBeginningOfWhatIsInItsWindow) {
    const Engine::Camera& camera = *m_window->m_camera;
    // The screen is 400 x 300, so the window starts at (400 - 200) / 2 / 400 = 0.25 and (300 -
    // 100) / 2 / 300 = 1/3; the camera's size of 50 is half the window's height.
    EXPECT_EQ(camera.m_viewport.x, 0.25f);
    EXPECT_NEAR(camera.m_viewport.y, 1 / 3.0, 1e-6);
    EXPECT_EQ(camera.m_viewport.width, 0.5f);
    EXPECT_EQ(camera.m_size, 50);
    EXPECT_EQ(m_scroll->Position(), -50);
    EXPECT_EQ(camera.Owner()->Position().z, m_window->m_TC->transform->Position().z - 100);
}

TEST_F(ScrollCamera, FollowsTheFingerAndCoasts) {
    EXPECT_NEAR(Drag(4, 10, true), 40, 0.1f);
    const float left = m_scroll->Position();
    Steps(1);
    const float first = left - m_scroll->Position();
    EXPECT_GT(first, 1);
    Steps(60);
    EXPECT_GT(left - m_scroll->Position(), 3 * first);
    const float atRest = m_scroll->Position();
    Steps(10);
    EXPECT_NEAR(m_scroll->Position(), atRest, 0.01f);
}

TEST_F(ScrollCamera, IsNoFasterThanEyesCanFollow) {
    // The finger makes 90 pixels, but the content is held to 1.2 screen heights a second: 1.2 *
    // 300 / 60 = 6 a frame, 18 in three.
    EXPECT_NEAR(Drag(30, 3), 3 * 1.2f * 300 / 60, 0.1f);
}

TEST_F(ScrollCamera, StretchesBeyondItsEndsAndComesBack) {
    const float pulled = -Drag(-4, 20, true);
    EXPECT_GT(pulled, 10);
    // Of the 80 pixels pulled, less than 0.45, or 36, may show.
    EXPECT_LT(pulled, 0.45f * 80);
    Steps(60);
    EXPECT_NEAR(m_scroll->Position(), -50, 0.1f);

    // Twelve drags of 72 are 864, far more than the 300 between the ends, at 6 a frame, which is
    // just the speed limit.
    for (int i = 0; i < 12; ++i) {
        Drag(6, 12, true);
        Steps(2);
    }
    Steps(90);
    EXPECT_NEAR(m_scroll->Position(), -350, 0.1f) << "the last of it is at the window's lower edge";
}

TEST_F(ScrollCamera, StandsStillWhenEverythingFits) {
    m_scroll->m_height = 90;
    EXPECT_EQ(Drag(5, 10, true), 0);
    Steps(5);
    EXPECT_EQ(m_scroll->Position(), -50);
}

}  // namespace
