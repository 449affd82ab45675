#include "data/Player.h"

#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/Commanders.h"
#include "data/Donations.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/News.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(PlayerResources, Corbeline::PlayerResources, masteryPoints, eternite, bonusRP, autoRolls,
               premiumRations, rations, energyRations, etherealRations, mana, items, units, tomes, fragments,
               artifactFragments, artifacts, elixirs, skins, banners, brindlemarks, portraits, titles, runes,
               commanders, epochMs)
RECORD_MEMBERS(PlayerData, Corbeline::PlayerData, purchaseData, resources, unlocks, lastSeenNews,
               lastMythicShardRequest, news, ftueList, rank, rankPoints, tutorialCompleted, gachas,
               bannerBgId, portraitId, titleId, titleUpgradeLevel, gachaSlots, goldPoolLeft,
               lastGoldPileClaim, lastBRPoolClaim, lastAutoRollClaim, slidingWinRate, activeArmy,
               bonusRankPointsPool, goldPile, quests, seasonData, levels, eventLevels, adSequence,
               countryCode, pendingIapIds, totalDonations, percentile, saga, playerEnergyModel, questProgress,
               seasonRecord, topSeason, topRewardMmr, seasonPathIndex, claimedSeasonPathRewards,
               previousSeasonRewards, uiLobbyItems, configAdPlacement, playerAdPlacement,
               autoElixirExpiration, configWebshop, playerWheelOfFortune, commanderUnlockRankConfig,
               isArtifactPurchaseTooltipFeatureActive, devAccount, currentTitleRank, previousTitleRank,
               rankTitleId, NotWritten(team), NotWritten(teamData), NotWritten(raidData),
               NotWritten(globalRaidData), NotWritten(activeRaid), NotWritten(activeGRBRaid),
               NotWritten(globalRaidScore), NotWritten(teamInvites), NotWritten(kicked),
               NotWritten(fragmentRequest), NotWritten(donationLimits), NotWritten(realtimeConfig),
               configHash, claimedRankRewards, claimedLeagueRewards, nameChanged, grbTopClan)
RECORD_MEMBERS(PlayerProfileData, DataObject, playerId, name, mmr, rank, leaderBoardPos, wins, losses,
               winStreak, bestWinStreak, spinWinRatio, uiState, uiSwitchingConfig, bannerBgId, portraitId,
               titleId, percentile, titleUpgradeLevel, countryCode, locale, lastLogin, lastSpin,
               slidingWinRate, totalDonations, rankTitleId, currentTitleRank, previousTitleRank, socialIds,
               NotWritten(team), seasonRecord, topSeason)
RECORD_MEMBERS(BackupProfileData, Corbeline::BackupProfileData, rank)
RECORD_MEMBERS(ChangeAccountNameRequest, DataObject, name, gemPrice)
RECORD_MEMBERS(ChangeAccountNameRequestResponse, DataObject, player, resources, naughtyName)

}  // namespace Brindlemark::Data
