#pragma once

#include "battle/field/BrindlemarkLevel.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/RealTime.h"
#include "meta/battle/WatchedBattleState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

// What all of them do. Commanders stay away.
Data::LevelData* ArmyToWatch(const OpponentData& side);
Data::PlayerData* PlayerToWatch(const OpponentData& side);
void PutWatchedArmyOntoStrip(BattleState& battle, const Lobby& lobby);
void TakeWatchedArmyOffStrip(const BrindlemarkLevel& army);

/// Others fight, and the player looks on: somebody's army stands where the player's stood.
template <class Battle>
class WatchedStrangers : public WatchedBattle<Battle> {
  public:
    bool IsBetweenOthers() const override { return true; }
    void Enter() override {
        this->m_parentBasestate->ShowArmyOf(ArmyToWatch(*m_left), m_leftPlayer->rank);
        this->m_currentLevel = this->m_parentBasestate->m_currentLevel;
        this->m_currentLevelData = this->m_parentBasestate->m_currentLevelData;
        this->m_playerData = m_leftPlayer;
        Battle::Enter();
        // The armies of the very first battle are nobody's.
        if (!m_leftPlayer->name.empty()) UIForegroundText::AddHint(this->m_menu, GetAnnouncement());
    }
    /// The player has logged in again, but it is still others who fight.
    void StateDataUpdated() override { this->m_playerData = m_leftPlayer; }
    void CreateOpponentLevel() override {
        PutWatchedArmyOntoStrip(*this, *this->m_parentBasestate);
        Battle::CreateOpponentLevel();
    }
    /// Both strips are at rest.
    void ScrollFinished() override {
        TakeWatchedArmyOffStrip(*this->m_currentLevel);
        Battle::ScrollFinished();
    }

  protected:
    void Watch(const Ref<OpponentData>& left) {
        m_left = left;
        m_leftPlayer = PlayerToWatch(*left);
    }
    virtual const char* GetAnnouncement() const { return "watched_battle_begins"; }
    bool AreUnitsBoosted() const override { return false; }
    void PackPlayerArmy(bool isLast) override {
        this->PackUnits(*this->m_currentLevel, *this->m_currentLevelData, this->GetPlayerRank(), 0, isLast);
    }

    Link<OpponentData> m_left{this->Self()};
    Link<Data::PlayerData> m_leftPlayer{this->Self()};
};

/// Two others meet.
class ExhibitionBattleState : public WatchedStrangers<BattleState> {
  public:
    TYPE_NAME(ExhibitionBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const Ref<ExhibitionBattleDataObject>& armies);
    UIBattleState* CreateMenu() override;
    void SearchOpponent() override;
    void CreateSurrenderButton() override {}

  private:
    Link<ExhibitionBattleDataObject> m_armies{Self()};
};

/// The player's own army, with all that it has, against that of another player.
class FriendlyMatchBattleState final : public WatchedBattleState {
  public:
    TYPE_NAME(FriendlyMatchBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const std::string& opponentId);
    void SearchOpponent() override;

  private:
    void Found(HttpC* c);
    void Refused();

    std::string m_opponentId;
};

}  // namespace Brindlemark
