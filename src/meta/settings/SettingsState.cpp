#include "meta/settings/SettingsState.h"

#include "base/Numbers.h"
#include "battle/modes/BattleFight.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/SoundManager.h"
#include "data/LobbyChoice.h"
#include "engine/Platform.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/SoundS.h"
#include "framework/TouchAreaS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/NameChange.h"
#include "meta/settings/ProfilePopups.h"
#include "meta/settings/SettingsContainer.h"
#include "meta/settings/SocialLinks.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/PopupFrames.h"
#include "net/FacebookManager.h"
#include "net/PersistentData.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::FacebookManager;

namespace {

constexpr const char *kOpenSound = "/UIButtonGeneral", *kSwitchSound = "/UIButtonSmall",
                     *kCloseSound = "/UIButtonClose";

const BattleFight* CurrentFight() {
    return Main::m_currentGame->GetActiveStateOfType<BattleFight>();
}

void LetSoundsPlay() {
    SoundS::m_canPlaySounds = true;
    SoundS::MuteMixer(false);
}

}  // namespace

void SettingsState::Construct(const IBmState& shared) {
    BmState::Construct(shared);
    const auto on = [this](const char* key, auto handler) { SetAction(key, {this, handler}); };
    on(ACTION_EXIT, &SettingsState::Close);
    on(Actions::BACK, &SettingsState::Close);
    on(ACTION_MUSIC_ON, &SettingsState::MusicOn);
    on(ACTION_MUSIC_OFF, &SettingsState::MusicOff);
    on(ACTION_SFX_ON, &SettingsState::SfxOn);
    on(ACTION_SFX_OFF, &SettingsState::SfxOff);
    on(ACTION_CHANGE_PLAYER_NAME, &SettingsState::ChangePlayerName);
    on(ACTION_SWITCH_UI, &SettingsState::ChangeLobby);
    on(ACTION_FACEBOOK, &SettingsState::ChangeFacebook);
    on(ACTION_ACCOUNT_CHANGE, &SettingsState::ChooseAccount);
    on(UISelectBackupPopup::ACTION_CLOSE, [this] {
        SoundManager::PlayUISound(kCloseSound);
        GiveUp();
        CloseProfiles();
    });
    UIMenuSocialState::SetActions(this);
    on(ACTION_ENTER_LANGUAGE_SELECTION, &SettingsState::ShowLanguages);
    on(ACTION_LANGUAGE_SELECTED, &SettingsState::ChooseLanguage);
    on(ACTION_LANGUAGE_MENU_CLOSED, &SettingsState::HideLanguages);
}

void SettingsState::Enter() {
    BmState::Enter();
    m_settings = New<UISettingsContainer>(this);
    SoundManager::PlayUISound(kOpenSound);
    SetPaused(true);
    // A popup that has taken all touches, such as one about the connection, lies over them.
    if (TouchAreaS::GetTouchCameraFilter() && !TouchAreaS::HasOverrideCameraFilter())
        m_settings->TakeTouches();
}

void SettingsState::Execute() {
    BmState::Execute();
    const bool isAllSent =
        HttpS::LiveComponents().empty() && RequestBundleManager::RequestsCurrentlyBundled() == 0;
    if (m_whenAllIsSent && isAllSent) std::exchange(m_whenAllIsSent, nullptr)();
}

void SettingsState::Close() {
    m_stateMachine->Destroy();
}

void SettingsState::Exit() {
    BmState::Exit();
    SoundManager::PlayUISound(kCloseSound);
    GiveUp();
    HideProgress();
    if (m_backupPopup) m_backupPopup->Destroy();
    m_settings->Destroy();
    SetPaused(false);
}

void SettingsState::SetPaused(bool paused) {
    BattleFight::Pause(m_parentState, paused);
    EventS::SendEventImmidiately(BackgroundScrollerRight::EVENT_SOURCE,
                                 BackgroundScrollerRight::EVENT_PAUSE_EFFECTS, paused);
    paused ? RenderTextureManager::SwitchMainCameraToRenderTexture()
           : RenderTextureManager::SwitchRenderTextureToMainCamera();
}

// --- Sound

void SettingsState::MusicOn() {
    if (!Settings::muteMusic) return;
    Settings::muteMusic = false;
    LetSoundsPlay();
    if (const BattleFight* fight = CurrentFight()) {
        if (fight->m_started) SoundManager::PlayBattleMusic();
    } else if (Lobby::Current()) {
        SoundManager::PlayMusic(0);
    }
    SoundManager::PlayUISound(kSwitchSound);
}

void SettingsState::MusicOff() {
    if (Settings::muteMusic) return;
    Settings::muteMusic = true;
    SoundManager::StopMusic();
    SoundManager::StopBattleMusic();
    if (Settings::muteSound) {
        SoundS::m_canPlaySounds = false;
        SoundS::MuteMixer(true);
    }
    SoundManager::PlayUISound(kCloseSound);
}

