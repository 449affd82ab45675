#include "meta/clans/ClanState.h"

#include <algorithm>

#include "battle/modes/BattleFight.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/clans/ClanForm.h"
#include "meta/clans/ClanInbox.h"
#include "meta/clans/ClanLeaderboardState.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClanSearch.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/Leaderboards.h"
#include "meta/clans/OwnClan.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/TabbedPopup.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using Corbeline::UIPopupTabs, Corbeline::UIRootContainer;
using Data::TeamDataObject;
using enum RelativeTo;

// --- Its tabs

struct ClanState::TabRow {
    enum Who { Members, Others, All };
    ClanTab tab;
    Who who;
    const char* title;  ///< the key of its text; only a name for tabs with an icon
    const char* icon;   ///< shown in place of it; "" for none
    State* (*make)(ClanState* clans, UIComponent* content);
};

template <class T>
static State* Make(ClanState* clans, UIComponent* content) {
    return New<T>(*clans, content);
}

const ClanState::TabRow ClanState::kTabs[] = {
    {ClanTab::Chat, TabRow::Members, "clan_chat_header", "",
     [](ClanState* clans, UIComponent* content) { return Lobby::Current()->MakeClanChat(*clans, content); }},
    {ClanTab::Info, TabRow::Members, "clan_info_header", "", &Make<ViewOwnClanInfoState>},
    {ClanTab::Recommendations, TabRow::Others, "clan_recommendations_header", "",
     &Make<ClanRecommendationAndInvitesInboxState>},
    {ClanTab::Create, TabRow::Others, "clan_create_header", "", &Make<CreateClanState>},
    {ClanTab::Leaderboards, TabRow::All, "Leaderboards tab", "leaderboard_icon", &Make<ClanLeaderboardState>},
    {ClanTab::Search, TabRow::All, "Search tab", "icon_search", &Make<ClanSearchParentState>},
};

bool ClanState::IsShown(const TabRow& tab) const {
    return tab.who == TabRow::All || (tab.who == TabRow::Members) == m_isInClan;
}

void ClanState::AddTab(const TabRow& tab) {
    const std::string label = *tab.icon ? "" : I18n::Translate(tab.title);
    const auto open = [this, &tab](UIComponent* content) { OpenTab(tab, content); };
    auto* added =
        m_tabs->AddTab(Corbeline::TabsControl::CreateContent(this, open), label, label, tab.icon, tab.icon);
    EntityManager::AddTagForEntity(added->m_entity, tab.title);
}

void ClanState::OpenTab(const TabRow& tab, UIComponent* content) {
    if (m_subStateMachine->GetCurrentState()) {
        SoundManager::PlayUISound("/UIButtonSmall");
        m_subStateMachine->ClearState();  // which keeps what was typed
    }
    content->DestroyChildren();
    m_subStateMachine->ChangeStateImmediately(tab.make(this, content));
}

// --- The screen

void ClanState::Construct(const IBmState& shared) {
    BmState::Construct(shared);
    m_isInClan = m_playerData->team && !m_playerData->team->teamId.empty();
    m_firstTab = m_isInClan ? ClanTab::Chat : ClanTab::Recommendations;
    SetAction(Actions::BACK, {this, &ClanState::Close});
    EventS::SubscribeToEvent(m_stateEntity, UICPlayerBanner::EVENT_SOURCE,
                             UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED,
                             {this, &ClanState::ClanChanged});
}

void ClanState::Construct(const IBmState& shared, ClanTab tab) {
    Construct(shared);
    m_firstTab = tab;
}

