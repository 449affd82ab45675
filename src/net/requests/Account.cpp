#include "data/Account.h"

#include "base/Crypto.h"
#include "base/Document.h"
#include "common/Settings.h"
#include "data/ClientConfig.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Corbeline {

HttpC* ClientConfigData::GetFromServer(const RequestCallbacks& callbacks) {
    return POST(EndpointURL(ServerUrls::CLIENT_AUTH), New<ClientInfoModel>()->ToBSON(), callbacks.ok,
                FailuresOf(callbacks));
}

HttpC* LoginData::SendToServer(const RequestCallbacks& callbacks) const {
    // Two new players with the same device may come in the same moment, and are no repetition.
    return POST(EndpointURL(ServerUrls::PLAYER_LOGIN, {{"login", NewGuid()}}), ToBSON(), callbacks.ok,
                FailuresOf(callbacks, "Login"));
}

HttpC* LoginData::RestoreProgress(const RequestCallbacks& callbacks) const {
    return GET(EndpointURL(ServerUrls::RESTORE_PROGRESS, {{"id", URL::Escape(playerId)}}), callbacks.ok,
               FailuresOf(callbacks));
}

// --- The player

HttpC* PlayerData::GetFromServer(const RequestCallbacks& callbacks) {
    // In turn with what changes it: an older record would undo that.
    return GET(EndpointURL(ServerUrls::PLAYER), callbacks.ok,
               FailuresOf(callbacks, Brindlemark::RequestBundleManager::kTag,
                          Brindlemark::RequestBundleManager::kQueueTags));
}

HttpC* PlayerData::SendToServer(const RequestCallbacks& callbacks) const {
    return PUT(EndpointURL(ServerUrls::PLAYER), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* PlayerData::ChangeName(std::string_view name, const RequestCallbacks& callbacks) {
    return PUT(EndpointURL(ServerUrls::CHANGE_NAME), WriteBson({{"name", name}}), callbacks.ok,
               FailuresOf(callbacks));
}

HttpC* PlayerData::SendDataGathering(const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::DATA_GATHERING), callbacks.ok, FailuresOf(callbacks));
}

HttpC* PlayerData::UpgradeItem(std::string_view name, int currentUpgradeLevel,
                               const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::UPGRADE_ITEM_V2, {{"name", name}, {"level", currentUpgradeLevel}}),
               callbacks.ok, FailuresOf(callbacks, "resource", {"resource"}));
}

HttpC* PlayerInventoryItem::Upgrade(HttpCallback okCallback) const {
    return POST(EndpointURL(ServerUrls::UPGRADE_ITEM), ToBSON(), std::move(okCallback),
                {.tag = "resources", .queueTags = {"resources"}});
}

HttpC* MessageData::SetRead(const RequestCallbacks& callbacks) const {
    return POST(EndpointURL(ServerUrls::MESSAGE), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* PlayerProfileData::GetFromServer(std::string_view playerId, const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::PLAYER_PROFILE, {{"id", playerId}}), callbacks.ok,
               FailuresOf(callbacks));
}

// --- Accounts elsewhere, and the device

HttpC* SocialConnectData::SendConnectToServer(const RequestCallbacks& callbacks) const {
    return PUT(EndpointURL(ServerUrls::SOCIAL), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* SocialConnectData::SendResolveToServer(const RequestCallbacks& callbacks) const {
    return POST(EndpointURL(ServerUrls::SOCIAL), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* SocialConnectData::SendDisconnectToServer(const RequestCallbacks& callbacks) const {
    return GET(EndpointURL(ServerUrls::DISCONNECT_SOCIAL, {{"network", network}}), callbacks.ok,
               FailuresOf(callbacks));
}

HttpC* PushTokenData::UpdateToken(const RequestCallbacks& callbacks) const {
    return POST(EndpointURL(ServerUrls::HANDLE_PUSH_TOKEN), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* PushTokenData::RemoveToken(const RequestCallbacks& callbacks) const {
    return POST(EndpointURL(ServerUrls::REMOVE_PUSH_TOKEN), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

HttpC* BackupProfileData::GetFromServer(const RequestCallbacks& callbacks) const {
    URL* url = EndpointURL(ServerUrls::PLAYER_BACKUP, {{"id", URL::Escape(playerId)}});
    url->m_session = Settings::SessionOf(playerId);
    return GET(url, callbacks.ok, FailuresOf(callbacks));
}

}  // namespace Corbeline
