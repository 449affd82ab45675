#pragma once

#include "battle/units/ITomeEffect.h"

namespace Brindlemark {
namespace Data {
class TomeDataObject;
}
class ParsedTomeEffectsTable {
  public:
    static void AddTome(const Data::TomeDataObject& tome) {}
    static void Shutdown() {}
};
}  // namespace Brindlemark
