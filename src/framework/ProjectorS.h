#pragma once

#include "base/Maths.h"
#include "framework/Component.h"

class TransformC;

namespace Engine {
class Material;
class Projector;
}  // namespace Engine

/// A picture that is thrown onto what lies behind a transform, such as a shadow.
class ProjectorC final : public BasicComponent {
  public:
    TYPE_NAME(ProjectorC)
    ProjectorC() : BasicComponent(ComponentType::Projector) {}

    /// As it was last marked; switching the whole entity on leaves hidden what isn't.
    bool m_wasVisible = false;
    Handle<TransformC> p_TC;
    Handle<Engine::Projector> m_projector;
    /// In the world, from the transform.
    Vector3 m_offset{0};

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityActivity(const ActivitySwitch& how) override;
};

class ProjectorS {
  public:
    static void Initialize();
    static void Shutdown();

    /// Throws the material's picture downwards along the y axis, onto all layers but those of the mask. It
    /// stands at the origin until the transform moves.
    static ProjectorC* AddComponent(TransformC* _parentTC, Engine::Material* _mat, uint64_t _ignoreLayers,
                                    Vector3 _offset);
    static void RemoveComponent(ProjectorC* _c);
    static void SetVisibility(ProjectorC* _c, bool _visible, bool _markVisibility);

    /// Once per frame, after the transforms.
    static void Update();
};
