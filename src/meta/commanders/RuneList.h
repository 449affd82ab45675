#pragma once

#include "ui/widgets/Containers.h"

namespace Brindlemark {

class ItemPlaces;

namespace Data {
class PlayerResources;
}

/// All runes that the player has, by their rarities. Each has a cell from which it can be dragged, and a tap
/// calls the state's action with its id.
class UIRuneList final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(UIRuneList)
    static constexpr const char* ACTION_TAPPED = "ACTION_INVENTORY_ITEM_SELECTED";
    void Construct(UIComponent* parent, ItemPlaces* places);
    void ShowRunes(const Data::PlayerResources& resources);

  private:
    struct Entry {
        std::string id;
        int amount = 0;  ///< 0 for an empty place
    };
    UIComponent* AddCell(UIComponent* row, const Entry& entry, int rarity);

    Link<ItemPlaces> m_places{Self()};
};

}  // namespace Brindlemark
