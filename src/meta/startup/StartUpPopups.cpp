#include "meta/startup/StartUpPopups.h"

#include "content/I18n.h"
#include "data/Match.h"
#include "data/Player.h"
#include "engine/RichText.h"
#include "engine/Sdk.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/widgets/TermsLinks.h"
#include "net/LoginState.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"

namespace Brindlemark {

using Corbeline::UINoticePopup;
using enum RelativeTo;

void UIPopupOldClientVersion::Construct(State* state, Delegate<void()> proceedAction) {
    const Notice notice{
        "New version available!",
        {"You're running an old version of the game. Please update your game from the store."},
        "Update"};
    UINoticePopup::Construct(state, notice, std::move(proceedAction));
    CoverAll();
    HoldBack();
    m_nonHideable = m_nonDisableable = true;  // by what opens beneath it
}

void UIPopupOpsMessage::ShowUnread(State* screen, Corbeline::MessageData* message) {
    const auto close = [message = Ref(message)] {
        message->hasRead = true;
        message->SetRead({.error = {message, [] {}}});  // it comes again with the next login
        s_shown->Destroy();
    };
    s_shown =
        New<UIPopupOpsMessage>(screen, message->title, message->message, Delegate<void()>(screen, close));
    s_shown->CoverAll();
}

void ContentDownloadConfirmation::Construct(State* state, Delegate<void()> proceedAction) {
    constexpr int kMegabytes = 323;  // that a new installation takes
    const char* text =
        "Data update available. Downloading {0} MB of Game Data. We recommend WiFi to download Game Data.";
    UINoticePopup::Construct(state, {"Attention!", {I18n::Translate(text, {kMegabytes})}, "Ok"},
                             std::move(proceedAction));
}

void UITermsAndConditionsPopupStateLess::Construct(State* state, Delegate<void()> proceedAction) {
    UIFramedPopup::Construct(state, PopupSize::NOTICE, I18n::Translate("important_text"));
    StayOpen();
    AddText(I18n::Translate("tos_and_privacy_changed"));
    AddTermsLinks(m_content, {.width = 0.9 * ParentWidth, .height = 0.045 * ScreenShortest});
    Add<UICanvas>(m_content, {.height = 0.02 * ScreenShortest});
    auto* button = AddButton(I18n::Translate("Continue"), {});
    button->SetHitAction({this, [button, proceedAction] {
                              button->SetTouchableOff();
                              proceedAction();
                          }});
    Open();
}

void TermsAndConditionsState::Construct(const IBmState& shared, Delegate<void()> completeAction) {
    BmState::Construct(shared);
    m_completeAction = std::move(completeAction);
}

void TermsAndConditionsState::Enter() {
    BmState::Enter();
    m_termsPopup = New<UITermsAndConditionsPopupStateLess>(
        this, Delegate<void()>(this, &TermsAndConditionsState::GiveConsentOk));
}

void TermsAndConditionsState::GiveConsentOk() {
    m_termsPopup->Destroy();
    Data::PlayerData::SendDataGathering({{this, &TermsAndConditionsState::GiveConsentComplete}});
}

void TermsAndConditionsState::GiveConsentComplete() {
    m_playerData->dataGatheringAccepted = true;
    if (IsRetired()) return;
    const Delegate<void()> done = m_completeAction;
    m_stateMachine->ClearState();
    if (done) done();
}

void TermsAndConditionsState::Exit() {
    BmState::Exit();
    if (m_termsPopup) m_termsPopup->Destroy();
}

void UILeftBattlePopup::Construct(State* state, const Data::LeftBattleDataObject& battle,
                                  Delegate<void()> proceedAction) {
    const std::string opponent = Engine::RichText::Escape(battle.opponent);
    const std::string text = I18n::Translate("left_battle_text", {opponent, battle.ratingLoss});
    UINoticePopup::Construct(state, {"left_battle_title", {text}, "Ok"}, std::move(proceedAction));
}

void AndroidLocalBackupPopup::Construct(State* state) {
    UINoticePopup::Construct(
        state,
        {"android_local_backup_permission_title", {"android_local_backup_permission_text"}, "Continue"},
        {this, [this] { m_state->CallAction(ACTION_CONTINUE); }});
}

// --- The banner

namespace {

constexpr float kSlide = 0.15f;

/// From its place to one beside the screen.
Vector2 WayOut(const UIComponent* c) {
    return {(static_cast<float>(UIManager::ScreenWidth) + c->GetActualWidth()) / 2, 0};
}

TweenC* SlideAway(UIComponent* c) {
    return c->Slide({.to = -WayOut(c), .seconds = kSlide});
}

void AddLabel(UIComponent* banner, float width, float align, const char* text, const char* color) {
    const FontColors colors{.color = color, .outline = "444444"};
    const FontData font = UIConfig::GetHeaderFontData(nullptr, {.size = 0.03f, .colors = colors});
    auto* part = Add<UICanvas>(
        banner, {.width = width * ParentWidth, .margins = {0.035, 0.02}, .align = {.x = align}, .depth = -2});
    New<Corbeline::UICTextbox>(part, I18n::Translate(text), font, Align::Left);
}

}  // namespace

void AndroidPermissionsReminderPopup::Construct(State* state) {
    constexpr float kDescriptionPart = 0.7f;
    UIRootContainer::Construct(state, false, false);
    m_banner = Add<UICanvas>(
        this, {.width = 6.5 * OwnHeight, .height = 0.115 * ScreenHeight, .align = {.y = 0.98f}}, true);
    m_banner->SetHitAction({this, [] { Engine::Sdk::android->OpenSettingsPage(); }});
    New<UISlicedAndMirroredFrame>(m_banner, SpriteS::GetFrame("tooltip_background"));
    AddLabel(m_banner, kDescriptionPart, 0, "android_local_backup_reminder_text", "ffffff");
    AddLabel(m_banner, 1 - kDescriptionPart, 1, "Settings", "FFBA00");
    Update();
    m_banner->Slide({.from = WayOut(m_banner), .seconds = kSlide});
    m_banner->SetTweenOut(&SlideAway);
    EventS::SubscribeToEvent(m_entity, Corbeline::StartUpState::EVENT_SOURCE_START_UP_STATE,
                             Corbeline::StartUpState::EVENT_START_UP_FINISHED,
                             {this, &AndroidPermissionsReminderPopup::Destroy});
}

}  // namespace Brindlemark
