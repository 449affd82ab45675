#include "base/Random.h"
#include "engine/Particles.h"
#include "support/Picture.h"

extern "C" size_t __sanitizer_get_current_allocated_bytes();

using namespace Engine;

namespace {

constexpr const char* kSolid = "Framework/Shaders/UpdatedShaders/VertexColorNoTex";

Mesh* Colored(Mesh* mesh, Color color) {
    mesh->m_colors.assign(mesh->m_positions.size(), color);
    return mesh;
}

MeshRenderer* Show(Mesh* mesh, Material* material, Vector3 position) {
    MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
    renderer->SetMesh(mesh);
    renderer->SetSharedMaterial(material);
    renderer->Owner()->SetPosition(position);
    return renderer;
}

/// A disc with soft edges.
Texture* Disc(int size, Color32 color, Wrap wrap = Wrap::Clamp) {
    Texture* texture = New<Texture>(size, size);
    std::vector<Color32> pixels;
    const float middle = static_cast<float>(size - 1) / 2;
    for (int i = 0; i < size * size; ++i) {
        const float distance = glm::length(Vector2(i % size, i / size) - middle);
        color.a = static_cast<uint8_t>(std::clamp(middle - distance, 0.0f, 1.0f) * 255);
        pixels.push_back(color);
    }
    texture->SetPixels(0, 0, size, size, pixels);
    texture->Apply();
    texture->SetWrap(wrap);
    return texture;
}

}  // namespace

TEST_F(PictureTest, FarThingsLieBehindNearOnesWhateverTheirMaterials) {
    Open(64, 48);
    Material* solid = New<Material>(Shader::Find(kSolid));
    const Color colors[] = {{1, 0, 0, 1}, {0, 1, 0, 0.5f}, {0, 0, 1, 0.5f}};
    for (int i = 0; i < 3; ++i)
        Show(Colored(Mesh::Quad(20, 20), colors[i]), solid, {i * 8 - 8, i * 6 - 6, -i});
    EXPECT_TRUE(LooksLike("depths"));
}

// Draws that were put together must give what each thing drawn alone gives.
TEST_F(PictureTest, SharedDrawsGiveThePictureOfSingleOnes) {
    Camera* camera = Open(320, 180);
    Random random(7);
    std::vector<Ref<Material>> materials;
    for (const char* shader : {"Sprites/Default", "Framework/VertexColorUnlitDoubleRenderTexture", kSolid}) {
        for (int i = 0; i < 5; ++i) {
            Material* material = New<Material>(Shader::Find(shader));
            const Color32 color{static_cast<uint8_t>(i * 60), static_cast<uint8_t>(255 - i * 40), 128, 255};
            material->SetMainTexture(Disc(i == 4 ? 24 : 16, color, i == 3 ? Wrap::Repeat : Wrap::Clamp));
            material->SetMainColor({random.Value(), 1, 1, 0.8f});
            materials.emplace_back(material);
        }
    }
    std::vector<Renderer*> order;
    for (int i = 0; i < 400; ++i) {
        const float size = i % 50 == 0 ? 90 : random.Range(4.0f, 24.0f);
        const Vector3 place(random.Range(-160.0f, 160.0f), random.Range(-90.0f, 90.0f),
                            random.Range(-50, 50));
        MeshRenderer* renderer = Show(Colored(Mesh::Quad(size, size), {1, random.Value(), 0.6f, 0.9f}),
                                      materials[static_cast<size_t>(random.Range(0, 15))], place);
        renderer->m_sortingOrder = random.Range(0, 3);
        order.push_back(renderer);
    }
    Graphics::DrawFrame();
    const Ref<Texture> together = Screen();
    EXPECT_LT(Graphics::LastFrame().draws, 150);

    std::stable_sort(order.begin(), order.end(), [](const Renderer* a, const Renderer* b) {
        if (a->m_sortingOrder != b->m_sortingOrder) return a->m_sortingOrder < b->m_sortingOrder;
        return a->Owner()->Position().z > b->Owner()->Position().z;
    });
    for (Renderer* renderer : order)
        renderer->Owner()->SetLayer(1);
    camera->m_layers = 1;
    for (Renderer* renderer : order) {
        renderer->Owner()->SetLayer(0);
        camera->Render();
        camera->m_clear = Camera::Clear::Nothing;
        renderer->Owner()->SetLayer(1);
    }
    EXPECT_EQ(Differences(*Screen(), *together, nullptr, 2), 0);
}

