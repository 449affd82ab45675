#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Corbeline {
class UICProgressBar;
}

namespace Brindlemark {

namespace Data {
class SkirmishEventDataObject;
}

/// The path of a skirmish: what each day that is won brings, in order, and at its end what the whole week
/// does.
class UICSkirmishRewards final : public UICanvas {
  public:
    TYPE_NAME(UICSkirmishRewards)
    void Construct(UIComponent* parent, const Data::SkirmishEventDataObject* skirmish);

    /// Another day was won. Calls back when the path has filled up to it.
    void TweenToNextReward(Delegate<void()> endListener);
    /// At once.
    void FinishProgressTweens();

  private:
    UICanvas* AddPrize(UIComponent* place, const std::string& chest, bool isClaimed, const char* plate);
    void Claim(size_t prize);
    static void Do(Delegate<void()>& step);

    size_t m_won = 0, m_days = 0;
    /// Those of the days, and the last one.
    std::vector<Handle<UICanvas>> m_prizes;
    Handle<Corbeline::UICProgressBar> m_progress;
    /// The prizes of the day and of the whole week, until they are marked.
    Dropped<Delegate<void()>> m_claim{Self()}, m_claimLast{Self()};
};

}  // namespace Brindlemark
