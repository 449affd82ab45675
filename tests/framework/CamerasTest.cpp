#include "engine/Blur.h"
#include "engine/Renderer.h"
#include "support/Framework.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

using Cameras = ScreenTest;
using StoredPictures = ScreenTest;
using Blurring = ScreenTest;

constexpr auto kOver = Camera::Clear::DepthOnly;

/// From the back to the front, as they draw.
std::string Order() {
    std::string names;
    for (const Camera* camera : CameraS::m_cameras)
        names += camera->Owner()->Name()[0];
    return names;
}

TEST_F(Cameras, DrawInTheOrderOfTheirListWithOverlaysInFront) {
    EXPECT_EQ(CameraS::m_renderTextureViewCamera->m_depth, 0) << "until the order changes";
    Camera* a = CameraS::AddCamera("a", true, kOver);
    EXPECT_EQ(Order(), "MRUa");
    EXPECT_EQ(a->m_depth, 3);
    Camera* b = CameraS::AddCamera("b", true, kOver);
    Camera* x = CameraS::AddCamera("x", true, kOver);
    Camera* y = CameraS::AddCamera("y", true, kOver);
    CameraS::SetAsOverlayCamera(x);
    CameraS::SetAsOverlayCamera(y);
    CameraS::AddCamera("p", false, kOver);
    EXPECT_EQ(Order(), "MRpUabxy") << "one with perspective goes behind the UI";
    CameraS::AddCamera("c", true, kOver);
    EXPECT_EQ(Order(), "MRpUabcxy");

    CameraS::BringToFront(a, false);
    EXPECT_EQ(Order(), "MRpUbcaxy");
    EXPECT_EQ(a->m_depth, 6);
    const float before = x->m_depth;
    CameraS::BringToFront(x, false);
    EXPECT_EQ(Order(), "MRpUbcayx");
    EXPECT_EQ(x->m_depth, before);
    EXPECT_TRUE(CameraS::MoveToFront(x));
    EXPECT_EQ(x->m_depth, 8);

    EXPECT_TRUE(CameraS::IsInFront(a, false));
    EXPECT_FALSE(CameraS::IsInFront(a, true));
    EXPECT_TRUE(CameraS::IsInFront(x, true));
    EXPECT_FALSE(CameraS::MoveToBehindOther(x, a));
    EXPECT_FALSE(CameraS::MoveToBehindOther(a, x));
    EXPECT_TRUE(CameraS::MoveToBehindOther(a, b));
    EXPECT_EQ(Order(), "MRpUabcyx");

    CameraS::RemoveCamera(x);
    CameraS::RemoveCamera(CameraS::m_uiCamera);
    CameraS::RemoveCamera(CameraS::m_mainCamera);
    EXPECT_EQ(Order(), "MRpUabcy");
    EXPECT_FALSE(CameraS::MoveToFront(nullptr));
}

TEST_F(Cameras, HaveALayerEach) {
    Camera* first = CameraS::AddCamera("first", true, kOver);
    EXPECT_EQ(first->Owner()->Layer(), 31);
    EXPECT_EQ(first->m_layers, uint64_t{1} << 31);
    Camera* second = CameraS::AddCamera("second", true, kOver);
    CameraS::RemoveCamera(first);
    EXPECT_EQ(CameraS::AddCamera("third", true, kOver)->Owner()->Layer(), 31);
    uint64_t seen = second->m_layers | uint64_t{1} << 31;
    for (int i = 2; i < 48; ++i) {
        const Camera* more = CameraS::AddCamera("more", true, kOver);
        EXPECT_EQ(more->m_layers & seen, 0u) << i;
        seen |= more->m_layers;
    }
    Camera* tooMany = CameraS::AddCamera("too many", true, kOver);
    EXPECT_EQ(tooMany->Owner()->Layer(), 63);
    CameraS::RemoveCamera(tooMany);
}

