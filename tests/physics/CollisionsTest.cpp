/*
 * Checks which handlers hear of a collision, and what they may do to the bodies while they are
 * told. Listener turns calls into text for the tests to compare, and can run one action from
 * inside a handler; Brawl lets its fighters remove, change and add bodies at random from theirs.
 * Begin and Persist come out of Step, while Separate can also come straight out of RemoveBody.
 * Counts of bodies and delegates show at the end whether a removal was carried through.
 */
#include "Long.h"
#include "PhysicsTest.h"
#include "base/Random.h"

namespace {

using enum ucpCollisionPhase;

/// Writes down what it hears, and does what it is told to then.
class Listener final : public Object {
  public:
    TYPE_NAME(Listener)
    void Hear(const ucpCollisionPair& pair, ucpCollisionPhase phase) {
        // An entry is a letter for the phase and the two indexes, so "b9998 " means that 99 began
        // to touch 98. With indexes of two digits an entry has 6 characters, which MayRemoveBodies
        // counts on.
        m_heard += std::string(1, "bps"[static_cast<int>(phase)]) + std::to_string(pair.ucpComponentIndexA) +
                   std::to_string(pair.ucpComponentIndexB) + " ";
        m_types = {pair.typeA, pair.typeB};
        // The reaction is taken out before it runs. It may remove bodies, which calls Hear again
        // from within, and a reaction that was still in place would then start over.
        if (m_reaction) std::exchange(m_reaction, nullptr)();
    }
    std::string TakeHeard() { return std::exchange(m_heard, {}); }

    std::string m_heard;
    std::pair<int, int> m_types;
    std::function<void()> m_reaction;
};

/// Bodies that stand where they are put, named by their indexes: those of a new pool run from 99 down.
class CollisionsTest : public PhysicsTest {
  protected:
    ChipmunkBodyC* Add(float x, int type) {
        return ChipmunkProS::AddKinematicBody(At({x, 0, 0}), {Circle(1, type)});
    }
    CollisionDelegate Hearing(Listener* listener) { return {listener, &Listener::Hear}; }

