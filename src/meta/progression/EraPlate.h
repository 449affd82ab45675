#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Engine {
class Material;
}

namespace Brindlemark {

/// A ground with the era's picture, for skills, which last as long as the era.
class UIEraPlate final : public UICanvas {
  public:
    TYPE_NAME(UIEraPlate)
    /// Framed ones have cut corners.
    void Construct(UIComponent* parent, bool isFramed);
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void Draw(UIComponent* c) const;

    bool m_isFramed = false;
    Link<Corbeline::BundleReferencedTexture> m_picture{Self()};
    Link<Engine::Material> m_material{Self()};
};

/// How long the era still lasts, and what happens then.
void AddEraTimer(UIComponent* footer);

}  // namespace Brindlemark
