#include "meta/raids/UIRaidBattleState.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "framework/TweenS.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidBoard.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/UIMenuComponents.h"
#include "meta/widgets/UIRewardScreenContainer.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

constexpr UIShare kBoardWidth = Between(1.14, 1.24);  // of the result's, in heights of the screen

void UIRaidBattleState::Construct(RaidBattleState* battle, const RaidKind& kind) {
    UIModeBattleState::Construct(battle);
    m_kind = &kind;
    m_battle = battle;
    // Who only watches comes from the camp, where banners tell how ranked battles went.
    m_menuUIComponents->CreatePlayerBanner(kind.mode, false, false);
    Data::PlayerData& player = *battle->m_playerData;
    const Data::RaidState* raid = kind.State(player);
    if (!raid || !raid->HasCompleteData()) return;
    const Data::RaidParticipation* own = raid->Own(player.playerId);
    m_best = own ? own->GetBestDamage() : 0;
    // The squarest screens have less room between the clock and the settings.
    const double room = std::min(1.0, 0.75 * UIManager::ScreenAspectRatio());
    m_banner = Add<UIRaidBossBanner>(m_opponentBannerCanvas.Get(),
                                     {.width = 3.86 * OwnHeight,
                                      .height = Between(0.102, 0.136) * room * ScreenHeight,
                                      .align = {Between(0.53, 0.6) - 0.8 * (1 - room), 0.8}},
                                     kind, &player, true);
    Update();
}

void UIRaidBattleState::ShowDrunkElixirs() {
    auto* place = Add<UICanvas>(
        this, {.width = 3.3 * OwnHeight, .height = 0.076 * ScreenHeight, .align = {.y = 0.84}, .depth = -5});
    m_elixirs = New<UIElixirSlots>(place);
    place->Update();
    m_elixirs->ShowDrunk();
}

// --- The clock and the damage

UICanvas* UIRaidBattleState::AddPlate(const UIPlace& place) {
    auto* plate = Add<UICanvas>(this, place);
    Frame* half = SpriteS::GetFrame(m_kind->Picture("raid_timer_background"));
    half->width /= 2;
    New<UISlicedAndMirroredFrame>(plate, half, 1.0f,
                                  FrameSlices{.side = 0.45f, .top = 0.45f, .bottom = 0.45f});
    return plate;
}

void UIRaidBattleState::ShowFight(const Unit* boss, float armorLeft) {
    constexpr float kSeconds = 1;
    if (m_clock) return;
    m_clock = AddPlate({.width = 0.24 * ScreenHeight, .height = 0.07 * ScreenHeight, .align = {.y = 0.97}});
    m_timeText = Add<UICTextFitted>(m_clock.Get(), {.height = 0.7 * ParentHeight, .depth = -3}, "-",
                                    RaidCounterFont());
    m_damagePlate =
        AddPlate({.width = 0.42 * ScreenHeight, .height = 0.075 * ScreenHeight, .align = {.y = 0.06}});
    Add<UICSpriteFitted>(
        m_damagePlate.Get(),
        {.width = 1 * OwnHeight, .height = 0.85 * ParentHeight, .align = {.x = 0.08}, .depth = -3},
        SpriteS::GetFrame("upgrade_stat_damage_per_hit"));
    m_damageText = Add<UICTextFitted>(
        m_damagePlate.Get(),
        {.width = 0.66 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.x = 0.75}, .depth = -3}, "0",
        RaidCounterFont());
    if (m_kind->mode == GameMode::GRB) {
        m_phaseText = Add<UICTextFitted>(
            m_damagePlate.Get(),
            {.height = 0.5 * ParentHeight, .align = {.y = 1}, .offset = {0, 0.9, OwnHeight}, .depth = -3}, "",
            RaidFont("ded3ae"));
        ShowPhase();
    } else if (m_best > 0) {
        AddBest();
    }
    UpdateClock();
    Update();
    const Vector2 away(0, 0.25f * static_cast<float>(UIManager::ScreenHeight));
    m_clock->Slide({.from = away, .seconds = kSeconds, .style = TweenStyle::ElasticOut});
    m_damagePlate->Slide({.from = -away, .seconds = kSeconds, .style = TweenStyle::ElasticOut});
    if (!boss) return;
    m_armor = Add<UIBossHealthBar>(
        this, {.width = 6.2 * OwnHeight, .height = 0.022 * ScreenAverage, .depth = -2}, *m_kind, armorLeft);
    m_armor->Update();
    m_armor->Follow(boss);
    m_armor->ScaleTo({.from = 0, .seconds = kSeconds, .after = 0.2f, .style = TweenStyle::ElasticOut});
}

