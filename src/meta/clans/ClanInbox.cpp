#include "meta/clans/ClanInbox.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/OtherClan.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Dividers.h"
#include "net/Requests.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::AnswerOf, Corbeline::UICTextbox;
using Data::TeamDataObject, Data::TeamInviteDataObject;
using enum RelativeTo;

using Inbox = ClanRecommendationAndInvitesInboxState;

void Inbox::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    PassAction(Actions::BACK);
}

static void AddLine(UIComponent* list, const char* text) {
    auto* line = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.08 * ScreenShortest});
    Add<UICTextbox>(line, {.width = 0.85 * ParentWidth, .depth = -2}, I18n::Translate(text),
                    ClansStateUI::ClanStateBaseText(), Align::Center);
}

void Inbox::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    m_lastVisit = Settings::LastTimeInvitationViewWasOpened;
    Settings::LastTimeInvitationViewWasOpened = Corbeline::ServerTime::UtcNow();

    m_view = New<Corbeline::UIContainerScrollableVertical>(m_content, nullptr, "ContainerVerticalScroll");
    UIComponent* list = m_view->m_vertiList;
    list->SetMargins({0.03, 0.03, 0.02, 0.02});
    const auto addList = [list] {
        auto* part = Add<UIVerticalList>(list, {.width = 1 * ParentWidth});
        static_cast<UIList*>(part)->SetSpacing(0.006f, ScreenShortest);
        return part;
    };
    m_inviteList = addList();
    ClansStateUI::AddViewHeader(list, I18n::Translate("clan_recommendations_sub_header"));
    m_clanList = addList();
    AddLine(list, "clan_recommendations_footer_text");
    Refresh(m_playerData);
    LoadClans();
    m_content->Update();
}

// --- Invitations

void Inbox::Refresh(Data::PlayerData* player) {
    const auto load = [player = Ref(player)] {
        auto* open = Main::m_currentGame->GetActiveStateOfType<Inbox>();
        if (!open) return;
        Settings::LastTimeInvitationViewWasOpened = Corbeline::ServerTime::UtcNow();  // they are seen at once
        if (!(player->teamInvites.empty() && open->m_invites.empty())) open->LoadInvites();
    };
    const auto loaded = [player = Ref(player), load](HttpC* answer) {
        if (const Ref<Data::TeamInviteList> list = AnswerOf<Data::TeamInviteList>(answer))
            player->teamInvites = list->data;
        load();
    };
    TeamInviteDataObject::GetInvites(
        {.ok = {player, loaded}, .fail = {player, load}, .error = {player, load}});
}

void Inbox::LoadInvites() {
    if (m_invites.empty()) ClansStateUI::AddWheel(m_inviteList);
    m_view->Update();
    const auto loaded = [this](HttpC* answer) {
        if (IsRetired()) return;
        if (const Ref<TeamInviteDataObject::InviteDatas> details =
                AnswerOf<TeamInviteDataObject::InviteDatas>(answer))
            m_invites = TeamInviteDataObject::Resolve(m_playerData->teamInvites, *details);
        if (m_invites.empty()) m_playerData->teamInvites.clear();
        ShowInvites();
    };
    const auto refused = [this](const Any& code) {
        if (IsRetired()) return;
        ShowInvites();
        ShowClanError(this, code.Get<std::string>());
    };
    TeamInviteDataObject::GetInviteDatas(m_playerData->teamInvites,
                                         {.ok = {this, loaded}, .error = {this, refused}});
}

void Inbox::ShowInvites() {
    constexpr size_t kMost = 5;
    m_inviteList->DestroyChildren();
    if (!m_invites.empty()) {
        ClansStateUI::AddViewHeader(m_inviteList, I18n::Translate("clan_you_have_been_invited_to_header"));
        for (const Invite& invite : m_invites)
            AddInvite(invite);
        AddLine(m_inviteList, m_invites.size() < kMost ? "clan_non_full_invitation_inbox_information_box"
                                                       : "clan_max_invitations_reached_information_box");
        auto* divider = New<UIPaperDivider>(m_inviteList);
        divider->Place({.width = 1 * ParentWidth, .height = 0.03 * ScreenShortest});
    }
    m_view->Update();
}

