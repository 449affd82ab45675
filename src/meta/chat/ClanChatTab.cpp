#include "meta/chat/ClanChatTab.h"

#include "base/Text.h"
#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "meta/chat/ChatFeed.h"
#include "meta/chat/ChatFooter.h"
#include "meta/chat/ChatReportView.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanDonations.h"
#include "meta/chat/FragmentPopups.h"
#include "meta/chat/FragmentRequestCard.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/MemberProfile.h"
#include "meta/clans/OwnClan.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "net/Requests.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::AnswerOf, Corbeline::ServerTime;
using Data::ChatEntryDataObject;
using enum RelativeTo;

void ClanChatStateSubMenu::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    m_chat = Lobby::Current()->m_clanChat;
    PassAction(Actions::BACK);
    SetAction("AcceptApplication", {this, &ClanChatStateSubMenu::AcceptApplication});
    SetAction("DeclineApplication", {this, &ClanChatStateSubMenu::DeclineApplication});
    SetAction("RequestFragments", {this, &ClanChatStateSubMenu::ChooseFragments});
}

ClanChat& ClanChatStateSubMenu::Chat() const {
    return *m_chat;
}

void ClanChatStateSubMenu::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    m_chat->TryAgain();
    m_chat->m_isOpen = true;
    EventS::SubscribeToEvent(m_stateEntity, ClanDonations::EVENT_SOURCE, ClanDonations::GIVEN,
                             {this, &ClanChatStateSubMenu::Given});
    EventS::SubscribeToEvent(m_stateEntity, ClanDonations::EVENT_SOURCE, ClanDonations::REFUSED,
                             {this, &ClanChatStateSubMenu::Refused});
    ShowWhatIsThere();
}

void ClanChatStateSubMenu::Exit() {
    ClansStateUI::ClearMessage();
    m_chat->m_isOpen = false;
    BmState::Exit();
}

void ClanChatStateSubMenu::Execute() {
    BmState::Execute();
    if (IsRetired() || !m_view) return;
    const bool isThere = m_chat->GetStatus() == ClanChat::Status::CONNECTED;
    if (isThere != static_cast<bool>(m_feed)) ShowWhatIsThere();
    if (m_feed) m_chat->SeeEverything();
}

void ClanChatStateSubMenu::ShowWhatIsThere() {
    if (m_view) m_view->DestroyNow();
    m_view = New<UICanvas>(m_content);
    m_view->m_state = this;
    if (m_chat->GetStatus() == ClanChat::Status::CONNECTED) {
        constexpr double kFooter = 0.11;
        m_feed = Add<ChatFeed>(m_view, {.height = (1 - kFooter) * ParentHeight, .align = {.y = 1}}, this);
        Add<ChatFooter>(m_view, {.height = kFooter * ParentHeight, .align = {.y = 0}, .depth = -5}, this);
    } else {
        Add<UILoadingCircle>(m_view, {.width = 0.12 * ScreenShortest, .height = 0.12 * ScreenShortest});
    }
    m_view->Update();
    if (m_feed) m_feed->BringJumpsForward();
}

// --- Writing

void ClanChatStateSubMenu::Send(const std::string& text) {
    if (Trim(text).empty()) return;
    m_chat->m_draft.clear();
    const auto refused = [this, chat = m_chat, text](const std::string& reason) {
        if (chat->m_draft.empty()) chat->m_draft = text;
        if (!IsRetired()) ShowClanError(this, reason);
    };
    m_chat->SendMessage(text, {this, refused});
    if (m_feed) m_feed->ShowNewest();
}

// --- People

void ClanChatStateSubMenu::ShowPlayerProfile(const std::string& playerId) {
    const bool isSelf = playerId == m_playerData->playerId;
    const Ref<Data::PlayerProfileData> profile =
        isSelf ? New<Data::PlayerProfileData>(*m_playerData) : m_chat->GetProfile(playerId);
    if (profile) New<ViewOwnClanMemberProfile>(this, profile.Get());
}

