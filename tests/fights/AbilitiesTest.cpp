#include "EffectsTest.h"

namespace Brindlemark {
namespace {

/// What sets off the abilities of units.
class AbilitiesTest : public EffectsTest {
  protected:
    void SetUp() override {
        EffectsTest::SetUp();
        DefineFigure("Guard");
        DefineFigure("Herald", R"("unitTags": ["herald"])");
        DefineFigure("Tower", R"("unitTags": ["structure"])");
        DefineFigure("Ghost", R"("unitTags": ["ignoreCollisions"])");
    }
    void TearDown() override {
        m_recorders.clear();
        EffectsTest::TearDown();
    }

    /// In a new battle, with an ability for each kind of things that it may touch, but for heralds.
    Unit* AddListener(const std::string& name, Side side) {
        NewBattle();
        m_recorders.clear();
        m_battle->m_subState = BattleSubState::EDITING;  // as in the lobby, where nobody has a body
        Unit* const unit = AddFigure(name, side);
        for (const char* kind : {"PlayerUnit", "EnemyUnit", "PlayerStructure", "EnemyStructure",
                                 "PlayerHidden", "EnemyHidden", "PlayerLevelEnd", "EnemyLevelEnd"})
            m_recorders[kind] = AddRecorder(unit, kind,
                                            R"("values": {"ignoreUnitTagsOnCollision": "herald"},
                                               "onCollisionTypes": [")" +
                                                std::string(kind) + "\"]");
        return unit;
    }
    Unit* AddFigure(const std::string& name, Side side) {
        return UnitsOf(AddGroup(name + "Group", 1, {-6, m_recorders.empty() ? 0 : 4.0f}, side))[0];
    }
    void Begin() {
        for (const Ref<BrindlemarkLevel>& army : {m_battle->m_currentLevel, m_battle->m_opponentLevel})
            army->CreateUnitPhysics();
        Start();
        EXPECT_EQ(TakeUses(), "");
    }
    /// Which abilities were used since the last call, and on whom. A "-" is before those that have ended.
    std::string TakeUses() {
        Tick(2);
        std::string uses;
        const auto add = [&](const std::string& name, std::vector<TargetList>& taken) {
            for (const TargetList& targets : std::exchange(taken, {}))
                uses += name + (targets.empty() ? "" : " " + targets[0].unit->m_data->name) + ";";
        };
        for (const auto& [name, recorder] : m_recorders) {
            add(name, recorder->m_uses);
            add("-" + name, recorder->m_ends);
        }
        return uses;
    }

    std::map<std::string, Recorder*> m_recorders;
};

TEST_F(AbilitiesTest, AreUsedOnceOnWhomTheirUnitTouches) {
    const struct {
        std::string unit, other, ofFriend, ofEnemy;
    } cases[] = {
        {"Guard", "Guard", "PlayerUnit GuardUnit;", "EnemyUnit GuardUnit;"},
        {"Guard", "Herald", "", ""},
        {"Guard", "Tower", "PlayerStructure TowerUnit;", "EnemyStructure TowerUnit;"},
        {"Ghost", "Ghost", "PlayerHidden GhostUnit;", "EnemyHidden GhostUnit;"},
    };
    for (const Side side : {Side::Left, Side::Right}) {
        for (const auto& [name, otherName, ofFriend, ofEnemy] : cases) {
            SCOPED_TRACE(name + " " + otherName);
            Unit* const unit = AddListener(name, side);
            Unit* const others[] = {AddFigure(otherName, Side::Left), AddFigure(otherName, Side::Right)};
            Begin();
            for (Unit* other : others) {
                const std::string& touch = other->m_enemy == unit->m_enemy ? ofFriend : ofEnemy;
                const Vector2 place = Place(other);
                Put(other, Place(unit) + Vector2(0.9f, 0));
                EXPECT_EQ(TakeUses(), touch);
                Put(other, place);
                EXPECT_EQ(TakeUses(), touch.empty() ? "" : "-" + touch);
            }
        }
    }
}

/// The stunned notice only that, and no longer whom they touch.
TEST_F(AbilitiesTest, AreUsedAtTheFieldsEnds) {
    for (const Side side : {Side::Left, Side::Right}) {
        Unit* const unit = AddListener("Guard", side);
        Unit* const others[] = {AddFigure("Guard", Side::Left), AddFigure("Guard", Side::Right)};
        Begin();
        const Vector2 place = Place(unit);
        for (const bool isStunned : {false, true}) {
            unit->m_preventAbilities = isStunned;
            for (const float x : {-BattleFight::m_areaWidth / 2, BattleFight::m_areaWidth / 2}) {
                const char* const end =
                    (x < 0) == (side == Side::Left) ? "PlayerLevelEnd;" : "EnemyLevelEnd;";
                Put(unit, {x, 0});
                EXPECT_EQ(TakeUses(), end);
                Put(unit, place);
                EXPECT_EQ(TakeUses(), isStunned ? "" : std::string("-") + end);
            }
        }
        for (Unit* other : others)
            Put(other, place);
        EXPECT_EQ(TakeUses(), "");
    }
}

TEST_F(AbilitiesTest, TakeTurnsWithPauses) {
    Define(R"("effects": [{"effectID": "pose", "effectType": "ApplyBuff",
                           "values": {"buffName": "Pose", "targetSelf": "true"}}],
              "buffs": [{"name": "Pose", "maxStacks": 1, "duration": 1}],
              "abilities": [{"name": "Jab"}, {"name": "Kick"},
                            {"name": "Strut", "cooldown": 9, "effectIds": ["pose"],
                             "values": {"associateBuff": "Pose"}}])");
    // Each with the half second of its use.
    const auto fight = [this](const char* tag, int ticks) {
        NewBattle();
        DefineFigure("Dancer",
                     R"("abilityIds": ["Jab", "Strut", "Kick"], "unitTags": [")" + std::string(tag) + "\"]");
        Unit* const dancer = UnitsOf(AddGroup("DancerGroup", 1, {-6, 0}, Side::Left))[0];
        AddGroup("DancerGroup", 1, {-6, 0}, Side::Right);
        std::vector<Recorder*> recorders;
        for (const Ref<Ability>& ability : dancer->m_abilities) {
            recorders.push_back(New<Recorder>());
            ability->m_effects.emplace_back(recorders.back());
        }
        Start();
        std::string uses;
        for (int tick = 0; tick < ticks; ++tick) {
            Tick();
            for (size_t i = 0; i < recorders.size(); ++i)
                if (!std::exchange(recorders[i]->m_uses, {}).empty())
                    uses += dancer->m_abilities[i]->m_name + " " + std::to_string(tick / 30) + ";";
        }
        return uses;
    };
    EXPECT_EQ(fight("", 1), "Jab 0;Strut 0;Kick 0;");
    EXPECT_EQ(fight("queue", 180), "Jab 0;Strut 1;Kick 4;Jab 5;") << "one has its turn until its buff ends";
}

}  // namespace
}  // namespace Brindlemark
