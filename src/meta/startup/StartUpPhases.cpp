#include "meta/startup/StartUpPhases.h"

#include "app/GameManager.h"
#include "app/Settings.h"
#include "base/Log.h"
#include "content/Downloads.h"
#include "content/LanguageManager.h"
#include "data/Account.h"
#include "data/Events.h"
#include "data/FileVersions.h"
#include "data/Player.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "engine/WebRequest.h"
#include "framework/NameGenerator.h"
#include "net/FailureManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Brindlemark {

using namespace Corbeline;

void StartUpPhase::Execute() {
    State::Execute();
    if (!std::exchange(m_isRunning, true)) Run();
}

void StartUpPhase::Report(const char* progressKey, float part) {
    m_parentState->CallAction(progressKey, part * m_maxProgress);
}

void StartUpPhase::Finish(const char* progressKey, const char* doneAction, const Any& result) {
    const Ref<State> start = m_parentState;
    start->CallAction(progressKey, m_maxProgress);
    start->CallAction(doneAction, result);
}

// --- The version

void CheckClientVersionState::Run() {
    POST(EndpointURL(ServerUrls::CLIENT_AUTH), New<ClientInfoModel>()->ToBSON(),
         {this, &CheckClientVersionState::OnAnswer});
    Report(StartUpState::CLIENT_VERSION_PROGRESS, 0.5f);
}

static void OpenStorePage() {
    Engine::Sdk::android->OpenStorePage();
}

/// Leaves the player nothing but the way to the store.
static void AskForUpdate() {
    HttpS::StopQueue();
    FailureManager::m_handler->ShowMessage(
        &OpenStorePage,
        {"New version available!",
         "You're running an old version of the game. Please update your game from the store.", "Update"});
}

void CheckClientVersionState::OnAnswer(HttpC* c) {
    if (IsRetired()) return;
    auto* config = DataObject::FromBytes<ClientConfigData>(c->request->Body());
    if (!config) return GenericFailureCallback(c);
    if (IsNewerVersion(config->minimumClientVersion, Engine::Platform::Info().applicationVersion)) {
        LogInfo("Start: the server wants version " + config->minimumClientVersion);
        return AskForUpdate();
    }
    LogInfo("Start: the server accepts this version");
    Finish(StartUpState::CLIENT_VERSION_PROGRESS, StartUpState::ACTION_CLIENT_VERSION_OK, config);
}

// --- The files

void PreloaderState::Construct(float maxProgress, const ClientConfigData& config) {
    StartUpPhase::Construct(maxProgress);
    for (const Ref<FileMetaModel>& file : config.files) {
        const bool isNew = FileVersions::VersionIsNewer(file->version, file->name);
        if (!isNew && FileVersions::HashMatch(file->name, file->md5)) continue;
        (file->preload ? m_preDownloads : m_bgDownloads).push_back(file);
    }
}

void PreloaderState::Run() {
    BackgroundDownloader::StartDownloads(m_bgDownloads);
    for (FileMetaModel* file : m_preDownloads)
        FetchFile(file, {this, &PreloaderState::OnFile});
    if (m_preDownloads.empty()) Complete();
}

void PreloaderState::OnFile(FileMetaModel* file) {
    if (IsRetired()) return;
    DownloadHandler::HandleFile(file);
    const size_t count = m_preDownloads.size();
    if (++m_succeedCount == count) return Complete();
    Report(StartUpState::PRELOAD_PROGRESS, static_cast<float>(m_succeedCount) / static_cast<float>(count));
    m_parentState->CallAction(StartUpState::PRELOAD_TEXT,
                              "[" + std::to_string(m_succeedCount + 1) + "/" + std::to_string(count) + "]");
}

void PreloaderState::Complete() {
    FileVersions::SaveToDisk();
    LogInfo("Start: new files: " + std::to_string(m_succeedCount));
    if (m_succeedCount > 0) LanguageManager::Initialize(false);
    m_parentState->CallAction(StartUpState::PRELOAD_TEXT, std::string());
    Finish(StartUpState::PRELOAD_PROGRESS, StartUpState::ACTION_PRELOAD_OK);
}

// --- The player

static std::string PlayerName() {
    constexpr int kOrder = 3, kMinLength = 5;
    const std::string name = Settings::playerName;
    if (name.empty()) return New<MarkovNameGenerator>(SeedNames::names, kOrder, kMinLength)->NextName();
    Settings::hasExistingAccounts = true;
    return name;
}

void AuthenticatePlayerState::Run() {
    const std::string language = Settings::language;
    LoginData* login = New<LoginData>();
    login->playerId = Settings::playerId;
    login->name = PlayerName();
    login->locale = language.empty() ? LanguageManager::DEFAULT_FALL_BACK_LANGUAGE : language;
    login->clientVersion = Engine::Platform::Info().applicationVersion;
    login->background = LoginState::m_startUpSequenceCompleted;
    login->localTime = DateTime::Now();
    login->clientInfo = New<ClientInfoModel>();
    POST(EndpointURL(ServerUrls::PLAYER_LOGIN), login->ToBSON(), {this, &AuthenticatePlayerState::OnAnswer},
         {.tag = "Login"});
}

void AuthenticatePlayerState::OnAnswer(HttpC* c) {
    if (IsRetired()) return;
    const Ref<Data::PlayerData> player = DataObject::FromBytes<Data::PlayerData>(c->request->Body());
    if (!player) return GenericFailureCallback(c);
    LoginGame::Current().ProcessAuthenticationResponse(c);
    LogInfo("Start: logged in as " + player->name);
    Finish(StartUpState::AUTHENTICATION_PROGRESS, StartUpState::ACTION_AUTHENTICATION_OK);
}

// --- The definitions

void SyncMetagameState::Construct(float maxProgress, std::string configHash) {
    StartUpPhase::Construct(maxProgress);
    m_configHash = std::move(configHash);
}

void SyncMetagameState::Run() {
    GET(EndpointURL(ServerUrls::GET_EVENT_DATAS), {this, &SyncMetagameState::OnEvents},
        {.tag = "resource", .queueTags = {"resource", "skirmish"}});
    if (!m_meta) m_meta = Data::MetaDataObject::Load(m_configHash);
    if (m_meta && m_meta->checkSum == m_configHash) {
        LogInfo("Start: the device has the server's definitions");
        return OnMetagame(m_meta);
    }
    LogInfo("Start: fetching the server's definitions");
    m_request = Data::MetaDataObject::GetFromServer({this, &SyncMetagameState::OnMetagame}, m_configHash);
}

void SyncMetagameState::OnEvents(HttpC* c) {
    if (IsRetired()) return;
    const Ref<Data::EventListDataObject> events =
        DataObject::FromBytes<Data::EventListDataObject>(c->request->Body());
    if (!events) return GenericFailureCallback(c);
    if (!events->events.empty()) LogMissing("events in the game");
    m_eventOk = true;
    FinishWhenComplete();
}

void SyncMetagameState::OnMetagame(Data::MetaDataObject* meta) {
    if (IsRetired()) return;
    if (!meta) return GenericFailureCallback(m_request);
    m_meta = meta;
    GameManager::SetMetagame(*meta);
    if (!LanguageManager::m_initialized) LanguageManager::Initialize(true);
    m_metadataLoaded = true;
    FinishWhenComplete();
}

void SyncMetagameState::FinishWhenComplete() {
    if (m_metadataLoaded && m_eventOk)
        Finish(StartUpState::METAGAME_PROGRESS, StartUpState::ACTION_METAGAME_OK);
}

}  // namespace Brindlemark