void ClanChatStateSubMenu::AcceptApplication(const Any& entry) {
    const Ref<Data::Apply> application = entry.As<Data::Apply>();
    const Data::TeamDataObject* clan = m_playerData->teamData;
    if (clan && clan->memberCount >= Data::ClanLimits::kMembers)
        return UIForegroundText::AddDefaultFloatingTextToUIElement(
            m_content, "clan_invite_clan_is_already_full_error_floating");
    SoundManager::PlayUISound("/UIButtonGeneral");
    const auto accepted = [this, application](HttpC* answer) {
        m_chat->Remove(application);
        const Ref<Data::TeamMembers> now = AnswerOf<Data::TeamMembers>(answer);
        if (now) ViewOwnClanInfoState::TakeMembers(*m_playerData, now->members);
    };
    Data::TeamApplicationDataObject::AcceptApplication(application->applicationId,
                                                       m_chat->Holding(Errand(this, {this, accepted})));
}

void ClanChatStateSubMenu::DeclineApplication(const Any& entry) {
    SoundManager::PlayUISound("/UIButtonGeneral");
    const Ref<Data::Apply> application = entry.As<Data::Apply>();
    m_chat->Remove(application);
    const auto refused = [chat = m_chat, application](const Any& code) {
        // Somebody else may have decided in the same moment.
        if (code.Get<std::string>() != "team_info_applicationDoesNotExist") chat->PutBack(application);
    };
    Data::TeamApplicationDataObject::DeclineApplication(application->applicationId,
                                                        Errand(this, {}, {this, refused}));
}

// --- Reports

void ClanChatStateSubMenu::MessagePressed(ChatEntryDataObject* entry) {
    UIComponent* shown = m_feed ? m_feed->Find(entry) : nullptr;
    if (!shown || m_reportView) return;  // the message can still be touched there
    const bool hasAnswers = dynamic_cast<const Data::Apply*>(entry);  // on that side
    m_reportView = New<ChatReportView>(
        this, shown, hasAnswers ? 0 : 0.42,
        Delegate<void()>(this, [this, entry = Ref(entry)] { AskWhetherToReport(*entry); }));
}

void ClanChatStateSubMenu::AskWhetherToReport(const ChatEntryDataObject& entry) {
    const auto* message = dynamic_cast<const Data::Message*>(&entry);
    const auto* apply = dynamic_cast<const Data::Apply*>(&entry);
    if (!message && !apply) return;
    const Data::PlayerProfileData* sender = m_chat->GetProfile(message ? message->playerId : apply->playerId);
    Brindlemark::AskWhetherToReport(this, message ? message->content : apply->content,
                                    sender ? sender->portraitId : "",
                                    {this, [this, entry = Ref(&entry)] { Report(*entry); }});
}

void ClanChatStateSubMenu::Report(const ChatEntryDataObject& entry) {
    const auto reported = [this] {
        UIForegroundText::AddHint(m_content, "clan_message_reported_successfully_floating_text");
    };
    Data::ReportingDataObject::ReportMessage(entry.GetId(), "", Errand(this, {this, reported}));
}

// --- Fragments

void ClanChatStateSubMenu::ChooseFragments() {
    New<FragmentRequestPopup>(
        this, Delegate<void(const std::string&)>(this, &ClanChatStateSubMenu::RequestFragments));
}

void ClanChatStateSubMenu::RequestFragments(const std::string& unitGroup) {
    const auto requested = [this](HttpC* answer) {
        const Ref<Data::FragmentRequestDataObject> request =
            AnswerOf<Data::FragmentRequestDataObject>(answer);
        if (!request) return;
        m_playerData->fragmentRequest = request;
        if (request->lastMythicShardRequestUpdate)
            m_playerData->lastMythicShardRequest = *request->lastMythicShardRequestUpdate;
        if (m_feed) m_feed->ShowNewest();
    };
    Data::FragmentRequestDataObject::Request(
        unitGroup, m_chat->Holding(Awaited(this, {this, requested}, {this, &ClanChatStateSubMenu::Refused},
                                           I18n::Translate("waiting_for_server_response"))));
}

