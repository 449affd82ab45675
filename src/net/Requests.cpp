#include "net/Requests.h"

#include "net/FailureManager.h"
#include "net/UnsentResult.h"

namespace Corbeline {

static ErrorHandler* HandlerFor(HttpCallback& okCallback, RequestOptions& options) {
    if (!options.failCallback) options.failCallback = &GenericFailureCallback;
    return New<ErrorHandler>(std::move(okCallback), std::move(options.failCallback),
                             std::move(options.errorCallback), std::move(options.unreadableCallback));
}

HttpC* GET(URL* url, HttpCallback okCallback, RequestOptions options) {
    return url->AddGetComponent(options.tag, HandlerFor(okCallback, options), options.queueTags);
}

HttpC* POST(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options) {
    return url->AddPostComponent(options.tag, std::move(bson), HandlerFor(okCallback, options),
                                 options.queueTags);
}

HttpC* PUT(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options) {
    return url->AddPutComponent(options.tag, std::move(bson), HandlerFor(okCallback, options),
                                options.queueTags);
}

HttpC* DELETE(URL* url, HttpCallback okCallback, RequestOptions options) {
    return url->AddDeleteComponent(options.tag, HandlerFor(okCallback, options), options.queueTags);
}

void GenericFailureCallback(HttpC* request) {
    FailureText text;
    if (UnsentResult::IsUnderWay()) text.text = UnsentResult::EXPLANATION;
    FailureManager::ThrowServerException(request, {request, &HttpC::ReFireRequest}, text);
}

void FailureOutsideFights(HttpC* request) {
    // The popup that is there already may wait for this one.
    if (!FailureManager::IsFighting() || HttpS::QueuePaused()) GenericFailureCallback(request);
}

void FailureBeforeResult(HttpC* request) {
    if (UnsentResult::IsUnderWay()) GenericFailureCallback(request);
}

}  // namespace Corbeline
