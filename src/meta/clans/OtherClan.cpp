#include "meta/clans/OtherClan.h"

#include <algorithm>

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Input.h"
#include "framework/TweenS.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanInbox.h"
#include "meta/clans/ClanInformationStateUI.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/MemberProfile.h"
#include "meta/field/Lobby.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::AnswerOf;
using Data::PlayerProfileData, Data::TeamDataObject, Data::TeamInviteDataObject;
using enum RelativeTo;

void OtherClanPopup::Construct(BmState* screen, TeamDataObject* clan) {
    UIFramedPopup::Construct(screen, PopupSize::PAPER,
                             I18n::Translate("clan_other_clan_information_popup_header"));
    m_view = New<ClanInformationStateUI>(
        m_content, screen->m_playerData->playerId,
        ClanInformationStateUI::MemberAction(this, [this](PlayerProfileData* member) {
            New<ViewOwnClanMemberProfile>(m_screen, member, m_clan.Get());
        }));
    ShowClan(clan);
    Open();
    m_view->SetScrollCameraToBeScaledWithTween(m_popup->m_inTween);
}

/// The clan may invite the player meanwhile.
void OtherClanPopup::Step() {
    UIFramedPopup::Step();
    if (IsRetired() || m_screen->IsRetired() || !Engine::Input::Touches().empty() || m_shownFor == Player())
        return;
    ShowHeader();
    Update();
}

void OtherClanPopup::ShowHeader() {
    m_view->ShowClan(*m_clan);
    ShowJoinButton();
    m_view->AddClanButton(I18n::Translate("clan_report_clan_button_label"), {this, &OtherClanPopup::Report},
                          ButtonColorScheme::Red);
}

void OtherClanPopup::ShowClan(TeamDataObject* clan) {
    m_clan = clan;
    ShowHeader();
    const ClanNotes::Members* members = ClanNotes::Current().FindMembers(clan->id);
    members ? m_view->ShowMembers(*members) : m_view->ShowThatItWaits();
    const bool isOld = members && std::ssize(*members) != clan->memberCount;  // people have come or gone
    if (!members || (isOld && !m_hasAskedForMembers)) LoadMembers();
}

void OtherClanPopup::LoadClan() {
    const auto loaded = [this](HttpC* answer) {
        const Ref<TeamDataObject> clan = AnswerOf<TeamDataObject>(answer);
        if (!clan || IsRetired()) return;
        ShowClan(clan);
        Update();
    };
    TeamDataObject::GetTeam(m_clan->id, {.ok = {this, loaded}, .error = {this, [] {}}});
}

/// Those that were known stay until then.
void OtherClanPopup::LoadMembers() {
    constexpr int kKnownSeconds = 300'000;
    m_hasAskedForMembers = true;
    const auto loaded = [this, clan = m_clan](HttpC* answer) {
        const Ref<Data::TeamMembers> list = AnswerOf<Data::TeamMembers>(answer);
        if (!list || !Lobby::Current()) return;  // a new login has begun
        ClanNotes::Current().KeepMembers(clan->id, list->members, kKnownSeconds);
        if (IsRetired()) return;
        m_view->ShowMembers(list->members);
        Update();
    };
    const auto refused = [this](const Any& code) {
        if (IsRetired()) return;
        if (!ClanNotes::Current().FindMembers(m_clan->id)) m_view->ShowMembers({});
        Update();
        ShowClanError(m_screen, code.Get<std::string>());
    };
    TeamDataObject::GetMembers(m_clan->id, {.ok = {this, loaded}, .error = {this, refused}});
}

// --- Getting in

/// The newest one into that clan; none when the player isn't invited.
static const TeamInviteDataObject* InviteInto(const TeamDataObject& clan, const Data::PlayerData& player) {
    const auto& invites = player.teamInvites;
    const auto found =
        std::find_if(invites.rbegin(), invites.rend(),
                     [&](const TeamInviteDataObject* invite) { return clan.id == invite->clanId; });
    return found == invites.rend() ? nullptr : found->Get();
}

Data::Newcomer OtherClanPopup::Player() const {
    const Data::PlayerData& player = *m_screen->m_playerData;
    return {.mmr = player.mmr,
            .isInClan = player.team != nullptr,
            .isInvited = InviteInto(*m_clan, player) != nullptr,
            .hasApplied = ClanNotes::Current().HasApplied(m_clan->id)};
}

