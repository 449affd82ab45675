#include "meta/startup/StartUpPhases.h"

#include <utility>

#include "base/Log.h"
#include "base/Numbers.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Config.h"
#include "data/Player.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "framework/NameGenerator.h"
#include "net/PersistentData.h"
#include "net/Requests.h"
#include "net/UnsentResult.h"

namespace Brindlemark {

using namespace Corbeline;

void StartUpPhase::Report(const char* progressKey, float part) {
    m_parentState->CallAction(progressKey, part * m_maxProgress);
}

void StartUpPhase::ReportAnswer(const char* progressKey, float partBefore) {
    if (!m_request || m_request->canRemove) return;
    const int64_t byteCount = m_request->request->DownloadedBytes();
    if (byteCount <= m_lastByteCount) return;
    m_lastByteCount = byteCount;
    Report(progressKey, partBefore + (1 - partBefore) * m_request->request->Progress());
}

void StartUpPhase::Finish(const char* progressKey, const char* doneAction, const Any& result) {
    const Ref<State> start = m_parentState;
    start->CallAction(progressKey, m_maxProgress);
    start->CallAction(doneAction, result);
}

// --- The version

static constexpr float kPartForAsking = 0.5f;

void CheckClientVersionState::Enter() {
    StartUpPhase::Enter();
    m_request = ClientConfigData::GetFromServer({{this, &CheckClientVersionState::ProcessResponse}});
    Report(StartUpState::CLIENT_VERSION_PROGRESS, kPartForAsking);
}

void CheckClientVersionState::Execute() {
    StartUpPhase::Execute();
    ReportAnswer(StartUpState::CLIENT_VERSION_PROGRESS, kPartForAsking);
}

void CheckClientVersionState::ProcessResponse(HttpC* c) {
    if (IsRetired()) return;
    auto* config = DataObject::FromBytes<ClientConfigData>(c->request->Body());
    if (!config) return GenericFailureCallback(c);
    config->receivedAt = c->request->AnsweredAt();
    if (IsNewerVersion(config->minimumClientVersion, Engine::Platform::Info().applicationVersion)) {
        m_popup = New<UIPopupOldClientVersion>(
            this, Delegate<void()>(this, &CheckClientVersionState::OldVersionPopupHandler));
        return;
    }
    LogInfo("Start: the server accepts this version");
    Finish(StartUpState::CLIENT_VERSION_PROGRESS, StartUpState::ACTION_CLIENT_VERSION_OK, config);
}

/// The popup stays, for those who come back from the store without the new version.
void CheckClientVersionState::OldVersionPopupHandler() {
    HttpS::StopQueue();
    const std::string& page = Config::m_config->STORE_ID;
    if (page.empty()) return Engine::Sdk::android->OpenStorePage();
    Engine::Platform::OpenAddress(page);
}

void CheckClientVersionState::Exit() {
    if (m_popup) m_popup->Destroy();
    m_popup = nullptr;
    StartUpPhase::Exit();
}

// --- The player

/// A new start has the texts loaded anew.
void AuthenticatePlayerState::Enter() {
    StartUpPhase::Enter();
    if (!LanguageManager::m_initialized) LanguageManager::Initialize(true);
}

void AuthenticatePlayerState::Execute() {
    StartUpPhase::Execute();
    if (!m_loginInitiated) {
        if (!Settings::playerId.Get().empty()) {
            PlayerLogin();
        } else if (!m_backupsChecked && PersistentData::BackupsLoaded()) {
            m_backupsChecked = true;
            CheckBackups();
        }
    }
    ReportAnswer(StartUpState::AUTHENTICATION_PROGRESS, 0);
}

void AuthenticatePlayerState::CheckBackups() {
    const std::vector<Ref<Profile>> accounts = PersistentData::GetBackups();
    accounts.empty() ? PlayerLogin() : ChooseAmong(accounts);
}

void AuthenticatePlayerState::ChooseAmong(const std::vector<Ref<Profile>>& accounts) {
    Profile* newPlayer = New<Profile>();
    newPlayer->name = Settings::playerName;
    std::vector<Ref<Profile>> profiles{newPlayer};
    profiles.insert(profiles.end(), accounts.begin(), accounts.end());
    m_profileSelectorPopup = New<UISelectBackupPopup>(
        this, profiles, Delegate<void(Profile*)>(this, &AuthenticatePlayerState::BackupConfirmed));
}

void AuthenticatePlayerState::BackupConfirmed(Profile* profile) {
    CloseProfileSelector();
    Settings::playerId = profile->playerId;
    Settings::playerName = profile->name;
    m_isNewPlayer = profile->playerId.empty();
    PlayerLogin();
}

void AuthenticatePlayerState::CloseProfileSelector() {
    if (m_profileSelectorPopup) m_profileSelectorPopup->Destroy();
    m_profileSelectorPopup = nullptr;
}

static std::string PlayerName() {
    constexpr int kOrder = 3, kMinLength = 5;
    const std::string name = Settings::playerName;
    if (name.empty()) return New<MarkovNameGenerator>(SeedNames::names, kOrder, kMinLength)->NextName();
    Settings::hasExistingAccounts = true;
    return name;
}

void AuthenticatePlayerState::PlayerLogin() {
    if (IsRetired()) return;
    m_loginInitiated = true;
    // The login ends a battle without a result as one that was left.
    if (!UnsentResult::SendAgain({this, &AuthenticatePlayerState::SendLogin})) SendLogin();
}

void AuthenticatePlayerState::SendLogin() {
    if (IsRetired()) return;
    LoginData* login = New<LoginData>();
    login->playerId = m_isNewPlayer ? LoginData::NEW_PLAYER : Settings::playerId.Get();
    login->sessionId = Settings::SessionOf(Settings::playerId);
    login->name = PlayerName();
    login->locale = I18n::GetLocale();  // the server's texts go with the game's
    login->clientVersion = Engine::Platform::Info().applicationVersion;
    login->background = LoginState::m_startUpSequenceCompleted;
    login->localTime = DateTime::Now();
    login->clientInfo = New<ClientInfoModel>();
    m_request = login->SendToServer({.ok = {this, &AuthenticatePlayerState::ProcessResponse},
                                     .error = {this, &AuthenticatePlayerState::LoginRefused}});
}

void AuthenticatePlayerState::ProcessResponse(HttpC* c) {
    if (IsRetired()) return;
    const Ref<Data::PlayerData> player = DataObject::FromBytes<Data::PlayerData>(c->request->Body());
    if (!player) return GenericFailureCallback(c);
    LoginGame::Current().ProcessAuthenticationResponse(c);
    m_isNewPlayer = false;  // else another login would make one more
    // A result that needed this session changes what the player has, so that is asked again.
    if (!std::exchange(m_isLoggedIn, true) &&
        UnsentResult::SendAgain({this, &AuthenticatePlayerState::SendLogin}))
        return;
    LogInfo("Start: logged in as " + player->name);
    Finish(StartUpState::AUTHENTICATION_PROGRESS, StartUpState::ACTION_AUTHENTICATION_OK);
}

/// What was kept of the player can't be read any more, or several have played. How to go on is up to them.
void AuthenticatePlayerState::LoginRefused(const Any& error) {
    const HttpC* request = error.As<HttpC>();
    if (!request) return ErrorHandler::Restart();
    if (IsRetired()) return;
    const std::string_view text = request->request->Text();
    if (request->request->Header("play_error") == "PLAYER_UNKNOWN") return ChooseAccount(text);
    const Delegate<void()> beginAnew(this, &AuthenticatePlayerState::BeginAnew);
    const std::optional<int64_t> copy = ParseInt64(text);
    if (!copy) {
        const bool areOthers = !PersistentData::GetBackups().empty();
        const UINoticePopup::Notice notice{
            "progress_lost_title",
            {areOthers ? "progress_lost_text_others" : "progress_lost_text_no_copy"},
            areOthers ? "Continue" : "progress_lost_begin"};
        const Delegate<void()> choose(this, &AuthenticatePlayerState::ChooseOther);
        m_lostProgressPopup = New<UINoticePopup>(this, notice, areOthers ? choose : beginAnew);
        return;
    }
    const DateTime time = DateTime::FromUnixMilliseconds(*copy).ToLocal();
    const std::string date =
        I18n::Translate("date_format", {IntText(time.Day()), IntText(time.Month()), IntText(time.Year())});
    m_lostProgressPopup = New<UIConfirmationPopup>(
        this, beginAnew, Delegate<void()>(this, &AuthenticatePlayerState::RestoreProgress),
        "progress_lost_title", I18n::Translate("progress_lost_text", {date + " " + time.Format("HH:mm")}),
        "RootContainer", "progress_lost_go_on", false, "progress_lost_begin");
}

/// From then on they are accounts of this device, so the player can change to another one later.
void AuthenticatePlayerState::ChooseAccount(std::string_view ids) {
    std::vector<Ref<Profile>> accounts;
    for (const std::string& id : Split(ids, ',')) {
        const Ref<BackupData> account = New<BackupData>();
        account->playerId = id;
        PersistentData::SaveBackup(*account);
        accounts.emplace_back(New<Profile>(*account));
    }
    ChooseAmong(accounts);
}

void AuthenticatePlayerState::RestoreProgress() {
    CloseLostProgressPopup();
    LoginData* login = New<LoginData>();
    login->playerId = Settings::playerId;
    login->RestoreProgress({{this, &AuthenticatePlayerState::PlayerLogin}});
}

void AuthenticatePlayerState::ChooseOther() {
    CloseLostProgressPopup();
    CheckBackups();
}

void AuthenticatePlayerState::BeginAnew() {
    CloseLostProgressPopup();
    m_isNewPlayer = true;
    PlayerLogin();
}

void AuthenticatePlayerState::CloseLostProgressPopup() {
    if (m_lostProgressPopup) m_lostProgressPopup->Destroy();
    m_lostProgressPopup = nullptr;
}

void AuthenticatePlayerState::Exit() {
    CloseProfileSelector();
    CloseLostProgressPopup();
    StartUpPhase::Exit();
}

}  // namespace Brindlemark
