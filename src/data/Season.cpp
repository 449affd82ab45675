#include "data/Season.h"

#include "data/Gacha.h"
#include "data/Members.h"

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
RECORD_MEMBERS(PreviousSeasonRewards, DataObject, eraName, seasonPass, claimedGachas, leagueGachas,
               powerstoneCompensationGold)
RECORD_MEMBERS(SeasonRecord, DataObject, mmr, pos, percentile)
RECORD_MEMBERS(PlayerSeasonData, DataObject, currentSeason, seasonPass)

}  // namespace Brindlemark::Data
