#include "data/ClientConfig.h"

#include "data/Members.h"

namespace Corbeline {

RECORD_MEMBERS(AdNetworkConfig, DataObject, name, priority, enabled)
RECORD_MEMBERS(FileMetaModel, VersionedDataObject, name, url, cloudfrontUrl, md5, preload)
RECORD_MEMBERS(ServerProduct, DataObject, iapId, shopItemId, shop, specialOfferId, shopBlockId, isRollOffer)
RECORD_MEMBERS(ClientConfigData, DataObject, minimumClientVersion, files, adNetworks, products,
               analyticsProxyUrl, serverTime, relogin, serverId)

}  // namespace Corbeline
