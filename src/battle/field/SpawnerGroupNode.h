#pragma once

#include "editor/Assemblage.h"

class TextMeshC;

namespace Brindlemark {

namespace Data {
struct RaidBossSpawnPointData;
}

/// Where a raid's boss puts units onto the field.
class SpawnerGroupNode final : public GraphNode {
  public:
    TYPE_NAME(Brindlemark.SpawnerGroupNode)
    static constexpr const char* kName = "SpawnerNode";
    void Construct(Vector3 worldPos);

    Data::RaidBossSpawnPointData GetAsSpawnPointData() const;

    void Store(StoredKeys& keys) override;
    void SetPropertyDefaults() override;
    void Assemble() override;

    int m_starRating = 0;    ///< of the encounter, from which it counts
    int m_spawnerIndex = 0;  ///< of the pool that the boss draws from
};

/// Its label in the editor.
class SpawnerAssemblage final : public Corbeline::Assemblage {
  public:
    TYPE_NAME(Brindlemark.SpawnerAssemblage)
    void Construct(GraphElement* graphElement);
    void UpdateText(int starRating, int poolIndex);
    void SelectionTouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool touchIsSecondary,
                               const TouchList& touches) override;

  private:
    Handle<TransformC> m_TC;
    Handle<TextMeshC> m_text;
};

}  // namespace Brindlemark
