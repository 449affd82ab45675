#pragma once

#include "base/Any.h"
#include "base/Delegate.h"

class HttpC;

namespace Corbeline {

// What the requests of records call back with.

/// Gets the request with its answer.
using HttpCallback = Delegate<void(HttpC*)>;
/// Gets the server's error code as text; errors of purchases as the request.
using ErrorCallback = Delegate<void(const Any&)>;
/// Gets the answer as a record, or none when it can't be read as one.
template <class T>
using RecordCallback = Delegate<void(T*)>;

/// Without a fail callback the player is asked to try again when no answer comes; without an error callback
/// an error of the server restarts the game. An answer that isn't the server's counts as an error, unless
/// there is a callback for it.
struct RequestCallbacks {
    HttpCallback ok;
    HttpCallback fail = {};
    ErrorCallback error = {};
    HttpCallback unreadable = {};
};

}  // namespace Corbeline