    Ref<Listener> m_listener = New<Listener>(), m_other = New<Listener>();
};

TEST_F(CollisionsTest, ReachTheHandlersOfBothBodies) {
    ChipmunkBodyC *a = Add(0, 20), *b = Add(5, 21);
    ChipmunkProS::AddCollisionHandler(a, Hearing(m_listener), 20, 21, {Begin, Separate});
    ChipmunkProS::AddCollisionHandler(b, Hearing(m_other), 21, 20, {Begin, Persist});
    Step();
    EXPECT_EQ(m_listener->TakeHeard() + m_other->TakeHeard(), "");
    ucpBodySetPos(b->body, {1, 0});
    // The first step begins the touch and the second continues it. Of the two steps after the
    // parting, only the first has anything to report.
    Step(2);
    ucpBodySetPos(b->body, {5, 0});
    Step(2);
    EXPECT_EQ(m_listener->TakeHeard(), "b9998 s9998 ");
    EXPECT_EQ(m_other->TakeHeard(), "b9899 p9899 ") << "its own body comes first";
    // The indexes are turned round to suit the body that listens, but the types come in the same
    // order for both.
    EXPECT_EQ(m_other->m_types, m_listener->m_types);
}

TEST_F(CollisionsTest, ReachGlobalHandlersOnce) {
    const struct {
        int typeA, typeB;
        const char *heard, *heardByOther;
    } cases[] = {{20, 21, "b9899 ", "b9899 "}, {20, 20, "b9899 ", ""}};
    for (const auto& [typeA, typeB, heard, heardByOther] : cases) {
        // Handlers for (20, 21) and for (21, 20) are two, and each hears the touch once. With
        // equal types there is a single one, which must not be called for both orders.
        ChipmunkProS::AddGlobalCollisionHandler(Hearing(m_listener), typeA, typeB, {Begin});
        if (typeA != typeB) ChipmunkProS::AddGlobalCollisionHandler(Hearing(m_other), typeB, typeA, {Begin});
        Ref<ChipmunkBodyC> a = Add(0, typeA), b = Add(1, typeB);
        Step();
        EXPECT_EQ(m_listener->TakeHeard(), heard);
        EXPECT_EQ(m_other->TakeHeard(), heardByOther);
        // Persist was not registered, and with equal types the second call finds nothing left to
        // remove. Neither may upset the count.
        ChipmunkProS::RemoveGlobalCollisionHandler(typeA, typeB, {Begin, Persist});
        ChipmunkProS::RemoveGlobalCollisionHandler(typeB, typeA, {Begin});
        ChipmunkProS::RemoveBody(b);
        ChipmunkProS::RemoveBody(a);
        EXPECT_EQ(ChipmunkProS::GetTotalCollisionDelegateCount(), 0);
    }
}

TEST_F(CollisionsTest, NoLongerReachRemovedHandlers) {
    ChipmunkBodyC *a = Add(0, 20), *b = Add(1, 21);
    Step();
    // The bodies already touch, so moving b away gives a separate and moving it back gives a
    // begin, in that order.
    const auto touchAgain = [&] {
        ucpBodySetPos(b->body, {5, 0});
        Step();
        ucpBodySetPos(b->body, {1, 0});
        Step();
        return m_listener->TakeHeard() + "| " + m_other->TakeHeard();
    };
    ChipmunkProS::AddCollisionHandler(a, Hearing(m_listener), 20, 21, {Begin, Separate});
    // Delegates are counted by phase, so one handler for Begin and Separate makes 2.
    EXPECT_EQ(ChipmunkProS::GetTotalCollisionDelegateCount(), 2);
    ChipmunkProS::AddCollisionHandler(b, Hearing(m_other), 21, 20, {Begin});
    EXPECT_EQ(touchAgain(), "s9998 b9998 | b9899 ");
    // This takes the Separate of a away from m_listener, which keeps its Begin. Removing
    // m_listener afterwards must in turn leave this one in place.
    ChipmunkProS::AddCollisionHandler(a, Hearing(m_other), 20, 21, {Separate});
    EXPECT_EQ(touchAgain(), "b9998 | s9998 b9899 ") << "a body has one handler for each phase";
    ChipmunkProS::RemoveCollisionHandler(a, Hearing(m_listener));
    EXPECT_EQ(touchAgain(), "| s9998 b9899 ");
    ChipmunkProS::RemoveCollisionHandler(a, Hearing(m_listener));
    ChipmunkProS::RemoveAllCollisionHandlers(a);
    EXPECT_EQ(touchAgain(), "| b9899 ");
    ChipmunkProS::RemoveAllCollisionHandlers(b);
    EXPECT_EQ(touchAgain(), "| ");
    EXPECT_EQ(ChipmunkProS::GetTotalCollisionDelegateCount(), 0);
}

TEST_F(CollisionsTest, MayRemoveBodies) {
    // Whatever a handler does to the bodies of its pair, the others hear of it, and what comes next works.
    const struct {
        const char* what;
        std::function<void(ChipmunkBodyC*)> remove;
    } cases[] = {
        {"body", [](ChipmunkBodyC* body) { ChipmunkProS::RemoveBody(body); }},
        {"body, twice",
         [](ChipmunkBodyC* body) {
             ChipmunkProS::RemoveBody(body);
             ChipmunkProS::RemoveBody(body);
         }},
        {"entity", [](ChipmunkBodyC* body) { EntityManager::RemoveEntity(body->p_entity); }},
        {"entity at once",
         [](ChipmunkBodyC* body) { EntityManager::RemoveEntity(body->p_entity, true, true); }},
        {"for another one",
         [this](ChipmunkBodyC* body) {
             ChipmunkProS::RemoveBody(body);
             Add(40, 21);
         }},
        {"and fails",
         [](ChipmunkBodyC* body) {
             ChipmunkProS::RemoveBody(body);
             throw std::runtime_error("a handler that fails");
         }},
    };
    for (const auto& [what, remove] : cases) {
        for (bool own : {true, false}) {
            SCOPED_TRACE(std::string(what) + (own ? ", own" : ", other"));
            // a stands between the others, 1 away from each, where circles reach 2, so it touches
            // both. The other two share type 21, for which no handler is set, so only pairs with a
            // are heard.
            const Handle<ChipmunkBodyC> a = Add(0, 20), b = Add(1, 21), third = Add(-1, 21);
            ChipmunkProS::AddCollisionHandler(a, Hearing(m_listener), 20, 21, {Begin, Separate});
            ChipmunkProS::AddCollisionHandler(third, Hearing(m_other), 21, 20, {Begin, Separate});
            m_listener->m_reaction = [&, target = own ? a : b] { remove(target); };
            Step();
            EXPECT_EQ(!a, own);
            EXPECT_EQ(!b, !own);
            // Without a, both its pairs part: m_listener has two begins and two separates, 4 * 6 =
            // 24, and m_other has one of each, 12. Without b, third still touches a, which leaves
            // 18 and 6.
            EXPECT_EQ(m_other->TakeHeard().size(), own ? 12 : 6) << "begun, and parted if it was its partner";
            EXPECT_EQ(m_listener->TakeHeard().size(), own ? 24 : 18)
                << "two begun, and parted as far as one is gone";
            EntityManager::RemoveAllEntities();
            EndFrame();
            // Removing the entities parts the pairs that still touched, and what was heard of that
            // would add to the lengths in the next round.
            m_listener->TakeHeard();
            m_other->TakeHeard();
            EXPECT_EQ(ucpGetTotalBodyCount(), 0);
            EXPECT_EQ(ChipmunkProS::GetTotalCollisionDelegateCount(), 0);
        }
    }
}

TEST_F(CollisionsTest, EndWithTheBodyThatTheirHandlersStillRead) {
    Ref<ChipmunkBodyC> a = Add(0, 20), b = Add(1, 21), c = Add(-1, 21);
    for (ChipmunkBodyC* body : {b.Get(), c.Get()})
        ChipmunkProS::AddCollisionHandler(body, Hearing(m_listener), 21, 20, {Separate});
    Step();
    Vector2 place(0);
    ucpBodySetPos(a->body, {0.5f, 0});
    // Runs inside the first of the two Separate calls that RemoveBody(a) causes. a must still be
    // readable at 0.5, and although all three bodies are removed here, a for the second time, the
    // call for b must still follow.
    m_listener->m_reaction = [&] {
        place = ucpBodyGetPos(a->body);
        ChipmunkProS::RemoveBody(a);
        ChipmunkProS::RemoveBody(b);
        ChipmunkProS::RemoveBody(c);
        Add(40, 21);
    };
    ChipmunkProS::RemoveBody(a);
    EXPECT_EQ(place, Vector2(0.5f, 0));
    EXPECT_EQ(m_listener->TakeHeard(), "s9799 s9899 ");
    EXPECT_EQ(ucpGetTotalBodyCount(), 1);
}

/// Two sides whose fighters do anything to each other when they touch.
class Brawl final : public Object {
  public:
    TYPE_NAME(Brawl)

