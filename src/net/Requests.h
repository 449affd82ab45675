#pragma once

#include "net/ErrorHandler.h"
#include "net/URL.h"

namespace Corbeline {

/// What a request may have beside its address. Without a fail callback the player is asked to try again when
/// no answer comes; without an error callback an error of the server restarts the game.
struct RequestOptions {
    HttpCallback failCallback;
    ErrorCallback errorCallback;
    std::string tag;  ///< HttpC tells what the tags do
    HttpTags queueTags;
};

// Each queues a request. `okCallback` gets it back with an answer whose body is one document:
//
//     GET(url, {this, &Shop::OnLoaded}, {.tag = "resource", .queueTags = {"resource"}});

HttpC* GET(URL* url, HttpCallback okCallback, RequestOptions options = {});
HttpC* POST(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options = {});
HttpC* PUT(URL* url, Bytes bson, HttpCallback okCallback, RequestOptions options = {});
HttpC* DELETE(URL* url, HttpCallback okCallback, RequestOptions options = {});

/// Asks the player to try again, which sends the same bytes.
void GenericFailureCallback(HttpC* request);

}  // namespace Corbeline
