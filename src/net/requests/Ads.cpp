#include "data/Ads.h"

#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* AdSequenceDataObject::AdWatched(const RequestCallbacks& callbacks, std::string_view source,
                                       std::string_view adType) {
    return GET(EndpointURL(ServerUrls::AD_WATCHED, {{"source", source}, {"adType", adType}}), callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

HttpC* AdSequenceDataObject::ResetAdSequence(RecordCallback<AdSequenceDataObject> callback) {
    return GET(EndpointURL(ServerUrls::AD_RESET_SEQUENCE), ReadAnswer(std::move(callback)),
               {.tag = RequestBundleManager::kTag, .queueTags = RequestBundleManager::kQueueTags});
}

}  // namespace Brindlemark::Data