    bool m_isOver = false;

    /// Fails when one is there that was removed, or one is gone that wasn't.
    void CountFighters() {
        // Belongs after a step, when removals that handlers asked for are done. Then a handle is
        // empty exactly if its record is marked, and the fighters that are left match the bodies
        // in the world.
        std::erase_if(m_fighters, [](const Fighter& fighter) {
            EXPECT_EQ(!fighter.body, fighter.record->isRemoved);
            return fighter.record->isRemoved;
        });
        EXPECT_EQ(ucpGetTotalBodyCount(), m_fighters.size());
    }

    void RemoveFighter() {
        const Fighter& fighter = m_fighters[static_cast<size_t>(m_random.Range(0, std::ssize(m_fighters)))];
        // The mark comes first because RemoveBody can call Strike at once, and a Strike that adds
        // a fighter may move the elements of m_fighters, which would leave this reference
        // dangling.
        fighter.record->isRemoved = true;
        ChipmunkProS::RemoveBody(fighter.body);
    }

    void AddFighter() {
        const Vector3 position(m_random.Range(-8, 8), m_random.Range(-8, 8), 0);
        ucpCircleShape shape(1, {.categories = 1, .mass = 1});
        TransformC* tc = TransformS::AddComponent(EntityManager::AddEntity(), position);
        ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(tc, {shape});
        // The pull stays as it is set here, from the starting place towards the middle: (-6, 2)
        // for a fighter at (6, -2).
        ChipmunkProS::SetBodyGravity(body, Vector2(-position));
        JoinSide(body, m_random.Range(20, 22));
        Record* record = New<Record>();
        // Strike reaches the record through the body, while the list holds it too, so that
        // CountFighters can read the mark after the body is gone.
        body->customObject = record;
        m_fighters.push_back({body, record});
    }

