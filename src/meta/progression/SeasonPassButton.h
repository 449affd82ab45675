#pragma once

#include "data/SeasonPath.h"
#include "meta/progression/BonusBar.h"

namespace Brindlemark {

class HideableUIElement;
class UICSeasonPassIcon;

namespace Data {
class PlayerData;
}

/// The step that a player is in, on a small wooden plate. What comes in can be watched. For later screens, as
/// the button below.
class UICProgressBarWithThresholdsBanner final : public UICanvas {
  public:
    TYPE_NAME(UICProgressBarWithThresholdsBanner)
    void Construct(UIComponent* parent, int points, int bonusPoints);
    /// First the gain, then bonus points that become others.
    void UpdateCurrentValuesWithTween(int gain, int converted);

  private:
    void ShowProgress();
    void Run(int points, int bonusPoints, const Delegate<void()>& then);

    SeasonPath m_path;
    float m_points = 0, m_bonusPoints = 0;
    Handle<UICProgressBarWithBonus> m_bar;
};

/// The season's badge as a button, with the time that is left. Bonus points that fly to it are counted on a
/// plate below it, which goes again after a while.
class UICSeasonPassButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICSeasonPassButton)
    /// It is grey until there is something behind it.
    void Construct(UIComponent* parent, const char* action, const Data::PlayerData* player,
                   bool isGrey = false);
    /// The pass was bought.
    void Unlock();
    /// Once it was laid out.
    void SlideOut();
    void SlideIn();
    /// For so many of them.
    UIComponent* GetFlyingBonusXpTarget(int amount);

  private:
    Link<const Data::PlayerData> m_player{Self()};
    int m_bonusPoints = 0;
    Handle<UICSeasonPassIcon> m_icon;
    Link<HideableUIElement> m_hider{Self()};
    Handle<UICanvas> m_plate;
    Handle<UIComponent> m_target;
};

}  // namespace Brindlemark
