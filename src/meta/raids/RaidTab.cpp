#include "meta/raids/RaidTab.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "app/Settings.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/SettingsRecords.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/events/EventView.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/BossInfo.h"
#include "meta/raids/BossPreview.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidRewards.h"
#include "meta/raids/RaidTimer.h"
#include "meta/raids/RaidView.h"
#include "meta/raids/TopClans.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

using enum RaidStatus;
using enum RelativeTo;
using Seen = RaidKind::Seen;

namespace {

/// Who of the boss's army stands on the field.
enum class Shown { Nobody, Boss, All };

Shown ShownIn(RaidStatus status, bool hasEnded, bool hasSeenEnd) {
    switch (status) {
        case TUTORIAL:
        case RUNNING:
            return hasEnded ? Shown::Boss : Shown::All;
        case WAITING_RESULTS:
            return Shown::Boss;
        case CLAIM_REWARD:
            return hasSeenEnd ? Shown::Nobody : Shown::Boss;
        default:
            return Shown::Nobody;
    }
}

bool IsFought(RaidStatus status) {
    return status == RUNNING || status == TUTORIAL;
}

}  // namespace

void RaidScreen::Construct(Lobby* lobby, UIComponent* container, GameMode mode) {
    LobbyScreen::Construct(lobby, container);
    m_kind = &RaidKind::Of(mode);
    SetAction(UIRaidView::ACTION_CLAIM, {this, &RaidScreen::Claim});
    SetAction(UIRaidView::ACTION_RATIONS, {this, [this] { GoToShopFor(m_kind->looks.soldRations); }});
    SetAction(UIRaidView::ACTION_ELIXIR, {this, [this](const std::string&, const Any& slot) {
                                              auto* picker = New<UIElixirPicker>(this, slot.Get<int>());
                                              picker->SetCloseAction({this, &RaidScreen::ArmyChanged});
                                              m_popup = picker;
                                          }});
    SetAction(UIRaidBossBanner::ACTION_INFO, {this, [this] {
                                                  if (Data::RaidState* raid = Raid())
                                                      m_popup = New<UIBossInfo>(this, *m_kind, raid);
                                              }});
    if (mode == GameMode::GRB) {
        SetAction("Back", {this, [this] {
                               SoundManager::PlayUISound("/UIButtonClose");
                               CallAction(ACTION_LEAVE);
                           }});
        SetAction(UIRaidView::ACTION_INFO, {this, [this] { ShowEventInfo(this, GameMode::GRB); }});
    }
    // What opens over the whole lobby.
    for (const char* action : {"ACTION_ENTER_RAID_REWARDS_OVERVIEW",
                               "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW", UITopClans::ACTION})
        SetAction(action, {this, [this, action] { m_lobby->CallAction(action); }});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_LEVEL_PRESET_CHANGED,
                             {this, &RaidScreen::ArmyChanged});
}

void RaidScreen::Unlink() {
    LobbyScreen::Unlink();
    m_boss = nullptr;
}

UIRaidView* RaidScreen::View() const {
    return m_view;
}

void RaidScreen::Enter() {
    LobbyScreen::Enter();
    const bool canFight =
        WhyLocked(m_kind->mode, *m_playerData).empty() && !m_kind->Owner(*m_playerData).empty();
    ShowOnField(m_kind->mode, canFight ? m_kind->mode : GameMode::NONE);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true,
                                                                   .showArmyEdit = canFight,
                                                                   .showClans = true,
                                                                   .showQuests = true,
                                                                   .showMessageCenter = true,
                                                                   .showSeasonPathButton = true,
                                                                   .showExitButton = true});
    SetupMenuButtons();
    TellWhatArmyLacks(canFight);
    if (canFight) PointAtUpgrades(this);
    m_kind->SeeRations(*m_playerData);
    Show(StatusNow());
    // Others have fought meanwhile.
    if (m_status != LOADING && m_status != LOCKED && m_status != NO_CLAN) Load();
}

void RaidScreen::Exit() {
    LobbyScreen::Exit();
    m_kind->SeeRations(*m_playerData);
    m_currentLevel->RemoveAllGameModeSpecificUnitsFromArmy();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_boss) m_boss->Destroy();
    if (m_view) m_view->DestroyNow();
    if (m_rewards) m_rewards->DestroyNow();
}

