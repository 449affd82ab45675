/*
 * Checks armies as data: that a level survives being written and read, that damaged bytes are
 * refused, that spawn points react to touch and keys, and that weak groups of an opponent are
 * lifted. The fixture registers the level classes after the battlefield is set up, before any test
 * reads a level back. Most tests build an army with AddGroup on the battle's current level, while
 * the last one fills the opponent's level from a slim list of units and then starts the fight.
 */
#include <map>

#include "Battlefield.h"
#include "Long.h"
#include "base/Guard.h"
#include "battle/field/SpawnerGroupNode.h"
#include "battle/units/UnitDatabase.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Units.h"
#include "editor/GizmoManager.h"
#include "engine/Input.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "support/Damage.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

class ArmiesTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        BrindlemarkLevel::AddClasses();
    }
};

TEST_F(ArmiesTest, AreStoredAndRead) {
    BrindlemarkLevel* army = m_battle->m_currentLevel;
    army->SetLevelSize(4);
    AddGroup("SpearmanGroup", 7, {-6, 2}, Side::Left);
    AddGroup("ArcherGroup", 1, {-9, -3}, Side::Left);
    // Taken before the spawn point is added; the copy's group nodes have to match these alone, in
    // number and in order.
    const BrindlemarkLevel::Nodes nodes = army->GetUnitGroupNodes();
    nodes[0]->m_inventoryId = "owned";
    nodes[0]->m_rotated = true;
    army->AddSpawnerGroup({-7, 4, 0});

    const Ref<Level> read =
        LevelSerializer::DeSerializeLevelFromBytes(LevelSerializer::SerializeLevelToBytes(army));
    auto* other = dynamic_cast<BrindlemarkLevel*>(read.Get());
    ASSERT_TRUE(other);
    // The layer has to be chosen before the copy is asked for its groups and spawn points.
    other->UseLayer(0);
    EXPECT_EQ(other->m_areaWidth, army->m_areaWidth);
    const BrindlemarkLevel::Nodes copies = other->GetUnitGroupNodes();
    ASSERT_EQ(copies.size(), nodes.size());
    for (size_t i = 0; i < nodes.size(); ++i) {
        EXPECT_EQ(copies[i]->m_groupData, nodes[i]->m_groupData);
        EXPECT_EQ(copies[i]->m_position, nodes[i]->m_position);
        EXPECT_EQ(copies[i]->m_upgradeLevel, nodes[i]->m_upgradeLevel);
        EXPECT_EQ(copies[i]->m_formationSeed, nodes[i]->m_formationSeed);
        EXPECT_EQ(copies[i]->m_inventoryId, nodes[i]->m_inventoryId);
        EXPECT_EQ(copies[i]->m_rotated, nodes[i]->m_rotated);
        // The copy holds only data until it is assembled. Its units exist after this, so their
        // number can be compared with the first army's.
        copies[i]->Assemble();
        EXPECT_EQ(copies[i]->GetUnitGroup()->m_children.size(), nodes[i]->GetUnitGroup()->m_children.size());
    }
    ASSERT_EQ(other->GetSpawnPoints().size(), 1u);
    // The node was put at (-7, 4, 0) and the spawn point is at (-7, 0), so the 4 plays no part in
    // it.
    EXPECT_EQ(other->GetSpawnPoints()[0].position, Vector2(-7, 0));
    other->Destroy();
}

TEST_F(ArmiesTest, AreRefusedWhenTheyAreDamaged) {
    LogReader log;
    AddGroup("SpearmanGroup", 7, {-6, 2}, Side::Left);
    const Bytes sound = LevelSerializer::SerializeLevelToBytes(m_battle->m_currentLevel);
    // The wrong name is as long as the right one. The bytes keep their layout, and nothing but the
    // lookup of the group can fail.
    const std::string unknown =
        ReplaceAll(std::string(sound.begin(), sound.end()), "SpearmanGroup", "SpearmanGrouk");
    EXPECT_FALSE(LevelSerializer::DeSerializeLevelFromBytes(Bytes(unknown.begin(), unknown.end())));
    EXPECT_NE(log.Text().find("there is no unit group SpearmanGrouk"), std::string::npos) << log.Text();

    // A fixed seed gives the same damage in each run, so a failure can be repeated.
    Random random(1);
    int read = 0;
    const int count = WholeOrShort(50000, 2000);
    for (int i = 0; i < count; ++i) {
        if (Level* level = LevelSerializer::DeSerializeLevelFromBytes(Damaged(sound, random))) {
            ++read;
            level->Destroy();
        }
        if (i % 100 == 0) EndFrame();
    }
    // Some damage has to leave a readable level, or the loop would test nothing beyond the first
    // check, but fewer than half may pass: with a count of 2000, that is 1 to 999.
    EXPECT_GT(read, 0);
    EXPECT_LT(read, count / 2);
}

