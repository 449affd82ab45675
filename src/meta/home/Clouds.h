#pragma once

#include "ui/widgets/Covers.h"

namespace Brindlemark {

/// Clouds come in from both sides, the screen changes behind them, and they drift apart again:
///
///     New<UICloudFader>(lobby, {lobby, [lobby] { ... }});
class UICloudFader final : public Cover {
  public:
    TYPE_NAME(UICloudFader)
    void Construct(State* state, Delegate<void()> change);

  private:
    void Move(bool in, const Delegate<void()>& then);

    Handle<UICanvas> m_left, m_right;
};

}  // namespace Brindlemark
