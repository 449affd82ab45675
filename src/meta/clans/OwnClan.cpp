#include "meta/clans/OwnClan.h"

#include <algorithm>
#include <utility>

#include "common/Actions.h"
#include "content/I18n.h"
#include "data/ClanRules.h"
#include "data/Player.h"
#include "engine/Input.h"
#include "engine/RichText.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/clans/ClanForm.h"
#include "meta/clans/ClanInformationStateUI.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/MemberProfile.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/Tooltips.h"
#include "net/Requests.h"

namespace Brindlemark {

using Corbeline::AnswerOf, Corbeline::ServerTime;
using Data::PlayerProfileData, Data::TeamDataObject;

static constexpr int kUpToDateSeconds = 60;

static int64_t InAMinute() {
    return ServerTime::EpochSeconds() + kUpToDateSeconds;
}

void ViewOwnClanInfoState::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    PassAction(Actions::BACK);
}

void ViewOwnClanInfoState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    m_view = New<ClanInformationStateUI>(
        m_content, m_playerData->playerId,
        ClanInformationStateUI::MemberAction(this, [this](PlayerProfileData* member) {
            New<ViewOwnClanMemberProfile>(this, member, m_playerData->teamData.Get());
        }));
    // At first the members are those of the login.
    if (int64_t& next = ClanNotes::Current().m_nextMemberLoad; next == 0) next = InAMinute();
    m_playerData->teamData ? ShowClan() : LoadMembers();
    m_content->Update();
}

void ViewOwnClanInfoState::ShowClan() {
    const TeamDataObject& clan = *m_playerData->teamData;
    m_view->ShowClan(clan);
    m_view->AddClanButton(I18n::Translate("clan_leave_clan_button_label"),
                          {this, &ViewOwnClanInfoState::AskWhetherToLeave}, ButtonColorScheme::Red);
    auto* edit = m_view->AddClanButton(I18n::Translate("clan_edit"), {});
    ClansStateUI::Offer(edit, Data::WhyNotEdit(m_playerData->team),
                        {this, [this] { New<ClanSettingsPopup>(this); }});
    ShowMembers();
}

void ViewOwnClanInfoState::ShowMembers() {
    const TeamDataObject& clan = *m_playerData->teamData;
    if (clan.members.IsNull()) {
        ClanNotes::Current().m_nextMemberLoad = 0;
        return m_view->ShowThatItWaits();
    }
    // The player is here right now, whatever the server has heard by then.
    ClanNotes::Members members = clan.members;
    const auto self = std::ranges::find(members, m_playerData->playerId, &PlayerProfileData::playerId);
    auto* own = New<PlayerProfileData>(*m_playerData);
    own->lastLogin = ServerTime::UtcNow();
    self == members.end() ? members.emplace_back(own) : * self = own;
    ClanInformationStateUI::Online online = clan.online;
    online.insert(m_playerData->playerId);
    m_view->ShowMembers(members, online);
}

// --- News

void ViewOwnClanInfoState::ShowNews() {
    if (auto* open = Main::m_currentGame->GetActiveStateOfType<ViewOwnClanInfoState>())
        open->m_hasNews = true;
}

void ViewOwnClanInfoState::TakeClan(Data::PlayerData& player, TeamDataObject* clan) {
    if (!player.team || player.team->teamId != clan->id.Value()) return;  // they have left it meanwhile
    if (const Ref<TeamDataObject> before = std::exchange(player.teamData, clan)) {
        clan->members = before->members;
        clan->online = before->online;
    }
    clan->IndexMembers();
    ShowNews();
    Data::TeamMembership& self = *player.team;
    if (clan->clanTag == self.clanTag && clan->bannerID == self.bannerId) return;
    self.clanTag = clan->clanTag;
    self.bannerId = clan->bannerID;
    EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
}

void ViewOwnClanInfoState::TakeMembers(Data::PlayerData& player, const ClanNotes::Members& members) {
    if (!player.team || !player.teamData || !Lobby::Current()) return;
    TeamDataObject& clan = *player.teamData;
    clan.members = members;
    clan.memberCount = static_cast<int>(members.size());
    // What the list says of the player is older than their last battles.
    clan.mmr = 0;
    for (const PlayerProfileData* member : members)
        clan.mmr += member->playerId == player.playerId ? player.mmr : member->mmr;
    clan.IndexMembers();
    const PlayerProfileData* self = clan.FindMember(player.playerId);
    if (self && self->team) player.team->role = self->team->role;
    ClanNotes::Current().KeepMembers(clan.id, members, kUpToDateSeconds);
    ShowNews();
}

void ViewOwnClanInfoState::Execute() {
    BmState::Execute();
    // Made anew, a list that is being scrolled would stop, and a tooltip go with what it explains.
    const bool isInUse = !Engine::Input::Touches().empty() || UICToolTipCustomizable::IsOneOpen();
    if (m_hasNews && m_view && m_playerData->teamData && !isInUse) {
        m_hasNews = false;
        ShowClan();
        m_view->Update();
    }
    if (m_view && !IsRetired() && !m_isLoading && m_playerData->team &&
        ServerTime::EpochSeconds() >= ClanNotes::Current().m_nextMemberLoad)
        LoadMembers();
}

/// What can't be had now is asked for again later; what was known stays.
void ViewOwnClanInfoState::LoadMembers() {
    m_isLoading = true;
    if (!m_playerData->teamData) m_view->ShowThatItWaits();
    Load(m_playerData, {this, [this] { m_isLoading = false; }});
}

void ViewOwnClanInfoState::Load(Data::PlayerData* player, const Delegate<void()>& ended) {
    if (!player->team) return;
    ClanNotes::Current().m_nextMemberLoad = InAMinute();
    const std::string id = player->team->teamId;
    const auto membersLoaded = [player = Ref(player), id, ended](HttpC* answer) {
        const Ref<Data::TeamMembers> list = AnswerOf<Data::TeamMembers>(answer);
        if (!list) return ended();
        const auto clanLoaded = [player, members = list->members, ended](HttpC* c) {
            const Ref<TeamDataObject> clan = AnswerOf<TeamDataObject>(c);
            // Meanwhile they may have logged in anew, or left the clan.
            const Lobby* lobby = Lobby::Current();
            if (clan && lobby && lobby->m_playerData == player) TakeClan(*player, clan);
            if (clan && player->teamData == clan) TakeMembers(*player, members);
            ended();
        };
        TeamDataObject::GetTeam(
            id, {.ok = {player, clanLoaded}, .fail = {player, ended}, .error = {player, ended}});
    };
    TeamDataObject::GetMembers(
        id, {.ok = {player, membersLoaded}, .fail = {player, ended}, .error = {player, ended}});
}

// --- Leaving

void ViewOwnClanInfoState::AskWhetherToLeave() {
    const auto left = [this] { ClanState::Left(this); };
    const TeamDataObject& clan = *m_playerData->teamData;
    const char* question = clan.memberCount == 1 ? "clan_leave_clan_confirm_last_member_content"
                                                 : "clan_leave_clan_confirm_content";
    AskClanQuestion(this,
                    {I18n::Translate("clan_leave_clan_confirm_header"),
                     I18n::Translate(question, {Engine::RichText::Escape(clan.name)}),
                     I18n::Translate("clan_leave_clan_confirm_button_label"), ButtonColorScheme::Red},
                    {this, [this, left] { TeamDataObject::LeaveTeam(Errand(this, {this, left})); }});
}

}  // namespace Brindlemark
