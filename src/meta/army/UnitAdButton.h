#pragma once

#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class PlayerInventoryData;
class UnitGroupData;

namespace Data {
class InventoryUnit;
}

/// Brings a unit that the player lacks, or raises one for free, which an ad may pay for. For later screens:
/// UIUnitDeployAndUpgrade::CreateShowAdButton() makes it.
class UICAdButton final : public Corbeline::UICButton, public IValueListener {
  public:
    TYPE_NAME(UICAdButton)
    /// None for a unit that is still to come. The second action is called with the unit's id.
    void Construct(UIComponent* parent, const UnitGroupData* group, Data::InventoryUnit* unit,
                   PlayerInventoryData* inventory, const char* deployAction, const char* upgradeAction);
    void DestroyNow(bool removeFromManager = true) override;

    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue* fragments) override;

  private:
    void AddContents(bool isMaxed);
    void Color(bool isMaxed);

    Link<Data::InventoryUnit> m_unit{Self()};
    Link<PlayerInventoryData> m_inventory{Self()};
    Link<ObservableValue> m_fragments{Self()};
};

}  // namespace Brindlemark
