/*
 * Pairs each `logic` word of a quest with the place where the quest is done, as one table fixed at
 * compile time. Several words share a place, so a word leads to one place, but a place does not
 * lead back to one word.
 */
#pragma once

#include "data/Quests.h"

namespace Brindlemark::Data {

/// Where quests are done, and where their "GO" leads.
enum class QuestPlace {
    // The first value is 0, so an empty QuestDeed{} reads as Ranked; there is no value for
    // "nowhere".
    Ranked,
    Saga,
    Skirmish,
    Hunt,
    ClanRaid,
    WorldRaid,
    Offers,
    Chests,
    Clan,
    Units,
    Artifacts
};

/// All that a quest's `logic` can say. The server counts each with CountForQuests().
struct QuestDeed {
    // Only a view: the text belongs to the QuestDataObject constant that the row names.
    std::string_view logic;
    QuestPlace place;
};
// The size follows from the rows, which stand in the order of QuestPlace. A `logic` without a row
// has no place, and a search has to handle that itself.
inline constexpr QuestDeed QUEST_DEEDS[] = {
    {QuestDataObject::QUEST_WIN_PVP_MATCH, QuestPlace::Ranked},
    {QuestDataObject::QUEST_KILL_ENEMY_UNITS, QuestPlace::Ranked},
    {QuestDataObject::QUEST_OPEN_CAMP_WAGON, QuestPlace::Ranked},
    {QuestDataObject::QUEST_SEASON_PATH_PROGRESS, QuestPlace::Ranked},
    {QuestDataObject::QUEST_EARN_SEASON_EXP, QuestPlace::Ranked},
    {QuestDataObject::QUEST_COMPLETE_SAGA_MATCH, QuestPlace::Saga},
    {QuestDataObject::QUEST_COMPLETE_EVENT_MATCH, QuestPlace::Skirmish},
    {QuestDataObject::QUEST_WIN_SKIRMISH_CHALLENGE, QuestPlace::Skirmish},
    {QuestDataObject::QUEST_COMPLETE_HUNT, QuestPlace::Hunt},
    {QuestDataObject::QUEST_USE_PORTAL_KEY, QuestPlace::ClanRaid},
    {QuestDataObject::QUEST_USE_PREMIUM_PORTAL_KEY, QuestPlace::ClanRaid},
    {QuestDataObject::QUEST_USE_ELIXIR, QuestPlace::ClanRaid},
    {QuestDataObject::QUEST_USE_ELIXIR_SEASONAL, QuestPlace::ClanRaid},
    {QuestDataObject::QUEST_USE_ETHEREAL_RATIONS, QuestPlace::WorldRaid},
    {QuestDataObject::QUEST_SEASON_PASS_USER, QuestPlace::Offers},
    {QuestDataObject::QUEST_DAILY_SPIN_WOF, QuestPlace::Offers},
    {QuestDataObject::QUEST_OPEN_ERA_WAGONS, QuestPlace::Chests},
    {QuestDataObject::COLLECT_DAILY_SHOP_WAGON, QuestPlace::Chests},
    {QuestDataObject::QUEST_REQUEST_UNITS_IN_CLAN, QuestPlace::Clan},
    {QuestDataObject::QUEST_USE_POWERSTONE, QuestPlace::Units},
    {QuestDataObject::QUEST_USE_SEASONAL_POWERSTONE, QuestPlace::Units},
    {QuestDataObject::QUEST_UPGRADE_UNIT, QuestPlace::Units},
    {QuestDataObject::QUEST_UPGRADE_ARTIFACT, QuestPlace::Artifacts},
};

}  // namespace Brindlemark::Data
