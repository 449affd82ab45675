#include "engine/Renderer.h"

#include "engine/Blur.h"
#include "engine/Line.h"
#include "engine/Projector.h"
#include "engine/Time.h"
#include "support/LogReader.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

class RendererTest : public PictureTest {};

/// A frame with four different corners around a striped middle, 24 pixels wide and high.
Texture* Frame() {
    Texture* texture = New<Texture>(24, 24);
    std::vector<Color32> pixels(24 * 24);
    for (int y = 0; y < 24; ++y) {
        for (int x = 0; x < 24; ++x) {
            const bool left = x < 8, right = x >= 16, bottom = y < 8, top = y >= 16;
            Color32 color{90, 90, static_cast<uint8_t>((x + y) % 8 < 4 ? 90 : 200), 255};
            if (left || right || bottom || top) color = {230, 200, 90, 255};
            if (left && bottom) color = {220, 40, 40, 255};
            if (right && bottom) color = {40, 200, 40, 255};
            if (left && top) color = {60, 60, 230, 255};
            if (right && top) color = {250, 250, 250, 255};
            pixels[static_cast<size_t>(y * 24 + x)] = color;
        }
    }
    texture->SetPixels(0, 0, 24, 24, pixels);
    texture->Apply();
    return texture;
}

SpriteRenderer* Show(Sprite* sprite, Vector2 position) {
    SpriteRenderer* renderer = SceneObject::Create()->Add<SpriteRenderer>();
    renderer->m_sprite = sprite;
    renderer->Owner()->SetPosition(Vector3(position, 0));
    return renderer;
}

MeshRenderer* ShowColored(Color color, float width, float height, Vector3 position) {
    MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
    renderer->SetSharedMaterial(
        New<Material>(Shader::Find("Framework/Shaders/UpdatedShaders/VertexColorNoTex"), "Plain"));
    renderer->OwnProperties().SetColor("_Color", color);
    renderer->SetMesh(Mesh::Quad(width, height));
    renderer->Owner()->SetPosition(position);
    return renderer;
}

}  // namespace

TEST_F(RendererTest, SpritesStretchSliceAndTile) {
    Open(200, 120);
    Sprite* frame = New<Sprite>(Frame(), Rect{0, 0, 24, 24}, "frame", Vector2(0.5f), 1.0f);
    Show(frame, {-80, 40});
    Show(frame, {-50, 40})->m_flipX = true;
    SpriteRenderer* turned = Show(frame, {-15, 40});
    turned->m_flipY = true;
    turned->m_color = {1, 0.5f, 1, 0.6f};
    turned->Owner()->SetLocalEuler({0, 0, 30});

    const auto fill = [&](SpriteRenderer::Mode mode, Vector2 position, Vector2 size, float border) {
        SpriteRenderer* renderer = Show(frame, position);
        renderer->m_mode = mode;
        renderer->m_size = size;
        renderer->m_borders = Vector4(border);
        return renderer;
    };
    fill(SpriteRenderer::Mode::Sliced, {-55, -20}, {80, 60}, 8);
    fill(SpriteRenderer::Mode::Sliced, {0, -40}, {10, 30}, 8);  // smaller than its borders
    fill(SpriteRenderer::Mode::Tiled, {50, 35}, {80, 36}, 0);
    const SpriteRenderer* tiled = fill(SpriteRenderer::Mode::Tiled, {50, -25}, {80, 60}, 8);
    EXPECT_TRUE(LooksLike("sprites"));
    EXPECT_EQ(tiled->WorldBounds().min, Vector3(10, -55, 0));
    EXPECT_EQ(tiled->WorldBounds().max, Vector3(90, 5, 0));
}

