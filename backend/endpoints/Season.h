#pragma once

#include "backend/core/Call.h"

namespace Backend {

// Seasons follow each other without an end. Each has a number of its own.

inline constexpr int64_t kSeasonMs = 14 * kDayMs;
inline constexpr int kSeasonsOnBoards = 6;  ///< with the one that runs
int SeasonAt(int64_t time);
int64_t SeasonStart(int season);

/// The rating at which somebody stands now who was last there in that season: the next one begins lower down.
int RatingNow(const Context& context, int rating, int season);
int RatingNow(const Context& context, const PlayerEntry& player);
/// Ends the player's old season when a new one has begun. What was won in it and not claimed is given then.
void BeginSeason(Call& call);
/// Adds points on the season's path.
void AddSeasonPoints(Call& call, int points);
/// Opens the season pass, and with it the rewards of the steps that were claimed without it.
void OpenSeasonPass(Call& call, std::vector<Ref<ClaimedGachaData>>& opened);

}  // namespace Backend
