#include "meta/startup/StartUpPopups.h"

#include "content/I18n.h"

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

}  // namespace Brindlemark
