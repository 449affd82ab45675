#pragma once

#include <string>

#include "base/Any.h"
#include "base/Delegate.h"
#include "framework/Component.h"

/// Calls back after a time, or again and again. Runs on the fixed logic step, so slow motion doesn't slow it
/// down.
class TimerC final : public BasicComponent {
  public:
    TYPE_NAME(TimerC)
    TimerC() : BasicComponent(ComponentType::Timer) {}

    std::string name;
    /// Both begin at minus the delay.
    double currentTime = 0, currentTickTime = 0;
    /// Negative never runs out.
    double duration = 0;
    double tickInterval = 0;
    bool ticker = false;
    bool destroyEntityOnTimeout = false;
    /// Follow the engine's frame time instead of the logic step.
    bool useRealDeltaTime = false;
    /// Free for the handlers.
    Any customObject;
    Delegate<void(TimerC*)> timeoutHandler, tickHandler;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    void Unlink() override;
};

using TimerComponentDelegate = Delegate<void(TimerC*)>;

class TimerS {
  public:
    static void Initialize();
    static void Shutdown();

    /// Once, after that many seconds, unless the timer or its entity is removed before.
    static TimerC* CallLater(Entity* _entity, std::string_view _name, double _seconds,
                             Delegate<void()> _action);

    /// A timer that has run out calls its handler again on every frame until it or its entity is removed.
    static TimerC* AddComponent(Entity* _entity, std::string_view _name, double _duration, double _delay,
                                bool _destroyEntityOnTimeout, TimerComponentDelegate _timeoutHandler = {},
                                bool _useRealDeltaTime = false);

    /// Ticks at most once per frame. With _firstTickAtStart the first tick comes within this call.
    static TimerC* AddTickerComponent(Entity* _entity, std::string_view _name, double _tickInterval,
                                      double _delay, bool _firstTickAtStart,
                                      TimerComponentDelegate _tickHandler, double _duration = -1,
                                      TimerComponentDelegate _timeoutHandler = {},
                                      bool _destroyEntityOnTimeout = false, bool _useRealDeltaTime = false);

    static void RemoveComponent(TimerC* _c);

    /// Once per frame, after the requests and before the tweens' late update.
    static void Update();

    static int LiveCount();
};
