#pragma once

#include "meta/army/ArmyScreen.h"

namespace Brindlemark {

class UIUnitUpgrade;
class UnitDeployAndUpgradeState;
class UnitGroupData;
class UnitGroupNode;

/// All about a unit group: what it is, and the units of it that the player has. New ones are had here, and
/// each leads to its skills and its next level. On the field only this group can be touched meanwhile.
class MenuStateUnitInfo final : public ArmyDialogState {
  public:
    TYPE_NAME(MenuStateUnitInfo)
    /// The last one was tapped on the field, if any.
    void Construct(const ArmyScreen& above, const UnitGroupData* group, const UnitGroupNode* tapped);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    UICDraggableUnit* CardOf(const Data::InventoryUnit& unit) override;

    /// Opens the unit's own screen.
    void OpenUnit(Data::InventoryUnit* unit);
    void Refresh() override;

    Ref<const UnitGroupData> m_group;

  protected:
    void ShowChanges() override;

  private:
    void AddDescription(UIComponent* content);
    void AddSkinsButton(UIComponent* place);
    void AddSellButton();
    void DeployUnit();
    void GroupTapped(const UnitGroupNode& node);
    void FollowSelection(bool isSelected);
    void DimOtherGroups(bool tween) const;
    void ShowOtherGroups() const;
    UnitDeployAndUpgradeState* UnitScreen() const;

    Handle<UIUnitUpgrade> m_units;
    Handle<UIComponent> m_sellButton;
    /// The unit that was tapped last. Another tap opens its own screen.
    std::string m_tapped;
    // What a touch of the field has done since the last frame.
    bool m_wasSelected = false, m_wasUnselected = false;
};

}  // namespace Brindlemark
