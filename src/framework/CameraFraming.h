#pragma once

#include <limits>

#include "base/Maths.h"
#include "framework/Component.h"
#include "native/Vectors.h"

class TransformC;

/// How the main camera follows a target. A box around it trails it with some slack, leads the way that it
/// moves, and grows with its speed.
struct CameraTargetFrame {
    static constexpr float kAlways = std::numeric_limits<float>::max();
    static inline const cpBB kEverywhere{-kAlways, -kAlways, kAlways, kAlways};

    Handle<TransformC> targetTC;
    /// The box's own place.
    Handle<TransformC> frameTC;
    /// Where both were after the last frame.
    Vector3 lastTargetTCPos{0}, lastFrameTCPos{0};
    /// Around the origin.
    cpBB targetFrame;
    Vector2 offset{0};

    /// Primary targets, those with kAlways, are always in the picture; secondary ones only as long as they
    /// are no further from the middle of the primary ones.
    float activeRadius = kAlways;
    /// How far a secondary target's box is drawn towards that middle; at 1 the target isn't in the picture.
    float secondaryTargetTransMult = 1;

    /// The share of the way to the new picture that the camera makes in each frame.
    float interpolateSpeed = 1.0f / 30;
    /// How far the target gets from its box until the box begins to follow, and until it keeps up.
    Vector2 frameSlopRadiusMinMax{0};
    /// For each unit that the box moves in a frame: how much larger it gets, how much wider on the side that
    /// it moves to, and how far it runs ahead.
    float frameScaleVelocityMultiplier = 0;
    Vector2 frameGrowVelocityMultiplier{0}, framePosVelocityMultiplier{0};
    /// The box peeks ahead for each unit that the target moves, up to a distance.
    float framePeekShiftMultiplier = 0;
    Vector2 framePeekShiftMax{0};
    Vector2 framePeek{0};
    /// The box never leaves these.
    cpBB frameWorldBounds = kEverywhere;
    /// Degrees that the camera leans for each unit that the primary targets move in a frame, and at most.
    Vector2 velAngleChangeMult{0}, angleLimits{90, 90};

    /// The middle of the box as the last frame left it.
    Vector2 translatedCenter{0};
};

/// Something that the main camera follows.
class CameraTargetC final : public BasicComponent, public CameraTargetFrame {
  public:
    TYPE_NAME(CameraTargetC)
    CameraTargetC() : BasicComponent(ComponentType::CameraTarget) {}

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
};

/// What keeps the main camera on its targets and shakes it; CameraS inherits it. Without a target in the
/// picture the camera stays as it is.
class CameraFraming {
  public:
    static CameraTargetC* AddTargetComponent(TransformC* _tc, float _width, float _height,
                                             Vector2 _offset = Vector2(0));
    static void SetTargetBB(CameraTargetC* _ct, float _width, float _height);
    /// Puts the box on its target, as at the start.
    static void ResetFramePosition(CameraTargetC* _ct);
    static void RemoveTargetComponent(CameraTargetC* _c);
    static void RemoveAllTargetComponents();

    static bool isPrimaryTarget(const CameraTargetC* _target) {
        return _target->activeRadius == CameraTargetC::kAlways;
    }
    static Vector2 GetPrimaryTargetsCenter();
    /// Of the active targets: the fastest, the one that leans most, and the smallest limits.
    static float GetCameraInterpolationSpeed();
    static Vector2 GetCameraVelocityAngleChange();
    static Vector2 GetCameraAngleLimit();
    /// Moves the boxes on by a frame; gives the one around all of them, or null when none is in the picture.
    static cpBB CalculateMergedTargetBB();

    /// Shows all targets at once, and stops shaking.
    static void SnapMainCameraFrame();
    /// Looks at a point at once.
    static void SnapMainCameraPos(Vector2 _position);

    /// By up to _amount units for _duration seconds, another way every _tickInterval ticks, which is at
    /// least 1. Only while there are targets.
    static void ShakeMainCamera(float _amount, float _duration, int _tickInterval);

    // --- Boxes.
    static cpBB TransformBB(const cpBB& _bb, Vector2 _pos, float _scale);
    static cpBB CenterBB(Vector2 _pos, const cpBB& _bb);
    /// Only on the sides that the values point to.
    static cpBB ExpandBBToDirection(const cpBB& _bb, float _x, float _y);
    /// Around its centre.
    static cpBB ScaleBB(const cpBB& _bb, float _scale);
    static cpBB ClampBB(const cpBB& _bb, const cpBB& _clamp);
    static cpBB InterpolateBBs(const cpBB& _from, const cpBB& _to, float _delta);

    /// Off, the camera stays as it is.
    static inline bool m_updateComponents = true;
    /// What the main camera shows at depth 0, and how its rig is placed and turned for that.
    static inline cpBB m_mainCameraFrame;
    static inline Vector3 m_mainCameraPosition{0}, m_mainCameraRotation{0};
    /// Added to these, and to the distance.
    static inline Vector3 m_mainCameraPositionOffset{0}, m_mainCameraRotationOffset{0};
    static inline float m_mainCameraZoomOffset = 0;
    /// How much further away the main camera is than it needs to be; wears off.
    static inline float m_zoomMultipler = 1;
    static inline float m_zoomNeutralizer = 0.98f;

    /// Secondary targets beyond these aren't in the picture.
    static inline cpBB m_cameraTargetLimits = CameraTargetC::kEverywhere;
    /// How far the primary targets' boxes moved in the last frame, on average.
    static inline Vector3 m_combinedTargetsVelocity{0};

  protected:
    static void InitializeFraming();
    static void ShutdownFraming();
    static void UpdateFraming();
};
