#pragma once

#include "ui/widgets/Containers.h"

namespace Brindlemark {

class PlayerInventoryData;

/// The units that a rank unlocks, in the rank's colour. It is grey before the player has come there.
class UIBlockRankUnits final : public Corbeline::UIBlockScaleToContentHeight {
  public:
    TYPE_NAME(UIBlockRankUnits)
    void Construct(UIComponent* container, PlayerInventoryData* inventory, int rank, bool isUnlocked);
};

}  // namespace Brindlemark
