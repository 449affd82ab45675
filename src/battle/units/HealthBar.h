#pragma once

#include "battle/units/UnitObjectPool.h"

namespace Brindlemark {

/// Shows a unit's health above it, for a while after each hit or heal. Low ones, elite ones and all in slow
/// motion stay.
class HealthBar : public Object {
  public:
    TYPE_NAME(HealthBar)
    static constexpr Color PLAYER_HP_BAR_COLOR{0, 0.8196079f, 0.9686275f, 1};
    static constexpr Color ENEMY_HP_BAR_COLOR{0.8862745f, 0.0862745f, 0.1568628f, 1};

    HealthBar(TransformC* parent, Vector3 offset, float maxHealth, bool enemy, bool eliteBar);
    /// Gives the quad back.
    void Destroy();

    void SetVisible(bool visible);
    void TakeDamage(float damage);
    void Heal(float amount);
    /// Without the part that slides after the health.
    void SetToValue(int value);
    void ShowDuringSlowdown();
    void HideFromSlowDown();
    /// Fades within half a second after the delay; at once when instant.
    void TweenOut(float delay, bool instant);
    void SwitchTeam(bool enemy);
    void AdjustHealthBarSizeToMatchCurrentMaxHealth(float currentMaxHealth);
    /// Follows the unit's body when that leaves the ground.
    void SetYPosition(Vector3 position);
    void FlipTheHealthBar();
    /// After each turn of the unit.
    void StayUpright();

    static float CalculateBaseWidth(float health);
    static float CameraAdjustedWidthFactor();

    bool m_renderHealthBar = true;  ///< may be shown at all
    bool m_visible = true;
    Vector3 m_offset{0};  ///< from the unit's body
    float m_maxHealth, m_currentHealth;
    bool m_showAlways = false;  ///< in slow motion
    bool m_eliteBar;

  private:
    void ShowChange(float oldHealth);
    void SetColors(Color color);

    HealthBarObject m_poolObject;
    float m_compareValueForWidthChanges = 0;
};

}  // namespace Brindlemark
