#include "meta/battle/ExhibitionBattles.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/RealTime.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/Answered.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

namespace {

/// It is neither the player's victory nor their defeat.
class UIExhibitionBattle final : public UIBattleState {
  public:
    TYPE_NAME(UIExhibitionBattle)

  protected:
    std::string ResultText(BattleFight::EndResult endResult) const override {
        if (endResult == BattleFight::EndResult::Draw) return UIBattleState::ResultText(endResult);
        const bool hasLeftWon = endResult == BattleFight::EndResult::Victory;
        const std::string& winner =
            hasLeftWon ? m_battleState->m_playerData->name : m_battleState->m_opponentProfile->name;
        return I18n::Translate("watched_battle_winner", {Engine::RichText::Escape(winner)});
    }
};

}  // namespace

// --- Exhibitions

Data::LevelData* ArmyToWatch(const OpponentData& side) {
    Data::LevelData* army = side.level->ToLevelData();
    army->commander = nullptr;
    return army;
}

Data::PlayerData* PlayerToWatch(const OpponentData& side) {
    Data::PlayerData* player = Data::PlayerData::FromPlayerProfileData(*side.profile);
    player->resources = New<Data::PlayerResources>();
    return player;
}

void PutWatchedArmyOntoStrip(BattleState& battle, const Lobby& lobby) {
    const BackgroundManager& strips = *lobby.m_backgroundManager;
    BattleState::PutOntoStrip(battle.m_stateEntity, *battle.m_currentLevel, strips.m_leftSlideTC,
                              strips.GetPresetArmyLocalPositionY(strips.CurrentArmyIndex()));
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_PREPARE_PLAYER_SLIDE_BG,
                                 std::string(battle.m_currentLevelData->slide.Value()));
}

void TakeWatchedArmyOffStrip(const BrindlemarkLevel& army) {
    for (const Ref<UnitGroup>& group : army.GetAllUnitGroups())
        if (group->m_TC->parent) TransformS::UnparentComponent(group->m_TC, true);
}

void ExhibitionBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                      const Ref<ExhibitionBattleDataObject>& armies) {
    WatchedStrangers::Construct(shared, lobby, rightSlide);
    Watch(armies->left);
    m_armies = armies;
    m_opponentProfile = armies->right->profile;
}

UIBattleState* ExhibitionBattleState::CreateMenu() {
    return New<UIExhibitionBattle>(this);
}

void ExhibitionBattleState::SearchOpponent() {
    m_parentBasestate->ResizeBattlefields(FieldRank(), {this, [this] {
                                                            if (!IsRetired())
                                                                TakeOpponent(ArmyToWatch(*m_armies->right),
                                                                             m_armies->right->profile);
                                                        }});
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
        Answered(this, {this, &FriendlyMatchBattleState::Found}, {this, [this](const Any&) { Refused(); }}));
}

void FriendlyMatchBattleState::Found(HttpC* c) {
    if (IsRetired()) return;
    const Ref<FriendlyMatchRequestResponse> answer = Corbeline::AnswerOf<FriendlyMatchRequestResponse>(c);
    if (!answer || !answer->opponent || !answer->opponent->IsWhole() ||
        !answer->opponent->level->IsValidLevelForBattle())
        return Refused();
    m_opponentProfile = answer->opponent->profile;
    m_parentBasestate->ResizeBattlefields(FieldRank(), {this, [this, opponent = answer->opponent] {
                                                            if (!IsRetired())
                                                                TakeOpponent(opponent->level->ToLevelData(),
                                                                             opponent->profile);
                                                        }});
}

/// There is no such player any more, or nobody to fight in their army.
void FriendlyMatchBattleState::Refused() {
    if (IsRetired()) return;
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_menu, "friendly_match_opponent_is_gone");
    CallExitAction();
}

}  // namespace Brindlemark
