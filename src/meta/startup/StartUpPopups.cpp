#include "meta/startup/StartUpPopups.h"

#include <algorithm>

#include "base/Log.h"
#include "content/I18n.h"
#include "net/PersistentData.h"

namespace Brindlemark {

using Corbeline::UINoticePopup;

void UIPopupOldClientVersion::Construct(State* state, Delegate<void()> proceedAction) {
    const Notice notice{
        "New version available!",
        {"You're running an old version of the game. Please update your game from the store."},
        "Update"};
    UINoticePopup::Construct(state, notice, std::move(proceedAction));
}

void ContentDownloadConfirmation::Construct(State* state, Delegate<void()> proceedAction) {
    constexpr int kMegabytes = 323;  // that a new installation takes
    const char* text =
        "Data update available. Downloading {0} MB of Game Data. We recommend WiFi to download Game Data.";
    UINoticePopup::Construct(state, {"Attention!", {I18n::Translate(text, {kMegabytes})}, "Ok"},
                             std::move(proceedAction));
}

void UITermsAndConditionsPopupStateLess::Construct(State* state, Delegate<void()> proceedAction) {
    UINoticePopup::Construct(state, {"important_text", {"tos_and_privacy_changed"}, "Continue"},
                             std::move(proceedAction));
    UIComponent* content = m_popup->m_content;
    for (const auto& [title, address] : {std::pair("Terms of Service", "terms_of_service_url"),
                                         std::pair("privacy_policy_text", "privacy_policy_url")}) {
        auto* row = New<Corbeline::UIBlockScaleToContentHeight>(content);
        New<Corbeline::UICLink>(row, I18n::Translate(title), I18n::Translate(address));
    }
    Update();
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
