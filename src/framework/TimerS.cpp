/*
 * Moves timers on once per Update() and calls their handlers as intervals and durations run out.
 * The timers live in a registry that Initialize() makes and Shutdown() drops; a call that needs it
 * outside that span throws. AddComponent() takes a timer from the pool, fills it in and attaches
 * it to an entity, and the other ways to start one build on it. Entities that go with their timers
 * are queued during the pass over the pool and removed after it.
 */
#include "framework/TimerS.h"

#include "base/Guard.h"
#include "engine/Time.h"
#include "framework/ComponentPool.h"
#include "framework/Main.h"

namespace {

struct TimerRegistry : ComponentPool<TimerC> {
    std::vector<Handle<Entity>> removeEntityList;
};
std::unique_ptr<TimerRegistry> g_timers;

TimerRegistry& AllTimers() {
    if (!g_timers) ThrowNone("timer system");
    return *g_timers;
}

void Step(TimerC* timer) {
    const double step = timer->useRealDeltaTime ? Engine::Time::Delta() : Main::m_dt;
    timer->currentTime += step;
    timer->currentTickTime += step;
    // One interval is taken off instead of starting again at zero, so the overshoot counts towards
    // the next tick: with an interval of 1, a time of 1.25 leaves 0.25. After a long frame, 2.5
    // leaves 1.5 and the next frame ticks again.
    if (timer->ticker && timer->currentTickTime >= timer->tickInterval) {
        if (timer->tickHandler) timer->tickHandler(timer);
        timer->currentTickTime -= timer->tickInterval;
    }
    if (timer->duration < 0 || timer->currentTime < timer->duration) return;
    if (timer->timeoutHandler) timer->timeoutHandler(timer);
    // A handler that removed its timer has taken it off the entity, which then stays.
    if (timer->destroyEntityOnTimeout && timer->p_entity)
        AllTimers().removeEntityList.push_back(timer->p_entity);
}

}  // namespace

void TimerC::Reset() {
    BasicComponent::Reset();
    ticker = false;
    useRealDeltaTime = false;
    Unlink();
}

void TimerC::Unlink() {
    customObject = {};
    timeoutHandler = tickHandler = nullptr;
}

void TimerC::RemoveFromSystem(bool) {
    TimerS::RemoveComponent(this);
}

void TimerS::Initialize() {
    g_timers = std::make_unique<TimerRegistry>();
}

void TimerS::Shutdown() {
    g_timers.reset();
}

TimerC* TimerS::CallLater(Entity* _entity, std::string_view _name, double _seconds,
                          Delegate<void()> _action) {
    // Read before the next statement moves the action away.
    Object* owner = _action.Target();
    // Removing the timer first makes the timeout come once instead of on each later frame.
    const auto call = [action = std::move(_action)](TimerC* timer) {
        RemoveComponent(timer);
        action();
    };
    return AddComponent(_entity, _name, _seconds, 0, false, {owner, call});
}

TimerC* TimerS::AddComponent(Entity* _entity, std::string_view _name, double _duration, double _delay,
                             bool _destroyEntityOnTimeout, TimerComponentDelegate _timeoutHandler,
                             bool _useRealDeltaTime) {
    TimerC* timer = AllTimers().pool.AddItem();
    timer->name = _name;
    timer->duration = _duration;
    // With a delay of 1 and a duration of 2 the time starts at -1 and runs out after 3 seconds.
    timer->currentTime = timer->currentTickTime = -_delay;
    timer->destroyEntityOnTimeout = _destroyEntityOnTimeout;
    timer->timeoutHandler = std::move(_timeoutHandler);
    timer->useRealDeltaTime = _useRealDeltaTime;
    EntityManager::AddComponentToEntity(_entity, timer);
    return timer;
}

TimerC* TimerS::AddTickerComponent(Entity* _entity, std::string_view _name, double _tickInterval,
                                   double _delay, bool _firstTickAtStart, TimerComponentDelegate _tickHandler,
                                   double _duration, TimerComponentDelegate _timeoutHandler,
                                   bool _destroyEntityOnTimeout, bool _useRealDeltaTime) {
    TimerC* timer = AddComponent(_entity, _name, _duration, _delay, _destroyEntityOnTimeout,
                                 std::move(_timeoutHandler), _useRealDeltaTime);
    timer->ticker = true;
    timer->tickInterval = _tickInterval;
    timer->tickHandler = std::move(_tickHandler);
    // This extra tick leaves currentTickTime alone, so the next one still takes the delay and a
    // full interval.
    if (_firstTickAtStart && timer->tickHandler) timer->tickHandler(timer);
    return timer;
}

void TimerS::RemoveComponent(TimerC* _c) {
    if (!_c || !_c->p_entity) return;
    _c->timeoutHandler = nullptr;
    AllTimers().Remove(_c);
}

void TimerS::Update() {
    AllTimers().Pass([](DynamicArray<TimerC>& pool) {
        for (int i = pool.Count() - 1; i >= 0; --i) {
            TimerC* timer = pool.At(i);
            if (timer->m_active) Guarded("timer", [&] { Step(timer); });
        }
    });
    // Taken out of the registry first, so that nothing queued while entities are removed can
    // change the vector being walked.
    std::vector<Handle<Entity>> entities = std::move(AllTimers().removeEntityList);
    AllTimers().removeEntityList.clear();
    for (size_t i = entities.size(); i-- > 0;)
        EntityManager::RemoveEntity(entities[i]);
}

int TimerS::LiveCount() {
    return AllTimers().pool.Count();
}
