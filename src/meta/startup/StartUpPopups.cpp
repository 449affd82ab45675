#include "meta/startup/StartUpPopups.h"

#include <algorithm>

#include "base/Log.h"
#include "net/PersistentData.h"

namespace Brindlemark {

UIPopupOldClientVersion::UIPopupOldClientVersion(State*, Delegate<void()> proceedAction)
    : StartUpPopup(std::move(proceedAction)) {
    LogError("the game is too old for the server; there is a new version in the store");
}

ContentDownloadConfirmation::ContentDownloadConfirmation(State*, Delegate<void()> proceedAction)
    : StartUpPopup(std::move(proceedAction)) {
    LogError("the player can't be asked for the download, so the game goes no further");
}

UITermsAndConditionsPopupStateLess::UITermsAndConditionsPopupStateLess(State*, Delegate<void()> proceedAction)
    : StartUpPopup(std::move(proceedAction)) {
    LogError("the player can't be asked for consent, so the game goes no further");
}

// --- The choice of an account

UISelectBackupPopup::UISelectBackupPopup(State*, std::vector<Ref<Profile>> backups,
                                         Delegate<void(Profile*)> selectionDoneAction)
    : m_backups(std::move(backups)), m_selectionDoneAction(std::move(selectionDoneAction)) {
    LogInfo("the player can't be asked which account to play, so the last one is taken");
}

void UISelectBackupPopup::Unlink() {
    m_selectionDoneAction = nullptr;
    m_backups.clear();
}

void UISelectBackupPopup::UpdateBackup(Profile* backup) {
    for (Ref<Profile>& known : m_backups) {
        if (known->playerId == backup->playerId) known = backup;
    }
    ChooseLastPlayed();
}

void UISelectBackupPopup::RemoveBackup(const std::string& playerId) {
    Corbeline::PersistentData::DeleteBackup(playerId);
    std::erase_if(m_backups, [&](const Ref<Profile>& backup) { return backup->playerId == playerId; });
    Corbeline::PersistentData::Init();
    ChooseLastPlayed();
}

void UISelectBackupPopup::ChooseLastPlayed() {
    const auto accounts = std::ranges::subrange(m_backups.begin() + 1, m_backups.end());
    if (std::ranges::any_of(accounts, [](const auto& backup) { return backup->isLoading; })) return;
    m_selectionDoneAction(
        *std::ranges::max_element(m_backups, {}, [](const auto& backup) { return backup->lastLogin; }));
}

}  // namespace Brindlemark
