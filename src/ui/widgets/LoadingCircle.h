#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Turns faster and faster while something loads. It fades in, so that it doesn't flash when that is quick.
class UILoadingCircle final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UILoadingCircle)
    void Construct(UIComponent* parent);
    void Step() override;

  private:
    float m_speed = 0;  ///< degrees for each frame
};

}  // namespace Brindlemark
