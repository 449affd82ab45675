#pragma once

#include "base/Log.h"

namespace Brindlemark {

namespace Data {
class TomeDataObject;
}

/// What tomes do to the units that learn them.
class ParsedTomeEffectsTable {
  public:
    static void AddTome(const Data::TomeDataObject& /*tome*/) { LogMissing("effects of tomes"); }
    static void Shutdown() {}
};

}  // namespace Brindlemark
