#pragma once

#include "meta/player/ModeLocks.h"
#include "ui/widgets/FrameworkComponents.h"

class UIBundleSpline;

namespace Brindlemark {

namespace Data {
class EventDataObject;
}

/// A place for a kind of battles: empty, with an event that is announced, or with one that runs. That one can
/// be tapped. Such places stand around the fountain, on grounds of their own, and on the map of all modes.
class UICEventSlot final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICEventSlot)
    /// The action gets the mode.
    static constexpr const char *ACTION_EVENT_BUTTON_PRESSED = "ACTION_EVENT_BUTTON_PRESSED",
                                /// On the map, for an event that doesn't run now.
        *ACTION_EVENT_TEMP_BUTTON_PRESSED = "ACTION_EVENT_TEMP_BUTTON_PRESSED";
    enum class EventState { NoEvent, TeaseEvent, EventActive };
    static EventState GetEventState(const Data::EventDataObject* data);

    /// Around the fountain, where places count from 0, row by row.
    void Construct(UIComponent* parent, const Data::EventDataObject* data, int index);
    /// On the map, whatever goes on there.
    void Construct(UIComponent* parent, const ModeRow& mode);
    /// Has whoever stands there cheer.
    void PlayAnim();
    bool HasCharacter() const;
    void Step() override;

  private:
    struct Look;
    void Begin(UIComponent* parent, const ModeRow* mode, const Look& look);
    EventState StateNow() const;
    void CreateUI();
    void AddRaidNews();
    void AddGround();
    void AddStall();
    void AddCharacter();
    void AddBanner();
    void AddTeaserGlow(UIComponent* banner);
    /// While the player comes back into the game, nothing can be opened.
    bool IsUnlocked() const;
    /// Until what is announced begins, or what runs ends. 0 when there is no such time.
    int SecondsLeft() const;
    int SecondsLeftOfRaid() const;

    Link<const Data::EventDataObject> m_data{Self()};
    const ModeRow* m_mode = nullptr;
    const Look* m_look = nullptr;
    EventState m_eventState = EventState::NoEvent;
    int m_index = 0;
    Handle<UIBundleSpline> m_rigCharacter;
    Handle<UIComponent> m_countdown;
};

}  // namespace Brindlemark