void ClanState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    BattleFight::Pause(m_parentState, true);
    Lobby::Current()->SeeClanChat();
    SoundManager::PlayUISound("/UIButtonGeneral");
    // On the squarest screens it would be wider than these.
    const double form = std::min(1.42, 1.065 * UIManager::ScreenAspectRatio());
    UIMaterial* wood = UIConfig::WoodMaterial();
    m_ui = New<UIRootContainer>(this, false, false, false, false, "UIClansState");
    m_ui->CreateUniqueCamera();
    m_ui->DarkenBeneath({this, &ClanState::Close});
    auto* area = Add<Corbeline::UIContainer>(m_ui,
                                             {.width = form * OwnHeight,
                                              .height = 0.9 * ParentHeight,
                                              .align = {.y = 0.1},
                                              .depth = -20,
                                              .stopsTouches = true},
                                             wood, "ContainerScaleToParent");
    std::vector<const TabRow*> shown;
    for (const TabRow& tab : kTabs)
        if (IsShown(tab)) shown.push_back(&tab);
    const auto first = std::ranges::find(shown, m_firstTab, &TabRow::tab);
    m_tabs = New<UIPopupTabs>(area, wood, first == shown.end() ? 0 : static_cast<int>(first - shown.begin()),
                              false);
    m_tabs->m_content.Component()->SetDrawHandler(DrawPlate(ClanPlate::Paper));
    m_tabs->m_header->Divider()->SetDrawHandler({wood, &UIMaterial::PopupContentDrawHandler});
    m_tabs->m_header->TabsControl()->m_activeTabSizeDifferenceMultiplier = 0;
    // Two have words, and two have icons.
    for (const TabRow* tab : shown)
        m_tabs->m_header->TabsControl()->m_tabWidths.push_back(*tab->icon ? 0.17f : 0.33f);
    for (const TabRow* tab : shown)
        AddTab(*tab);
    AddExitButton(*m_tabs, {this, &ClanState::Close}, 0.3f);
    New<TemporaryResourceBar>(*this, m_ui);
    m_ui->FreezeBackground();
    m_ui->Update();
    m_ui->TweenIn();
    m_ui->FadeWhenClosed();
    if (!m_isInClan)
        Data::TeamApplicationDataObject::GetPlayerApplications(
            {.ok = {this, &ClanState::TakeApplications}, .error = {this, [] {}}});
    TellWhatHappened();
}

/// The answered ones are gone.
void ClanState::TakeApplications(HttpC* answer) {
    const Ref<Data::TeamApplicationList> list = Corbeline::AnswerOf<Data::TeamApplicationList>(answer);
    if (!list || !Lobby::Current()) return;
    const auto before = std::exchange(ClanNotes::Current().m_applications, list->data);
    if (!before.empty() && list->data.empty()) FindOwnClan(this);
}

void ClanState::Close() {
    if (!m_stateMachine) return;
    SoundManager::PlayUISound("/UIButtonClose");
    m_stateMachine->ClearState();
}

void ClanState::Exit() {
    BmState::Exit();
    Lobby::Current()->SeeClanChat();
    ClanNotes::Current().m_nextBoard = 0;
    m_ui->Destroy();
    BattleFight::Pause(m_parentState, false);
}

// --- What players read first

/// What clans are, once; and who has thrown the player out or let them in.
void ClanState::TellWhatHappened() {
    ClanNotes::Current().m_hasLostClan = false;
    const Ref<Data::PlayerData> player = m_playerData;
    if (const Ref<KickReason> kicked = std::exchange(player->kicked, nullptr)) {
        TeamDataObject::AcknowledgeKick({.error = {this, [] {}}});
        std::string text = I18n::Translate("clan_player_kicked_information_popup_content");
        if (!kicked->reason.empty())
            text += " " + I18n::Translate("formatted_quotation", {Engine::RichText::Escape(kicked->reason)});
        AskClanQuestion(this,
                        {.title = I18n::Translate("clan_player_kicked_information_popup_header"),
                         .text = text,
                         .button = I18n::Translate("ok"),
                         .sound = ""},
                        {this, &ClanState::TellWhatHappened});
        return;
    }
    if (m_isInClan && !player->team->acceptorName.empty()) {
        TeamDataObject::AcknowledgeApplicationApproval({.error = {this, [] {}}});
        const std::string acceptor = std::exchange(player->team->acceptorName, {}),
                          clan = player->teamData ? player->teamData->name.Value() : "";
        AskClanQuestion(
            this,
            {.title = I18n::Translate("clan_player_accepted_to_clan_popup_header"),
             .text = I18n::Translate("clan_player_accepted_to_clan_popup_content",
                                     {Engine::RichText::Escape(acceptor), Engine::RichText::Escape(clan)}),
             .button = I18n::Translate("ok"),
             .sound = ""},
            {});
        return;
    }
    if (m_isInClan || GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::clanPopup)) return;
    auto* lesson =
        New<UIFramedPopup>(this, PopupSize::PURCHASE_WIDE, I18n::Translate("ftue_clan_popup_header"));
    lesson->AddPicture("tutorial_clans");
    lesson->AddText(I18n::Translate("ftue_clan_popup_content"));
    lesson->AddButton(I18n::Translate("ok"), {lesson, &UIFramedPopup::Close});
    lesson->SetCloseAction({this, [player] {
                                Metrics::SendFTUEMetricEvent("FTUE_clan_popup_close");
                                GameManager::m_ftueManager->SetFtueStepFinished(player, FtueSteps::clanPopup);
                            }});
    lesson->Open("");
}

