#include "meta/battle/FtueBattleState.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/modes/TutorialHandicap.h"
#include "content/I18n.h"
#include "data/Match.h"
#include "data/RealTime.h"
#include "framework/TimerS.h"
#include "meta/battle/UIBattleState.h"

namespace Brindlemark {

using enum FtueSteps;

namespace {

/// The lessons that end with the battles, in their order.
constexpr FtueSteps kEnds[] = {firstBattleEnd,   secondBattleEnd, thirdBattleEnd,
                               fourthBattleEnd,  fifthBattleEnd,  sixthBattleEnd,
                               seventhBattleEnd, eighthBattleEnd, ninthBattleEnd};

}  // namespace

int FtueBattleState::Number() const {
    constexpr int kBeforeFirstRank = 4;
    return m_army + (m_rank > 0 ? kBeforeFirstRank : 0);
}

void FtueBattleState::SearchOpponent() {
    m_army = GameManager::m_ftueManager->GetFtueArmyIndex();
    m_rank = m_playerData->rank;
    const auto found = [this](HttpC* c) {
        SearchOpponentOk(c);
        if (IsRetired() || !m_opponentProfile) return;
        const std::string number = std::to_string(Number());
        m_opponentProfile->name = I18n::Translate("ftue_opponent_name_" + number);
        m_opponentProfile->bannerBgId = "shredded-banner";
        m_opponentProfile->portraitId = "FTUE_OPPONENT_PORTRAIT_ID";
        m_opponentProfile->titleId = "FTUE_OPPONENT_TITLE" + number;
    };
    Data::MatchStartDataObject::GetFtueMatchmaking({this, found}, m_army, m_rank);
}

bool FtueBattleState::MayCountDown() const {
    return !GameManager::m_ftueManager->NextFtueStepIsThis(spinIntroduction);
}

void FtueBattleState::StartBattle() {
    if (m_rank == 0) GiveHandicap(GroupsOf(m_opponentLevel), m_army);
    BattleState::StartBattle();
}

void FtueBattleState::CreateSurrenderButton() {
    if (GameManager::m_ftueManager->AbleToSurrender()) BattleState::CreateSurrenderButton();
}

void FtueBattleState::SendResults() {
    RemoveAction("Back");
    if (m_rank > 0) HandleQuestProgressionAfterBattle();
    Data::MatchStartDataObject::SendToServerFtue({this, &FtueBattleState::ResultSendOk}, m_army, m_rank);
    m_menu->CreateLoadingIcon();
}

void FtueBattleState::ResultSendOk(HttpC* c) {
    BattleState::ResultSendOk(c);
    if (IsRetired() || !m_matchResultData) return;
    // The server isn't told who has won.
    const EndResult end = GetEndResult();
    m_matchResultData->result = end == EndResult::Victory ? "win" : end == EndResult::Draw ? "draw" : "loss";
    GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, kEnds[Number()]);
}

}  // namespace Brindlemark
