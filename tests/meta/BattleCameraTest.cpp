#include "battle/modes/ScreenShake.h"
#include "engine/Pointer.h"
#include "meta/battle/BattleCamera.h"
#include "ui/UITest.h"

using namespace Brindlemark;

namespace {

constexpr float kSize = 20;

/// A battle's field under the player's fingers.
class BattleCameraTest : public UITest {
  protected:
    BattleCameraTest() {
        m_screenWidth = 1600;
        m_screenHeight = 900;
    }
    void SetUp() override {
        UITest::SetUp();
        CameraS::m_mainCamera->m_orthographic = true;
        CameraS::m_mainCamera->m_size = kSize;
        m_state = New<State>();
        m_view = New<UIBattleCamera>(m_state, "Battle");
        m_view->SetTouchable();
        m_view->Update();
        m_view->SetupSlowAndZooming(true);
        Step();
    }
    void TearDown() override {
        m_view->DestroyNow();
        m_view = nullptr;
        m_state->Exit();
        m_state = nullptr;
        UITest::TearDown();
    }

    /// Two fingers so far from each other, in pixels.
    void Pinch(Vector2 middle, float from, float to, int frames = 30) {
        const auto place = [middle](int finger, float distance) {
            return middle + Vector2(finger == 0 ? -distance / 2 : distance / 2, 0);
        };
        for (const int finger : {0, 1})
            Engine::Input::FingerDown(finger, place(finger, from));
        Step(3);
        for (int i = 1; i <= frames; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(frames);
            for (const int finger : {0, 1})
                Engine::Input::FingerMove(finger, place(finger, std::lerp(from, to, share)));
            Step();
        }
    }
    void Lift(Vector2 place) {
        Engine::Input::FingerUp(0, place);
        Engine::Input::FingerUp(1, place);
        Step(60);
    }
    static Vector2 CameraPlace() { return Vector2(CameraS::m_mainCamera->Owner()->LocalPosition()); }
    /// What the camera shows at a pixel, in units of its plane.
    static Vector2 Seen(Vector2 pixel) {
        const Vector2 share = pixel / Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) * 2.0f - 1.0f;
        const float size = CameraS::m_mainCamera->m_size;
        return CameraPlace() + share * Vector2(size * UIManager::ScreenAspectRatio(), size);
    }

    Ref<State> m_state;
    Ref<UIBattleCamera> m_view;
    const Vector2 m_middle{800, 450};
};

}  // namespace

TEST_F(BattleCameraTest, AFingerOnTheFieldWantsSlowMotion) {
    Engine::Input::FingerDown(0, m_middle);
    Step();
    EXPECT_FALSE(m_view->m_playerIsTouchingSlowDownArea) << "one frame may be a mistake";
    Step();
    EXPECT_TRUE(m_view->m_playerIsTouchingSlowDownArea);
    Engine::Input::FingerMove(0, m_middle + Vector2(300, 0));
    Step(10);
    EXPECT_EQ(CameraPlace(), Vector2(0)) << "there is nothing beside the whole view";
    Engine::Input::FingerUp(0, m_middle);
    Step(3);
    EXPECT_FALSE(m_view->m_playerIsTouchingSlowDownArea);
}

TEST_F(BattleCameraTest, PinchingLooksCloserAtWhatLiesBetweenTheFingers) {
    const Vector2 place(1100, 600);
    const Vector2 seen = Seen(place);
    Pinch(place, 300, 550);
    Step(20);
    EXPECT_GT(m_view->m_actualZoomLevel, 1.4f);
    EXPECT_LT(m_view->m_actualZoomLevel, 2.0f);
    EXPECT_LT(glm::distance(Seen(place), seen), 0.1f * kSize);

    Pinch(place, 100, 900);
    Step(20);
    EXPECT_NEAR(CameraS::m_mainCamera->m_size, kSize / 2.5f, 0.01f);
    Engine::Input::FingerDown(2, place);
    Step(3);
    Engine::Input::FingerUp(0, place);
    Step(20);
    EXPECT_NEAR(CameraS::m_mainCamera->m_size, kSize / 2.5f, 0.01f) << "a finger that leaves changes nothing";
    Engine::Input::FingerUp(2, place);
    Engine::Input::FingerDown(0, place + Vector2(450, 0));  // where the other one is
    Step(20);
    EXPECT_NEAR(CameraS::m_mainCamera->m_size, kSize / 2.5f, 0.01f) << "nor does one that comes in its place";
    Lift(place);
    EXPECT_NEAR(CameraS::m_mainCamera->m_size, kSize / 2.5f, 0.01f) << "it stays so";
}

