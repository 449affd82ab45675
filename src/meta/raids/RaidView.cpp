#include "meta/raids/RaidView.h"

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/SettingsRecords.h"
#include "framework/ServerTime.h"
#include "meta/camp/CampGround.h"
#include "meta/field/Lobby.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidLooks.h"
#include "meta/raids/RaidTimer.h"
#include "meta/raids/TopClans.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/EventLooks.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::ServerTime, Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox;

namespace {

int SecondsTo(const DateTime& time) {
    return std::max(static_cast<int>(std::ceil((time - ServerTime::UtcNow()).TotalSeconds())), 0);
}

/// Seconds in which something comes from outside the screen.
constexpr float kSlide = 0.2f;

Vector2 Outside() {
    return {0, 0.36f * static_cast<float>(UIManager::ScreenHeight)};
}

}  // namespace

void UIRaidView::Construct(UIComponent* container, Lobby* lobby, const RaidKind& kind, RaidStatus status) {
    using enum RaidStatus;
    UICanvas::Construct(container, false, "Raid");
    m_kind = &kind;
    m_player = lobby->m_playerData;
    m_ground = New<UICampGround>(this, lobby);
    m_ground->Place(
        {.width = Between(0.54, 0.75, 0.75) * ScreenHeight, .align = {.x = 0}});  // around the stones
    const Data::RaidState* raid = kind.State(*m_player);
    const bool hasEnded = raid && raid->ResultsReady() <= ServerTime::UtcNow();
    switch (status) {
        case NOT_AVAILABLE:
            Say(this, {.height = 0.14 * ParentHeight}, std::string(kind.looks.notAvailable));
            break;
        case LOCKED:
            break;
        case NO_CLAN:
        case NO_CLAN_PREVIOUS_RAID_UNFINISHED:
            New<UICampGround>(this, lobby)->AddFeast();
            AddClan(status == NO_CLAN_PREVIOUS_RAID_UNFINISHED);
            break;
        case LOADING:
            Add<UILoadingCircle>(m_ground.Get(),
                                 {.width = 0.15 * ScreenHeight, .height = 0.15 * ScreenHeight});
            break;
        case WAITING_NEXT_RAID:
            AddCountdown(std::string(kind.looks.nextStartIn),
                         {this, [this] {
                              const Data::RaidState* waited = m_kind->State(*m_player);
                              return waited && m_kind->Rules()
                                         ? SecondsTo(waited->NextRaid(*m_kind->Rules(), ServerTime::UtcNow()))
                                         : 0;
                          }});
            if (raid && raid->HasParticipated(m_player->playerId) && !kind.Unclaimed(*m_player).empty())
                AddChests(false);
            break;
        case WAITING_RESULTS:
            AddFight();
            AddCountdown("raid_waiting_results", {this, [this] {
                                                      const Data::RaidState* waited =
                                                          m_kind->State(*m_player);
                                                      return waited ? SecondsTo(waited->ResultsReady()) : 0;
                                                  }});
            break;
        case CLAIM_REWARD:
            AddFight();
            AddChests(true);
            break;
        case TUTORIAL:
        case RUNNING:
            AddFight();
            // Until the rations have come, which a lesson brings.
            if (m_timer && status == TUTORIAL &&
                !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::raidRationGoalReward))
                m_timer->Freeze();
            if (hasEnded) break;  // the boss only takes its leave
            if (kind.Rations(*m_player->resources) < 1)
                AddNoRations();
            else if (raid && raid->BossHasBeenDefeated())
                Say(m_ground.Get(),
                    {.width = 0.8 * ParentWidth,
                     .height = 0.12 * ScreenHeight,
                     .align = {.y = 0.13},
                     .depth = -10},
                    "raid_boss_beaten");
            break;
    }
    if (kind.mode == GameMode::GRB) AddWaysOut();
    if (kind.mode == GameMode::GRB && status != LOCKED && !m_player->grbTopClan.empty())
        Add<UITopClans>(this,
                        {.width = Between(0.65, 0.56) * ParentWidth,
                         .height = Between(0.06, 0.075) * ScreenShortest,
                         .align = {0.04, 0.03},
                         .depth = -20},
                        m_player->grbTopClan);
    const bool isFought = (status == TUTORIAL || status == RUNNING) && !hasEnded;
    if (isFought || status == WAITING_NEXT_RAID) AddElixirs();
    Update();
}

