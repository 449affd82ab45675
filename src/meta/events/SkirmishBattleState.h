#pragma once

#include "base/Memory.h"
#include "meta/battle/BattleState.h"

namespace Brindlemark {

class UISkirmishBattleState;

namespace Data {
class ClaimedPlayerGachaData;
class SkirmishEventDataObject;
class SkirmishMatchDataObject;
}  // namespace Data

/// What the waves of a day's challenge share.
struct SkirmishChallenge {
    int day = 0;
    int wave = 0;  ///< from 0
    /// One for each wave. None before the first.
    Ref<Data::SkirmishMatchDataObject> opponents;
    Ref<Data::SkirmishEventDataObject> event;  ///< as it was before the first
};

/// One of the three battles in which a day's challenge of a skirmish is fought. A lost one ends it; the last
/// one brings the day's reward.
class SkirmishBattleState final : public BattleState {
  public:
    TYPE_NAME(SkirmishBattleState)
    static constexpr int WAVES = 3;
    /// The player has just lost one. Whoever tells something to them takes it back.
    static inline LobbyMemory::Value<bool> s_wasLost;

    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                   const SkirmishChallenge& challenge);

    bool IsRanked() const override { return false; }
    /// From the first wave to the last one.
    bool IsFighting() const override;
    UIBattleState* CreateMenu() override;
    void SearchOpponent() override;
    void CreateOpponentLevel() override;
    void SendResults() override;
    void ResultSendOk(HttpC* c) override;
    bool IsResultKnown() const override { return true; }
    void CreateResultUI() override;
    void ResultsSeen() override;
    void CallExitAction() override;

    /// The one that the challenge belongs to, which may have ended meanwhile.
    Data::SkirmishEventDataObject* Event() const;

  private:
    void ShowWave();
    void Refused();
    bool IsLastWave() const { return m_challenge.wave == WAVES - 1; }
    UISkirmishBattleState& Menu() const;
    static int EventNumber();

    Dropped<SkirmishChallenge> m_challenge{Self()};
    Link<Data::ClaimedPlayerGachaData> m_rewards{Self()};
    bool m_won = false, m_hasSearched = false;
};

}  // namespace Brindlemark
