#pragma once

#include "common/BmState.h"
#include "meta/widgets/PopupFrames.h"

namespace Corbeline {
class MessageData;
}

namespace Brindlemark {

namespace Data {
class LeftBattleDataObject;
}

/// Leaves players with an outdated game nothing but the way to the store.
class UIPopupOldClientVersion final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UIPopupOldClientVersion)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// Warns of a large download.
class ContentDownloadConfirmation final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(ContentDownloadConfirmation)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// The terms have changed. Whoever goes on agrees to them.
class UITermsAndConditionsPopupStateLess final : public UIFramedPopup {
  public:
    TYPE_NAME(UITermsAndConditionsPopupStateLess)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// Shows that, and ends when the server has noted it.
class TermsAndConditionsState final : public BmState {
  public:
    TYPE_NAME(TermsAndConditionsState)
    void Construct(const IBmState& shared, Delegate<void()> completeAction);
    void Enter() override;
    void Exit() override;

  private:
    void GiveConsentOk();
    void GiveConsentComplete();

    Dropped<Delegate<void()>> m_completeAction{Self()};
    Handle<UITermsAndConditionsPopupStateLess> m_termsPopup;
};

/// A message of those who run the game. Title and text are translated.
class UIPopupOpsMessage final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UIPopupOpsMessage)
    void Construct(State* state, const std::string& title, const std::string& message,
                   Delegate<void()> proceedAction) {
        UINoticePopup::Construct(state, {title, {message}, "Ok"}, std::move(proceedAction));
    }
    /// Shows it until the player has read it, and tells the server so.
    static void ShowUnread(State* screen, Corbeline::MessageData* message);
    static inline Handle<UIPopupOpsMessage> s_shown;
};

/// Tells what it cost to leave a battle.
class UILeftBattlePopup final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UILeftBattlePopup)
    void Construct(State* state, const Data::LeftBattleDataObject& battle, Delegate<void()> proceedAction);
};

/// Tells why the game asks for the device's storage. Its button calls the state's action.
class AndroidLocalBackupPopup final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(AndroidLocalBackupPopup)
    static constexpr const char* ACTION_CONTINUE = "ContinueBackup";
    void Construct(State* state);
};

/// A banner that leads to the game's page in the device's settings. It slides in, and out when the start is
/// over.
class AndroidPermissionsReminderPopup final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(AndroidPermissionsReminderPopup)
    void Construct(State* state);

  private:
    Link<UICanvas> m_banner{Self()};
};

}  // namespace Brindlemark
