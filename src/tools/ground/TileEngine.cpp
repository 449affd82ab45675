/*
 * Shows a node's tiles as chunks with one mesh each, and rebuilds only the chunks that were
 * painted on. Initialize lays out the chunks, PaintTilesWithBrush changes the node's bytes and
 * marks chunks dirty, and Update rebuilds those. The node owns the bytes, so what is painted is in
 * the level's data at once. One node is shown at a time.
 */
#include "tools/ground/TileEngine.h"

#include <algorithm>
#include <cmath>

#include "editor/EditorState.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "tools/ground/TileEngineNode.h"
#include "ui/draw/DebugDraw.h"

namespace Corbeline {

void TileEngine::Initialize(TileEngineNode* node) {
    constexpr int kChunk = 5;
    // Clears the chunks of the node shown before; otherwise they would stay in the list beside the
    // new ones.
    Destroy(s_node);
    s_node = node;
    for (int y = 0; y < node->m_levelHeight; y += kChunk) {
        for (int x = 0; x < node->m_levelWidth; x += kChunk) {
            // The last chunks take what is left: a width of 12 gives 5, 5 and 2.
            const IntVector2 size{std::min(node->m_levelWidth - x, kChunk),
                                  std::min(node->m_levelHeight - y, kChunk)};
            m_tileChunks.push_back({{x, y}, size, EntityManager::AddEntityWithTC("TileChunk")});
            // Places the chunk's upper left corner: in a field of 12 x 8 the first one is at (-6,
            // 4). Halving as floats keeps the half of odd sizes.
            TransformS::SetGlobalPosition(
                m_tileChunks.back().tc,
                Vector3(static_cast<float>(x) - static_cast<float>(node->m_levelWidth) / 2,
                        static_cast<float>(node->m_levelHeight) / 2 - static_cast<float>(y), 0));
        }
    }
    if (m_debugDrawOn) DrawGrid();
}

void TileEngine::Destroy(const TileEngineNode* node) {
    // A node that is cleared after another took over must not remove the other's chunks.
    if (s_node != node) return;
    for (const TileChunk& chunk : m_tileChunks)
        if (chunk.tc) EntityManager::RemoveEntity(chunk.tc->p_entity);
    m_tileChunks.clear();
    s_node = nullptr;
}

void TileEngine::Update() {
    for (TileChunk& chunk : m_tileChunks)
        if (chunk.isDirty) March(chunk);
}

void TileEngine::March(TileChunk& chunk) {
    constexpr float kPictureSize = 200;
    chunk.isDirty = false;
    // Comes before the check for an empty mesh, so that a chunk whose last tile was erased shows
    // nothing.
    PrefabS::RemoveComponentsByTransform(chunk.tc);
    auto* mesh = New<Engine::Mesh>("Tiles");
    for (int row = 0; row < chunk.size.y; ++row) {
        for (int column = 0; column < chunk.size.x; ++column) {
            const IntVector2 tile = chunk.start + IntVector2{column, row};
            if (!s_node->m_bytes[static_cast<size_t>(tile.x + tile.y * s_node->m_levelWidth)]) continue;
            const auto first = static_cast<uint32_t>(mesh->m_positions.size());
            // Lower left, upper left, upper right, lower right. Rows count downwards, hence the
            // negative y.
            for (const IntVector2 corner : {IntVector2{0, 1}, {0, 0}, {1, 0}, {1, 1}}) {
                const Vector2 place = Vector2(column + corner.x, -row - corner.y);
                mesh->m_positions.emplace_back(place, 0);
                // Taken from the place in the world, so the picture runs on from chunk to chunk: 4
                // units left of the middle gives -0.02.
                mesh->m_channels[0].emplace_back(
                    (place + Vector2(chunk.tc->transform->Position())) / kPictureSize, 0, 0);
            }
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
                mesh->m_triangles.push_back(first + corner);
        }
    }
    if (mesh->m_triangles.empty()) return;
    mesh->m_uvs.assign(mesh->m_positions.size(), Vector2(0));
    PrefabS::AddMeshComponent(
        chunk.tc, Vector3(0), mesh,
        New<Engine::Material>(Engine::Shader::Find("Kestrune/Ground/GroundFrontWithBandGame")),
        CameraS::m_mainCamera);
}

void TileEngine::DrawGrid() {
    const ScopedValue<float> thin(DebugDraw::m_lineWidth, 0.06f);
    const ScopedValue<Color> grey(DebugDraw::defaultColor, Color{0.3f, 0.3f, 0.3f, 0.2f});
    const Engine::Camera* camera = CameraS::m_mainCamera;
    TransformC* tc = s_node->m_TC;
    const Vector2 size(s_node->m_levelWidth, s_node->m_levelHeight), corner = size * 0.5f;
    // Includes the far edge, so 8 rows have 9 lines.
    for (float y = 0; y <= size.y; ++y)
        DebugDraw::CreateLine(camera, tc, {-corner.x, y - corner.y, -0.1f}, {corner.x, y - corner.y, -0.1f});
    for (float x = 0; x <= size.x; ++x)
        DebugDraw::CreateLine(camera, tc, {x - corner.x, -corner.y, -0.1f}, {x - corner.x, corner.y, -0.1f});
}

IntVector2 TileEngine::GetTileAtWorldPosition(Vector2 pos) {
    if (!s_node) return {-1, -1};
    const Vector2 size(s_node->m_levelWidth, s_node->m_levelHeight);
    // Rounds down because a cast would round towards 0: in a field 12 wide, x = -6.5 gives -0.5
    // and so column -1, not 0.
    const Vector2 tile = glm::floor(Vector2(pos.x + size.x / 2, size.y - (pos.y + size.y / 2) - 1));
    return {static_cast<int>(tile.x), static_cast<int>(tile.y)};
}

void TileEngine::PaintTilesWithBrush(Vector2 pos, const Brush& brush) {
    const bool isAdding = EditorState::m_currentTool == EditorTool::DrawAdd;
    if (!s_node || (!isAdding && EditorState::m_currentTool != EditorTool::DrawSub)) return;
    // With a 3 x 3 brush at tile (5, 5) the corner is (3, 4), so columns 3 to 5 and rows 4 to 6
    // change. Parts outside the grid are cut off by the loops.
    const IntVector2 corner =
        GetTileAtWorldPosition(pos) - IntVector2{(brush.m_width + 1) / 2, brush.m_height / 2};
    const IntVector2 end = corner + IntVector2{brush.m_width, brush.m_height};
    for (int y = std::max(corner.y, 0); y < std::min(end.y, s_node->m_levelHeight); ++y) {
        for (int x = std::max(corner.x, 0); x < std::min(end.x, s_node->m_levelWidth); ++x)
            s_node->m_bytes[static_cast<size_t>(x + y * s_node->m_levelWidth)] = isAdding;
    }
    for (TileChunk& chunk : m_tileChunks) {
        const IntVector2 chunkEnd = chunk.start + chunk.size;
        // Ends are exclusive, so a chunk that only touches the brush's area isn't rebuilt. Several
        // strokes before the next Update cost one rebuild.
        if (corner.x < chunkEnd.x && end.x > chunk.start.x && corner.y < chunkEnd.y && end.y > chunk.start.y)
            chunk.isDirty = true;
    }
}

}  // namespace Corbeline
