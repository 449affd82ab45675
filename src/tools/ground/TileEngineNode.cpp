/*
 * Keeps the tile grid with the level and hands it to TileEngine while the node is assembled.
 */
#include "tools/ground/TileEngineNode.h"

#include <algorithm>

#include "editor/Assemblage.h"
#include "level/StoredKeys.h"
#include "tools/ground/TileEngine.h"

namespace Corbeline {

void TileEngineNode::Construct(int width, int height) {
    GraphNode::Construct(GraphNodeType::Invisible, std::string(Assemblage::kTypeName), kName, Vector3(0));
    m_levelWidth = width;
    m_levelHeight = height;
    m_bytes.resize(TileCount());
}

void TileEngineNode::Store(StoredKeys& keys) {
    constexpr int kLongest = 1024;
    GraphNode::Store(keys);
    keys.Key("levelWidth", m_levelWidth);
    keys.Key("levelHeight", m_levelHeight);
    keys.Key("bytes", m_bytes);
    // The ranges are tested before TileCount, which would turn negative sizes into huge ones. A
    // grid of 12 x 8 needs exactly 96 bytes; with fewer, TileEngine would read past the end.
    const bool isSound = m_levelWidth >= 1 && m_levelHeight >= 1 && m_levelWidth <= kLongest &&
                         m_levelHeight <= kLongest && m_bytes.size() == TileCount();
    if (keys.IsReading() && !isSound) keys.Refuse("its tiles are no grid");
}

void TileEngineNode::Assemble() {
    GraphNode::Assemble();
    TileEngine::Initialize(this);
    // Builds the meshes now instead of at the next tick.
    TileEngine::Update();
}

void TileEngineNode::Clear(bool isReset) {
    TileEngine::Destroy(this);
    GraphNode::Clear(isReset);
}

void TileEngineNode::Flipped() {
    // Mirrors each row in itself, so 1 0 0 becomes 0 0 1. Steps of a whole row reach the end
    // exactly only because the size is width times height.
    for (auto row = m_bytes.begin(); row != m_bytes.end(); row += m_levelWidth)
        std::reverse(row, row + m_levelWidth);
    if (m_assembled) Reset();
}

}  // namespace Corbeline