// --- What the raid is like now

Data::RaidState* RaidScreen::Raid() const {
    return m_kind->State(*m_playerData);
}

RaidStatus RaidScreen::StatusNow() const {
    RaidSituation now = RaidSituation::Of(*m_kind, *m_playerData);
    now.failedLoads = m_failedLoads;
    now.isLessonDue = m_kind->mode == GameMode::PVE &&
                      !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::raidRationGoalReward);
    return StatusOf(now);
}

bool RaidScreen::IsEndDue() const {
    const Data::RaidState* raid = Raid();
    return (IsFought(m_status) || m_status == WAITING_RESULTS) && raid &&
           raid->ResultsReady() <= Corbeline::ServerTime::UtcNow() &&
           !m_kind->HasSeen(&Seen::m_lastBossDeathAnimationSeen, *raid);
}

void RaidScreen::Execute() {
    constexpr int kTicksBetweenLooks = 20;
    LobbyScreen::Execute();
    const bool isBusy = IsRetired() || m_isPlaying || m_popup || m_subStateMachine->GetCurrentState() ||
                        !m_lobby->m_rightScroller->IsIdle();
    if (!isBusy && m_awaitsBoss) return PlayArrival();
    if (isBusy || ++m_ticks % kTicksBetweenLooks != 0) return;
    if (IsEndDue()) return PlayEnd();
    const bool hasRations = m_kind->Rations(*m_playerData->resources) > 0;
    if (const RaidStatus now = StatusNow(); now != m_status || hasRations != m_hasRations) return Show(now);
    if (m_status == RUNNING) ExplainNewBoss();
}

void RaidScreen::Show(RaidStatus status) {
    m_status = status;
    m_hasRations = m_kind->Rations(*m_playerData->resources) > 0;
    ArmyElixirs(*this).RemoveUsedUp();
    Lock(status == LOCKED ? WhyLocked(m_kind->mode, *m_playerData) : "");
    if (m_view) m_view->DestroyNow();
    m_view = New<UIRaidView>(m_container, m_lobby, *m_kind, status);
    m_view->m_state = this;
    ShowBoss();
    ShowField();
    const bool hasPlace = Raid() && Raid()->HasCompleteData() && Raid()->Own(m_playerData->playerId);
    if (m_rewards) m_rewards->DestroyNow();
    if (hasPlace) {
        const bool isWorld = m_kind->mode == GameMode::GRB;
        m_rewards = Add<UIRaidRewardsButton>(
            m_beside->m_leftContainer.Get(),
            {.width = Between(0.1, 0.13) * ScreenShortest,
             .align = {0, 0.55},
             .offset = {Between(0.1, 0.1, 0.17), 0, ScreenShortest}},
            *m_kind, m_playerData.Get(),
            isWorld ? "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW" : "ACTION_ENTER_RAID_REWARDS_OVERVIEW");
        m_rewards->m_state = this;  // hears of what is tapped
        m_rewards->Update();
    }
    if (status == LOADING) Load();
}

/// The boss, and whoever fights on the player's side against it.
void RaidScreen::ShowBoss() {
    if (m_boss) m_boss->Destroy();
    m_boss = nullptr;
    m_awaitsBoss = false;
    const Data::RaidState* raid = Raid();
    m_currentLevel->RemoveAllGameModeSpecificUnitsFromArmy();
    if (!raid || !raid->HasCompleteData()) return;
    const Shown shown = ShownIn(m_status, raid->ResultsReady() <= Corbeline::ServerTime::UtcNow(),
                                m_kind->HasSeen(&Seen::m_lastBossDeathAnimationSeen, *raid));
    if (shown == Shown::Nobody) return;
    m_boss = New<BossPreview>(m_lobby, *m_kind, *raid, shown == Shown::Boss);
    if (shown != Shown::All) return;
    m_kind->PutUpHelpers(*m_currentLevel, *raid, m_playerData->rank);
    // It waits until the field rests, so that players see it come.
    m_awaitsBoss = !m_kind->HasSeen(&Seen::m_lastSeenBossAppearAnimationID, *raid);
    m_awaitsBoss ? m_boss->Hide() : ShowArmor();
}

