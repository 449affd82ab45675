#include "framework/HttpS.h"

#include <algorithm>

#include "base/Guard.h"
#include "engine/WebRequest.h"
#include "framework/Entity.h"

namespace {

struct RequestRegistry {
    DynamicArray<HttpC> components{100};
    std::vector<Ref<HttpC>> requestList, retryList;
    /// The first one is the one that runs, once it was sent.
    std::vector<Ref<HttpC>> downloads;
    bool paused = false, stopped = false;
};
std::unique_ptr<RequestRegistry> g_requests;

RequestRegistry& AllRequests() {
    if (!g_requests) ThrowNone("request system");
    return *g_requests;
}

bool Contains(const HttpTags& tags, std::string_view tag) {
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

void ResumeAfterRetries() {
    const std::vector<Ref<HttpC>>& retries = AllRequests().retryList;
    if (std::all_of(retries.begin(), retries.end(), [](const Ref<HttpC>& c) { return c->succeeded; }))
        AllRequests().paused = false;
}

/// Only failures that another attempt can't mend, or that the server asks not to repeat.
bool IsFatal(int status) {
    return (status >= 400 && status <= 404) || (status >= 500 && status <= 504);
}

}  // namespace

// A request

void HttpC::CreateRequest() {
    request = New<Engine::WebRequest>(url, methodType, postData);
    request->SetTimeout(static_cast<int>(HttpS::m_localTimeOut));
    request->SetHeader("User-Agent", "FrameworkQuil");
    request->SetHeader("Accept-Encoding", "gzip, identity");
    for (const auto& [name, value] : requestHeaders)
        request->SetHeader(name, value);
}

void HttpC::FireRequest() {
    fired = true;
    request->Send();
}

void HttpC::ReFireRequest() {
    canRemove = false;
    retryCount = 3;
    CreateRequest();
    FireRequest();
}

void HttpC::RequestFinished() {
    if (request->Error().empty()) return End(true);
    if (IsFatal(request->Status()) || retryCount <= 0) return End(false);
    --retryCount;
    CreateRequest();
    FireRequest();
}

void HttpC::End(bool success) {
    // Set before the handlers run: they may send the request anew.
    canRemove = true;
    succeeded = success;
    Guarded("request handler", [&] { (success ? requestComplete : requestFailed)(this); });
}

void HttpC::Reset() {
    BasicComponent::Reset();
    Unlink();
    url.clear();
    methodType.clear();
    requestHeaders.Clear();
    tag.clear();
    queueTags.clear();
    fired = canRemove = succeeded = markedAsDownload = false;
    retryCount = 3;
}

void HttpC::Unlink() {
    requestComplete.Clear();
    requestFailed.Clear();
    request = nullptr;
    postData = {};
    objectData = {};
}

void HttpC::RemoveFromSystem(bool) {
    HttpS::RemoveComponent(this);
}

// The system

void HttpS::Initialize() {
    g_requests = std::make_unique<RequestRegistry>();
}

void HttpS::Shutdown() {
    if (g_requests) ClearAllRequests();
    g_requests.reset();
}

HttpC* HttpS::AddComponent(Entity* _entity, const std::string& _url, const std::string& _tag, Bytes _data,
                           const std::string& _method, const HttpHeaders& _headers,
                           const HttpTags& _queueTags) {
    HttpC* c = AllRequests().components.AddItem();
    c->url = _url;
    c->tag = _tag;
    c->postData = _data.empty() && _method != "GET" ? Bytes{0} : std::move(_data);
    c->methodType = _method;
    c->requestHeaders = _headers;
    c->queueTags = _queueTags;
    c->CreateRequest();
    AllRequests().requestList.push_back(c);
    c->m_active = c->m_wasActive = true;
    EntityManager::AddComponentToEntity(_entity, c);
    return c;
}

void HttpS::AddToDownloads(HttpC* _c) {
    std::erase(AllRequests().requestList, _c);
    _c->markedAsDownload = true;
    AllRequests().downloads.push_back(_c);
}

void HttpS::ChangeHeader(const std::string& name, const std::string& value) {
    for (HttpC* c : LiveComponents()) {
        if (!c->requestHeaders.Contains(name)) continue;
        c->requestHeaders.Set(name, value);
        if (!c->fired) c->CreateRequest();
    }
}

void HttpS::RemoveComponent(HttpC* _c) {
    if (!_c || _c->IsRetired()) return;
    if (_c->request) _c->request->Abort();
    std::erase(AllRequests().requestList, _c);
    std::erase(AllRequests().retryList, _c);
    std::erase(AllRequests().downloads, _c);
    EntityManager::RemoveComponentFromEntity(_c);
    AllRequests().components.RemoveItem(_c);
}

void HttpS::ClearAllRequests() {
    for (HttpC* c : LiveComponents())
        RemoveComponent(c);
}

void HttpS::PauseQueue() {
    AllRequests().paused = true;
}

void HttpS::ResumeQueue() {
    AllRequests().paused = false;
}

bool HttpS::QueuePaused() {
    return AllRequests().paused || AllRequests().stopped;
}

void HttpS::StopQueue() {
    AllRequests().stopped = true;
}

void HttpS::AddToRetryList(HttpC* _c) {
    std::vector<Ref<HttpC>>& retries = AllRequests().retryList;
    if (std::find(retries.begin(), retries.end(), _c) == retries.end()) retries.push_back(_c);
}

void HttpS::ClearRedundantRetries() {
    std::erase_if(AllRequests().retryList, [](const Ref<HttpC>& c) { return c->canRemove; });
}

bool HttpS::CanFireQueuedComponent(const HttpTags& _queueTags) {
    if (QueuePaused()) return false;
    if (_queueTags.empty()) return true;
    const bool waitsForAll = Contains(_queueTags, "All");
    const DynamicArray<HttpC>& components = AllRequests().components;
    for (int i = 0; i < components.Count(); ++i) {
        const HttpC* c = components.At(i);
        if (!c->m_active || !c->fired || c->canRemove) continue;
        if (waitsForAll) return false;
        if (!c->tag.empty() && !c->markedAsDownload && Contains(_queueTags, c->tag)) return false;
    }
    return true;
}

int HttpS::RequestCount() {
    return static_cast<int>(AllRequests().requestList.size());
}

int HttpS::AliveStreams() {
    int count = 0;
    for (const HttpC* c : LiveComponents())
        count += c->m_active && c->fired && !c->markedAsDownload;
    return count;
}

std::vector<HttpC*> HttpS::LiveComponents() {
    return g_requests ? AllRequests().components.ToArray() : std::vector<HttpC*>();
}

void HttpS::Update() {
    if (AllRequests().paused) ResumeAfterRetries();
    StartQueued();
    std::vector<Ref<HttpC>>& downloads = AllRequests().downloads;
    if (!downloads.empty() && !downloads.front()->fired) downloads.front()->FireRequest();
    HandleEnded();
}

/// One that can't be sent yet lets those behind it go first; one that is sent holds back those that wait for
/// it.
void HttpS::StartQueued() {
    std::vector<Ref<HttpC>>& queue = AllRequests().requestList;
    if (queue.empty()) return;
    int places = MAX_STREAMS - AliveStreams();
    for (size_t i = 0; i < queue.size() && places > 0;) {
        if (CanFireQueuedComponent(queue[i]->queueTags)) {
            queue[i]->FireRequest();
            queue.erase(queue.begin() + static_cast<ptrdiff_t>(i));
            --places;
        } else {
            ++i;
        }
    }
}

/// Tells the handlers of those that have ended since, and removes the ones that ended earlier.
void HttpS::HandleEnded() {
    // Handlers send and remove requests, so those that matter are found first.
    std::vector<Handle<HttpC>> ended, told;
    for (HttpC* c : LiveComponents()) {
        if (c->m_active && c->request->IsDone()) ended.push_back(c);
    }
    for (size_t i = ended.size(); i-- > 0;) {
        HttpC* c = ended[i];
        if (!c) continue;
        if (!c->canRemove) {
            c->RequestFinished();
        } else if (!QueuePaused()) {
            told.push_back(c);
        }
    }
    for (const Handle<HttpC>& c : told) {
        if (c && c->canRemove) RemoveComponent(c);
    }
}
