#pragma once

#include "common/BmState.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIHuntTownProgression;

namespace Data {
class HuntEventDataObject;
class PlayerHuntDataObject;
}  // namespace Data

/// The town that the player is on the way to, and what it will give. A tap opens the map.
class UICTownProgression final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICTownProgression)
    static constexpr const char* ACTION_OPEN_TOWN_MENU = "ACTION_OPEN_TOWN_MENU";
    static constexpr float ASPECT_RATIO = 4.11f;

    void Construct(UIComponent* parent, const Data::HuntEventDataObject& hunt,
                   const Data::PlayerHuntDataObject& progress);
    /// Lets the bar fill, after so many seconds.
    void IncreaseProgress(int amount, float delay);

  private:
    Link<ObservableValue> m_progress{Self()};
};

/// What has changed since the player last saw the map, to be shown on it.
struct HuntMapNews {
    bool isNewTown = false;       ///< the way there appears
    bool isRewardEarned = false;  ///< the one of the town before it, which stands out instead
};

/// The map of the hunt's towns.
class HuntTownProgressionState final : public BmState {
  public:
    TYPE_NAME(HuntTownProgressionState)
    /// Calls back when it has closed. Without that it just closes.
    void Construct(BmState* screen, const HuntMapNews& news = {}, Delegate<void()> closed = {});
    void Enter() override;
    void Exit() override;

  private:
    void Leave();

    HuntMapNews m_news;
    Dropped<Delegate<void()>> m_closed{Self()};
    Link<UIHuntTownProgression> m_popupUI{Self()};
};

}  // namespace Brindlemark
