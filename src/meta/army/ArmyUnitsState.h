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

    /// The group whose info opens along with the tab, once.
    static inline std::string FirstShownUnit;
    /// Of that group, the one on the field that was tapped for it, if any: its next tap opens the unit.
    static inline Handle<UnitGroupNode> FirstTapped;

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
