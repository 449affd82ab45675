#include "tools/ground/AutoGeometryLayer.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "physics/ChipmunkProS.h"
#include "physics/CollisionTypes.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/Meshes.h"
#include "tools/ground/Props.h"

namespace Corbeline {

using namespace ChipmunkProWrapper;
using Engine::Material;

namespace {

constexpr const char* kEmission = "_Emission";

/// In battles the framework's layers are those of the left army's ground units and structures, so the right
/// army's belong to them. Of 40 battles of equal armies around a rock the left one wins 25, and 24 on the
/// bare field.
constexpr uint32_t kStopped = CollisionHandlers::CP_LAYER_AG |
                              Brindlemark::CollisionLayers::EnemyGroundLayer |
                              Brindlemark::CollisionLayers::EnemyStructureLayer;

Material* OwnCopy(const AssetInfo& asset) {
    const Material* material = ResourceManager::GetMaterial(asset);
    Material* copy = material ? New<Material>(*material)
                              : New<Material>(Engine::Shader::Find("Framework/ColorUnlitTransparent"));
    copy->m_properties.SetColor(kEmission, kBlack);
    return copy;
}

}  // namespace

void AutoGeometryLayer::Construct(AutoGeometryElement* kind, Mask mask) {
    m_autoGeometryElement = kind;
    m_mask = std::move(mask);
    const Vector2 size = Size();
    const auto tileSize = static_cast<float>(kind->pixelsPerTile);
    m_tileCache.emplace(m_mask.bytes, m_mask.width, cpBB(0.5f, 0.5f, size.x - 0.5f, size.y - 0.5f), tileSize,
                        RoundToInt32(kind->samplesPerPixel * tileSize));
    m_tileCache->SetMarchProperties(kind->m_marchHard, kind->segmentLenInPixels / tileSize);
    // Four tiles meet in the middle, so that mirrored ground has mirrored edges.
    const Vector2 tilesToMiddle = glm::ceil(size * 0.5f / tileSize);
    m_tileOffset = size * 0.5f - tilesToMiddle * tileSize;
    m_tileCache->SetTileOffset(m_tileOffset);
    m_xTiles = 2 * static_cast<int>(tilesToMiddle.x);
    m_yTiles = 2 * static_cast<int>(tilesToMiddle.y);
    m_tiles.resize(static_cast<size_t>(m_xTiles * m_yTiles));

    m_groundBodyTC = EntityManager::AddEntityWithTC("AGLayerGroundBodyEntity");
    m_groundBodyTC->p_entity->m_persistent = true;
    m_groundBody = ChipmunkProS::AddStaticBody(m_groundBodyTC);
    m_groundBody->customObject = kind;

    m_frontMaterial = OwnCopy(*kind->m_frontMaterialResourceName);
    m_beltMaterial = OwnCopy(*kind->m_beltMaterialResourceName);
    m_maskTexture = New<Engine::Texture>(m_mask.width, m_mask.height, "Ground mask");
    m_frontMaterial->m_properties.SetTexture("_MaskTex", m_maskTexture);
    SetLayerShaders(true);
    if (!kind->m_beltPropStorageName.empty()) {
        const auto* library = Engine::Resources::Load<Engine::ObjectTemplate>(kind->m_beltPropStorageName);
        m_propLibrary = library ? library->Instantiate() : nullptr;
    }

    AutoGeometryManager::m_layers.push_back(this);
    if (std::ranges::all_of(m_mask.bytes, [](uint8_t byte) { return byte == 0; })) return;
    const cpBB whole(0, 0, size.x, size.y);
    MarkPainted(whole);
    UpdateSegments();
    ShowMask(whole);
    m_maskTexture->Apply();
    ClearAgTileDirtyFlags();
}

void AutoGeometryLayer::Destroy() {
    if (IsRetired()) return;
    std::erase(AutoGeometryManager::m_layers, this);
    // Shapes go before their body, which would take them along.
    for (AgTile& tile : m_tiles)
        ClearTile(tile);
    if (m_groundBodyTC) EntityManager::RemoveEntity(m_groundBodyTC->p_entity);
    if (m_propLibrary) m_propLibrary->Destroy();
    m_maskTexture->Destroy();
    m_frontMaterial->Destroy();
    m_beltMaterial->Destroy();
    Retire();
}

void AutoGeometryLayer::Unlink() {
    m_tiles.clear();
    m_autoGeometryElement = nullptr;
}

// --- Painting

void AutoGeometryLayer::PaintWithBrush(const Brush& brush, Vector2 place, AGDrawMode mode, bool soften) {
    const std::optional<cpBB> changed =
        Paint(m_mask, brush, place + Size() * 0.5f, mode, soften, m_maxValueLookupData);
    if (!changed) return;
    MarkPainted(*changed);
    ShowMask(*changed);
}

uint8_t AutoGeometryLayer::ReadDataFromWorldPos(Vector2 place) const {
    const Vector2 square = glm::floor(place + Size() * 0.5f);
    if (!(square.x >= 0 && square.y >= 0 && square.x < Size().x && square.y < Size().y)) return 0;
    return m_mask.At(static_cast<int>(square.x), static_cast<int>(square.y));
}

bool AutoGeometryLayer::PointInsideGround(Vector2 place) const {
    constexpr uint8_t kSoftest = 64;
    return std::max(ReadDataFromWorldPos(place),
                    AutoGeometryManager::GetBiggestValueFromLayers(this, place)) >= kSoftest;
}

void AutoGeometryLayer::MarkPainted(const cpBB& box) {
    constexpr float kReach = 0.5f;  // the density goes over smoothly from square to square
    const cpBB reached(box.l - kReach, box.b - kReach, box.r + kReach, box.t + kReach);
    m_tileCache->MarkDirtyRect(reached);
    m_ensureRect = m_ensureRect ? ucpBBMerge(*m_ensureRect, reached) : reached;
}

void AutoGeometryLayer::ShowMask(const cpBB& box) {
    const ByteBlock block = ReadByteBlock(m_mask, box);
    std::vector<Engine::Color32> pixels;
    for (const uint8_t byte : block.part.bytes)
        pixels.push_back({0, 0, 0, byte});
    m_maskTexture->SetPixels(block.xOffset, block.yOffset, block.part.width, block.part.height, pixels);
    m_maskTextureModified = true;
}

void AutoGeometryLayer::ClearAgTileDirtyFlags() {
    for (AgTile& tile : m_tiles)
        tile.isDirty = false;
}

void AutoGeometryLayer::RevertAllDirtyTiles(const Mask& source) {
    const Mask earlier = Centred(source, m_mask.width, m_mask.height);
    UpdateSegments();
    for (const AgTile& tile : m_tiles) {
        if (!tile.isDirty) continue;
        WriteByteBlock(ReadByteBlock(earlier, tile.outlines->bounds), m_mask);
        MarkPainted(tile.outlines->bounds);
        ShowMask(tile.outlines->bounds);
    }
    UpdateSegments();
    m_maskTexture->Apply();
}

// --- Each tick

void AutoGeometryLayer::Update() {
    constexpr int kTicksBetweenUploads = 3;
    UpdateSegments();
    if (++m_ticks % kTicksBetweenUploads != 0 || !m_maskTextureModified) return;
    m_maskTexture->Apply();
    m_maskTextureModified = false;
}

void AutoGeometryLayer::UpdateSegments() {
    if (!m_ensureRect) return;
    m_tileCache->EnsureRect(*std::exchange(m_ensureRect, {}));
    std::vector<AgTile*> changed;
    for (const CachedTile* outlines : m_tileCache->TakeDirtyTiles()) {
        AgTile* tile = TileAt(outlines->bounds.getCenter());
        tile->outlines = outlines;
        tile->isDirty = true;
        changed.push_back(tile);
    }
    const size_t painted = changed.size();
    for (size_t i = 0; i < painted; ++i)
        UpdateEdgeVerts(*changed[i]);
    for (size_t i = 0; i < painted; ++i) {
        for (AgTile* neighbour : Neighbours(*changed[i]))
            if (UpdateEdgeVerts(*neighbour)) changed.push_back(neighbour);
    }
    ucpClearCollisionLists();
    for (AgTile* tile : changed)
        GenerateTileGeometry(*tile);
    ChipmunkProS::HandleCollisionEvents();
}

AutoGeometryLayer::AgTile* AutoGeometryLayer::TileAt(Vector2 place) {
    const Vector2 tile =
        glm::floor((place - m_tileOffset) / static_cast<float>(m_autoGeometryElement->pixelsPerTile));
    const auto column = static_cast<int>(tile.x), row = static_cast<int>(tile.y);
    const bool isThere = column >= 0 && row >= 0 && column < m_xTiles && row < m_yTiles;
    return isThere ? &m_tiles[static_cast<size_t>(column + row * m_xTiles)] : nullptr;
}

std::vector<AutoGeometryLayer::AgTile*> AutoGeometryLayer::Neighbours(const AgTile& tile) {
    const float way = static_cast<float>(m_autoGeometryElement->pixelsPerTile);
    std::vector<AgTile*> neighbours;
    for (const Vector2 side : {Vector2(way, 0), Vector2(0, way), Vector2(-way, 0), Vector2(0, -way)}) {
        AgTile* neighbour = TileAt(tile.outlines->bounds.getCenter() + side);
        if (neighbour && neighbour->outlines) neighbours.push_back(neighbour);
    }
    return neighbours;
}

bool AutoGeometryLayer::UpdateEdgeVerts(AgTile& tile) {
    std::vector<const CachedTile*> around;
    for (const AgTile* neighbour : Neighbours(tile))
        around.push_back(neighbour->outlines);
    std::vector<AgTileEdgeVert> verts = GenerateEdgeVerts(*tile.outlines, around);
    std::swap(verts, tile.edgeVerts);
    return verts != tile.edgeVerts;
}

// --- Tiles

void AutoGeometryLayer::ClearTile(AgTile& tile) {
    for (const ucpShapeId shape : tile.shapes)
        ucpRemoveShape(shape);
    tile.shapes.clear();
    if (tile.props) tile.props->Destroy();
    tile.props = nullptr;
    if (tile.TC) EntityManager::RemoveEntity(tile.TC->p_entity, true, false, false);
    tile.TC = nullptr;
}

void AutoGeometryLayer::GenerateTileGeometry(AgTile& tile) {
    ClearTile(tile);
    const Vector2 centre = tile.outlines->bounds.getCenter();
    Engine::Mesh* face = FrontFace(CloseOutlines(*tile.outlines), centre, Size());
    if (!face) return;
    constexpr float kSoftEdge = 0.08f;
    face->SoftenEdges(kSoftEdge, true);
    const AutoGeometryElement& kind = *m_autoGeometryElement;
    const Engine::Camera* camera = CameraS::m_mainCamera;
    tile.TC = EntityManager::AddEntityWithTC();
    TransformS::SetGlobalPosition(tile.TC, Vector3(centre - Size() * 0.5f, 0));
    PrefabS::AddMeshComponent(tile.TC, {0, 0, kind.m_frontZ}, face, m_frontMaterial, camera);

    Engine::Mesh* belts = kind.m_hasBelt ? New<Engine::Mesh>("Ground's edge") : nullptr;
    for (const AgPolygon& outline : OutlinesOf(*tile.outlines, tile.edgeVerts)) {
        if (kind.m_hasBeltColliders) GenerateCollisionShapes(tile, outline);
        if (belts) AddBelt(*belts, outline, kind, centre);
    }
    if (!belts || belts->m_triangles.empty()) return;
    // Under the faces of all tiles, or over them.
    const float depth = kind.m_beltStyle == AutoGeometryBeltStyle::Wall ? -0.1f : 0.1f;
    PrefabS::AddMeshComponent(tile.TC, {0, 0, kind.m_frontZ + depth}, belts, m_beltMaterial, camera);
}

void AutoGeometryLayer::GenerateCollisionShapes(AgTile& tile, const AgPolygon& outline) {
    using Position = AutoGeometryElement::Position;
    constexpr float kRadius = 0.5f;
    const AutoGeometryElement& kind = *m_autoGeometryElement;
    const float side = kind.m_beltColliderPosition == Position::Inside    ? -1.0f
                       : kind.m_beltColliderPosition == Position::Outside ? 1.0f
                                                                          : 0.0f;
    std::vector<Vector2> points = outline.vertices;
    for (size_t i = 0; i < points.size(); ++i)
        points[i] += outline.normals[i] * (side * kRadius) - Size() * 0.5f;
    const size_t last = points.size() - 1;
    for (size_t i = 0; i < last; ++i) {
        const ucpShapeId shape = ucpSegmentShapeNew(m_groundBody->body, points[i], points[i + 1], kRadius,
                                                    CollisionType::AutoGeometry);
        ucpShapeSetElasticity(shape, kind.m_beltElasticity);
        ucpShapeSetFriction(shape, kind.m_beltFriction);
        ucpShapeSetLayers(shape, kStopped, kStopped);
        ucpSegmentShapeSetNeighbors(shape, points[i > 0 ? i - 1 : 0], points[std::min(i + 2, last)]);
        if (i == 0 && outline.prevTangent != Vector2(0))
            ucpSegmentShapeSetPrevNeighborTangent(shape, -outline.prevTangent);
        if (i + 1 == last && outline.nextTangent != Vector2(0))
            ucpSegmentShapeSetNextNeighborTangent(shape, outline.nextTangent);
        ucpSpaceAddShape(shape);
        tile.shapes.push_back(shape);
    }
}

AutoGeometryProps* AutoGeometryLayer::PropsAt(Vector2 place) {
    AgTile* tile = TileAt(place + Size() * 0.5f);
    if (!tile || !tile->TC) return nullptr;
    AGPropStorage* storage = m_propLibrary ? m_propLibrary->FindInHierarchy<AGPropStorage>() : nullptr;
    if (!tile->props) tile->props = New<AutoGeometryProps>(tile->TC, storage);
    return tile->props;
}

// --- Looks

void AutoGeometryLayer::SetLayerShaders(bool inGame) {
    const AutoGeometryElement& kind = *m_autoGeometryElement;
    m_frontMaterial->SetShader(Engine::Shader::Find(inGame ? kind.m_shaderPlay : kind.m_shaderEdit));
}

void AutoGeometryLayer::Glow(float amount) {
    for (Material* material : {m_frontMaterial.Get(), m_beltMaterial.Get()})
        material->m_properties.SetColor(kEmission, {amount, amount, amount, 0});
}

void AutoGeometryLayer::SetHighlight(float emissionAmount, float speed, bool flash) {
    constexpr float kFlashSeconds = 0.2f;
    using enum TweenStyle;
    const Handle<Entity> entity = m_groundBodyTC->p_entity;
    const TweenS::FloatSetter glow{this, &AutoGeometryLayer::Glow};
    TweenS::RemoveAllTweensFromEntity(entity);
    TweenC* rise = TweenS::AddFloatTween(entity, Linear, m_frontMaterial->m_properties.GetColor(kEmission).r,
                                         emissionAmount, flash ? kFlashSeconds : speed, 0, glow);
    TweenS::SetRemoveComponentAtFinish(rise, true);
    if (flash) return TweenS::SetAdditionalTweenProperties(rise, 0, true, Linear);
    if (emissionAmount <= 0) return;
    TweenS::AddTweenEndEventListener(
        rise, {this, [entity, emissionAmount, glow](TweenC*) {
                   TweenC* pulse = TweenS::AddFloatTween(entity, QuadInOut, emissionAmount,
                                                         emissionAmount * 0.5f, 1, 0, glow);
                   TweenS::SetAdditionalTweenProperties(pulse, -1, true, QuadInOut);
               }});
}

}  // namespace Corbeline
