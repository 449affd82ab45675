#include "meta/battle/RankedMatch.h"

#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Commanders.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Season.h"
#include "data/Units.h"
#include "framework/EventS.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/field/Lobby.h"
#include "meta/field/SlideData.h"
#include "meta/news/ReviewState.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/PlayerBanner.h"
#include "net/Metrics.h"
#include "net/Requests.h"

namespace Brindlemark {

using Data::MatchResponseDataObject, Data::MatchStartDataObject;

// --- The opponent

void RankedMatch::Search() {
    if (!m_battle.m_matchData) m_battle.m_matchData = New<MatchStartDataObject>();
    m_battle.m_matchData->m_autoRolling = m_battle.m_isAutoRolled;
    m_battle.m_matchData->currentClientClan =
        m_battle.m_playerData->team ? m_battle.m_playerData->team->teamId : std::string();
    m_battle.m_matchData->GetRankedMatchmaking({&m_battle, &BattleState::SearchOpponentOk},
                                               ShopDataManager::IsShopDataAvailable());
}

void RankedMatch::TakeOpponent(HttpC* c) {
    const Ref<MatchStartDataObject> answer = Corbeline::AnswerOf<MatchStartDataObject>(c);
    if (answer && answer->totalMana) {
        m_battle.m_playerData->resources->mana = *answer->totalMana;
        m_battle.m_inventory->ResourcesSync();
        m_battle.m_abilityManager->TakeMana(*answer->totalMana);
    }
    if (answer && (answer->rollOffer || answer->targetedOffer)) return ShowFoundOffer(*answer);
    if (!answer || !answer->match || !answer->match->opponentArmy)
        return Corbeline::GenericFailureCallback(c);
    m_battle.m_matchData = answer;
    Data::MatchDataObject& match = *answer->match;
    match.playerRP = m_battle.m_playerData->rankPoints;
    match.playerRating = m_battle.m_playerData->mmr;
    match.playerRank = m_battle.m_playerData->rank;

    const Ref<Data::ClanUpdateDataObject> news = Corbeline::AnswerOf<Data::ClanUpdateDataObject>(c);
    if (news && news->clanUpdate) {
        m_battle.m_playerData->UpdateClan(*news);
        EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
    }
    m_battle.TakeOpponent(match);
}

/// In place of an opponent. Afterwards the player is in the lobby again.
void RankedMatch::ShowFoundOffer(const MatchStartDataObject& found) {
    if (m_battle.m_isAutoRolled) {  // only battles cost one
        ++m_battle.m_playerData->resources->autoRolls;
        m_battle.m_inventory->ResourcesSync();
    }
    m_battle.m_menu->RemoveLoadingIcon();
    m_battle.m_menu->TweenBannersOut();
    m_battle.m_abilityManager->TweenOutAbilityPanel(0, 0.15f);
    const bool isTargeted = !found.rollOffer;
    m_battle.m_foundOffer = m_battle.m_parentBasestate->MakeFoundOffer(
        &m_battle, isTargeted ? found.targetedOffer : found.rollOffer, isTargeted);
    m_battle.m_subStateMachine->ChangeStateImmediately(m_battle.m_foundOffer.Get());
}

// --- The result

void RankedMatch::SendResult() {
    using Result = Data::MatchDataObject::Result;
    Data::MatchDataObject& match = *m_battle.m_matchData->match;
    using EndResult = BattleState::EndResult;
    const EndResult end = m_battle.GetEndResult();
    match.SetResult(m_battle.m_surrender        ? Result::Surrendered
                    : end == EndResult::Draw    ? Result::Draw
                    : end == EndResult::Victory ? Result::Won
                                                : Result::Lost);
    match.opponentId = match.opponentArmy->playerId;
    match.usedMana = m_battle.m_abilityManager->UsedMana();
    match.abilityMetrics = m_battle.m_abilityManager->m_abilityMetricData;
    match.enemiesKilled = m_battle.m_amountOfEnemyUnitsThatHaveDied;
    m_battle.m_matchData->ranked = true;
    m_battle.m_matchData->SendToServer({&m_battle, &BattleState::ResultSendOk});
}

void RankedMatch::TakeResult(HttpC* c) {
    const Ref<MatchResponseDataObject> answer = Corbeline::AnswerOf<MatchResponseDataObject>(c);
    if (!answer) return Corbeline::GenericFailureCallback(c);
    const bool isWon = answer->result == "win";
    const int wins = isWon ? Settings::winCount + 1 : 0;
    constexpr int kStreak = 3;
    const bool isStreak = wins == kStreak;
    Settings::winCount = isStreak ? 0 : wins;
    Settings::streakCount = isWon ? Settings::streakCount + isStreak : 0;
    // The game has started anew meanwhile, and knows from the server what the battle has brought.
    if (m_battle.IsRetired()) return;
    if (m_battle.m_debug) return m_battle.CallExitAction();
    m_battle.m_matchResultData = answer;
    Metrics::SendBattlesWon(answer->wins);
    QuestManager& quests = *m_battle.m_inventory->m_questManager;
    if (isWon && answer->winStreak > 0 && answer->winStreak % kStreak == 0)
        quests.ProgressQuest("streakster");
    quests.SendToServer();
    quests.SetUpdatedQuestDatas(answer->quests, true);
    CheckRankupProgress(answer->newPlayerRating);
    CheckLeagueRankupProgress(answer->newPlayerRating);
    *RequestReviewState::s_isDue |= answer->showRequestForReview;
    UpdatePlayerData();
}

void RankedMatch::CheckRankupProgress(int newRating) {
    const int oldRating = m_battle.m_playerData->mmr;
    const RankThresholdDataObject* from = RankLadders::GetNextThreshold(oldRating);
    const RankThresholdDataObject* to = RankLadders::GetNextThreshold(newRating);
    const int rank = RankLadders::GetRankAtMmr(newRating);
    m_battle.m_rankedUp = to ? rank > RankLadders::GetRankAtMmr(oldRating) : from && from->rank;
    m_battle.m_newTopCardThresholdReached =
        !m_battle.m_rankedUp && from != to && newRating > m_battle.m_playerData->CalculateTopMmr();
    // New ranks have events and offers of their own, and some ratings too.
    if (m_battle.m_rankedUp || m_battle.m_newTopCardThresholdReached)
        ShopDataManager::InvalidateShopDataExpirationDate();
    if (!m_battle.m_rankedUp) return;
    EventConfigDataLoader::GetNewData();
    SlideDataManager::PlayerRankedUp(rank);
    Metrics::SendRankUp(rank);
}

/// Each league is celebrated once.
void RankedMatch::CheckLeagueRankupProgress(int newRating) {
    const int league = RankLadders::GetLeagueAtMmr(newRating);
    const auto reached = static_cast<FtueSteps>(static_cast<int>(FtueSteps::leagueReachedStart) + league);
    FtueManager& lessons = *GameManager::m_ftueManager;
    m_battle.m_rankedUpLeague = league > RankLadders::GetLeagueAtMmr(m_battle.m_playerData->mmr) &&
                                !lessons.FtueStepIsFinished(reached);
    if (!m_battle.m_rankedUpLeague) return;
    lessons.SetFtueStepFinished(m_battle.m_playerData, reached);
    EventConfigDataLoader::GetNewData();
    ShopDataManager::InvalidateShopDataExpirationDate();
    Metrics::SendLeagueUp(league);
}

void RankedMatch::UpdatePlayerData() {
    const MatchResponseDataObject& result = *m_battle.m_matchResultData;
    Data::PlayerData& player = *m_battle.m_playerData;
    if (result.saga) player.saga = result.saga;
    if (player.unlocks) player.unlocks->unitGroups = result.unitUnlocks;
    player.rank = RankLadders::GetRankAtMmr(result.newPlayerRating);
    player.mmr = result.newPlayerRating;
    player.leaderBoardPos = result.position;
    player.UpdateRankPointsAndSendEventForThat(result.playerSeasonXp);
    player.UpdateLocalSeasonRecord(result.newPlayerRating, result.position);
    player.UpdateLocalTopSeason(result.newPlayerRating, result.position);
    player.slidingWinRate = result.winRate;
    player.wins = result.wins;
    player.losses = result.losses;
    player.winStreak = result.winStreak;
    player.bestWinStreak = result.bestWinStreak;
    player.spinWinRatio = result.spinWinRatio;
    player.goldPoolLeft = result.goldPoolLeft;
    CountKeys();
    m_battle.m_inventory->m_gachaSlots->SetUpdatedGachaSlotDatas(result.gachaSlots);
    if (result.seasonRewardIndex) player.seasonPathIndex = *result.seasonRewardIndex;
    player.claimedSeasonPathRewards = result.claimedSeasonRewards;
    if (CommanderSlotConfig* commander = player.resources->GetActiveCommander())
        commander->commanderXP += result.commanderXPGain;
    player.resources->bonusRP = result.bonusXpLeft;
    if (!m_battle.m_surrender && GameManager::ShowMana(player))
        m_battle.m_manaWon =
            result.totalMana - (player.resources->mana - m_battle.m_matchData->match->usedMana);
    player.resources->mana = result.totalMana;
    m_battle.m_inventory->Gain(Data::PlayerResources::RESOURCE_GOLD, result.battleGoldGain);
    m_battle.m_maxArmyPower->SetCurrentValue(Economy::MaxArmyCost(player));
    m_battle.m_inventory->ResourcesSync();
}

void RankedMatch::CountKeys() {
    if (m_battle.m_surrender || m_battle.m_playerData->rank < 1 ||
        m_battle.m_matchResultData->gachaSlots.empty())
        return;
    m_battle.m_keysWon = 0;
    for (const Ref<Data::GachaSlotDataObject>& now : m_battle.m_matchResultData->gachaSlots)
        for (const Ref<GachaSlot>& slot : m_battle.m_inventory->m_gachaSlots->m_gachaSlots)
            if (slot->m_slotData->slotNumber == now->slotNumber)
                *m_battle.m_keysWon += now->keys - slot->m_slotData->keys;
}

}  // namespace Brindlemark
