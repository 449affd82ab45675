#pragma once

namespace Brindlemark {

/// What badges hear of quests, wherever they are.
struct QuestEvents {
    static constexpr const char *SOURCE = "DailyListingEventSource", *CHEST_CLAIMED = "QuestChestClaimed";
    /// The lobby's action that shows them.
    static constexpr const char* ACTION_OPEN = "ENTER_QUEST_STATE";
};

}  // namespace Brindlemark