TEST_F(RendererTest, RenderersHaveMaterialsAndMeshesOfTheirOwn) {
    const int materials = Material::Living(), meshes = Mesh::Living();
    MeshRenderer* renderer = ShowColored(kWhite, 1, 1, {0, 0, 0});
    const Ref<Material> shared = renderer->SharedMaterial();
    Material* own = renderer->OwnMaterial();
    EXPECT_EQ(own->Name(), "Plain (Instance)");
    EXPECT_EQ(renderer->OwnMaterial(), own);
    EXPECT_EQ(renderer->SharedMaterial(), own);
    own->SetMainColor({1, 0, 0, 1});
    EXPECT_EQ(shared->MainColor(), kWhite);
    EXPECT_EQ(New<Material>(*shared)->Name(), "Plain");

    // A copy begins with the same material and makes its own when asked.
    MeshRenderer* copy = renderer->Owner()->Copy()->Find<MeshRenderer>();
    EXPECT_EQ(copy->SharedMaterial(), own);
    EXPECT_NE(copy->OwnMaterial(), own);
    EXPECT_EQ(copy->OwnMaterial()->MainColor(), own->MainColor());

    // So does a mesh, whose owner may destroy it.
    Mesh* const mesh = renderer->GetMesh();
    EXPECT_EQ(renderer->OwnMesh(), mesh);
    EXPECT_EQ(copy->GetMesh(), mesh);
    copy->OwnMesh()->Destroy();
    EXPECT_FALSE(mesh->IsRetired());
    EndFrame();
    EXPECT_EQ(Material::Living(), materials + 3);
    EXPECT_EQ(Mesh::Living(), meshes + 2);
}

TEST_F(RendererTest, WhatWasDestroyedIsNotShown) {
    Open(16, 16, kBlack);
    Texture* texture = Frame();
    SpriteRenderer* sprite = Show(New<Sprite>(texture, Rect{0, 0, 24, 24}, "", Vector2(0.5f), 1.0f), {0, 0});
    Graphics::DrawFrame();
    EXPECT_NE(Screen()->Pixel(8, 8), (Color32{0, 0, 0, 255}));
    texture->Destroy();
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(8, 8), (Color32{0, 0, 0, 255}));

    sprite->Owner()->DestroyNow();
    MeshRenderer* mesh = ShowColored(kWhite, 30, 30, {0, 0, 0});
    mesh->GetMesh()->m_triangles.push_back(9);  // a faulty mesh spoils nothing else
    ShowColored({0, 1, 0, 1}, 30, 30, {0, 0, -1});
    const LogReader log;
    Graphics::DrawFrame();
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(Screen()->Pixel(8, 8), (Color32{0, 255, 0, 255}));
}

TEST_F(RendererTest, LinesTurnCornersAndTrailsFollow) {
    Open(200, 120);
    LineRenderer* line = SceneObject::Create()->Add<LineRenderer>();
    line->m_points = {{-90, -50, 0}, {-40, 40, 0}, {0, -40, 0}, {0, 40, 0}};
    line->m_startWidth = 4;
    line->m_endWidth = 16;
    line->m_colors =
        Gradient({{0, {1, 0, 0, 1}}, {0.5f, {1, 1, 0, 1}}, {1, {0, 1, 0, 1}}}, {{0, 1}, {1, 0.3f}});

    Texture* stripes = New<Texture>(8, 1);
    stripes->SetPixels(0, 0, 4, 1, std::vector<Color32>(4, {255, 255, 255, 255}));
    stripes->SetWrap(Wrap::Repeat);
    LineRenderer* dashed = SceneObject::Create()->Add<LineRenderer>();
    dashed->m_points = {{20, -50, 0}, {90, -50, 0}};
    dashed->m_startWidth = dashed->m_endWidth = 6;
    dashed->m_pictureLength = 14;
    dashed->OwnMaterial()->SetMainTexture(stripes);

    TrailRenderer* trail = SceneObject::Create()->Add<TrailRenderer>();
    trail->m_time = 0.5f;
    trail->m_startWidth = 12;
    trail->m_endWidth = 0;
    for (int i = 0; i < 60; ++i) {
        const float angle = static_cast<float>(i) * 0.1f;
        trail->Owner()->SetPosition({55 + 30 * std::cos(angle), 10 + 30 * std::sin(angle), 0});
        Time::Advance(1.0f / 60);
        Scene::Update();
    }
    EXPECT_TRUE(LooksLike("lines"));
    trail->Clear();
    EXPECT_EQ(trail->WorldBounds().Center(), trail->Owner()->Position());
}

