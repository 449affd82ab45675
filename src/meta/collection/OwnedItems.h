#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class GenericItemData;
class PlayerInventoryData;

/// Something of which players have a number, besides units: a resource, by its name in the inventory, a tome
/// or an elixir.
class InventoryItemIdentifier final : public Object {
  public:
    TYPE_NAME(InventoryItemIdentifier)
    enum class Type { Resource, Tome, Elixir };
    InventoryItemIdentifier(Type itemType, std::string id) : type(itemType), identifier(std::move(id)) {}

    /// Those that the player has, in the order in which they are listed.
    static std::vector<Ref<InventoryItemIdentifier>> AllOwned(const PlayerInventoryData& inventory,
                                                              Type type);

    int AmountIn(const PlayerInventoryData& inventory) const;
    /// For those who know all kinds of items.
    GenericItemData Described() const;

    const Type type;
    const std::string identifier;
};

/// Its picture with its amount.
class UIOwnedItem final : public UICanvas {
  public:
    TYPE_NAME(UIOwnedItem)
    void Construct(UIComponent* parent, const PlayerInventoryData& inventory,
                   const InventoryItemIdentifier& item);
};

/// A cell of an item list: something on a dark ground, or nothing.
class UIItemCell : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIItemCell)
    /// With the item.
    static constexpr const char* ACTION_INVENTORY_ITEM_SELECTED = "ACTION_INVENTORY_ITEM_SELECTED";
    enum class Form { Square, Round };
    void Construct(UIComponent* parent, Form form = Form::Square);
    void Construct(UIComponent* parent, const PlayerInventoryData& inventory, InventoryItemIdentifier* item,
                   bool isNew);

  private:
    /// Once it is seen.
    void Fill();

    Link<const PlayerInventoryData> m_inventory{Self()};
    Link<InventoryItemIdentifier> m_item{Self()};
    bool m_isNew = false;
};

}  // namespace Brindlemark