TEST_F(Cameras, AreSwitchedOffBehindAnotherAndOnAgain) {
    Camera* a = CameraS::AddCamera("same", true, kOver);
    Camera* b = CameraS::AddCamera("same", true, kOver);
    CameraS::SetCameraEnabledByName("same", false);
    EXPECT_FALSE(a->IsEnabled());
    EXPECT_TRUE(b->IsEnabled());
    CameraS::SetCameraEnabledByName("same", true);

    CameraS::EnableRenderTextureView();
    const std::vector<Handle<Camera>> disabled = CameraS::DisableCamerasOfLowerDepth(b->m_depth);
    EXPECT_EQ(disabled.size(), 3u) << "all but the view of stored pictures";
    EXPECT_FALSE(CameraS::m_uiCamera->IsEnabled());
    EXPECT_TRUE(b->IsEnabled());
    CameraS::RemoveCamera(a);
    CameraS::DisableRenderTextureView();
    CameraS::EnableDisabledCameras(disabled);
    EXPECT_TRUE(CameraS::m_mainCamera->IsEnabled());
    EXPECT_FALSE(CameraS::m_renderTextureViewCamera->IsEnabled());
}

/// Its middle lies between two pixels.
struct CamerasOfOddWidth : ScreenTest {
    CamerasOfOddWidth() { m_screenWidth = 401; }
};

TEST_F(CamerasOfOddWidth, MeasureThePixelsOfAWorldUnit) {
    Step();
    const float pixels =
        CameraS::m_mainCamera->WorldToScreen({1, 0, 0}).x - CameraS::m_mainCamera->WorldToScreen({0, 0, 0}).x;
    EXPECT_NEAR(CameraS::m_mainCameraDistanceMultipler, pixels, 1e-3);
    EXPECT_EQ(CameraS::m_uiCamera->WorldToScreen({-200.5f, 150, 0}), Vector3(0, 300, 500));
}

Color32 PixelAt(int x, int y) {
    Graphics::DrawFrame();
    return PictureTest::Screen()->Pixel(x, y);
}

MeshRenderer* AddQuad(int layer, Color color, float size) {
    MeshRenderer* quad = SceneObject::Create()->Add<MeshRenderer>();
    quad->Owner()->SetLayer(layer);
    quad->SetMesh(Mesh::Quad(size, size));
    quad->SetSharedMaterial(New<Material>(Shader::Find("Sprites/Default")));
    quad->SharedMaterial()->SetMainColor(color);
    return quad;
}

constexpr Color32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kNothing{0, 0, 0, 255};

TEST_F(StoredPictures, FreezeTheWorldFadeItToBlackAndGoOn) {
    MeshRenderer* world = AddQuad(CameraS::m_mainCameraLayer, {1, 0, 0, 1}, 1000);
    AddQuad(CameraS::m_uiCameraLayer, {0, 1, 0, 1}, 40);
    EXPECT_EQ(PixelAt(10, 10), kRed);

    RenderTextureManager::SwitchMainCameraToRenderTexture();
    RenderTextureManager::SwitchMainCameraToRenderTexture();
    world->SetEnabled(false);
    EXPECT_FALSE(CameraS::m_mainCamera->IsEnabled());
    EXPECT_EQ(PixelAt(10, 10), kRed) << "the still";
    EXPECT_EQ(PixelAt(200, 150), kGreen) << "the UI is alive in front of it";

    int calls = 0;
    CameraS::m_storedRenderTexture->FadeOutRTBlack(0.2f, {CameraS::m_storedRenderTexture, [&] { ++calls; }});
    Step(6);
    EXPECT_NEAR(PixelAt(10, 10).r, 127, 2);
    Step(6);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(CameraS::m_renderTextureViewCamera->IsEnabled());
    CameraS::m_storedRenderTexture->FadeInRenderTexture(0.1f);
    Step(7);
    EXPECT_EQ(PixelAt(10, 10), kRed) << "the picture is still there";
    EXPECT_EQ(calls, 1);

    RenderTextureManager::SwitchRenderTextureToMainCamera();
    EXPECT_EQ(PixelAt(10, 10), kNothing);
    EXPECT_TRUE(CameraS::m_mainCamera->IsEnabled());
    CameraS::m_mainCamera->SetEnabled(false);
    RenderTextureManager::SwitchRenderTextureToMainCamera();
    EXPECT_FALSE(CameraS::m_mainCamera->IsEnabled()) << "nothing was frozen any more";
}

