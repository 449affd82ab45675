#include "engine/Renderer.h"

#include "engine/Projector.h"
#include "engine/Resources.h"
#include "engine/Template.h"

namespace Engine {

namespace {

uint64_t g_renderersCreated = 0;

std::vector<Renderer*>& WorkingRenderers() {
    static std::vector<Renderer*> renderers;
    return renderers;
}

Bounds ToWorld(const Bounds& local, const Matrix4& toWorld) {
    const Vector3 center = Vector3(toWorld * Vector4(local.Center(), 1));
    const Vector3 half = local.Extents();
    const Vector3 reach = glm::abs(Vector3(toWorld[0])) * half.x + glm::abs(Vector3(toWorld[1])) * half.y +
                          glm::abs(Vector3(toWorld[2])) * half.z;
    return {center - reach, center + reach};
}

}  // namespace

// --- Renderer

Renderer::Renderer() : m_creationOrder(++g_renderersCreated) {}

Renderer::Renderer(const Renderer& other)
    : Component(other),
      m_sortingOrder(other.m_sortingOrder),
      m_material(other.m_material),
      m_properties(other.m_properties),
      m_creationOrder(++g_renderersCreated) {}

const std::vector<Renderer*>& Renderer::Working() {
    return WorkingRenderers();
}

void Renderer::OnEnabled() {
    m_workingIndex = WorkingRenderers().size();
    WorkingRenderers().push_back(this);
}

void Renderer::OnDisabled() {
    Renderer* last = WorkingRenderers().back();
    WorkingRenderers()[m_workingIndex] = last;
    last->m_workingIndex = m_workingIndex;
    WorkingRenderers().pop_back();
}

void Renderer::ReadFields(const TemplateFields& fields) {
    fields.Read("material", m_material);
    fields.Read("sortingOrder", m_sortingOrder);
}

Material* Renderer::OwnMaterial() {
    if (!m_materialIsOwn && m_material) {
        Material* own = New<Material>(*m_material);
        own->SetName(own->Name() + " (Instance)");
        m_material = own;
        m_materialIsOwn = true;
    }
    return m_material;
}

// --- MeshRenderer

Mesh* MeshRenderer::OwnMesh() {
    if (!m_meshIsOwn && m_mesh) SetMesh(New<Mesh>(*m_mesh));
    return m_mesh;
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = Alive(m_mesh);
    return ToWorld(mesh ? mesh->LocalBounds() : Bounds(), Owner()->ToWorld());
}

void MeshRenderer::Draw(DrawList& list) {
    const Mesh* mesh = Alive(m_mesh);
    const Material* material = Alive(m_material);
    if (!mesh || !material) return;
    list.Add(*mesh, *material, Owner()->ToWorld(), &m_properties);
    Projector::ThrowOnto(*mesh, *this, list);
}

void MeshRenderer::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    Vector2 size(0);
    fields.Read("quad", size);
    if (fields.Has("quad")) SetMesh(Mesh::Quad(size.x, size.y));
}

// --- SpriteRenderer

namespace {

/// A stretch along one side of a sprite: where it lies and which share of the picture it shows.
struct Stretch {
    float from, to, fromShare, toShare;
};

/// Divides a side into its borders, which keep their size, and the middle, which is stretched or repeated.
std::vector<Stretch> Divide(float start, float length, float natural, float low, float high, bool repeat) {
    // Borders that don't fit share the length.
    const float squeeze = std::min(1.0f, length / std::max(low + high, 1e-6f));
    const float from = start + low * squeeze, to = start + length - high * squeeze;
    const float fromShare = low / natural, toShare = 1 - high / natural;
    std::vector<Stretch> parts;
    if (from > start) parts.push_back({start, from, 0, fromShare});
    const float tile = natural - low - high;
    constexpr int kMaxTiles = 1000;
    if (repeat && tile > 0 && (to - from) / tile < kMaxTiles) {
        for (int i = 0; from + static_cast<float>(i) * tile < to - tile * 1e-4f; ++i) {
            const float at = from + static_cast<float>(i) * tile;
            const float shown = std::min(1.0f, (to - at) / tile);
            parts.push_back({at, at + shown * tile, fromShare, Lerp(fromShare, toShare, shown)});
        }
    } else if (to > from) {
        parts.push_back({from, to, fromShare, toShare});
    }
    if (start + length > to) parts.push_back({to, start + length, toShare, 1});
    return parts;
}

}  // namespace

void SpriteRenderer::OnCreated() {
    if (!m_material) m_material = Resources::Load<Material>("materials/Sprite");
}

Rect SpriteRenderer::Area() const {
    const Sprite* sprite = Alive(m_sprite);
    if (!sprite) return {};
    const Vector2 size = m_mode == Mode::Simple ? sprite->Size() : m_size;
    const Vector2 corner = -sprite->Pivot() * size;
    return {corner.x, corner.y, size.x, size.y};
}

Bounds SpriteRenderer::WorldBounds() const {
    const Rect area = Area();
    Bounds local{{area.x, area.y, 0}, {area.x + area.width, area.y + area.height, 0}};
    if (m_flipX) local = {{-local.max.x, local.min.y, 0}, {-local.min.x, local.max.y, 0}};
    if (m_flipY) local = {{local.min.x, -local.max.y, 0}, {local.max.x, -local.min.y, 0}};
    return ToWorld(local, Owner()->ToWorld());
}

void SpriteRenderer::Draw(DrawList& list) {
    const Sprite* sprite = Alive(m_sprite);
    const Material* material = Alive(m_material);
    if (!sprite || !material) return;

    const Rect area = Area(), uv = sprite->UvRect();
    const Vector2 natural = sprite->Size();
    const bool tiled = m_mode == Mode::Tiled;
    const Vector4 border = m_mode == Mode::Simple ? Vector4(0) : m_borders / sprite->PixelsPerUnit();
    const float turnX = m_flipX ? -1.0f : 1.0f, turnY = m_flipY ? -1.0f : 1.0f;

    if (!m_mesh) m_mesh = New<Mesh>();
    m_mesh->m_positions.clear();
    m_mesh->m_uvs.clear();
    m_mesh->m_triangles.clear();
    const std::vector<Stretch> columns = Divide(area.x, area.width, natural.x, border.x, border.z, tiled);
    for (const Stretch& row : Divide(area.y, area.height, natural.y, border.y, border.w, tiled)) {
        for (const Stretch& column : columns) {
            const uint32_t first = static_cast<uint32_t>(m_mesh->m_positions.size());
            for (const auto& [right, top] : {std::pair(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
                m_mesh->m_positions.emplace_back((right ? column.to : column.from) * turnX,
                                                 (top ? row.to : row.from) * turnY, 0);
                m_mesh->m_uvs.emplace_back(uv.x + uv.width * (right ? column.toShare : column.fromShare),
                                           uv.y + uv.height * (top ? row.toShare : row.fromShare));
            }
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
                m_mesh->m_triangles.push_back(first + corner);
        }
    }
    m_mesh->m_colors.assign(m_mesh->m_positions.size(), m_color);
    list.Add(*m_mesh, *material, Owner()->ToWorld(), &m_properties, sprite->GetTexture());
}

void SpriteRenderer::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    std::string sprite;
    fields.Read("sprite", sprite);
    if (!sprite.empty()) m_sprite = Sprite::Load(sprite);
    fields.Read("color", m_color);
    fields.Read("flipX", m_flipX);
    fields.Read("flipY", m_flipY);
    fields.Read("mode", m_mode, {"simple", "sliced", "tiled"});
    fields.Read("size", m_size);
    fields.Read("borders", m_borders);
}

}  // namespace Engine
