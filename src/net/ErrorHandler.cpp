#include "net/ErrorHandler.h"

#include "data/HashGenerator.h"
#include "engine/WebRequest.h"
#include "framework/Main.h"
#include "net/FailureManager.h"
#include "net/UnsentResult.h"

namespace Corbeline {

namespace {

bool Contains(std::string_view text, std::string_view part) {
    return text.find(part) != text.npos;
}

/// The path and query of an address; "" when there is none.
std::string_view GetUri(std::string_view address) {
    size_t slash = address.find("://");
    if (slash != address.npos) slash = address.find('/', slash + 3);
    return slash == address.npos ? "" : address.substr(slash);
}

/// An answer for another address, or one that was changed on the way, has another signature.
bool IsSignedBy(HttpC* request, const std::string& signature) {
    const Bytes& body = request->request->Body();
    return body.empty() || signature == HashGenerator::GenerateHash(GetUri(request->url), body);
}

}  // namespace

ErrorHandler::ErrorHandler(HttpCallback okCallback, HttpCallback failCallback, ErrorCallback errorCallback,
                           HttpCallback unreadableCallback)
    : m_okCallback(std::move(okCallback)),
      m_failCallback(std::move(failCallback)),
      m_errorCallback(std::move(errorCallback)),
      m_unreadableCallback(std::move(unreadableCallback)) {}

void ErrorHandler::CheckForErrors(HttpC* request) {
    const NullableText status = request->request->Header("play_status");
    const NullableText signature = request->request->Header("play_hash");
    if (Contains(status, "OK")) {
        if (signature.IsNull()) return ThrowError(request, "ERROR: RESPONSE DIDN'T HAVE HASH");
        if (!IsSignedBy(request, signature)) return ThrowError(request, "ERROR: DATA HASH MISMATCH");
        UnsentResult::Forget(request);
        if (m_okCallback) m_okCallback(request);
    } else if (Contains(status, "ERROR")) {
        HandleError(request);
    } else {
        ThrowError(request, "ERROR: RESPONSE DIDN'T HAVE STATUS HEADER");
    }
}

void ErrorHandler::HandleError(HttpC* request) {
    const std::string error = request->request->Header("play_error");
    // The next login gives another session.
    if (!Contains(error, "SESSION_ERROR")) UnsentResult::Forget(request);
    if (Contains(error, "PLAYER_BANNED")) return FailureManager::ThrowPlayerBannedMessage(request);
    if (Contains(error, "BACKUP_NOT_FOUND")) return Report("BACKUP_NOT_FOUND");
    if (Contains(error, "PROGRESS_LOST") || Contains(error, "PLAYER_UNKNOWN")) return Report(request);
    const bool isNewSeason = Contains(error, "SEASON_CHANGED");
    if (isNewSeason || Contains(error, "SESSION_ERROR")) return AskForLogin(request, isNewSeason);
    if (Contains(error, "RESOURCE_COUNTER_ERROR")) return Report("RESOURCE_COUNTER_ERROR");
    for (const char* feature : {"team_", "report_", "donate_", "raid_"}) {
        if (error.starts_with(feature)) return Report(error);
    }
    for (const char* purchase :
         {"PURCHASE_VERIFICATION_ERROR", "PURCHASE_PLAYER_ID_MISMATCH_ERROR", "PURCHASE_IAP_ERROR"}) {
        if (Contains(error, purchase)) return Report(request);
    }
    FailureManager::ThrowInformativeServerException(request, Reporting(error));
}

/// Nothing else helps, so the request's callback isn't asked. A fight goes on, and its result asks again;
/// until then whoever waits for an answer hears that none comes.
void ErrorHandler::AskForLogin(HttpC* request, bool isNewSeason) {
    if (FailureManager::IsFighting()) {
        if (m_errorCallback) m_errorCallback(std::string(request->request->Header("play_error")));
        return;
    }
    if (!isNewSeason) return FailureManager::ThrowInformativeServerException(request, &Restart);
    FailureManager::ThrowServerException(
        request, &Restart, {"SeasonChangePopupTitle", "SeasonChangePopupText", "SeasonChangePopupButton"});
}

void ErrorHandler::ThrowError(HttpC* request, const std::string& message) {
    if (m_unreadableCallback) return m_unreadableCallback(request);
    FailureManager::ThrowServerException(request, Reporting(message));
}

Delegate<void()> ErrorHandler::Reporting(const std::string& error) {
    return {this, [this, error] { Report(error); }};
}

void ErrorHandler::Report(const Any& error) {
    if (m_errorCallback) return m_errorCallback(error);
    Restart();
}

void ErrorHandler::Restart() {
    HttpS::ClearAllRequests();
    Main::m_currentGame->Login(true);
}

}  // namespace Corbeline
