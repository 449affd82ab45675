#include "meta/raids/BossBanner.h"

#include <cmath>

#include "base/Numbers.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitData.h"
#include "content/ResourceManager.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Camera.h"
#include "engine/Mesh.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/Titles.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSpriteFitted,
    Corbeline::UICTextFitted;
using enum RelativeTo;

// --- The banner

static std::string RunOf(const Data::RaidState& raid) {
    return raid.Run() ? raid.Run()->_id.Text() : "";
}

void UIRaidBossBanner::Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player,
                                 bool showsPhase) {
    UICanvas::Construct(parent, false, "Boss banner");
    m_kind = &kind;
    m_player = player;
    const Data::RaidState* raid = kind.State(*player);
    if (!raid || !raid->raid) return;
    m_run = RunOf(*raid);
    const bool isWorlds = kind.mode == GameMode::GRB;
    auto* holder = Add<UICanvas>(this, {.offset = {-0.1, 0, OwnHeight}});
    const Data::BannerDataObject* banner = Definitions::GetBanner("raidboss-banner");
    const std::string picture = banner ? banner->uiAssetName : "plank-banner";
    Add<UICBundledFittedTexture>(holder, {.height = 1 * ParentHeight}, RaidBundle(kind, picture, picture));
    m_rating = AddStarRating(holder,
                             {.width = 0.55 * ParentHeight,
                              .height = 0.55 * ParentHeight,
                              .align = {.x = 0, .y = 0.62},
                              .offset = {0.25, 0, ParentHeight},
                              .depth = -7},
                             kind, raid->StarRating());
    AddName(holder, *raid);
    Add<UICBundledFittedTexture>(holder,
                                 {.width = 1.6 * ParentHeight,
                                  .height = 1.1 * ParentHeight,
                                  .align = {.x = 1},
                                  .offset = {0.3, 0.08, OwnHeight},
                                  .depth = -6},
                                 Definitions::GetPortraitAssetName(raid->raid->portrait))
        ->flipX = true;

    // Between the score, if it is there, and the button.
    auto* signs = Add<UICanvas>(holder, {.width = 0.56 * ParentWidth,
                                         .height = (isWorlds ? 0.33 : 0.36) * ParentHeight,
                                         .align = {.x = 0.64, .y = 0},
                                         .depth = -8});
    const auto addRow = [signs](double x) {
        auto* row = Add<UIHorizontalList>(signs, {.height = 1 * ParentHeight, .align = {.x = x}});
        static_cast<UIList*>(row)->SetSpacing(0.035f, OwnHeight);
        return row;
    };
    m_modifiers = addRow(isWorlds ? 0 : 0.39);
    AddRaidModifiers(m_modifiers, kind, *raid);
    if (isWorlds) {
        const float share =
            static_cast<float>(raid->LivesLeft()) / static_cast<float>(std::max(raid->Lives(), 1));
        AddPowerStones(addRow(1), kind, *raid, showsPhase ? PhaseAt(PhasesOf(BossOf(*raid)), share) : 0);
    }

    m_infoButton = Add<UICButton>(holder,
                                  {.width = 0.36 * ParentHeight,
                                   .height = 0.36 * ParentHeight,
                                   .margins = 0,
                                   .align = {1, 0},
                                   .offset = {-0.24, 0, ParentHeight},
                                   .depth = -12,
                                   .touchArea = 1.3f},
                                  ACTION_INFO);
    m_infoButton->RemoveDrawHandler();
    New<UICSpriteFitted>(m_infoButton, SpriteS::GetFrame("raid_boss_info"));
    AddHeart(holder);
}

void UIRaidBossBanner::AddName(UIComponent* holder, const Data::RaidState& raid) {
    const bool isWorlds = m_kind->mode == GameMode::GRB;
    auto* bar = Add<UICanvas>(holder, {.width = 0.75 * ParentWidth,
                                       .height = 0.3 * ParentHeight,
                                       .offset = {0, isWorlds ? 0.0175 : 0.0775, ParentHeight}});
    Add<UICBundledFittedTexture>(
        bar, {.width = 1.18 * ParentWidth, .margins = {0, 0, -0.03, 0.03, OwnHeight}, .depth = -4},
        RaidBundle(*m_kind, "BannerNamebarRaidBoss", "BannerNamebarOpponent"), "", true);
    Add<UICTextFitted>(bar, {.width = 0.62 * ParentWidth, .offset = {0, 0.065, ParentHeight}, .depth = -7},
                       I18n::Translate("raid_boss_realname_" + raid.raid->name),
                       BMUIConfig::GetBannerNameFontData());
    auto* title = Add<UICanvas>(holder, {.width = 0.7 * ParentWidth,
                                         .height = 0.18 * ParentHeight,
                                         .align = {.y = isWorlds ? 0.78 : 0.88},
                                         .depth = -7});
    New<UICTitleText>(title, I18n::Translate("raid_boss_tile_" + raid.raid->name), 0);
}

