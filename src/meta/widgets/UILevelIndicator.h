#pragma once

#include "battle/units/UnitObjectPool.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The badge with a unit's level.
class UILevelIndicator final : public UICanvas {
  public:
    TYPE_NAME(UILevelIndicator)
    /// Grey where the unit can't be had now.
    void Construct(UIComponent* parent, int level, bool isGrey = false);

    Handle<Corbeline::UICSpriteFitted> m_badgeBackground;
};

/// For later screens: a fighter's health bar as a part of the interface.
class UIHealthBar final : public UIComponent {
  public:
    TYPE_NAME(UIHealthBar)
    /// From 0 to 1. A lighter part slides after it.
    void SetHealthPercentage(float share);
    void DestroyNow(bool removeFromManager = true) override;

  protected:
    void Layout() override;

  private:
    /// Lent by the battles.
    HealthBarObject m_bar;
    int m_layerInBattle = 0;
    float m_shown = 1;
};

}  // namespace Brindlemark
