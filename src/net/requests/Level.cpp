#include "data/Level.h"

#include "data/Config.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Corbeline {

HttpC* LevelList::GetFromServer(int limit, std::string_view pageKey, const RequestCallbacks& callbacks) {
    URL* url = EndpointURL(ServerUrls::LEVEL_LIST, {{"limit", limit}});
    if (!pageKey.empty()) url->AddParameter("pageKey", pageKey);
    return GET(url, callbacks.ok, FailuresOf(callbacks));
}

HttpC* LevelList::GetByPlayerIdFromServer(std::string_view playerId, const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::LEVEL_PLAYER, {{"playerId", playerId}}), callbacks.ok,
               FailuresOf(callbacks));
}

HttpC* ProgressionNode::GetFromServer(const RequestCallbacks& callbacks) {
    return GET(EndpointURL(ServerUrls::PLAYER_PROGRESSION), callbacks.ok, FailuresOf(callbacks));
}

HttpC* ProgressionNode::SendToServer(const RequestCallbacks& callbacks) const {
    return PUT(EndpointURL(ServerUrls::PLAYER_PROGRESSION), ToBSON(), callbacks.ok, FailuresOf(callbacks));
}

}  // namespace Corbeline

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* LevelMeta::GetDebugMatch(HttpCallback ok) {
    return GET(EndpointURL(ServerUrls::MATCH_DEBUG), std::move(ok));
}

HttpC* LevelData::GetFromServerV2(RecordCallback<LevelData> callback) {
    const std::string address = Config::m_serverUrls->Get(ServerUrls::LEVEL_S3) + "/" + storageKey.Value();
    const HttpCallback keep(this, [this, callback](HttpC* c) {
        data = c->request->Body();
        callback(this);
    });
    return GET(New<S3URL>(address), keep, {.tag = "LevelData"});
}

static HttpC* Save(std::string_view endpoint, Bytes armies, HttpCallback ok, HttpCallback fail) {
    return POST(EndpointURL(endpoint), std::move(armies), std::move(ok),
                {.failCallback = std::move(fail),
                 .tag = RequestBundleManager::kTag,
                 .queueTags = RequestBundleManager::kQueueTags});
}

HttpC* LevelListUpdateData::SendToServer(HttpCallback ok, HttpCallback fail) const {
    return Save(ServerUrls::SAVE_LEVEL_LIST, ToBSON(), std::move(ok), std::move(fail));
}

HttpC* LevelUpdateDataSkirmish::SendToServer(HttpCallback ok, HttpCallback fail) const {
    return Save(ServerUrls::SAVE_LEVEL_SKIRMISH, ToBSON(), std::move(ok), std::move(fail));
}

}  // namespace Brindlemark::Data