// --- Hearts

void UIRaidBossBanner::AddHeart(UIComponent* holder) {
    m_heartPicture = Add<UICSpriteFitted>(holder,
                                          {.width = 0.6 * ParentHeight,
                                           .height = 0.6 * ParentHeight,
                                           .align = {1, 0},
                                           .offset = {0.42, 0, ParentHeight},
                                           .depth = -12},
                                          SpriteS::GetFrame(m_kind->Picture("raid_boss_heart")));
    m_heart = m_heartPicture;
    m_heartsText = Add<UICTextFitted>(
        m_heartPicture, {.width = 0.75 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -2}, "-",
        RaidPictureFont("fdfce4"));
    Step();
}

void UIRaidBossBanner::ShowHearts(int hearts) {
    if (m_heartsText) m_heartsText->SetText(IntText(std::max(hearts, 0)));
}

void UIRaidBossBanner::Step() {
    UICanvas::Step();
    const Data::RaidState* raid = m_player ? m_kind->State(*m_player) : nullptr;
    // The claim of a chest brings the next boss already, while this one is still seen.
    if (raid && RunOf(*raid) != m_run) return;
    if (raid && std::exchange(m_knownHearts, raid->LivesLeft()) != raid->LivesLeft())
        ShowHearts(m_knownHearts);
}

void UIRaidBossBanner::BreakHeart(int heartsLeft) {
    constexpr float kSeconds = 1.5f;
    if (!m_heartPicture) return;
    ShowHearts(heartsLeft);
    m_heartPicture->SetFrame(SpriteS::GetFrame(m_kind->Picture("raid_boss_heart_cracked")));
    m_heartPicture->Update();
    m_heartPicture->ScaleTo({.to = 1, .from = 1.5f, .seconds = 0.5f, .style = TweenStyle::BounceOut});
    ShowParticles(m_heartPicture, BM_RESOURCE::BossHeartCrack_Template,
                  0.1f * m_heartPicture->GetActualWidth(), {0, 0, -25});
    auto* lost = Add<UICTextFitted>(m_heartPicture.Get(), {.height = 0.8 * ParentHeight, .depth = -4}, "-1",
                                    RaidPictureFont("fdfce4"));
    lost->Update();
    lost->Slide({.to = {0, -2 * lost->GetActualHeight()}, .seconds = kSeconds, .style = TweenStyle::Linear});
    lost->FadeTo({.to = 0, .from = 1, .seconds = kSeconds, .style = TweenStyle::CubicIn});
    lost->CloseAfter(kSeconds);
}

void UIRaidBossBanner::WiggleInfoButton() {
    if (!m_infoButton) return;
    TweenC* wiggle = m_infoButton->ScaleTo({.to = 1.45f, .seconds = 0.2f, .style = TweenStyle::QuadInOut});
    TweenS::SetAdditionalTweenProperties(wiggle, 2, true, TweenStyle::QuadInOut);
}

/// Where to read again what a new boss's page has said.
void UIRaidBossBanner::PointAtInfoButton() {
    if (!m_infoButton) return;
    Add<HighlightPulseUI>(m_infoButton.Get(), {.width = 1.2 * ParentHeight, .height = 1.2 * ParentHeight})
        ->DoPulse(0, true, 2);
}

// --- The score

