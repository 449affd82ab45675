#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Account.h"
#include "data/Config.h"
#include "data/Level.h"
#include "data/Player.h"
#include "engine/Sdk.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "main/Game.h"
#include "meta/lessons/LessonPlayer.h"
#include "support/Framework.h"

namespace Brindlemark {
namespace {

using Data::LevelData;
using Data::LevelMeta;

class LoginAnswers : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        Main::m_currentGame = m_game = New<Game>();
        m_game->CreateConfig();
        GameManager::m_ftueManager = New<FtueManager>();
        m_game->m_lessons = New<LessonPlayer>();
        Settings::isChinaUI = Settings::hasExistingAccounts = false;
    }
    void TearDown() override {
        m_game->m_lessons->Destroy();
        GameManager::Shutdown();
        Settings::Shutdown();
        Corbeline::Config::Shutdown();
        Main::m_currentGame = nullptr;
        m_game = nullptr;
        FrameworkTest::TearDown();
    }

    /// Versions with "-" in front have no unit groups.
    static std::vector<Ref<LevelMeta>> Levels(std::initializer_list<std::string> versions) {
        std::vector<Ref<LevelMeta>> levels;
        for (const std::string& version : versions) {
            LevelMeta* level = New<LevelMeta>();
            const bool isBare = version.starts_with('-');
            level->version = version.substr(isBare);
            if (!isBare) level->unitGroupsOnSlide = std::vector<Ref<UnitGroupLevelInfo>>{};
            levels.emplace_back(level);
        }
        return levels;
    }
    static std::string Versions(const std::vector<Ref<LevelData>>& levels) {
        std::string versions;
        for (const Ref<LevelData>& level : levels)
            versions += (level ? level->version.Value() : "none") + " ";
        return versions;
    }

    Ref<Game> m_game;
};

TEST_F(LoginAnswers, PutArmiesIntoTheirSlots) {
    const struct {
        std::initializer_list<std::string> levels;
        const char* slots;
    } cases[] = {
        {{}, ""},
        {{"slot_2", "0.0.1"}, "0.0.1 none slot_2 "},
        {{"unknown", "0.0.1"}, "0.0.1 "},
        {{"-0.0.1", "slot_1"}, "none slot_1 "},
        {{"0.0.1", "slot_1", "-slot_1", "slot_2"}, "0.0.1 slot_1 "},
        {{"slot_x", "slot_1"}, "none slot_1 "},
    };
    for (const auto& expected : cases) {
        Data::PlayerData* player = New<Data::PlayerData>();
        player->levels = Levels(expected.levels);
        m_game->SetPlayerData(player);
        EXPECT_EQ(Versions(m_game->m_playerLevels), expected.slots);
    }
}

TEST_F(LoginAnswers, MakeTheArmiesThatAreMissing) {
    const struct {
        std::initializer_list<std::string> levels;
        const char* armies;
    } cases[] = {
        {{}, "skirmish hunt saga global-raid_0 global-raid_1 global-raid_2 pve__0 pve__1 pve__2 "},
        {{"pve_1"}, "pve_1 skirmish hunt saga global-raid_0 global-raid_1 global-raid_2 pve__0 pve__2 "},
        {{"skirmish", "saga", "skirmish", "global-raid_0", "pve_", "hunt", "x"},
         "skirmish saga global-raid_0 hunt global-raid_1 global-raid_2 pve__0 pve__1 pve__2 "},
    };
    for (const auto& expected : cases) {
        Data::PlayerData* player = New<Data::PlayerData>();
        player->eventLevels = Levels(expected.levels);
        m_game->SetPlayerData(player);
        EXPECT_EQ(Versions(m_game->m_eventLevels), expected.armies);
    }

    Data::PlayerData* player = New<Data::PlayerData>();
    player->levels = Levels({"0.0.1"});
    LevelMeta& first = *player->levels[0];
    first.id = "7";
    first.armyPower = 30;
    first.elixirs.emplace_back(New<Data::LevelConsumableSlot>());
    m_game->SetPlayerData(player);
    const LevelData& saga = *m_game->m_eventLevels[2];
    EXPECT_EQ(saga.slide, "field_pineforest");
    EXPECT_EQ(saga.armyPower, 0);
    EXPECT_TRUE(saga.id.IsNull());
    EXPECT_EQ(saga.elixirs.size(), 1u) << "what the first army carries comes along";
    EXPECT_NE(saga.elixirs[0].Get(), m_game->m_playerLevels[0]->elixirs[0].Get());
}

