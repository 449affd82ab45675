#include "engine/Camera.h"

#include "support/Picture.h"

using namespace Engine;

namespace {

Camera* At(Vector3 position, Vector3 euler = Vector3(0)) {
    Camera* camera = SceneObject::Create()->Add<Camera>();
    camera->Owner()->SetPosition(position);
    camera->Owner()->SetEuler(euler);
    return camera;
}

void ExpectNear(Vector3 shown, Vector3 expected) {
    EXPECT_LT(glm::distance(shown, expected), 0.01f) << shown.x << " " << shown.y << " " << shown.z << " for "
                                                     << expected.x << " " << expected.y << " " << expected.z;
}

class CameraTest : public PictureTest {
    void SetUp() override { Graphics::OpenOffScreen(400, 200); }
};

}  // namespace

TEST_F(CameraTest, PlacesOnTheScreenAndInTheWorldBelongTogether) {
    Camera* flat = At({10, 0, -500});
    flat->m_size = 100;  // one unit is one pixel
    ExpectNear(flat->WorldToScreen({10, 0, 0}), {200, 100, 500});
    ExpectNear(flat->WorldToScreen({60, 25, -20}), {250, 125, 480});
    ExpectNear(flat->ScreenToWorld({250, 125, 480}), {60, 25, -20});
    ExpectNear(flat->WorldToViewport({110, 100, 0}), {0.75f, 1, 500});

    Camera* deep = At({0, 0, -100});
    deep->m_orthographic = false;
    deep->m_fieldOfView = 90;
    ExpectNear(deep->WorldToScreen({100, 50, 0}), {300, 150, 100});
    ExpectNear(deep->ScreenToWorld({300, 150, 100}), {100, 50, 0});
    // The line goes on behind the camera.
    ExpectNear(deep->ScreenToWorld({300, 150, -100}), {-100, -50, -200});

    Camera* tilted = At({0, -30, -30}, {-45, 0, 0});
    const Camera::Ray ray = tilted->ScreenRay({200, 100});
    ExpectNear(ray.direction, {0, 0.7071f, 0.7071f});
    ExpectNear(tilted->WorldToScreen({0, 0, 0}), {200, 100, 42.426f});
}

TEST_F(CameraTest, ViewportsTakePartOfTheScreen) {
    Camera* camera = At({0, 0, -10});
    camera->m_size = 50;
    camera->m_viewport = {0.5f, 0.25f, 0.25f, 0.5f};
    EXPECT_EQ(camera->PixelRect(), (Rect{200, 50, 100, 100}));
    EXPECT_EQ(camera->Aspect(), 1);
    ExpectNear(camera->WorldToScreen({0, 0, 0}), {250, 100, 10});
    camera->m_background = {0, 1, 0, 1};
    Graphics::DrawFrame();
    const Texture* screen = Screen();
    const Color32 green{0, 255, 0, 255}, black{0, 0, 0, 255};
    EXPECT_EQ(screen->Pixel(200, 50), green);
    EXPECT_EQ(screen->Pixel(299, 149), green);
    EXPECT_EQ(screen->Pixel(199, 50), black);
    EXPECT_EQ(screen->Pixel(300, 149), black);

    // A larger window shows the same in more pixels.
    Graphics::SetSharpness(2);
    Graphics::DrawFrame();
    EXPECT_EQ(camera->PixelRect(), (Rect{200, 50, 100, 100}));
    screen = Graphics::ReadPixels({0, 0, 800, 400});
    EXPECT_EQ(screen->Pixel(400, 100), green);
    EXPECT_EQ(screen->Pixel(599, 299), green);
    EXPECT_EQ(screen->Pixel(399, 100), black);
    EXPECT_EQ(screen->Pixel(600, 299), black);

    // Scroll views that are scrolled away have an empty one.
    camera->m_viewport.width = 0;
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(200, 50), black);
    ExpectNear(camera->ScreenToWorld({10, 10, 10}), {0, 0, 0});
    EXPECT_EQ(camera->Aspect(), 1);
}

TEST_F(CameraTest, CamerasDrawTheirLayersInOrderOfDepth) {
    const Color32 colors[] = {{255, 0, 0, 255}, {0, 0, 255, 255}};
    Material* solid = New<Material>(Shader::Find("Framework/Shaders/UpdatedShaders/VertexColorNoTex"));
    Camera* cameras[2];
    for (int i = 0; i < 2; ++i) {
        cameras[i] = At({0, 0, -10});
        cameras[i]->m_layers = uint64_t{1} << (i * 40);
        cameras[i]->m_clear = Camera::Clear::DepthOnly;
        MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
        renderer->Owner()->SetLayer(i * 40);
        renderer->SetSharedMaterial(solid);
        renderer->SetMesh(Mesh::Quad(100, 100));
        renderer->OwnProperties().SetColor("_Color", i ? Color{0, 0, 1, 1} : Color{1, 0, 0, 1});
    }
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(200, 100), colors[1]) << "equal depths: the later one is in front";
    cameras[0]->m_depth = 1;
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(200, 100), colors[0]);
    cameras[0]->SetEnabled(false);
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(200, 100), colors[1]);
    EXPECT_EQ(Camera::All(), std::vector<Camera*>{cameras[1]});

    // A switched-off camera still draws when told to, here into a texture with other shaders.
    cameras[0]->m_target = New<RenderTexture>(40, 20);
    cameras[0]->m_clear = Camera::Clear::Color;
    cameras[0]->m_background = kClear;
    cameras[0]->Render();
    EXPECT_EQ(cameras[0]->m_target->Pixel(20, 10), colors[0]);
    EXPECT_EQ(cameras[0]->PixelRect(), (Rect{0, 0, 40, 20}));
    cameras[0]->RenderWith(Shader::Find("Corbeline/Unlit/ColorUnlit"), "RenderType");
    EXPECT_EQ(cameras[0]->m_target->Pixel(20, 10), Color32{}) << "the mesh's shader has another tag";
}
