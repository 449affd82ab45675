#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

using Bytes = std::vector<uint8_t>;

/// Bytes that somebody else keeps; what functions take that only read.
using ByteView = std::span<const uint8_t>;

inline ByteView AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(ByteView bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// Two lower-case hexadecimal digits for each byte.
std::string HexText(ByteView bytes);

/// The bytes of such text, in either letter case; absent when it is something else.
std::optional<Bytes> ParseHexText(std::string_view digits);
