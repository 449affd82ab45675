#include "meta/startup/StartUpPhases.h"

#include <atomic>
#include <map>

#include "base/Crypto.h"
#include "base/Document.h"
#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/AssetBundleManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Events.h"
#include "data/FileVersions.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "meta/startup/PreloaderState.h"
#include "meta/startup/SyncMetagameState.h"
#include "net/LoggingGame.h"
#include "net/Net.h"
#include "net/PersistentData.h"
#include "support/Player.h"
#include "ui/materials/BMUIConfig.h"

using namespace Corbeline;

namespace Brindlemark {
namespace {

/// The start, as far as its phases see it.
class Start final : public State {
  public:
    TYPE_NAME(Start)
    void Construct() {
        State::Construct();
        for (const char* done : {StartUpState::ACTION_CLIENT_VERSION_OK, StartUpState::ACTION_PRELOAD_OK,
                                 StartUpState::ACTION_AUTHENTICATION_OK, StartUpState::ACTION_METAGAME_OK})
            SetAction(done, Action(this, &Start::OnDone));
        SetAction(StartUpState::PRELOAD_TEXT, Action(this, &Start::OnText));
    }
    void OnDone(const std::string& action) {
        m_done += action;
        m_subStateMachine->Destroy();
    }
    void OnText(const std::string&, const Any& text) { m_texts += text.Get<std::string>() + ";"; }
    std::string m_done, m_texts;
};

class StartUpPhases : public NetTest {
  protected:
    void SetUp() override {
        ASSERT_TRUE(Engine::Graphics::OpenOffScreen(400, 300));
        NetTest::SetUp();
        Engine::SceneObject::Create("Main Camera")->Add<Engine::Camera>();
        CameraS::Initialize();
        UIManager::Initialize();
        UIManager::m_config = New<BMUIConfig>();
        Main::m_currentGame = m_loggingGame;
        m_machine = New<StateMachine>();
        m_start = New<Start>();
        m_machine->ChangeState(m_start);
        m_machine->Update();
        FileVersions::Initialize();
        AssetBundleManager::Initialize();
    }
    void TearDown() override {
        m_machine->Destroy();
        m_machine = nullptr;
        m_start = nullptr;
        m_loggingGame = nullptr;
        I18n::SetLocale("en-US", {});
        LanguageManager::m_initialized = false;
        AssetBundleManager::Shutdown();
        FileVersions::Shutdown();
        PersistentData::Shutdown();
        UIManager::Shutdown();
        URL::s_serverKey.clear();
        NetTest::TearDown();
        FreeUnusedAssets();
    }
    void DuringStates() override {
        m_machine->Update();
        UIManager::Update();
        NetTest::DuringStates();
    }
    void Run(State* phase) { m_start->m_subStateMachine->ChangeState(phase); }
    bool RunsUntil(const std::string& done) {
        return StepUntil([&] { return m_start->m_done == done; });
    }
    template <class T = DataObject>
    static std::string BytesOf(const T& record) {
        return std::string(AsText(record.ToBSON()));
    }

