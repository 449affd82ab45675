#pragma once

#include "data/Account.h"
#include "framework/HttpS.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Asks before something is done that can't be taken back. It stays until its owner destroys it.
class UIConfirmationPopup final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIConfirmationPopup)
    /// Header, message and label are translated. What deletes something has a red button.
    void Construct(State* state, Delegate<void()> closeAction, Delegate<void()> confirmAction,
                   const std::string& header, const std::string& message,
                   const std::string& tag = "RootContainer", const std::string& confirmLabel = "Confirm",
                   bool deletes = false, const std::string& closeLabel = "Cancel");
};

/// An account, with what tells it from others. It is ready once its details have come from the server.
class UICBackupButton final : public UIVerticalList {
  public:
    TYPE_NAME(UICBackupButton)
    using Profile = Corbeline::BackupProfileData;

    /// In a confirmation it only shows the account.
    void Construct(UIComponent* parent, Profile* backup, bool confirmation);
    void SetBackup(Profile* backup);
    bool IsReady() const { return IsNewProfile() || !m_backup->isLoading; }

    Link<Profile> m_backup{Self()};

  private:
    bool IsNewProfile() const;
    void CreateNewProfile();
    void CreateHeader();
    void CreateContent();

    Link<UICanvas> m_header{Self()}, m_contentCanvas{Self()};
};

/// "Use this profile?"
class UIConfirmBackupPopup final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIConfirmBackupPopup)
    using Profile = Corbeline::BackupProfileData;

    /// Without an action to delete it, the account can only be chosen.
    void Construct(State* state, Profile* backup, Delegate<void(Profile*)> confirmAction,
                   Delegate<void(const std::string&)> deleteBackup);
    void Step() override;

  private:
    bool CanDelete() const;
    void AddDeleteButton(UIComponent* footer);
    void AskWhetherToDelete();
    void Confirm();
    void Delete();
    void Close();

    Link<Profile> m_backup{Self()};
    Dropped<Delegate<void(Profile*)>> m_confirmAction{Self()};
    Dropped<Delegate<void(const std::string&)>> m_deleteBackupAction{Self()};
    Link<UIConfirmationPopup> m_deletePopup{Self()};
};

/// How the list of accounts opens.
struct ProfileChoice {
    bool hideOtherLayers = false;
    /// Calls the state's ACTION_CLOSE.
    bool hasCloseButton = false;
    bool hasDeleteButtons = true;
};

/// Lets players choose among the accounts that the device remembers. The one without an id, or with the id
/// "new", stands for a new player. The server tells the details of those that are still loading; that ends
/// with the popup.
class UISelectBackupPopup final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UISelectBackupPopup)
    static constexpr const char* ACTION_CLOSE = "ACTION_CLOSE";
    using Profile = Corbeline::BackupProfileData;

    void Construct(State* state, std::vector<Ref<Profile>> backups,
                   Delegate<void(Profile*)> selectionDoneAction, const ProfileChoice& options = {});

    void Destroy() override;
    /// Forgets the account, on the device too.
    void RemoveBackup(const std::string& playerId);

    Dropped<std::vector<Ref<UICBackupButton>>> m_buttons{Self()};

  private:
    void AddButton(Profile* backup);
    void Choose(Profile* backup);
    void Download(Profile* backup);
    void Downloaded(HttpC* c);
    void RemoveButton(const std::string& playerId);

    Link<Corbeline::UIContainerScrollableVertical> m_scrollable{Self()};
    Dropped<Delegate<void(Profile*)>> m_selectionDoneAction{Self()};
    std::vector<Handle<HttpC>> m_requests;
    bool m_hasDeleteButtons = false;
};

}  // namespace Brindlemark