/// Hangs below the damage, which covers its upper edge.
void UIRaidBattleState::AddBest() {
    auto* plate = Add<UICanvas>(m_damagePlate.Get(), {.width = 0.72 * ParentWidth,
                                                      .height = 0.8 * ParentHeight,
                                                      .align = {.y = 1},
                                                      .offset = {0, -0.86, ParentHeight},
                                                      .depth = 4});
    New<UISlicedAndMirroredFrame>(plate, SpriteS::GetFrame("raid_battle_highscore_background"), 0.8f);
    m_bestText = Add<UICTextFitted>(
        plate,
        {.width = 0.86 * ParentWidth, .height = 0.52 * ParentHeight, .align = {.y = 0.42}, .depth = -1},
        I18n::Translate("best_score", {ClansStateUI::GroupDigits(m_best)}), RaidFont("ded3ae"));
}

void UIRaidBattleState::UpdateClock() {
    constexpr int kMinute = 60;
    const int seconds = static_cast<int>(std::lrint(m_battle->TimeLeft()));
    if (!m_timeText || std::exchange(m_shownSeconds, seconds) == seconds) return;
    const auto twoDigits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    m_timeText->SetText(twoDigits(seconds / kMinute) + ":" + twoDigits(seconds % kMinute));
}

void UIRaidBattleState::UpdateDamage() {
    const int64_t damage = m_battle->Damage();
    if (!m_damageText || std::exchange(m_shownDamage, damage) == damage) return;
    m_damageText->SetText(ClansStateUI::GroupDigits(damage));
    if (m_isBest || !m_bestText || damage <= m_best) return;
    m_isBest = true;
    m_bestText->SetFontColors(RaidFont("efcd66").colors);
    m_bestText->SetText(I18n::Translate("new_best"));
}

void UIRaidBattleState::UpdateFight(float armorLeft, bool isImmune) {
    UpdateClock();
    UpdateDamage();
    if (!m_armor) return;
    m_armor->SetShare(armorLeft);
    m_armor->SetImmune(isImmune);
}

void UIRaidBattleState::BreakArmor() {
    if (m_armor) m_armor->BreakHeart();
}

void UIRaidBattleState::BreakHeart(int heartsLeft) {
    if (m_banner) m_banner->BreakHeart(heartsLeft);
    ShowPhase();
}

void UIRaidBattleState::ShowPhase() {
    if (m_phaseText)
        m_phaseText->SetText(I18n::Translate("current_phase") + " : " + IntText(m_battle->Phase()));
}

void UIRaidBattleState::EndFight() {
    constexpr float kSeconds = 0.25f;
    const Vector2 away(0, 0.25f * static_cast<float>(UIManager::ScreenHeight));
    if (m_armor) m_armor->DestroyNow();
    if (m_elixirs) m_elixirs->Slide({.to = away, .seconds = kSeconds});
    if (m_clock) m_clock->Slide({.to = away, .seconds = kSeconds});
    if (m_damagePlate) m_damagePlate->Slide({.to = -away, .seconds = kSeconds});
    // A heart may just have broken.
    if (m_banner) m_banner->Slide({.to = away, .seconds = kSeconds, .after = 0.8f});
}

/// The boss itself falls in many battles, not in one.
std::string UIRaidBattleState::ResultText(BattleFight::EndResult endResult) const {
    return I18n::Translate(endResult == BattleFight::EndResult::Victory ? "raid_battle_success"
                                                                        : "raid_battle_fail");
}

// --- The result

void UIRaidBattleState::ShowRaidResults(Data::PlayerData& player, int64_t damage, bool hasTakenHeart) {
    const auto make = [&](UIComponent* place) {
        auto* results = New<UIRaidResults>(place, *m_kind, &player, damage, hasTakenHeart);
        results->m_tweenResultText = {this, &UIRaidBattleState::TweenResultTextInPlace};
        results->m_shown = {this, [this] {
                                // Below the tiles, or beside them where they stand at the edge.
                                const bool isLong = UIManager::ScreenAspectRatio() > 2;
                                auto* room = Add<UICanvas>(
                                    m_centerContainer,
                                    {.width = (isLong ? 0.35 : 1) * ParentWidth, .align = {.x = 1}});
                                room->Update();
                                SayHowToGoOn(room, isLong ? 0.08f : 0.015f);
                            }};
        return results;
    };
    ShowResults(make, true);
}

