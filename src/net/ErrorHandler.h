#pragma once

#include "data/Callbacks.h"
#include "framework/HttpS.h"

namespace Corbeline {

/// What becomes of one request's answer. Only answers that the server has signed count.
class ErrorHandler final : public Object {
  public:
    TYPE_NAME(ErrorHandler)

    /// Without an error callback, errors restart the game.
    ErrorHandler(HttpCallback okCallback, HttpCallback failCallback, ErrorCallback errorCallback);

    /// Listens to the request's completion. Shows a popup first where the player has to know.
    void CheckForErrors(HttpC* request);

    const HttpCallback m_okCallback;
    /// No answer came. It listens to the request itself.
    const HttpCallback m_failCallback;

  private:
    void HandleError(HttpC* request);
    void ThrowError(HttpC* request, const std::string& message);
    void Report(const Any& error);
    Delegate<void()> Reporting(const std::string& error);

    const ErrorCallback m_errorCallback;
};

}  // namespace Corbeline
