#pragma once

#include <string>
#include <string_view>

#include "base/Any.h"
#include "base/Delegate.h"
#include "framework/Component.h"

/// A subscription to an event, which is a pair of a source and a name. It lives and dies with its entity.
class EventC final : public BasicComponent {
  public:
    TYPE_NAME(EventC)
    EventC() : BasicComponent(ComponentType::Event) {}

    std::string m_eventSourceID;
    std::string m_event;
    Delegate<void(EventC*, const Any&)> m_eventHandler;

    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    void Unlink() override { m_eventHandler = nullptr; }
};

using EventHandler = Delegate<void(EventC*, const Any&)>;

/// Lets parts of the game talk without knowing each other. The latest subscriber hears an event first.
class EventS {
  public:
    static void Initialize();
    static void Shutdown();

    static EventC* SubscribeToEvent(Entity* _entity, std::string_view _eventSourceID, std::string_view _event,
                                    EventHandler _eventHandler);
    /// Delivered by the next update; what handlers send during an update still comes in the same one.
    static void SendEvent(std::string_view _eventSource, std::string_view _event, Any _object = {});
    static void SendEventImmidiately(std::string_view _eventSource, std::string_view _event,
                                     const Any& _object = {});
    /// Sends an event on under another source and name, with the same object.
    static EventC* ForwardEvent(Entity* _entity, std::string_view _fromSource, std::string_view _fromEvent,
                                std::string _toSource, std::string _toEvent);
    static void RemoveComponent(EventC* _c);
    static void Update();

    static int LiveCount();
};