void UIRaidResults::Construct(UIComponent* container, const RaidKind& kind, Data::PlayerData* player,
                              int64_t damage, bool hasTakenHeart) {
    UIModeResults::Construct(container);
    m_kind = &kind;
    m_player = player;
    m_damage = damage;
    m_hasTakenHeart = hasTakenHeart;
    AddBand();
}

/// A wall across the screen behind the board. Its edges are hidden behind it until it opens.
void UIRaidResults::AddBand() {
    constexpr double kStripe = 1.0 / 6;  // of an edge; the rest fades
    auto* band = Add<UICanvas>(this, {.width = 1 * ScreenWidth,
                                      .height = 0.41 * ScreenHeight,
                                      .align = {.y = 1},
                                      .offset = {0, 0.055, ScreenHeight}});
    band->SetDrawHandler(UIDrawDelegate(nullptr, [](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.Rect(), VerticalGradient{"5a4d78", "352a4c"},
                     {.material = ResourceManager::GetMaterial(BM_RESOURCE::StoneMaterial_Material),
                      .uv = Rect{0, 0, c->m_actualWidth / c->m_actualHeight, 1}});
    }));
    Decorate(band);
    const struct {
        double middle;  ///< how much of the stripe has one colour
        const char *light, *dark, *shade;
    } looks[] = {{0.5, "1e182b", "261f36", "40404099"}, {0.35, "454051", "524b60", "404040bb"}};
    for (const bool isUpper : {false, true}) {
        const auto& [middle, light, dark, shade] = looks[isUpper];
        const float inner = isUpper ? 0 : 1;
        auto* edge =
            Add<UICanvas>(band, {.height = 0.12 * ParentHeight, .align = {.y = 1 - inner}, .depth = 1});
        auto* fading =
            Add<UICanvas>(edge, {.height = (1 - kStripe) * ParentHeight, .align = {.y = 1 - inner}});
        const VerticalGradient upwards{shade, "00000000"}, downwards{"00000000", shade};
        fading->SetDrawHandler(UIDrawHandlers::Filled(isUpper ? upwards : downwards));
        auto* stripe = Add<UICanvas>(edge, {.height = kStripe * ParentHeight, .align = {.y = inner}});
        const auto fill = [&](double width, double x, const UIPaint& paint) {
            Add<UICanvas>(stripe, {.width = width * ParentWidth, .align = {.x = x}})
                ->SetDrawHandler(UIDrawHandlers::Filled(paint));
        };
        fill((1 - middle) / 2, 0, HorizontalGradient{dark, light});
        fill(middle, 0.5, light);
        fill((1 - middle) / 2, 1, HorizontalGradient{light, dark});
        m_edges[isUpper] = edge;
    }
}

/// Hangs something beside the board, which leaves little room on a tablet, and less where it has tabs.
void UIRaidResults::Decorate(UIComponent* band) {
    const auto height = static_cast<float>(UIManager::ScreenHeight);
    const float beside = (static_cast<float>(UIManager::ScreenWidth) - kBoardWidth * height) / 2,
                tabs = m_kind->Boards().size() > 1 ? 0.15f * height : 0, room = beside - tabs;
    if (room < 0.06f * height) return;
    HangAtSides(band, room < 0.15f * height ? "raid_torch" : "raid_banner", 0.9f * room, {room, beside});
}

