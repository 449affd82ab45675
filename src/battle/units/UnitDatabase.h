#pragma once

#include "app/UnitGraphics.h"
#include "data/Definitions.h"

namespace Brindlemark {

/// All definitions of units and of what they can do, with their graphics.
class UnitDatabase : public UnitGraphics, public Definitions {
  public:
    static void ClearSpawnerUnitGroups() {}
};

}  // namespace Brindlemark
