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

Configuration::Configuration()
    : SERVER_BASE(VARNHOLD_SERVER_BASE),
      LEVEL_S3(VARNHOLD_LEVEL_S3),
      STORE_ID(VARNHOLD_STORE_ID),
      FB_ID(VARNHOLD_FB_ID),
      ADS_GAME_ID(VARNHOLD_ADS_GAME_ID),
      AD_NETWORK_APP_ID(VARNHOLD_AD_NETWORK_APP_ID),
      AD_NETWORK_APP_SIGNATURE(VARNHOLD_AD_NETWORK_APP_SIGNATURE),
      SUPPORT_DOMAIN(VARNHOLD_SUPPORT_DOMAIN),
      SUPPORT_APP_ID(VARNHOLD_SUPPORT_APP_ID),
      SIGNING_SECRET(VARNHOLD_SIGNING_SECRET),
      SAVE_SALT(VARNHOLD_SAVE_SALT) {}

void Config::Initialize() {
    const DeviceId* device = DataObject::LoadFromDisk<DeviceId>(kDeviceIdFile, false);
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
