#include "meta/raids/RaidTab.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/SettingsRecords.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/clans/ClanPopups.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/BossInfo.h"
#include "meta/raids/BossPreview.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidLooks.h"
#include "meta/raids/RaidRewards.h"
#include "meta/raids/RaidTimer.h"
#include "meta/raids/RaidView.h"
#include "meta/raids/TopClans.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RaidStatus;
using enum RelativeTo;
using Seen = RaidKind::Seen;

namespace {

/// Their part of the field's half, in heights of the screen.
constexpr double kElixirs = 0.16;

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
                                              m_picker = New<UIElixirPicker>(this, slot.Get<int>());
                                              m_picker->SetCloseAction({this, &RaidScreen::PickerClosed});
                                              m_view->MakeRoom(true);
                                          }});
    SetAction(UIRaidBossBanner::ACTION_INFO, {this, [this] {
                                                  if (Data::RaidState* raid = Raid())
                                                      New<UIBossInfo>(this, *m_kind, raid);
                                              }});
    SetAction(UIRaidTimer::TIMES_UP, {this, [this] { m_ticks = 0; }});
    if (mode == GameMode::GRB) {
        LeaveOnBack();
        SetAction(UIRaidView::ACTION_INFO, {this, &RaidScreen::ExplainRaid});
    }
    // What opens over the whole lobby.
    for (const char* action : {Actions::ACTION_ENTER_RAID_REWARDS_OVERVIEW,
                               Actions::ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW, UITopClans::ACTION})
        SetAction(action, {this, [this, action] { m_lobby->CallAction(action); }});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_LEVEL_PRESET_CHANGED,
                             {this, &RaidScreen::ArmyChanged});
}

UIRaidView* RaidScreen::View() const {
    return m_view;
}

void RaidScreen::Enter() {
    LobbyScreen::Enter();
    KeepTextFree(kElixirs);
    ShowArmy();
    if (m_shown.hasArmy) PointAtUpgrades(this);
    PointAtNewRations();
    HelpToFlick();
    Show(Now());
}

/// What is said about the army ends so many heights of the screen before its half does.
void RaidScreen::KeepTextFree(double margin) {
    UIComponent* text = m_beside ? m_beside->m_armyInstructionText.Get() : nullptr;
    if (!text) return;
    text->Place({.margins = {0, margin, 0, 0, ScreenHeight}});
    text->Update();
}

/// Who has no clan has no army for its raids, either.
void RaidScreen::ShowArmy() {
    const bool hasArmy = Now().hasArmy;
    m_shown.hasArmy = hasArmy;
    ShowOnField(m_kind->mode, hasArmy ? m_kind->mode : GameMode::NONE);
    ShowButtons({.showArmyEdit = hasArmy, .showWebShopButton = true});
    TellWhatArmyLacks(hasArmy);
}

void RaidScreen::Exit() {
    LobbyScreen::Exit();
    KeepTextFree(0);
    m_kind->SeeNews(*m_playerData);
    m_currentLevel->RemoveAllGameModeSpecificUnitsFromArmy();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_boss) m_boss->Destroy();
    if (m_stones) m_stones->Destroy();
    if (m_view) m_view->DestroyNow();
    if (m_rewards) m_rewards->DestroyNow();
    if (m_newRations) m_newRations->DestroyNow();
}

// --- What the raid is like now

Data::RaidState* RaidScreen::Raid() const {
    return m_kind->State(*m_playerData);
}

RaidScreen::Situation RaidScreen::Now() const {
    const Data::RaidState* raid = Raid();
    const RaidStatus status = StatusNow();
    const bool hasChests = status == CLAIM_REWARD || status == WAITING_NEXT_RAID;
    return {
        .status = status,
        .run = raid && raid->Run() ? raid->Run()->_id.Text() : "",
        .hasRations = m_kind->Rations(*m_playerData->resources) > 0,
        .hasArmy = WhyLocked(m_kind->mode, *m_playerData).empty() && !m_kind->Owner(*m_playerData).empty(),
        .isBossBeaten = IsFought(status) && raid && raid->BossHasBeenDefeated(),
        .player = m_playerData,
        .chests = hasChests ? m_kind->Won(*m_playerData) : std::vector<const Data::RaidRewardTier*>()};
}

