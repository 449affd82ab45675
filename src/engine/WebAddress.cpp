#include "engine/WebAddress.h"

#include "base/Text.h"

namespace Engine {

namespace {

/// The colon before the port; those within the brackets of an IPv6 address are none.
size_t PortColon(const std::string& server) {
    const size_t colon = server.rfind(':');
    return colon != server.npos && server.find(']', colon) == server.npos ? colon : server.size();
}

}  // namespace

std::string WebAddress::Host() const {
    const std::string host = server.substr(0, PortColon(server));
    return host.starts_with('[') && host.ends_with(']') ? host.substr(1, host.size() - 2) : host;
}

std::string WebAddress::Port() const {
    const size_t colon = PortColon(server);
    return colon < server.size() ? server.substr(colon + 1) : "";
}

std::optional<WebAddress> WebAddress::Parse(std::string_view text) {
    const auto isControl = [](unsigned char c) { return c < ' ' || c == 0x7f; };
    if (std::any_of(text.begin(), text.end(), isControl)) return {};

    const size_t schemeEnd = text.find("://");
    if (schemeEnd == 0 || schemeEnd == std::string_view::npos) return {};
    const std::string_view rest = text.substr(schemeEnd + 3);
    const size_t serverEnd = std::min(rest.find_first_of("/?#"), rest.size());
    if (serverEnd == 0) return {};

    WebAddress address;
    address.scheme = ToLower(text.substr(0, schemeEnd));
    address.server = rest.substr(0, serverEnd);
    address.target = ReplaceAll(rest.substr(serverEnd), " ", "%20");
    if (!address.target.starts_with('/')) address.target.insert(0, "/");
    return address;
}

}  // namespace Engine
