#include <cstdio>

#include "base/Random.h"
#include "benchmarks/Ratio.h"
#include "engine/Application.h"
#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "engine/Renderer.h"
#include "engine/Scene.h"
#include "gallery/Gallery.h"

using namespace Engine;

namespace {

/// Draws the layers and waits until the picture is there.
void Draw(Camera* camera, uint64_t layers) {
    camera->m_layers = layers;
    Graphics::DrawFrame();
    Graphics::ReadPixels({0, 0, 1, 1})->Pixel(0, 0);
    EndFrame();
}

Camera* OpenScreen() {
    Scene::Reset();
    Graphics::OpenOffScreen(1600, 900);
    Camera* camera = SceneObject::Create("Main Camera")->Add<Camera>();
    camera->Owner()->SetPosition({0, 0, -500});
    camera->m_size = 450;
    return camera;
}

MeshRenderer* Add(int layer, Material* material, Mesh* mesh, Vector3 position) {
    MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
    renderer->Owner()->SetLayer(layer);
    renderer->Owner()->SetPosition(position);
    renderer->SetSharedMaterial(material);
    renderer->SetMesh(mesh);
    return renderer;
}

Texture* Plain(Color32 color) {
    Texture* texture = New<Texture>(64, 64);
    texture->SetPixels(0, 0, 64, 64, std::vector<Color32>(64 * 64, color));
    return texture;
}

Vector3 AnyPlace(Random& random, float depth) {
    return {random.Range(-780.0f, 780.0f), random.Range(-430.0f, 430.0f), depth};
}

Mesh* NewQuad(float size) {
    Mesh* mesh = Mesh::Quad(size, size);
    mesh->m_colors.assign(4, {1, 1, 1, 0.5f});
    return mesh;
}

/// All meshes as one, each at its place.
Mesh* AsOne(const std::vector<MeshRenderer*>& renderers) {
    std::vector<Mesh*> placed;
    for (const MeshRenderer* renderer : renderers) {
        Mesh* mesh = New<Mesh>(*renderer->GetMesh());
        for (Vector3& position : mesh->m_positions)
            position += renderer->Owner()->Position();
        placed.push_back(mesh);
    }
    return Mesh::Combine(placed);
}

/// Panels, bars and texts are rebuilt all the time: 10,000 small meshes made, drawn and dropped in each
/// frame, against the same vertices in one mesh that stays.
const bool g_smallMeshes = CompareTimes("small_meshes", [] {
    Camera* camera = OpenScreen();
    Material* material = New<Material>(Shader::Find("Sprites/Default"));
    material->SetMainTexture(Plain({255, 200, 100, 255}));
    Random random(1);
    std::vector<MeshRenderer*> renderers;
    for (int i = 0; i < 10000; ++i)
        renderers.push_back(Add(0, material, NewQuad(8), AnyPlace(random, 0)));
    Add(1, material, AsOne(renderers), {0, 0, 0});
    return Contest{
        .measured =
            [camera, renderers] {
                for (MeshRenderer* renderer : renderers)
                    renderer->SetMesh(NewQuad(8));
                Draw(camera, 1);
            },
        .baseline = [camera] { Draw(camera, 2); },
    };
});

/// A busy battle: 5,000 sprites in 5 materials, each at a depth of its own, against one mesh.
const bool g_spritesSorted = CompareTimes("sprites_sorted", [] {
    Camera* camera = OpenScreen();
    Random random(1);
    std::vector<Ref<Material>> materials;
    for (int i = 0; i < 5; ++i) {
        materials.emplace_back(New<Material>(Shader::Find("Sprites/Default")));
        materials.back()->SetMainTexture(Plain({255, static_cast<uint8_t>(i * 50), 100, 255}));
        materials.back()->SetMainColor({1, 1, 1, 0.9f});
    }
    std::vector<MeshRenderer*> renderers;
    for (int i = 0; i < 5000; ++i) {
        const float depth = static_cast<float>((i * 37) % 5000) * 0.01f;
        renderers.push_back(
            Add(0, materials[static_cast<size_t>(i) % 5], NewQuad(32), AnyPlace(random, depth)));
    }
    Add(1, materials[0], AsOne(renderers), {0, 0, 0});
    Draw(camera, 1);
    std::printf("sprites_sorted draw calls: %d\n", Graphics::LastFrame().draws);
    return Contest{
        .measured = [camera] { Draw(camera, 1); },
        .baseline = [camera] { Draw(camera, 2); },
    };
});

/// A busy screen of the game, against one picture that covers the screen and lets through what is behind it.
const bool g_busyScreen = CompareTimes("busy_screen", [] {
    Camera* camera = OpenScreen();
    Material* cover = New<Material>(Shader::Find("Sprites/Default"));
    cover->SetMainTexture(Plain({255, 200, 100, 128}));
    Add(9, cover, Mesh::Quad(1600, 900), {0, 0, 0});
    BuildGallery();
    for (int i = 0; i < 60; ++i)
        StepFrame(nullptr);
    std::vector<Camera*> screen = Camera::All();
    std::erase(screen, camera);
    const auto show = [camera, screen](bool isBusy) {
        camera->SetEnabled(!isBusy);
        for (Camera* other : screen)
            other->SetEnabled(isBusy);
    };
    show(true);
    Draw(camera, 0);
    std::printf("busy_screen draw calls: %d\n", Graphics::LastFrame().draws);
    return Contest{
        .measured =
            [=] {
                show(true);
                Draw(camera, 1 << 9);
            },
        .baseline =
            [=, isFaint = false]() mutable {
                show(false);
                // What stays as it is would be drawn once, kept as a picture and copied.
                isFaint = !isFaint;
                cover->SetMainColor({1, 1, 1, isFaint ? 0.9f : 1});
                Draw(camera, 1 << 9);
            },
    };
});

}  // namespace
