#pragma once

#include "data/Inventory.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UnitGroupData;

/// A unit's stats side by side, with what the next level makes of them.
class UICUnitUpgradeUIStats final : public UICanvas {
  public:
    TYPE_NAME(UICUnitUpgradeUIStats)
    /// Without a unit they are those of the first level.
    void Construct(UIComponent* parent, const UnitGroupData* group, Data::InventoryUnit* unit);
    /// After the unit has risen: what has grown flashes.
    void UpdateStats();
    void Step() override;

  private:
    void CreateStatsList();

    Ref<const UnitGroupData> m_group;
    Link<Data::InventoryUnit> m_unit{Self()};
    Handle<UIFixedWidthHList> m_row;
    /// They beat once a second.
    std::vector<Handle<UIComponent>> m_arrows;
    std::vector<Handle<UIComponent>> m_grown;
};

/// For later screens: one stat in a line, with its icon, the amount, and what it would become.
class UICStatRow final : public UICanvas {
  public:
    TYPE_NAME(UICStatRow)
    struct Change {
        double amount = 0;
        std::optional<double> next = {};
        bool isPercentage = false, isSeconds = false, canAfford = true;
    };
    void Construct(UIComponent* parent, const std::string& icon, const Change& change);
};

}  // namespace Brindlemark
