#pragma once

#include <string>
#include <string_view>

namespace Brindlemark {

// What runes and talents do, with their values. "" for unknown ones.

std::string DescribeRune(std::string_view runeId);
/// At a level, from 1.
std::string DescribeTalent(std::string_view talentId, int level);

}  // namespace Brindlemark
