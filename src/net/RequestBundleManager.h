#pragma once

#include <string_view>

#include "base/Document.h"
#include "net/ErrorHandler.h"

namespace Brindlemark {

/// Tells the server what the player spends resources on. Upgrades and the like are tapped in quick
/// succession, so they are gathered and leave in one request; the next one leaves when the answer has come.
/// It also numbers all requests that touch resources, which tells the server their order.
class RequestBundleManager {
  public:
    static void Initialize();
    static void Shutdown();

    /// How requests queue up that spend or claim resources.
    static constexpr const char* kTag = "resource";
    static const HttpTags kQueueTags;

    /// Leaves at once when nothing is in the way. Takes the key of the endpoint that would take the operation
    /// alone; arguments that are null are left out. One with callbacks leaves in a request of its own, so
    /// that they get its answer, once the player's inventory has taken it over.
    static void SendBundleableRequest(std::string_view endpoint, const Document& arguments,
                                      Corbeline::RequestCallbacks callbacks = {});
    /// How many operations haven't left yet.
    static int RequestsCurrentlyBundled();

    /// The inventory's. It hears of an answer only when nothing more was sent with it.
    static void SetBundleSentOkCallback(Corbeline::HttpCallback callback);

    /// Near the end of the frame, after the requests.
    static void Update();
};

}  // namespace Brindlemark
