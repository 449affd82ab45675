#pragma once

namespace Brindlemark {

namespace Data {
class EventDataObject;
class EventListDataObject;
class HuntEventDataObject;
class PlayerHuntDataObject;
class SkirmishEventDataObject;
enum class EventTypeBl;
}  // namespace Data

/// The events of now and soon, as the server knows them. Each answer brings new records, so screens keep no
/// event: they ask for it by its kind or slot, and again with EVENT_DATA_CHANGED.
class EventConfigDataLoader {
  public:
    static constexpr const char *EVENT_SOURCE = "EventConfigDataLoader",
                                *EVENT_DATA_CHANGED = "EVENT_DATA_CHANGED";

    // None when there is no such event.
    static Data::HuntEventDataObject* Hunt();
    static Data::SkirmishEventDataObject* Skirmish();
    static Data::EventDataObject* GetEventConfigData(Data::EventTypeBl kind);
    static Data::EventDataObject* GetEventConfigDataByIndex(int slot);

    /// Asks the server, unless it is being asked already.
    static void GetNewData();

    /// Of two events in one slot the later one counts.
    static void SetUpdatedEventDatas(const Data::EventListDataObject& list);
    // What has become of an event that is there.
    static void SetHuntProgress(Data::PlayerHuntDataObject* progress);
    static void SetUpdatedData(Data::SkirmishEventDataObject* skirmish);
    /// Has screens look again, since a time has come that counts.
    static void TellChange();
    /// The event is over.
    static void ResetData(Data::EventTypeBl kind);
};

}  // namespace Brindlemark
