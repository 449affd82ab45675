#pragma once

#include "base/Maths.h"
#include "base/Object.h"
#include "engine/Input.h"

namespace Corbeline {

/// Paints on a level with strokes over the screen. An editor without one ignores its drawing tools.
class DrawSolution : public Object {
  public:
    virtual void Initialize() = 0;
    /// From 0, the nearest view, to 1.
    virtual void CreateBrush(float zoom) = 0;

    virtual void StartDraw(Vector2 screenPos) = 0;
    virtual void Draw(Vector2 screenPos, float pressure, Engine::TouchType touchType) = 0;
    virtual void EndDraw() = 0;
};

}  // namespace Corbeline
