#pragma once

#include "data/Callbacks.h"
#include "framework/HttpS.h"

namespace Corbeline {

/// What becomes of one request's answer. Only answers that the server has signed count.
class ErrorHandler final : public Object {
  public:
    TYPE_NAME(ErrorHandler)

    /// See RequestCallbacks.
    ErrorHandler(HttpCallback okCallback, HttpCallback failCallback, ErrorCallback errorCallback,
                 HttpCallback unreadableCallback = {});

    /// Listens to the request's completion. Shows a popup first where the player has to know.
    void CheckForErrors(HttpC* request);

    const HttpCallback m_okCallback;
    /// No answer came. It listens to the request itself.
    const HttpCallback m_failCallback;

    /// Logs the player in again. Requests that are under way are dropped.
    static void Restart();

  private:
    void HandleError(HttpC* request);
    void AskForLogin(HttpC* request, bool isNewSeason);
    void ThrowError(HttpC* request, const std::string& message);
    void Report(const Any& error);
    Delegate<void()> Reporting(const std::string& error);

    const ErrorCallback m_errorCallback;
    const HttpCallback m_unreadableCallback;
};

}  // namespace Corbeline