UICTextbox* UIRaidView::Say(UIComponent* parent, const UIPlace& place, const std::string& key) {
    auto* text = Add<UICTextbox>(parent, {.width = 0.8 * ParentWidth}, I18n::Translate(key), RaidFont(),
                                 Align::Center);
    text->Place(place);
    text->SetMinMaxFontSize(0.02f, 0.042f, ScreenHeight);
    // The battlefield may be bright, and the ground fades out at its ends.
    Add<UITextGround>(text, {.width = 1.2 * ParentWidth, .depth = 1});
    return text;
}

/// What this event is; and back to the others, for which the second lobby has a button of its own.
void UIRaidView::AddWaysOut() {
    auto* corner = Add<UICanvas>(this, {.width = 2.2 * OwnHeight,
                                        .height = Between(0.065, 0.08) * ScreenShortest,
                                        .align = {0.94, 0.03},
                                        .depth = -60});  // also when the raid is locked
    const UIPlace small{.width = 1 * OwnHeight, .margins = 0};
    const auto addButton = [&](float x, const char* action, const char* icon) {
        auto* button = Add<UICButton>(corner, small, action);
        button->Place({.align = {.x = x}});
        button->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
        button->SetIcon(icon);
    };
    addButton(0, ACTION_INFO, "shop_wooden_info_button");
    if (!Corbeline::Settings::isChinaUI) addButton(1, Actions::BACK, "army_editor_button_exit_icon");
}

/// Below the timer, between the two halves of the screen.
void UIRaidView::AddElixirs() {
    auto* place = Add<UICanvas>(this, {.width = 3.3 * OwnHeight,
                                       .height = Between(0.08, 0.095) * ScreenHeight,
                                       .align = {0, 1},
                                       .offset = {-0.5 * OwnWidth, -0.085 * ScreenHeight},
                                       .depth = -5});
    m_elixirPlace = place;
    m_elixirs = New<UIElixirSlots>(place, ACTION_ELIXIR);
    New<UICNotificationMulti>(place, NewNotification)
        ->Listen({place, &UIElixirPicker::CountNews},
                 {{NotificationManager::EVENT_SOURCE,
                   NotificationManager::EventOf(NotificationManager::Kind::Elixir)}});
}

void UIRaidView::MakeRoom(bool isNeeded) {
    for (UIComponent* c : {static_cast<UIComponent*>(m_timer.Get()), m_elixirPlace.Get()})
        if (c) c->Slide({.to = isNeeded ? Outside() : Vector2(0), .seconds = kSlide});
}

void UIRaidView::SlideIn() {
    for (UIComponent* c : {static_cast<UIComponent*>(m_banner.Get()),
                           static_cast<UIComponent*>(m_timer.Get()), m_elixirPlace.Get()})
        if (c) c->Slide({.from = Outside(), .seconds = kSlide});
}

// --- The boss

