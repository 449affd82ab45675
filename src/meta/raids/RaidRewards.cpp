#include "meta/raids/RaidRewards.h"

#include "common/BmState.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/SettingsRecords.h"
#include "meta/collection/ChestEntries.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/Tooltips.h"
#include "ui/Screen.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::RaidBoard;
using enum RelativeTo;

// --- The button

void UIRaidRewardsButton::Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player,
                                    const char* action) {
    UICButton::Construct(parent, action);
    Place({.height = 1.3 * OwnWidth, .margins = 0});
    RemoveDrawHandler();
    m_kind = &kind;
    m_player = player;
    Refresh();
}

void UIRaidRewardsButton::Refresh() {
    const Data::RaidState* raid = m_kind->State(*m_player);
    if (!raid || !raid->Run()) return;
    int tier = static_cast<int>(raid->Tiers().size());
    for (const RaidBoard board : m_kind->Boards())
        tier = std::min(tier, raid->GetRewardTier(m_player->playerId, board));
    const bool hasPlaces = m_kind->mode == GameMode::PVE;
    const int position = hasPlaces ? raid->GetPosition(m_player->playerId) : 0;
    const int stars = m_kind->RewardStars(*raid);
    if (tier == m_tier && position == m_position && stars == m_stars) return;
    m_tier = tier;
    m_position = position;
    m_stars = stars;

    DestroyChildren();
    const Data::RaidRewardTier& reward = raid->Tiers()[static_cast<size_t>(tier) - 1];
    const RaidTierLook& look = RaidTierLook::Of(reward);
    const std::string best = "raid_progression_badge_tier_1";
    const bool isBest = tier == 1 && SpriteS::GetFrame(best, false);
    auto* badge = Add<UICSpriteFitted>(this, {.margins = {0.05, OwnWidth}},
                                       SpriteS::GetFrame(isBest ? best : "raid_progression_badge"));
    const ::Color tint = isBest ? kWhite : ::Color(look.badge);
    badge->SetFilter(::Color{tint.r / 2, tint.g / 2, tint.b / 2, 1});
    Add<UICSpriteFitted>(
        badge, {.width = 0.94 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.y = 0.85}, .depth = -2},
        SpriteS::GetFrame(RaidChestIcon(*m_kind, reward)));
    AddRewardStars(badge,
                   {.width = 0.34 * ParentHeight,
                    .height = 0.34 * ParentHeight,
                    .align = {1, 1},
                    .offset = {0.16, 0.13, OwnHeight},
                    .depth = -4},
                   *m_kind, *raid);
    const auto addText = [badge](const std::string& text, double height, double y, const FontData& font) {
        Add<UICTextFitted>(
            badge,
            {.width = 1.1 * ParentWidth, .height = height * ParentHeight, .align = {.y = y}, .depth = -5},
            text, font);
    };
    if (position > 0) addText("#" + IntText(position), 0.2, 0.28, RaidPictureFont());
    FontData name = RaidPictureFont();
    name.colors.color = DebugDraw::ColorToHex(look.name);
    addText(I18n::Translate(reward.name), 0.27, 0, name);
    Update();
}

void UIRaidRewardsButton::Layout() {
    UICButton::Layout();
    if (!m_hider) m_hider = New<HideableUIElement>(this, Vector2(0, 2), OwnHeight);
    m_hider->Updated();
}

void UIRaidRewardsButton::ShowButton(bool tween) {
    EnableTouchAreas();
    if (m_hider) m_hider->ShowUI(tween);
}

void UIRaidRewardsButton::HideButton(bool tween) {
    DisableTouchAreas();
    if (m_hider) m_hider->HideUI(tween);
}

// --- The tabs

void UIRaidBoardTabs::Construct(UIComponent* parent, const RaidKind& kind, Delegate<void(RaidBoard)> chosen) {
    UICanvas::Construct(parent, false, "Boards");
    m_chosen = std::move(chosen);
    Place({.width = 0.1 * ScreenAverage, .height = 0.22 * ScreenAverage});
    constexpr const char* kLooks[][2] = {{"upgrade_stat_damage_per_hit", "damage_leaderboard"},
                                         {"GRB_upgrade_stat_damage_per_hit", "tries_leaderboard"}};
    for (const RaidBoard board : kind.Boards()) {
        const auto& [icon, label] = kLooks[static_cast<size_t>(board)];
        const auto press = [this, board] {
            if (m_open != board) SoundManager::PlayUISound("/UIButtonSmall");
            Choose(board);
        };
        auto* button = Add<UICButton>(this,
                                      {.width = 0.1 * ScreenAverage,
                                       .height = 0.1 * ScreenAverage,
                                       .margins = 0,
                                       .align = {.y = board == RaidBoard::Damage ? 1 : 0}},
                                      Delegate<void()>(this, press), UIConfig::GRBMaterial());
        const Frame* frame = SpriteS::GetFrame(icon, false);
        Add<UICSpriteFitted>(
            button,
            {.width = 0.7 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.y = 0.8}, .depth = -3},
            SpriteS::GetFrame(frame ? icon : "upgrade_stat_attack_speed"));
        Add<UICTextFitted>(
            button,
            {.width = 0.78 * ParentWidth, .height = 0.27 * ParentHeight, .align = {.y = 0.08}, .depth = -4},
            I18n::Translate(label), RaidFont());
        m_buttons.emplace_back(button);
    }
}

