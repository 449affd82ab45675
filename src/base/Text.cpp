#include "base/Text.h"

#include <algorithm>
#include <charconv>
#include <clocale>
#include <cwctype>

namespace {

constexpr char32_t kReplacement = 0xFFFD;

/// Nothing is seen of it: blanks of all widths, marks of direction, fillers. Not the word joiner, which keeps
/// what players write from being read as tags.
bool IsBlank(char32_t c) {
    constexpr std::pair<char32_t, char32_t> kBlanks[] = {
        {'\t', '\r'},     {' ', ' '},       {0xA0, 0xA0},     {0xAD, 0xAD},     {0x115F, 0x1160},
        {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000},
        {0x3164, 0x3164}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
    };
    return std::ranges::any_of(kBlanks,
                               [c](const auto& range) { return range.first <= c && c <= range.second; });
}

char LowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

template <class Map>
std::string MapCharacters(std::string_view text, Map map) {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const char32_t c = NextCharacter(text, i);
        AppendCharacter(result, locale ? static_cast<char32_t>(map(static_cast<wint_t>(c), locale)) : c);
    }
    return result;
}

}  // namespace

std::string_view Trim(std::string_view text) {
    size_t first = text.size(), end = text.size();
    for (size_t i = 0; i < text.size();) {
        const size_t start = i;
        if (IsBlank(NextCharacter(text, i))) continue;
        first = std::min(first, start);
        end = i;
    }
    return text.substr(first, end - first);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t start = 0;;) {
        const size_t end = text.find(separator, start);
        parts.emplace_back(text.substr(start, end - start));
        if (end == std::string_view::npos) return parts;
        start = end + 1;
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string result;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (i > 0) result += separator;
        result += parts[i];
    }
    return result;
}

std::string FormatText(std::string_view pattern, const std::vector<std::string>& values) {
    std::string result;
    const char* const end = pattern.data() + pattern.size();
    for (const char* next = pattern.data(); next != end;) {
        const char first = *next++;
        size_t place = values.size();
        const char* close = first == '{' ? std::from_chars(next, end, place).ptr : end;
        if (place < values.size() && close != end && *close == '}') {
            result += values[place];
            next = close + 1;
            continue;
        }
        result += first;
        if ((first == '{' || first == '}') && next != end && *next == first) ++next;
    }
    return result;
}

std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view with) {
    if (what.empty()) return std::string(text);
    std::string result;
    for (size_t start = 0;;) {
        const size_t found = text.find(what, start);
        result += text.substr(start, found - start);
        if (found == std::string_view::npos) return result;
        result += with;
        start = found + what.size();
    }
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, LowerAscii, LowerAscii);
}

std::string ToUpper(std::string_view text) {
    return MapCharacters(text, towupper_l);
}
std::string ToLower(std::string_view text) {
    return MapCharacters(text, towlower_l);
}

char32_t NextCharacter(std::string_view text, size_t& position) {
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(position);
    if (first < 0x80) return text[position++];
    const int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    static constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
    char32_t character = first & (0xFF >> (length + 1));
    bool valid = first >= 0xC2 && first <= 0xF4 && position + length <= text.size();
    for (int i = 1; valid && i < length; ++i) {
        valid = (byte(position + i) & 0xC0) == 0x80;
        character = character << 6 | (byte(position + i) & 0x3F);
    }
    if (!valid || character < kSmallest[length] || character > 0x10FFFF ||
        (character >= 0xD800 && character < 0xE000)) {
        ++position;
        return kReplacement;
    }
    position += length;
    return character;
}

void AppendCharacter(std::string& text, char32_t c) {
    const auto append = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (c < 0x80) {
        append(c);
    } else if (c < 0x800) {
        append(0xC0 | c >> 6);
        append(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        append(0xE0 | c >> 12);
        append(0x80 | (c >> 6 & 0x3F));
        append(0x80 | (c & 0x3F));
    } else {
        append(0xF0 | c >> 18);
        append(0x80 | (c >> 12 & 0x3F));
        append(0x80 | (c >> 6 & 0x3F));
        append(0x80 | (c & 0x3F));
    }
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    for (size_t i = 0; i < text.size();) {
        const char32_t c = NextCharacter(text, i);
        if (c < 0x10000) {
            units += static_cast<char16_t>(c);
        } else {
            units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    return units;
}

std::string FromUtf16(std::u16string_view units) {
    std::string text;
    for (size_t i = 0; i < units.size(); ++i) {
        const char32_t unit = units[i];
        if (unit < 0xD800 || unit >= 0xE000) {
            AppendCharacter(text, unit);
        } else if (unit < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000) {
            AppendCharacter(text, 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - 0xDC00));
        } else {
            AppendCharacter(text, kReplacement);
        }
    }
    return text;
}

int Utf16Length(std::string_view text) {
    int length = 0;
    for (size_t i = 0; i < text.size();)
        length += NextCharacter(text, i) < 0x10000 ? 1 : 2;
    return length;
}

std::string Utf16Substring(std::string_view text, int start, int count) {
    const std::u16string units = ToUtf16(text);
    const size_t first = std::clamp<size_t>(std::max(start, 0), 0, units.size());
    return FromUtf16(std::u16string_view(units).substr(first, std::max(count, 0)));
}