void UIRaidResults::Open() {
    constexpr float kCount = 1;
    constexpr int kRows = 5;
    m_tweenResultText();
    for (const bool isUpper : {false, true}) {
        const float height = m_edges[isUpper]->GetActualHeight();
        AddToStage(m_edges[isUpper]->Slide(
            {.to = {0, isUpper ? height : -height}, .seconds = 0.85f, .style = TweenStyle::CubicOut}));
    }
    // A tablet has just enough room for names, and for the tabs on the left.
    const double aside = m_kind->Boards().size() > 1 ? 0.045 : 0;
    auto* board = Add<UIRaidBoard>(this,
                                   {.width = kBoardWidth * ScreenHeight,
                                    .height = 0.55 * ScreenHeight,
                                    .align = {.y = 1},
                                    .offset = {Between(aside, 0) * ScreenHeight, 0.079 * ScreenHeight},
                                    .depth = -5},
                                   *m_kind, m_player.Get(), kRows);
    auto* row =
        New<UIHorizontalList>(Add<UICanvas>(this, {.height = 0.16 * ScreenHeight,
                                                   .align = {.y = 0},
                                                   .offset = {0, Between(-1.41, -1.41, -1.67), OwnHeight},
                                                   .depth = -10}));
    row->SetHeight(1, ParentHeight);
    static_cast<UIList*>(row)->SetSpacing(0.1f, ParentHeight);
    UICanvas* damageTile = AddTile(row, "upgrade_stat_damage_per_hit",
                                   (m_damage > 0 ? "+" : "") + ClansStateUI::GroupDigits(m_damage), "a2c5e7");
    UICanvas* heartTile =
        AddTile(row, m_kind->Picture("raid_boss_heart"), m_hasTakenHeart ? "+1" : "0", "fbabbb");
    Update();
    board->ScrollToOwn(2);

    // The player's own row shows what was there before, until its tile comes.
    m_ownRow = board->OwnRow();
    const Data::RaidState* raid = m_kind->State(*m_player);
    if (const Data::RaidParticipation* own = raid ? raid->Own(m_player->playerId) : nullptr) {
        m_total = m_kind->TotalDamage(*own);
        m_hearts = own->lifeDamage;
    }
    if (m_ownRow) {
        m_ownRow->SetRaidScore(static_cast<double>(std::max<int64_t>(m_total - m_damage, 0)));
        m_ownRow->SetRaidDamage(std::max<int64_t>(m_hearts - m_hasTakenHeart, 0));
    }
    const auto bring = [this](UIComponent* part, float after, const char* sound) {
        TweenC* tween = PopIn(
            part, {.from = 0.3f, .seconds = 0.4f, .after = after, .style = TweenStyle::ElasticOut}, sound);
        AddToStage(tween);
        return tween;
    };
    // Rows come while players look on, so it can't grow.
    TweenC* appears = board->Appear({.seconds = 0.375f, .after = 0.55f});
    TweenS::AddTweenStartEventListener(
        appears, {board, [](TweenC*) { SoundManager::PlayUISound("/MatchEnd_ProgressBarAppear"); }});
    AddToStage(appears);
    TweenS::AddTweenStartEventListener(bring(damageTile, 1, "/MatchEnd_RewardGold"),
                                       {this, [this] {
                                            if (m_ownRow) m_ownRow->TickRaidScore(m_total, kCount);
                                        }});
    TweenS::AddTweenStartEventListener(bring(heartTile, 2.225f, "/MatchEnd_RewardVictory"),
                                       {this, [this] {
                                            if (m_ownRow) m_ownRow->SetRaidDamage(m_hearts);
                                            Finish();
                                        }});
}

void UIRaidResults::Finish() {
    SetFinished();
    if (m_shown) m_shown();
}

void UIRaidResults::FinishStage() {
    SilenceStage();
    UIModeResults::FinishStage();
    SoundManager::PlayUISound("/MatchEnd_RewardGold");
    if (m_ownRow) {
        m_ownRow->SetRaidScore(static_cast<double>(m_total));
        m_ownRow->SetRaidDamage(m_hearts);
    }
    Finish();
}

UICanvas* UIRaidResults::AddTile(UIComponent* row, const std::string& picture, const std::string& text,
                                 const char* color) {
    auto* tile = Add<UICanvas>(row, {.width = 1.37 * ParentHeight, .height = 1 * ParentHeight});
    New<UIMirroredSprite>(tile, SpriteS::GetFrame("debrief_reward_container"));
    Add<UICSpriteFitted>(tile, {.height = 0.8 * ParentHeight, .align = {.y = 1}, .depth = -1},
                         SpriteS::GetFrame("tome_glow"))
        ->SetFilter(color);
    Add<UICSpriteFitted>(tile, {.height = 0.55 * ParentHeight, .align = {.y = 0.8}, .depth = -3},
                         SpriteS::GetFrame(picture));
    Add<UICTextFitted>(
        tile, {.width = 0.8 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.y = 0.08}, .depth = -4},
        text, RaidFont(color));
    return tile;
}

}  // namespace Brindlemark
