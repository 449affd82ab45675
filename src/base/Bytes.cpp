/*
 * Turns bytes into hexadecimal text and back, high half first, so that 0x3F becomes "3f".
 */
#include "base/Bytes.h"

#include "base/Numbers.h"

std::string HexText(ByteView bytes) {
    static constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const uint8_t byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

std::optional<Bytes> ParseHexText(std::string_view digits) {
    if (digits.size() % 2 != 0) return {};
    Bytes bytes;
    bytes.reserve(digits.size() / 2);
    for (size_t i = 0; i < digits.size(); i += 2) {
        const std::optional<uint32_t> byte = ParseHex(digits.substr(i, 2));
        // One bad pair voids the whole text; no partial result is returned.
        if (!byte) return {};
        bytes.push_back(static_cast<uint8_t>(*byte));
    }
    return bytes;
}
