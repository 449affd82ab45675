/*
 * Checks how stacked layers hide or disable what lies beneath them, and give it back when they
 * close, move or fade. Open builds a layer with one of three effects, and Looks turns the stack
 * into a string from the lowest layer up, which the tests compare after each step. Further tests
 * follow camera depths, the frozen background and layers that take several frames to close. The
 * stack, the cameras and the render texture switch are static, so a test that leaves one changed
 * would affect the next.
 */
#include "framework/RenderTextures.h"
#include "ui/UITest.h"
#include "ui/core/UILayer.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace {

class Layers : public UITest {
  protected:
    enum Way { kHides, kDisables, kLeaves };
    static UILayer* Open(Way way, bool nonHideable = false, bool nonDisableable = false) {
        // Hiding also passes true for disabling, so a layer that may not be hidden can still be
        // disabled by the same opener.
        return New<UILayer>(nullptr, way == kHides, way != kLeaves, nonHideable, nonDisableable);
    }
    /// One letter for each layer from the lowest up: shown, disabled or hidden.
    static std::string Looks() {
        std::string letters;
        for (const UILayer* layer : UIManager::m_uiLayers)
            letters += layer->m_hidden ? 'h' : layer->m_disabled ? 'd' : 's';
        return letters;
    }
};

TEST_F(Layers, TakeThoseBeneathAwayAndGiveThemBack) {
    UILayer* first = Open(kHides);
    UILayer* second = Open(kHides);
    EXPECT_EQ(Looks(), "hs");
    UILayer* third = Open(kHides);
    EXPECT_EQ(Looks(), "hhs");
    third->Destroy();
    EXPECT_EQ(Looks(), "hs") << "the second one still hides the first";
    first->Destroy();
    EXPECT_EQ(Looks(), "s");
    second->Destroy();
    EXPECT_EQ(Looks(), "");
}

TEST_F(Layers, SayWhatMayBeDoneToThem) {
    // From the lowest up: one that allows both, one that may not be hidden, one that may not be
    // disabled, and one that allows neither.
    Open(kLeaves);
    Open(kLeaves, true);
    Open(kLeaves, false, true);
    Open(kLeaves, true, true);
    EXPECT_EQ(Looks(), "ssss");
    UILayer* popup = Open(kDisables);
    EXPECT_EQ(Looks(), "ddsss");
    popup->Destroy();
    popup = Open(kHides);
    // The second layer may not be hidden and is disabled instead. The third refuses only
    // disabling, so it is hidden.
    EXPECT_EQ(Looks(), "hdhss");
    popup->Destroy();
    EXPECT_EQ(Looks(), "ssss");
}

TEST_F(Layers, ChangeTheirOrder) {
    UILayer* first = Open(kHides);
    UILayer* second = Open(kLeaves);
    UILayer* third = Open(kHides);
    EXPECT_EQ(Looks(), "hhs");
    first->BringToFront();
    EXPECT_EQ(UIManager::m_uiLayers.back(), first);
    EXPECT_EQ(Looks(), "hhs");
    first->MoveToBack();
    // The order is again first, second, third, as after opening, but the result differs. The third
    // hides the second, while the second leaves the first alone, so the first is shown.
    EXPECT_EQ(UIManager::m_uiLayers.back(), third);
    EXPECT_EQ(Looks(), "shs") << "each is hidden by the one right above it alone";
    third->MoveToIndex(0);
    EXPECT_EQ(UIManager::m_uiLayers.back(), second);
    // The order is now third, first, second. The first hides the third, and the second leaves the
    // first as it is.
    EXPECT_EQ(Looks(), "hss");
}

TEST_F(Layers, PopUpInFrontOfTheOthers) {
    // Counted before the screen opens. The same number at the end shows that the screen added no
    // camera and that the popup's went with it.
    const size_t cameras = CameraS::m_cameras.size();
    UILayer* screen = Open(kHides);
    auto* popup = New<UIPopup>(nullptr, false);
    popup->Update();
    popup->TweenIn();
    EXPECT_EQ(Looks(), "ds");
    EXPECT_GT(popup->m_content->m_camera->m_depth, screen->m_camera->m_depth);
    EXPECT_EQ(PlaceOf(popup->m_content), "0 0 400 300");
    Step(10);
    popup->Destroy();
    Step(10);
    EXPECT_EQ(Looks(), "ds") << "it shrinks away";
    Step(10);
    EXPECT_EQ(Looks(), "s");
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
}

