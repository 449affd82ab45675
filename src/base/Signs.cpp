#include "base/Signs.h"

#include <clocale>
#include <cwctype>

#include "base/Text.h"

bool IsPictograph(char32_t c) {
    return (c >= 0x2190 && c < 0x2C00) || c >= 0x1F000 || c == 0x203C || c == 0x2049;
}

bool IsLetterOrDigit(char32_t c) {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale ? iswalnum_l(static_cast<wint_t>(c), locale) != 0 : c > ' ';
}

bool IsFlagLetter(char32_t c) {
    return c >= 0x1F1E6 && c <= 0x1F1FF;
}

std::string_view NextSign(std::string_view text, size_t& position) {
    constexpr char32_t kJoiner = 0x200D, kKeyAround = 0x20E3;
    const size_t start = position;
    const char32_t first = NextCharacter(text, position);
    char32_t before = first;
    for (size_t next = position; next < text.size(); position = next) {
        const char32_t c = NextCharacter(text, next);
        const bool isVariant = (c >= 0xFE00 && c <= 0xFE0F) || c == kKeyAround;
        const bool isTone = c >= 0x1F3FB && c <= 0x1F3FF;
        const bool isTag = c >= 0xE0020 && c <= 0xE007F;  // for the flags of regions
        const bool isJoined = c == kJoiner || before == kJoiner;
        const bool endsFlag = position == start + 4 && IsFlagLetter(first) && IsFlagLetter(c);
        if (!isVariant && !endsFlag && !(IsPictograph(first) && (isTone || isTag || isJoined))) break;
        before = c;
    }
    return text.substr(start, position - start);
}
