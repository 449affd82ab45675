/*
 * Registers the single field that holds all settings by name.
 */
#include "data/SettingsData.h"

#include "data/Members.h"

namespace Corbeline {

RECORD_MEMBERS(SettingsData, DataObject, settingsData)

}  // namespace Corbeline
