#pragma once

#include "ui/draw/Colors.h"

namespace Brindlemark {

/// The colours of the game's buttons.
class UIButtonDrawer {
  public:
    /// The bevels of a face that runs from one colour to another, lit from an angle like -45, the upper left.
    static ColorsByDirection CreateColorsByDirection(UIColor top, UIColor bottom, UIColor light, float angle);

    static const UIColor m_directionalLightColor, m_grayTopColor;
    static const ColorsByDirection m_grayColorsByDirection;
};

}  // namespace Brindlemark
