#pragma once

#include "meta/player/ModeLocks.h"
#include "ui/widgets/FrameworkComponents.h"

class UIBundleSpline;

namespace Brindlemark {

namespace Data {
class EventDataObject;
}

/// A place beside the fountain: empty, with an event that is announced, or with one that runs. That one can
/// be tapped.
class UICEventSlot final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICEventSlot)
    static constexpr const char* ACTION_EVENT_BUTTON_PRESSED = "ACTION_EVENT_BUTTON_PRESSED";
    enum class EventState { NoEvent, TeaseEvent, EventActive };
    static EventState GetEventState(const Data::EventDataObject* data);

    /// The action gets the event's mode. Places count from 0, row by row.
    void Construct(UIComponent* parent, const Data::EventDataObject* data, int index);
    /// Has whoever stands there cheer.
    void PlayAnim();
    bool HasCharacter() const;

  private:
    void CreateUI();
    void AddCharacter(const ModeRow& mode);
    void AddBanner(const ModeRow& mode);
    void AddTeaserGlow(UIComponent* banner);
    /// While the player comes back into the game, nothing can be opened.
    void UpdateUnlockedStatus();
    void Unlink() override;

    Ref<const Data::EventDataObject> m_data;
    EventState m_eventState = EventState::NoEvent;
    bool m_isunlocked = false;
    int m_index = 0;
    Handle<UIBundleSpline> m_rigCharacter;
};

}  // namespace Brindlemark
