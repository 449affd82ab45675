#include "meta/events/SkirmishBattleState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/UISkirmishBattleState.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/Answered.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Data::SkirmishMatchDataObject;

void SkirmishBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                    const SkirmishChallenge& challenge) {
    BattleState::Construct(shared, lobby, rightSlide);
    m_challenge = challenge;
    if (!m_challenge.event) m_challenge.event = EventConfigDataLoader::Skirmish();
}

UIBattleState* SkirmishBattleState::CreateMenu() {
    auto* menu = New<UISkirmishBattleState>(this, m_challenge.wave, m_challenge.day);
    menu->CreateSkirmishEnterUI();
    return menu;
}

Data::SkirmishEventDataObject* SkirmishBattleState::Event() const {
    Data::SkirmishEventDataObject* now = EventConfigDataLoader::Skirmish();
    const bool hasEnded = m_challenge.event && (!now || now->identifier != m_challenge.event->identifier);
    return hasEnded ? m_challenge.event.Get() : now;
}

int SkirmishBattleState::EventNumber() {
    const Data::SkirmishEventDataObject* event = EventConfigDataLoader::Skirmish();
    return event ? event->identifier + 1 : 1;
}

UISkirmishBattleState& SkirmishBattleState::Menu() const {
    return static_cast<UISkirmishBattleState&>(*m_menu);
}

bool SkirmishBattleState::IsFighting() const {
    return m_ended ? m_won && !IsLastWave() : m_challenge.wave > 0 || BattleState::IsFighting();
}

// --- The opponent

void SkirmishBattleState::SearchOpponent() {
    constexpr double kShortest = 0.8;  // the player reads which wave it is
    TimerS::CallLater(m_stateEntity, "search", kShortest, {this, [this] {
                                                               m_hasSearched = true;
                                                               ShowWave();
                                                           }});
    if (m_challenge.opponents) return;
    const auto found = [this](HttpC* c) {
        if (IsRetired()) return;
        const Ref<SkirmishMatchDataObject> answer = Corbeline::AnswerOf<SkirmishMatchDataObject>(c);
        if (!answer || answer->levels.size() < WAVES) return Corbeline::GenericFailureCallback(c);
        m_challenge.opponents = answer;
        ShowWave();
    };
    SkirmishMatchDataObject::GetSkirmish(
        m_challenge.day, ArmiesFor(GameMode::SKIRMISH),
        Answered(this, {this, found}, {this, [this](const Any&) { Refused(); }}));
}

void SkirmishBattleState::ShowWave() {
    if (!m_hasSearched || !m_challenge.opponents) return;
    auto* profile = New<Data::PlayerProfileData>();
    profile->name = I18n::Translate("skirmish");
    profile->titleUpgradeLevel = m_challenge.day + 1;
    profile->rank = m_challenge.wave + 1;
    m_matchData = New<Data::MatchStartDataObject>();
    TakeOpponent(m_challenge.opponents->levels[static_cast<size_t>(m_challenge.wave)], profile);
}

void SkirmishBattleState::CreateOpponentLevel() {
    const auto* army = static_cast<const Data::SkirmishLevelData*>(m_opponentLevelData.Get());
    m_opponentLevel->BoostUnitsInList(army->rank, m_opponentLevel->GetSortedUnitListFromCurrentLayer(true));
    BattleState::CreateOpponentLevel();
}

/// Its day or the whole event has passed.
void SkirmishBattleState::Refused() {
    if (IsRetired()) return;
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_menu, "skirmish_is_over");
    CallExitAction();
}

// --- The result

void SkirmishBattleState::SendResults() {
    RemoveAction(Actions::BACK);
    m_won = !m_surrender && GetEndResult() == EndResult::Victory;
    if (m_won && IsLastWave())
        SkirmishMatchDataObject::Complete(m_challenge.day, m_amountOfEnemyUnitsThatHaveDied,
                                          Answered(this, {this, &SkirmishBattleState::ResultSendOk},
                                                   {this, [this](const Any&) { Refused(); }}));
    else if (!m_surrender)
        SkirmishMatchDataObject::SendResultForIndividualSkirmishBattleThatDidNotResultInWinningTheWholeEvent(
            m_challenge.day, m_amountOfEnemyUnitsThatHaveDied, {});
    Metrics::SendSkirmishEventMatchWon(m_won, m_challenge.day + 1, EventNumber(), m_challenge.wave + 1,
                                       m_playerData->rank, m_challenge.opponents->matchId);
    constexpr int kFirstTrack = 6;
    if (m_won && !Settings::muteMusic) {
        SoundManager::StopMusic();
        SoundManager::PlayMusic(static_cast<float>(kFirstTrack + m_challenge.wave));
    }
}

void SkirmishBattleState::ResultSendOk(HttpC* c) {
    const Ref<Data::ClaimedPlayerGachaData> answer = Corbeline::AnswerOf<Data::ClaimedPlayerGachaData>(c);
    if (!answer) return Corbeline::GenericFailureCallback(c);
    if (answer->player) m_inventory->m_questManager->SetUpdatedQuestDatas(answer->player->quests, true);
    m_inventory->TakeRewards(answer->resources);
    if (IsRetired()) return;
    m_rewards = answer;
    Menu().SetBattleRewards(answer);
}

void SkirmishBattleState::CreateResultUI() {
    Menu().CreateSkirmishResultUI(m_won);
}

void SkirmishBattleState::ResultsSeen() {
    s_wasLost = !m_won;
    if (!m_won) return CallExitAction();
    if (!IsLastWave())
        return m_parentBasestate->m_modeBattles->BeginWave(
            {m_challenge.day, m_challenge.wave + 1, m_challenge.opponents, m_challenge.event});
    if (auto* event = Event()) event->completedChallenges.push_back(m_challenge.day);
    GachaState::Show(this, m_rewards->claimedGachas, {this, &SkirmishBattleState::CallExitAction});
}

void SkirmishBattleState::CallExitAction() {
    EventConfigDataLoader::GetNewData();
    m_parentBasestate->GoHome(GameMode::SKIRMISH);
}

}  // namespace Brindlemark
