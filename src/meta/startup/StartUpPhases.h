#pragma once

#include "data/Callbacks.h"
#include "data/ClientConfig.h"
#include "meta/settings/ProfilePopups.h"
#include "meta/startup/StartUpPopups.h"
#include "net/LoginState.h"

namespace Brindlemark {

/// A phase of the start. It tells the start how far it is and when it is done.
class StartUpPhase : public State {
  public:
    TYPE_NAME(StartUpPhase)
    /// The share of the loading bar that the phase fills.
    void Construct(float maxProgress) {
        State::Construct();
        m_maxProgress = maxProgress;
    }

  protected:
    /// Fills a part of the share, from 0 to 1.
    void Report(const char* progressKey, float part);
    /// Fills it as the answer to `m_request` comes in, from `partBefore` on.
    void ReportAnswer(const char* progressKey, float partBefore);
    /// Fills the share and has the start go on.
    void Finish(const char* progressKey, const char* doneAction, const Any& result = {});

    Handle<HttpC> m_request;

  private:
    float m_maxProgress = 0;
    int64_t m_lastByteCount = 0;
};

/// Asks the server whether this version of the game may still play.
class CheckClientVersionState final : public StartUpPhase {
  public:
    TYPE_NAME(CheckClientVersionState)
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// While it is on the screen.
    Ref<UIPopupOldClientVersion> m_popup;

  private:
    void ProcessResponse(HttpC* c);
    void OldVersionPopupHandler();
};

/// Logs the player in. New ones get a name, which they can change later. Those who installed the game anew
/// choose one of the accounts that were backed up.
class AuthenticatePlayerState final : public StartUpPhase {
  public:
    TYPE_NAME(AuthenticatePlayerState)
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// While they are on the screen.
    Ref<UISelectBackupPopup> m_profileSelectorPopup;
    Ref<Corbeline::UIRootContainer> m_lostProgressPopup;

  private:
    using Profile = Corbeline::BackupProfileData;
    void CheckBackups();
    void ChooseAmong(const std::vector<Ref<Profile>>& accounts);
    void BackupConfirmed(Profile* profile);
    void CloseProfileSelector();
    void PlayerLogin();
    void SendLogin();
    void ProcessResponse(HttpC* c);
    void LoginRefused(const Any& error);
    void ChooseAccount(std::string_view ids);
    void RestoreProgress();
    void ChooseOther();
    void BeginAnew();
    void CloseLostProgressPopup();

    bool m_backupsChecked = false;
    bool m_isNewPlayer = false;  ///< another account than those that were played here
    bool m_loginInitiated = false;
    bool m_isLoggedIn = false;
};

}  // namespace Brindlemark
