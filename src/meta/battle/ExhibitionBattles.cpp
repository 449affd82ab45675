#include "meta/battle/ExhibitionBattles.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/RealTime.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundScroller.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

// --- Exhibitions

/// Their commanders stay away.
static Data::LevelData* ArmyOf(const OpponentData& side) {
    Data::LevelData* army = side.level->ToLevelData();
    army->commander = nullptr;
    return army;
}

void ExhibitionBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                      const Ref<ExhibitionBattleDataObject>& armies) {
    WatchedBattleState::Construct(shared, lobby, rightSlide);
    m_armies = armies;
    m_leftPlayer = Data::PlayerData::FromPlayerProfileData(*armies->left->profile);
    m_leftPlayer->resources = New<Data::PlayerResources>();
    m_opponentProfile = armies->right->profile;
}

void ExhibitionBattleState::Unlink() {
    WatchedBattleState::Unlink();
    m_armies = nullptr;
    m_leftPlayer = nullptr;
}

void ExhibitionBattleState::Enter() {
    m_parentBasestate->ShowArmyOf(ArmyOf(*m_armies->left), m_leftPlayer->rank);
    m_currentLevel = m_parentBasestate->m_currentLevel;
    m_currentLevelData = m_parentBasestate->m_currentLevelData;
    m_playerData = m_leftPlayer;
    WatchedBattleState::Enter();
}

/// The player has logged in again, but it is still others who fight.
void ExhibitionBattleState::StateDataUpdated() {
    m_playerData = m_leftPlayer;
}

void ExhibitionBattleState::PackPlayerArmy(bool isLast) {
    PackUnits(*m_currentLevel, *m_currentLevelData, GetPlayerRank(), 0, isLast);
}

void ExhibitionBattleState::SearchOpponent() {
    m_parentBasestate->ResizeBattlefields(FieldRank(), {this, [this] {
                                                            if (!IsRetired())
                                                                TakeOpponent(ArmyOf(*m_armies->right),
                                                                             m_armies->right->profile);
                                                        }});
}

void ExhibitionBattleState::CreateOpponentLevel() {
    const BackgroundManager& strips = *m_parentBasestate->m_backgroundManager;
    PutOntoStrip(m_stateEntity, *m_currentLevel, strips.m_leftSlideTC,
                 strips.GetPresetArmyLocalPositionY(strips.CurrentArmyIndex()));
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_PREPARE_PLAYER_SLIDE_BG,
                                 std::string(m_currentLevelData->slide.Value()));
    WatchedBattleState::CreateOpponentLevel();
}

/// Both strips are at rest.
void ExhibitionBattleState::ScrollFinished() {
    for (const Ref<UnitGroup>& group : GroupsOf(m_currentLevel))
        if (group->m_TC->parent) TransformS::UnparentComponent(group->m_TC, true);
    WatchedBattleState::ScrollFinished();
}

// --- Friendly matches

void FriendlyMatchBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                         const std::string& opponentId) {
    WatchedBattleState::Construct(shared, lobby, rightSlide);
    m_opponentId = opponentId;
}

void FriendlyMatchBattleState::SearchOpponent() {
    FriendlyMatchServerRequests::RequestAFriendlyMatchFromServer(
        m_opponentId,
        {.ok = {this, &FriendlyMatchBattleState::Found}, .error = {this, [this](const Any&) { Refused(); }}});
}

void FriendlyMatchBattleState::Found(HttpC* c) {
    if (IsRetired()) return;
    const Ref<FriendlyMatchRequestResponse> answer = Corbeline::AnswerOf<FriendlyMatchRequestResponse>(c);
    if (!answer || !answer->opponent || !answer->opponent->IsWhole()) return Refused();
    m_opponentProfile = answer->opponent->profile;
    m_parentBasestate->ResizeBattlefields(FieldRank(), {this, [this, opponent = answer->opponent] {
                                                            if (!IsRetired())
                                                                TakeOpponent(opponent->level->ToLevelData(),
                                                                             opponent->profile);
                                                        }});
}

/// There is no such player any more, for example.
void FriendlyMatchBattleState::Refused() {
    if (IsRetired()) return;
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_menu, "friendly_match_opponent_is_gone");
    CallExitAction();
}

}  // namespace Brindlemark
