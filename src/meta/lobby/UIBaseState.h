#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

class BaseState;

/// What stands along the edges of the lobby, over all that runs in it.
class UIBaseState final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIBaseState)
    void Construct(BaseState* state);
};

}  // namespace Brindlemark
