#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

#include "base/Numbers.h"
#include "framework/HttpS.h"
#include "net/ErrorHandler.h"

namespace Corbeline {

/// The address of one request. It is made anew for each, since it carries the time.
class URL : public Object {
  public:
    TYPE_NAME(URL)
    /// `command` is a path of the game's server, or a whole address.
    explicit URL(const std::string& command);
    /// The host is given with its scheme and without a slash at the end.
    URL(const std::string& command, std::string host);
    /// What was asked of the game's server before, also by an earlier run: path and query with their time.
    static URL* Again(const std::string& uri);

    /// Goes to the end of the address. Text that may hold more than letters, digits, ".", "-" and "_" is
    /// escaped by the caller.
    void AddParameter(std::string_view key, std::string_view value);
    void AddParameter(std::string_view key, double value) { AddParameter(key, DoubleText(value)); }
    void AddParameter(std::string_view key, std::integral auto value) {
        if constexpr (std::same_as<decltype(value), bool>) {
            AddParameter(key, value ? "true" : "false");
        } else {
            AddParameter(key, std::string_view(std::to_string(value)));
        }
    }
    static std::string Escape(std::string_view text);

    /// Path and query: what is signed.
    const std::string& ConstructURI() const { return m_uri; }
    std::string ConstructURL() const { return m_host + m_uri; }
    HttpHeaders ConstructHeaders(ByteView body) const;

    // Each queues a request of that kind.
    virtual HttpC* AddGetComponent(const std::string& tag, ErrorHandler* errorHandler,
                                   const HttpTags& queueTags) {
        return AddComponent("GET", tag, {}, errorHandler, queueTags);
    }
    HttpC* AddPostComponent(const std::string& tag, Bytes bson, ErrorHandler* errorHandler,
                            const HttpTags& queueTags) {
        return AddComponent("POST", tag, std::move(bson), errorHandler, queueTags);
    }
    HttpC* AddPutComponent(const std::string& tag, Bytes bson, ErrorHandler* errorHandler,
                           const HttpTags& queueTags) {
        return AddComponent("PUT", tag, std::move(bson), errorHandler, queueTags);
    }
    HttpC* AddDeleteComponent(const std::string& tag, ErrorHandler* errorHandler, const HttpTags& queueTags) {
        return AddComponent("DELETE", tag, {}, errorHandler, queueTags);
    }

    /// Sent when a request is about to be queued, with URLEventData. Listeners may still add parameters.
    static constexpr std::string_view EVENT_SOURCE_URL = "EVENT_SOURCE_URL";
    static constexpr std::string_view CONSTRUCTING_NEW_URL = "CONSTRUCTING_NEW_URL";

    /// Opens the server that the game has started for itself.
    static inline std::string s_serverKey;
    /// Also for requests that are still under way.
    static void ChangeServerKey(const std::string& key);
    /// Opens another account than the player's own.
    std::string m_session;

  private:
    HttpC* AddComponent(const std::string& method, const std::string& tag, Bytes body,
                        ErrorHandler* errorHandler, const HttpTags& queueTags);

    std::string m_host, m_uri;
};

/// A number, truth value or text that needs no escaping.
struct URLParameter {
    URLParameter(std::string_view name, std::string_view text) : key(name), value(text) {}
    template <std::integral T>
    URLParameter(std::string_view name, T number)
        : key(name), value(std::same_as<T, bool> ? (number ? "true" : "false") : std::to_string(number)) {}
    std::string_view key;
    std::string value;
};

/// The address of an endpoint, which is given by its key:
///
///     GET(EndpointURL(ServerUrls::SELL_TOMES, {{"tomeId", tomeId}, {"amount", 2}}), okCallback);
URL* EndpointURL(std::string_view endpoint, std::initializer_list<URLParameter> parameters = {});

struct URLEventData final : Object {
    TYPE_NAME(URLEventData)
    URLEventData(HttpTags tags, URL* newUrl) : queueTags(std::move(tags)), url(newUrl) {}
    const HttpTags queueTags;
    const Ref<URL> url;
};

/// A file's address on a file host, whose answers are neither signed nor checked.
class S3URL final : public URL {
  public:
    TYPE_NAME(S3URL)
    explicit S3URL(const std::string& address) : URL(address, "") {}
    HttpC* AddGetComponent(const std::string& tag, ErrorHandler* errorHandler,
                           const HttpTags& queueTags) override;
};

}  // namespace Corbeline
