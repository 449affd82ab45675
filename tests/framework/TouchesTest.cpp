#include "base/Guard.h"
#include "support/Framework.h"

using namespace Engine;

namespace {

/// Areas on the UI camera, whose origin is the middle of the screen, and what they are told.
class Touches : public ScreenTest {
  protected:
    struct Log : Object {
        void OnTouch(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary, const TouchList& touches) {
            static constexpr const char* kNames[] = {
                "Began",   "DragStart", "DragEnd",    "MoveIn",       "MoveOut",      "RollIn",
                "RollOut", "ReleaseIn", "ReleaseOut", "StationaryIn", "StationaryOut"};
            m_text += m_text.empty() ? "" : ", ";
            m_text += area->m_name + (isSecondary ? "+" : " ") + kNames[static_cast<int>(phase)];
            for (const QLTouch* touch : touches)
                m_text += " " + std::to_string(touch->m_fingerId);
            if (m_then) std::exchange(m_then, nullptr)();
        }
        std::string m_text;
        Delegate<void()> m_then;
    };

    void TearDown() override {
        m_log->m_then = nullptr;
        m_log = nullptr;
        ScreenTest::TearDown();
    }

    /// A square; the lower its depth, the nearer it is.
    TouchAreaC* AddArea(const std::string& name, Vector2 place, float size, float depth = 0,
                        Camera* camera = CameraS::m_uiCamera) {
        TransformC* tc = EntityManager::AddEntityWithTC();
        TransformS::SetPosition(tc, {place, depth});
        TouchAreaC* area = TouchAreaS::AddRectArea(tc, name, size, size, camera);
        TouchAreaS::AddTouchEventListener(area, {m_log, &Log::OnTouch});
        return area;
    }

    static Vector2 Pixel(Vector2 place) { return place + Vector2(200, 150); }
    static void Down(int finger, Vector2 place) { Input::FingerDown(finger, Pixel(place)); }
    static void Move(int finger, Vector2 place) { Input::FingerMove(finger, Pixel(place)); }
    static void Up(int finger, Vector2 place) { Input::FingerUp(finger, Pixel(place)); }

    /// What the areas are told in the next frame.
    std::string Frame() {
        m_log->m_text.clear();
        Step();
        return m_log->m_text;
    }

    /// What they are told when a finger comes down.
    std::string Tap(Vector2 place) {
        Down(0, place);
        const std::string told = Frame();
        Up(0, place);
        Frame(), Frame();
        return told;
    }