void RaidScreen::ShowArmor() {
    if (!m_view || !m_boss) return;
    m_boss->ShowLevels();
    if (!m_boss->Boss()) return;
    m_view->m_health = Add<UIBossHealthBar>(
        m_view.Get(), {.width = 6.2 * OwnHeight, .height = 0.022 * ScreenAverage, .depth = -2}, *m_kind,
        Raid()->ArmorLeft(m_playerData->playerId));
    m_view->m_health->Follow(m_boss->Boss());
    m_view->Update();
}

/// It can be flicked whenever a battle can be fought.
void RaidScreen::ShowField() {
    if (m_surface) m_surface->DestroyNow();
    const bool canFight = IsFought(m_status) && m_hasRations && !IsEndDue();
    if (!canFight) return m_lobby->StartBattlesFrom(nullptr);
    auto* surface = Add<UICanvas>(m_container.Get(), {.depth = 5}, true, "SCROLL CANVAS");
    surface->Update();
    m_surface = surface;
    m_lobby->StartBattlesFrom(surface,
                              {this, [lobby = m_lobby, kind = m_kind](TransformC* slide) -> BattleState* {
                                   return New<RaidBattleState>(*lobby, lobby.Get(), slide, *kind);
                               }});
}

void RaidScreen::ArmyChanged() {
    if (IsRetired() || !m_view) return;
    ArmyElixirs(*this).RemoveUsedUp();
    if (m_view->m_elixirs) m_view->m_elixirs->Refresh();
    if (IsFought(m_status) && m_boss) m_kind->PutUpHelpers(*m_currentLevel, *Raid(), m_playerData->rank);
}

// --- The boss comes and goes

void RaidScreen::PlayArrival() {
    m_awaitsBoss = false;
    m_kind->See(&Seen::m_lastSeenBossAppearAnimationID, *Raid());
    m_isPlaying = true;
    m_boss->Arrive({this, [this] {
                        m_isPlaying = false;
                        if (IsRetired()) return;
                        ShowArmor();
                        if (m_view && m_view->m_banner) m_view->m_banner->WiggleInfoButton();
                    }});
}

void RaidScreen::PlayEnd() {
    const Data::RaidState& raid = *Raid();
    const bool isDefeated = raid.BossHasBeenDefeated();
    m_kind->See(&Seen::m_lastBossDeathAnimationSeen, raid);
    m_lobby->StartBattlesFrom(nullptr);
    m_view->ShowResult(isDefeated);
    const Delegate<void()> then = {this, [this] {
                                       m_isPlaying = false;
                                       if (!IsRetired()) Show(StatusNow());
                                   }};
    if (!m_boss) return then();
    m_isPlaying = true;
    m_boss->Leave(isDefeated, then);
}

/// Once for each boss.
void RaidScreen::ExplainNewBoss() {
    if (Data::RaidState* raid = Raid(); raid && raid->raid && UIBossInfo::IsNew(*raid))
        m_popup = New<UIBossInfo>(this, *m_kind, raid);
}

// --- The server

void RaidScreen::Load() {
    if (std::exchange(m_isLoading, true)) return;
    m_kind->Load(this, {this, &RaidScreen::Loaded});
}

void RaidScreen::Loaded() {
    m_isLoading = false;
    if (m_rewards) m_rewards->Refresh();
    if (m_status != LOADING) return;  // it was only brought up to date
    if (StatusNow() != LOADING) {
        m_failedLoads = 0;
        return Show(StatusNow());
    }
    if (++m_failedLoads >= kRaidLoads) return Show(StatusNow());
    TimerS::CallLater(m_stateEntity, "load", kSecondsBetweenRaidLoads, {this, &RaidScreen::Load});
}

void RaidScreen::Claim() {
    if (m_subStateMachine->GetCurrentState()) return;
    SoundManager::PlayUISound("/WagonFly");
    m_view->TakeChests();
    const Delegate<void()> goOn = {this, [this] {
                                       if (!IsRetired()) Show(StatusNow());
                                   }};
    m_kind->Claim(this, {.then = goOn, .refused = {this, [goOn](const Any&) { goOn(); }}});
}

}  // namespace Brindlemark