TEST_F(StoredPictures, FreezeAllCamerasButThoseThatStay) {
    AddQuad(CameraS::m_mainCameraLayer, {1, 0, 0, 1}, 1000);
    MeshRenderer* ui = AddQuad(CameraS::m_uiCameraLayer, {0, 1, 0, 1}, 40);
    Camera* popup = CameraS::AddCamera("popup", true, kOver);
    MeshRenderer* onPopup = AddQuad(popup->Owner()->Layer(), {0, 0, 1, 1}, 10);
    const struct {
        void (*freeze)(Camera*);
        bool popupIsAlive;
    } cases[] = {
        {[](Camera* stays) { RenderTextureManager::SwitchAllButOneCameraToRenderTexture(stays); }, true},
        {[](Camera*) { RenderTextureManager::SwitchAllButListedCamerasToRenderTexture({}); }, false},
        {[](Camera*) { RenderTextureManager::SwitchMainAndUICameraToRenderTexture(); }, true},
    };
    for (const auto& [freeze, popupIsAlive] : cases) {
        freeze(popup);
        EXPECT_EQ(popup->IsEnabled(), popupIsAlive);
        EXPECT_FALSE(CameraS::m_uiCamera->IsEnabled());
        ui->SetEnabled(false);
        onPopup->SetEnabled(false);
        EXPECT_EQ(PixelAt(10, 10), kRed);
        EXPECT_EQ(PixelAt(185, 150), kGreen);
        EXPECT_EQ(PixelAt(200, 150), popupIsAlive ? kGreen : (Color32{0, 0, 255, 255}));
        ui->SetEnabled(true);
        onPopup->SetEnabled(true);
        RenderTextureManager::SwitchAllButOneCameraFromRenderTexture();
        EXPECT_TRUE(popup->IsEnabled() && CameraS::m_uiCamera->IsEnabled());
        EXPECT_EQ(CameraS::m_storedRenderTexture->m_storedRT.Get(), nullptr);
    }
}

TEST_F(StoredPictures, AreUsedAgainForTheSameSize) {
    StoredRenderTexture* stored = CameraS::m_storedRenderTexture;
    stored->StoreRenderTexture(New<Texture>(8, 8));
    const Ref<Texture> first = stored->m_storedRT;
    stored->StoreRenderTexture(New<Texture>(8, 8));
    EXPECT_EQ(stored->m_storedRT, first);
    stored->StoreRenderTexture(New<Texture>(8, 9));
    EXPECT_TRUE(first->IsRetired());
}

TEST_F(StoredPictures, ShowPartsOfWhatACameraSees) {
    // Red, but for a green square around (100, 75) from the middle.
    AddQuad(CameraS::m_uiCameraLayer, {1, 0, 0, 1}, 1000);
    AddQuad(CameraS::m_uiCameraLayer, {0, 1, 0, 1}, 20)->Owner()->SetPosition({100, 75, -1});
    const Texture* part = CameraS::RenderPartialRenderTexture(CameraS::m_uiCamera, 0.5f, 0.5f, 1, 1, 2);
    EXPECT_EQ(part->Width(), 400);
    EXPECT_EQ(part->Height(), 300);
    EXPECT_EQ(part->Pixel(200, 150), kGreen);
    EXPECT_EQ(part->Pixel(200 - 21, 150), kRed);
    part = CameraS::RenderCameraPartiallyToTexture(CameraS::m_uiCamera, 0.1f, 0.75f, 0.75f, 40);
    EXPECT_EQ(part->Pixel(20, 20), kGreen);
    EXPECT_EQ(part->Pixel(20 - 11, 20), kRed);
    part = CameraS::RenderCameraPartiallyToTexture(CameraS::m_uiCamera, 0.5f, 1, 1, 40);
    EXPECT_EQ(part->Pixel(39, 39), kRed) << "moved so that it lies within";
    EXPECT_EQ(CameraS::RenderAllCamerasToRenderTexture()->Pixel(300, 225), kGreen);
}

