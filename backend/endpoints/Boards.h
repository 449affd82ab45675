#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/core/Call.h"

namespace Backend {

/// Everybody there is, from the best.
struct Ranked {
    std::string person;
    int mmr = 0;
};
std::vector<Ranked> Ranking(const Context& context);
/// What searches know of somebody. Name and tag are in small letters.
struct Person {
    std::string_view id, name, tag;
    int mmr = 0;
};
std::vector<Ranked> SearchPeople(const Context& context, const std::function<bool(const Person&)>& fits);
/// The name of a season's era.
const char* EraOf(const Context& context, int season);
/// Everybody by the rating with which a season ended, or by that of now. Who was absent is left out.
std::vector<Ranked> RankingOf(const Call& call, int season);

/// 1 for the best player there is, and for all who have the same rating.
int LeaderboardPosition(const Context& context, int mmr);
int LeaderboardPosition(const Call& call);

}  // namespace Backend
