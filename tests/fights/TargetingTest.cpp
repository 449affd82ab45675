/*
 * Checks how a unit picks its target and how it moves, both chosen by the types in its data. For
 * targets, Begin builds a new battle with a seeker at the end of a row of named friends and foes,
 * and Target lets it run until the seeker has looked around and returns the name it settled on.
 * Tests then move, kill or taunt somebody and ask again. The last test builds its own battle and
 * follows the walker's path tick by tick.
 */
#include <map>
#include <set>

#include "EffectsTest.h"
#include "battle/abilities/BuffManager.h"
#include "engine/Time.h"

namespace Brindlemark {
namespace {

/// Whom units go after, and which way they take there.
class TargetingTest : public EffectsTest {
  protected:
    /// A battle in which a unit with these members stands at the end of a row of friends and foes.
    void Begin(const std::string& members) {
        // Distances are counted from the seeker and differ for everyone, so that the closest is
        // never in doubt. The 900 health makes Ogre and Giant the strongest of their sides.
        static constexpr struct {
            const char *name, *members;
            float distance;
            Side side;
        } kOthers[] = {
            {"Page", "", 1, Side::Left},
            {"Scout", R"(, "unitTags": ["scout"])", 2, Side::Right},
            {"Squire", "", 3.5f, Side::Left},
            {"Guard", "", 4.5f, Side::Right},
            {"Ogre", R"(, "baseHealth": 900)", 6, Side::Left},
            {"Giant", R"(, "baseHealth": 900)", 7, Side::Right},
        };
        NewBattle();
        // The pointers belong to the battle before and must not be used in the new one.
        m_others.clear();
        // The given members come last, so a test can name targetingRange again to replace the 9.5.
        DefineFigure("Seeker", R"("targetingRange": 9.5, )" + members);
        m_seeker = UnitsOf(AddGroup("SeekerGroup", 1, {-6, 0}, Side::Left))[0];
        for (const auto& [name, more, distance, side] : kOthers) {
            DefineFigure(name, R"("colliderSizeWidth": 0.4)" + std::string(more));
            const float x = -6 + distance;
            // Places are given as seen from a group's own side, so x is negated for the right.
            // Guard belongs at -6 + 4.5 = -1.5 and is added at 1.5.
            const Vector2 place(side == Side::Left ? x : -x, 0);
            m_others[name] = UnitsOf(AddGroup(name + std::string("Group"), 1, place, side))[0];
        }
        Start();
    }
    std::string Target() {
        Tick(25);  // it looks for somebody every 20 ticks
        for (const auto& [name, unit] : m_others)
            if (unit == m_seeker->m_target) return name;
        // Also the answer when the seeker has no target at all.
        return "";
    }
    void TearDown() override {
        m_others.clear();
        EffectsTest::TearDown();
    }