RaidStatus RaidScreen::StatusNow() const {
    RaidSituation now = RaidSituation::Of(*m_kind, *m_playerData);
    now.failedLoads = m_failedLoads;
    now.isLessonDue = m_kind->mode == GameMode::PVE && IsLessonDue();
    return StatusOf(now);
}

/// Some bosses have nothing that makes them worse: then that is left for another one.
bool RaidScreen::IsLessonDue() const {
    const auto isNew = [](FtueSteps step) { return !GameManager::m_ftueManager->FtueStepIsFinished(step); };
    const auto* encounter = Raid() ? Raid()->Encounter() : nullptr;
    return isNew(FtueSteps::raidIntro) || isNew(FtueSteps::raidRationGoalReward) ||
           (encounter && !encounter->modifiers.empty() && isNew(FtueSteps::raidModifiers));
}

bool RaidScreen::IsEndDue() const {
    const Data::RaidState* raid = Raid();
    return (IsFought(Status()) || Status() == WAITING_RESULTS) && raid &&
           raid->ResultsReady() <= Corbeline::ServerTime::UtcNow() &&
           !m_kind->HasSeen(&Seen::m_lastBossDeathAnimationSeen, *raid);
}

/// Until the end, others have taken hearts and places. Who hasn't fought is only told of the next raid.
bool RaidScreen::IsEndKnown() const {
    return m_kind->Unclaimed(*m_playerData).empty() || (!m_isLoading && m_lastLoad >= Raid()->ResultsReady());
}

/// Others take hearts all the time. Of the clan's raid its chat tells.
bool RaidScreen::IsOld() const {
    constexpr double kSeconds = 20;
    // The answer would take the place of an earlier raid's chest.
    const std::string& unclaimed = m_kind->Unclaimed(*m_playerData);
    const bool mayAsk = unclaimed.empty() || unclaimed == m_shown.run;
    return m_kind->mode == GameMode::GRB && Status() == RUNNING && mayAsk &&
           m_lastLoad + TimeSpan::FromSeconds(kSeconds) <= Corbeline::ServerTime::UtcNow();
}

void RaidScreen::Execute() {
    constexpr int kTicksBetweenLooks = 20;
    LobbyScreen::Execute();
    if (IsRetired()) return;
    ClosePickerBelowOthers();
    MakeRoomForEditor();
    const bool isBusy = m_isPlaying || m_subStateMachine->GetCurrentState() ||
                        !m_lobby->m_rightScroller->IsIdle() || m_lobby->IsPlayerBusy();
    if (isBusy) return;
    if (m_ticks++ % kTicksBetweenLooks == 0) {
        if (m_rewards && m_kind->mode == GameMode::PVE)
            m_rewards->Refresh();  // others of the clan fight, too
        if (IsEndDue()) return IsEndKnown() ? PlayEnd() : Load();
        if (const Situation now = Now(); now != m_shown) {
            Show(now);
            if (m_awaitsArmor) ShowArmor();  // it would be missing for a frame
            return;
        }
        if (IsOld()) Load();
        if (Status() == RUNNING && !m_awaitsBoss) ExplainNewBoss();
    }
    if (m_awaitsBoss && Raid() && m_ticks > 1) return PlayArrival();  // a lesson may come first
    if (m_awaitsArmor) ShowArmor();
}

/// The army's editor has its own use for the left side.
void RaidScreen::MakeRoomForEditor() {
    const bool isEditing = dynamic_cast<ArmyEditState*>(m_subStateMachine->GetCurrentState());
    if (std::exchange(m_isEditing, isEditing) == isEditing) return;
    KeepTextFree(isEditing ? 0 : kElixirs);
    if (m_rewards) isEditing ? m_rewards->HideButton(true) : m_rewards->ShowButton(true);
}

