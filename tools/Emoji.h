#pragma once

#include <string>

/// Draws the emoji of a colour font into TARGET.png and TARGET.json: the flags of all countries, and the
/// signs that players type. Sprites are named as texts look for them: by their codes, "1f1eb-1f1ee" for
/// Finland. What is a letter by default ends in "-fe0f", the mark that makes a picture of it.
bool DrawEmoji(const std::string& font, const std::string& target);
