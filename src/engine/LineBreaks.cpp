#include "engine/LineBreaks.h"

#include <linebreak.h>

#include <string_view>

#include "base/Signs.h"

namespace Engine {

namespace {

bool IsBlank(char32_t c) {
    return c == ' ' || c == '\t' || c == '\n';
}

bool IsHangul(char32_t c) {
    return c >= 0xAC00 && c < 0xD7A4;
}

bool IsCyrillic(char32_t c) {
    return c >= 0x400 && c < 0x530;
}

/// The library's older versions end the program at a flag's letter and at what is no character. Lines break
/// around both as around an ideograph.
char32_t ForLibrary(char32_t c) {
    constexpr char32_t kNone = 0xFFFF, kIdeograph = 0x4E00;
    return c == kNone || IsFlagLetter(c) ? kIdeograph : c;
}

}  // namespace

bool MayBreakBetween(char32_t before, char32_t after) {
    if (IsBlank(after)) return false;
    // French has blanks before these.
    constexpr std::u32string_view kNeverFirst = U"!?:;%\u00BB";
    if (IsBlank(before)) return kNeverFirst.find(after) == std::u32string_view::npos;
    // Korean is read by words, though the rule for all languages cuts them anywhere. A number and what is
    // counted are one, too, as are a name and its particle.
    if (IsHangul(before) || IsHangul(after)) return before == '/' || before == '-';
    // A sign stays with its number, even if that is in brackets, and Russian words like "что-то" stay whole.
    if (before == '-' && (after == '(' || IsCyrillic(after))) return false;
    if (IsFlagLetter(before) && IsFlagLetter(after)) return false;
    return is_line_breakable(ForLibrary(before), ForLibrary(after), nullptr) == LINEBREAK_ALLOWBREAK;
}

}  // namespace Engine
