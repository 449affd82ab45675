#pragma once

#include "ui/widgets/Containers.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// A popup of stone with a list that scrolls, and the links to the game's pages beside it. A touch elsewhere
/// and the back key close it.
class UIMessageFrame : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIMessageFrame)
    /// On wide screens it takes that share of the height, on others a part of the width that leaves room for
    /// the links.
    void Construct(State* state, float share, Delegate<void()> close, bool hidesOthers = false);

    /// Pixels.
    float m_width = 0, m_height = 0;
    Handle<Corbeline::UIPopup> m_popup;
    Handle<Corbeline::UIContainerScrollableVertical> m_scroller;

  protected:
    /// Lays it out and lets it come in.
    void Open();

    const Delegate<void()>& CloseAction() const { return m_close; }

  private:
    Dropped<Delegate<void()>> m_close{Self()};
};

}  // namespace Brindlemark
