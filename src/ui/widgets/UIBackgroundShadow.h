#pragma once

#include "ui/widgets/UICanvas.h"

namespace Brindlemark {

/// A soft shadow behind its parent that reaches beyond it at the sides and below.
class UIBackgroundShadow final : public UICanvas {
  public:
    TYPE_NAME(UIBackgroundShadow)
    /// Sizes are counted in heights: 1 is as large as the parent, and the rim fades out over the corner size.
    void Construct(UIComponent* parent, float shadowSize = 1.15f, float cornerSize = 0.33f, float zDepth = 2,
                   float shadowDarkness = 0.66f, int cornerVertCount = 3, bool ignoreParentMargins = true);

  private:
    void ShadowDrawhandler(UIComponent* c);

    float m_cornerSize = 0, m_darkness = 0;
    int m_cornerVertCount = 0;
};

}  // namespace Brindlemark
