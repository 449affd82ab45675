#pragma once

#include <string>

#include "base/DateTime.h"

namespace Brindlemark {

/// What the server writes for players of all languages: "{reward_text}[5,gems]" becomes the text of that key,
/// filled with what follows in brackets.
std::string FillIn(const std::string& text);

/// How long something took or has been there, in the player's language: "1 year 1 month". It stops before a
/// unit of which there is none.
std::string AgeInWords(TimeSpan age, int mostUnits = 1);

/// The same in the largest unit alone: 3 and "h". Of a minute there is always one.
struct ShortAge {
    int count;
    std::string unit;
};
ShortAge AgeInShort(TimeSpan age);

/// Since a time that a record has.
TimeSpan AgeOf(const DateTime& time);

}  // namespace Brindlemark