void UIRaidBossBanner::AddScoreBar(UIComponent* parent) {
    if (!m_kind->Rules() || !m_player) return;
    auto* bar = AddRaidScoreBar(parent,
                                {.width = 3 * OwnHeight,
                                 .height = 0.66 * ParentHeight,
                                 .align = {.y = 0},
                                 .offset = {0, -0.66, ParentHeight},
                                 .depth = -10},
                                *m_kind, m_kind->Score(*m_player));
    auto* podium = Add<UICSpriteFitted>(bar, {.height = 1.15 * ParentHeight, .align = {.x = 0}, .depth = -5},
                                        SpriteS::GetFrame("rank_progression_badge_minibar_podium"));
    Add<UICSpriteFitted>(podium, {.width = 0.7 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                         SpriteS::GetFrame(m_kind->Picture("resource_raidtrophy_icon")));
}

// --- The armour

void UIBossHealthBar::Construct(UIComponent* parent, const RaidKind& kind, float share) {
    UICanvas::Construct(parent, false, "Boss armour");
    m_kind = &kind;
    Place({.width = 6.2 * OwnHeight, .height = 0.022 * ScreenAverage, .depth = 10});
    auto* rim = Add<UICanvas>(this, {.margins = {0.1, OwnHeight}});
    rim->SetDrawHandler({this, &UIBossHealthBar::Draw});
    m_percent = Add<UICTextFitted>(this, {.height = 0.8 * ParentHeight, .depth = -4}, "",
                                   BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_icon = Add<UICSpriteFitted>(this,
                                  {.width = 1 * OwnHeight,
                                   .height = 1.65 * ParentHeight,
                                   .align = {.x = 0},
                                   .offset = {-0.5, 0, OwnWidth},
                                   .depth = -5},
                                  SpriteS::GetFrame(kind.Picture("raid_battle_boss_health_icon")));
    SetShare(share);
    m_before = m_share;
}

void UIBossHealthBar::Draw(UIComponent* c) {
    const PrefabC* shown = UIPainter(c).Show(
        GeometryGenerator::GeneratePlaneMesh({c->m_actualWidth, c->m_actualHeight}),
        {.material = ResourceManager::GetMaterial(BM_RESOURCE::BossHealthBarMaterial_Material)});
    m_mesh = shown ? shown->p_mesh : nullptr;
    Color();
}

/// The material reads its numbers out of the colours.
void UIBossHealthBar::Color() {
    if (!m_mesh) return;
    const ::Color enemy = HealthBar::ENEMY_HP_BAR_COLOR;
    const ::Color side = !m_isImmune                     ? enemy
                         : m_kind->mode == GameMode::GRB ? UIColor("e65b1a")
                                                         : UIColor("b4b8e6");
    m_mesh->m_channels[0].assign(m_mesh->m_positions.size(), {side.r, side.g, side.b, 0});
    m_mesh->m_colors.assign(m_mesh->m_positions.size(), {m_share, m_before, 0, 1});
}

void UIBossHealthBar::SetShare(float share) {
    m_share = std::isfinite(share) ? std::clamp(share, 0.0f, 1.0f) : 0;
    const std::string text = IntText(static_cast<int>(std::ceil(m_share * 100))) + "%";
    if (m_percent->Text() != text) m_percent->SetText(text);
    Color();
}

void UIBossHealthBar::ShowIcon() {
    const char* name = m_isImmune    ? "raid_battle_boss_health_immunity_icon"
                       : m_isCracked ? "raid_battle_boss_health_icon_cracked"
                                     : "raid_battle_boss_health_icon";
    m_icon->SetFrame(SpriteS::GetFrame(m_kind->Picture(name)));
    m_icon->Update();
}

void UIBossHealthBar::SetImmune(bool isImmune) {
    if (std::exchange(m_isImmune, isImmune) == isImmune) return;
    ShowIcon();
    Color();
}

void UIBossHealthBar::BreakHeart() {
    m_isCracked = true;
    ShowIcon();
    const Delegate<void()> shrink = {
        this, [this] { m_icon->ScaleTo({.seconds = 0.4f, .style = TweenStyle::QuadInOut}); }};
    m_icon->ScaleTo({.to = 1.77f, .seconds = 0.2f, .style = TweenStyle::QuadOut, .then = shrink});
}

void UIBossHealthBar::Follow(const Unit* boss) {
    m_boss = boss;
    StandOverBoss();
}

void UIBossHealthBar::StandOverBoss() {
    const Engine::Camera* camera = CameraS::m_mainCamera;
    if (!m_boss || m_boss->IsRetired() || !camera) return;
    constexpr float kAbove = 2.6f;
    constexpr float kHighest = 0.25f;  // heights of the screen above its middle: below the banner
    const Vector3 head = m_boss->m_TC->transform->Position() +
                         Vector3(0, kAbove * m_boss->m_data->hitpointsBarVerticalOffset, 0);
    const Vector3 onScreen = camera->WorldToScreen(head);
    const Vector3 place = m_TC->transform->Position();
    // The whole bar is seen, wherever the boss is driven.
    const float width = static_cast<float>(UIManager::ScreenWidth), side = (width - m_actualWidth) / 2,
                height = static_cast<float>(UIManager::ScreenHeight);
    m_TC->transform->SetPosition({std::clamp(onScreen.x - width / 2, -side, side),
                                  std::min(onScreen.y - height / 2, kHighest * height), place.z});
}

void UIBossHealthBar::Step() {
    constexpr float kFadesPerSecond = 0.1f;
    UICanvas::Step();
    StandOverBoss();
    if (m_before == m_share) return;
    m_before = std::max(m_share, m_before - kFadesPerSecond * Main::m_gameDeltaTime);
    Color();
}

}  // namespace Brindlemark
