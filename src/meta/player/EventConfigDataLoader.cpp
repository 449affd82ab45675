#include "meta/player/EventConfigDataLoader.h"

#include <algorithm>

#include "base/Memory.h"
#include "common/GameManager.h"
#include "data/Events.h"
#include "framework/EventS.h"
#include "net/Requests.h"

namespace Brindlemark {

using Loader = EventConfigDataLoader;
using Data::EventTypeBl;

static Handle<HttpC> s_request;
static PlayerMemory::Value<bool> s_isOutdated;

void Loader::TellChange() {
    EventS::SendEvent(Loader::EVENT_SOURCE, Loader::EVENT_DATA_CHANGED);
}

/// The game knows more than the server did when it was last asked: an answer that is still on its way would
/// take that back, and isn't used.
static void TellNewerThanAsked() {
    s_isOutdated = true;
    Loader::TellChange();
}

static Bytes Written(const std::vector<Ref<Data::EventDataObject>>& events) {
    auto* list = New<Data::EventListDataObject>();
    list->events = events;
    return list->ToBSON();
}

// --- Which ones there are

Data::EventDataObject* Loader::GetEventConfigData(EventTypeBl kind) {
    for (const Ref<Data::EventDataObject>& event : *GameManager::m_eventDatas) {
        if (event->eventType == EnumText(kind)) return event;
    }
    return nullptr;
}

Data::EventDataObject* Loader::GetEventConfigDataByIndex(int slot) {
    const auto found = std::ranges::find(*GameManager::m_eventDatas, slot, &Data::EventDataObject::slot);
    return found == GameManager::m_eventDatas->end() ? nullptr : found->Get();
}

Data::HuntEventDataObject* Loader::Hunt() {
    return dynamic_cast<Data::HuntEventDataObject*>(GetEventConfigData(EventTypeBl::hunt));
}

Data::SkirmishEventDataObject* Loader::Skirmish() {
    return dynamic_cast<Data::SkirmishEventDataObject*>(GetEventConfigData(EventTypeBl::skirmish));
}

// --- What becomes of them

void Loader::SetUpdatedEventDatas(const Data::EventListDataObject& list) {
    std::vector<Ref<Data::EventDataObject>> events;
    for (const Ref<Data::EventDataObject>& event : list.events) {
        if (!event) continue;  // of a kind that this game doesn't know
        std::erase_if(events, [&event](const auto& other) { return other->slot == event->slot; });
        events.push_back(event);
    }
    const bool isNew = Written(events) != Written(GameManager::m_eventDatas);
    GameManager::m_eventDatas = std::move(events);
    if (isNew) Loader::TellChange();
}

static void EventGetOK(HttpC* c) {
    const auto* list = Corbeline::AnswerOf<Data::EventListDataObject>(c);
    if (!list) return Corbeline::GenericFailureCallback(c);
    s_request = nullptr;
    if (s_isOutdated) return Loader::GetNewData();
    Loader::SetUpdatedEventDatas(*list);
}

void Loader::GetNewData() {
    if (s_request) return;
    s_isOutdated = false;
    s_request = Data::EventListDataObject::GetFromServer(&EventGetOK);
}

void Loader::SetHuntProgress(Data::PlayerHuntDataObject* progress) {
    Data::HuntEventDataObject* hunt = Hunt();
    // A battle may go on when its hunt has ended and the next one has begun.
    if (!hunt || !progress || progress->huntId != hunt->identifier) return;
    hunt->huntProgress = progress;
    TellNewerThanAsked();
}

void Loader::SetUpdatedData(Data::SkirmishEventDataObject* skirmish) {
    for (Ref<Data::EventDataObject>& event : *GameManager::m_eventDatas) {
        if (skirmish && event->eventType == EnumText(EventTypeBl::skirmish)) event = skirmish;
    }
    TellNewerThanAsked();
}

void Loader::ResetData(EventTypeBl kind) {
    const auto isOver = [kind](const auto& event) { return event->eventType == EnumText(kind); };
    if (std::erase_if(*GameManager::m_eventDatas, isOver) > 0) TellNewerThanAsked();
}

}  // namespace Brindlemark