void SettingsState::SfxOn() {
    if (!Settings::muteSound) return;
    Settings::muteSound = false;
    LetSoundsPlay();
    if (const BattleFight* fight = CurrentFight()) {
        fight->m_started ? SoundManager::PlayBattleSounds() : SoundManager::PlayBattleAmbient();
    } else if (Lobby::Current()) {
        SoundManager::PlayAmbientNoise();
    }
    SoundManager::PlayUISound(kSwitchSound);
}

void SettingsState::SfxOff() {
    if (Settings::muteSound) return;
    Settings::muteSound = true;
    SoundManager::StopAmbientNoise();
    SoundManager::StopBattleAmbient();
    SoundManager::StopBattleSounds();
    if (Settings::muteMusic) SoundS::m_canPlaySounds = false;
}

// --- Language

void SettingsState::ShowLanguages(const Any& locale) {
    m_settings->CreateLanguageContent(locale.Get<std::string>());
    SoundManager::PlayUISound(kOpenSound);
}

void SettingsState::HideLanguages() {
    m_settings->CreateNormalContent();
    SoundManager::PlayUISound(kCloseSound);
}

void SettingsState::ChooseLanguage(const Any& locale) {
    const std::string chosen = locale.Get<std::string>();
    if (chosen == Corbeline::LanguageManager::CurrentlyUsedLocale()) return;
    SoundManager::PlayUISound(kSwitchSound);
    m_settings->SetLanguageActive(chosen);
    Corbeline::LanguageManager::SetLocale(chosen);
    // What is on the screen keeps its texts, so the game begins anew; but nobody loses a battle for it.
    if (!CurrentFight()) Main::m_currentGame->Login(true);
}

// --- The lobby

bool SettingsState::MayChangeLobby() const {
    return Data::LobbyChoice::IsFree(*m_playerData) && !CurrentFight();
}

void SettingsState::ChangeLobby() {
    const bool isSecond = Settings::isChinaUI;
    auto* popup =
        New<UIFramedPopup>(this, PopupSize::NOTICE,
                           I18n::Translate(isSecond ? "switch_2_old_ui_header" : "restart_required_header"),
                           UIConfig::StoneMaterial());
    if (isSecond) popup->AddText(I18n::Translate("switch_2_old_ui_message"));
    popup->AddText(I18n::Translate("restart_required_message"));
    popup->AddButton(I18n::Translate("button_cancel"), {popup, &UIFramedPopup::Close},
                     ButtonColorScheme::Gray);
    popup->AddButton(I18n::Translate("button_restart"),
                     {this, [this, popup, isSecond] {
                          popup->Close();
                          Data::LobbyChoice::SendToServer(
                              isSecond ? "old" : "new",
                              Awaited(this, {this, [] { Main::m_currentGame->Login(true); }}));
                      }});
    popup->Open();
}

// --- Accounts

bool SettingsState::MayChangeAccount() const {
    return !CurrentFight();
}

void SettingsState::ChangeFacebook() {
    SoundManager::PlayUISound(kOpenSound);
    if (m_processingPopup) return;
    ShowProgress();
    const Delegate<void()> done(this, &SettingsState::FacebookChanged);
    if (FacebookManager::IsLinked())
        FacebookManager::Logout(done);
    else
        FacebookManager::Login(done, {this, &SettingsState::ChooseAccountForFB});
}

void SettingsState::FacebookChanged() {
    if (IsRetired()) return;
    HideProgress();
    m_settings->ShowFacebook();
}

/// The network's account belongs to the other one. This device may know more of them.
void SettingsState::ChooseAccountForFB(Profile* other) {
    HideProgress();
    const std::string linked = other->playerId;
    const auto chosen = [this, linked](Profile* profile) {
        CloseProfiles();
        ShowProgress();
        if (profile->playerId == m_playerData->playerId) return FacebookManager::KeepCurrentPlayer();
        const Delegate<void()> begin{this, [this, profile = Ref(profile)] { BeginAs(*profile); }};
        if (profile->playerId == linked)
            return CallWhenAllIsSent({this, [begin] { FacebookManager::SwitchToOtherPlayer(begin); }});
        FacebookManager::Cancel();
        CallWhenAllIsSent(begin);
    };
    std::vector<Ref<Profile>> profiles{other, Data::BackupProfileData::Of(*m_playerData)};
    std::ranges::copy_if(Corbeline::PersistentData::GetBackups(), std::back_inserter(profiles),
                         [&](const Profile* known) { return known->playerId != linked; });
    OpenProfiles(std::move(profiles), {this, chosen}, false);
}

void SettingsState::ChooseAccount() {
    SoundManager::PlayUISound(kOpenSound);
    std::vector<Ref<Profile>> profiles = Corbeline::PersistentData::GetBackups();
    profiles.emplace_back(Data::BackupProfileData::Of(*m_playerData));
    auto* newPlayer = New<Data::BackupProfileData>();
    newPlayer->playerId = Corbeline::LoginData::NEW_PLAYER;
    profiles.emplace_back(newPlayer);
    const auto chosen = [this](Profile* profile) {
        CloseProfiles();
        if (profile->playerId == m_playerData->playerId) return;
        ShowProgress();
        CallWhenAllIsSent({this, [this, profile = Ref(profile)] { BeginAs(*profile); }});
    };
    OpenProfiles(std::move(profiles), {this, chosen}, true);
}

