#pragma once

#include <set>
#include <string>

#include "ui/widgets/Containers.h"

namespace Brindlemark {

class PlayerInventoryData;

/// All that the player has besides units, artifacts and looks: resources, tomes and elixirs.
class UIItemsInventory final : public Corbeline::UIContainerScrollableVertical {
  public:
    TYPE_NAME(UIItemsInventory)
    void Construct(UIComponent* container, const PlayerInventoryData* inventory);
    /// After something was sold or won.
    void Refresh();

  private:
    void Build();
    void AddHint(const std::string& text);
    Link<const PlayerInventoryData> m_inventory{Self()};
    std::set<std::string> m_news;  ///< tomes that were new when the player came
};

}  // namespace Brindlemark
