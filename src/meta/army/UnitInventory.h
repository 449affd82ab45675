#pragma once

#include "base/Memory.h"
#include "battle/units/UnitGroupData.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

class ArmyEditState;
class PlayerInventoryData;
class UICDraggableUnit;
class UICUnit;

namespace Data {
class InventoryUnit;
}

/// All unit groups of the game as cards, three in a row, in the order that the player chose.
class UIUnitInventory final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(UIUnitInventory)
    void Construct(UIComponent* container, ArmyEditState* editor);
    void DestroyNow(bool removeFromManager = true) override;

    /// After the army or the player's units have changed.
    void Refresh();
    /// Brings it into view. Of a group's cards it is the one that is nearest to it.
    UICDraggableUnit* CardOf(const Data::InventoryUnit& unit);

  private:
    void Build();
    void AddSortButton();
    void CycleSortLogic();
    std::vector<UnitGroupWithAvailability> AllGroups() const;
    std::vector<UnitInventoryCategory> Categories() const;

    Link<ArmyEditState> m_editor{Self()};
    /// As the cards show them.
    std::vector<UnitGroupWithAvailability> m_groups;
    std::vector<Handle<UICUnit>> m_cards;
    size_t m_sorting = 0;
    static inline LobbyMemory::Value<float> s_scroll;
};

}  // namespace Brindlemark