void RaidScreen::Show(const Situation& situation) {
    const bool hadBanner = m_view && m_view->m_banner;
    if (m_view) m_view->DestroyNow();
    if (situation.hasArmy != m_shown.hasArmy) ShowArmy();
    // Others have fought since the last login, and their boards don't come with it.
    const bool isOld = situation.player != m_shown.player;
    m_shown = situation;
    // What came with the login or with a new clan has more than the boss's stars allow.
    if (Raid() && m_kind->Rules()) Raid()->CutModifiers(*m_kind->Rules());
    Status() == LOCKED ? LockUntilRankOf(m_kind->mode) : Lock("");
    m_view = New<UIRaidView>(m_container, m_lobby, *m_kind, Status());
    m_view->m_state = this;
    if (!hadBanner) m_view->SlideIn();
    ArmyElixirs(*this).RemoveUsedUp();  // which the view has shown
    ShowBoss();
    ShowField();
    ShowRewards();
    if (Status() == LOADING || (isOld && Status() != LOCKED && Status() != NO_CLAN)) Load();
}

void RaidScreen::ShowRewards() {
    if (m_rewards) m_rewards->DestroyNow();
    if (!m_shown.hasArmy || !Raid() || !Raid()->HasCompleteData() || !Raid()->Own(m_playerData->playerId))
        return;
    const bool isWorld = m_kind->mode == GameMode::GRB;
    m_rewards = Add<UIRaidRewardsButton>(
        m_beside->m_leftContainer.Get(),
        {.width = Between(0.07, 0.095) * ScreenAverage,  // where the rank's badge stands elsewhere
         .align = {0, 1},
         .offset = {0.026 * ScreenAverage, -0.02 * ScreenAverage}},
        *m_kind, m_playerData.Get(),
        isWorld ? Actions::ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW
                : Actions::ACTION_ENTER_RAID_REWARDS_OVERVIEW);
    m_rewards->m_state = this;  // hears of what is tapped
    m_rewards->Update();
}

/// The boss, and whoever fights on the player's side against it.
void RaidScreen::ShowBoss() {
    if (m_boss) m_boss->Destroy();
    m_boss = nullptr;
    m_awaitsBoss = m_awaitsArmor = false;
    const Data::RaidState* raid = Raid();
    m_currentLevel->RemoveAllGameModeSpecificUnitsFromArmy();
    if (!raid || !raid->HasCompleteData()) return;
    const Shown shown = ShownIn(Status(), raid->ResultsReady() <= Corbeline::ServerTime::UtcNow(),
                                m_kind->HasSeen(&Seen::m_lastBossDeathAnimationSeen, *raid));
    if (shown == Shown::Nobody) return;
    m_boss = New<BossPreview>(m_lobby, *m_kind, *raid, shown == Shown::Boss);
    m_awaitsArmor = shown == Shown::Boss && Status() == WAITING_RESULTS;
    if (shown != Shown::All) return;
    m_kind->PutUpHelpers(*m_currentLevel, *raid, m_playerData->rank);
    // It waits until the field rests, so that players see it come.
    m_awaitsBoss = !m_kind->HasSeen(&Seen::m_lastSeenBossAppearAnimationID, *raid);
    m_awaitsArmor = !m_awaitsBoss;
    if (m_awaitsBoss) m_boss->Hide();
}

void RaidScreen::ShowArmor() {
    m_awaitsArmor = false;
    if (!m_view || !m_boss || !Raid()) return;
    m_boss->ShowLevels();
    if (!m_boss->Boss()) return;
    m_view->m_health = Add<UIBossHealthBar>(
        m_view.Get(), {.width = 6.2 * OwnHeight, .height = 0.022 * ScreenAverage, .depth = -2}, *m_kind,
        Raid()->ArmorLeft(m_playerData->playerId));
    m_view->m_health->Follow(m_boss->Boss());
    m_view->Update();
}

