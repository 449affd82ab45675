#include "data/Quests.h"

#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* PlayerQuestDataObject::ClaimTierReward(int tier, HttpCallback okCallback,
                                              std::string_view questName) const {
    return GET(EndpointURL(ServerUrls::CLAIM_TIER_REWARD, {{"tier", tier}, {"name", questName}}),
               std::move(okCallback), {.tag = "resource", .queueTags = {"resource"}});
}

HttpC* PlayerQuestDataObject::UpdateQuest(HttpCallback okCallback, std::string_view questName) const {
    return GET(EndpointURL(ServerUrls::UPDATE_QUEST, {{"questName", questName}, {"amount", currentAmount}}),
               std::move(okCallback));
}

HttpC* PlayerQuestDataObject::UpdateStreak(HttpCallback okCallback, HttpCallback failCallback) {
    return GET(EndpointURL(ServerUrls::UPDATE_STREAK), std::move(okCallback),
               {.failCallback = std::move(failCallback)});
}

HttpC* AchievementDataObject::Send(HttpCallback okCallback) const {
    return POST(EndpointURL(ServerUrls::UPDATE_ACHIEVEMENTS), ToBSON(), std::move(okCallback));
}

}  // namespace Brindlemark::Data