void OtherClanPopup::ShowJoinButton() {
    using enum TeamDataObject::JoinType;
    const Data::Newcomer& who = m_shownFor = Player();
    const char* label = who.isInvited && m_clan->joinType != Open     ? "clan_accept_invite_button_label"
                        : m_clan->joinType == Apply && who.hasApplied ? "clan_apply_button_cant_apply_label"
                        : m_clan->joinType == Apply || m_clan->joinType == Closed
                            ? "clan_apply_button_apply_label"
                            : "clan_join_clan_button_label";
    m_joinButton = m_view->AddClanButton(I18n::Translate(label), {}, ButtonColorScheme::Orange);
    ClansStateUI::Offer(m_joinButton, Data::WhyNotJoin(who, *m_clan), {this, &OtherClanPopup::Join});
}

void OtherClanPopup::Join() {
    const TeamInviteDataObject* invite = InviteInto(*m_clan, *m_screen->m_playerData);
    if (!invite && m_clan->joinType == TeamDataObject::JoinType::Apply) return Apply();
    const auto joined = [this, screen = m_screen](HttpC* answer) {
        const Ref<Data::TeamJoinDataObject> news = AnswerOf<Data::TeamJoinDataObject>(answer);
        if (!IsRetired()) Destroy();
        if (news && news->team) ClanState::Joined(screen, news->team, news->raidData);
    };
    // Clans end, and with them their invitations. Others have changed since the player opened them.
    const Ref<Data::PlayerData> player = m_screen->m_playerData;
    const auto refused = [this, player] {
        ClanRecommendationAndInvitesInboxState::Refresh(player);
        if (!IsRetired()) LoadClan();
    };
    const Corbeline::RequestCallbacks callbacks = Errand(m_screen, {this, joined}, {this, refused});
    SoundManager::PlayUISound("/UIButtonGeneral");
    invite ? TeamInviteDataObject::AcceptInvite(invite->_id.Text(), callbacks)
           : TeamDataObject::JoinTeam(m_clan->id, callbacks);
}

void OtherClanPopup::Apply() {
    const auto applied = [this](HttpC* answer) {
        if (!Lobby::Current()) return;
        if (const Ref<Data::TeamApplicationDataObject> application =
                AnswerOf<Data::TeamApplicationDataObject>(answer))
            ClanNotes::Current().m_applications.push_back(application);
        if (IsRetired()) return;
        ShowClan(m_clan);
        Update();
    };
    const auto showClan = [clan = m_clan](UIComponent* area) {
        New<ClanEntryUI>(area, *clan, ClanEntryUI::BuildConfig{})->SetTouchableOff();
    };
    New<ClanTextPopup>(
        m_screen,
        ClanTextPopup::Question{.title = I18n::Translate("clan_apply_popup_header"),
                                .placeholder = I18n::Translate("clan_apply_popup_input_textbox_placeholder"),
                                .button = I18n::Translate("clan_submit_application_button_label"),
                                .maxCharacters = Data::ClanLimits::kLongestApplication,
                                .subject = {this, showClan},
                                .portraitId = m_screen->m_playerData->portraitId},
        Delegate<void(const std::string&)>(this, [this, applied](const std::string& text) {
            Data::TeamApplicationDataObject::Apply(
                m_clan->id, text.empty() ? I18n::Translate("clan_default_application_message") : text,
                Errand(m_screen, {this, applied}));
        }));
}

// --- Reporting

void OtherClanPopup::Report() {
    const auto reported = [] {
        if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera)
            text->AddMessage(I18n::Translate("clan_clan_reported_successfully_floating_text"), 0.7f, 0.5f,
                             {0.5f, 0.5f});
    };
    const auto whyNot = [](const std::string& text) -> std::string {
        return Trim(text).empty() ? "clan_no_reason_inputted_clan_report" : "";
    };
    New<ClanTextPopup>(m_screen,
                       ClanTextPopup::Question{
                           .title = I18n::Translate("clan_report_clan_popup_header"),
                           .instruction = I18n::Translate("clan_report_clan_popup_instruction"),
                           .placeholder = I18n::Translate("clan_report_clan_popup_input_textbox_placeholder"),
                           .button = I18n::Translate("clan_report_clan_popup_button_label"),
                           .maxCharacters = Data::ClanLimits::kLongestReason,
                           .whyNot = {nullptr, whyNot},
                           .scheme = ButtonColorScheme::Red},
                       Delegate<void(const std::string&)>(this, [this, reported](const std::string& reason) {
                           Data::ReportingDataObject::ReportClan(m_clan->id, reason,
                                                                 Errand(m_screen, {m_screen, reported}));
                       }));
}

}  // namespace Brindlemark