/// What concerns fragments floats by; the rest is told as elsewhere in the clans.
void ClanChatStateSubMenu::Refused(const Any& code) {
    const std::string reason = code.Get<std::string>();
    if (!reason.starts_with("donate_")) return ShowClanError(this, reason);
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_content, reason);
}

void ClanChatStateSubMenu::Given(const Any& gift) {
    FlyGold(gift);
    if (m_limitsButton && !m_limits) m_limits = ShowLimits(m_limitsButton);
}

void ClanChatStateSubMenu::FlyGold(const Any& data) {
    const auto* gift = data.As<ClanDonations::Gift>();
    FlyingResourcesManager* flying = FlyingResourcesManager::Shown();
    if (!gift || gift->gold < 1 || !flying) return;
    auto* card =
        m_feed && gift->request ? dynamic_cast<ChatFragmentRequestUI*>(m_feed->Find(gift->request)) : nullptr;
    const std::string gold(Data::PlayerResources::RESOURCE_GOLD);
    if (!card) return flying->SendSingleFlyingResources(gold, gift->gold, m_stateEntity);
    const UIComponent* source = card->GoldSource();
    // The card may have been scrolled out of sight meanwhile.
    const Vector2 feed(m_feed->m_TC->transform->Position()),
        half = Vector2(m_feed->GetActualWidth(), m_feed->GetActualHeight()) / 2.0f;
    const Vector3 place = source->m_TC->transform->Position();
    flying->SendSingleFlyingResources(Vector3(glm::clamp(Vector2(place), feed - half, feed + half), place.z),
                                      gold, gift->gold, m_stateEntity, source->m_camera);
}

/// Whoever goes on giving reads the new numbers each time. A second tap on the button ends that.
void ClanChatStateSubMenu::ExplainLimits(UIComponent* button) {
    m_limits = ShowLimits(button);
    m_limitsButton = m_limits ? button : nullptr;
}

UICToolTip* ClanChatStateSubMenu::ShowLimits(UIComponent* button) {
    const Data::DonationConfig& rules = *GameConfig::m_donationConfig;
    const DonationLimits* given = m_playerData->donationLimits;
    const DateTime now = ServerTime::UtcNow();
    // Days begin at that hour, and weeks with Monday.
    const DateTime shifted = now - TimeSpan::FromSeconds(3600.0 * rules.dailyDonationResetHour);
    constexpr int kDay = 86400;
    const int sinceMidnight = shifted.Hour() * 3600 + shifted.Minute() * 60 + shifted.Second();
    const int daysLeft = shifted.DayOfWeek() == 0 ? 1 : 8 - shifted.DayOfWeek();
    const auto paragraph = [](const char* header, int amount, int most, int seconds, const char* color) {
        const TimeValues values = TimeValues::FromSeconds(seconds);
        const std::string time(Trim(UICTimerText::GetTimeString(values, TimeValueFlags(values, 2))));
        return UICToolTip::Paragraph{I18n::Translate(header),
                                     IntText(amount) + "/" + IntText(most) + "\n<size=80%>" +
                                         I18n::Translate("clan_daily_donation_reset_in_info", {time}) +
                                         "</size>",
                                     color};
    };
    // Where it covers neither the card nor its buttons.
    auto* tooltip =
        New<UICToolTip>(button,
                        std::vector{paragraph("clan_daily_donation_limit_info", given ? given->Today(now) : 0,
                                              rules.GetDailyDonationLimit(m_playerData->rank),
                                              kDay - sinceMidnight, "#89ff39"),
                                    paragraph("weekly_mythic_limit", given ? given->MythicThisWeek(now) : 0,
                                              rules.GetWeeklyMythicDonationLimit(m_playerData->rank),
                                              daysLeft * kDay - sinceMidnight, "#FF981F")},
                        TooltipForm{.offset = {-0.46, 0.24, ScreenHeight}});
    tooltip->Open();
    return tooltip;
}

}  // namespace Brindlemark
