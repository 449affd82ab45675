#pragma once

#include <array>
#include <string>

#include "base/Object.h"

class TweenC;

namespace Brindlemark {

class Effect;
class Unit;

/// What flashes, tints and fades a unit's figure. It writes the fill colour (UnitState), which has a channel
/// for each: 0 is the flash, 1 and 2 are tints, 3 is the opacity.
class UnitColors {
  public:
    static constexpr float DAMAGE_FLASH_LENGHT = 0.35f, DAMAGE_FLASH_REDCHANNEL_VAL = 0.75f,
                           DAMAGE_FLASH_MIN_REAPPLY_TIME = 0.25f;
    static constexpr float RESURRECT_COLOR_INTENSITY = 0.9f, RESURRECT_FLASH_DURATION = 1.1f;

    explicit UnitColors(Unit& unit) : m_unit(unit) {}

    /// Answers whether the fill colour changed.
    bool UpdateVisualColors(float deltaTime);
    /// In battles the colour goes back by itself: within its last second, or at once when `instant`.
    void SetVisuals(int colorIndex, float value, float duration, const std::string& materialName,
                    bool instant, Effect* applyingEffect);
    void FlashUnit();
    void SetResurrectColorFlash();
    void SetAlpha(float alpha);
    void SetAlphaImmediately(float alpha);
    void ForgetEffects() { m_colorEffect.fill(nullptr); }

    std::array<Ref<Effect>, 4> m_colorEffect;  ///< who has set each channel

  private:
    Unit& m_unit;
    std::array<float, 4> m_colorMaxValues{}, m_colorDurations{};
    std::array<bool, 4> m_colorChangeInstant{};
    Handle<TweenC> m_alphaTween;
};

}  // namespace Brindlemark
