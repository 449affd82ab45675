#include "meta/field/Breeze.h"

#include <cmath>
#include <numbers>

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "engine/Time.h"

namespace Brindlemark {

namespace {

constexpr int kParts = 8;
constexpr Vector2 kDrawing{800, 480};  // of a camp, around its middle

/// Where the drawings of the camps have them, with the drawings' own scale.
struct Place {
    int firstRank;
    bool isFlag;
    Vector2 place;  ///< y goes down
    float scale;
};
constexpr Place kPlaces[] = {
    {0, false, {-60, 213}, 0.7f},  {1, true, {-150, 196}, 0.9f}, {6, true, {170, 206}, 0.95f},
    {8, true, {-320, 222}, 0.85f}, {8, true, {330, 222}, 0.85f},
};

/// Small camps are drawn larger.
std::pair<float, float> ScaleAndDown(int rank) {
    if (rank < 2) return {1.5f, -103};
    return rank < 4 ? std::pair(1.15f, -31.0f) : std::pair(1.0f, 0.0f);
}

Engine::Material* MaterialOf(const char* picture) {
    auto* material = New<Engine::Material>(Engine::Shader::Find("Sprites/Default"));
    material->SetMainTexture(Engine::Resources::Load<Engine::Texture>(picture));
    return material;
}

}  // namespace

std::vector<Engine::Renderer*> Breeze::AddTo(const Engine::SpriteRenderer& camp, int rank) {
    std::vector<Engine::Renderer*> all;
    if (!camp.m_sprite) return all;
    const Vector2 unit = camp.m_sprite->Size() / kDrawing;
    const auto [campScale, down] = ScaleAndDown(rank);
    for (const Place& place : kPlaces) {
        if (rank < place.firstRank) continue;
        Engine::SceneObject* object = Engine::SceneObject::Create(place.isFlag ? "Flag" : "Flame");
        object->SetParent(camp.Owner(), false);
        object->SetLayer(camp.Owner()->Layer());
        const Vector2 middle = place.place * campScale + Vector2(0, down);
        object->SetLocalPosition({middle.x * unit.x, -middle.y * unit.y, -0.01f});
        object->SetLocalScale({campScale * place.scale * unit, 1});
        auto* renderer = object->Add<Engine::MeshRenderer>();
        renderer->SetSharedMaterial(MaterialOf(place.isFlag ? "slidebase/flag" : "slidebase/flame"));
        auto* breeze = object->Add<Breeze>();
        breeze->m_isFlag = place.isFlag;
        breeze->m_box = place.isFlag ? Rect(-28, 91, 122, 122) : Rect(-44, 8, 88, 104);
        breeze->m_seconds = place.place.x;  // none moves like another
        auto* mesh = New<Engine::Mesh>("Breeze");
        for (int i = 0; i <= kParts; ++i) {
            const float way = static_cast<float>(i) / kParts;
            for (const float side : {0.0f, 1.0f})
                mesh->m_uvs.push_back(place.isFlag ? Vector2(way, side) : Vector2(side, way));
            if (i == kParts) break;
            const auto first = static_cast<uint32_t>(2 * i);
            for (const uint32_t corner : {0, 1, 2, 2, 1, 3})
                mesh->m_triangles.push_back(first + corner);
        }
        mesh->m_positions.resize(mesh->m_uvs.size());
        mesh->m_colors.assign(mesh->m_uvs.size(), kWhite);
        mesh->SetLocalBounds({{-60, 0, 0}, {110, 230, 0}});
        renderer->SetMesh(mesh);
        breeze->Shape();
        all.push_back(renderer);
    }
    return all;
}

void Breeze::OnUpdate() {
    constexpr float kRound = 2 * std::numbers::pi_v<float>;  // since Shape() takes whole multiples
    m_seconds = std::fmod(m_seconds + Engine::Time::Delta(), kRound);
    Shape();
}

/// A flag is held on its left, a flame at its foot; the farther from there, the more they move.
void Breeze::Shape() {
    Engine::Mesh& mesh = *Owner()->Find<Engine::MeshRenderer>()->GetMesh();
    for (size_t i = 0; i < mesh.m_positions.size(); ++i) {
        const Vector2 uv = mesh.m_uvs[i];
        Vector2 place(m_box.x + uv.x * m_box.width, m_box.y + uv.y * m_box.height);
        if (m_isFlag) {
            place.y += 7 * uv.x * std::sin(5 * uv.x - 4 * m_seconds);
        } else {
            place.x += 9 * uv.y * uv.y * std::sin(4 * uv.y - 7 * m_seconds);
            place.y += 8 * uv.y * (1 + std::sin(11 * m_seconds) * std::sin(3 * m_seconds));
        }
        mesh.m_positions[i] = {place, 0};
    }
}

}  // namespace Brindlemark
