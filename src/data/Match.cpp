#include "data/Match.h"

#include "base/Crypto.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Saga.h"
#include "data/Shop.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(AbilityMetricData, DataObject, abilityId, useCount, manaUsed)
RECORD_MEMBERS(MatchDataObject, DataObject, NotWritten(opponentProfile), id, NotWritten(opponentArmy),
               elixirs, opponentId, playerRating, playerRank, position, playerValue, opponentValue, ftueStep,
               usedMana, abilityMetrics, NotWritten(m_autoRolling), NotWritten(playerRP), currentClientClan,
               enemiesKilled)
RECORD_MEMBERS(LeftBattleDataObject, DataObject, opponent, ratingLoss)
RECORD_MEMBERS(MatchStartDataObject, DataObject, match, rollOffer, targetedOffer, ranked,
               NotWritten(m_autoRolling), currentClientClan, totalMana)
RECORD_MEMBERS(SagaMatchStartDataObject, MatchStartDataObject, level)
RECORD_MEMBERS(MatchResponseDataObject, DataObject, position, newPlayerRating, winRate, battleGoldGain,
               goldPoolLeft, totalMana, showRequestForReview, gachaSlots, quests, unitUnlocks, result,
               seasonPathReward, sagaRewards, saga, playerSeasonXp, seasonXpGain, bonusXpGain, bonusXpLeft,
               seasonRewardIndex, claimedSeasonRewards, wins, losses, winStreak, bestWinStreak, spinWinRatio,
               commanderXPGain)
RECORD_MEMBERS(SagaMatchResultData, MatchResponseDataObject, sagaOffers)
RECORD_MEMBERS(PlayerResourcesDataObject, DataObject, resources, playerEnergyModel)

void MatchDataObject::SetResult(Result result) {
    const char *player = "1", *opponent = "0";
    if (result == Result::Lost) player = "0";
    if (result == Result::Surrendered) player = "-1";
    if (result == Result::Lost || result == Result::Draw) opponent = "1";
    playerValue = Sha256Hex(id.Value() + player);
    opponentValue = Sha256Hex(id.Value() + opponent);
}

}  // namespace Brindlemark::Data
