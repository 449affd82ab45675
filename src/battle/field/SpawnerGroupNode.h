#pragma once

#include "editor/Assemblage.h"
#include "engine/TextRenderer.h"

namespace Brindlemark {

/// Where a raid's boss puts units onto the field.
class SpawnerGroupNode final : public GraphNode {
  public:
    TYPE_NAME(SpawnerGroupNode)
    static constexpr const char* kName = "SpawnerNode";
    void Construct(Vector3 worldPos);

    int m_starRating = 0;    ///< of the encounter, from which it counts
    int m_spawnerIndex = 0;  ///< of the pool that the boss draws from
};

/// Its label in the editor.
class SpawnerAssemblage final : public Corbeline::Assemblage {
  public:
    TYPE_NAME(SpawnerAssemblage)
    void Construct(GraphElement* graphElement);
    void UpdateText(int starRating, int poolIndex);
    void SelectionTouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool touchIsSecondary,
                               const TouchList& touches) override;

  private:
    Handle<TransformC> m_TC;
    Handle<Engine::TextRenderer> textMesh;
};

}  // namespace Brindlemark
