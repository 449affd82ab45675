#include "framework/EventS.h"

#include <deque>

#include "framework/ComponentPool.h"

namespace {

struct IncomingEvent {
    std::string source, event;
    Any object;
};

struct SubscriptionRegistry : ComponentPool<EventC> {
    std::deque<IncomingEvent> incomingEvents;
};
std::unique_ptr<SubscriptionRegistry> g_subscriptions;

SubscriptionRegistry& AllSubscriptions() {
    if (!g_subscriptions) ThrowNone("event system");
    return *g_subscriptions;
}

void Deliver(std::string_view source, std::string_view event, const Any& object) {
    const DynamicArray<EventC>& pool = AllSubscriptions().pool;
    for (int i = pool.Count() - 1; i >= 0; --i) {
        if (i >= pool.Count()) continue;  // a handler removed subscriptions
        EventC* subscription = pool.At(i);
        if (!subscription->m_active || subscription->m_event != event ||
            subscription->m_eventSourceID != source)
            continue;
        Guarded("event handler", [&] { subscription->m_eventHandler(subscription, object); });
    }
}

}  // namespace

void EventC::RemoveFromSystem(bool) {
    EventS::RemoveComponent(this);
}

void EventS::Initialize() {
    g_subscriptions = std::make_unique<SubscriptionRegistry>();
}

void EventS::Shutdown() {
    g_subscriptions.reset();
}

EventC* EventS::SubscribeToEvent(Entity* _entity, std::string_view _eventSourceID, std::string_view _event,
                                 EventHandler _eventHandler) {
    EventC* subscription = AllSubscriptions().pool.AddItem();
    subscription->m_eventSourceID = _eventSourceID;
    subscription->m_event = _event;
    subscription->m_eventHandler = std::move(_eventHandler);
    EntityManager::AddComponentToEntity(_entity, subscription);
    return subscription;
}

void EventS::SendEvent(std::string_view _eventSource, std::string_view _event, Any _object) {
    AllSubscriptions().incomingEvents.push_back(
        {std::string(_eventSource), std::string(_event), std::move(_object)});
}

void EventS::SendEventImmidiately(std::string_view _eventSource, std::string_view _event,
                                  const Any& _object) {
    Deliver(_eventSource, _event, _object);
}

EventC* EventS::ForwardEvent(Entity* _entity, std::string_view _fromSource, std::string_view _fromEvent,
                             std::string _toSource, std::string _toEvent) {
    return SubscribeToEvent(_entity, _fromSource, _fromEvent,
                            {nullptr, [source = std::move(_toSource), event = std::move(_toEvent)](
                                          EventC*, const Any& object) { SendEvent(source, event, object); }});
}

void EventS::RemoveComponent(EventC* _c) {
    AllSubscriptions().Remove(_c);
}

void EventS::Update() {
    AllSubscriptions().Pass([](DynamicArray<EventC>&) {
        std::deque<IncomingEvent>& queue = AllSubscriptions().incomingEvents;
        while (!queue.empty()) {
            const IncomingEvent next = std::move(queue.front());
            queue.pop_front();
            Deliver(next.source, next.event, next.object);
        }
    });
}

int EventS::LiveCount() {
    return AllSubscriptions().pool.Count();
}
