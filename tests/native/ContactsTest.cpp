/*
 * Checks which pairs of shapes the simulation reports as beginning, lasting or ending a contact.
 * Handlers choose the listed phases for two collision types; Lists then turns the three lists into
 * one string and empties them, so each comparison sees only what came since the last reading. The
 * tests move, refilter, retype and remove shapes between readings, as each of these can start or
 * end a contact. The last part runs a crowd several times and compares the written histories,
 * which must agree to the last bit.
 */
#include <sstream>

#include "SpaceTest.h"

namespace {

/// Reads the lists after each step as "begin 0(20)-1(21)".
class ContactsTest : public SpaceTest {
  protected:
    static std::string Lists() {
        std::ostringstream text;
        // Each entry ends in a space, as do the expected strings.
        const auto add = [&](const char* phase, const std::vector<ucpCollisionPair>& pairs) {
            for (const ucpCollisionPair& pair : pairs) {
                text << phase << " " << pair.ucpComponentIndexA << "(" << pair.typeA << ")-"
                     << pair.ucpComponentIndexB << "(" << pair.typeB << ") ";
                EXPECT_NE(pair.shapeA, pair.shapeB);
            }
        };
        add("begin", ucpGetBeginCollisions());
        add("persist", ucpGetPersistCollisions());
        add("separate", ucpGetSeparateCollisions());
        // Without this, the entries of the last step would show again when the lists are read
        // without a step in between, as happens after a removal.
        ucpClearCollisionLists();
        return text.str();
    }
    static std::string StepAndRead() {
        Step();
        return Lists();
    }
};

TEST_F(ContactsTest, AreListedOncePerPairAndPhase) {
    ucpSpaceAddCollisionHandler(20, 21, true, false, true);
    for (bool sensor : {false, true}) {
        // Numbers the bodies from 0 again, so that the same strings fit both rounds.
        m_nextIndex = 0;
        // The first body has type 21 although the handler names 20 first. The pair is still
        // expected as 0(21)-1(20), so the order of the handler's types doesn't decide the order in
        // the list.
        const ucpBodyId left = AddCircle({0, 0}, 1, 21), right = AddCircle({5, 0}, 1, 20);
        ucpShapeSetSensor(m_circles.back(), sensor);
        EXPECT_EQ(StepAndRead(), "");
        ucpBodySetPos(right, {1.9f, 0});
        EXPECT_EQ(StepAndRead(), "begin 0(21)-1(20) ");
        // The shapes still touch, but the handler left the persist phase out.
        EXPECT_EQ(StepAndRead(), "");
        ucpBodySetPos(right, {5, 0});
        EXPECT_EQ(StepAndRead(), "separate 0(21)-1(20) ");
        EXPECT_EQ(StepAndRead(), "");
        ucpRemoveBody(left);
        ucpRemoveBody(right);
    }
}

TEST_F(ContactsTest, AreListedInThePhasesAskedForLast) {
    AddCircle({0, 0}, 1, 20, ucpBodyType::KINEMATIC);
    const ucpBodyId mover = AddCircle({1, 0}, 1, 21, ucpBodyType::KINEMATIC);
    // Three steps with a bar between them: the shapes meet, stay together and part. Both bodies
    // are kinematic, so the contact can't push them out of place.
    const auto touchAndPart = [&] {
        ucpBodySetPos(mover, {1, 0});
        std::string lists = StepAndRead();
        lists += "| " + StepAndRead();
        ucpBodySetPos(mover, {5, 0});
        return lists + "| " + StepAndRead();
    };
    EXPECT_EQ(touchAndPart(), "| | ");
    ucpSpaceAddCollisionHandler(20, 21, true, false, false);
    EXPECT_EQ(touchAndPart(), "begin 0(20)-1(21) | | ");
    // The same two types in the other order replace the earlier handler instead of adding to it,
    // so begin is no longer listed.
    ucpSpaceAddCollisionHandler(21, 20, false, true, true);
    EXPECT_EQ(touchAndPart(), "| persist 0(20)-1(21) | separate 0(20)-1(21) ");
    ucpSpaceRemoveCollisionHandler(20, 21);
    EXPECT_EQ(touchAndPart(), "| | ");
}

TEST_F(ContactsTest, ThatLastedBeforeAreNoNews) {
    const ucpBodyId a = AddCircle({0, 0}, 1, 20, ucpBodyType::KINEMATIC);
    AddCircle({1, 0}, 1, 21, ucpBodyType::KINEMATIC);
    Step();
    ucpSpaceAddCollisionHandler(20, 21, true, false, true);
    ucpSpaceAddCollisionHandler(25, 21, true, false, true);
    EXPECT_EQ(StepAndRead(), "") << "they touched before anybody asked";

    // A contact outlives a change of type: no begin comes now, and the later separate carries the
    // new type 25.
    ucpShapeSetCollisionType(m_circles[0], 25);
    EXPECT_EQ(StepAndRead(), "") << "they go on touching under another type";
    ucpBodySetPos(a, {-9, 0});
    EXPECT_EQ(StepAndRead(), "separate 0(25)-1(21) ");

    // A filter that let the shapes pass each other until now makes the contact new, whatever else changes.
    ucpShapeSetFilter(m_circles[0], {});
    // The shapes overlap here, but the empty filter keeps this from being a contact.
    ucpBodySetPos(a, {0, 0});
    EXPECT_EQ(StepAndRead(), "");
    ucpShapeSetCollisionType(m_circles[0], 20);
    ucpShapeSetFilter(m_circles[0], kEverything);
    EXPECT_EQ(StepAndRead(), "begin 0(20)-1(21) ");
}

TEST_F(ContactsTest, EndWhenAShapeIsRemoved) {
    ucpSpaceAddCollisionHandler(20, 20, true, false, true);
    const ucpBodyId a = AddCircle({0, 0}, 1, 20);
    AddCircle({1, 0}, 1, 20);
    AddCircle({0, 1}, 1, 20);
    // The second and third circle are about 1.41 apart, less than their radii of 1 + 1, so all
    // three pairs touch.
    EXPECT_EQ(StepAndRead(), "begin 0(20)-1(20) begin 0(20)-2(20) begin 1(20)-2(20) ");
    ucpRemoveBody(a);
    // A removal lists the ended contacts at once, without a step, and the step at the end must not
    // list them again.
    EXPECT_EQ(Lists(), "separate 0(20)-1(20) separate 0(20)-2(20) ");
    ucpRemoveShape(m_circles[1]);
    EXPECT_EQ(Lists(), "separate 1(20)-2(20) ");
    EXPECT_EQ(StepAndRead(), "");
}

TEST_F(ContactsTest, FollowFiltersGroupsAndBodies) {
    ucpSpaceAddCollisionHandler(1, 1, true, false, false);
    const struct {
        // Group, categories and mask. Two shapes with the same group other than 0 never meet;
        // otherwise the categories of each must share a bit with the mask of the other. In the
        // second case 1 & 2 = 0 fails on one side, in the third 2 & 1 = 0 on the other.
        ucpShapeFilter a, b;
        bool touches;
    } cases[] = {
        {{0, 1, 2}, {0, 2, 1}, true},  {{0, 1, 2}, {0, 2, 2}, false}, {{0, 1, 1}, {0, 2, 1}, false},
        {{5, 1, 2}, {5, 2, 1}, false}, {{5, 1, 2}, {6, 2, 1}, true},  {{0, 0, 0}, kEverything, false},
    };
    for (const auto& [a, b, touches] : cases) {
        AddCircle({0, 0}, 1, 1);
        AddCircle({1, 0}, 1, 1);
        // Copies the last two ids, as m_circles keeps growing from round to round.
        const std::vector<ucpShapeId> pair(m_circles.end() - 2, m_circles.end());
        ucpShapeSetFilter(pair[0], a);
        ucpShapeSetFilter(pair[1], b);
        Step();
        // Compares a size with a bool: exactly one pair if they touch, none if not.
        EXPECT_EQ(ucpGetBeginCollisions().size(), touches) << a.group << " " << a.categories << " " << b.mask;
        ucpClearCollisionLists();
        ucpRemoveShape(pair[0]);
        ucpRemoveShape(pair[1]);
    }
    AddCircle({0, 0}, 1, 1, ucpBodyType::STATIC);
    const ucpBodyId both = AddCircle({1, 0}, 1, 1, ucpBodyType::STATIC);
    // Two equal circles at the same place on one body, which would touch if they belonged to
    // different bodies.
    Add(ucpCircleShapeNew(both, 0.1f, {5, 0}, 1));
    Add(ucpCircleShapeNew(both, 0.1f, {5, 0}, 1));
    EXPECT_EQ(StepAndRead(), "") << "static bodies and shapes of one body don't meet";
}

TEST_F(ContactsTest, AreFoundBetweenAllKindsOfShapes) {
    ucpSpaceAddCollisionHandler(1, 2, true, false, false);
    const Vector2 corners[] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    const auto make = [&](int kind, ucpBodyId body, int type) {
        if (kind == 0) return ucpCircleShapeNew(body, 1, Vector2(0), type);
        if (kind == 1) return ucpSegmentShapeNew(body, {-1, 0}, {1, 0}, 0.1f, type);
        return ucpPolyShapeNew(body, corners, {}, 0, type);
    };
    // Takes each kind on either side, because the order of the two shapes may matter to the
    // collision code.
    for (int kindA = 0; kindA < 3; ++kindA) {
        for (int kindB = 0; kindB < 3; ++kindB) {
            const ucpBodyId a = ucpAddBody(1, 1, 0), b = ucpAddKinematicBody(1);
            // Two segments reach 1.1 each, 2.2 together, so 2.3 keeps even them apart, while 1.9
            // lets all kinds overlap.
            ucpBodySetPos(b, {2.3f, 0});
            // A sensor reports the contact without pushing the bodies.
            ucpShapeSetSensor(Add(make(kindA, a, 1)), true);
            Add(make(kindB, b, 2));
            EXPECT_EQ(StepAndRead(), "") << kindA << kindB;
            ucpBodySetPos(b, {1.9f, 0});
            EXPECT_EQ(StepAndRead(), "begin 0(1)-1(2) ") << kindA << kindB;
            ucpRemoveBody(a);
            ucpRemoveBody(b);
        }
    }
}

/// The positions and contacts of a crowd that presses together, step by step.
std::string CrowdHistory() {
    std::ostringstream history;
    // Writes floats exactly, so that a difference in the last bit shows in the text.
    history << std::hexfloat;
    // Sets up its own world and frees it at the end, since the test that calls this uses no
    // fixture and each run has to start afresh.
    ucpInitialize();
    ucpSpaceSetIterations(3);
    ucpSpaceSetSleepTimeThreshold(0.1f);
    ucpSpaceSetIdleSpeedThreshold(0.5f);
    ucpSpaceAddCollisionHandler(0, 1, true, false, true);
    ucpSpaceAddCollisionHandler(1, 1, true, false, true);
    std::vector<ucpBodyId> bodies;
    std::vector<std::unique_ptr<char[]>> clutter;
    for (int i = 0; i < 150; ++i) {
        // Blocks of 1 to 700 bytes, sized by the address of the vector's storage, shift later
        // allocations from run to run. A result that depends on the order of pointers would then
        // differ between histories.
        clutter.emplace_back(new char[1 + reinterpret_cast<uintptr_t>(clutter.data()) / 16 % 700]);
        const ucpBodyId body = ucpAddBody(1, 1, i);
        ucpBodySetPos(body, {1.3f * (i % 15), 1.3f * (i / 15)});
        ucpBodySetLinearDamp(body, Vector2(0.01f));
        // A solid circle and a slightly larger sensor around it. Neighbours are 1.3 apart and the
        // sensors reach 0.6 + 0.6 = 1.2, so nothing touches at first.
        for (float radius : {0.5f, 0.6f}) {
            const ucpShapeId shape = ucpCircleShapeNew(body, radius, Vector2(0), i % 2);
            ucpSpaceAddShape(shape);
            ucpShapeSetSensor(shape, radius > 0.5f);
            ucpShapeSetFilter(shape, kEverything);
        }
        bodies.push_back(body);
    }
    for (int tick = 0; tick < 200; ++tick) {
        for (ucpBodyId body : bodies) {
            // For 20 of each 50 ticks the bodies head for one point, faster the further away they
            // are, and crowd together; in the other 30 they are left to push apart and come to
            // rest.
            if (tick % 50 < 20) ucpBodySetVel(body, (Vector2(9, 7) - ucpBodyGetPos(body)) * 0.5f);
        }
        // Removes 20 of the 150 bodies over the run, so ended contacts and freed slots are part of
        // the history too.
        if (tick % 10 == 0) {
            ucpRemoveBody(bodies.back());
            bodies.pop_back();
        }
        ucpSpaceStep(kTick);
        for (const auto& list : {ucpGetBeginCollisions(), ucpGetSeparateCollisions()}) {
            for (const ucpCollisionPair& pair : list)
                history << pair.ucpComponentIndexA << "-" << pair.ucpComponentIndexB << " ";
        }
        for (ucpBodyId body : bodies)
            history << ucpBodyGetPos(body).x << ucpBodyGetPos(body).y << ",";
        ucpClearCollisionLists();
    }
    ucpFree();
    return history.str();
}

TEST(CrowdTest, GoesTheSameWayEachTime) {
    const std::string first = CrowdHistory();
    // The strings are compared inside EXPECT_TRUE, so a failure prints the round and not two huge
    // texts.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(CrowdHistory() == first) << i;
}

}  // namespace