TEST_F(StoredPictures, AreAsSharpAsTheWindowIsNow) {
    AddQuad(CameraS::m_uiCameraLayer, {0, 1, 0, 1}, 20)->Owner()->SetPosition({100, 75, -1});
    Graphics::SetSharpness(2);
    const Texture* picture = CameraS::RenderCameraToRenderTexture(CameraS::m_uiCamera);
    EXPECT_EQ(picture->Width(), 800);
    EXPECT_EQ(picture->Pixel(600, 450), kGreen);

    // The window changes while something is frozen.
    AddQuad(CameraS::m_mainCameraLayer, {1, 0, 0, 1}, 1000);
    RenderTextureManager::SwitchMainAndUICameraToRenderTexture();
    for (const int scale : {3, 1}) {
        Graphics::SetSharpness(static_cast<float>(scale));
        Step();
        EXPECT_EQ(CameraS::m_storedRenderTexture->m_storedRT->Width(), 400 * scale);
        Graphics::DrawFrame();
        picture = Graphics::ReadPixels({0, 0, 400.0f * scale, 300.0f * scale});
        EXPECT_EQ(picture->Pixel(300 * scale, 225 * scale), kGreen);
        EXPECT_EQ(picture->Pixel(289 * scale, 225 * scale), kRed);
    }
    RenderTextureManager::SwitchMainAndUICameraFromRenderTexture();
    EXPECT_EQ(CameraS::RenderAllCamerasToRenderTexture()->Width(), 400);
}

TEST_F(StoredPictures, TakeOverWhatTheBlurKept) {
    Blur* blur = CameraS::m_uiCamera->Owner()->Add<Blur>();
    blur->storedTex = CameraS::CreateRenderTexture(4, 4);
    Graphics::SetTarget(blur->storedTex);
    Graphics::Clear({1, 0, 0, 1});
    CameraS::m_blur = blur;
    CameraS::m_createTex = true;
    CameraS::StoreTexture();
    EXPECT_EQ(CameraS::m_storedRenderTexture->m_storedRT.Get(), nullptr) << "the view is off";
    CameraS::EnableRenderTextureView();
    CameraS::StoreTexture();
    CameraS::StoreTexture();
    const Ref<Texture> stored = CameraS::m_storedRenderTexture->m_storedRT;
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->Pixel(3, 3), kRed);
    Graphics::SetTarget(blur->storedTex);
    Graphics::Clear(kClear);
    Graphics::SetTarget(nullptr);
    CameraS::ApplyTexture();
    EXPECT_EQ(CameraS::m_renderTextureViewMaterial->MainTexture(), stored);
    EXPECT_EQ(blur->storedTex->Pixel(0, 0), kRed);

    CameraS::m_blur = nullptr;
    CameraS::m_createTex = true;
    CameraS::StoreTexture();
    EXPECT_EQ(CameraS::m_storedRenderTexture->m_storedRT->Pixel(0, 0), kNothing) << "of the screen";
}

TEST_F(StoredPictures, OfTheMainCameraLastForAFrame) {
    AddQuad(CameraS::m_mainCameraLayer, {1, 0, 0, 1}, 20);
    CameraS::RenderMainCameraToTexture(Shader::Find("Sprites/Default"));
    EXPECT_EQ(CameraS::m_mainCameraRenderTexture->Pixel(200, 150), kRed);
    EXPECT_EQ(CameraS::m_mainCameraRenderTexture->Pixel(10, 10), Color32());
    Step();
    EXPECT_EQ(CameraS::m_mainCameraRenderTexture->Pixel(200, 150), Color32());
}

