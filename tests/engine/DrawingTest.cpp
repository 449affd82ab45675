#include "support/Picture.h"

using namespace Engine;

namespace {

Mesh* Colored(Mesh* mesh, Color color) {
    mesh->m_colors.assign(mesh->m_positions.size(), color);
    return mesh;
}

}  // namespace

TEST_F(PictureTest, MeshesLieFarToNear) {
    Open(64, 48);
    Material* solid = New<Material>(Shader::Find("Framework/SolidColor"));
    const Color colors[] = {{1, 0, 0, 1}, {0, 1, 0, 0.5f}, {0, 0, 1, 0.5f}};
    for (int i = 0; i < 3; ++i) {
        MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
        renderer->SetSharedMaterial(solid);
        renderer->SetMesh(Colored(Mesh::Quad(20, 20), colors[i]));
        renderer->Owner()->SetPosition({i * 8 - 8, i * 6 - 6, -i});
    }
    EXPECT_TRUE(LooksLike("depths"));
}