TEST_F(BattleCameraTest, TheWheelLooksCloserAtWhatLiesUnderThePointer) {
    const Vector2 pointer(1200, 300), seen = Seen(pointer);
    Engine::Input::PointTo(pointer);
    Engine::Input::TurnWheel(3);
    Step(60);
    EXPECT_NEAR(m_view->m_actualZoomLevel, 1.728f, 0.01f);
    EXPECT_LT(glm::distance(Seen(pointer), seen), 0.1f);
    EXPECT_FALSE(m_view->m_playerIsTouchingSlowDownArea);

    Engine::Input::TurnWheel(20);
    Step(60);
    EXPECT_FLOAT_EQ(m_view->m_actualZoomLevel, 2.5f) << "as close as fingers come";
    Engine::Input::TurnWheel(-20);
    Step(60);
    EXPECT_EQ(m_view->m_actualZoomLevel, 1);
    EXPECT_EQ(CameraPlace(), Vector2(0));
}

TEST_F(BattleCameraTest, ASlightZoomGoesBack) {
    Pinch(m_middle, 300, 325);
    Step(10);
    EXPECT_GT(m_view->m_actualZoomLevel, 1.02f);
    Lift(m_middle);
    EXPECT_EQ(CameraS::m_mainCamera->m_size, kSize);
}

TEST_F(BattleCameraTest, ThePlayerLooksAroundWithinTheWholeView) {
    Pinch(m_middle, 300, 700);
    Step(10);
    const Vector2 before = CameraPlace();
    Engine::Input::FingerUp(1, m_middle);
    Step(10);
    EXPECT_LT(glm::distance(CameraPlace(), before), 0.02f * kSize) << "no jump when a finger lifts";

    const Vector2 finger(500, 450);
    Engine::Input::FingerMove(0, finger);
    Step(5);
    const Vector2 seen = Seen(finger), end = finger + Vector2(60, 30);
    for (float share = 0; share <= 1; share += 0.1f) {
        Engine::Input::FingerMove(0, finger + (end - finger) * share);
        Step();
    }
    Engine::Input::FingerMove(0, end);
    Step(3);
    EXPECT_LT(glm::distance(Seen(end), seen), 0.02f * kSize) << "the ground follows the finger";

    const Vector2 place = CameraPlace();
    Engine::Input::FingerUp(0, end);
    Step();
    Engine::Input::FingerDown(0, end);
    Step(5);
    EXPECT_LT(glm::distance(CameraPlace(), place), 0.02f * kSize) << "no jump when a finger trembles";

    for (int i = 0; i < 40; ++i) {
        Engine::Input::FingerMove(0, end + Vector2(25, 10) * static_cast<float>(i));
        Step();
    }
    const float margin = kSize - CameraS::m_mainCamera->m_size;
    EXPECT_NEAR(CameraPlace().x, -margin * UIManager::ScreenAspectRatio(), 0.01f);
}

TEST_F(BattleCameraTest, TheEndShowsTheWholeFieldAgain) {
    Pinch(m_middle + Vector2(200, 100), 200, 800);
    m_view->ReturnFromZoomAndSlow();
    EXPECT_FALSE(m_view->m_playerIsTouchingSlowDownArea);
    Step(60);
    EXPECT_EQ(CameraS::m_mainCamera->m_size, kSize);
    EXPECT_EQ(CameraPlace(), Vector2(0));
    EXPECT_FALSE(m_view->m_playerIsTouchingSlowDownArea) << "though the fingers are still there";
}

TEST_F(BattleCameraTest, PlacesOnTheGroundAndOnTheScreenBelongTogether) {
    const float wide = kSize * UIManager::ScreenAspectRatio(), high = 1.4142f * kSize;
    const struct {
        Vector2 pixel;
        Vector3 ground;
    } cases[] = {{{800, 450}, {0, 0, 0}},
                 {{1600, 900}, {wide, high, 0}},
                 {{400, 0}, {-wide / 2, -high, 0}},
                 {{-50, 450}, {-wide, 0, 0}}};
    for (const auto& [pixel, ground] : cases) {
        EXPECT_LT(glm::distance(UIBattleCamera::TouchPosToBattlefieldGroundPos(pixel), ground), 0.01f);
        const Vector3 screen = UIBattleCamera::BattleFieldPosToScreenUIPos(ground, 7);
        const Vector2 onScreen = glm::clamp(pixel, Vector2(0), Vector2(1600, 900)) - m_middle;
        EXPECT_LT(glm::distance(screen, Vector3(onScreen, 7)), 0.1f);
    }
}

TEST(ScreenShake, FadesByItself) {
    GameplayCameraScreenShakeState shake;
    shake.m_maxShakePerAxis = {0, 7};
    GameplayCameraScreenShakeState::Intensity() = 100;
    float first = 0, last = 0;
    for (int tick = 0; tick < 90; ++tick) {
        const Vector2 offset = shake.StepScreenShakeForwardInTime(1.0f / 60);
        EXPECT_EQ(offset.x, 0);
        EXPECT_LE(std::abs(offset.y), 7);
        (tick < 45 ? first : last) = std::max(tick < 45 ? first : last, std::abs(offset.y));
    }
    EXPECT_GT(first, 1);
    EXPECT_LT(last, first);
    EXPECT_EQ(GameplayCameraScreenShakeState::Intensity(), 0) << "5 at most, and 3.5 less each second";
    EXPECT_EQ(shake.StepScreenShakeForwardInTime(1.0f / 60), Vector2(0));
}
