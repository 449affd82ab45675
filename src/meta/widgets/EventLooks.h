#pragma once

#include "meta/player/ModeLocks.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIFramedPopup;

/// The mode's name on a ribbon in its colour, as slots and places of the map have it.
UICanvas* AddModeBanner(UIComponent* parent, const UIPlace& place, const ModeRow& mode);

/// What an event is about. More can be made on a row below the texts.
UIFramedPopup* ShowEventInfo(State* state, GameMode mode, const Delegate<void(UIComponent*)>& addMore = {});

/// "The great hunt #12".
std::string NameOfEvent(const ModeRow& mode);

/// Rewards grow with it. 0 on a screen without a player.
int PlayerRankOn(const UIComponent& view);

/// "Ends in 2d 5h" on a dark plate, with a clock. Counts down with what it is given, and calls back at the
/// end.
class UIEventCountdown final : public UICanvas {
  public:
    TYPE_NAME(UIEventCountdown)
    struct Counted {
        Delegate<int()> secondsLeft;
        Delegate<void()> finished = {};
        bool isUrgent = false;  ///< with a red clock
    };
    /// The text of that key stands before the time; "" for none.
    void Construct(UIComponent* parent, const std::string& key, const Counted& counted);
};

/// The name of an event on its ribbon, with its portrait.
class UIEventHeader final : public UICanvas {
  public:
    TYPE_NAME(UIEventHeader)
    /// Before the event has begun it only says that one comes.
    void Construct(UIComponent* parent, const ModeRow& mode, bool hasBegun);

    Handle<UICanvas> m_portrait;

  private:
    void AddTitle(const UIPlace& place, const std::string& text, const char* color);
};

}  // namespace Brindlemark
