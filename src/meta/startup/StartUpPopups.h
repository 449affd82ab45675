#pragma once

#include "data/Account.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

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

/// Lets players who installed the game anew choose among their accounts. An account can be chosen once its
/// details have come from the server. The first one stands for a new player.
class UISelectBackupPopup final : public Object {
  public:
    TYPE_NAME(UISelectBackupPopup)
    using Profile = Corbeline::BackupProfileData;

    UISelectBackupPopup(State* state, std::vector<Ref<Profile>> backups,
                        Delegate<void(Profile*)> selectionDoneAction);

    /// The details of an account have come.
    void UpdateBackup(Profile* backup);
    /// Forgets the account, on the device too.
    void RemoveBackup(const std::string& playerId);
    void Destroy() { Retire(); }

    std::vector<Ref<Profile>> m_backups;

  private:
    void Unlink() override;
    void ChooseLastPlayed();

    Delegate<void(Profile*)> m_selectionDoneAction;
};

}  // namespace Brindlemark
