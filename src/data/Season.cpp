/*
 * Works out what the season's records mean for a player: the time left, the points that the path
 * takes, the rank and gold behind a reward, and the results and chests to show. The countdowns
 * measure stored dates against ServerTime, so they change from call to call, while the rest
 * follows from the stored fields alone. None of these methods changes the record it is called on;
 * merged results and chest lists are built anew.
 */
#include "data/Season.h"

#include <algorithm>
#include <numeric>

#include "base/AtClamped.h"
#include "base/Numbers.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Members.h"
#include "data/Player.h"
#include "framework/ServerTime.h"

using Corbeline::ServerTime;

namespace Brindlemark {

RECORD_MEMBERS(RankThresholdDataObject, Corbeline::DataObject, checkpoint, rank, mmr, reward)
RECORD_MEMBERS(LeaguesThresholdDataObject, Corbeline::DataObject, leagueIndex, leagueName, stepIndex,
               stepTotal, mmrOffset, mmrTotal, reward)
RECORD_MEMBERS(LeagueVisualsDataObject, Corbeline::DataObject, bannerColor, currentLeagueColor,
               backgroundColor, progressbarColor, titleDecorationTintColor, titleGradientTopColor,
               titleGradientBottomColor, headerGradientTopColor, headerGradientBottomColor)
RECORD_MEMBERS(League, Corbeline::DataObject, name, index, mmr, loseMultiplier, visuals, substeps)
RECORD_MEMBERS(LeagueConfigDataObject, Corbeline::DataObject, leagues, seasonChangeLeaguePullbackAmount,
               backgroundLosingMmrThreshold, maxSubstepsCountPerLeague)

void LeagueInfos::Shutdown() {
    // Both are reset together: a time of 0 stands for shares that never came, so the emptied map
    // doesn't pass for a recent answer.
    s_shares.Clear();
    s_time = 0;
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(RankVisualsDataObject, DataObject, headerColor, backgroundColor, thresholdColor)
RECORD_MEMBERS(RankConfigDataObject, DataObject, number, armyPower, loseMultiplier, visuals, substeps)
RECORD_MEMBERS(RankMultiplierConfigDataObject, DataObject, shardMultiplierCommon, shardMultiplierMythic,
               shardMultiplierRare, goldMultiplier)
RECORD_MEMBERS(TopFiveRankedRewardConfig, DataObject, gachaNames, wagonIconNames)
RECORD_MEMBERS(RewardDataObject, DataObject, gfx, gacha, amount)
RECORD_MEMBERS(ChestTierDataObject, DataObject, tier, targetMmr, targetPosition, gfx, gacha)
RECORD_MEMBERS(SeasonConfigDataObject, DataObject, seasonNumber, rpRequirements, offseasonStepRp, startTime,
               endTime, midTime, freeRewards, premiumRewards, chestRewards, powers, leagueConfig)
RECORD_MEMBERS(EraConfigDataObject, DataObject, eraQuestName, seasonDurationMins, postSeasonRewardGacha)
RECORD_MEMBERS(SeasonPassPopupConfig, DataObject, seasonPassPopupPercentage, seasonPassPopupSteps)
RECORD_MEMBERS(SeasonChangedDataObject, DataObject, config, mmr, pos, rp, unclaimedSeasonRewards)
RECORD_MEMBERS(PreviousSeasonRewards, DataObject, season, eraName, seasonPass, claimedGachas, leagueGachas,
               powerstoneCompensationGold)
RECORD_MEMBERS(SeasonRecord, DataObject, mmr, pos, percentile)
RECORD_MEMBERS(PlayerSeasonData, DataObject, currentSeason, seasonPass, rewardRanks)

int GoldAtRank(int amount, int rank, const std::vector<double>& multipliers) {
    // The fraction is cut off, not rounded: 15 gold at a multiplier of 1.5 is 22.5 and becomes 22.
    return TruncToInt32(amount * AtClamped(multipliers, rank));
}

int PlayerSeasonData::RankOfReward(int step, bool isPremium, int now) const {
    const std::vector<int>* given = rewardRanks.Find(step);
    // False and true serve as the places 0 and 1, for the free reward and that of the pass. A step
    // whose list has just one entry thus still gives `now` for the pass.
    const size_t which = isPremium;
    return given && which < given->size() ? (*given)[which] : now;
}

int SeasonConfigDataObject::SecondsLeftToSeasonEnd() const {
    return ServerTime::SecondsLeft(endTime);
}

int SeasonConfigDataObject::SecondsLeftToSeasonChest() const {
    return ServerTime::SecondsLeft(midTime);
}

int SeasonConfigDataObject::SecondsLeftToThreshold(int /*thresholdIndex*/) const {
    return ServerTime::SecondsLeft(startTime);
}

// Adds the full length of the seasons that follow in the era to what is left of this one. Season 6
// has place 1, so two more seasons, or 2419200 seconds, are added; season 8 has place 3 and adds
// nothing. Season numbers are taken to start from 1.
int SeasonConfigDataObject::SecondsLeftToEraEnd() const {
    const int place = (seasonNumber - 1) % SEASONS_IN_AN_ERA;
    return SecondsLeftToSeasonEnd() + (SEASONS_IN_AN_ERA - 1 - place) * SECONDS_IN_A_SEASON;
}

std::vector<int> SeasonConfigDataObject::Thresholds() const {
    // The sums are written over existing elements, so the list needs its full size beforehand.
    // Requirements of 10, 20 and 30 become 10, 30 and 60.
    std::vector<int> thresholds(rpRequirements.size());
    std::partial_sum(rpRequirements.begin(), rpRequirements.end(), thresholds.begin());
    return thresholds;
}

// Equals the last of the Thresholds, or 0 without any steps. Off-season steps don't count.
int SeasonConfigDataObject::MaxRankPointsNeededToCompletePath() const {
    return std::accumulate(rpRequirements.begin(), rpRequirements.end(), 0);
}

// Without another record the caller gets this very object, not a copy, so changes to the result
// would change this record too.
SeasonRecord* SeasonRecord::GetTop(SeasonRecord* other) {
    if (!other) return this;
    auto* top = New<SeasonRecord>();
    top->mmr = std::max(mmr, other->mmr);
    top->pos = GetBetterPosition(other->pos, pos);
    return top;
}

int SeasonRecord::GetBetterPosition(int a, int b) {
    // 0 means no position and would win as the minimum, so the other one is taken: 0 and 7 give 7,
    // while 3 and 7 give 3.
    if (a == 0 || b == 0) return std::max(a, b);
    return std::min(a, b);
}

std::string SeasonRecord::GetPos() const {
    return pos != 0 ? "#" + IntText(pos) : IntText(percentile) + "%";
}

std::vector<Ref<ClaimedGachaData>> PreviousSeasonRewards::Chests() const {
    // A copy, so that calling this again doesn't add the league chests and the gold a second time.
    std::vector<Ref<ClaimedGachaData>> chests = claimedGachas;
    chests.insert(chests.end(), leagueGachas.begin(), leagueGachas.end());
    if (powerstoneCompensationGold > 0) {
        ClaimedGachaData* gold = New<ClaimedGachaData>();
        gold->addedResources.emplace_back(New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                                               std::string(PlayerResources::RESOURCE_GOLD), 0,
                                                               powerstoneCompensationGold));
        chests.emplace_back(gold);
    }
    return chests;
}

}  // namespace Brindlemark::Data
