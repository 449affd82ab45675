#include "backend/Backend.h"

#include "base/Text.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "data/Cosmetics.h"
#include "data/GameConfig.h"
#include "data/Metagame.h"
#include "support/LogReader.h"

namespace Backend {
namespace {

/// The sample game with one text in one file replaced.
std::string FaultsWith(const std::string& from, const std::string& folder, const std::string& file,
                       std::string_view what, std::string_view with) {
    Engine::Files::MakeFolder(folder);
    for (const std::string& name : Engine::Files::List(from)) {
        std::string text(AsText(*Engine::Files::Read(from + "/" + name)));
        if (name == file) {
            EXPECT_NE(text.find(what), text.npos) << what;
            text = ReplaceAll(text, what, with);
        }
        Engine::Files::Write(folder + "/" + name, text);
    }
    try {
        SampleGame::Load(folder);
    } catch (const std::exception& error) {
        return error.what();
    }
    return {};
}

TEST_F(BackendTest, ASampleGameWithFaultsTellsWhereTheyAre) {
    struct Case {
        const char *file, *what, *with, *fault;
    };
    const Case cases[] = {
        {"units.json", "\"unitMass\": 11", "\"unitMas\": 11", "there is no member \"unitMas\""},
        {"units.json", "\"baseHealth\": 82", "\"baseHealth\": \"many\"",
         "\"baseHealth\" can't have this value"},
        {"units.json", "[\"SpearThrust\"]", "[\"SpearThrow\"]", "\"SpearThrow\" is not in abilities"},
        {"abilities.json", "\"buffName\": \"Stunned\"", "\"buffName\": \"Stuned\"",
         "\"Stuned\" is not in buffs"},
        {"abilities.json", "\"Condition,Burn\"", "\"Condition,Bern\"", "\"Bern\" is not in buffTags"},
        {"chests.json", "\"name\": \"GemPouch\"", "\"name\": \"IronChest\"", "\"IronChest\" is there twice"},
        {"shop.json", "\"name\": \"PriestGroup\"", "\"name\": \"NunGroup\"", "\"NunGroup\" is not in groups"},
        {"opponents.json", "\"Odda the Miller\",", "\"Odda the Miller\"", "this is no JSON"},
    };
    for (const Case& test : cases) {
        const std::string text(AsText(*Engine::Files::Read(GameFolder() + "/" + test.file)));
        const auto line =
            1 + std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(text.find(test.what)), '\n');
        const std::string faults =
            FaultsWith(GameFolder(), m_folder + "/game", test.file, test.what, test.with);
        EXPECT_NE(faults.find(test.file + (":" + std::to_string(line)) + ": " + test.fault), faults.npos)
            << "expected in line " << line << ": " << test.fault << "\nfound:\n"
            << faults;
    }
}

TEST_F(BackendTest, AllArmiesKeepToWhatTheyMayCostAndFitOnTheField) {
    const auto check = [](const std::string& name, const ArmyRows& rows) {
        EXPECT_LE(rows.size(), 4u) << name;
        for (const std::vector<std::string>& row : rows)
            EXPECT_LE(row.size(), 4u) << name;
    };
    check("newArmy", m_game->newArmy);
    for (const Ref<Opponent>& opponent : m_game->opponents)
        check(opponent->name, opponent->army);
    for (const Ref<Encounter>& encounter : m_game->encounters)
        check("encounter " + std::to_string(encounter->number), encounter->army);
}

TEST_F(BackendTest, AllUnitGroupsOfTheSampleGameCanFight) {
    using namespace Brindlemark;
    UnitDatabase::Initialize();
    LogReader log;
    GameConfig::SetConfig(*m_game->definitions);
    UnitDatabase::AddDefinitions(*m_game->definitions);
    EXPECT_EQ(log.Text().find("Unit"), std::string::npos) << log.Text();
    EXPECT_EQ(UnitDatabase::GetUnitGroups().size(), m_game->definitions->groups.size());
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups()) {
        const UnitData* unit = UnitDatabase::GetUnit(group->unitName);
        EXPECT_GT(unit->GetLevelInfo(1).health, 0) << group->name;
        EXPECT_GT(group->GetLevelInfo(1).unitCount, 0) << group->name;
        EXPECT_EQ(UnitDatabase::GetSkin(unit->defaultSkinId)->skinID, unit->defaultSkinId) << group->name;
        EXPECT_GT(unit->CalculateSwingTime(), 0) << group->name;
    }
    UnitDatabase::Shutdown();
    GameConfig::Shutdown();
}

}  // namespace
}  // namespace Backend