TEST_F(ArmiesTest, HaveSpawnPointsThatCanBeEdited) {
    SpawnerGroupNode* node = m_battle->m_currentLevel->AddSpawnerGroup({-7, 4, 0});
    auto* point = dynamic_cast<SpawnerAssemblage*>(node->m_assembledClasses.at(0).Get());
    ASSERT_TRUE(point);
    const Ref<QLTouch> touch = New<QLTouch>();
    point->SelectionTouchHandler(node->m_TAC, TouchAreaPhase::Began, false, {touch});
    EXPECT_TRUE(node->m_selected);
    EXPECT_EQ(Corbeline::GizmoManager::GetSelection().size(), 1u);

    // The key goes down before the frame begins, so that the step sees it as pressed in this
    // frame. Letting it go afterwards makes a second press of the same key count again.
    const auto press = [](Engine::Key key) {
        Engine::Input::KeyDown(key);
        Engine::Input::BeginFrame();
        Corbeline::GizmoManager::StepSelectedGizmos();
        Engine::Input::KeyUp(key);
    };
    // Two steps right and one left come to one step, and there is one step up, so both fields end
    // at 1.
    for (const Engine::Key key : {Engine::Key::Right, Engine::Key::Right, Engine::Key::Left, Engine::Key::Up})
        press(key);
    EXPECT_EQ(node->m_starRating, 1);
    EXPECT_EQ(node->m_spawnerIndex, 1);
    press(Engine::Key::Backspace);
    EXPECT_TRUE(m_battle->m_currentLevel->GetSpawnPoints().empty());
    EXPECT_TRUE(Corbeline::GizmoManager::GetSelection().empty());
}

TEST_F(ArmiesTest, LiftTheirLowestGroupsToTheirAverageLevel) {
    // As long as the three points that there are suffice for what they cost.
    const struct {
        const char* name;
        // The levels 1, 2, 2 and 9 average 3.5, which counts as 4. Spearmen and archers are lifted
        // to it, the points do not reach for the giants, and the wolves are above it already.
        int level, fightsAt;
    } groups[] = {{"SpearmanGroup", 1, 4}, {"GiantGroup", 2, 2}, {"ArcherGroup", 2, 4}, {"WolfGroup", 9, 9}};
    const ScopedValue<bool> isOn(GameConfig::m_unitBoostingConfig->enabled, true);
    BrindlemarkLevel::SlimUnits army;
    for (const auto& [name, level, fightsAt] : groups) {
        army.push_back(New<UnitGroupLevelInfo>());
        army.back()->unitType = name;
        army.back()->unitLevel = level;
    }
    BrindlemarkLevel& opponent = *m_battle->m_opponentLevel;
    opponent.AddSlimUnitGroupsToLevel(army, {}, "", true, false);
    opponent.MarkAsOpponent();
    opponent.m_currentLayer->Assemble();
    AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left);
    Start();
    // A set for each group shows at once whether all its units have the same maximum health: a
    // single unit left at another level would add a second value. A group that is missing gives an
    // empty set and fails as well.
    std::map<std::string, std::set<float>> health;
    for (const Ref<UnitGroup>& group : opponent.GetAllUnitGroups())
        for (const Unit* unit : UnitsOf(group))
            health[group->m_data->name].insert(unit->m_uli.maxHealth);
    for (const auto& [name, level, fightsAt] : groups)
        EXPECT_EQ(health[name], std::set{UnitDatabase::GetUnit(UnitDatabase::GetUnitGroup(name)->unitName)
                                             ->GetMaxHealthForLevel(fightsAt)})
            << name;
}

}  // namespace
}  // namespace Brindlemark
