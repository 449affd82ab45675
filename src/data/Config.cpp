/*
 * Fills and empties the state that Config shares with the whole program. Initialize settles the
 * device identifier before the configuration is created, so a game's CreateConfig can already read
 * it.
 */
#include "data/Config.h"

#include <stdexcept>

#include "base/Crypto.h"
#include "data/Members.h"
#include "framework/Main.h"

namespace Corbeline {

namespace {

class DeviceId : public DataObject {
  public:
    RECORD(DeviceId)
    NullableText id;
};

RECORD_MEMBERS(DeviceId, DataObject, id)

constexpr char kDeviceIdFile[] = ".cbdid";

}  // namespace

Configuration::Configuration() {
#include "BuildSettings.inc"
}

void Config::Initialize() {
    const DeviceId* device = DataObject::LoadFromDisk<DeviceId>(kDeviceIdFile, false);
    // A record that loads with a null id counts as none at all, and a new one is saved under the
    // same file name.
    if (!device || device->id.IsNull()) {
        DeviceId* created = New<DeviceId>();
        created->id = NewGuid();
        if (!created->SaveToDisk(kDeviceIdFile, false))
            throw std::runtime_error("No device identifier saved");
        device = created;
    }
    m_deviceId = device->id;
    if (Main::m_currentGame)
        Main::m_currentGame->CreateConfig();
    else
        m_config = New<Configuration>();
}

void Config::Shutdown() {
    m_config = nullptr;
    m_serverUrls = nullptr;
    m_deviceId.clear();
}

}  // namespace Corbeline
