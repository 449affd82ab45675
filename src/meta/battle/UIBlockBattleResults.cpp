#include "meta/battle/UIBlockBattleResults.h"

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Commanders.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/ads/AdManager.h"
#include "meta/battle/GoldAdButton.h"
#include "meta/commanders/CommanderBar.h"
#include "meta/field/Lobby.h"
#include "meta/progression/SeasonBar.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/widgets/SeasonTimer.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;

namespace {

constexpr float kSpacing = 0.1f;  // between cells, in heights of them
constexpr UIPlace kIconPlace{
    .width = 0.9 * ParentWidth, .height = 0.55 * ParentHeight, .align = {0.5f, 0.75f}, .depth = -2};

std::string SignedText(int number) {
    return (number > 0 ? "+" : "") + std::to_string(number);
}

TweenC* Tween(const UIComponent* c, TweenedProperty property, TweenStyle style, Vector3 from, Vector3 to,
              float duration, float delay = 0) {
    return TweenS::AddTransformTween(c->m_TC, property, style, from, to, duration, delay, true);
}

}  // namespace

void UIBlockBattleResults::Construct(UIComponent* container, Delegate<void()> endListener) {
    UICanvas::Construct(container, false, "BlockBase");
    m_endListener = std::move(endListener);
}

void UIBlockBattleResults::CreateResultsUI(BmState* screen, UIComponent* banner,
                                           const Data::MatchStartDataObject& match,
                                           const Data::MatchResponseDataObject& results, const Gains& gains) {
    m_won = results.result == "win";
    m_hasSeason = gains.hasSeason;
    m_offersPass =
        m_hasSeason && !gains.isRankedUp && !results.seasonPathReward && !GameManager::GetAutoplayEnabled();
    m_rpPointReward = results.seasonXpGain;
    m_brpPointReward = results.bonusXpGain;
    if (m_hasSeason) AddPath(*screen->m_playerData, banner, results);

    // Below the season's path, if there is one.
    const auto byAspect = [](Vector3 values) {
        return UIManager::ScaleValueByAspectRatioThreeReferencePoints({4.0f / 3, 16.0f / 9, 21.0f / 9},
                                                                      values);
    };
    const float raised = byAspect({0.55f, 0.22f, 0.1f}), height = byAspect({0.25f, 0.25f, 0.2f});
    auto* row = Add<UIHorizontalList>(
        this, m_hasSeason ? UIPlace{.height = height * ParentHeight,
                                    .align = {.y = 0},
                                    .offset = {0, raised, OwnHeight},
                                    .depth = -5}
                          : UIPlace{.height = Between(0.35, 0.4) * ParentHeight, .depth = -5});
    row->SetSpacing(kSpacing, OwnHeight);
    if (m_won) {
        const bool isGoldGone = results.goldPoolLeft < 1 || results.battleGoldGain == 0;
        m_gold = CreateCell(row, {"resource_gold_pile", Color{1, 0.9216f, 0.0157f, 1},
                                  BMUIConfig::GetGoldFontData(isGoldGone), SignedText(results.battleGoldGain),
                                  isGoldGone ? "Daily Limit Reached!" : ""});
        m_resources.emplace_back(m_gold.canvas.Get(), "/MatchEnd_RewardGold");
        if (!isGoldGone && !GameManager::GetAutoplayEnabled() &&
            GameManager::m_ftueManager->IsFirstFtueCompleted())
            AddGoldOffer(screen, match, results.battleGoldGain);
    }
    const auto addResource = [&](const char* icon, UIColor glow, int amount, const char* refusal) {
        const CellParts cell = CreateCell(row, {icon, glow, BMUIConfig::GetVictoryPointFontData(amount == 0),
                                                SignedText(amount), amount == 0 ? refusal : ""});
        m_resources.emplace_back(cell.canvas.Get(), "/MatchEnd_RewardVictory");
    };
    // Lost battles bring none, wherever there is room.
    if (gains.keys && (m_won || *gains.keys > 0))
        addResource("deb_victory_big", Color{0, 1, 1, 1}, *gains.keys, "No Slots Available");
    if (gains.mana > 0) addResource("abilities_mana_manapool", Color{0, 0, 1, 1}, gains.mana, "");
    if (!m_hasSeason) {
        GetRoot()->Update();
        return ElementsTweenIn();
    }
    m_points = CreateCell(
        row, {"deb_rp_coin_big", Color{1, 0, 1, 1}, BMUIConfig::GetRPChangeFontData(m_won), "0", ""});
    m_brpIcon = Add<UICSpriteFitted>(m_points.canvas, kIconPlace, SpriteS::GetFrame("rpb_icon"));
    if (Corbeline::Settings::isChinaUI &&
        GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::commanderProgression))
        AddExperience(row, *screen->m_playerData, results.commanderXPGain);
    if (m_experience.canvas && m_won) row->SetHorizontalAlign(0.61f);  // beside the season pass
    GetRoot()->Update();
    TransformS::SetScale(m_brpIcon->m_TC, Vector3(0, 0, 1));
    ElementsTweenIn();
}