void SettingsState::OpenProfiles(std::vector<Ref<Profile>> profiles, Delegate<void(Profile*)> chosen,
                                 bool canDelete) {
    m_settings->Hide();
    m_backupPopup =
        New<UISelectBackupPopup>(this, std::move(profiles), std::move(chosen),
                                 ProfileChoice{.hasCloseButton = true, .hasDeleteButtons = canDelete});
    AddKeyToAction(UISelectBackupPopup::ACTION_CLOSE, Actions::BACK);
}

void SettingsState::CloseProfiles() {
    if (m_backupPopup) m_backupPopup->Destroy();
    m_settings->Show();
    SetAction(Actions::BACK, {this, &SettingsState::Close});
}

void SettingsState::ShowProgress() {
    auto* popup = New<UIFramedPopup>(this, PopupSize::NOTICE, I18n::Translate("Processing request"),
                                     UIConfig::StoneMaterial());
    popup->AddText(I18n::Translate("Processing..."));
    Add<UILoadingCircle>(popup->m_content.Get(), {.height = 0.08 * RelativeTo::ScreenShortest});
    popup->SetCloseAction({this, &SettingsState::GiveUp});
    popup->Open("");
    m_processingPopup = popup;
}

void SettingsState::HideProgress() {
    if (m_processingPopup) m_processingPopup->Destroy();
    m_processingPopup = nullptr;
}

void SettingsState::GiveUp() {
    FacebookManager::Cancel();
    m_whenAllIsSent = {};
}

void SettingsState::CallWhenAllIsSent(Delegate<void()> next) {
    m_inventory->m_armySlots->SendChangesToServer();
    m_whenAllIsSent = std::move(next);
}

/// The id comes last: if the game is killed before that, it is still the first player's.
void SettingsState::BeginAs(const Profile& account) {
    Settings::ResetAllNotifications();
    Settings::persistentFunnelEvents = "";
    Settings::playerName = account.name;
    Settings::playerId = account.playerId;
    Main::m_currentGame->Login(true);
}

// --- The support

/// The keys are those of its form.
OrderedMap<std::string, std::string> SettingsState::GetSupportInfoDict(const Data::PlayerData& player) {
    const Engine::PlatformInfo& device = Engine::Platform::Info();
    OrderedMap<std::string, std::string> info;
    info.Set("360005984539", Settings::playerId);
    info.Set("360005946700", player.tag);
    info.Set("360005946860", Settings::playerName);
    info.Set("360005984579", IntText(device.memoryMegabytes) + "MB");
    info.Set("360005947020", IntText(Engine::Platform::AllocatedMegabytes()) + "MB");
    info.Set("360005984599", device.model);
    info.Set("360005947180", player.locale);
    return info;
}

// --- The player's name

const char* SettingsState::NameChangeObstacle() const {
    if (dynamic_cast<BattleFight*>(m_parentState.Get()))
        return "settings_cant_change_name_during_battles_floater";
    if (!GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::giveGemsToPlayer))
        return "settings_cant_change_name_during_ftue";
    return nullptr;
}

void SettingsState::ChangePlayerName() {
    if (const char* obstacle = NameChangeObstacle())
        return UIForegroundText::AddDefaultFloatingTextToUIElement(m_settings, obstacle, 0.9f);
    if (!m_subStateMachine) New<StateMachine>(this);
    using NameState = ChangeAccountNameAfterAccountCreationState;
    m_subStateMachine->ChangeState(
        New<NameState>(*this, NewNameAction(this, &SettingsState::SendChangeNameRequestToServer)));
}

void SettingsState::SendChangeNameRequestToServer(const std::string& newName) {
    Data::PlayerData::RequestNameChangingAfterAccountCreation(
        Awaited(this, {this, &SettingsState::ReceiveAccountNameChangingResponse}).ok,
        ChangeAccountNameAfterAccountCreationState::Price(*m_playerData), newName);
    m_subStateMachine->ClearState();
}

void SettingsState::ReceiveAccountNameChangingResponse(HttpC* c) {
    const auto* answer = Corbeline::AnswerOf<Data::ChangeAccountNameRequestResponse>(c);
    if (!answer || !answer->player) return;
    m_playerData->nameChanged = answer->player->nameChanged;
    if (answer->naughtyName.value_or(false)) return (void)ExplainRefusedName(this);
    m_playerData->name = answer->player->name;
    EventS::SendEvent(UICLocalPlayerBanner::EVENT_SOURCE, UICLocalPlayerBanner::EVENT_UPDATE_PLAYER_NAME);
    m_settings->SetPlayerName(m_playerData->name);
}

}  // namespace Brindlemark
