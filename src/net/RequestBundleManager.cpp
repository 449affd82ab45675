#include "net/RequestBundleManager.h"

#include <algorithm>

#include "data/Config.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark {

const HttpTags RequestBundleManager::kQueueTags = {"gacha", "resource", "ftuestep"};

namespace {

struct Registry {
    Document::Array operations;
    HttpCallback okCallback;
    DelegateList<void(HttpC*)> additionalCallbacks;
    Handle<Entity> eventReceiver;
    int resourceRequestCount = 1;
    bool bundleSentThisFrame = false;
};
std::unique_ptr<Registry> g_registry;

Registry& All() {
    if (!g_registry) ThrowNone("request bundler");
    return *g_registry;
}

void ResourceRequestOK(HttpC* request);

void SendBundle() {
    All().bundleSentThisFrame = true;
    const Document bundle{{"operations", std::exchange(All().operations, {})}};
    POST(New<URL>(Config::m_serverUrls->Get(ServerUrls::RESOURCE_REQUEST_BUNDLE)), WriteBson(bundle),
         &ResourceRequestOK,
         {.tag = RequestBundleManager::kTag, .queueTags = RequestBundleManager::kQueueTags});
}

/// Answers whether there was something to send, and nothing in the way.
bool SendBundleIfAble() {
    if (All().operations.empty() || All().bundleSentThisFrame || HttpS::RequestCount() > 0 ||
        !HttpS::CanFireQueuedComponent(RequestBundleManager::kQueueTags))
        return false;
    SendBundle();
    return true;
}

void ResourceRequestOK(HttpC* request) {
    if (SendBundleIfAble()) return;
    if (const HttpCallback callback = All().okCallback) callback(request);
    All().additionalCallbacks(request);
}

void NewUrlConstructed(EventC*, const Any& data) {
    const URLEventData* request = data.As<URLEventData>();
    const auto waitsFor = [&](std::string_view tag) {
        return std::find(request->queueTags.begin(), request->queueTags.end(), tag) !=
               request->queueTags.end();
    };
    if (!waitsFor("All") && !waitsFor(RequestBundleManager::kTag)) return;
    // The operations came first, so their request also gets the lower number.
    if (!All().operations.empty()) SendBundle();
    request->url->AddParameter("resourceRequestCounter", All().resourceRequestCount++);
}

}  // namespace

void RequestBundleManager::Initialize() {
    g_registry = std::make_unique<Registry>();
    All().eventReceiver = EntityManager::AddEntity();
    All().eventReceiver->m_persistent = true;
    EventS::SubscribeToEvent(All().eventReceiver, URL::EVENT_SOURCE_URL, URL::CONSTRUCTING_NEW_URL,
                             &NewUrlConstructed);
}

void RequestBundleManager::Shutdown() {
    if (g_registry) EntityManager::RemoveEntity(All().eventReceiver, true, true);
    g_registry.reset();
}

void RequestBundleManager::SendBundleableRequest(std::string_view endpoint, const Document& arguments) {
    Document operation{{"operation", Config::m_serverUrls->Get(endpoint)}};
    for (const auto& [name, value] : arguments.AsFields()) {
        if (!value.IsNull()) operation.Set(name, value);
    }
    All().operations.push_back(std::move(operation));
    SendBundleIfAble();
}

int RequestBundleManager::RequestsCurrentlyBundled() {
    return static_cast<int>(All().operations.size());
}

void RequestBundleManager::SetBundleSentOkCallback(HttpCallback callback) {
    All().okCallback = std::move(callback);
}

void RequestBundleManager::AddAdditionalBundleSentOkCallback(HttpCallback callback) {
    All().additionalCallbacks.Add(std::move(callback));
}

void RequestBundleManager::RemoveAdditionalBundleSentOkCallback(const HttpCallback& callback) {
    All().additionalCallbacks.Remove(callback);
}

void RequestBundleManager::Update() {
    All().bundleSentThisFrame = false;
    SendBundleIfAble();
}

}  // namespace Brindlemark
