#pragma once

#include <string>
#include <vector>

#include "base/Any.h"
#include "base/Bytes.h"
#include "base/Delegate.h"
#include "base/OrderedMap.h"
#include "framework/Component.h"

namespace Engine {
class WebRequest;
}

using HttpHeaders = OrderedMap<std::string, std::string>;
/// Names that requests go by, and for which others wait.
using HttpTags = std::vector<std::string>;

/// A request to a server, from when it is queued until a frame after its end. Keep it by Handle, since its
/// slot is handed out again.
class HttpC final : public BasicComponent {
  public:
    TYPE_NAME(HttpC)
    HttpC() : BasicComponent(ComponentType::Http) {}

    /// One of them is raised when the request has ended for good.
    DelegateList<void(HttpC*)> requestComplete, requestFailed;

    /// The running or finished transfer; another one after each failure.
    Ref<Engine::WebRequest> request;
    std::string url, methodType;
    Bytes postData;
    HttpHeaders requestHeaders;

    std::string tag;
    /// The request waits while another with such a tag runs; "All" waits for every one.
    HttpTags queueTags;

    bool fired = false;
    /// The request has ended for good.
    bool canRemove = false;
    /// Handlers take it back when the server's answer turns out to be none.
    bool succeeded = false;
    bool markedAsDownload = false;
    /// How often it is still sent anew before the failure counts.
    int retryCount = 3;
    /// Free for the caller.
    Any objectData;

    /// Sends the same bytes once more, with all retries.
    void ReFireRequest();

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    friend class HttpS;
    void CreateRequest();
    void FireRequest();
    void RequestFinished();
    void End(bool success);
    void Unlink() override;
};

/// The queue of all requests. They are sent in the order in which they were added, as far as their queue tags
/// allow and at most 50 at a time. Downloads have a lane of their own, where one runs at a time.
///
/// A failure that concerns the player pauses the queue and puts the request on the retry list; the queue goes
/// on by itself once every request on that list has succeeded.
class HttpS {
  public:
    static void Initialize();
    static void Shutdown();

    static constexpr int MAX_STREAMS = 50;
    /// Seconds that one attempt may take.
    static inline double m_localTimeOut = 20;

    /// The request is sent by an update, not at once. Without a body, all but GET carry one zero byte.
    static HttpC* AddComponent(Entity* _entity, const std::string& _url, const std::string& _tag, Bytes _data,
                               const std::string& _method, const HttpHeaders& _headers = {},
                               const HttpTags& _queueTags = {});
    static HttpC* AddGetComponent(const std::string& _url, const std::string& _tag = {},
                                  const HttpHeaders& _headers = {}, const HttpTags& _queueTags = {}) {
        return AddComponent(nullptr, _url, _tag, {}, "GET", _headers, _queueTags);
    }
    /// Moves a queued request to the lane of downloads, which no pause holds back.
    static void AddToDownloads(HttpC* _c);

    /// For all requests that have it. Those that run are sent with the new value when they are sent anew.
    static void ChangeHeader(const std::string& name, const std::string& value);

    /// Ends the request without a word to its handlers.
    static void RemoveComponent(HttpC* _c);
    static void ClearAllRequests();

    /// Holds back what isn't sent yet, until the retry list is done; with nothing on it, until the next
    /// update.
    static void PauseQueue();
    static void ResumeQueue();
    static bool QueuePaused();
    /// Pauses the queue for as long as the program runs.
    static void StopQueue();

    static void AddToRetryList(HttpC* _c);
    /// Drops the requests that have ended and were not sent anew.
    static void ClearRedundantRetries();

    /// Whether a request with these queue tags would be sent now.
    static bool CanFireQueuedComponent(const HttpTags& _queueTags);
    /// How many wait in the queue.
    static int RequestCount();
    /// How many count against the limit: those that were sent and not removed yet, but for downloads and
    /// requests of entities that are switched off.
    static int AliveStreams();
    /// Those that wait, run or have just ended, in the order in which they were added.
    static std::vector<HttpC*> LiveComponents();

    static void Update();

  private:
    static void StartQueued();
    static void HandleEnded();
};