// --- Another clan, or none

void ClanState::ClanChanged() {
    const bool isInClan = m_playerData->team && !m_playerData->team->teamId.empty();
    if (IsRetired() || isInClan == m_isInClan || !m_stateMachine || m_stateMachine->GetChangeToState())
        return;
    isInClan ? OpenAnew(ClanTab::Chat) : Close();
}

void ClanState::OpenAnew(ClanTab tab) {
    m_stateMachine->ChangeState(New<ClanState>(*this, tab));
}

static void TellOthers() {
    Leaderboards::ForgetRunning();
    EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
}

void ClanState::Joined(BmState* screen, TeamDataObject* clan, Data::RaidData* raidData, ClanTab tab) {
    Data::PlayerData& player = *screen->m_playerData;
    const Ref<Data::ClanUpdateDataObject> change = New<Data::ClanUpdateDataObject>();
    change->clanUpdate = true;
    change->newClan = clan;
    change->raidData = raidData;
    player.UpdateClan(*change);
    player.team->acceptorName.clear();  // they know
    player.teamInvites.clear();
    ClanNotes::Current().ForgetMembers(clan->id);
    if (auto* open = Main::m_currentGame->GetActiveStateOfType<ClanState>()) open->OpenAnew(tab);
    TellOthers();
}

void ClanState::FindOwnClan(BmState* screen) {
    const Ref<Data::PlayerData> player = screen->m_playerData;
    if (player->team) return;
    const auto ignore = [] {};
    const auto found = [player, ignore](HttpC* answer) {
        const Ref<Data::PlayerProfileData> self = Corbeline::AnswerOf<Data::PlayerProfileData>(answer);
        if (player->team || !self || !self->team) return;
        const auto loaded = [player, self](HttpC* c) {
            const Ref<Data::ClanUpdateDataObject> news = New<Data::ClanUpdateDataObject>();
            news->clanUpdate = true;
            news->newClan = Corbeline::AnswerOf<TeamDataObject>(c);
            if (player->team || !news->newClan) return;
            player->UpdateClan(*news);
            player->team = self->team;
            TellOthers();
        };
        TeamDataObject::GetTeam(
            self->team->teamId,
            {.ok = {player, loaded}, .fail = {player, ignore}, .error = {player, ignore}});
    };
    Data::PlayerProfileData::GetFromServer(
        player->playerId, {.ok = {player, found}, .fail = {player, ignore}, .error = {player, ignore}});
}

void ClanState::LookForNews(BmState* screen) {
    if (screen->m_playerData->team) return;
    ClanRecommendationAndInvitesInboxState::Refresh(screen->m_playerData);
    FindOwnClan(screen);
}

void ClanState::Left(BmState* screen) {
    Data::PlayerData& player = *screen->m_playerData;
    if (player.team) ClanNotes::Current().ForgetMembers(player.team->teamId);
    player.team = nullptr;
    player.teamData = nullptr;
    TellOthers();
}

}  // namespace Brindlemark
