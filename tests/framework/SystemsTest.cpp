/*
 * Tests the entity system and the transform, timer, event and tween systems built on it. Tests
 * create entities and components, advance the program with `Step`, and look at what is left
 * through live counts and handles, which give null once their object is gone. `Recorder` gathers
 * the calls of handlers in one string, so a single comparison checks both their number and their
 * order. Much of this is about timing: what happens at once, what waits for the frame, and what a
 * removal in between may disturb.
 */
#include "support/Framework.h"

namespace {

using Entities = FrameworkTest;
using Transforms = FrameworkTest;
using Tweens = FrameworkTest;
using Timers = FrameworkTest;
using Events = FrameworkTest;

/// What handlers were called with, in order.
struct Recorder : Object {
    void OnTimer(TimerC* timer) { m_log += timer->name; }
    // Takes its own timer off from inside the call, while the system is still going through its
    // timers.
    void OnTimerOnce(TimerC* timer) {
        m_log += timer->name;
        TimerS::RemoveComponent(timer);
    }
    void OnTween(TweenC*) { m_log += "e"; }
    void OnStart(TweenC*) { m_log += "s"; }
    // The digit tells which subscriber was called, the text after it which object it was given.
    void OnFirst(EventC*, const Any& object) { m_log += "1" + object.Get<std::string>(); }
    void OnSecond(EventC*, const Any& object) { m_log += "2" + object.Get<std::string>(); }
    void Take(float value) { m_value = value; }