    Ref<LoggingGame> m_loggingGame = New<LoggingGame>();
    Ref<StateMachine> m_machine;
    Ref<Start> m_start;
    Player m_player{[this] { Step(); }};
};

// --- The version

TEST_F(StartUpPhases, AskAgainForAnUnreadableConfiguration) {
    const std::string readable = BytesOf(*New<ClientConfigData>());
    std::atomic<int> asked = 0;
    const TestServer server(
        [&](const TestRequest& request) { return Signed(request, asked++ == 0 ? "nonsense" : readable); });
    UseServer(server);
    Run(New<CheckClientVersionState>(0.1f));
    StepUntil([] { return Popup() != nullptr; });
    EXPECT_EQ(PopupTitle(), "Connection error");
    EXPECT_EQ(m_start->m_done, "");
    Popup()->PressButton();
    EXPECT_TRUE(RunsUntil("ACTION_CLIENT_VERSION_OK"));
}

struct Phone final : Engine::AndroidBridge {
    void OpenStorePage() override { ++m_visits; }
    int m_visits = 0;
};

TEST_F(StartUpPhases, SendOutdatedGamesToTheStore) {
    ClientConfigData* config = New<ClientConfigData>();
    config->minimumClientVersion = "999.0";
    const std::string answer = BytesOf(*config);
    const TestServer server([&](const TestRequest& request) { return Signed(request, answer); });
    UseServer(server);
    Phone phone;
    const ScopedValue<Engine::AndroidBridge*> replaced(Engine::Sdk::android, &phone);
    const Ref<CheckClientVersionState> check = New<CheckClientVersionState>(0.1f);
    Run(check);
    ASSERT_TRUE(StepUntil([&] { return check->m_popup; }));
    m_player.Tap("Update");
    EXPECT_EQ(phone.m_visits, 1);
    GET(New<URL>("/v1/player"), Ok());
    Step(10);
    EXPECT_EQ(server.Requests().size(), 1u) << "nothing is sent any more";
    EXPECT_EQ(m_start->m_done, "");
}

// --- The files

FileMetaModel* File(const TestServer& server, const std::string& name, const std::string& content,
                    bool preload = true) {
    FileMetaModel* file = New<FileMetaModel>();
    file->name = name;
    file->url = server.Address("/" + name);
    file->md5 = Md5Hex(AsBytes(content));
    file->version = "1";
    file->preload = preload;
    return file;
}

TEST_F(StartUpPhases, FetchWhatIsNewWithTheTextsFirst) {
    constexpr char kTexts[] = "xx-XX.i18n";
    const Bytes texts = WriteBson({{"ok", "Xx"}});
    const std::string textBytes(texts.begin(), texts.end());
    ScopedValue<std::string> device(Engine::Platform::Info().language, "xx_XX");
    std::atomic<bool> areTextsThere = false;
    const TestServer server([&](const TestRequest& request) {
        const std::string name = Split(request.target, '?')[0];
        return name.ends_with(kTexts) ? TestAnswer{.body = textBytes}
                                      : TestAnswer{.body = name, .isDue = &areTextsThere};
    });
    const Ref<ClientConfigData> config = New<ClientConfigData>();
    for (const char* name : {"a.dat", "b.dat", "../a.dat"})
        config->files.push_back(File(server, name, std::string("/") + name));
    config->files.push_back(File(server, kTexts, textBytes));
    config->files.push_back(File(server, "later.dat", "/later.dat", false));

    ScopedValue<int> onlyFewAtOnce(Engine::Platform::Info().memoryMegabytes, 900);
    EXPECT_EQ(PreloaderState::FindNewFiles(*config).preDownloads[0]->name, kTexts);
    Run(New<PreloaderState>(0.7f, *config));
    EXPECT_TRUE(StepUntil([&] { return FileVersions::FileExists(kTexts); }));
    EXPECT_EQ(I18n::Translate("ok"), "Xx") << "the player reads them from now on";
    areTextsThere = true;
    EXPECT_TRUE(RunsUntil("ACTION_PRELOAD_OK"));
    EXPECT_EQ(m_start->m_texts, "[2/4];[3/4];[4/4];;");
    EXPECT_TRUE(StepUntil([] { return FileVersions::FileExists("later.dat"); }));
    EXPECT_FALSE(Engine::Files::Exists(DataFilePath("a.dat"))) << "a name leads nowhere else";

    FileVersions::Shutdown();
    FileVersions::Initialize();
    const PreloaderState::NewFiles missing = PreloaderState::FindNewFiles(*config);
    ASSERT_EQ(missing.preDownloads.size(), 1u);
    EXPECT_EQ(missing.preDownloads[0]->name, "../a.dat");
    EXPECT_TRUE(missing.bgDownloads.empty());
    config->files[0]->version = "1.1";
    config->files[1]->md5 = "another";
    EXPECT_EQ(PreloaderState::FindNewFiles(*config).preDownloads.size(), 3u);
}

TEST_F(StartUpPhases, KeepNoDamagedFile) {
    std::atomic<int> asked = 0;
    const TestServer server(
        [&](const TestRequest&) { return TestAnswer{.body = asked++ < 2 ? "dam" : "whole"}; });
    const Ref<ClientConfigData> config = New<ClientConfigData>();
    config->files.push_back(File(server, "sample.dat", "whole"));
    Run(New<PreloaderState>(0.7f, *config));
    StepUntil([] { return Popup() != nullptr; });
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(PopupTitle(), "Connection error");
    EXPECT_FALSE(FileVersions::FileExists("sample.dat"));
    Popup()->PressButton();
    EXPECT_TRUE(RunsUntil("ACTION_PRELOAD_OK"));
    EXPECT_TRUE(FileVersions::HashMatch("sample.dat", config->files[0]->md5));
}

TEST_F(StartUpPhases, AskBeforeALargeDownload) {
    for (const int count : {2001, 2000}) {  // some may arrive, which the next round then has
        const TestServer server;
        const Ref<ClientConfigData> config = New<ClientConfigData>();
        for (int i = 0; i < count; ++i)
            config->files.push_back(File(server, std::to_string(i), ""));
        const Ref<PreloaderState> preloader = New<PreloaderState>(0.7f, *config);
        Run(preloader);
        Step(2);
        EXPECT_EQ(preloader->m_popup != nullptr, count > 2000);
        EXPECT_EQ(HttpS::LiveComponents().empty(), count > 2000);
        if (preloader->m_popup) m_player.Tap("Ok");
        EXPECT_FALSE(HttpS::LiveComponents().empty());
        HttpS::ClearAllRequests();
    }
}

// --- The player

TEST_F(StartUpPhases, LogNewPlayersInUnderAMadeUpName) {
    const std::string player = BytesOf(*New<Data::PlayerData>());
    const TestServer server([&](const TestRequest& request) { return Signed(request, player); });
    UseServer(server);
    PersistentData::Init();
    const ScopedValue<std::string> device(Engine::Platform::Info().language, "ru_UA");
    Run(New<AuthenticatePlayerState>(0.1f));
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    const std::vector<TestRequest> requests = server.Requests();
    ASSERT_EQ(requests.size(), 1u);
    const auto* login = DataObject::FromBytes<LoginData>(AsBytes(requests[0].body));
    EXPECT_EQ(login->playerId, "");
    EXPECT_GE(Utf16Length(login->name), 5);
    EXPECT_EQ(login->locale, "ru-RU") << "the nearest language that the game has";
}

/// Another device has played meanwhile, and ended the session in which it was won.
TEST_F(StartUpPhases, SendABattlesResultAgainInTheNewSession) {
    const std::string player = BytesOf(*New<Data::PlayerData>());
    std::atomic<bool> hasSession = false;
    const TestServer server([&](const TestRequest& request) -> TestAnswer {
        if (request.target != "/result")
            hasSession = true;
        else if (!hasSession)
            return {.headers = {{"play_status", "ERROR"}, {"play_error", "SESSION_ERROR"}}};
        return Signed(request, player);
    });
    UseServer(server);
    Settings::playerId = "ada";
    Settings::unsentResult = {{"server", ""}, {"uri", "/result"}, {"method", "POST"}, {"body", Bytes{5}}};
    Run(New<AuthenticatePlayerState>(0.1f));
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    std::string asked;
    for (const TestRequest& request : server.Requests())
        asked += request.target.substr(0, request.target.find('?')) + " ";
    EXPECT_EQ(asked, "/result /v2/auth/login /result /v2/auth/login ")
        << "the last one tells what it brought";
}

/// The lost player's last result makes the game log in twice.
TEST_F(StartUpPhases, MakeOneNewPlayerOfWhoBeginsAnew) {
    const std::string player = BytesOf(*New<Data::PlayerData>());
    std::atomic<bool> isNew = false;
    const TestServer server([&](const TestRequest& request) -> TestAnswer {
        if (request.body.find(LoginData::NEW_PLAYER) != std::string::npos) isNew = true;
        if (isNew) return Signed(request, player);
        const char* error = request.target == "/result" ? "SESSION_ERROR" : "PROGRESS_LOST";
        return {.headers = {{"play_status", "ERROR"}, {"play_error", error}}};
    });
    UseServer(server);
    PersistentData::Init();
    Settings::playerId = "lost";
    Settings::unsentResult = {{"server", ""}, {"uri", "/result"}, {"method", "POST"}, {"body", Bytes{5}}};
    Run(New<AuthenticatePlayerState>(0.1f));
    m_player.Tap("Start over");
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    std::string players;
    for (const TestRequest& request : server.Requests())
        if (request.target != "/result")
            players += DataObject::FromBytes<LoginData>(AsBytes(request.body))->playerId + " ";
    EXPECT_EQ(players, "lost new lost ") << "here the answers don't say who it is";
}

TEST_F(StartUpPhases, FindTheAccountsOfAnEarlierInstallation) {
    std::string backups[3], player = BytesOf(*New<Data::PlayerData>());
    for (int i = 0; i < 3; ++i) {
        auto* backup = New<Data::BackupProfileData>();
        backup->playerId = std::string(1, static_cast<char>('a' + i));
        backup->lastLogin = DateTime::FromUnixMilliseconds(1'000'000'000'000 - i);
        backups[i] = BytesOf(*backup);
    }
    // The server doesn't know "a", and its first answer for "b" is a forgery.
    std::atomic<int> forgeries = 1;
    const TestServer server([&](const TestRequest& request) -> TestAnswer {
        const size_t id = request.target.find("&id=");
        if (id == std::string::npos) return Signed(request, player);
        const char account = request.target[id + 4];
        if (account == 'a')
            return {.headers = {{"play_status", "ERROR"}, {"play_error", "BACKUP_NOT_FOUND"}}};
        if (account == 'b' && forgeries-- > 0)
            return {.body = backups[1], .headers = {{"play_status", "OK"}, {"play_hash", "forged"}}};
        return Signed(request, backups[account - 'a']);
    });
    UseServer(server);
    URL::s_serverKey = "the game's own";
    PersistentData::Init();
    for (const char* id : {"a", "b", "c"}) {
        auto* backup = New<BackupData>();
        backup->playerId = id;
        PersistentData::SaveBackup(*backup);
    }

    const Ref<AuthenticatePlayerState> phase = New<AuthenticatePlayerState>(0.1f);
    Run(phase);
    ASSERT_TRUE(StepUntil([] { return Popup() && Popup()->m_kind != FailurePopup::Kind::Loading; }));
    ASSERT_TRUE(phase->m_profileSelectorPopup);
    Popup()->PressButton();
    const auto& accounts = phase->m_profileSelectorPopup->m_buttons;
    StepUntil([&] {
        return accounts.size() == 3 && !accounts[1]->m_backup->isLoading && !accounts[2]->m_backup->isLoading;
    });
    EXPECT_EQ(accounts[0]->m_backup->playerId, "") << "a new player";
    EXPECT_EQ(accounts[1]->m_backup->playerId, "b") << "the one that was played last";
    m_player.Tap(accounts[1]);
    m_player.Tap("Back");
    m_player.Tap(accounts[1]);
    m_player.Tap("Confirm");
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    EXPECT_EQ(DataObject::FromBytes<LoginData>(AsBytes(server.Requests().back().body))->playerId, "b");
    Settings::playerId = "";
    PersistentData::Init();
    std::string kept;
    for (const BackupProfileData* backup : PersistentData::GetBackups())
        kept += backup->playerId;
    std::ranges::sort(kept);
    EXPECT_EQ(kept, "bc") << "only what the server doesn't know is forgotten";
}

TEST_F(StartUpPhases, OfferTheDevicesOtherAccountsWhenOneIsLost) {
    auto* other = New<Data::BackupProfileData>();
    other->playerId = "other";
    const std::string backup = BytesOf(*other), player = BytesOf(*New<Data::PlayerData>());
    std::atomic<int> logins = 0;
    const TestServer server([&](const TestRequest& request) -> TestAnswer {
        if (request.target.find("&id=") != std::string::npos) return Signed(request, backup);
        if (++logins > 1) return Signed(request, player);
        return {.headers = {{"play_status", "ERROR"}, {"play_error", "PROGRESS_LOST"}}};
    });
    UseServer(server);
    Settings::playerId = "lost";
    PersistentData::Init();
    PersistentData::SaveBackup(*New<BackupData>(*other));
    const Ref<AuthenticatePlayerState> phase = New<AuthenticatePlayerState>(0.1f);
    Run(phase);
    ASSERT_TRUE(StepUntil([&] { return m_player.CanTouch("Continue"); }));
    m_player.Tap("Continue");
    ASSERT_TRUE(phase->m_profileSelectorPopup);
    const auto& accounts = phase->m_profileSelectorPopup->m_buttons;
    ASSERT_EQ(accounts.size(), 2u);
    EXPECT_EQ(accounts[0]->m_backup->playerId, "") << "to begin anew";
    StepUntil([&] { return !accounts[1]->m_backup->isLoading; });
    m_player.Tap(accounts[1]);
    m_player.Tap("Confirm");
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    EXPECT_EQ(DataObject::FromBytes<LoginData>(AsBytes(server.Requests().back().body))->playerId, "other");
}

TEST_F(StartUpPhases, ForgetNobodyWhomOnlyAHostDoesntKnow) {
    const TestServer server([](const TestRequest&) -> TestAnswer {
        return {.headers = {{"play_status", "ERROR"}, {"play_error", "BACKUP_NOT_FOUND"}}};
    });
    UseServer(server);
    PersistentData::Init();
    auto* backup = New<BackupData>();
    backup->playerId = "at home";
    PersistentData::SaveBackup(*backup);
    const Ref<AuthenticatePlayerState> phase = New<AuthenticatePlayerState>(0.1f);
    Run(phase);
    ASSERT_TRUE(StepUntil([&] { return phase->m_profileSelectorPopup != nullptr; }));
    EXPECT_TRUE(StepUntil([&] { return phase->m_profileSelectorPopup->m_buttons.size() == 1; }));
    PersistentData::Init();
    EXPECT_EQ(PersistentData::GetBackups().size(), 1u);
}

TEST_F(StartUpPhases, AskWhoPlaysWhereTheServerKnowsSeveral) {
    const std::string player = BytesOf(*New<Data::PlayerData>());
    std::map<std::string, std::string> backups;
    for (const char* id : {"ada", "bela"}) {
        auto* backup = New<Data::BackupProfileData>();
        backup->playerId = id;
        backups[id] = BytesOf(*backup);
    }
    std::atomic<int> logins = 0;
    const TestServer server([&](const TestRequest& request) -> TestAnswer {
        for (const auto& [id, backup] : backups)
            if (request.target.find("&id=" + id) != std::string::npos) return Signed(request, backup);
        if (++logins > 1) return Signed(request, player);
        return {.body = "ada,bela", .headers = {{"play_status", "ERROR"}, {"play_error", "PLAYER_UNKNOWN"}}};
    });
    UseServer(server);
    PersistentData::Init();
    const Ref<AuthenticatePlayerState> phase = New<AuthenticatePlayerState>(0.1f);
    Run(phase);
    ASSERT_TRUE(StepUntil([&] { return phase->m_profileSelectorPopup != nullptr; }));
    const auto& accounts = phase->m_profileSelectorPopup->m_buttons;
    ASSERT_EQ(accounts.size(), 3u);
    EXPECT_EQ(accounts[0]->m_backup->playerId, "") << "to begin anew";
    const auto hers =
        std::ranges::find(accounts, "bela", [](const auto& each) { return each->m_backup->playerId; });
    ASSERT_NE(hers, accounts.end());
    StepUntil([&] { return !(*hers)->m_backup->isLoading; });
    m_player.Tap(*hers);
    m_player.Tap("Confirm");
    EXPECT_TRUE(RunsUntil("ACTION_AUTHENTICATION_OK"));
    EXPECT_EQ(DataObject::FromBytes<LoginData>(AsBytes(server.Requests().back().body))->playerId, "bela");
    EXPECT_EQ(PersistentData::GetBackups().size(), 1u) << "to change to the other one later";
}

// --- The definitions

class MetagameSync : public StartUpPhases {
  protected:
    void SetUp() override {
        StartUpPhases::SetUp();
        GameManager::m_ftueManager = New<FtueManager>();
        m_playerData->configHash = "known";
        m_playerData->rank = 1;
        SyncMetagameState::m_meta = Season(1);
    }
    void TearDown() override {
        SyncMetagameState::m_meta = nullptr;
        m_playerData = nullptr;
        GameManager::Shutdown();
        LoginState::m_startUpSequenceCompleted = false;
        StartUpPhases::TearDown();
    }
    static Data::MetaDataObject* Season(int number) {
        auto* meta = New<Data::MetaDataObject>();
        meta->checkSum = "known";
        meta->seasonData = New<Data::SeasonConfigDataObject>();
        meta->seasonData->seasonNumber = number;
        return meta;
    }
    static bool Asks(const TestRequest& request, std::string_view path) {
        return request.target.starts_with(std::string(path) + "?");
    }

