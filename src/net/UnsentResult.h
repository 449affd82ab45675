#pragma once

#include "base/Delegate.h"

class HttpC;

namespace Corbeline {

/// A battle's result until the server has answered. Who closes the game before that, since the server has
/// gone, keeps what was won: the next start sends it again. Each player of the device has at most one.
class UnsentResult {
  public:
    /// For the request that has just been queued; answers it.
    static HttpC* Keep(HttpC* request);
    /// The server has answered this one.
    static void Forget(const HttpC* request);
    /// Whether one waits for its answer now. What the popup about the connection then says:
    static bool IsUnderWay();
    static constexpr const char* EXPLANATION = "battle_result_is_kept";
    /// Calls back once the server knows the result that was kept, or has refused it. One whose session is
    /// over is still kept then, for after the login. Answers whether there was one.
    static bool SendAgain(const Delegate<void()>& then);
};

}  // namespace Corbeline