TEST_F(LoginAnswers, ChooseTheLobby) {
    const struct {
        const char* recorded;
        bool force, allow, wasNew, isNew;
        const char* reported;  ///< "" when the server knows it
    } cases[] = {
        {"na", false, false, true, false, ""},    {"new", true, true, false, true, ""},
        {"old", true, false, false, true, "new"}, {"old", true, true, true, false, ""},
        {"old", false, false, true, false, "na"}, {"?", true, true, true, true, "new"},
    };
    for (const auto& expected : cases) {
        HttpS::ClearAllRequests();
        Settings::isChinaUI = expected.wasNew;
        Data::PlayerData* player = New<Data::PlayerData>();
        player->uiState = expected.recorded;
        player->uiSwitchingConfig->forceSwitchToNew = expected.force;
        player->uiSwitchingConfig->allowSwitching = expected.allow;
        m_game->SetPlayerData(player);
        EXPECT_EQ(Settings::isChinaUI, expected.isNew) << expected.recorded;
        const std::vector<HttpC*> requests = HttpS::LiveComponents();
        const std::string url = requests.empty() ? "" : requests[0]->url;
        const std::string reported = url.empty() ? "" : url.substr(url.rfind('=') + 1);
        EXPECT_EQ(reported, expected.reported) << expected.recorded;
    }
}

struct Properties : Engine::Analytics {
    void SetUserProperty(const std::string& name, const std::string& value) override {
        if (name == "first_account") m_firstAccount += value + " ";
    }
    std::string m_firstAccount;
};

TEST_F(LoginAnswers, KnowTheDevicesFirstAccount) {
    Properties properties;
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &properties);
    for (const char* id : {"a", "a", "b", "a"}) {
        Data::PlayerData* player = New<Data::PlayerData>();
        player->playerId = id;
        player->abTests.Edit().emplace_back(New<Corbeline::AbTestDataObject>());
        m_game->SetPlayerData(player);
    }
    m_game->SetPlayerData(New<Data::PlayerData>());
    EXPECT_EQ(properties.m_firstAccount, "true true false true ");
}

TEST_F(LoginAnswers, KeepWhatIsNewToThePlayer) {
    Settings::SetValue("playerId", "a");  // as older games have noted it
    Settings::SetValue("lastPlayerId", nullptr);
    Settings::skinNotifications = "wolf";
    const struct {
        const char *id, *isNew;
    } logins[] = {{"a", "wolf"}, {"a", "wolf"}, {"b", ""}};
    for (const auto& [id, isNew] : logins) {
        Data::PlayerData* player = New<Data::PlayerData>();
        player->playerId = id;
        m_game->SetPlayerData(player);
        EXPECT_EQ(Settings::skinNotifications.Get(), isNew) << id;
    }
}

TEST_F(LoginAnswers, MustBeReadable) {
    HttpC* request = HttpS::AddGetComponent("http://localhost/");
    request->request = New<Engine::WebRequest>("http://localhost/");
    const Ref<Data::PlayerData> before = m_game->m_playerData;
    EXPECT_THROW(m_game->ProcessAuthenticationResponse(request), std::exception);
    EXPECT_EQ(m_game->m_playerData, before);
}

}  // namespace
}  // namespace Brindlemark
