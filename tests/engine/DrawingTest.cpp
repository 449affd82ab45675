#include "base/Random.h"
#include "support/Picture.h"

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
    std::printf("draws %d\n", Graphics::LastFrame().draws);
}
