#pragma once

#include "meta/army/ArmyScreen.h"

namespace Brindlemark {

class UIUnitDeployAndUpgrade;

/// The screen of one of the player's units, where it rises to its next level.
class UnitDeployAndUpgradeState final : public ArmyDialogState {
  public:
    TYPE_NAME(UnitDeployAndUpgradeState)
    void Construct(const ArmyScreen& above, Data::InventoryUnit* unit);
    void Enter() override;
    void Exit() override;
    UICDraggableUnit* CardOf(const Data::InventoryUnit& unit) override;

    /// Another unit of the group. Answers whether it is another one.
    bool Show(Data::InventoryUnit* unit);
    const Data::InventoryUnit* Unit() const { return m_unit; }

    Handle<UIUnitDeployAndUpgrade> m_panel;

  protected:
    void ShowChanges() override;

  private:
    void CreatePanel();
    void Upgrade();

    Link<Data::InventoryUnit> m_unit{Self()};
};

}  // namespace Brindlemark