TEST_F(PictureTest, GroundThatStandsStillIsKeptUntilItChanges) {
    Camera* camera = Open(160, 90);
    Material* solid = New<Material>(Shader::Find(kSolid));
    const Ref<Material> field = New<Material>(Shader::Find("Sprites/Default"));
    const Ref<Texture> grass = Disc(64, {200, 255, 0, 255});
    field->SetMainTexture(grass);
    MeshRenderer* ground = Show(Mesh::Quad(120, 70), field, {0, 0, 5});
    Show(Colored(Mesh::Quad(60, 60), {0, 0, 0, 0.5f}), solid, {20, 0, 4});
    MeshRenderer* unit = Show(Colored(Mesh::Quad(20, 20), {1, 0, 0, 0.7f}), solid, {0, 0, 0});
    // Out of sight lies what moves below the ground, and what would need a draw of its own.
    ParticleSystem* leaves = SceneObject::Create()->Add<ParticleSystem>();
    leaves->SetSharedMaterial(solid);
    leaves->Owner()->SetPosition({0, 300, 6});
    Show(Mesh::Quad(20, 20), field, {0, 300, -1});

    const std::pair<const char*, std::function<void()>> changes[] = {
        {"nothing", [] {}},
        {"its place", [&] { ground->Owner()->SetPosition({5, 5, 5}); }},
        {"its picture",
         [&] {
             grass->SetPixels(20, 20, 20, 20, std::vector<Color32>(400, {0, 0, 255, 255}));
             grass->Apply();
         }},
        {"its colour", [&] { field->SetMainColor({1, 0.5f, 1, 0.9f}); }},
        {"the view", [&] { camera->m_size = 30; }},
        {"the background", [&] { camera->m_background = {0, 0.5f, 0, 1}; }},
        {"what lies on it", [&] { Show(Colored(Mesh::Quad(9, 50), {1, 1, 0, 0.5f}), solid, {0, 0, 4.5f}); }},
        {"the device",
         [] {
             Graphics::Close();
             Graphics::OpenOffScreen(160, 90);
         }},
        {"the screen", [] { Graphics::OpenOffScreen(320, 180); }},
        {"the window", [] { Graphics::SetSharpness(1.5f); }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        change();
        int draws = 0;
        for (int frame = 0; frame < 40; ++frame) {
            unit->Owner()->SetPosition({frame, 0, 0});
            leaves->Simulate(0.1f);
            Graphics::DrawFrame();
            draws = Graphics::LastFrame().draws;
            const Ref<Texture> shown = Screen();
            Camera* other = camera->Owner()->Copy()->Find<Camera>();
            other->Render();  // has kept nothing
            ASSERT_EQ(Differences(*Screen(), *shown, nullptr, 0), 0) << "in frame " << frame;
            other->Owner()->DestroyNow();
            EndFrame();
        }
        EXPECT_EQ(draws, 1) << "what moves";
    }
}

TEST_F(PictureTest, GroundIsKeptWhileTheViewShakes) {
    Camera* camera = Open(320, 180);
    Material* solid = New<Material>(Shader::Find(kSolid));
    Material* field = New<Material>(Shader::Find("Sprites/Default"));
    field->SetMainTexture(Disc(64, {200, 255, 0, 255}));
    Show(Mesh::Quad(400, 300), field, {0, 0, 5});
    Show(Colored(Mesh::Quad(10, 60), {0, 0, 0, 0.5f}), solid, {166, 0, 4});  // just outside
    Show(Colored(Mesh::Quad(60, 10), {1, 1, 1, 1}), solid, {0, -94, 4});
    MeshRenderer* unit = Show(Colored(Mesh::Quad(20, 20), {1, 0, 0, 0.7f}), solid, {0, 0, 0});
    const auto place = [camera](Vector2 at) { camera->Owner()->SetPosition({at, -500}); };
    int frame = 0;
    const auto draws = [&] {
        unit->Owner()->SetPosition({frame++ % 50, 0, 0});
        Graphics::DrawFrame();
        return Graphics::LastFrame().draws;
    };
    const auto differences = [&] {
        const Ref<Texture> shown = Screen();
        Camera* other = camera->Owner()->Copy()->Find<Camera>();
        other->Render();  // has kept nothing
        const int count = Differences(*Screen(), *shown, nullptr, 2);
        other->Owner()->DestroyNow();
        return count;
    };
    for (int i = 0; i < 40; ++i)
        draws();

    place({0, 1});
    EXPECT_GT(draws(), 1) << "the picture has yet to become larger than the screen";
    for (const Vector2 shake : {Vector2(9, 0), Vector2(-8, 11), Vector2(0, -9), Vector2(3, 4)}) {
        place(shake);
        EXPECT_EQ(draws(), 1) << "what moves";
        EXPECT_EQ(differences(), 0) << "at " << shake.x << ", " << shake.y;
    }
    place({0.5f, 0.3f});
    EXPECT_EQ(draws(), 1) << "while it moves, parts of a pixel don't count";
    draws();
    EXPECT_EQ(differences(), 0) << "at rest";
    place({60, 0});
    draws();
    EXPECT_EQ(differences(), 0) << "farther than the picture reaches";
}

/// A window shows each frame. Here nobody does, and the device must not keep them all.
TEST_F(PictureTest, FramesThatNobodyLooksAtTakeNoMemory) {
    Open(16, 16);
    Mesh* mesh = New<Mesh>();
    for (uint32_t i = 0; i < 300; ++i) {
        mesh->m_triangles.push_back(i);
        mesh->m_positions.emplace_back(i % 3 == 1, i % 3 == 2, 0);
    }
    Show(mesh, New<Material>(Shader::Find(kSolid)), {0, 0, 0});
    const auto memoryAfter = [](int frames) {
        for (int i = 0; i < frames; ++i)
            Graphics::DrawFrame();
        return __sanitizer_get_current_allocated_bytes();
    };
    const size_t before = memoryAfter(10);
    EXPECT_LT(memoryAfter(3000), before + (20 << 20));
}

TEST_F(PictureTest, SoftenedShapesHaveSmoothCornersAndCrispSides) {
    Open(120, 60);
    Material* solid = New<Material>(Shader::Find(kSolid));
    // A panel of two halves with rounded corners on the left, as panels with a gradient are made.
    Mesh* mesh = New<Mesh>();
    const auto add = [mesh](const std::vector<Vector3>& outline, Color color) {
        const uint32_t first = static_cast<uint32_t>(mesh->m_positions.size());
        mesh->m_positions.insert(mesh->m_positions.end(), outline.begin(), outline.end());
        mesh->m_colors.resize(mesh->m_positions.size(), color);
        for (uint32_t i = 2; i < outline.size(); ++i)
            mesh->m_triangles.insert(mesh->m_triangles.end(), {first, first + i - 1, first + i});
    };
    std::vector<Vector3> left{{0, 20, 0}, {0, -20, 0}};
    for (int i = 0; i <= 16; ++i) {
        const float angle = static_cast<float>(i) / 16 * 3.14159265f;
        left.emplace_back(-20 - 20 * std::sin(angle), -20 * std::cos(angle), 0);
    }
    add(left, {0.9f, 0.8f, 0.5f, 1});
    add({{0, 20, 0}, {30, 20, 0}, {30, -20, 0}, {0, -20, 0}}, {0.9f, 0.6f, 0.3f, 1});
    mesh->SoftenEdges();
    Show(mesh, solid, {0, 0, 0});
    EXPECT_TRUE(LooksLike("soft_edges"));
    const Texture* screen = Screen();
    EXPECT_EQ(screen->Pixel(89, 30), screen->Pixel(70, 30)) << "the last pixel inside";
    EXPECT_EQ(screen->Pixel(90, 30), screen->Pixel(110, 30)) << "the first pixel outside";
}