/// It can be flicked whenever a battle can be fought, but not before the boss has come.
void RaidScreen::ShowField() {
    if (m_surface) m_surface->DestroyNow();
    const bool canFight =
        IsFought(Status()) && m_shown.hasRations && !m_awaitsBoss && !m_isPlaying && !IsEndDue();
    if (m_stones) m_stones->Destroy();
    m_stones = New<TeleportStones>(m_lobby, *m_kind, canFight);
    if (!canFight) {
        HideFlick();
        return m_lobby->StartBattlesFrom(nullptr);
    }
    auto* surface = Add<UICanvas>(m_container.Get(), {.depth = 5}, true, "SCROLL CANVAS");
    surface->Update();
    m_surface = surface;
    m_lobby->StartBattlesFrom(surface,
                              {this, [lobby = m_lobby, kind = m_kind](TransformC* slide) -> BattleState* {
                                   return New<RaidBattleState>(*lobby, lobby.Get(), slide, *kind);
                               }});
    // No sign stands here, and the lessons go on in the battle. The world's raid has none.
    if (Status() == RUNNING && !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::raidBattle) &&
        !Raid()->HasParticipated(m_playerData->playerId))
        ShowFlick();
}

void RaidScreen::PickerClosed() {
    m_picker = nullptr;
    ArmyChanged();
    if (m_view) m_view->MakeRoom(false);
}

/// The field and the buttons beside it can be used while it is open: for the editor, which needs its place,
/// and for others, from which the back key would lead to it.
void RaidScreen::ClosePickerBelowOthers() {
    if (!m_picker || !m_subStateMachine->GetCurrentState()) return;
    m_picker->DestroyNow();
    PickerClosed();
}

void RaidScreen::ArmyChanged() {
    if (IsRetired() || !m_view) return;
    if (m_view->m_elixirs) m_view->m_elixirs->Refresh();
    ArmyElixirs(*this).RemoveUsedUp();
    if (m_picker) m_picker->ShowArmy();
    if (IsFought(Status()) && m_boss && Raid())
        m_kind->PutUpHelpers(*m_currentLevel, *Raid(), m_playerData->rank);
}

// --- The boss comes and goes

void RaidScreen::PlayArrival() {
    m_awaitsBoss = false;
    m_isPlaying = true;
    m_boss->Arrive({this, [this] {
                        m_isPlaying = false;
                        m_awaitsArmor = true;
                        if (Raid()) m_kind->See(&Seen::m_lastSeenBossAppearAnimationID, *Raid());
                        if (m_view->m_banner) m_view->m_banner->WiggleInfoButton();
                        ShowField();
                    }});
}

void RaidScreen::PlayEnd() {
    const Data::RaidState& raid = *Raid();
    const bool isDefeated = raid.BossHasBeenDefeated();
    m_kind->See(&Seen::m_lastBossDeathAnimationSeen, raid);
    m_lobby->StartBattlesFrom(nullptr);
    m_view->LeaveBannerAlone();
    // Who hasn't fought has no part in it.
    if (!m_kind->Unclaimed(*m_playerData).empty()) m_view->ShowResult(isDefeated);
    const Delegate<void()> then = {this, [this] {
                                       m_isPlaying = false;
                                       m_ticks = 0;
                                   }};
    if (!m_boss) return then();
    m_isPlaying = true;
    m_boss->Leave(isDefeated, then);
}

/// Once for each boss.
void RaidScreen::ExplainNewBoss() {
    Data::RaidState* raid = Raid();
    if (!raid || !raid->raid || !UIBossInfo::IsNew(*raid)) return;
    auto* page = New<UIBossInfo>(this, *m_kind, raid);
    page->SetCloseAction({this, [this] {
                              if (!IsRetired() && m_view && m_view->m_banner)
                                  m_view->m_banner->PointAtInfoButton();
                          }});
}

/// Between two raids nobody knows the rewards, which grow with the boss.
void RaidScreen::ExplainRaid() {
    Delegate<void(UIComponent*)> addMore;
    if (Raid() && Raid()->Run()) addMore = {this, &RaidScreen::AddWayToRewards};
    ShowEventInfo(this, m_kind->mode, addMore);
}

