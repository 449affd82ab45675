#include "net/UnsentResult.h"

#include <algorithm>

#include "base/Document.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "engine/WebRequest.h"
#include "net/FailureManager.h"
#include "net/Requests.h"

namespace Corbeline {

HttpC* UnsentResult::Keep(HttpC* request) {
    const size_t host = Config::m_config->SERVER_BASE.size();
    Settings::unsentResult = Document{{"server", Settings::server},
                                      {"uri", request->url.substr(host)},
                                      {"method", request->methodType},
                                      {"body", request->postData}};
    // The connection may have been lost in the fight.
    if (HttpS::QueuePaused()) FailureManager::m_handler->AddToMessage(EXPLANATION);
    return request;
}

static bool IsKept(const HttpC* request) {
    const std::string uri = Settings::unsentResult.Get()["uri"].AsText();
    return !uri.empty() && request->url.ends_with(uri);
}

void UnsentResult::Forget(const HttpC* request) {
    if (IsKept(request)) Settings::unsentResult = Document();
}

bool UnsentResult::IsUnderWay() {
    return std::ranges::any_of(HttpS::LiveComponents(), &IsKept);
}

/// One that always fails would lock the player out.
static bool IsHopeless(const HttpC* request) {
    const int status = request->request->Status();
    return status >= 400 && status <= 500 && request->request->Header("play_error").IsNull();
}

bool UnsentResult::SendAgain(const Delegate<void()>& then) {
    const Document result = Settings::unsentResult;
    if (result.IsNull() || result["server"].AsText() != Settings::server) return false;
    // The same bytes: the server answers them as before, should it know them already.
    const Ref<URL> url = URL::Again(result["uri"].AsText());
    const Bytes& body = result["body"].AsBinary();
    HttpC* request = HttpS::AddComponent(nullptr, url->ConstructURL(), "", body, result["method"].AsText(),
                                         url->ConstructHeaders(body));
    const auto goOn = [then](HttpC* c) {
        // Another device has logged in. The next login gives another session.
        if (c->request->Header("play_error") != "SESSION_ERROR") Forget(c);
        then();
    };
    request->requestComplete.Add({then.Target(), goOn});
    request->requestFailed.Add(
        {then.Target(), [goOn](HttpC* c) { IsHopeless(c) ? goOn(c) : GenericFailureCallback(c); }});
    return true;
}

}  // namespace Corbeline
