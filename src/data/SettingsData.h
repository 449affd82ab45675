#pragma once

#include "base/Document.h"
#include "data/DataObject.h"

namespace Corbeline {

/// The settings of the player and the device, by name.
class SettingsData : public DataObject {
  public:
    RECORD(SettingsData)
    OrderedMap<std::string, Document> settingsData;
};

}  // namespace Corbeline