    Ref<Log> m_log = New<Log>();
};

/// A scroll list with a button on it, and two fingers. An event names all fingers that do something on the
/// area, with the phase of the first.
TEST_F(Touches, OfTwoFingersOnOverlappingAreasTellWhatEachDoes) {
    TouchAreaC* button = AddArea("button", {0, 0}, 60, -0.5f);
    button->m_letTouchesThrough = true;
    TouchAreaC* list = AddArea("list", {0, 0}, 200);
    list->m_allowSecondary = true;
    button->m_cancelOtherTouches = list->m_cancelOtherTouches = false;

    enum Action { kStay, kDown, kMove, kUp };
    const struct {
        Action action;
        int finger;
        Vector2 place;
        const char* told;
    } trace[] = {
        {kDown, 0, {0, 0}, "button Began 0, list+RollIn 0"},
        {kStay, 0, {}, "button StationaryIn 0, list+StationaryIn 0"},
        {kMove, 0, {10, 0}, "button MoveIn 0, list+MoveIn 0"},
        {kMove, 0, {20, 0}, "button DragStart 0, list+DragStart 0, button MoveIn 0, list+MoveIn 0"},
        {kMove, 0, {70, 0}, "button RollOut 0, button MoveOut 0, list+MoveIn 0"},
        {kDown, 1, {80, 80}, "button StationaryOut 0, list+StationaryIn 0 1"},
        {kMove, 0, {0, 0}, "button RollIn 0, button MoveIn 0, list+MoveIn 0 1"},
        {kMove,
         1,
         {150, 0},
         "button StationaryIn 0, list+StationaryIn 0 1, list DragStart 1, list MoveOut 1"},
        {kUp, 0, {0, 0}, "button DragEnd 0, button ReleaseIn 0, list+DragEnd 0 1, list+RollOut 0 1"},
        {kUp, 1, {150, 0}, "list DragEnd 1, list ReleaseOut 1"},
        {kStay, 0, {}, ""},
    };
    for (const auto& [action, finger, place, told] : trace) {
        if (action == kDown) Down(finger, place);
        if (action == kMove) Move(finger, place);
        if (action == kUp) Up(finger, place);
        EXPECT_EQ(Frame(), told) << "in frame " << Main::m_gameTicks;
    }
    EXPECT_EQ(button->m_touchCount + list->m_touchCount, 0);
}

TEST_F(Touches, ThatEndUnseenLeaveNothingBehind) {
    TouchAreaC* left = AddArea("left", {-100, 0}, 80);
    TouchAreaC* right = AddArea("right", {100, 0}, 80);
    Down(0, {-100, 0});
    EXPECT_EQ(Frame(), "left Began 0");
    TouchAreaS::Disable();
    Up(0, {-100, 0});
    EXPECT_EQ(Frame(), "");
    TouchAreaS::Enable();
    Down(0, {100, 0});
    EXPECT_EQ(Frame(), "right Began 0");
    EXPECT_EQ(left->m_touchCount, 0);

    // The finger lifts in the frame in which another one cancels it.
    Down(1, {-100, 0});
    Frame();
    Down(2, {100, 0});
    Up(1, {-100, 0});
    Frame();
    Up(2, {100, 0});
    Frame(), Frame();
    EXPECT_EQ(TouchAreaS::GetTouchesOnTAC(left).size() + TouchAreaS::GetTouchesOnTAC(right).size(), 0u);
    EXPECT_EQ(left->m_touchCount + right->m_touchCount, 0);

    // It comes down unseen and only its end is seen.
    Up(0, {100, 0});
    Frame();
    TouchAreaS::Disable();
    Down(0, {100, 0});
    Frame();
    TouchAreaS::Enable();
    Up(0, {100, 0});
    EXPECT_EQ(Frame(), "");
}

TEST_F(Touches, CancelOthersWhereTheAreaAsksForIt) {
    TouchAreaC* left = AddArea("left", {-100, 0}, 80);
    AddArea("right", {100, 0}, 80);
    Down(0, {-100, 0});
    Frame();
    Down(1, {100, 0});
    EXPECT_EQ(Frame(), "left StationaryIn 0, left ReleaseOut 0, right Began 1");
    Move(0, {-90, 0});
    EXPECT_EQ(Frame(), "right StationaryIn 1") << "a cancelled touch has no area until its finger lifts";
    TouchAreaS::SwitchAllTouchesToTouchArea(left);
    EXPECT_EQ(Frame(), "left RollOut 1, left StationaryOut 1") << "nor is it handed on";
    TouchAreaS::CancelAllTouches();
    Up(1, {100, 0});
    Down(2, {100, 0});
    EXPECT_EQ(Frame(), "left ReleaseOut 1, right Began 2");
}

/// As a hand that rests on the screen.
TEST_F(Touches, ThatWereCancelledTakeNothingFromOthers) {
    TouchAreaC* left = AddArea("left", {-100, 0}, 80);
    TouchAreaC* right = AddArea("right", {100, 0}, 80);
    TouchAreaC* list = AddArea("list", {0, 200}, 80);
    list->m_allowPrimary = false;
    list->m_allowSecondary = true;
    Down(0, {-100, 0});
    Frame();
    Down(1, {100, 0});
    Frame();
    Move(0, {0, 200});
    EXPECT_EQ(Frame(), "right StationaryIn 1");
    list->m_cancelOtherTouches = false;
    EXPECT_EQ(Frame(), "list+RollIn 0, right StationaryIn 1");

    Up(0, {0, 200});
    Up(1, {100, 0});
    Frame();
    Down(0, {-100, 0});
    Frame();
    TouchAreaS::RemoveArea(left);
    Down(1, {100, 0});
    Frame();
    TouchAreaS::SwitchAllTouchesToTouchArea(right);
    EXPECT_EQ(Frame(), "right StationaryIn 1") << "what the first one was on is gone";
}

/// Which area a touch begins on and which one it rolls onto, when both lie under the finger.
TEST_F(Touches, ChooseAmongAreasByDepth) {
    const struct {
        const char* what;
        float first, second;  // depths; the first is hit first
        bool ignoreDepth, letThrough;
        const char* told;
    } cases[] = {
        {"a little nearer", 0, -1, false, false, "second Began 0"},
        {"the same depth", 0, 0, false, false, "first Began 0"},
        {"further away", 0, 5, false, false, "first Began 0"},
        {"lets touches through", 0, 5, false, true, "first Began 0, second+RollIn 0"},
        {"a little nearer, lets touches through", 0, -1, false, true, "second Began 0, first+RollIn 0"},
    };
    for (const auto& [what, first, second, ignoreDepth, letThrough, told] : cases) {
        SCOPED_TRACE(what);
        TouchAreaC* areas[] = {AddArea("first", {0, 0}, 80, first), AddArea("second", {0, 0}, 80, second)};
        for (TouchAreaC* area : areas) {
            area->m_allowSecondary = true;
            area->m_letTouchesThrough = letThrough;
            area->m_ignoreDepth = ignoreDepth;
        }
        Down(0, {0, 0});
        EXPECT_EQ(Frame(), told);
        Up(0, {0, 0});
        Frame();
        for (TouchAreaC* area : areas)
            EntityManager::RemoveEntity(area->p_entity);
        Frame();
    }
}

TEST_F(Touches, KeepALockedAreaAndLeaveFullOnes) {
    TouchAreaC* list = AddArea("list", {0, 0}, 80);
    list->m_allowPrimary = list->m_cancelOtherTouches = false;
    list->m_allowSecondary = true;
    Down(0, {0, 0});
    EXPECT_EQ(Frame(), "list+RollIn 0");
    Down(1, {0, 0});
    EXPECT_EQ(Frame(), "list+StationaryIn 0") << "it takes one finger";
    Up(1, {0, 0});
    Frame();
    TouchAreaS::LockSecondaryTouchArea(TouchAreaS::GetTouchesOnTAC(list)[0]);
    Move(0, {100, 0});
    EXPECT_EQ(Frame(), "list+RollOut 0");
    Move(0, {110, 0});
    EXPECT_EQ(Frame(), "list+DragStart 0, list+MoveOut 0");
    Move(0, {0, 0});
    EXPECT_EQ(Frame(), "list+RollIn 0, list+MoveIn 0");
    Move(0, {100, 0});
    Frame();
    Up(0, {100, 0});
    EXPECT_EQ(Frame(), "list+DragEnd 0, list+ReleaseOut 0");
}

TEST_F(Touches, ReachTheFrontCameraThatTakesThem) {
    Camera* front = CameraS::AddCamera("front", true, Camera::Clear::DepthOnly);
    TouchAreaC* popup = AddArea("popup", {0, 0}, 80, 0, front);
    AddArea("map", {0, 0}, 50, 0, CameraS::m_mainCamera);
    AddArea("menu", {0, 0}, 200);
    EXPECT_EQ(Tap({0, 0}), "popup Began 0");
    EXPECT_EQ(Tap({60, 0}), "menu Began 0");
    TouchAreaS::SetClip(popup, 0, 150, 0, 300);
    EXPECT_EQ(Tap({0, 0}), "menu Began 0") << "the popup is cut off 50 pixels further left";
    EXPECT_EQ(Tap({-39, 0}), "popup Began 0") << "fingers are 24 pixels thick";

    TouchAreaS::SetOverrideCameraFilter(CameraS::m_mainCamera);
    EXPECT_EQ(Tap({0, 0}), "map Began 0");
    TouchAreaS::SetTouchCameraFilter(CameraS::m_uiCamera);
    EXPECT_EQ(Tap({0, 0}), "map Began 0");
    TouchAreaS::RemoveOverrideCameraFilter();
    EXPECT_EQ(TouchAreaS::GetTouchCameraFilter(), CameraS::m_uiCamera);
    TouchAreaS::RemoveTouchCameraFilter();
}

TEST_F(Touches, ReachOneAreaAloneWhileTheOthersRest) {
    TouchAreaC* hidden = AddArea("hidden", {0, 0}, 80, 0);
    TouchAreaC* map = AddArea("map", {0, 0}, 80, 5);
    AddArea("button", {100, 0}, 80);
    hidden->m_active = false;
    TouchAreaS::DisableAllTouchAreas(map);
    EXPECT_EQ(Tap({0, 0}), "map Began 0");
    EXPECT_EQ(Tap({100, 0}), "");
    TouchAreaS::EnableAllTouchAreas();
    EXPECT_EQ(Tap({100, 0}), "button Began 0");
    EXPECT_EQ(Tap({0, 0}), "map Began 0") << "what was off before still is";
}

TEST_F(Touches, ComeOnceForEachLogicTick) {
    const TouchAreaC* area = AddArea("area", {0, 0}, 80);
    ScopedValue<int> ticks(Main::m_ticksPerFrame, 2);
    Down(0, {0, 0});
    EXPECT_EQ(Frame(), "area Began 0");
    Move(0, {8, 0});
    EXPECT_EQ(Frame(), "area MoveIn 0, area MoveIn 0");
    EXPECT_EQ(TouchAreaS::GetTouchesOnTAC(area)[0]->m_deltaPosition, Vector2(4, 0));
    Up(0, {8, 0});
    EXPECT_EQ(Frame(), "area ReleaseIn 0");
}

TEST_F(Touches, GoOnWhenAHandlerTakesAreasAway) {
    const Handle<TouchAreaC> closed = AddArea("closed", {0, 0}, 80);
    AddArea("next", {0, 0}, 80, 2);
    int begun = 0;
    TouchAreaS::AddBeginTouchDelegate({m_log, [&begun](TouchAreaC*) { return ++begun == 2; }});
    m_log->m_then = {m_log, [closed] { TouchAreaS::RemoveArea(closed); }};
    Down(0, {0, 0});
    EXPECT_EQ(Frame(), "closed Began 0");
    EXPECT_EQ(Frame(), "") << "the finger belonged to the area that is gone";
    EXPECT_EQ(begun, 1);
    m_log->m_then = {m_log, [] { TouchAreaS::CancelAllTouches(); }};
    Up(0, {0, 0});
    Frame();
    Down(0, {0, 0});
    EXPECT_EQ(Frame(), "next Began 0, next ReleaseOut 0");
    Up(0, {0, 0});
    Frame();
    Down(0, {0, 0});
    Frame();
    EXPECT_EQ(begun, 2);
}

TEST_F(Touches, HitShapesWhereTheyAre) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    TouchAreaC* circle = TouchAreaS::AddCircleArea(tc, "circle", 50, CameraS::m_uiCamera);
    TouchAreaS::AddTouchEventListener(circle, {m_log, &Log::OnTouch});
    const auto isHit = [this](Vector2 place) {
        Down(0, place);
        const bool told = !Frame().empty();
        Up(0, place);
        Frame(), Frame();
        return told;
    };
    EXPECT_TRUE(isHit({60, 0}));
    EXPECT_FALSE(isHit({50, 50}));
    TouchAreaS::ResizeRectCollider(circle, 500, 500);
    EXPECT_FALSE(isHit({50, 50}));
    TouchAreaS::ResizeCircleCollider(circle, 80);
    EXPECT_TRUE(isHit({50, 50}));
    TransformS::SetPosition(tc, {-100, 0, 0});
    EXPECT_FALSE(isHit({50, 50}));
}

}  // namespace
