#pragma once

#include "common/ButtonSetup.h"
#include "common/GameMode.h"
#include "common/State.h"

class ObservableValue;

namespace Brindlemark {

class BrindlemarkLevel;
class PlayerInventoryData;

namespace Data {
class LevelData;
class PlayerData;
}  // namespace Data

/// What a screen shares with those that it opens: all hold the same objects.
struct IBmState {
    Ref<Data::PlayerData> m_playerData;
    /// The army on its battlefield that the screens work on, and its stored record.
    Ref<BrindlemarkLevel> m_currentLevel;
    Ref<Data::LevelData> m_currentLevelData;
    /// The army's power, and the most that it may have in ranked battles and in the saga.
    Ref<ObservableValue> m_levelArmyPower, m_maxArmyPower, m_maxSagaArmyPower;
    Ref<PlayerInventoryData> m_inventory;
};

/// The base of the game's screens. One that opens another hands itself over: New<ShopState>(*this).
class BmState : public State, public IBmState {
  public:
    TYPE_NAME(BmState)
    void Construct(const IBmState& shared);

    void Enter() override;
    void Exit() override;

    /// The mode whose armies are being looked at.
    GameMode GetArmySlotsType() const;
    /// The most power that the army may have in that mode.
    const Ref<ObservableValue>& GetArmySensitiveMaxPower() const;
    /// The shared data has changed.
    virtual void StateDataUpdated() {}
    /// Has the lobby show this screen's edge buttons.
    virtual void SetupMenuButtons();
    /// How much gold the player can still win today.
    int DailyGoldRemaining() const;

    Ref<ButtonSetup> m_defaultButtonVisibilitySetup;

    // --- For the layers above, which set them when the game starts.

    /// Told of each screen before it is entered, and after it and those in it were left.
    static inline DelegateList<void(BmState*)> s_entered, s_exited;
    /// Which mode's armies an inventory shows now.
    static inline Delegate<GameMode(const Ref<PlayerInventoryData>&)> s_armySlotsType;
};

}  // namespace Brindlemark
