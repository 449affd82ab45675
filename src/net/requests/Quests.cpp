/*
 * Sends claims of quest rewards and reports progress on quests and achievements. Claims in a
 * period find their endpoint by the period's place in QUEST_PERIODS and share their queueing with
 * the refresh of quests through AskForQuests. Progress reports carry no queue tags.
 */
#include "data/Quests.h"

#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

// --- Of a day, a week or a season

/// In the periods' order.
constexpr struct {
    // A new period needs a row here at the same position as in QUEST_PERIODS.
    std::string_view quest, chest;
} kClaims[] = {
    {ServerUrls::CLAIM_DAILY_QUEST, ServerUrls::CLAIM_DAILY_QUEST_CHEST},
    {ServerUrls::CLAIM_WEEKLY_QUEST, ServerUrls::CLAIM_WEEKLY_QUEST_CHEST},
    {ServerUrls::CLAIM_SEASONAL_QUEST, ServerUrls::CLAIM_SEASONAL_QUEST_CHEST},
};

static HttpC* AskForQuests(URL* url, const RequestCallbacks& callbacks) {
    // Its own tag is among those it waits for, so claims follow one another and a refresh comes
    // after earlier claims.
    return GET(url, callbacks.ok, FailuresOf(callbacks, "resource", {"raid", "gacha", "resource"}));
}

HttpC* QuestPeriod::ClaimQuest(std::string_view quest, const RequestCallbacks& callbacks) const {
    // The subtraction gives the period's index: the second element yields 1 and so the weekly row.
    // It holds just for elements of QUEST_PERIODS itself; a copy of one would give a meaningless
    // index.
    return AskForQuests(EndpointURL(kClaims[this - QUEST_PERIODS].quest, {{"id", quest}}), callbacks);
}

HttpC* QuestPeriod::ClaimChest(int index, const RequestCallbacks& callbacks) const {
    return AskForQuests(EndpointURL(kClaims[this - QUEST_PERIODS].chest, {{"index", index}}), callbacks);
}

HttpC* FetchAllQuestsFromServerAgainResponse::GetFromServer(const RequestCallbacks& callbacks) {
    return AskForQuests(EndpointURL(ServerUrls::REFRESH_DAILY_WEEKLY_QUESTS), callbacks);
}

// --- Achievements

HttpC* PlayerQuestDataObject::ClaimTierReward(int tier, const RequestCallbacks& callbacks,
                                              std::string_view questName) const {
    // Waits for "resource" alone, not for raids or gacha.
    return GET(EndpointURL(ServerUrls::CLAIM_TIER_REWARD, {{"tier", tier}, {"name", questName}}),
               callbacks.ok, FailuresOf(callbacks, "resource", {"resource"}));
}

/// No battle is given up for a count: the next request tells the whole amount again.
HttpC* PlayerQuestDataObject::UpdateQuest(HttpCallback okCallback, std::string_view questName,
                                          HttpCallback failCallback) const {
    // With currentAmount at 3 and later at 5, the requests carry 3 and 5, not 3 and 2. The empty
    // error callback keeps an error silent.
    return GET(EndpointURL(ServerUrls::UPDATE_QUEST, {{"questName", questName}, {"amount", currentAmount}}),
               std::move(okCallback), {.failCallback = std::move(failCallback), .errorCallback = +[] {}});
}

HttpC* PlayerQuestDataObject::UpdateStreak(HttpCallback okCallback, HttpCallback failCallback) {
    return GET(EndpointURL(ServerUrls::UPDATE_STREAK), std::move(okCallback),
               {.failCallback = std::move(failCallback)});
}

HttpC* AchievementDataObject::Send(HttpCallback okCallback) const {
    // The whole object is the body, so progress must be stored in it before sending.
    return POST(EndpointURL(ServerUrls::UPDATE_ACHIEVEMENTS), ToBSON(), std::move(okCallback));
}

}  // namespace Brindlemark::Data
