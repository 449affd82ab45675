#include "data/Account.h"

#include "data/ClientConfig.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Corbeline {

HttpC* ClientConfigData::GetFromServer(const RequestCallbacks& callbacks) {
    return POST(EndpointURL(ServerUrls::CLIENT_AUTH), New<ClientInfoModel>()->ToBSON(), callbacks.ok,
                {.failCallback = callbacks.fail, .errorCallback = callbacks.error});
}

HttpC* LoginData::SendToServer(const RequestCallbacks& callbacks) const {
    return POST(EndpointURL(ServerUrls::PLAYER_LOGIN), ToBSON(), callbacks.ok,
                {.failCallback = callbacks.fail, .errorCallback = callbacks.error, .tag = "Login"});
}

HttpC* BackupProfileData::GetFromServer(const RequestCallbacks& callbacks) const {
    return GET(EndpointURL(ServerUrls::PLAYER_BACKUP, {{"id", URL::Escape(playerId)}}), callbacks.ok,
               {.failCallback = callbacks.fail, .errorCallback = callbacks.error});
}

}  // namespace Corbeline