void Inbox::AddInvite(const Invite& invite) {
    constexpr double kHeight = 0.09;
    auto* row = Add<UICanvas>(m_inviteList, {.width = 1 * ParentWidth, .height = kHeight * ScreenShortest});
    auto* place = Add<UICanvas>(row, {.margins = {0, 1.1 * kHeight, 0, 0}});
    auto* entry = New<ClanEntryUI>(
        place, *invite.clan,
        ClanEntryUI::BuildConfig{
            .showMemberCount = true, .showRequirement = true, .invitedBy = invite.inviter->name});
    entry->SetHitAction({this, [this, clan = invite.clan] { New<OtherClanPopup>(this, clan); }});
    const auto& all = m_playerData->teamInvites;
    const auto stored = std::ranges::find_if(
        all, [&](const TeamInviteDataObject* each) { return each->_id.Text() == invite.inviteId; });
    if (stored != all.end() && (*stored)->GetTimeStamp() > m_lastVisit)
        New<UICNotificationSingle>(entry, NewNotification, 0);
    auto* decline = ClansStateUI::AddButton(row, {.width = 1 * OwnHeight, .align = {.x = 1}}, "",
                                            {this, [this, id = invite.inviteId] { Decline(id); }},
                                            ButtonColorScheme::White);
    EntityManager::AddTagForEntity(decline->m_entity, "Decline " + invite.clan->name.Value());
    Add<Corbeline::UICSpriteFitted>(decline, {.height = 0.8 * ParentHeight, .depth = -3},
                                    SpriteS::GetFrame("icon_decline"));
}

/// Whatever the server says of it.
void Inbox::Decline(const std::string& inviteId) {
    SoundManager::PlayUISound("/UIButtonGeneral");
    TeamInviteDataObject::DeclineInvite(inviteId, {.fail = {this, [] {}}, .error = {this, [] {}}});
    std::erase_if(m_invites, [&](const Invite& invite) { return invite.inviteId == inviteId; });
    std::erase_if(m_playerData->teamInvites,
                  [&](const TeamInviteDataObject* invite) { return invite->_id.Text() == inviteId; });
    ShowInvites();
}

// --- Clans that would suit the player

void Inbox::LoadClans() {
    ClansStateUI::AddWheel(m_clanList);
    const auto show = [this] {
        if (IsRetired()) return;
        m_clanList->DestroyChildren();
        if (m_clans.empty()) AddLine(m_clanList, "clan_no_clans_found_seach_result");
        ShowMoreClans();
    };
    const auto loaded = [this, show](HttpC* answer) {
        if (const Ref<Data::TeamList> list = AnswerOf<Data::TeamList>(answer)) m_clans = list->data;
        show();
    };
    const auto refused = [this, show](const Any& code) {
        show();
        if (!IsRetired()) ShowClanError(this, code.Get<std::string>());
    };
    TeamDataObject::GetRecommendedTeams({.ok = {this, loaded}, .error = {this, refused}});
}

void Inbox::ShowMoreClans() {
    constexpr size_t kAtOnce = 5;
    if (m_moreClans) m_moreClans->DestroyNow();
    const auto end = m_clans.begin() + static_cast<ptrdiff_t>(std::min(kAtOnce, m_clans.size()));
    for (const Ref<TeamDataObject>& clan : std::vector(m_clans.begin(), end)) {
        auto* entry = New<ClanEntryUI>(
            m_clanList, *clan,
            ClanEntryUI::BuildConfig{.showMemberCount = true, .showJoinType = true, .showRequirement = true});
        entry->SetHitAction({this, [this, clan] { New<OtherClanPopup>(this, clan); }});
    }
    m_clans.erase(m_clans.begin(), end);
    if (!m_clans.empty())
        m_moreClans =
            ClansStateUI::AddButton(m_clanList, {.width = 4 * OwnHeight, .height = 0.09 * ScreenShortest},
                                    I18n::Translate("clan_recommendations_load_more_button_label"),
                                    {this, [this] {
                                         SoundManager::PlayUISound("/UIButtonSmall");
                                         ShowMoreClans();
                                     }});
    m_view->Update();
}

}  // namespace Brindlemark