    const std::string m_noEvents = BytesOf(*New<Data::EventListDataObject>());
    Ref<Data::PlayerData> m_playerData = New<Data::PlayerData>();
};

TEST_F(MetagameSync, PreparesTheFirstBattle) {
    auto* match = New<Data::FirstMatchMeta>();
    for (Ref<Data::PremadeLevelData>* side : {&match->levelA, &match->levelB}) {
        *side = New<Data::PremadeLevelData>();
        (*side)->level = New<Data::LevelMeta>();
    }
    match->levelA->level->storageKey = "left";  // its groups are in a file
    const std::string levels = BytesOf(*match);
    const TestServer server([&](const TestRequest& request) {
        if (request.target.starts_with("/left")) return TestAnswer{.body = "army"};
        return Signed(request, Asks(request, "/v1/match/show") ? levels : m_noEvents);
    });
    UseServer(server);
    Config::m_serverUrls->AddUrl(ServerUrls::LEVEL_S3, server.Address(""));
    GameManager::m_ftueManager->m_nextFtueStep = FtueSteps::massBattle;
    Run(New<SyncMetagameState>(0.25f, m_playerData));
    EXPECT_TRUE(RunsUntil("ACTION_METAGAME_OK"));
    const Data::FirstMatchMeta* known = GameManager::m_ftueManager->m_firstMatchMeta;
    ASSERT_TRUE(known && known->levelA && known->levelB);
    const auto* left = dynamic_cast<const Data::LevelData*>(known->levelA->level.Get());
    ASSERT_TRUE(left);
    EXPECT_EQ(std::string(left->data->begin(), left->data->end()), "army");
}

TEST_F(MetagameSync, FillsTheLeaderboardsOfTheRaid) {
    auto* entries = New<Data::GlobalRaidLeaderBoardEntries>();
    for (const char* id : {"best", "second", "best"}) {
        auto* entry = New<Data::PlayerRaidData::ResultsData>();
        entry->playerId = id;
        entry->tries = static_cast<int>(entries->data.size());
        entries->data.push_back(entry);
    }
    const std::string leaderboard = BytesOf(*entries);
    const TestServer server([&](const TestRequest& request) {
        return Signed(request,
                      Asks(request, "/v1/global-raid/topDamagesLeaderboard") ? leaderboard : m_noEvents);
    });
    UseServer(server);
    const Ref<Data::GlobalRaidData> raid = m_playerData->globalRaidData = New<Data::GlobalRaidData>();
    raid->raidEncounter = New<Data::GlobalRaidEncounterData>();
    raid->playerRaid = New<Data::PlayerRaidData>();
    raid->raid = New<Data::Raid>();
    Run(New<SyncMetagameState>(0.25f, m_playerData));
    EXPECT_TRUE(RunsUntil("ACTION_METAGAME_OK"));
    const auto& participants = raid->playerRaid->participants;
    EXPECT_TRUE(StepUntil([&] { return participants.Count() == 2; }));
    EXPECT_EQ(participants.ItemAt(0).key, "best");
    EXPECT_EQ(participants.ItemAt(0).value->tries, 2) << "the later entry of a player counts";
    EXPECT_TRUE(raid->playerRaid->topTries.IsEmpty());
}

TEST_F(MetagameSync, StartsAnewWithANewSeason) {
    const TestServer server([&](const TestRequest& request) { return Signed(request, m_noEvents); });
    UseServer(server);
    const struct {
        bool isReturn;
        int rank, newSeason;
        bool startsAnew;
    } cases[] = {{true, 1, 2, true}, {true, 1, 1, false}, {true, 0, 2, false}, {false, 1, 2, false}};
    for (const auto& expected : cases) {
        GameManager::SetMetagame(*Season(1));
        SyncMetagameState::m_meta = Season(expected.newSeason);
        LoginState::m_startUpSequenceCompleted = expected.isReturn;
        m_playerData->rank = expected.rank;
        m_loggingGame->m_log.clear();
        Run(New<SyncMetagameState>(0.25f, m_playerData));
        Step(2);
        EXPECT_EQ(m_loggingGame->m_log, expected.startsAnew ? "restart " : "");
        EXPECT_EQ(GameConfig::m_seasonConfig->seasonNumber, expected.startsAnew ? 1 : expected.newSeason);
    }
}

}  // namespace
}  // namespace Brindlemark