/// Between signs of what they are given for.
void RaidScreen::AddWayToRewards(UIComponent* place) {
    auto* row = New<UIFixedWidthHList>(place, 3);
    const auto fill = [](UIComponent* sign, const std::string& picture, const char* text,
                         const FontData& font) {
        Add<UICSpriteFitted>(sign, {.height = 0.62 * ParentHeight, .align = {.y = 0.85}, .depth = -3},
                             SpriteS::GetFrame(picture));
        Add<UICTextFitted>(
            sign,
            {.width = 0.85 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.y = 0.1}, .depth = -4},
            I18n::Translate(text), font);
    };
    const UIPlace third{.width = 1 * Siblings, .margins = 0};
    FontData ink = UIConfig::WoodMaterial()->GetBodyFontData();
    ink.colors = {.color = "38211a"};
    fill(Add<UICanvas>(row, third), "upgrade_stat_damage_per_hit", "damage_leaderboard", ink);
    const auto open = [this] {
        if (Raid()) New<UIRaidRewards>(this, *m_kind, Raid());
    };
    auto* rewards = Add<UICButton>(row, third, Delegate<void()>{this, open});
    const Data::RaidRewardTier& best = New<Data::GlobalRaidData>()->Tiers().front();
    rewards->SetDrawHandler(DrawnForTier(best));
    fill(rewards, RaidChestIcon(*m_kind, best), "raid_rewards_popup", RaidFont());
    fill(Add<UICanvas>(row, third), "GRB_upgrade_stat_damage_per_hit", "tries_leaderboard", ink);
}

/// How many have come since the player was here.
void RaidScreen::PointAtNewRations() {
    constexpr double kDelay = 0.4;
    const int news = m_kind->NewRations(*m_playerData);
    m_kind->SeeNews(*m_playerData);
    if (news < 1 || !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::raidRationGoalReward)) return;
    TimerS::CallLater(m_stateEntity, "new rations", kDelay,
                      {this, [this, news] {
                           UICResourceBar* bar = IsRetired() ? nullptr : m_beside->m_resourceBar.Get();
                           UICResources* cell = bar ? bar->GetResource(m_kind->looks.rations) : nullptr;
                           if (!cell) return;
                           // Below the bar, since the next number is beside it.
                           auto* badge = Add<UICNotificationSingle>(
                               cell->m_iconCanvas, {.offset = {0.25, -1, OwnHeight}}, NewNotification, news);
                           badge->Update();
                           m_newRations = badge;
                           Add<HighlightPulseUI>(cell->m_iconCanvas,
                                                 {.width = 1.3 * ParentHeight, .height = 1.3 * ParentHeight})
                               ->DoPulse(0, true, 1);
                       }});
}

// --- The server

void RaidScreen::Load() {
    if (std::exchange(m_isLoading, true)) return;
    m_lastLoad = Corbeline::ServerTime::UtcNow();
    m_kind->Load(this, {this, &RaidScreen::Loaded});
}

void RaidScreen::Loaded() {
    m_isLoading = false;
    m_ticks = 0;
    if (m_rewards) m_rewards->Refresh();
    if (Status() != LOADING) return;  // it was only brought up to date
    if (StatusNow() != LOADING)
        m_failedLoads = 0;
    else if (++m_failedLoads < kRaidLoads)
        TimerS::CallLater(m_stateEntity, "load", kSecondsBetweenRaidLoads, {this, &RaidScreen::Load});
}

void RaidScreen::Claim() {
    if (m_subStateMachine->GetCurrentState()) return;
    m_view->TakeChests();
    m_kind->Claim(this,
                  {.then = {this, [this] { Show(Now()); }}, .refused = {this, &RaidScreen::ClaimRefused}});
}

/// The server knows another raid than the player does.
void RaidScreen::ClaimRefused(const Any& code) {
    ShowClanError(this, code.Get(std::string("raid_unknown_error")));
    m_kind->Unclaimed(*m_playerData).clear();
    Show(Now());
    Load();
}

}  // namespace Brindlemark
