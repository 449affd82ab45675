#include "meta/battle/FtueBattleState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/modes/TutorialHandicap.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Match.h"
#include "data/RealTime.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/battle/UIBattleState.h"
#include "net/Metrics.h"

namespace Brindlemark {

using enum FtueSteps;

namespace {

/// In their order, each with the lesson that it ends.
struct {
    FtueSteps end;
    const char* metric;
} constexpr kBattles[] = {
    {firstBattleEnd, "FTUE_first_battle_start"},     {secondBattleEnd, "FTUE_second_battle_start"},
    {thirdBattleEnd, "FTUE_third_battle_start"},     {fourthBattleEnd, "FTUE_fourth_battle_start"},
    {fifthBattleEnd, "FTUE_fifth_battle_start"},     {sixthBattleEnd, "FTUE_sixth_battle_start"},
    {seventhBattleEnd, "FTUE_seventh_battle_start"}, {eighthBattleEnd, "FTUE_eight_battle_start"},
    {ninthBattleEnd, "FTUE_ninth_battle_start"},
};

}  // namespace

int FtueBattleState::Number() const {
    constexpr int kBeforeFirstRank = 4;
    return m_army + (m_rank > 0 ? kBeforeFirstRank : 0);
}

void FtueBattleState::SearchOpponent() {
    m_army = GameManager::m_ftueManager->GetFtueArmyIndex();
    m_rank = m_playerData->rank;
    Metrics::SendFTUEMetricEvent(kBattles[Number()].metric);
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
    constexpr double kLook = 0.8;  // at an army that beginners have never seen
    const double now = Main::m_gameplayTimeSinceAppStart;
    if (!m_landedAt) m_landedAt = now;
    return !GameManager::m_ftueManager->NextFtueStepIsThis(spinIntroduction) && now - *m_landedAt >= kLook;
}

void FtueBattleState::StartBattle() {
    if (m_rank == 0) GiveHandicap(GroupsOf(m_opponentLevel), m_army);
    BattleState::StartBattle();
}

void FtueBattleState::CreateSurrenderButton() {
    if (GameManager::m_ftueManager->AbleToSurrender()) BattleState::CreateSurrenderButton();
}

void FtueBattleState::SendResults() {
    RemoveAction(Actions::BACK);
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
    GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, kBattles[Number()].end);
}

}  // namespace Brindlemark
