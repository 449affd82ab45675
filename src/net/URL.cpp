#include "net/URL.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "framework/EventS.h"
#include "net/ServerUrls.h"

namespace Corbeline {

namespace {

constexpr const char* kServerKey = "SERVER_KEY";

bool IsWholeAddress(const std::string& command) {
    return command.find("://") != command.npos;
}

/// Nobody else may learn who is playing.
bool IsOfGameServer(const std::string& address) {
    return address.starts_with(Config::m_config->SERVER_BASE + "/");
}

}  // namespace

URL::URL(const std::string& command)
    : URL(command, IsWholeAddress(command) ? "" : Config::m_config->SERVER_BASE) {}

URL::URL(const std::string& command, std::string host) {
    // Without a command the request goes nowhere and fails.
    if (!command.empty()) m_host = std::move(host);
    m_uri = command + "?ts=" + DateTime::UtcNow().Format("yyyy-MM-ddTHH:mm:ss.fff") + "Z";
}

URL* URL::Again(const std::string& uri) {
    URL* url = New<URL>(uri);
    url->m_uri = uri;
    return url;
}

void URL::AddParameter(std::string_view key, std::string_view value) {
    // A blank would be sent so, and must be signed as it is sent.
    m_uri += "&" + std::string(key) + "=" + ReplaceAll(value, " ", "%20");
}

URL* EndpointURL(std::string_view endpoint, std::initializer_list<URLParameter> parameters) {
    URL* url = New<URL>(Config::m_serverUrls->Get(endpoint));
    for (const URLParameter& parameter : parameters)
        url->AddParameter(parameter.key, std::string_view(parameter.value));
    return url;
}

std::string URL::Escape(std::string_view text) {
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string escaped;
    for (const char& c : text) {
        if (kPlain.find(c) != kPlain.npos) {
            escaped += c;
        } else {
            escaped += "%" + ToUpper(HexText(AsBytes({&c, 1})));
        }
    }
    return escaped;
}

void URL::ChangeServerKey(const std::string& key) {
    s_serverKey = key;
    HttpS::ChangeHeader(kServerKey, key);
}

HttpHeaders URL::ConstructHeaders(ByteView body) const {
    HttpHeaders headers;
    if (!body.empty()) headers.Set("Content-Type", "application/octet-stream");
    headers.Set("PLAY_HASH", HashGenerator::GenerateHash(m_uri, body));
    if (!IsOfGameServer(ConstructURL())) return headers;
    const std::string playerId = Settings::playerId;
    const std::string sessionId = m_session.empty() ? Settings::SessionOf(playerId) : m_session;
    if (!s_serverKey.empty()) headers.Set(kServerKey, s_serverKey);
    if (!sessionId.empty()) headers.Set("SESSION_ID", sessionId);
    if (!playerId.empty()) headers.Set("PLAYER_ID", playerId);
    return headers;
}

HttpC* URL::AddComponent(const std::string& method, const std::string& tag, Bytes body,
                         ErrorHandler* errorHandler, const HttpTags& queueTags) {
    // The order counts for requests that change what the player has. Operations that wait in the bundle came
    // first, so RequestBundleManager sends them now; then it gives this request the next number, which has to
    // be in the address before that is signed. A server that gets them in another order refuses them.
    EventS::SendEventImmidiately(EVENT_SOURCE_URL, CONSTRUCTING_NEW_URL, New<URLEventData>(queueTags, this));
    const HttpHeaders headers = ConstructHeaders(body);
    HttpC* request =
        HttpS::AddComponent(nullptr, ConstructURL(), tag, std::move(body), method, headers, queueTags);
    request->requestComplete.Add({errorHandler, &ErrorHandler::CheckForErrors});
    request->requestFailed.Add(errorHandler->m_failCallback);
    return request;
}

HttpC* S3URL::AddGetComponent(const std::string& tag, ErrorHandler* errorHandler, const HttpTags& queueTags) {
    HttpC* request = HttpS::AddGetComponent(ConstructURL(), tag, ConstructHeaders({}), queueTags);
    request->requestComplete.Add(errorHandler->m_okCallback);
    request->requestFailed.Add(errorHandler->m_failCallback);
    return request;
}

}  // namespace Corbeline
