#include "meta/events/SkirmishResults.h"

#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/events/SkirmishBattleState.h"
#include "meta/events/SkirmishRewards.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

using enum RelativeTo;

void UIBlockSkirmishBattleResults::Construct(UIComponent* container, int wave, bool won) {
    UIModeResults::Construct(container);
    m_wave = wave;
    m_won = won;
}

// --- The waves

void UIBlockSkirmishBattleResults::Open() {
    constexpr float kFirst = 0.5f, kBetween = 0.1f, kStamp = 0.85f;
    m_tweenResultText();
    m_marks = Add<UICanvas>(
        this, {.width = 0.5 * ParentWidth, .height = 0.4 * ParentHeight, .align = {.y = 0.25f}});
    auto* row = New<UIHorizontalList>(m_marks);
    row->SetHeight(1, ParentHeight);
    row->SetSpacing(0.025f, ScreenShortest);
    std::vector<UICanvas*> cells;
    UICanvas* own = nullptr;
    for (int wave = 0; wave < SkirmishBattleState::WAVES; ++wave) {
        cells.push_back(Add<UICanvas>(row, {.width = 0.85 * ParentHeight, .height = 1 * ParentHeight}));
        New<UIMirroredSprite>(cells.back(), SpriteS::GetFrame("debrief_reward_container"));
        if (wave <= m_wave) own = AddMark(cells.back(), wave);
    }
    Update();
    for (size_t i = 0; i < cells.size(); ++i)
        AddToStage(PopIn(cells[i], {.from = 0,
                                    .seconds = 0.2f,
                                    .after = kFirst + kBetween * static_cast<float>(i),
                                    .style = TweenStyle::BackOut}));
    AddToStage(PopIn(own,
                     {.from = 5,
                      .seconds = 0.5f,
                      .after = kStamp,
                      .style = TweenStyle::BounceOut,
                      .then = {this, &UIBlockSkirmishBattleResults::MarksAreIn}},
                     m_won ? "/UISkirmishBattleWon" : "/UISkirmishBattleLost"));
}

UICanvas* UIBlockSkirmishBattleResults::AddMark(UIComponent* cell, int wave) {
    const bool isWon = wave < m_wave || m_won;
    auto* mark = Add<UICanvas>(cell, {.height = 0.6 * ParentHeight, .depth = -3});
    New<UIFittedSprite>(mark, SpriteS::GetFrame(isWon ? "debrief_event_success" : "debrief_event_fail"));
    return mark;
}

void UIBlockSkirmishBattleResults::MarksAreIn() {
    m_areMarksIn = true;
    if (!m_won) return SetFinished();
    if (m_wave + 1 < SkirmishBattleState::WAVES) return EndSoon();
    if (m_hasRewards) ShowRewards();
}

// --- What the challenge has brought

void UIBlockSkirmishBattleResults::RewardsAreThere() {
    if (std::exchange(m_hasRewards, true) || !m_areMarksIn) return;
    ShowRewards();
}

void UIBlockSkirmishBattleResults::ShowRewards() {
    constexpr float kChange = 0.35f, kDelay = 1;
    m_tweenCompleteTexts();
    auto* place = Add<UICanvas>(this, {.width = Between(0.85, 0.65) * ParentWidth,
                                       .height = Between(0.47, 0.55, 0.55) * ParentHeight,
                                       .align = {.y = 0}});
    m_rewardBar = New<UICSkirmishRewards>(place, ScreenOf<SkirmishBattleState>(*this)->Event());
    place->Update();
    const auto advance = [this] {
        m_rewardBar->TweenToNextReward({this, &UIBlockSkirmishBattleResults::EndSoon});
    };
    AddToStage(
        m_marks->ScaleTo({.to = 0, .seconds = kChange, .after = kDelay, .style = TweenStyle::CubicOut}));
    AddToStage(PopIn(place, {.from = 0,
                             .seconds = kChange,
                             .after = kDelay,
                             .style = TweenStyle::BackOut,
                             .then = {this, advance}}));
}

void UIBlockSkirmishBattleResults::FinishStage() {
    if (!IsStageRunning() && m_rewardBar) return m_rewardBar->FinishProgressTweens();
    UIModeResults::FinishStage();
}

}  // namespace Brindlemark
