#include "meta/events/EventConfigDataLoader.h"

#include "app/GameManager.h"
#include "data/Events.h"
#include "net/Requests.h"

namespace Brindlemark {

static Handle<HttpC> s_request;

static void EventGetOK(HttpC* c) {
    const auto* list = Corbeline::AnswerOf<Data::EventListDataObject>(c);
    if (!list) return Corbeline::GenericFailureCallback(c);
    GameManager::m_eventDatas = list->events;
}

void EventConfigDataLoader::GetNewData() {
    if (!s_request) s_request = Data::EventListDataObject::GetFromServer(&EventGetOK);
}

}  // namespace Brindlemark
