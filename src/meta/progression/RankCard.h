#pragma once

#include "meta/progression/StepCard.h"

namespace Brindlemark {

class UnitGroupData;

namespace Data {
class PlayerData;
}

/// Of reward and rating.
inline constexpr UIPlace kRankCardBottom{.height = 0.75 * RelativeTo::ParentHeight,
                                         .margins = {0, 0, 0.025, 0.025, RelativeTo::OwnHeight},
                                         .align = {.y = 0},
                                         .depth = -300};

/// Where a rank begins: its badge and name, and the units that come with it.
class UICRankProgressionThreshold final : public UIStepCard {
  public:
    TYPE_NAME(UICRankProgressionThreshold)
    void Construct(UIComponent* parent, const CardStep& step, Data::PlayerData* player);
    /// In heights of the card.
    static float WidthOf(int rank);
    void Reached() override;
    void ShowUnits() override;

  protected:
    void AddContents() override;

  private:
    using Units = std::vector<const UnitGroupData*>;
    static Units UnitsOf(int rank);
    void AddHeader();
    void AddUnitsHeader();

    Link<Data::PlayerData> m_player{Self()};
    Handle<Corbeline::UICTextFitted> m_unitsText;
    Handle<UICanvas> m_units;
    std::ptrdiff_t m_unlocked = 0;
};

/// Stands for a rank that nobody knows yet, with shadows of its units and its reward.
class UICRankProgressionRankTeaser : public UICanvas {
  public:
    TYPE_NAME(UICRankProgressionRankTeaser)
    void Construct(UIComponent* parent, int rank);

  protected:
    void AddShadows();
};

/// The same on the saga's way, where ranks have no names.
class UICSagaProgressionRankTeaser final : public UICRankProgressionRankTeaser {
  public:
    TYPE_NAME(UICSagaProgressionRankTeaser)
    void Construct(UIComponent* parent);
};

/// A step within a rank: a card that shows its back until the reward was claimed. Then it turns round.
class UICRankThresholdCard final : public UIStepCard {
  public:
    TYPE_NAME(UICRankThresholdCard)
    static float Width();
    void RewardSeen() override;

  protected:
    void AddContents() override;

  private:
    void ShowSide();
    void TurnAway(float angle);
    void TurnUp(float share);
    /// So many degrees from the front. The edge is on the right, or on the left of a card that comes round.
    void SetTurn(float degrees, bool isComing, float light);

    Handle<Corbeline::UICBundledFittedTexture> m_picture;
    Handle<UICanvas> m_edge;
    float m_edgeLight = 0;
};

}  // namespace Brindlemark
