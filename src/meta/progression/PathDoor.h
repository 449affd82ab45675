#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A wooden arrow at the end of a path, which leads to another one.
class UIPathDoor final : public UICanvas {
  public:
    TYPE_NAME(UIPathDoor)
    struct Look {
        const char *icon, *label;  ///< the text is translated
        bool leadsRight = true;
        /// There is something behind it.
        bool isOpen = true;
    };
    /// A closed one only sounds.
    void Construct(UIComponent* parent, const Look& look, Delegate<void()> open);

  private:
    static void DrawArrow(UIComponent* c, bool leadsRight);
};

}  // namespace Brindlemark
