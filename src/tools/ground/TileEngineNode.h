#pragma once

#include "base/Bytes.h"
#include "level/GraphElement.h"

namespace Corbeline {

/// Ground of square tiles as a level stores it, row by row from the top: 0 is empty, 1 is filled.
class TileEngineNode final : public GraphNode {
  public:
    TYPE_NAME(Corbeline.TileEngineNode)
    static constexpr const char* kName = "TileEngineNode";
    void Construct(int width, int height);

    void Store(StoredKeys& keys) override;
    void Assemble() override;
    void Clear(bool isReset) override;
    void Flipped() override;

    int m_levelWidth = 0, m_levelHeight = 0;
    Bytes m_bytes;

  private:
    size_t TileCount() const {
        return static_cast<size_t>(m_levelWidth) * static_cast<size_t>(m_levelHeight);
    }
};

}  // namespace Corbeline
