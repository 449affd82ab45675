#include "meta/battle/UIBlockBattleResults.h"

#include "app/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Match.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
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

void UIBlockBattleResults::Unlink() {
    UICanvas::Unlink();
    m_endListener = m_tweenResultText = {};
    m_gold = m_points = m_rating = {};
    m_brpIcon = nullptr;
}

void UIBlockBattleResults::CreateResultsUI(const Data::MatchDataObject& match,
                                           const Data::MatchResponseDataObject& results) {
    m_won = results.result == "win";
    m_rpPointReward = results.seasonXpGain;
    m_brpPointReward = m_won ? results.bonusXpGain : 0;
    m_oldRating = match.playerRating;
    m_newRating = results.newPlayerRating;

    // Below the era's banner.
    const float raised = UIManager::ScaleValueByAspectRatioThreeReferencePoints(
        {4.0f / 3, 16.0f / 9, 21.0f / 9}, {0.55f, 0.22f, 0.1f});
    auto* row = Add<UIHorizontalList>(
        this,
        {.height = 0.25 * ParentHeight, .align = {.y = 0}, .offset = {0, raised, OwnHeight}, .depth = -5});
    row->SetSpacing(kSpacing, OwnHeight);
    if (m_won) {
        const bool isGoldGone = results.goldPoolLeft < 1 || results.battleGoldGain == 0;
        m_gold = CreateCell(row, {"resource_gold_pile", Color{1, 0.9216f, 0.0157f, 1},
                                  BMUIConfig::GetGoldFontData(isGoldGone), SignedText(results.battleGoldGain),
                                  isGoldGone ? "Daily Limit Reached!" : ""});
    }
    m_points = CreateCell(
        row, {"deb_rp_coin_big", Color{1, 0, 1, 1}, BMUIConfig::GetRPChangeFontData(m_won), "0", ""});
    m_brpIcon = Add<UICSpriteFitted>(m_points.canvas, kIconPlace, SpriteS::GetFrame("rpb_icon"));
    m_rating = CreateCell(
        row, {"deb_trophy_big", Color{1, 0.6f, 0.2f, 1},
              BMUIConfig::GetRPChangeFontData(m_newRating >= m_oldRating), std::to_string(m_oldRating), ""});
    GetRoot()->Update();
    TransformS::SetScale(m_brpIcon->m_TC, Vector3(0, 0, 1));
    ElementsTweenIn();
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
    constexpr float kFirst = 0.65f, kPop = 0.4f, kBetween = 0.225f, kPointsLater = 0.45f;
    if (m_tweenResultText) m_tweenResultText();
    float time = 0;
    if (m_gold.canvas) {
        time = kFirst;
        PopUp(m_gold.canvas, time, "/MatchEnd_RewardGold");
        MakeRoomBeside(m_gold.canvas, time + kPop + kBetween);
    }
    time += kPop + kPointsLater;
    TweenC* points = PopUp(m_points.canvas, time, "/MatchEnd_RewardRp");
    PopUp(m_rating.canvas, time + kBetween, "/MatchEnd_RewardRp");
    TweenS::AddTweenEndEventListener(points, {this, [this](TweenC*) {
                                                  m_skipToNextByTapping = true;
                                                  TimerS::CallLater(
                                                      m_entity, "Counting", m_won ? 0.7 : 0.6,
                                                      {this, [this] { Increase(m_rpPointReward); }});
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

/// It stands in the middle of the row until the others need the room.
void UIBlockBattleResults::MakeRoomBeside(const UIComponent* cell, float delay) {
    constexpr float kDuration = 0.4f;
    const Vector3 place = cell->m_TC->transform->LocalPosition();
    const Vector3 middle(0, place.y, place.z);
    TransformS::SetPosition(cell->m_TC, middle);
    m_entryTweens.push_back(
        Tween(cell, TweenedProperty::Position, TweenStyle::CubicInOut, middle, place, kDuration, delay));
}

void UIBlockBattleResults::FinishEntry() {
    for (const Handle<TweenC>& tween : std::exchange(m_entryTweens, {}))
        if (tween) TweenS::SetTweenToEnd(tween);
    if (std::exchange(m_playRewardShowUpSounds, false)) SoundManager::PlayUISound("/MatchEnd_RewardGold");
    m_skipToNextByTapping = true;
}

void UIBlockBattleResults::ContinueFlow() {
    if (!m_points.canvas) return;  // the screen is still coming in
    if (m_skipToNextByTapping) return End();
    FinishEntry();
}

void UIBlockBattleResults::End() {
    if (m_preventEndListener) return;
    if (const auto end = std::exchange(m_endListener, {})) end();
}

// --- Counting

void UIBlockBattleResults::Increase(int points) {
    constexpr float kPerPoint = 0.3f, kLongest = 1.2f;
    if (points == 0) return CountRating();
    const float duration =
        std::min(kPerPoint * std::pow(std::abs(static_cast<float>(points)), 0.25f), kLongest);
    const int from = m_currentRpValue;
    TweenC* tween = TweenS::AddFloatTween(
        m_entity, TweenStyle::Linear, static_cast<float>(from), static_cast<float>(from + points), duration,
        0, {this, [this](float value) { UpdateRpText(static_cast<int>(std::round(value))); }});
    TweenS::SetRemoveComponentAtFinish(tween, true);
    TweenS::AddTweenEndEventListener(tween, {this, [this](TweenC*) { PointsCounted(); }});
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
    if (m_won) {
        Tween(m_points.canvas, TweenedProperty::Scale, TweenStyle::ExpoOut, Vector3(1.15f, 1.15f, 1),
              Vector3(1), kPunch);
        SoundManager::PlayUISound("/MatchEnd_RPGain_Stop");
    }
    const bool hasBonusLeft = m_brpPointReward != 0 && m_currentRpValue == m_rpPointReward;
    hasBonusLeft ? StartBonusRPIncrease() : CountRating();
}

void UIBlockBattleResults::StartBonusRPIncrease() {
    constexpr double kPause = 0.3;
    TimerS::CallLater(m_entity, "Bonus", kPause, {this, [this] {
                                                      ChangeRankPointIcon();
                                                      Increase(m_brpPointReward);
                                                  }});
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
    constexpr float kDelay = 0.5f, kDuration = 0.7f;
    const auto show = [this](float value) {
        m_rating.text->SetText(std::to_string(static_cast<int>(std::round(value))));
        m_rating.text->Update();
    };
    TweenC* tween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, static_cast<float>(m_oldRating),
                                          static_cast<float>(m_newRating), kDuration, kDelay, {this, show});
    TweenS::SetRemoveComponentAtFinish(tween, true);
    TweenS::AddTweenEndEventListener(tween, {this, [this](TweenC*) {
                                                 if (GameManager::GetAutoplayEnabled()) End();
                                             }});
}

}  // namespace Brindlemark
