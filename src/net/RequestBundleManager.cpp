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

struct Operation {
    Document document;
    RequestCallbacks callbacks;
    bool isAlone = false;
};

struct Registry {
    std::vector<Operation> operations;
    HttpCallback okCallback;
    Handle<Entity> eventReceiver;
    int resourceRequestCount = 1;
    bool bundleSentThisFrame = false;
    bool isSending = false;
};
std::unique_ptr<Registry> g_registry;

Registry& All() {
    if (!g_registry) ThrowNone("request bundler");
    return *g_registry;
}

void ResourceRequestOK(HttpC* request, const HttpCallback& ok);

/// Those at the front that may go together.
void SendBundle() {
    const ScopedValue sending(All().isSending, true);
    All().bundleSentThisFrame = true;
    std::vector<Operation>& waiting = All().operations;
    const RequestCallbacks callbacks = waiting.front().callbacks;
    Document::Array sent;
    bool isFull = false;
    while (!isFull && !waiting.empty() && (sent.empty() || !waiting.front().isAlone)) {
        isFull = waiting.front().isAlone;
        sent.push_back(std::move(waiting.front().document));
        waiting.erase(waiting.begin());
    }
    POST(New<URL>(Config::m_serverUrls->Get(ServerUrls::RESOURCE_REQUEST_BUNDLE)),
         WriteBson({{"operations", std::move(sent)}}),
         {callbacks.ok.Target(), [ok = callbacks.ok](HttpC* request) { ResourceRequestOK(request, ok); }},
         FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

/// Answers whether there was something to send, and nothing in the way.
bool SendBundleIfAble() {
    if (All().operations.empty() || All().bundleSentThisFrame || HttpS::RequestCount() > 0 ||
        !HttpS::CanFireQueuedComponent(RequestBundleManager::kQueueTags))
        return false;
    SendBundle();
    return true;
}

void ResourceRequestOK(HttpC* request, const HttpCallback& ok) {
    const HttpCallback inventory = SendBundleIfAble() ? HttpCallback() : All().okCallback;
    if (inventory) inventory(request);
    if (ok) ok(request);
}

void NewUrlConstructed(EventC*, const Any& data) {
    const URLEventData* request = data.As<URLEventData>();
    const auto waitsFor = [&](std::string_view tag) {
        return std::find(request->queueTags.begin(), request->queueTags.end(), tag) !=
               request->queueTags.end();
    };
    if (!waitsFor("All") && !waitsFor(RequestBundleManager::kTag)) return;
    // The operations came first, so their requests also get the lower numbers.
    while (!All().isSending && !All().operations.empty())
        SendBundle();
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

void RequestBundleManager::SendBundleableRequest(std::string_view endpoint, const Document& arguments,
                                                 RequestCallbacks callbacks) {
    Document operation{{"operation", Config::m_serverUrls->Get(endpoint)}};
    for (const auto& [name, value] : arguments.AsFields()) {
        if (!value.IsNull()) operation.Set(name, value);
    }
    const bool isAlone = callbacks.ok || callbacks.error;
    All().operations.push_back({std::move(operation), std::move(callbacks), isAlone});
    SendBundleIfAble();
}

int RequestBundleManager::RequestsCurrentlyBundled() {
    return static_cast<int>(All().operations.size());
}

void RequestBundleManager::SetBundleSentOkCallback(HttpCallback callback) {
    All().okCallback = std::move(callback);
}

void RequestBundleManager::Update() {
    All().bundleSentThisFrame = false;
    SendBundleIfAble();
}

}  // namespace Brindlemark