void UIRaidView::AddFight() {
    const Data::RaidState* raid = m_kind->State(*m_player);
    if (!raid || !raid->HasCompleteData()) return;
    const bool hasEnded = raid->ResultsReady() <= ServerTime::UtcNow();  // no boss is there any more
    m_timer = Add<UIRaidTimer>(this,
                               {.width = 3.6 * OwnHeight,
                                .height = 0.065 * ScreenHeight,
                                .align = {0, 1},
                                .offset = {-0.5, -0.05, OwnWidth},
                                .depth = -4},
                               *m_kind, raid->BattleLock(), hasEnded ? "raid_has_ended" : nullptr);
    m_banner = Add<UIRaidBossBanner>(this,
                                     {.width = Between(0.595, 0.677, 0.7) * ParentWidth,
                                      .height = 0.259 * OwnWidth,
                                      .align = {1, 1},
                                      .offset = {-0.075, -0.055, ScreenHeight},
                                      .depth = -5},
                                     *m_kind, m_player.Get(), true);
    if (m_kind->mode == GameMode::PVE) return m_banner->AddScoreBar(m_banner->Rating());
    // Below the elixirs, since the power stones need its place on the banner.
    m_banner->AddScoreBar(
        Add<UICanvas>(m_timer.Get(), {.height = Between(0.085, 0.1) * ScreenHeight,
                                      .offset = {0, Between(-0.0765, -0.108), ScreenHeight}}));
}

/// Below the boss, if it is there, or else above the stones.
void UIRaidView::AddCountdown(const std::string& key, Delegate<int()> secondsLeft) {
    auto* place = Add<UICanvas>(
        m_ground.Get(),
        {.height = 0.2 * ScreenHeight, .offset = {0, m_banner ? -0.235 : 0.155, ScreenHeight}, .depth = -10});
    m_countdown = place;
    Say(place, {.height = 0.5 * ParentHeight, .align = {.y = 1}}, key);
    Add<UIEventCountdown>(place,
                          {.width = 4 * OwnHeight, .height = 0.06 * ScreenHeight, .align = {.y = 0.28}}, "",
                          UIEventCountdown::Counted{.secondsLeft = secondsLeft});
}

