#pragma once

#include "base/Log.h"
#include "framework/Component.h"

namespace Brindlemark {

/// The units of a battle.
class BrindlemarkUnitSystem {
  public:
    static void Initialize() { LogMissing("battle units"); }
    static void RemoveUnit(BasicComponent* unit) {}
};

}  // namespace Brindlemark
