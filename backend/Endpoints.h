#pragma once

#include <span>
#include <string_view>

#include "backend/Call.h"

namespace Backend {

/// What answers under a path. Paths that are known but mean nothing here have no handler and an empty answer.
struct Route {
    std::string_view path;
    Endpoint endpoint;
};

// Each family of endpoints has a file and a table of its own.
extern const std::span<const Route> kAccountRoutes, kCampRoutes, kUnitRoutes, kChestRoutes, kBattleRoutes,
    kSagaRoutes, kSeasonRoutes, kShopRoutes, kAdRoutes;

/// None for an unknown path.
const Route* FindRoute(std::string_view path);

// Seasons follow each other without an end. Each has a number of its own.

inline constexpr int64_t kSeasonMs = 14 * kDayMs;
int SeasonAt(int64_t time);
int64_t SeasonStart(int season);

/// Ends the player's old season when a new one has begun. What was won in it and not claimed is given then.
void BeginSeason(Call& call);
/// Adds points on the season's path.
void AddSeasonPoints(Call& call, int points);

// Ads

enum class AdPlace { Camp, Chest, Victory };
/// Counts an ad that was watched; refuses one too many in a day or too soon.
void CountAd(Call& call, AdPlace place);

/// Gives the chest slot that is next in line keys from a battle.
void AddKeys(Call& call, int keys);
Ref<Brindlemark::Data::GachaSlotDataObject> NewChestSlot(const Call& call, int number);

/// Changes the rating, and with it rank and unlocked units.
void ChangeRating(Call& call, int change);
/// 1 for the best player there is.
int LeaderboardPosition(const Call& call);

}  // namespace Backend
