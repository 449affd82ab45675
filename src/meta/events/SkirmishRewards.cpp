#include "meta/events/SkirmishRewards.h"

#include "data/Definitions.h"
#include "data/Events.h"
#include "framework/TimerS.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/Screen.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UICProgressBar.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted;

static constexpr const char *kDayPlate = "rank_progression_reward_background",
                            *kDayPlateClaimed = "rank_progression_reward_background_claim",
                            *kEndPlate = "event_end_reward_background",
                            *kEndPlateClaimed = "event_end_reward_background_claimed";

namespace {

/// The last day fills it like all others.
class DaysBar final : public Corbeline::UICProgressBar {
  public:
    TYPE_NAME(DaysBar)

  protected:
    void DrawFull(UIPainter& painter, float width, float height) override {
        const float filled = width * m_currentProgress;
        DrawFill(painter, filled, height, (filled - width) / 2);
    }
};

}  // namespace

void UICSkirmishRewards::Construct(UIComponent* parent, const Data::SkirmishEventDataObject* skirmish) {
    UICanvas::Construct(parent, false, "Skirmish rewards");
    if (!skirmish || skirmish->rewards.empty()) return;
    m_days = skirmish->rewards.size();
    m_won = skirmish->completedChallenges.size();

    Add<UICSpriteFitted>(
        this, {.width = 0.75 * ParentHeight, .height = 0.75 * ParentHeight, .align = {.x = 0}, .depth = -2},
        SpriteS::GetFrame("side_tab_icon_event_skirmish_on"));
    auto* path = Add<UICanvas>(
        this, {.width = 0.72 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.x = 0.44, .y = 0.06}});
    New<ThreePieceHorizontalSprite>(path, StripPictures{.middle = "event_progressbar_segment_tile",
                                                        .left = "event_progressbar_segment_end",
                                                        .right = "event_progressbar_segment_end",
                                                        .drawnEnd = DrawnEnd::Right});
    auto* bar = Add<DaysBar>(path, {.width = 0.98 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -2},
                             static_cast<int>(m_won), static_cast<int>(m_days));
    bar->m_fillTopColor = "#ffd002";
    bar->m_fillCenterColor = bar->m_fillBottomColor = "#e68401";
    bar->m_bgColorTop = bar->m_bgColorBottom = bar->m_outerBordersColor = bar->m_deltaFillPositive =
        "#20120b";
    m_progress = bar;
    for (size_t i = 0; i < m_days; ++i) {
        const double width = 0.97 / static_cast<double>(m_days), x = 0.015 + width * static_cast<double>(i);
        auto* day = Add<UICanvas>(path, {.width = width * ParentWidth,
                                         .align = {.x = 0},
                                         .offset = {x * ParentWidth, 0 * ParentWidth},
                                         .depth = -4});
        if (i + 1 < m_days)
            Add<UICSpriteFitted>(
                day, {.height = 0.7 * ParentHeight, .align = {.x = 1}, .offset = {0.5, 0, OwnWidth}},
                SpriteS::GetFrame("event_progressbar_segment_divider"));
        m_prizes.emplace_back(AddPrize(Add<UICanvas>(day, {.width = 1.55 * ParentHeight,
                                                           .height = 1.55 * ParentHeight,
                                                           .align = {.y = 0},
                                                           .offset = {0, 0.98, ParentHeight},
                                                           .depth = -3}),
                                       skirmish->rewards[i], i < m_won,
                                       i < m_won ? kDayPlateClaimed : kDayPlate));
    }
    const bool isComplete = m_won >= m_days;
    m_prizes.emplace_back(AddPrize(
        Add<UICanvas>(
            this,
            {.width = 0.98 * ParentHeight, .height = 0.98 * ParentHeight, .align = {.x = 1}, .depth = -6}),
        skirmish->completionReward, isComplete, isComplete ? kEndPlateClaimed : kEndPlate));
}

UICanvas* UICSkirmishRewards::AddPrize(UIComponent* place, const std::string& chest, bool isClaimed,
                                       const char* plate) {
    auto* prize = New<UICanvas>(place);
    New<UICSpriteFitted>(prize, SpriteS::GetFrame(plate));
    auto* reward =
        Add<UICReward>(prize, {.width = 0.84 * ParentWidth, .offset = {0, 0.1, ParentHeight}, .depth = -2},
                       Definitions::GetGacha(chest), RewardSource{.rank = PlayerRankOn(*this)});
    // On tablets a rank of two digits needs the room between the days, too.
    if (reward->m_text) reward->m_text->Place({.width = 1.35 * ParentWidth});
    if (UIUnitSetIcon* set = UIUnitSetIcon::CreateForGacha(prize, chest))
        set->Place({.width = 0.38 * ParentWidth, .height = 0.38 * ParentWidth, .align = {0, 1}, .depth = -4});
    if (isClaimed)
        Add<UICSpriteFitted>(
            prize, {.width = 0.4 * ParentWidth, .height = 0.4 * ParentHeight, .align = {0, 1}, .depth = -5},
            SpriteS::GetFrame("debrief_event_success"));
    return prize;
}

/// The plate changes under it.
void UICSkirmishRewards::Claim(size_t prize) {
    const Handle<UICanvas>& canvas = m_prizes.at(prize);
    auto* plate = static_cast<UICSpriteFitted*>(canvas->m_childs.front().Get());
    plate->SetFrame(SpriteS::GetFrame(prize == m_days ? kEndPlateClaimed : kDayPlateClaimed));
    canvas->Update();
}

void UICSkirmishRewards::TweenToNextReward(Delegate<void()> endListener) {
    constexpr float kFill = 0.5f, kUntilFill = 0.25f, kUntilClaim = 0.7f;
    if (!m_progress || m_won >= m_days) return endListener();
    const size_t next = m_won++;
    m_progress->IncreaseTargetValue(1);  // it fills no further
    m_progress->IncreaseCurrentValueWithTween(1, kFill, kUntilFill, std::move(endListener),
                                              TweenStyle::CubicInOut);
    m_prizes.at(next)->ScaleTo({.to = 1.5f, .seconds = 0.35f, .after = 0.5f, .style = TweenStyle::BackOut});
    m_claim = {this, [this, next] {
                   Claim(next);
                   SoundManager::PlayUISound("/UIRewardUnlocked");
               }};
    TimerS::CallLater(m_entity, "Claim", kUntilClaim, {this, [this] { Do(m_claim); }});
    if (m_won < m_days) return;
    m_claimLast = {this, [this] {
                       Claim(m_days);
                       m_prizes.back()->ScaleTo({.seconds = 0.25f, .style = TweenStyle::CubicOut});
                       SoundManager::PlayUISound("/UITomeSlotUnlock");
                   }};
    m_prizes.back()->ScaleTo({.to = 1.3f,
                              .seconds = 0.35f,
                              .after = kUntilClaim,
                              .style = TweenStyle::CubicIn,
                              .then = {this, [this] { Do(m_claimLast); }}});
}

void UICSkirmishRewards::FinishProgressTweens() {
    Do(m_claim);
    Do(m_claimLast);
    if (m_progress) m_progress->FinishProgressionTweens();
}

/// Once: when its time has come, or the player doesn't wait for it.
void UICSkirmishRewards::Do(Delegate<void()>& step) {
    if (const Delegate<void()> due = std::exchange(step, nullptr)) due();
}

}  // namespace Brindlemark
