#include "data/Ads.h"

#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* AdSequenceDataObject::AdWatched(RecordCallback<AdWatchedResult> callback, std::string_view source,
                                       std::string_view adType) {
    return GET(EndpointURL(ServerUrls::AD_WATCHED, {{"source", source}, {"adType", adType}}),
               ReadAnswer(std::move(callback)),
               {.tag = RequestBundleManager::kTag, .queueTags = RequestBundleManager::kQueueTags});
}

HttpC* AdSequenceDataObject::ResetAdSequence(RecordCallback<AdSequenceDataObject> callback) {
    return GET(EndpointURL(ServerUrls::AD_RESET_SEQUENCE), ReadAnswer(std::move(callback)),
               {.tag = RequestBundleManager::kTag, .queueTags = RequestBundleManager::kQueueTags});
}

}  // namespace Brindlemark::Data
