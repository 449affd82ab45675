#pragma once

#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

class UICNotificationSingle;
class UICReward;

/// A reward of the season's path on its podium. It is made when it first comes into view.
class UISeasonReward final : public UICanvas {
  public:
    TYPE_NAME(UISeasonReward)
    struct Kind {
        std::string chest;
        int rank = 0;
        /// For owners of the season pass; these stand below the path, the others above it.
        bool isPremium = false;
        /// Behind the end of the path.
        bool isOffSeason = false;
        /// Tells what it holds when it is tapped.
        bool isExplained = true;
    };
    struct Status {
        bool isClaimed = false;
        /// Can be claimed now.
        bool isWaiting = false;
        /// Can't be had without the season pass.
        bool isLocked = false;
        /// Lies behind the end of the path, which the player hasn't reached.
        bool isFarAway = false;
    };
    void Construct(UIComponent* parent, const Kind& kind, const Status& status);

    /// Once it is seen.
    void Fill();
    void SetStatus(const Status& status);
    /// Was reached just now: it jumps and lights up.
    void Celebrate(float delay);
    /// The season pass was bought: from 0 to 1. What can be claimed now shines on the way.
    void ShowUnlocked(float share);
    void BreakLock(float delay, float volume);

  private:
    ColorAdjustment UnlockedColors() const;
    void ShowIn(const ColorAdjustment& colors);
    void AddSign(const char* picture, float size, Vector2 offset);
    void Shine();

    Kind m_kind;
    Status m_status;
    Handle<UISpriteBase> m_podium, m_sign;
    Handle<UICNotificationSingle> m_badge;
    Handle<UICReward> m_reward;
};

}  // namespace Brindlemark