/// Lists bring cameras of their own, and may come when the server answers or at midnight.
TEST_F(Layers, StayInFrontOfWhatComesLateBeneathThem) {
    UILayer* screen = Open(kLeaves);
    // Returns the depth of the new list's camera. Adding a list can raise the cameras of layers
    // above it, so their depths are read afresh after each call.
    const auto addList = [screen] {
        auto* list = New<UIScrollableCanvas>(screen);
        list->Update();
        return list->m_camera->m_depth;
    };
    UILayer* message = Open(kLeaves);
    message->ShowOverEverything();
    Open(kLeaves);  // has no camera of its own
    UILayer* popup = Open(kLeaves);
    popup->CreateUniqueCamera();
    UILayer* question = Open(kLeaves);
    question->CreateUniqueCamera();
    const float first = addList(), second = addList();
    EXPECT_GT(first, screen->m_camera->m_depth);
    EXPECT_GT(second, first);
    EXPECT_GT(popup->m_camera->m_depth, second);
    EXPECT_GT(question->m_camera->m_depth, popup->m_camera->m_depth);
    // DestroyNow closes without a fade, so the layer is out of the stack before the next list
    // arrives.
    popup->DestroyNow();
    EXPECT_GT(question->m_camera->m_depth, addList());
    question->DestroyNow();
    const float last = addList();
    // Nothing with a camera of its own is left between the last list and the message, so their
    // depths are one apart.
    EXPECT_EQ(last + 1, message->m_camera->m_depth) << "it is in front again";
}

TEST_F(Layers, HoldTheWorldUntilTheyClose) {
    UILayer* page = Open(kLeaves);
    page->CreateUniqueCamera();
    page->FadeWhenClosed(0.2f);
    page->FreezeBackground();
    EXPECT_TRUE(RenderTextureManager::IsOn());
    page->Destroy();
    EXPECT_EQ(Looks(), "s") << "it fades";
    // The world is released when closing starts, not when the fade ends.
    EXPECT_FALSE(RenderTextureManager::IsOn());
    RenderTextureManager::SwitchMainCameraToRenderTexture();  // for what opens meanwhile
    Step(20);
    EXPECT_EQ(Looks(), "");
    // The page has finished fading by now and must not switch off what was turned on after it let
    // go.
    EXPECT_TRUE(RenderTextureManager::IsOn());

    UILayer* reward = Open(kLeaves);
    reward->CreateUniqueCamera();
    reward->FreezeBackground();
    reward->DestroyNow();
    EXPECT_TRUE(RenderTextureManager::IsOn()) << "it was frozen before";
    // The switch is static, so it is turned back for the tests that follow.
    RenderTextureManager::SwitchRenderTextureToMainCamera();
}

TEST_F(Layers, CloseAlsoBelowOneThatOpensMeanwhile) {
    for (const Way way : {kDisables, kHides}) {
        Open(kLeaves);
        // This layer disables the one below. While it fades, another opens over both, and the
        // lowest must then follow the new layer instead of being given back.
        UILayer* settings = Open(kDisables);
        settings->FadeWhenClosed(0.2f);
        settings->Update();
        settings->Destroy();
        Step();
        ASSERT_EQ(Looks(), "ds") << "it fades";
        UILayer* news = Open(way);
        Step(30);
        EXPECT_EQ(Looks(), way == kHides ? "hs" : "ds")
            << "what lay below the old one lies below the new one";
        news->Destroy();
        EXPECT_EQ(Looks(), "s");
        // Clears the remaining layer so that the second round starts with an empty stack.
        UIManager::DestroyUI();
    }
}

TEST_F(Layers, GoWithTheWholeInterface) {
    Open(kHides);
    // A component inside a popup: both must be gone at once, although a popup closed by itself
    // takes some frames to shrink.
    New<UIComponent>(New<UIPopup>(nullptr));
    UIManager::DestroyUI();
    EXPECT_TRUE(UIManager::m_uiComponents.empty());
    EXPECT_EQ(Looks(), "");
}

}  // namespace