    Unit* m_seeker = nullptr;
    std::map<std::string, Unit*> m_others;
};

TEST_F(TargetingTest, ChoosesWhomDataSays) {
    const struct {
        const char *type, *values;
        // Its first target, whom it is after when that one has gone far away, and then when that one dies.
        const char *first, *later, *last;
    } cases[] = {
        {"targetClosest", "", "Scout", "Guard", "Giant"},
        {"targetClosestToadReservation", "", "Scout", "Guard", "Giant"},
        {"targetClosestPool", "", "Scout", "Guard", "Giant"},
        {"targetClosestPool", R"("filterTargetingIgnoreBuffTags": "Stun")", "Guard", "Giant", "Guard"},
        {"targetClosestBroadQuery", "", "Scout", "Guard", "Giant"},
        {"targetClosestBroadQuery", R"("filterTargetingIgnoreBuffTags": "Stun")", "Guard", "Giant", "Guard"},
        {"targetClosestEnemyWithTag", R"("ignoreUnitTags": "scout")", "Guard", "Giant", "Guard"},
        {"targetClosestSticky", "", "Scout", "Scout", "Guard"},
        {"targetEnemyWithBiggestHP", "", "Giant", "Giant", "Scout"},
        {"targetAnyClosest", "", "Page", "Scout", "Squire"},
        {"targetAnyClosest", R"("friendlyFactionTargetingFilter": "0")", "Scout", "Guard", "Giant"},
        {"targetClosestFriendly", "", "Page", "Squire", "Ogre"},
        {"targetClosestFriendlySticky", "", "Page", "Page", "Squire"},
        {"targetClosestFriendlyStickyBroadQuery", "", "Page", "Page", "Squire"},
        {"targetFriendlyWithBiggestHP", "", "Page", "Page", "Ogre"},
        {"targetFriendlyAndSpecialEnemy", R"("filterSpecialEnemyWithBuffTags": "Stun")", "Squire", "Guard",
         "Ogre"},
        {"targetClosestCorpse", "", "", "", ""},
        {"targetNobody", "", "", "", ""},
    };
    // With targetClosest, Scout at 2 comes first. Moved to (3, 0) he is 9 away, so Guard at 4.5 is
    // next, and after Guard's death Giant at 7 is nearer than Scout. The sticky types keep to
    // Scout although he moved, and take Guard once he is dead.
    for (const auto& [type, values, first, later, last] : cases) {
        SCOPED_TRACE(std::string(type) + " " + values);
        Begin(R"("targetingType": ")" + std::string(type) + R"(", "values": {)" + values + "}");
        // Rows with filterTargetingIgnoreBuffTags pass over whoever ignores stuns, here Scout.
        // Being stunned doesn't matter to them: Guard is, and gets chosen.
        m_others["Scout"]->m_buffManager->AddIgnoreTag(BuffTag::STUN_TAG_ID, 1);
        // For targetFriendlyAndSpecialEnemy the stuns decide: stunned Page is left out and Squire
        // comes first. When he is far away, Guard counts as a stunned enemy and is nearer than
        // Ogre.
        m_others["Page"]->AddBuff("Stunned", m_others["Giant"], 1000, true);
        m_others["Guard"]->AddBuff("Stunned", m_seeker, 1000, true);
        EXPECT_EQ(Target(), first);
        // Farther than anybody else in the row, but still within the targeting range of 9.5, so a
        // sticky type has no reason to let go.
        if (m_seeker->m_target) Put(m_seeker->m_target, {3, 0});
        EXPECT_EQ(Target(), later);
        if (m_seeker->m_target) m_seeker->m_target->EmergencyKill();
        EXPECT_EQ(Target(), last);
    }
}

TEST_F(TargetingTest, ChoosesAnybodyByChance) {
    // Chance goes by the time.
    const auto look = [this] {
        // Without this, looks at the same time could repeat one choice.
        Engine::Time::Advance(1);
        return Target();
    };
    const std::set<std::string> all{"Giant", "Guard", "Scout"};
    std::set<std::string> chosen;
    Begin(R"("targetingType": "targetRandom")");
    for (int i = 0; i < 50; ++i)
        chosen.insert(look());
    EXPECT_EQ(chosen, all);

    chosen.clear();
    Begin(R"("targetingType": "targetRandomSticky")");
    for (int i = 0; i < 50; ++i) {
        // Forgetting the target forces a new choice. The second look then has to keep it, although
        // time has moved on.
        m_seeker->m_target = nullptr;
        const std::string first = look();
        EXPECT_EQ(look(), first);
        chosen.insert(first);
    }
    EXPECT_EQ(chosen, all);

    const std::string isShortSighted = R"("targetingType": "targetRandom", "targetingRange": 1)";
    Begin(isShortSighted);
    // The nearest foe is Scout at 2. Page stands within 1, but is a friend.
    EXPECT_EQ(look(), "");
    // Has to be defined before the battle begins. The range grows to 1 + 2 = 3, enough for Scout
    // at 2 but not for Guard at 4.5.
    Define(R"("effects": [{"effectID": "SeekerUnitRandomRangeAddition", "values": {"extraRange": "2"}}])");
    Begin(isShortSighted);
    EXPECT_EQ(look(), "Scout") << "it looks further when nobody is near";
    // Giant is 7 away, so a forced target isn't bound by the range.
    m_seeker->SetForcedTarget(m_others["Giant"], 0, true);
    EXPECT_EQ(look(), "Giant") << "but not when somebody has taunted it";
}

TEST_F(TargetingTest, GoesAsDataSays) {
    const struct {
        const char* type;
        // Whether it comes to the enemy, who stands aside, and on the shortest way.
        bool arrives, isStraight;
    } cases[] = {{"march", true, true},    {"search", true, true},  {"sway", true, false},
                 {"forward", false, true}, {"static", false, true}, {"stand", false, true}};
    for (const auto& [type, arrives, isStraight] : cases) {
        SCOPED_TRACE(type);
        NewBattle();
        DefineFigure("Seeker", R"("targetingType": "targetClosest", "targetingRange": 40, "movementSpeed": 2,
                                  "abilityIds": ["SpearThrust"], "movementType": ")" +
                                   std::string(type) + '"');
        // Enough health to outlast the seeker's attacks, since it could walk on if its enemy died.
        DefineFigure("Guard", R"("baseHealth": 1000000)");
        Unit* const seeker = UnitsOf(AddGroup("SeekerGroup", 1, {-9, -4}, Side::Left))[0];
        const Unit* const guard = UnitsOf(AddGroup("GuardGroup", 1, {-4, 4}, Side::Right))[0];
        Start();
        const Vector2 start = Place(seeker), way = Place(guard) - start;
        const bool isForward = type == std::string("forward");
        // The line that a straight way would follow: along x for "forward", which doesn't turn to
        // the enemy, and towards the enemy's first place for the others.
        const Vector2 line = isForward ? Vector2(1, 0) : glm::normalize(way);
        float aside = 0;
        for (int tick = 0; tick < 10 * 60; ++tick) {
            Tick();
            const Vector2 gone = Place(seeker) - start;
            // The cross product with a line of length 1 is the distance from that line, and the
            // largest one counts. Types that never move stay at about 0 and so pass as straight.
            aside = std::max(aside, std::abs(gone.x * line.y - gone.y * line.x));
        }
        EXPECT_EQ(glm::distance(Place(seeker), Place(guard)) < 2, arrives);
        EXPECT_EQ(aside < 0.3f, isStraight) << aside;
        EXPECT_EQ(Place(seeker).x > Place(guard).x, isForward) << "past the enemy to the far end";
    }
}

}  // namespace
}  // namespace Brindlemark
