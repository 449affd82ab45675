#include "meta/battle/UIBlockBattleResults.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Match.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICTextFitted;

void UIBlockBattleResults::Construct(UIComponent* container, Delegate<void(bool)> endListener) {
    UICanvas::Construct(container, false, "BlockBase");
    m_endListener = std::move(endListener);
}

void UIBlockBattleResults::Unlink() {
    UICanvas::Unlink();
    m_endListener = {};
    m_tweenResultText = {};
}

void UIBlockBattleResults::CreateResultsUI(Data::MatchDataObject* matchData,
                                           Data::MatchResponseDataObject* results, bool rankedUp,
                                           bool surrendered) {
    constexpr float kFirst = 0.65f, kBetween = 0.225f;
    const bool won = results->result == "win";
    const int ratingChange = results->newPlayerRating - matchData->playerRating;
    const bool isGoldGone = results->goldPoolLeft < 1 || results->battleGoldGain == 0;
    auto* row = Add<UIHorizontalList>(this, {.height = 0.32 * ParentHeight});
    row->SetSpacing(UIManager::ScaleValueByAspectRatio(0.02f, 0.03f), ScreenHeight);

    std::vector<std::pair<UIComponent*, const char*>> cells;
    const auto add = [&](const Cell& cell) {
        return cells.emplace_back(CreateCell(row, cell), cell.sound).first;
    };
    if (won)
        add({"resource_gold_pile", Color{1, 0.9216f, 0.0157f, 1}, BMUIConfig::GetGoldFontData(isGoldGone),
             "+" + std::to_string(results->battleGoldGain), isGoldGone ? "Daily Limit Reached!" : "",
             "/MatchEnd_RewardGold"});
    if (!surrendered)
        add({"deb_victory_big", Color{0, 1, 1, 1}, BMUIConfig::GetVictoryPointFontData(true), "",
             "No Slots Available", "/MatchEnd_RewardVictory"});
    UIComponent* points = add({"deb_rp_coin_big", Color{1, 0, 1, 1}, BMUIConfig::GetRPChangeFontData(won),
                               "0", "", "/MatchEnd_RewardRp"});
    UIComponent* rating =
        add({"deb_trophy_big", Color{1, 0.6f, 0.2f, 1}, BMUIConfig::GetRPChangeFontData(ratingChange >= 0),
             std::to_string(matchData->playerRating), "", "/MatchEnd_RewardRp"});
    GetRoot()->Update();

    if (m_tweenResultText) m_tweenResultText();
    float delay = kFirst;
    for (const auto& [cell, sound] : cells) {
        PopUp(cell, delay, sound);
        delay += kBetween;
    }
    TweenC* last = TweenS::AddTween(m_entity, TweenStyle::Linear, 0.0f, 1.0f, 0.4f, delay);
    m_entryTweens.push_back(last);
    const int gain = results->seasonXpGain + results->bonusXpGain, oldRating = matchData->playerRating;
    TweenS::AddTweenEndEventListener(last, {this, [=, this, newRating = results->newPlayerRating](TweenC*) {
                                                m_skipToNextByTapping = true;
                                                Count(points, 0, gain, true);
                                                Count(rating, oldRating, newRating, false);
                                            }});
    TweenS::SetRemoveComponentAtFinish(last, true);
}

UICanvas* UIBlockBattleResults::CreateCell(UIComponent* parent, const Cell& cell) {
    const bool isRefused = !cell.refusal.empty();
    auto* canvas = Add<UICanvas>(parent, {.width = 0.868 * ParentHeight, .height = 1 * ParentHeight});
    New<UIMirroredSprite>(canvas, SpriteS::GetFrame("debrief_reward_container"));
    auto* glow = Add<UIFittedSprite>(
        canvas, {.width = 0.95 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.y = 1}, .depth = -1},
        SpriteS::GetFrame("tome_glow"));
    glow->SetFilter(cell.glow);
    auto* icon = Add<UIFittedSprite>(
        canvas,
        {.width = 0.9 * ParentWidth, .height = 0.55 * ParentHeight, .align = {0.5f, 0.75f}, .depth = -2},
        SpriteS::GetFrame(cell.icon));
    if (isRefused) icon->SetFilter(Color{0.45f, 0.45f, 0.45f, 1});
    Add<UICTextFitted>(canvas,
                       {.width = 0.85 * ParentWidth,
                        .height = (isRefused ? 0.2 : 0.32) * ParentHeight,
                        .align = {.y = 0},
                        .offset = {0, 0.075, ParentHeight},
                        .depth = -3},
                       isRefused ? I18n::Translate(cell.refusal) : cell.text, cell.font);
    return canvas;
}

void UIBlockBattleResults::PopUp(UIComponent* cell, float delay, const char* sound) {
    constexpr float kDuration = 0.4f;
    TweenC* tween = TweenS::AddTransformTween(cell->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                              Vector3(0.3f, 0.3f, 1), Vector3(1), kDuration, delay, true);
    TransformS::SetScale(cell->m_TC, Vector3(0, 0, 1));
    TweenS::AddTweenStartEventListener(tween, {this, [sound](TweenC*) { SoundManager::PlayUISound(sound); }});
    m_entryTweens.push_back(tween);
}

void UIBlockBattleResults::Count(UIComponent* cell, int from, int to, bool isChange) {
    constexpr float kDuration = 0.7f;
    auto* text = static_cast<UITextBase*>(cell->m_childs.back().Get());
    if (from == to) return;
    const auto show = [text, isChange, shown = from](float value) mutable {
        const int number = static_cast<int>(std::round(value));
        if (number == shown) return;
        SoundManager::PlayUISound(number > shown ? "/MatchEnd_RPGain" : "/MatchEnd_Reduction");
        shown = number;
        text->SetText((isChange && number > 0 ? "+" : "") + std::to_string(number));
        text->Update();
    };
    TweenC* tween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, static_cast<float>(from),
                                          static_cast<float>(to), kDuration, 0, {text, show});
    TweenS::SetRemoveComponentAtFinish(tween, true);
}

void UIBlockBattleResults::FinishEntry() {
    for (const Handle<TweenC>& tween : std::exchange(m_entryTweens, {}))
        if (tween) TweenS::SetTweenToEnd(tween);
}

void UIBlockBattleResults::ContinueFlow() {
    if (!m_skipToNextByTapping) return FinishEntry();
    if (m_preventEndListener) return;
    if (const auto end = std::exchange(m_endListener, {})) end(true);
}

}  // namespace Brindlemark
