#pragma once

#include "editor/Gizmo.h"

namespace Brindlemark {

class SpawnerGroupNode;

/// For the places where a raid's boss puts up units. Its buttons and the keys left and right change the stars
/// from which the place counts, up and down the pool that the boss draws from; backspace takes it away.
class SpawnPointGizmo final : public Corbeline::BasicGizmo {
  public:
    TYPE_NAME(Brindlemark.SpawnPointGizmo)
    void StepForwardInTime() override;

  protected:
    void DrawGizmo() override;
    void MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                     const TouchList& touches) override;
    Vector3 LimitPosition(Vector3 position) override;

  private:
    template <int STEP>
    void StarHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary, const TouchList& touches);
    void Change(int stars, int pool);
    SpawnerGroupNode& Node() const;
};

}  // namespace Brindlemark
