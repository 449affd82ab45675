#pragma once

#include "meta/army/ArmyScreen.h"

class UIComponent;

namespace Brindlemark {

class MenuStateUnitInfo;
class UIUnitInventory;
class UnitGroupData;
class UnitGroupNode;

/// The editor's tab with the player's units, from which they are dragged onto the field and back.
class ArmyUnitsState final : public ArmyScreen {
  public:
    TYPE_NAME(ArmyUnitsState)
    void Construct(ArmyEditState* editor, UIComponent* container);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    UICDraggableUnit* CardOf(const Data::InventoryUnit& unit) override;

  private:
    void OpenInfo(const UnitGroupData* group, const UnitGroupNode* tapped = nullptr);
    void ShowLevels(bool popIn) const;
    void Refresh();
    MenuStateUnitInfo* Info() const;
    bool IsJustOpened() const;

    double m_openedAt = 0;
    bool m_hasInfo = false;
    Handle<UIUnitInventory> m_units;
};

}  // namespace Brindlemark