    std::string m_log;
    // Lies outside the range of the tween that writes it, 1 to 3.
    float m_value = -1;
};

TEST_F(Entities, GoAtTheEndOfTheFrame) {
    Entity* entity = EntityManager::AddEntity("tagged");
    TransformC* transform = TransformS::AddComponent(entity);
    const Handle<Entity> handle = entity;
    // Removal only queues the entity. It and its components are inactive at once, but it can still
    // be found by its tag until the frame has run.
    EntityManager::RemoveEntity(entity);
    EXPECT_FALSE(entity->m_active);
    EXPECT_FALSE(transform->m_active);
    EXPECT_EQ(EntityManager::GetEntitiesByTag("tagged").size(), 1u);
    Step();
    EXPECT_EQ(handle.Get(), nullptr);
    EXPECT_TRUE(EntityManager::GetEntitiesByTag("tagged").empty());
    EXPECT_EQ(TransformS::LiveCount(), 0);
}

TEST_F(Entities, AQueuedRemovalDoesNotReachTheSlotsNextEntity) {
    Entity* old = EntityManager::AddEntity();
    EntityManager::RemoveEntity(old);
    // The two flags remove the entity at once, though the request from the line before is still
    // queued. That request must be dropped and not carried out on whoever gets the slot next.
    EntityManager::RemoveEntity(old, true, true);
    Handle<Entity> next = EntityManager::AddEntity();
    ASSERT_EQ(next.Get(), old) << "the pool hands the same slot out again";
    Step();
    EXPECT_NE(next.Get(), nullptr);
}

TEST_F(Entities, ComponentsThatTheirSystemRefusesAreTakenOffAnyway) {
    struct Stubborn final : BasicComponent {
        Stubborn() : BasicComponent(ComponentType::None) {}
        // Does nothing, where a system would normally release the component, so the entity itself
        // has to let go of it.
        void RemoveFromSystem(bool) override {}
    };
    Entity* entity = EntityManager::AddEntity();
    // The reference keeps the component alive after its entity is gone, so that m_active can still
    // be read.
    Ref<Stubborn> component = New<Stubborn>();
    EntityManager::AddComponentToEntity(entity, component);
    EntityManager::RemoveEntity(entity, true, true);
    EXPECT_EQ(EntityManager::LiveCount(), 0);
    EXPECT_FALSE(component->m_active);
}

TEST_F(Entities, AFailingRemovalHoldsUpNobody) {
    struct Failing final : BasicComponent {
        Failing() : BasicComponent(ComponentType::None) {}
        // The exception must not end the frame's round of removals: both entities and the second
        // one's transform still have to go.
        void RemoveFromSystem(bool) override { throw std::runtime_error("can't go"); }
    };
    Entity* first = EntityManager::AddEntity();
    Entity* second = EntityManager::AddEntity();
    TransformS::AddComponent(second);
    EntityManager::AddComponentToEntity(second, New<Failing>());
    EntityManager::RemoveEntity(first);
    EntityManager::RemoveEntity(second);
    Step();
    EXPECT_EQ(EntityManager::LiveCount(), 0);
    EXPECT_EQ(TransformS::LiveCount(), 0);
}

TEST_F(Entities, LeaveNoTagsInTheirSlot) {
    Entity* old = EntityManager::AddEntity({"old", "old", "kept"});
    // Tags are kept as given, duplicates included, so the entity is listed once for each "old".
    EXPECT_EQ(EntityManager::GetEntitiesByTag("old").size(), 2u);
    // Takes off one occurrence, not both.
    EntityManager::RemoveTagFromEntity(old, "old");
    EXPECT_EQ(EntityManager::GetAllTagsFromEntity(old), std::vector<std::string>({"old", "kept"}));
    EntityManager::RemoveEntity(old, true, true);
    Entity* next = EntityManager::AddEntity("new");
    // The same index shows that the slot is reused; tags left in it would turn up on the new
    // entity.
    EXPECT_EQ(next->m_index, old->m_index);
    EXPECT_EQ(EntityManager::GetAllTagsFromEntity(next), std::vector<std::string>({"new"}));
}

TEST_F(Entities, PersistentOnesSurviveAClearing) {
    Entity* kept = EntityManager::AddEntity("kept");
    kept->m_persistent = true;
    EntityManager::AddEntity("gone");
    EntityManager::RemoveAllEntities();
    EXPECT_EQ(EntityManager::LiveCount(), 1);
    EXPECT_TRUE(EntityManager::EntityHasTag(kept, "kept"));
}

TEST_F(Entities, LinksRemoveTheOtherEnd) {
    const struct {
        // A one-way link works from first to second: removing first takes both, removing second
        // leaves first, hence the 1. A link both ways leaves none, whichever end goes.
        bool bothWays, removeSecond;
        int left;
    } cases[] = {{false, false, 0}, {false, true, 1}, {true, true, 0}, {true, false, 0}};
    for (const auto& [bothWays, removeSecond, left] : cases) {
        Entity* first = EntityManager::AddEntity();
        Entity* second = EntityManager::AddEntity();
        EntityManager::AddDestroyLink(first, second, bothWays);
        EntityManager::RemoveEntity(removeSecond ? second : first);
        Step();
        EXPECT_EQ(EntityManager::LiveCount(), left);
        // The second case leaves an entity over, which would upset the count of the next.
        EntityManager::RemoveAllEntities();
    }
}

TEST_F(Transforms, ParentingKeepsPlacesAndLevels) {
    TransformC* parent = EntityManager::AddEntityWithTC();
    TransformC* child = EntityManager::AddEntityWithTC();
    TransformS::SetPosition(parent, {1, 2, 0});
    TransformS::SetRotation(parent, {0, 0, 90});
    TransformS::SetPosition(child, {5, 5, 0});
    // The parent is moved and turned by 90 degrees, so the child's local place has to be worked
    // out anew to keep it at (5, 5) in the world.
    TransformS::ParentComponentWithoutPositionChange(child, parent);
    EXPECT_NEAR(child->transform->Position().x, 5, 1e-4);
    EXPECT_EQ(child->level, 1);
    const Handle<TransformC> gone = parent;
    // Removing the parent's entity doesn't take the child along: it becomes a root again, with
    // level 0, and stays where it was in the world.
    EntityManager::RemoveEntity(parent->p_entity);
    Step();
    EXPECT_EQ(gone.Get(), nullptr);
    EXPECT_EQ(child->parent.Get(), nullptr);
    EXPECT_NEAR(child->transform->Position().y, 5, 1e-4);
    EXPECT_EQ(child->level, 0);
}

TEST_F(Transforms, AForcedRotationStaysWhateverTheParentDoes) {
    TransformC* parent = EntityManager::AddEntityWithTC();
    TransformC* child = EntityManager::AddEntityWithTC();
    TransformS::ParentComponent(child, parent);
    child->forceRotation = true;
    TransformS::SetRotation(child, {0, 0, 30});
    TransformS::SetRotation(parent, {0, 0, 45});
    Step(2);
    // Without the forced rotation the parent's 45 degrees would be added, giving 75.
    EXPECT_NEAR(child->transform->Euler().z, 30, 0.01);
    // 45 - 75 = -30, which reads back as 330.
    EXPECT_NEAR(TransformS::Rotate(parent, {0, 0, -75}).z, 330, 0.01);
}

TEST_F(Timers, RunOutAfterDelayAndDurationWhateverTheTimeScale) {
    Ref<Recorder> recorder = New<Recorder>();
    Main::SetTimeScale(0.1f);
    const Handle<Entity> entity = EntityManager::AddEntity();
    TimerS::AddComponent(entity, "t", 1, 0.5, true, {recorder, &Recorder::OnTimer});
    // Delay and duration make 1.5 s, or 90 frames of a sixtieth of a second; the checks after 88
    // and 91 frames lie on both sides of that. On scaled time only about 0.15 s would have passed
    // by then.
    Step(88);
    EXPECT_EQ(recorder->m_log, "");
    Step(3);
    EXPECT_EQ(recorder->m_log, "t");
    // The flag passed as true takes the entity along when the timer has run out.
    EXPECT_EQ(entity.Get(), nullptr);
    // The scale belongs to the whole program and would slow down later tests.
    Main::SetTimeScale(1);
}

TEST_F(Timers, CallAgainUntilTheirHandlerRemovesThem) {
    Ref<Recorder> recorder = New<Recorder>();
    Entity* entity = EntityManager::AddEntity();
    TimerS::AddComponent(entity, "a", 0, 0, false, {recorder, &Recorder::OnTimer});
    TimerS::AddComponent(entity, "b", 0, 0, true, {recorder, &Recorder::OnTimerOnce});
    TimerS::AddTickerComponent(entity, "c", 0.001, 0, true, {recorder, &Recorder::OnTimer});
    TimerS::CallLater(entity, "d", 0, {recorder, [recorder] { recorder->m_log += "d"; }});
    Step(2);
    // After the first c, the log reads as two rounds from the latest timer to the earliest: d, c,
    // b, a and then c, a. By the second round d has had its one call and b has removed itself.
    EXPECT_EQ(recorder->m_log, "cdcbaca")
        << "the latest first; b's entity stays, since its timer was taken off";
}

TEST_F(Events, ReachTheLatestSubscriberFirstAndOnlyTheirSource) {
    Ref<Recorder> recorder = New<Recorder>();
    Entity* entity = EntityManager::AddEntity();
    EventS::SubscribeToEvent(entity, "source", "event", {recorder, &Recorder::OnFirst});
    EventC* second = EventS::SubscribeToEvent(entity, "source", "event", {recorder, &Recorder::OnSecond});
    // Turns "other" from "elsewhere" into "event" from "source". The plain "event" sent from
    // "elsewhere" below has the right name but the wrong source and reaches nobody.
    EventS::ForwardEvent(entity, "elsewhere", "other", "source", "event");
    EventS::SendEvent("elsewhere", "event", "x");
    EventS::SendEvent("elsewhere", "other", "y");
    // SendEvent queues, so handlers hear of it during the next frame; SendEventImmidiately further
    // down calls them before it returns.
    EXPECT_EQ(recorder->m_log, "");
    Step();
    EXPECT_EQ(recorder->m_log, "2y1y");
    EventS::RemoveComponent(second);
    EventS::SendEventImmidiately("source", "event", "z");
    EXPECT_EQ(recorder->m_log, "2y1y1z");
}

TEST_F(Events, ReachEachSubscriberOnceWhateverOneOfThemRemoves) {
    Entity* entity = EntityManager::AddEntity();
    std::string log;
    std::vector<EventC*> subscriptions;
    // A number from 0 up makes the handler remove the subscription at that index; -1 removes none.
    // The list is captured by reference, so the index is looked up during the call, when the list
    // is complete.
    const auto note = [&](char name, int removes = -1) {
        subscriptions.push_back(EventS::SubscribeToEvent(
            entity, "source", "event", {nullptr, [&log, &subscriptions, name, removes](EventC*, const Any&) {
                                            log += name;
                                            if (removes >= 0)
                                                EventS::RemoveComponent(
                                                    subscriptions[static_cast<size_t>(removes)]);
                                        }}));
    };
    note('a');
    note('b');
    note('c', 0);
    note('d');
    EventS::SendEventImmidiately("source", "event", {});
    // The latest goes first: d, then c, which removes a, then b. Taking a out in mid-round must
    // neither skip b, call d again nor reach a.
    EXPECT_EQ(log, "dcb");
}

TEST_F(Tweens, ShowTheirStartAtOnceAndLeaveExactlyTheirEnd) {
    Ref<Recorder> recorder = New<Recorder>();
    TransformC* tc = EntityManager::AddEntityWithTC();
    TweenC* tween = TweenS::AddTransformTween(tc, TweenedProperty::Position, TweenStyle::CubicOut,
                                              Vector3(2, 0, 0), Vector3(4, 0, 0), 0.1f, 0, true);
    TweenS::AddTweenStartEventListener(tween, {recorder, &Recorder::OnStart});
    TweenS::AddTweenEndEventListener(tween, {recorder, &Recorder::OnTween});
    // The first frame shows the start value and not yet a step of the curve. The duration of 0.1 s
    // is six frames, so the ten that follow lead well past the end.
    Step();
    EXPECT_EQ(tc->transform->LocalPosition().x, 2);
    Step(10);
    // Compared exactly: the last frame sets the end value itself and not what the curve gives near
    // it.
    EXPECT_EQ(tc->transform->LocalPosition().x, 4);
    EXPECT_EQ(recorder->m_log, "se");
    EXPECT_EQ(TweenS::LiveCount(), 0);
}

TEST_F(Tweens, MirroredRepeatsEndWhereTheyBegan) {
    Ref<Recorder> recorder = New<Recorder>();
    Entity* entity = EntityManager::AddEntity();
    TweenC* tween =
        TweenS::AddFloatTween(entity, TweenStyle::Linear, 1, 3, 0.1f, 0, {recorder, &Recorder::Take});
    // One repeat, mirrored, so the value runs up to 3 and back to 1, and does so again; 40 frames
    // outlast the four legs of 0.1 s.
    TweenS::SetAdditionalTweenProperties(tween, 1, true, TweenStyle::QuadIn);
    float highest = 0;
    for (int frame = 0; frame < 40; ++frame) {
        Step();
        highest = std::max(highest, recorder->m_value);
    }
    // The linear leg covers 2 in six frames, about 0.33 a frame, so the highest value seen may
    // miss the peak by that much.
    EXPECT_NEAR(highest, 3, 0.4);
    EXPECT_NEAR(recorder->m_value, 1, 1e-5);
    EXPECT_TRUE(tween->hasFinished);
    EXPECT_EQ(tween->currentRepeat, 3);
}

TEST_F(Tweens, KeepTheirSpeedWhenTheGameHasRunForDays) {
    // At 604800 s neighbouring floats lie 0.0625 s apart, more than a frame of a sixtieth, so game
    // time kept as a float would stall or jump.
    constexpr double kWeek = 7 * 24 * 3600;
    Main::m_gameTimeSinceAppStarted = kWeek;
    Step();
    TransformC* place = TransformS::AddComponent(EntityManager::AddEntity());
    TweenS::AddTransformTween(place, TweenedProperty::Position, TweenStyle::Linear, Vector3(60), 1, 0, true);
    // One frame for the start and thirty that move: half of the second, half of the 60 units.
    Step(31);
    EXPECT_NEAR(place->transform->Position().x, 30, 0.01);
}

TEST_F(Tweens, WithoutEntityEndByThemselves) {
    // With no entity to go down with, the tween has to be removed by its own flag once its six
    // frames are over.
    TweenC* tween = TweenS::AddTween(nullptr, TweenStyle::Linear, 0.0f, 1.0f, 0.1f, 0);
    tween->removeComponentAtFinish = true;
    Step(5);
    EXPECT_GT(tween->currentValue.x, 0);
    EXPECT_EQ(TweenS::LiveCount(), 1);
    Step(5);
    EXPECT_EQ(TweenS::LiveCount(), 0);
}

TEST_F(Tweens, GoWithTheirEntityWithoutCallingItsListeners) {
    Ref<Recorder> recorder = New<Recorder>();
    Entity* entity = EntityManager::AddEntity();
    // At 0.01 s the tween is shorter than a frame and would reach its end within the steps below,
    // if the removal didn't come first.
    Handle<TweenC> tween = TweenS::AddTween(entity, TweenStyle::Linear, 0, 1, 0.01f, 0);
    TweenS::AddTweenEndEventListener(tween, {recorder, &Recorder::OnTween});
    EntityManager::RemoveEntity(entity);
    Step(3);
    EXPECT_EQ(recorder->m_log, "");
    EXPECT_EQ(tween.Get(), nullptr);
}

}  // namespace
