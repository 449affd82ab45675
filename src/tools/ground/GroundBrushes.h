#pragma once

#include "editor/DrawSolution.h"

class PrefabC;

namespace Corbeline {

class AutoGeometryNode;

/// Paints on the ground of the current level; nothing on one without ground.
class AutoGeometryDrawSolution final : public DrawSolution {
  public:
    TYPE_NAME(Corbeline.AutoGeometryDrawSolution)
    void Initialize() override;
    void StartDraw(Vector2 screenPos) override;
    void Draw(Vector2 screenPos, float pressure, Engine::TouchType touchType) override;

  private:
    void ActualDraw(Vector2 place) override;
    bool HasSquareBrush() const override;
    Points GetBrushShape() const override;
    void StartDrawFx(TransformC* outline) override;
    void RemoveDrawFx() override;

    Ref<AutoGeometryNode> m_agNode;
    bool m_feelsPressure = false;
    Handle<PrefabC> m_drawFx;
};

/// Paints on the tiles that are shown.
class TileEngineDrawSolution final : public DrawSolution {
  public:
    TYPE_NAME(Corbeline.TileEngineDrawSolution)

  private:
    void ActualDraw(Vector2 place) override;
    Points GetBrushShape() const override;
};

}  // namespace Corbeline
