#include "meta/news/ReviewState.h"

#include "base/Crypto.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/Pages.h"
#include "data/Account.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "engine/Platform.h"
#include "engine/RichText.h"
#include "engine/Sdk.h"
#include "framework/ToolBox.h"
#include "meta/settings/SettingsContainer.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/PopupFrames.h"
#include "net/Metrics.h"
#include "ui/Screen.h"

namespace Brindlemark {

using Data::ShopData;

RECORD_MEMBERS(RequestReviewShownEntry, Corbeline::DataObject, playerId, gameVersion)
RECORD_MEMBERS(RequestForReviewSettings, Corbeline::DataObject, entries)

namespace {

enum { DoYouLove, DontLove, DoLove, HowWouldYouRate, Thanks, LeaveReview };

struct Page {
    const char *text, *picture;
    const char* answers[2];  ///< the first one has the number 0; none when it closes itself
    bool canBeClosed, hasStars;
};
constexpr Page kPages[] = {
    {"do_you_love", "review_popup_initial", {"no", "yes"}, false, false},
    {"would_you_like_to_contact_customer_support", "review_popup_support", {"no", "yes"}, false, false},
    {"we_love_you_too", "review_popup_gems", {"ok"}, false, false},
    {"how_would_you_rate", "review_popup_rate", {"ok"}, true, true},
    {"thanks_for_feedback", "review_popup_thanks", {}, true, true},
    {"please_leave_review_on_app_store", "review_popup_thanks", {"not_now", "sure"}, true, true},
};

RequestForReviewSettings* Asked() {
    auto* asked =
        Corbeline::DataObject::FromJSON<RequestForReviewSettings>(Settings::requestForReviewData.Get());
    return asked ? asked : New<RequestForReviewSettings>();
}

}  // namespace

bool RequestReviewState::AbleToShowRequestForReviewPopup() {
    return Asked()->entries.empty();
}

void RequestReviewState::Enter() {
    BmState::Enter();
    s_isDue = false;
    Engine::Sdk::review->Prepare({});
    Show(DoYouLove);
}

void RequestReviewState::Show(int page) {
    m_page = page;
    const Page& row = kPages[page];
    if (m_popup) m_popup->DestroyNow();
    const std::string name = Engine::RichText::Escape(m_playerData->name);
    m_popup = New<UIFramedPopup>(this, PopupSize::REQUEST_REVIEW, I18n::Translate("hi", {name}));
    m_popup->CoverAll();
    m_popup->SetCloseAction({this, &RequestReviewState::End});
    if (!row.canBeClosed) m_popup->StayOpen();
    m_popup->AddPicture(row.picture);
    m_popup->AddText(I18n::Translate(row.text));
    const int reward = GameManager::GetRequestForReviewRewardAmount();
    if (page == DoLove && reward > 0)
        m_popup->AddText(
            "+" + PriceTextUtil::GetPriceText(reward, GameManager::GetRequestForReviewRewardResource()),
            {.height = 1 * RelativeTo::Siblings});
    UIStars* stars = nullptr;
    if (row.hasStars) {
        stars = m_popup->AddStars({this, &RequestReviewState::Rate}, {.height = 2.5 * RelativeTo::Siblings});
        stars->Choose(m_rating);
    }
    for (int answer = 0; answer < 2 && row.answers[answer]; ++answer) {
        const bool isSecondary = answer == 0 && row.answers[1];
        const bool needsStars = page == HowWouldYouRate && m_rating == 0;
        m_answer = m_popup->AddButton(I18n::Translate(row.answers[answer]),
                                      {this, [this, answer] { Press(answer); }},
                                      needsStars    ? ButtonColorScheme::Gray
                                      : isSecondary ? ButtonColorScheme::Orange
                                                    : ButtonColorScheme::Green);
    }
    m_popup->Open("");
    if (stars && page != HowWouldYouRate) stars->DisableTouchAreas();  // only shown
}

void RequestReviewState::Rate(int stars) {
    SoundManager::PlayUISound("/UIButtonSmall");
    if (std::exchange(m_rating, stars) > 0) return;
    UIButtonDrawer::DrawButton(m_answer, ButtonColorScheme::Green);
    m_answer->Update();
}

void RequestReviewState::Pressed(const char* step, int reaction) {
    Metrics::Report("review_request_flow", {{"step", step}, {"reaction", std::to_string(reaction)}});
}

void RequestReviewState::Press(int answer) {
    SoundManager::PlayUISound("/UIButtonSmall");
    const bool isYes = answer == 1;
    switch (m_page) {
        case DoYouLove:
            Pressed("first_popup", answer);
            return Show(isYes ? DoLove : DontLove);
        case DontLove:
            Pressed("ouch_popup", answer);
            if (isYes) AskSupport();
            ShopData::DeclineRequestForReviewReward(
                Awaited(this, {this, &RequestReviewState::End}, {this, &RequestReviewState::End}));
            return;
        case DoLove:
            Pressed("reward_popup", 1);
            return Reward();
        case HowWouldYouRate:
            if (m_rating == 0) return;
            Pressed("rating_popup", m_rating);
            return Show(m_rating == 5 && Engine::Sdk::review->IsSupported() ? LeaveReview : Thanks);
        default:
            Pressed("app_store_request_popup", answer);
            if (isYes) ToolBox::RequestForReview();
            End();
    }
}

/// Its page gets to know who asks, and on which device.
void RequestReviewState::AskSupport() const {
    const std::string data =
        UISettingsContainer::ParseSupportData(SettingsState::GetSupportInfoDict(*m_playerData));
    Corbeline::OpenAddress(Corbeline::PageAddress("support_url") + "?" + Base64Encode(AsBytes(data)));
}

/// Whoever was rewarded isn't asked again, even if the game ends before the last page.
void RequestReviewState::Reward() {
    const Delegate<void()> goOn = {this, [this] {
                                       NoteAsked();
                                       Show(HowWouldYouRate);
                                   }};
    ShopData::AcceptRequestForReviewReward(Awaited(this, goOn, goOn));
}

void RequestReviewState::NoteAsked() const {
    const Ref<RequestForReviewSettings> asked = Asked();
    const std::string version = Engine::Platform::Info().applicationVersion;
    const auto isThis = [&](const Ref<RequestReviewShownEntry>& entry) {
        return entry->playerId == m_playerData->name && entry->gameVersion == version;
    };
    if (std::ranges::any_of(asked->entries, isThis)) return;
    auto* entry = New<RequestReviewShownEntry>();
    entry->playerId = m_playerData->name;
    entry->gameVersion = version;
    asked->entries.emplace_back(entry);
    Settings::requestForReviewData = asked->ToJSON();
}

void RequestReviewState::End() {
    if (m_stateMachine) m_stateMachine->ClearState();
}

void RequestReviewState::Exit() {
    NoteAsked();
    BmState::Exit();
    if (m_popup) m_popup->Destroy();
}

}  // namespace Brindlemark
