#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Corbeline {

/// One of the networks that ads come from.
class AdNetworkConfig : public DataObject {
  public:
    RECORD(AdNetworkConfig)
    std::string name;
    int priority = 0;
    bool enabled = false;
};

/// A file that the game fetches from the server.
class FileMetaModel : public VersionedDataObject {
  public:
    RECORD(FileMetaModel)
    std::string name;
    std::string url;
    std::string cloudfrontUrl;
    std::string md5;       ///< in lower case
    bool preload = false;  ///< needed before the login
    Bytes data;            ///< what was fetched; no part of the record
};

/// What the store sells, and which item of the shop that is.
class ServerProduct : public DataObject {
  public:
    RECORD(ServerProduct)
    std::string iapId;  ///< in the store
    std::string shopItemId;
    std::string shop;
    std::string specialOfferId;
    std::string shopBlockId;
    bool isRollOffer = false;  ///< chosen by chance for this player
};

/// The server's first answer: what the game needs to know before a login.
class ClientConfigData : public DataObject {
  public:
    RECORD(ClientConfigData)
    std::string minimumClientVersion;
    std::vector<Ref<FileMetaModel>> files;
    std::vector<Ref<AdNetworkConfig>> adNetworks;
    std::vector<Ref<ServerProduct>> products;
    std::string analyticsProxyUrl;
    int64_t serverTime = 0;  ///< milliseconds since 1970
    bool relogin = false;    ///< players who come back have to log in again
    std::string serverId;    ///< the same at each address
    /// The device's time when this came, in seconds since 1970. The server doesn't send it.
    double receivedAt = 0;

    /// Tells the server about the device. The answer is such a record.
    static HttpC* GetFromServer(const RequestCallbacks& callbacks);
};

}  // namespace Corbeline
