#pragma once

#include "data/Ladder.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

/// What a card has to know of its step.
struct CardStep {
    LadderStep step;
    int place = 0;  ///< on the ladder
    RewardState reward = RewardState::NOT_EARNED;
    bool isReached = false;  ///< the player's rating is there
    bool isLatest = false;   ///< and not yet at the next one
    bool isLast = false;     ///< of the ladder
};

/// A step on the way up: what it gives, with its rating below. The card is empty until it comes into view,
/// since a path has many more cards than a screen shows.
class UIStepCard : public UICanvas {
  public:
    TYPE_NAME(UIStepCard)
    /// Called with the step's rating, an int.
    static constexpr const char* ACTION_CLAIM = "ACTION_CLAIM_THRESHOLD_REWARD";
    /// The card has turned round.
    static constexpr const char* ACTION_REVEALED = "ACTION_CARD_REVEAL_DONE";

    void Construct(UIComponent* parent, const CardStep& step);
    void Fill();
    /// The reward pops up as it is now.
    void SetReward(RewardState state);
    /// The player has seen what was in it.
    virtual void RewardSeen();
    /// The player has come here just now.
    virtual void Reached() {}
    /// A reward may have brought some that the player didn't have.
    virtual void ShowUnits() {}
    void Step() override;

    /// At the lower edge of a card, over the bars.
    static UICanvas* AddRatingPlate(UIComponent* parent, int rating);

    const CardStep& GetStep() const { return m_step; }
    /// None without a reward.
    const Handle<Corbeline::UICSpriteFitted>& RewardPlate() const { return m_plate; }

  protected:
    /// How the card's lower part differs between ranks and leagues. Sizes are shares of the screen's average
    /// side.
    struct BottomLook {
        UIPlace place;
        float claimSize, size;
        /// Seconds between the lights on the plates of two neighbours.
        float apart;
    };
    virtual void AddContents() = 0;
    void AddBottom(const BottomLook& look);
    /// Shines while the reward waits, on neighbours so many seconds apart. It fades once the player has seen
    /// what it was.
    void AddHighlight(const char* picture, const FlashSettings& glint, float apart, float depth);

    CardStep m_step;
    Handle<UICanvas> m_bottom;

  private:
    void AddRewardPlate();
    int TitleLevel() const;
    void AddCheckpoint(UIComponent* ratingPlate);
    void DrawCheckpoint(UIComponent* c);
    void Claim();
    void HopPlate();

    BottomLook m_look{};
    /// The player's record may not know of it yet.
    bool m_isJustClaimed = false;
    Handle<Corbeline::UICSpriteFitted> m_plate;
    Handle<UICanvas> m_highlight;
    std::optional<Vector3> m_platePlace;
    double m_time = 0;
};

}  // namespace Brindlemark