/// For whoever leads the army.
void UIBlockBattleResults::AddExperience(UIComponent* row, const Data::PlayerData& player, int gain) {
    m_experience = CreateCell(
        row, {"commander_xp", Color{1, 0.5f, 0, 1}, BMUIConfig::GetRPChangeFontData(m_won), "0", ""});
    const CommanderSlotConfig* commander = player.resources->GetActiveCommander();
    if (!commander) return;
    m_experienceGain = gain;
    m_commanderBar = Add<UICommanderBar>(m_experience.canvas,
                                         {.width = 0.9 * ParentWidth,
                                          .height = 0.15 * ParentHeight,
                                          .align = {.y = 1},
                                          .offset = {0, 0.08, ParentHeight},
                                          .depth = -6},
                                         commander->commanderId, commander, gain);
}

/// More gold for an advertisement.
void UIBlockBattleResults::AddGoldOffer(BmState* screen, const Data::MatchStartDataObject& match, int gold) {
    const Data::PlayerData& player = *screen->m_playerData;
    if (!player.configAdPlacement || !player.playerAdPlacement) return;
    m_goldAd =
        New<UIGoldAdButton>(m_gold.canvas, screen, &match, Delegate<void(int)>(this, [this, gold](int more) {
                                m_gold.text->SetText(SignedText(gold + more));
                                m_gold.text->Update();
                            }));
}

/// As it was before the battle.
void UIBlockBattleResults::AddPath(const Data::PlayerData& player, UIComponent* banner,
                                   const Data::MatchResponseDataObject& results) {
    using Path = UICSeasonProgressBarWithThresholds;
    m_startRp = results.playerSeasonXp - results.seasonXpGain - results.bonusXpGain;
    const Path::Start start{.points = m_startRp,
                            .bonusPoints = results.bonusXpGain + results.bonusXpLeft,
                            .tapped = {this, &UIBlockBattleResults::ContinueFlow},
                            .getPass = {this, &UIBlockBattleResults::GetSeasonPass}};
    m_seasonProgress = New<Path>(banner, &player, start, Path::Size{{0.87, 0.825, 0.8}, {0.31, 0.32, 0.32}});
    m_seasonProgress->AdjustMarginsForNotch(0.05f);
    AddSeasonLine(banner);
}

/// The lobby goes on to the shop.
void UIBlockBattleResults::GetSeasonPass() {
    ShowSeasonPassInShop();
    SoundManager::PlayUISound("/UIButtonClose");
    End();
}

UIBlockBattleResults::CellParts UIBlockBattleResults::CreateCell(UIComponent* parent,
                                                                 const Cell& cell) const {
    const bool isRefused = !cell.refusal.empty();
    CellParts parts;
    parts.canvas = Add<UICanvas>(parent, {.width = 0.868 * ParentHeight, .height = 1 * ParentHeight});
    New<UIMirroredSprite>(parts.canvas, SpriteS::GetFrame("debrief_reward_container"));
    Add<UICSpriteFitted>(
        parts.canvas,
        {.width = 0.95 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.y = 1}, .depth = -1},
        SpriteS::GetFrame("tome_glow"))
        ->SetFilter(cell.glow);
    parts.icon = Add<UICSpriteFitted>(parts.canvas, kIconPlace, SpriteS::GetFrame(cell.icon));
    if (isRefused) parts.icon->SetFilter(Color{0.45f, 0.45f, 0.45f, 1});
    const UIPlace textPlace{.width = 0.87 * ParentWidth,
                            .height = 0.32 * ParentHeight,
                            .align = {.y = 0},
                            .offset = {0, 0.075, ParentHeight},
                            .depth = -3};
    if (isRefused)
        parts.text =
            Add<UICTextbox>(parts.canvas, textPlace, I18n::Translate(cell.refusal), cell.font, Align::Center);
    else
        parts.text = Add<UICTextFitted>(parts.canvas, textPlace, cell.text, cell.font);
    return parts;
}