TEST_F(RendererTest, ProjectorsThrowOntoMeshesOfOtherLayers) {
    Camera* camera = Open(160, 100);
    camera->Owner()->SetPosition({0, 200, -200});
    camera->Owner()->SetLocalEuler({45, 0, 0});
    MeshRenderer* ground = ShowColored({0.5f, 0.7f, 0.4f, 1}, 120, 90, {0, 0, 0});
    ground->Owner()->SetLocalEuler({90, 0, 0});
    MeshRenderer* ignored = ShowColored({0.8f, 0.8f, 0.4f, 1}, 60, 30, {40, 1, 0});
    ignored->Owner()->SetLocalEuler({90, 0, 0});
    ignored->Owner()->SetLayer(9);

    Projector* projector = SceneObject::Create()->Add<Projector>();
    projector->Owner()->SetPosition({20, 50, 0});
    projector->Owner()->SetLocalEuler({90, 0, 0});
    projector->m_size = 30;
    projector->m_ignoredLayers = uint64_t{1} << 9;
    projector->m_material = New<Material>(Shader::Find("Sprites/Default"));
    projector->m_material->SetMainTexture(Frame());
    projector->m_material->SetMainColor({1, 1, 1, 0.6f});
    EXPECT_TRUE(LooksLike("projector"));
}

TEST_F(RendererTest, BlurredPicturesAreKept) {
    Camera* camera = Open(160, 100);
    MeshRenderer* shown = ShowColored({1, 0.8f, 0.3f, 1}, 60, 40, {0, 0, 0});
    Blur* blur = camera->Owner()->Add<Blur>();
    blur->update = blur->updateOnce = true;
    EXPECT_TRUE(LooksLike("blur"));
    EXPECT_FALSE(blur->update);
    ASSERT_TRUE(blur->storedTex);
    EXPECT_EQ(blur->storedTex->Width(), 40);

    // Without updates the picture is sharp again, or with `done` the kept one.
    shown->SetEnabled(false);
    Graphics::DrawFrame();
    const Color32 background = Screen()->Pixel(80, 50);
    blur->done = true;
    Graphics::DrawFrame();
    EXPECT_NE(Screen()->Pixel(80, 50), background);
    EXPECT_TRUE(Compare(*Screen(), "blur"));

    // A sharper window shows it no less blurred.
    Graphics::SetSharpness(2);
    blur->update = true;
    Graphics::DrawFrame();
    EXPECT_EQ(blur->storedTex->Width(), 40);
}

TEST_F(RendererTest, ARenderersTextureWinsOverTheSpritesAndThatOverTheMaterials) {
    Open(16, 16, kBlack);
    const auto plain = [](Color32 color) {
        Texture* texture = New<Texture>(4, 4);
        texture->SetPixels(0, 0, 4, 4, std::vector<Color32>(16, color));
        return texture;
    };
    const Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255}, blue{0, 0, 255, 255};
    SpriteRenderer* sprite =
        Show(New<Sprite>(plain(green), Rect{0, 0, 4, 4}, "", Vector2(0.5f), 0.1f), {0, 0});
    sprite->OwnMaterial()->SetMainTexture(plain(red));
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(8, 8), green);
    sprite->OwnProperties().SetTexture("_MainTex", plain(blue));
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(8, 8), blue);
    sprite->OwnProperties().Clear();
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(8, 8), green);
}
