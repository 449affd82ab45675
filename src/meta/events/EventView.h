#pragma once

#include "meta/events/EventLooks.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

/// The screen of an open event: its name over a panel with what there is to do. A touch beside it leads back,
/// as does the back key.
class UIEventView : public Corbeline::UIContainer {
  public:
    TYPE_NAME(UIEventView)
    static constexpr const char* ACTION_OPEN_INFO_POPUP = "ACTION_OPEN_INFO_POPUP";
    /// Its buttons call actions of the state, and "Back" to leave.
    void Construct(UIComponent* container, State* state, GameMode mode);

  protected:
    /// Before the event has begun.
    void ShowStart(Delegate<void()> started);
    /// For players whose rank is too low.
    void ShowRankRequirement(int rank);

    Handle<UICanvas> m_contentHolder;
    GameMode m_mode = GameMode::NONE;
};

/// Explains the event on a sheet of paper.
void ShowEventInfo(State* state, GameMode mode);

}  // namespace Brindlemark