// --- The cells come in

void UIBlockBattleResults::ElementsTweenIn() {
    constexpr float kFirst = 0.65f, kPop = 0.4f, kBetween = 0.225f, kPointsLater = 0.45f, kPathDelay = 0.55f;
    constexpr float kEarlier = 0.075f;  // those nearer to the points make room first
    if (m_tweenResultText) m_tweenResultText();
    if (m_hasSeason) {
        m_entryTweens.emplace_back(m_seasonProgress->PopUp(kPathDelay));
        TimerS::CallLater(m_entity, "path", kPathDelay,
                          {this, [] { SoundManager::PlayUISound("/MatchEnd_ProgressBarAppear"); }});
    }
    float time = m_won ? kFirst : kBetween;
    for (const auto& [cell, sound] : m_resources) {
        PopUp(cell, time, sound);
        time += kBetween;
    }
    if (!m_hasSeason) {
        TimerS::CallLater(m_entity, "Counting", time + kPop, {this, [this] {
                                                                  m_skipToNextByTapping = true;
                                                                  CountRating();
                                                              }});
        return;
    }
    time += kPop - kBetween;
    float later = kBetween;
    for (const auto& [cell, sound] : m_resources) {
        MakeRoomBeside(cell, time + later);
        later -= kEarlier;
    }
    time += kPointsLater;
    TweenC* points = PopUp(m_points.canvas, time, "/MatchEnd_RewardRp");
    if (m_experience.canvas) PopUp(m_experience.canvas, time + kBetween, "/MatchEnd_RewardRp");
    TweenS::AddTweenEndEventListener(points, {this, [this] {
                                                  m_skipToNextByTapping = true;
                                                  TimerS::CallLater(
                                                      m_entity, "Counting", m_won ? 0.7 : 0.6,
                                                      {this, &UIBlockBattleResults::CountPoints});
                                              }});
}

TweenC* UIBlockBattleResults::PopUp(const UIComponent* cell, float delay, const char* sound) {
    constexpr float kDuration = 0.4f, kSoundLater = 0.12f;
    TransformS::SetScale(cell->m_TC, Vector3(0, 0, 1));
    TweenC* tween = Tween(cell, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0.3f, 0.3f, 1),
                          Vector3(1), kDuration, delay);
    m_entryTweens.push_back(tween);
    TimerS::CallLater(m_entity, sound, delay + kSoundLater, {this, [this, sound] {
                                                                 if (m_playRewardShowUpSounds)
                                                                     SoundManager::PlayUISound(sound);
                                                             }});
    return tween;
}

/// Together they stand in the middle until the points need their room.
void UIBlockBattleResults::MakeRoomBeside(const UIComponent* cell, float delay) {
    constexpr float kDuration = 0.4f;
    const float cells = m_experience.canvas ? 2 : 1;
    const float way = cells * (cell->GetActualWidth() + kSpacing * cell->GetActualHeight()) / 2;
    const Vector3 place = cell->m_TC->transform->LocalPosition(), middle = place + Vector3(way, 0, 0);
    TransformS::SetPosition(cell->m_TC, middle);
    m_entryTweens.push_back(
        Tween(cell, TweenedProperty::Position, TweenStyle::CubicInOut, middle, place, kDuration, delay));
}

void UIBlockBattleResults::FinishEntry() {
    for (const Handle<TweenC>& tween : std::exchange(m_entryTweens, {}))
        if (tween) TweenS::SetTweenToEnd(tween);
    if (std::exchange(m_playRewardShowUpSounds, false)) SoundManager::PlayUISound("/MatchEnd_RewardGold");
    if (m_goldAd) TouchAreaS::AwaitPause(true);  // it may have come in under the finger that taps on
    m_skipToNextByTapping = true;
}