/// Below the boss's army, for which there is little room. In the world's raid there are buttons at the lower
/// edge.
void UIRaidView::AddNoRations() {
    const double y = m_kind->mode == GameMode::GRB ? 0.13 : 0.035;
    auto* place = Add<UICanvas>(
        m_ground.Get(),
        {.width = 0.97 * ParentWidth, .height = 0.15 * ScreenHeight, .align = {.y = y}, .depth = -10});
    Say(place, {.width = 1 * ParentWidth, .height = 0.42 * ParentHeight, .align = {.y = 1}},
        std::string(m_kind->looks.noRations));
    Add<UIEventCountdown>(
        place, {.width = 0.6 * ParentWidth, .height = 0.36 * ParentHeight, .align = {0, 0.1}},
        "raid_next_ration", UIEventCountdown::Counted{.secondsLeft = {this, [kind = m_kind] {
                                                                          return kind->SecondsToNextRation();
                                                                      }}});
    auto* buy = Add<UICButton>(
        place, {.width = 0.37 * ParentWidth, .height = 0.5 * ParentHeight, .align = {1, 0}}, ACTION_RATIONS);
    UIButtonDrawer::DrawButton(buy, ButtonColorScheme::Green);
    buy->SetText(I18n::Translate(std::string(m_kind->looks.buyRations)),
                 BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UIRaidView::AddClan(bool hasChest) {
    constexpr std::pair<const char*, double> kOnFence[] = {
        {"raid_torch", -0.14}, {"clan_banner_empty", 0}, {"raid_torch", 0.14}};
    for (const auto& [picture, x] : kOnFence)
        Add<UICSpriteFitted>(
            m_ground.Get(),
            {.width = 0.19 * ScreenHeight, .height = 0.19 * ScreenHeight, .offset = {x, 0.325, ScreenHeight}},
            SpriteS::GetFrame(picture));
    Say(m_ground.Get(), {.height = 0.12 * ScreenHeight, .offset = {0, 0.16, ScreenHeight}}, "raid_join_clan");
    if (hasChest) AddChests(false);
}

// --- Chests

void UIRaidView::AddChests(bool areOpen) {
    const Data::RaidState* raid = m_kind->State(*m_player);
    if (!raid || !m_kind->Rules()) return;
    const std::vector<const Data::RaidRewardTier*> tiers = m_kind->Won(*m_player);
    // They fall from the sky, in front of the boss's plate, when the player first sees them, and whenever
    // they can't be opened yet.
    const bool fall = !areOpen || m_kind->See(&RaidKind::Seen::m_lastChestDropSeen, *raid);
    // Two have less room on a tablet.
    const UIShare height = tiers.size() > 1 ? Between(0.29, 0.42, 0.42) : UIShare(0.42);
    auto* row = New<UIHorizontalList>(
        Add<UICanvas>(m_ground.Get(), {.height = height * ScreenHeight, .align = {.y = 0.28}, .depth = -30}));
    row->SetHeight(1, ParentHeight);
    for (const Data::RaidRewardTier* tier : tiers) {
        auto* place = Add<UICanvas>(row, {.width = 0.9 * OwnHeight, .height = 1 * ParentHeight});
        const bool isWorld = m_kind->mode == GameMode::GRB;
        const RaidTierLook& look = RaidTierLook::Of(*tier);
        auto* chest = Add<UIRig>(
            place, {.width = 0.72 * ParentHeight, .height = 0.72 * ParentHeight, .align = {.y = 1}},
            "RaidChest_Template", std::string(isWorld ? look.worldChestSkin : look.clanChestSkin),
            areOpen ? "Push_to_open" : "Idle");
        if (fall) chest->PlayOneTimeAnimation("Appear");
        m_chests.emplace_back(chest);
        UIComponent* rating = AddRewardStars(
            chest,
            {.width = 0.3 * ParentHeight, .height = 0.3 * ParentHeight, .align = {0.95, 0.55}, .depth = -4},
            *m_kind, *raid);
        if (fall) AppearOnFallenChest(rating);
    }
    SoundManager::PlayUISound(fall ? "/WagonDrop_Menu" : "/WagonFull");
    const UIPlace below{.width = 0.36 * ScreenHeight, .height = 0.085 * ScreenHeight, .align = {.y = 0.17}};
    if (!areOpen) {
        Say(m_ground.Get(), below, "raid_reward_pending");
        return;
    }
    auto* open = Add<UICButton>(m_ground.Get(), below, ACTION_CLAIM);
    m_open = open;
    open->SetDepthOffset(-32);
    UIButtonDrawer::DrawButton(open, ButtonColorScheme::Green);
    open->SetText(I18n::Translate("Open"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UIRaidView::TakeChests() {
    if (m_open) m_open->DestroyNow();
    for (const Handle<UIRig>& chest : m_chests) {
        if (!chest) continue;
        chest->DestroyChildren();
        chest->PlayOneTimeAnimation("Disappear");
        chest->CloseAfter(1);
    }
}

void UIRaidView::LeaveBannerAlone() {
    m_ground->DestroyChildren();
    MakeRoom(true);
    for (UIComponent* c : {static_cast<UIComponent*>(m_health.Get()), m_countdown.Get()})
        if (c) c->DestroyNow();
}

void UIRaidView::ShowResult(bool isDefeated) {
    auto* place = Add<UICanvas>(this, {.width = 1 * ParentWidth,
                                       .height = 0.08 * ScreenHeight,
                                       .offset = {0, 0.18, ScreenHeight},
                                       .depth = -20});
    New<UITextGround>(place);
    Add<Corbeline::UICTextFitted>(place,
                                  {.width = 0.75 * ParentWidth, .height = 0.14 * ScreenHeight, .depth = -1},
                                  I18n::Translate(isDefeated ? "raid_menu_victory" : "raid_menu_defeat"),
                                  BMUIConfig::GetBattleEndResultFontData(isDefeated ? 0 : 1));
    place->Update();
    place->ScaleTo({.from = 0, .seconds = 0.24f, .after = 0.2f, .style = TweenStyle::BounceOut});
    place->FadeTo({.to = 0, .seconds = 0.18f, .after = 2.2f});
}

}  // namespace Brindlemark
