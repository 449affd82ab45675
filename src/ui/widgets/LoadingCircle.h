#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Turns faster and faster while something loads.
class UILoadingCircle final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UILoadingCircle)
    void Construct(UIComponent* parent);
    void Step() override;

  private:
    float m_speed = 0;  ///< degrees for each frame
};

}  // namespace Brindlemark
