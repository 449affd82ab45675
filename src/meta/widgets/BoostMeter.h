#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// How much help the lowest groups of the army get, as three lamps. It hears of that from the level.
class UICBoostMeter final : public UICanvas {
  public:
    TYPE_NAME(UICBoostMeter)
    void Construct(UIComponent* parent, int level = 0);
    /// Lights so many lamps.
    void SetLevel(int level);

  private:
    std::vector<Handle<Corbeline::UICSpriteFitted>> m_lamps;
};

}  // namespace Brindlemark
