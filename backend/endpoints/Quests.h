#pragma once

#include "backend/core/Call.h"

namespace Brindlemark::Data {
struct QuestPeriod;
}

namespace Backend {

/// Of the day, week or season that runs at that time. Events and the shop's goods begin anew with them.
int64_t EndOf(const Brindlemark::Data::QuestPeriod& period, int64_t time);
/// Begins those of the day, the week and the season when the last ones have ended.
void BeginQuestPeriods(Call& call);
/// Counts what the player did, by what quests say in `logic`.
void CountForQuests(Call& call, std::string_view logic, int amount = 1);
void CountForAchievement(Call& call, std::string_view name, int amount = 1);
/// Counts a battle and the enemies that died in it, for which there is only the game's word.
void CountKills(Call& call, int enemies);

}  // namespace Backend
