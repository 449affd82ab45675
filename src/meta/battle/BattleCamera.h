#pragma once

#include <array>
#include <vector>

#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Lets the player hold the battle to slow it down, pinch or turn the mouse wheel to look closer and drag to
/// look around. A slight zoom goes back by itself. The battle reads what is wanted; this only moves the
/// camera.
class UIBattleCamera : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIBattleCamera)
    void Construct(State* state, const std::string& tag);

    void CreateTouchAreas() override;
    void Step() override;

    /// From now on touches count.
    void SetupSlowAndZooming(bool enableZooming);
    /// Back to the whole field, where it stays.
    void ReturnFromZoomAndSlow();

    /// The place on the ground that is seen at a place on the screen, in pixels.
    static Vector3 TouchPosToBattlefieldGroundPos(Vector2 touchPos);
    /// The other way round, counted from the middle of the screen.
    static Vector3 BattleFieldPosToScreenUIPos(Vector3 position, float zDepth);

    /// Slow motion is wanted.
    bool m_playerIsTouchingSlowDownArea = false;
    /// 1 shows the whole field.
    float m_actualZoomLevel = 1;

  private:
    std::vector<int> FindFingers();
    void DetermineTouchAndZoomModes();
    void ProcessZooming();
    void Zoom(float pinchDistance, Vector2 center);
    void ZoomByWheel();
    void ReturnZoom(float share);
    void ShowZoomLevel();
    void MoveCameraWithDelta(Vector2 delta);
    Vector2 ScreenPosToCameraLocalCoord(Vector2 screenPos) const;

    bool m_touchesEnabled = false, m_zoomEnabled = false, m_battleStarted = false;
    bool m_slow = false, m_pinching = false, m_returnFromSlowAndZoom = false;
    bool m_zoomsByWheel = false;  ///< until it shows what the wheel asked for
    /// A finger came or went: the next step only looks where they are.
    bool m_firstFrameAfterTouchChange = true;
    std::vector<int> m_fingers;
    int m_consistentTouchCount = 0;  ///< -1 while it changes
    /// A single finger counts for both.
    std::array<Vector2, 2> m_touchPositions{Vector2(0), Vector2(0)};

    float m_originalCameraOrthographicSize = 1;
    float m_targetZoomLevel = 1;
    float m_pinchPreviousDistance = 0;
    Vector2 m_touchCenterPosPrevious{0};
    // In units of the world.
    Vector2 m_moveDeltaMovement{0}, m_zoomDeltaMovement{0}, m_totalDeltaMovement{0};
};

}  // namespace Brindlemark
