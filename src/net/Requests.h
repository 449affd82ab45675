#pragma once

#include "data/DataObject.h"
#include "engine/WebRequest.h"
#include "net/ErrorHandler.h"
#include "net/URL.h"

namespace Corbeline {

/// What a request may have beside its address.
struct RequestOptions {
    HttpCallback failCallback;
    ErrorCallback errorCallback;
    std::string tag;  ///< HttpC tells what the tags do
    HttpTags queueTags;
    HttpCallback unreadableCallback;
};

/// For the requests of records, whose callbacks come together.
inline RequestOptions FailuresOf(const RequestCallbacks& callbacks, std::string tag = {},
                                 HttpTags queueTags = {}) {
    return {callbacks.fail, callbacks.error, std::move(tag), std::move(queueTags), callbacks.unreadable};
}

// Each queues a request. `okCallback` gets it back with an answer whose body is one document:
//
//     GET(url, {this, &Shop::OnLoaded}, {.tag = "resource", .queueTags = {"resource"}});

HttpC* GET(URL* url, HttpCallback okCallback, RequestOptions options = {});
HttpC* POST(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options = {});
HttpC* PUT(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options = {});
HttpC* DELETE(URL* url, HttpCallback okCallback, RequestOptions options = {});

/// The answer as a record, or none when it can't be read as one.
template <class T>
T* AnswerOf(const HttpC* c) {
    return DataObject::FromBytes<T>(c->request->Body());
}

/// Reads the answer before it calls back.
template <class T>
HttpCallback ReadAnswer(RecordCallback<T> okCallback) {
    if (!okCallback) return {};
    return {okCallback.Target(), [okCallback](HttpC* c) { okCallback(AnswerOf<T>(c)); }};
}

/// Asks the player to try again, which sends the same bytes.
void GenericFailureCallback(HttpC* request);
/// The same for what mustn't interrupt a fight: it gets lost there.
void FailureOutsideFights(HttpC* request);
/// In silence, but when a battle's result waits for the request: whoever has won is told.
void FailureBeforeResult(HttpC* request);

}  // namespace Corbeline