  private:
    struct Record : Object {
        bool isRemoved = false;
    };
    struct Fighter {
        Handle<ChipmunkBodyC> body;
        Ref<Record> record;
    };

    void JoinSide(ChipmunkBodyC* body, int type) {
        // A handler is bound to a pair of types, so one left from the old side would still listen
        // for that. The sides are 20 and 21, and 41 - type gives the opposite one.
        ChipmunkProS::RemoveAllCollisionHandlers(body);
        for (const ChipmunkBodyShape& shape : body->shapes)
            ucpShapeSetCollisionType(shape.shapePtr, type);
        ChipmunkProS::AddCollisionHandler(body, {this, &Brawl::Strike}, type, 41 - type, {Begin, Separate});
    }

    void Strike(const ucpCollisionPair& pair, ucpCollisionPhase) {
        ChipmunkBodyC* own = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexA);
        ChipmunkBodyC* other = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexB);
        // A body that is being removed must still be found by its index while its handlers are
        // told. This is checked even when the brawl is over.
        ASSERT_TRUE(own && other);
        if (m_isOver) return;
        ChipmunkBodyC* body = m_random.Range(0, 2) ? own : other;
        Entity* entity = body->p_entity;
        const int deed = m_random.Range(0, 12);
        // Deeds 0 to 2 remove the body, so it is marked beforehand. Deeds 8 to 11 do nothing.
        if (deed < 3) static_cast<Record*>(body->customObject.Get())->isRemoved = true;
        switch (deed) {
            case 0:
                return ChipmunkProS::RemoveBody(body);
            case 1:
                return EntityManager::RemoveEntity(entity);
            case 2:
                return EntityManager::RemoveEntity(entity, true, true);
            case 3:
                return JoinSide(body, 41 - pair.typeA);
            case 4:
                return EntityManager::SetActivityOfEntity(entity, {.active = false, .physics = true});
            case 5:
                return EntityManager::SetActivityOfEntity(entity, {.active = true, .physics = true});
            case 6:
                return ChipmunkProS::SetBodyType(body, static_cast<ucpBodyType>(m_random.Range(0, 3)));
            case 7:
                return AddFighter();
        }
    }

    // The fixed seed makes the random choices repeat from run to run.
    Random m_random{1};
    std::vector<Fighter> m_fighters;
};

TEST_F(CollisionsTest, LeaveNothingBehindWhateverHandlersDo) {
    const Ref<Brawl> brawl = New<Brawl>();
    for (int tick = 0; tick < WholeOrShort(20000, 1000); ++tick) {
        if (ucpGetTotalBodyCount() > 60) brawl->RemoveFighter();
        brawl->AddFighter();
        Step();
        brawl->CountFighters();
        if (HasFailure()) break;
    }
    // Removing the entities can still report separations, and without this Strike could add
    // fighters while the world is being emptied.
    brawl->m_isOver = true;
    EntityManager::RemoveAllEntities();
    EXPECT_EQ(ucpGetTotalBodyCount(), 0);
    EXPECT_EQ(ChipmunkProS::GetTotalCollisionDelegateCount(), 0);
}

}  // namespace
