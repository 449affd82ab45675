#pragma once

#include "meta/collection/DraggableUnit.h"

namespace Brindlemark {

class ArmyPowerIconList;
class PlayerInventoryData;

/// The card of a unit group: its unit, how many are free, what it costs and its level. A tap calls
/// ACTION_UNIT_INFO_OPEN with the group.
class UICUnit final : public UICanvas {
  public:
    TYPE_NAME(UICUnit)
    static constexpr const char* ACTION_UNIT_INFO_OPEN = "ACTION_UNIT_INFO_OPEN";
    /// For the editor and the area, see UICDraggableUnit. Both may be none.
    void Construct(UIComponent* parent, const UnitGroupData* group, const Data::SkinDataObject* skin,
                   PlayerInventoryData* inventory, UnitEditor* editor = nullptr, UIComponent* area = nullptr);
    /// After something about the player's units has changed.
    void Refresh();
    UICDraggableUnit* Card();
    /// Until the card changes.
    void Tint(UIColor color);
    bool IsDragged() const { return m_card && m_card->Dragged(); }

    Ref<const UnitGroupData> m_group;

  private:
    /// What the card shows of the inventory.
    struct Shown {
        bool isUnlocked = false, canRise = false, isNew = false;
        int free = 0, level = -1;
        bool operator==(const Shown&) const = default;
    };
    Shown Look();
    /// Whom the next drag takes.
    Data::InventoryUnit* NextUnit() const;
    UISpriteBase* AddBackground();
    void Build();
    void ShowLevel();

    /// None until the card is seen or asked for it.
    Handle<UICDraggableUnit> m_card;
    Ref<const Data::SkinDataObject> m_skin;
    Link<PlayerInventoryData> m_inventory{Self()};
    Link<UnitEditor> m_editor{Self()};
    Handle<UIComponent> m_area;
    Handle<UICUnitPodiumLayout> m_podium;
    Handle<UICanvas> m_levelCanvas;
    Handle<UISpriteBase> m_background;
    Shown m_shown;
};

}  // namespace Brindlemark
