#pragma once

#include "ui/widgets/Popups.h"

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

/// Asks players whether data about them may be gathered.
class UITermsAndConditionsPopupStateLess final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UITermsAndConditionsPopupStateLess)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// A message of those who run the game. Title and text are translated.
class UIPopupOpsMessage final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UIPopupOpsMessage)
    void Construct(State* state, const std::string& title, const std::string& message,
                   Delegate<void()> proceedAction) {
        UINoticePopup::Construct(state, {title, {message}, "Ok"}, std::move(proceedAction));
    }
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
    Ref<UICanvas> m_banner;
    void Unlink() override;
};

}  // namespace Brindlemark
