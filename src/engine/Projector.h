#pragma once

#include "engine/Renderer.h"

namespace Engine {

/// Throws a picture along its object's forward axis onto meshes, such as a shadow onto the ground. Seen by
/// the cameras that see its object's layer.
class Projector final : public Component {
  public:
    COMPONENT(Projector)
    /// Its main texture is the picture. What lies outside of the picture stays as it is.
    Ref<Material> m_material;
    uint64_t m_ignoredLayers = 0;
    /// Half the picture's width and height, in world units; and how far it reaches.
    float m_size = 5;
    float m_near = 0.1f, m_far = 100;

    /// For renderers of meshes: draws what projectors throw onto a mesh right after it.
    static void ThrowOnto(const Mesh& mesh, const Renderer& renderer, DrawList& list);

  private:
    void OnEnabled() override;
    void OnDisabled() override;
    void ReadFields(const TemplateFields& fields) override;
    void Throw(const Mesh& mesh, const Matrix4& toWorld, DrawList& list) const;
};

}  // namespace Engine
