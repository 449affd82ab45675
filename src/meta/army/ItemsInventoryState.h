#pragma once

#include "meta/army/ArmyScreen.h"

class UIComponent;

namespace Brindlemark {

class InventoryItemIdentifier;
struct ItemExplanation;
class UIItemsInventory;

/// The editor's tab with all that the player has besides units, artifacts and looks. A tap on a thing opens
/// what there is to know about it.
class ItemsInventoryState final : public ArmyScreen {
  public:
    TYPE_NAME(ItemsInventoryState)
    void Construct(ArmyEditState* editor, UIComponent* container);

  private:
    Handle<UIItemsInventory> m_items;
};

/// Explains a thing. Tomes can be sold here.
class ItemDescriptionPopupState final : public ArmyDialogState {
  public:
    TYPE_NAME(ItemDescriptionPopupState)
    void Construct(const ArmyScreen& tab, InventoryItemIdentifier* item);
    void Enter() override;

  private:
    std::string Title() const;
    void AddDescription(UIComponent* place, const ItemExplanation& explanation);
    void AddFooter(const UIFramedPopup& popup);
    Link<InventoryItemIdentifier> m_item{Self()};
};

}  // namespace Brindlemark