/// The open one comes out of the row.
void UIRaidBoardTabs::Choose(RaidBoard board) {
    if (std::exchange(m_open, board) == board) return;
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        const bool isOpen = i == static_cast<size_t>(board);
        m_buttons[i]->SetOffset(isOpen ? -0.08f : 0, 0, OwnWidth);
        m_buttons[i]->Update();
    }
    if (m_chosen) m_chosen(board);
}

// --- The rewards

void UIRaidRewards::Construct(State* screen, const RaidKind& kind, Data::RaidState* raid, int tier) {
    UIFramedPopup::Construct(screen, PopupSize::CHINA_HALF_SCREEN, I18n::Translate("raid_rewards_popup"));
    m_kind = &kind;
    m_raid = raid;
    m_tier = tier;
    m_areNew = kind.See(&RaidKind::Seen::m_lastSeenRewards, *raid);
    if (kind.Boards().size() > 1) {
        m_tabs = Add<UIRaidBoardTabs>(m_popup.Get(),
                                      {.align = {0, 0.6}, .offset = {-0.91, 0, OwnWidth}, .depth = 20}, kind,
                                      Delegate<void(RaidBoard)>(this, &UIRaidRewards::ShowBoard));
        m_tabs->SetRogue();
    }
    m_tabs ? m_tabs->Choose(RaidBoard::Damage) : ShowBoard(RaidBoard::Damage);
    Open();
}

void UIRaidRewards::ShowBoard(RaidBoard board) {
    const bool isFirst = m_content->m_childs.empty();
    m_content->DestroyChildren();
    auto* scroller = AddScroller();
    UIComponent* list = scroller->m_vertiList;
    UIComponent* wanted = nullptr;
    int number = 0;
    const auto* worlds = dynamic_cast<const Data::GlobalRaidData*>(m_raid.Get());
    const auto* clans = dynamic_cast<const Data::RaidData*>(m_raid.Get());
    const auto addHeader = [list](const char* text) {
        auto* header = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.075 * ScreenHeight});
        Add<UICTextFitted>(header, {.width = 0.75 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -3},
                           I18n::Translate(text), RaidFont("e4ccaf"));
        return header;
    };
    const Data::RaidRules* rules = m_kind->Rules();
    if (rules && m_raid->RewardStars(*rules) < m_kind->RewardStars(*m_raid))
        addHeader("raid_escape_costs_star");
    if (worlds) {
        Add<UIInfoButton>(
            addHeader("grb_basic_reward"),
            {.width = 0.7 * ParentHeight, .height = 0.7 * ParentHeight, .align = {.x = 0.97}, .depth = -3},
            UICToolTip::Paragraph{I18n::Translate("grb_reward_tooltip_header"),
                                  I18n::Translate("lose_tooltip_description"), "ebb11a"});
    }
    for (const Data::RaidRewardTier& tier : m_raid->Tiers()) {
        ++number;
        std::string chest(tier.chest);
        if (clans && clans->raidEncounter) chest = clans->raidEncounter->GetGachaName(tier);
        if (worlds && worlds->raidEncounter) {
            const bool isCommon = number == static_cast<int>(m_raid->Tiers().size());
            const auto* reward = isCommon ? worlds->raidEncounter->GetReward("common", 1)
                                          : worlds->raidEncounter->GetReward(
                                                board == RaidBoard::Damage ? "damage" : "tries", number);
            if (!reward && !isCommon) continue;  // fewer places are rewarded this time
            if (reward && !reward->LooseTier.empty()) chest = reward->LooseTier;
        }
        New<UICategoryDivider>(list);
        UIComponent* block = AddTier(list, tier, chest);
        if (number == m_tier) wanted = block;
    }
    New<UICategoryDivider>(list);
    if (!isFirst) m_content->Update();
    if (wanted) scroller->SetScrollPositionToChild(wanted);
}

UIComponent* UIRaidRewards::AddTier(UIComponent* list, const Data::RaidRewardTier& tier,
                                    const std::string& chest) {
    constexpr int kPerRow = 6;
    const int stars = m_kind->RewardStars(*m_raid);
    const int rank = m_kind->Rules() ? m_kind->Rules()->GetRewardRank(stars) : 0;
    const Data::GachaConfigDataObject* gacha = Definitions::GetGacha(chest);
    const int rows = CountRowsOfEntries(gacha, kPerRow);
    auto* block =
        Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = (0.06 + 0.14 * rows) * ScreenHeight});
    auto* emblem = Add<UICanvas>(block, {.width = 0.12 * ScreenHeight,
                                         .height = 0.12 * ScreenHeight,
                                         .align = {.x = 0},
                                         .offset = {0.045, 0.01, ScreenHeight},
                                         .depth = -3});
    AddRaidTierEmblem(emblem, *m_kind, tier, *m_raid);
    if (m_areNew) Add<UICNotificationSingle>(emblem, {.align = {0, 1}, .depth = -8}, RewardNotification, 0);
    auto* things = Add<UICanvas>(
        block, {.width = 0.7 * ParentWidth, .margins = {0, 0.02, ScreenHeight}, .align = {.x = 0.93}});
    if (gacha) AddChestEntries(things, *gacha, kPerRow, {.rank = rank, .stars = stars});
    return block;
}

}  // namespace Brindlemark
