#pragma once

#include "ui/widgets/UICanvas.h"

/// Has its parent filled once that comes into view, so that long lists open at once:
///
///     New<UIWhenSeen>(cell, Delegate<void()>(cell, &Cell::AddContents));
///
/// What lies just beyond the screen is filled ahead, bit by bit, so that scrolling doesn't stumble.
class UIWhenSeen final : public UICanvas {
  public:
    TYPE_NAME(UIWhenSeen)
    void Construct(UIComponent* parent, Delegate<void()> fill);
    void Step() override;
    /// Those that were made after the interface's step, such as by an answer, so that they aren't seen empty.
    static void FillNew();

  private:
    bool IsDue() const;

    Dropped<Delegate<void()>> m_fill{Self()};
};
