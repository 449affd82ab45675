#pragma once

#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/SceneObject.h"
#include "framework/Component.h"

/// An entity's place in the scene.
class TransformC final : public BasicComponent {
  public:
    TYPE_NAME(TransformC)
    TransformC();

    Quaternion forcedRotation = kNoRotation;
    Vector3 forcedScale{1};

    // From here on it is what each pass reads, so it lies side by side.
    Handle<TransformC> parent;
    std::vector<Ref<TransformC>> childs;
    /// The scene object; it is the component's for good.
    Handle<Engine::SceneObject> transform;
    /// 0 without a parent, else the parent's level + 1.
    int level = 0;

    /// Keep the world rotation, or the scale, whatever the parent does.
    bool forceRotation = false, forceScale = false;

    /// What changed in the last pass: for the systems that run after it in the same frame.
    bool updatedPosition = false, updatedRotation = false, updatedScale = false;

    TransformC* GetRoot();
    /// For who changed the scene object without TransformS: the next pass sees to it.
    void MarkChanged(bool position, bool rotation, bool scale);
    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityActivity(const ActivitySwitch& how) override;

  private:
    friend class TransformS;
    void Unlink() override;
    void FollowParent(const TransformC& moved);

    /// What changed since the last pass, which then looks at the component.
    bool updatePosition = false, updateRotation = false, updateScale = false;
    bool m_awaitsPass = false;
};

/// Places entities. All positions and rotations go through it, so that the drawing systems know what moved.
/// Rotations are Euler angles in degrees.
class TransformS {
  public:
    static void Initialize();
    static void Shutdown();

    static TransformC* AddComponent(Entity* _entity, Vector3 _pos = Vector3(0), Vector3 _rot = Vector3(0));
    /// Its children stay where they are, without parent.
    static void RemoveComponent(TransformC* _c);

    /// Hangs _c under _parent at the difference of their positions, which keeps the place under an unturned
    /// parent.
    static void ParentComponent(TransformC* _c, TransformC* _parent);
    static void ParentComponent(TransformC* _c, TransformC* _parent, Vector3 _childLocalPos,
                                bool _setLocalPos = true);
    static void ParentComponentWithoutPositionChange(TransformC* _c, TransformC* _parent);
    static void UnparentComponent(TransformC* _c, bool _affectEngineObject);
    static void UpdateChildHierarchyLevel(TransformC* _parent);
    static TransformC* GetRootTransformComponent(TransformC* _tc);
    /// _tc itself when it has no parent.
    static TransformC* GetParentTransformComponent(TransformC* _tc);
    /// Those that an operation reaches: _tc alone, with all below it, or the whole hierarchy that it is part
    /// of. Children come before their parents.
    static std::vector<TransformC*> GetHierarchy(TransformC* _tc, bool _withChildren, bool _wholeHierarchy);

    static void SetPosition(TransformC* _c, Vector3 _position);
    static void SetGlobalPosition(TransformC* _c, Vector3 _position);
    /// The children stay where they are in the world.
    static void SetGlobalPositionWithoutChildren(TransformC* _c, Vector3 _position);
    static void SetGlobalRotationWithoutChildren(TransformC* _c, Vector3 _rotation);
    static void Move(TransformC* _c, Vector3 _step);
    static void GlobalMove(TransformC* _c, Vector3 _step);
    static void SetRotation(TransformC* _c, Vector3 _rotation);
    static void SetGlobalRotation(TransformC* _c, Vector3 _rotation);
    /// Gives the angles after the turn, each in 0 to 360.
    static Vector3 Rotate(TransformC* _c, Vector3 _rotation);
    static void LookAt(TransformC* _c, const Engine::SceneObject* _t, Vector3 _worldUp);
    static void SetScale(TransformC* _c, Vector3 _scale);
    static void SetScale(TransformC* _c, float _scale) { SetScale(_c, Vector3(_scale)); }
    static void Scale(TransformC* _c, Vector3 _scale);
    static void Scale(TransformC* _c, float _scale) { Scale(_c, Vector3(_scale)); }
    static void SetTransform(TransformC* _c, Vector3 _position, Vector3 _rotation);
    static void SetTransform(TransformC* _c, Vector3 _position, Vector3 _rotation, Vector3 _scale);
    static void SetGlobalTransform(TransformC* _c, Vector3 _position, Vector3 _rotation);

    /// Once per frame, after physics and before what draws.
    static void Update();

    static int LiveCount();
};
