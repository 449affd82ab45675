#pragma once

#include "base/Object.h"
#include "editor/Brush.h"
#include "engine/Input.h"
#include "ui/draw/DebugDraw.h"

class TransformC;

namespace Corbeline {

/// Paints on a level with strokes over the screen: a brush follows the finger and stamps as it goes. What it
/// paints on is up to the subclass. An editor without one ignores its drawing tools.
class DrawSolution : public Object {
  public:
    virtual void Initialize();
    /// The farther away the view is, from 0 to 1, the larger is the brush.
    virtual void CreateBrush(float zoom);

    virtual void StartDraw(Vector2 screenPos);
    virtual void Draw(Vector2 screenPos, float pressure, Engine::TouchType touchType);
    /// Also when the screen ends in the middle of a stroke.
    virtual void EndDraw() { RemoveBrushVisuals(); }

  protected:
    /// A dab at a place of the field.
    virtual void ActualDraw(Vector2 place) {}
    virtual bool HasSquareBrush() const { return false; }
    /// What is shown around the finger.
    virtual Points GetBrushShape() const;

    // An effect that goes along with the finger; it hangs under the outline.
    virtual void StartDrawFx(TransformC* outline) {}
    virtual void RemoveDrawFx() {}

    static constexpr float m_brushSizeMin = 4, m_brushSizeMax = 20;
    float m_brushSizeCurrent = m_brushSizeMin;
    /// How strongly a dab paints, from 0 to 1.
    float m_flowRate = 0.5f;
    Brush m_brush;

  private:
    /// On the editor's grid, when things move along one.
    static Vector2 DiscreteMove(Vector2 place);
    /// Dabs from one place towards another. Answers how far it came.
    Vector2 DrawLine(Vector2 start, Vector2 end);
    void CreateBrushVisuals(Vector3 place);
    void RemoveBrushVisuals();

    /// The brush follows the finger at this distance.
    static constexpr Vector2 m_brushOffset{1, 1};
    Vector2 m_brushPos{0};
    Handle<TransformC> m_brushVisualTC;
};

}  // namespace Corbeline