void UIBlockBattleResults::ContinueFlow() {
    if (m_entryTweens.empty() && !m_skipToNextByTapping) return;  // the screen is still coming in
    if (Corbeline::AdManager::IsShowing()) return;
    if (m_skipToNextByTapping) return End();
    FinishEntry();
}

/// A lesson is about something in it.
static bool IsNew() {
    return GameManager::ShowGroupBManaFtue() ||
           GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::seasonIntroduction);
}

void UIBlockBattleResults::End() {
    if (IsNew()) return;
    if (m_goldAd) m_goldAd->DisableTouchAreas();  // nobody would get its gold any more
    if (const auto end = std::exchange(m_endListener, nullptr)) end();
}

// --- Counting

void UIBlockBattleResults::CountPoints() {
    m_seasonProgress->Count(m_rpPointReward, m_rpPointReward == 0 ? 0 : m_brpPointReward,
                            {.changed = {this, [this](int points) { UpdateRpText(points - m_startRp); }},
                             .paused = {this, &UIBlockBattleResults::PointsCounted},
                             .bonusBegins = {this, &UIBlockBattleResults::ChangeRankPointIcon},
                             .finished = {this, &UIBlockBattleResults::CountRating}});
}

void UIBlockBattleResults::UpdateRpText(int value) {
    if (value == m_currentRpValue) return;
    SoundManager::PlayUISound(value > m_currentRpValue ? "/MatchEnd_RPGain" : "/MatchEnd_Reduction");
    m_currentRpValue = value;
    m_points.text->SetText(SignedText(value));
    m_points.text->Update();
}

void UIBlockBattleResults::PointsCounted() {
    constexpr float kPunch = 0.35f;
    if (!m_won) return;
    Tween(m_points.canvas, TweenedProperty::Scale, TweenStyle::ExpoOut, Vector3(1.15f, 1.15f, 1), Vector3(1),
          kPunch);
    SoundManager::PlayUISound("/MatchEnd_RPGain_Stop");
}

/// The bonus goes on with the same number in colours of its own.
void UIBlockBattleResults::ChangeRankPointIcon() {
    constexpr auto kPosition = TweenedProperty::Position, kScale = TweenedProperty::Scale;
    constexpr auto kInOut = TweenStyle::CubicInOut;
    constexpr float kDelay = 0.08f;
    const float height = m_points.icon->GetActualHeight();
    const Vector3 place = m_points.icon->m_TC->transform->LocalPosition();
    const Vector3 none(0, 0, 1), all(1);
    m_points.text->SetFontColors(BMUIConfig::BonusRpFontColors);
    Tween(m_points.icon, kPosition, kInOut, place, place - Vector3(0, 0.4f * height, 0), 0.2f);
    Tween(m_points.icon, kScale, kInOut, all, none, 0.15f);
    Tween(m_brpIcon, kPosition, kInOut, place + Vector3(0, 0.15f * height, 0), place, 0.15f, kDelay);
    Tween(m_brpIcon, kScale, TweenStyle::ExpoOut, Vector3(0.3f, 0.3f, 1), all, 0.4f, kDelay);
}

void UIBlockBattleResults::CountRating() {
    constexpr float kBeforeOffer = 1.55f;
    if (m_offersPass) m_seasonProgress->TweenSeasonPassButtonIn(kBeforeOffer);
    if (m_showRankBadge) m_showRankBadge();
    if (m_commanderBar) CountExperience();
}

void UIBlockBattleResults::CountExperience() {
    constexpr float kSeconds = 0.7f;
    m_commanderBar->Gain(m_experienceGain);
    TweenC* count =
        TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0, static_cast<float>(m_experienceGain), kSeconds,
                              0, {this, [this](float value) {
                                      m_experience.text->SetText(SignedText(static_cast<int>(value)));
                                      m_experience.text->Update();
                                  }});
    TweenS::SetRemoveComponentAtFinish(count, true);
}

void UIBlockBattleResults::RatingCounted() {
    m_isRatingCounted = true;
    WhenExplained({this, [this] {
                       if (GameManager::GetAutoplayEnabled()) End();
                   }});
}

void UIBlockBattleResults::WhenExplained(const Delegate<void()>& then) {
    constexpr double kAgain = 0.5;
    if (!IsNew()) return then();
    TimerS::CallLater(m_entity, "explained", kAgain, {this, [this, then] { WhenExplained(then); }});
}

}  // namespace Brindlemark
