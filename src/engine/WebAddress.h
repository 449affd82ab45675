#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// The parts of "scheme://server/target".
struct WebAddress {
    std::string scheme;  ///< in lower case
    std::string server;  ///< the host, with the port when one is given
    /// What the server is asked for, byte for byte as it was given. Only blanks become "%20", since a blank
    /// ends the address in a request.
    std::string target;

    /// Without the brackets of an IPv6 address.
    std::string Host() const;
    /// "" when none is given.
    std::string Port() const;

    /// Absent for text without scheme or server, and for one with line ends or other control characters.
    static std::optional<WebAddress> Parse(std::string_view text);
};

}  // namespace Engine
