#pragma once

#include "base/OrderedMap.h"
#include "common/BmState.h"

class HttpC;

namespace Corbeline {
class BackupProfileData;
}

namespace Brindlemark {

class UIFramedPopup;
class UISelectBackupPopup;
class UISettingsContainer;

/// The settings, over the screen that they are opened from. That one stands still meanwhile:
///
///     screen->m_subStateMachine->ChangeStateImmediately(New<SettingsState>(*screen));
class SettingsState final : public BmState {
  public:
    TYPE_NAME(SettingsState)
    static constexpr const char *ACTION_EXIT = "ACTION_EXIT", *ACTION_MUSIC_ON = "ACTION_MUSIC_ON",
                                *ACTION_MUSIC_OFF = "ACTION_MUSIC_OFF", *ACTION_SFX_ON = "ACTION_SFX_ON",
                                *ACTION_SFX_OFF = "ACTION_SFX_OFF",
                                *ACTION_ENTER_LANGUAGE_SELECTION = "ACTION_ENTER_LANGUAGE_SELECTION",
                                *ACTION_LANGUAGE_SELECTED = "ACTION_LANGUAGE_SELECTED",
                                *ACTION_LANGUAGE_MENU_CLOSED = "ACTION_LANGUAGE_MENU_CLOSED",
                                *ACTION_CHANGE_PLAYER_NAME = "ACTION_CHANGE_PLAYER_NAME",
                                *ACTION_SWITCH_UI = "ACTION_SWITCH_UI", *ACTION_FACEBOOK = "ACTION_FACEBOOK",
                                *ACTION_ACCOUNT_CHANGE = "ACTION_ACCOUNT_CHANGE";

    void Construct(const IBmState& shared);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// Why the player can't choose another name now, as the key of a text; none when nothing is in the way.
    const char* NameChangeObstacle() const;
    // Not in a battle, which would be lost.
    bool MayChangeLobby() const;
    bool MayChangeAccount() const;

    /// What the support's page is told of the player and the device.
    static OrderedMap<std::string, std::string> GetSupportInfoDict(const Data::PlayerData& player);

  private:
    void Close();
    void SetPaused(bool paused);

    void MusicOn();
    void MusicOff();
    void SfxOn();
    void SfxOff();

    void ShowLanguages(const Any& locale);
    void ChooseLanguage(const Any& locale);
    void HideLanguages();

    /// The game starts anew in it, so the player is asked first.
    void ChangeLobby();

    // --- Accounts.
    using Profile = Corbeline::BackupProfileData;
    void ChangeFacebook();
    void FacebookChanged();
    void ChooseAccountForFB(Profile* other);
    void ChooseAccount();
    void OpenProfiles(std::vector<Ref<Profile>> profiles, Delegate<void(Profile*)> chosen, bool canDelete);
    void CloseProfiles();
    /// What the player can wait for or leave.
    void ShowProgress();
    void HideProgress();
    void GiveUp();
    /// Nothing that this player has done may get lost.
    void CallWhenAllIsSent(Delegate<void()> next);
    void BeginAs(const Profile& account);

    void ChangePlayerName();
    void SendChangeNameRequestToServer(const std::string& newName);
    void ReceiveAccountNameChangingResponse(HttpC* c);

    Link<UISettingsContainer> m_settings{Self()};
    Handle<UISelectBackupPopup> m_backupPopup;
    Handle<UIFramedPopup> m_processingPopup;
    Dropped<Delegate<void()>> m_whenAllIsSent{Self()};
};

}  // namespace Brindlemark
