#pragma once

#include "meta/progression/BonusBar.h"
#include "ui/widgets/FrameworkComponents.h"

class ObservableValue;

namespace Brindlemark {

class UICDirectionalFlashEffect;

namespace Data {
class PlayerData;
class PreviousSeasonRewards;
}  // namespace Data

/// The season's badge: golden for owners of the season pass. For others it can have a lock.
class UICSeasonPassIcon final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UICSeasonPassIcon)
    void Construct(UIComponent* parent, bool unlocked, bool createLock = false);
    /// The pass was bought.
    void Unlock();
    /// A light passes over it every few seconds, and without a pause while there are rewards to be claimed.
    void SetLoopingGlare(const Data::PlayerData* player, float pause);

  private:
    static const char* FrameOf(bool unlocked);
    void UpdatePause();

    bool m_unlocked = false;
    Handle<UISpriteBase> m_lockSprite;
    Link<const Data::PlayerData> m_player{Self()};
    float m_pause = 0;
    Handle<UICDirectionalFlashEffect> m_flashEffect;
};

/// Opens the season's path, and shows how far the player is on the current step and how many rewards wait.
class UISeasonPathButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UISeasonPathButton)
    /// The bonus points are the player's, as the screen shows them.
    void Construct(UIComponent* parent, const Data::PlayerData* player, ObservableValue* bonusPoints,
                   const char* stateAction, float glarePause = 1.5f);
    /// Before it shows further points.
    void WaitFor(float seconds) { m_waits = seconds; }
    void Step() override;

  private:
    void Build();
    void FollowPoints();
    UICProgressBarWithBonus::Progress Shown() const;
    void Draw(UIComponent* c) const;

    Link<const Data::PlayerData> m_player{Self()};
    Link<ObservableValue> m_bonusPoints{Self()};
    bool m_hasPass = false;
    float m_glarePause = 0;
    Handle<UICProgressBarWithBonus> m_bar;
    // In steps of the path: what is shown of the points, of the light before them, and of the bonus.
    float m_points = 0, m_light = 0, m_bonus = 0;
    float m_waits = 0;
};

/// The banner of a season whose rewards the player had not claimed.
class UIGenericSeasonIndicator final : public UICanvas {
  public:
    TYPE_NAME(UIGenericSeasonIndicator)
    void Construct(UIComponent* parent, const Data::PreviousSeasonRewards& rewards);
};

}  // namespace Brindlemark
