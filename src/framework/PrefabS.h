#pragma once

#include <string>
#include <utility>
#include <vector>

#include "base/Maths.h"
#include "framework/Component.h"

class TransformC;

namespace Engine {
class Animator;
class Camera;
class Material;
class Mesh;
class ObjectTemplate;
class SceneObject;
class SkeletonAnimation;
class SkeletonData;
}  // namespace Engine

/// What an animator was doing, to be taken up again later.
class LastAnimatorStateInfo {
  public:
    explicit LastAnimatorStateInfo(const Engine::Animator& _animator);

    /// States begin anew. Triggers that were not set are left alone.
    void ApplyLastState(Engine::Animator& _animator) const;

  private:
    std::vector<int32_t> m_states;  // by layer
    std::vector<std::pair<std::string, float>> m_parameters;
};

/// An object of the scene that hangs under a transform: a generated mesh, an instance of a template, a
/// skeleton, an effect. It owns the object and its mesh.
class PrefabC final : public BasicComponent {
  public:
    TYPE_NAME(PrefabC)
    PrefabC() : BasicComponent(ComponentType::Prefab) {}

    /// Given by the creator.
    std::string m_name;
    /// As it was last marked; showing the whole entity leaves hidden what isn't.
    bool m_wasVisible = true;
    Handle<Engine::SceneObject> p_object;
    /// None when the object itself shows no mesh.
    Ref<Engine::Mesh> p_mesh;
    Handle<TransformC> p_parentTC;
    /// The first one of the object and what is below it.
    Handle<Engine::SkeletonAnimation> p_skeletalAnimation;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityVisibility(bool visible) override;
    void OnEntityActivity(const ActivitySwitch& how) override;

  private:
    friend class PrefabS;
    void Unlink() override;

    /// Filled while the animations rest because the object is hidden.
    bool m_animationsRest = false;
    std::vector<std::pair<Handle<Engine::Animator>, LastAnimatorStateInfo>> p_animators;
    std::vector<Handle<Engine::SkeletonAnimation>> p_skeletalAnimations;
};

/// Hangs objects under transforms. What is added keeps the size that it has in the world at that moment,
/// whatever the scale of the transform. Offsets are local positions.
class PrefabS {
  public:
    static void Initialize();
    static void Shutdown();

    /// An object for a mesh, or for a sprite, that is still to be set.
    static PrefabC* AddComponent(TransformC* _parentTC, Vector3 _offset, std::string _name, bool _isSprite);
    /// An instance of a template; an empty object when there is none.
    static PrefabC* AddComponent(TransformC* _parentTC, Vector3 _offset,
                                 const Engine::ObjectTemplate* _template, std::string _identifier = {},
                                 bool _resetLocalRotation = true, bool _resetLocalPosition = true);
    static PrefabC* AddComponent(TransformC* _parentTC, Vector3 _offset, Engine::SkeletonData* _skeleton,
                                 std::string _identifier = {}, bool _resetLocalRotation = true,
                                 bool _resetLocalPosition = true);
    /// Takes over an object that is there already.
    static PrefabC* AddInstantiatedComponent(TransformC* _parentTC, Engine::SceneObject* _object,
                                             Vector3 _offset, std::string _name);

    /// Shows a mesh, which then belongs to the component, to a camera. None for no mesh.
    static PrefabC* AddMeshComponent(TransformC* _tc, Vector3 _offset, Engine::Mesh* _mesh,
                                     Engine::Material* _material, const Engine::Camera* _camera);
    /// Shows several meshes as one; they stay the caller's unless they shall be destroyed.
    static PrefabC* AddMeshComponent(TransformC* _tc, Vector3 _offset,
                                     const std::vector<Engine::Mesh*>& _meshes, Engine::Material* _material,
                                     const Engine::Camera* _camera, bool _destroyMeshes);

    /// Copies keep their place in the world.
    static PrefabC* CopyComponent(TransformC* _targetTC, const PrefabC* _source);
    static std::vector<PrefabC*> CopyComponents(TransformC* _targetTC, const std::vector<PrefabC*>& _sources);

    /// Also destroys materials that were made for the object alone, unless told not to.
    static void RemoveComponent(PrefabC* _c, bool _removeInstancedSharedMaterial = true);
    static void RemoveComponentsByEntity(const Entity* _entity, bool _removeInstancedSharedMaterial = true);
    static void RemoveComponentsByTransform(const TransformC* _tc,
                                            bool _removeInstancedSharedMaterial = true);

    /// Puts the object and all below it on a camera's layer.
    static void SetCamera(const PrefabC* _c, const Engine::Camera* _camera);
    static void SetCamera(Engine::SceneObject* _object, const Engine::Camera* _camera);
    static void SetCameraLayer(const PrefabC* _c, int _layer);

    static void SetVisibility(PrefabC* _c, bool _visible, bool _markVisibility);
    static void SetVisibilityByTransformComponent(TransformC* _tc, bool _visible, bool _affectChildren,
                                                  bool _affectWholeHierarchy);

    // --- Effects and animations, of the object and all below it.
    static void PlayParticleSystems(const PrefabC* _c);
    static void PauseParticleEmission(const PrefabC* _c, bool _pause);
    static void PauseParticleSystems(const PrefabC* _c, bool _pause);
    /// With _visibility the object is being hidden or shown: its animations are taken up again once it has
    /// been shown for a frame. Otherwise they stand still or go on at normal speed.
    static void PauseAnimations(PrefabC* _c, bool _pause, bool _visibility);
    /// Now.
    static void PlayLastAnimState(PrefabC* _c);
    /// Once per frame: takes up the animations of what was shown again.
    static void Update();

    // --- Colours and materials.
    /// Meshes without vertex colours stay without.
    static void SetVertexColors(const PrefabC* _c, Color _color);
    static void SetVertexColors(const Engine::SceneObject* _object, Color _color);
    static void SetVertexColors(Engine::Mesh* _mesh, Color _color);
    /// For quads.
    static void SetVertexColorsGradient(const PrefabC* _c, Color _color1, Color _color2, bool _vertical);
    static void SetVertexColorsGradient(Engine::Mesh* _mesh, Color _color1, Color _color2, bool _vertical);
    static void ColorizeByTransformComponent(TransformC* _tc, Color _color, bool _affectChildren,
                                             bool _affectWholeHierarchy);
    /// The main colour of the object's own material, which is made when needed.
    static Color GetShaderColor(const PrefabC* _c);
    static void SetShaderColor(const PrefabC* _c, Color _color);
    static void SetShaderColorToObjectHierarchy(Engine::SceneObject* _object, Color _color);
    static void SetMaterialToObject(Engine::SceneObject* _object, Engine::Material* _material);
    static void SetMaterialToObjectHierarchy(Engine::SceneObject* _object, Engine::Material* _material);
    /// The part of a texture, in texture coordinates, that fills a target without distortion.
    static Rect GetLargestUVRect(float _textureWidth, float _textureHeight, float _targetWidth,
                                 float _targetHeight);

    static int LiveCount();
};
