#include "meta/settings/SettingsState.h"

#include "app/Settings.h"
#include "battle/modes/BattleFight.h"
#include "content/LanguageManager.h"
#include "content/SoundManager.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/SoundS.h"
#include "framework/TouchAreaS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/MenuState.h"
#include "meta/settings/SettingsContainer.h"

namespace Brindlemark {

namespace {

constexpr const char *kOpenSound = "/UIButtonGeneral", *kSwitchSound = "/UIButtonSmall",
                     *kCloseSound = "/UIButtonClose";

template <class T>
bool IsActive() {
    return Main::m_currentGame->GetActiveStateOfType<T>();
}

void LetSoundsPlay() {
    SoundS::m_canPlaySounds = true;
    SoundS::MuteMixer(false);
}

}  // namespace

void SettingsState::Construct(const IBmState& shared) {
    BmState::Construct(shared);
    const auto on = [this](const char* key, void (SettingsState::*handler)()) {
        SetAction(key, Action(this, [this, handler](const std::string&) { (this->*handler)(); }));
    };
    on(ACTION_EXIT, &SettingsState::Close);
    on("Back", &SettingsState::Close);
    on(ACTION_MUSIC_ON, &SettingsState::MusicOn);
    on(ACTION_MUSIC_OFF, &SettingsState::MusicOff);
    on(ACTION_SFX_ON, &SettingsState::SfxOn);
    on(ACTION_SFX_OFF, &SettingsState::SfxOff);

    const auto onData = [this](const char* key, void (SettingsState::*handler)(const Any&)) {
        SetAction(key, ParamAction(this, [this, handler](const std::string&, const Any& data) {
                      (this->*handler)(data);
                  }));
    };
    onData(ACTION_ENTER_LANGUAGE_SELECTION, &SettingsState::ShowLanguages);
    onData(ACTION_LANGUAGE_SELECTED, &SettingsState::ChooseLanguage);
    onData(ACTION_LANGUAGE_MENU_CLOSED, &SettingsState::HideLanguages);
}

void SettingsState::Enter() {
    BmState::Enter();
    m_settings = New<UISettingsContainer>(this);
    SoundManager::PlayUISound(kOpenSound);
    SetPaused(true);
    if (TouchAreaS::GetTouchCameraFilter()) TouchAreaS::SetOverrideCameraFilter(m_settings->m_camera);
}

void SettingsState::Close() {
    m_stateMachine->Destroy();
}

void SettingsState::Exit() {
    TouchAreaS::RemoveOverrideCameraFilter();
    BmState::Exit();
    SoundManager::PlayUISound(kCloseSound);
    if (m_settings) m_settings->Destroy();
    SetPaused(false);
}

void SettingsState::Unlink() {
    BmState::Unlink();
    m_settings = nullptr;
}

void SettingsState::SetPaused(bool paused) {
    paused ? Main::m_currentGame->PauseAll() : Main::m_currentGame->ResumeAll();
    if (auto* battle = dynamic_cast<BattleFight*>(m_parentState.Get())) {
        battle->m_paused = paused;
        paused ? SoundManager::PauseActiveSounds() : SoundManager::ResumeActiveSounds();
    }
    EventS::SendEventImmidiately(BackgroundScrollerRight::EVENT_SOURCE, "EVENT_PAUSE_EFFECTS", paused);
    paused ? RenderTextureManager::SwitchMainCameraToRenderTexture()
           : RenderTextureManager::SwitchRenderTextureToMainCamera();
}

// --- Sound

void SettingsState::MusicOn() {
    if (!Settings::muteMusic) return;
    Settings::muteMusic = false;
    LetSoundsPlay();
    if (IsActive<MenuState>()) {
        SoundManager::PlayMusic(0);
    } else if (IsActive<BattleFight>()) {
        SoundManager::PlayBattleMusic();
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
    if (IsActive<MenuState>()) {
        SoundManager::PlayAmbientNoise();
    } else if (IsActive<BattleFight>()) {
        SoundManager::PlayBattleSounds();
    }
    SoundManager::PlayUISound(kSwitchSound);
}

void SettingsState::SfxOff() {
    if (Settings::muteSound) return;
    Settings::muteSound = true;
    SoundManager::StopAmbientNoise();
    SoundManager::StopBattleSounds();
    if (Settings::muteMusic) SoundS::m_canPlaySounds = false;
}

// --- Language

void SettingsState::ShowLanguages(const Any& locale) {
    m_settings->CreateLanguageContent(locale.Get<std::string>());
    SoundManager::PlayUISound(kOpenSound);
}

void SettingsState::HideLanguages(const Any&) {
    m_settings->CreateNormalContent();
    SoundManager::PlayUISound(kCloseSound);
}

void SettingsState::ChooseLanguage(const Any& locale) {
    const std::string chosen = locale.Get<std::string>();
    if (chosen == Corbeline::LanguageManager::CurrentlyUsedLocale()) return;
    m_settings->SetLanguageActive(chosen);
    Corbeline::LanguageManager::SetLocale(chosen);
    // What is on the screen keeps its texts, so the game begins anew; but nobody loses a battle for it.
    if (!IsActive<BattleFight>()) Main::m_currentGame->Login(true);
}

}  // namespace Brindlemark
