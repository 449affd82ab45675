#include "backend/endpoints/Ads.h"

#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "data/Ads.h"
#include "data/Quests.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

/// What was won, as the game shows it after an ad.
std::vector<Ref<AdRewardDataObject>> ToAdRewards(const ClaimedGachaData& won) {
    std::vector<Ref<AdRewardDataObject>> rewards;
    const auto add = [&rewards](const std::string& category, const std::string& name, int amount) {
        AdRewardDataObject* reward = New<AdRewardDataObject>();
        reward->category = category;
        reward->name = name;
        reward->amount = amount;
        rewards.emplace_back(reward);
    };
    for (const Ref<GenericItemData>& item : won.addedResources)
        add(item->category, item->name, item->amount);
    return rewards;
}

const DataObject* WatchAd(Call& call) {
    AdSequenceDataObject& sequence = *call.Player().adSequence;
    Demand(sequence.index >= 0 && sequence.index < static_cast<int>(sequence.rewards.size()));
    const int64_t last = sequence.lastActivity.ToUnixMilliseconds();
    Demand(sequence.index == 0 || call.now >= last + sequence.intervalSeconds * 1000LL);

    const AdRewardDataObject& reward = *sequence.rewards[static_cast<size_t>(sequence.index)];
    ClaimedGachaData* given = New<ClaimedGachaData>();
    const bool isChest = !reward.gachaId.empty();
    Give(call,
         *NewItem(isChest ? "gacha" : reward.category, isChest ? reward.gachaId : reward.name, reward.amount),
         *given);
    if (isChest) CountForQuests(call, QuestDataObject::QUEST_OPEN_CAMP_WAGON, std::max(reward.amount, 1));

    sequence.lastActivity = DateTime::FromUnixMilliseconds(call.now);
    if (sequence.index++ == 0) sequence.firstActivity = sequence.lastActivity;
    AdWatchedResult* result = New<AdWatchedResult>();
    result->ok = true;
    result->activeAdSequence = &sequence;
    result->givenReward = ToAdRewards(*given);
    result->resources = &call.Resources();
    return result;
}

const DataObject* ResetSequence(Call& call) {
    Ref<AdSequenceDataObject>& sequence = call.Player().adSequence;
    const int64_t first = sequence->firstActivity.ToUnixMilliseconds();
    if (sequence->index > 0 &&
        call.now >= first + call.Definitions().adConfig->adCampAdCartResetTimer * 1000LL)
        sequence = call.game.newPlayer->adSequence->DeepCopy<AdSequenceDataObject>();
    return sequence.Get();
}

constexpr Route kAdEndpoints[] = {
    {"/v1/ads/adWatched", &WatchAd},
    {"/v1/ads/sequence", &ResetSequence},
};

}  // namespace

void CountAd(Call& call, AdPlace place) {
    const AdPlacementDataObject& rules = *call.Player().configAdPlacement;
    PlayerAdPlacementConfig& player = *call.Player().playerAdPlacement;
    struct Row {
        int limit, pauseMinutes;
        DateTime& last;
        int& count;
    };
    const Row rows[] = {{rules.goldCoinsDailyAvailability, rules.goldCoinsCoolDownTimer,
                         player.lastCoinsClaimed, player.coinsIndex},
                        {rules.wagonHurryUpDailyAvailability, rules.wagonHurryUpCoolDownTimer,
                         player.lastWagonHurryClaimed, player.wagonHurryIndex},
                        {rules.victoryRewardsDailyAvailability, rules.victoryRewardsCoolDownTimer,
                         player.lastVictoryClaimed, player.victoryIndex}};
    const Row& row = rows[static_cast<int>(place)];

    const int64_t last = row.last.ToUnixMilliseconds();
    const bool isFirstToday = last / kDayMs != call.now / kDayMs;
    if (isFirstToday) row.count = 0;
    Demand(row.count < row.limit - 1 && (isFirstToday || call.now >= last + row.pauseMinutes * kMinuteMs));
    ++row.count;
    row.last = DateTime::FromUnixMilliseconds(call.now);
}

const std::span<const Route> kAdRoutes = kAdEndpoints;

}  // namespace Backend
