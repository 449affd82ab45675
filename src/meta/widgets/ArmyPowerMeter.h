#pragma once

#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/Lists.h"

namespace Brindlemark {

enum class ArmyPowerIconType { EMPTY, FILL, SELECT, OVERFLOW_ };

/// Points of an army's power, side by side.
class ArmyPowerIconList final : public UIHorizontalList {
  public:
    TYPE_NAME(ArmyPowerIconList)
    /// Grey where the unit isn't the player's.
    void Construct(UIComponent* parent, int count, ArmyPowerIconType type, bool isActive = true);
    /// Those that become selected pop in one after another, if wanted.
    void SetTypes(const std::vector<ArmyPowerIconType>& types, bool tween);
    Corbeline::UICSpriteFitted* Icon(int index) const { return m_icons.at(static_cast<size_t>(index)).Get(); }
    int Count() const { return static_cast<int>(m_icons.size()); }

  private:
    std::vector<Handle<Corbeline::UICSpriteFitted>> m_icons;
    std::vector<ArmyPowerIconType> m_types;
};

/// How much of its power the army uses. It follows both values: the points between what is shown of the power
/// and what there is of it are marked.
class UICArmyPowerMeter final : public UIHorizontalList {
  public:
    TYPE_NAME(UICArmyPowerMeter)
    /// With more points than fit they get smaller.
    void Construct(UIComponent* parent, ObservableValue* power, ObservableValue* most, float pointsThatFit);
    void DestroyNow(bool removeFromManager = true) override;
    /// A unit doesn't fit into the army.
    void OverflowWarning();

    /// The next change shows the marked points one by one.
    bool m_tweenIcons = false;

  private:
    int Most() const { return static_cast<int>(m_most->GetUIValue()); }
    void CreateIcons();
    void ShowPower();
    void ShowCount(int most);
    void ShowIncrease();
    void Land(int before);

    Link<ObservableValue> m_power{Self()}, m_most{Self()};
    Link<DefaultValueListener> m_powerListener{Self()}, m_mostListener{Self()};
    Handle<ArmyPowerIconList> m_icons, m_warning;
    Handle<Corbeline::UICTextFitted> m_count;
    float m_pointsThatFit = 0;
    /// New points are on their way.
    bool m_isGrowing = false;
};

}  // namespace Brindlemark
