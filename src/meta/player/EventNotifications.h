#pragma once

#include <string_view>

namespace Brindlemark {

namespace Data {
enum class EventTypeBl;
}

/// What the player hasn't looked at yet of the events that run: a skirmish's day, a hunt's contracts. The
/// device remembers it.
class EventNotifications {
  public:
    static bool IsAnythingNew(Data::EventTypeBl kind);
    static bool HuntIsThisContractNew(std::string_view contractId);
    /// The player has looked at all that the event has now.
    static void EventSeen(Data::EventTypeBl kind);
};

}  // namespace Brindlemark
