#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The badge with a unit's level.
class UILevelIndicator final : public UICanvas {
  public:
    TYPE_NAME(UILevelIndicator)
    /// Grey where the unit can't be had now.
    void Construct(UIComponent* parent, int level, bool isGrey = false);

    Handle<Corbeline::UICSpriteFitted> m_badgeBackground;
};

}  // namespace Brindlemark
