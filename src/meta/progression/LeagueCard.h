#pragma once

#include "meta/progression/StepCard.h"

namespace Brindlemark {

/// A step of a league. The first one has the league's banner; that where the player stands is lit.
class UICLeaguesThreshold final : public UIStepCard {
  public:
    TYPE_NAME(UICLeaguesThreshold)
    /// In heights of the card. The ladder's last card is twice as wide, and ends with a view.
    static constexpr float WIDTH = 0.374f;

    /// The part of all players who are in the league or above it. Nothing is said of none.
    void ShowTopPercentage(float share);
    /// "5.4": more digits for the few at the top.
    static std::string TopPercentText(float share);

  protected:
    void AddContents() override;

  private:
    void AddWall();
    void AddHeader();
    void AddCloth();
    void AddLosingInfo();

    float m_topShare = 0;
    Handle<Corbeline::UICTextFitted> m_topText;
};

}  // namespace Brindlemark