TEST_F(Blurring, FreezesThePictureAfterEightFramesAndGivesItBack) {
    AddQuad(CameraS::m_uiCameraLayer, {1, 0, 0, 1}, 200);
    Camera* popup = CameraS::AddCamera("popup", true, Camera::Clear::DepthOnly);
    AddQuad(popup->Owner()->Layer(), {0, 1, 0, 1}, 20);
    for (const bool isDrawn : {true, false}) {
        int calls = 0;
        CameraS::CreateBlur(CameraS::m_uiCamera, {popup, [&] { ++calls; }});
        for (int frame = 0; frame < 7; ++frame) {
            Step();
            if (isDrawn) Graphics::DrawFrame();
        }
        EXPECT_EQ(calls, 0);
        EXPECT_TRUE(CameraS::m_uiCamera->IsEnabled());
        Step();
        EXPECT_EQ(calls, 1);
        EXPECT_EQ(CameraS::m_blur->blurSize, 2);
        EXPECT_FALSE(CameraS::m_mainCamera->IsEnabled() || CameraS::m_uiCamera->IsEnabled());
        EXPECT_TRUE(popup->IsEnabled());
        const Color32 edge = PixelAt(100, 150);
        EXPECT_TRUE(edge.r > 40 && edge.r < 215) << "half of the red is beyond the edge: " << int{edge.r};
        EXPECT_EQ(PixelAt(200, 150), Color32(0, 255, 0, 255)) << "the popup is sharp";

        CameraS::RemoveBlur();
        EXPECT_TRUE(CameraS::m_mainCamera->IsEnabled() && CameraS::m_uiCamera->IsEnabled());
        EXPECT_FALSE(CameraS::m_renderTextureViewCamera->IsEnabled());
        Step(4);
        // Somebody wants it again before it has faded.
        CameraS::CreateBlur(CameraS::m_uiCamera, {popup, [&] { ++calls; }});
        Step(4);
        EXPECT_EQ(calls, 2);
        CameraS::RemoveBlur();
        Step(7);
        EXPECT_TRUE(CameraS::m_blur->IsEnabled());
        Step();
        EXPECT_FALSE(CameraS::m_blur->IsEnabled());
        EXPECT_EQ(PixelAt(102, 150), Color32(255, 0, 0, 255));
        EXPECT_EQ(PixelAt(98, 150), Color32(0, 0, 0, 255));
    }
}

TEST_F(Blurring, OfAllThatIsShownHasACameraOfItsOwn) {
    const size_t cameras = CameraS::m_cameras.size();
    CameraS::CreateBlur({CameraS::m_uiCamera, [] { CameraS::RemoveBlur(); }});
    EXPECT_EQ(CameraS::m_cameras.size(), cameras + 1);
    Step(8);
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
    EXPECT_TRUE(CameraS::m_uiCamera->IsEnabled()) << "its own end took the blur away";
    Step(10);
    EXPECT_FALSE(CameraS::m_renderTextureViewCamera->IsEnabled());
}

TEST_F(Blurring, ForOneFrameIsSwitchedOffAgain) {
    CameraS::BlurCameraUntilFurtherNotice(CameraS::m_uiCamera);
    const Blur* blur = CameraS::m_uiCamera->Owner()->Find<Blur>();
    Graphics::DrawFrame();
    EXPECT_FALSE(blur->update);
    CameraS::DisableBlurFromCamera(CameraS::m_uiCamera);
    EXPECT_FALSE(blur->IsEnabled());
    CameraS::RemoveBlurComponentFromCamera(CameraS::m_uiCamera);
    CameraS::RemoveBlurComponentFromCamera(CameraS::m_uiCamera);
    EXPECT_EQ(CameraS::m_uiCamera->Owner()->Find<Blur>(), nullptr);
}

}  // namespace
