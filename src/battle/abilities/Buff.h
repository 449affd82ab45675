#pragma once

#include "data/Abilities.h"

namespace Brindlemark {

/// A kind of buff. Buffs aren't there yet: it has only its name.
class BuffData : public Object {
  public:
    TYPE_NAME(BuffData)
    explicit BuffData(const Data::BuffDataObject* data) : name(data->name) {}
    /// 0 for an unknown name.
    static int GetBuffTagIntID(std::string_view /*buffTag*/) { return 0; }

    std::string name;
};

}  // namespace Brindlemark
