#pragma once

#include <string_view>

/// Characters that pictures may stand for; letters of all scripts are none.
bool IsPictograph(char32_t character);
/// Of any script.
bool IsLetterOrDigit(char32_t character);
/// Two of them make a flag.
bool IsFlagLetter(char32_t character);
/// Reads what is seen as one sign and moves on: a character, or an emoji of several, such as the two letters
/// of a flag, one with a tone of skin, or joined ones.
std::string_view NextSign(std::string_view text, size_t& position);
