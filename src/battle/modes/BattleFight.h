#pragma once

#include <optional>

#include "battle/abilities/UnitApply.h"
#include "battle/units/UnitStatistics.h"
#include "common/BmState.h"

class Entity;
class TransformC;

namespace Brindlemark {

class BattleWholeScreenEffects;
class Buff;
class Effect;
class GameplayCameraScreenShakeState;
class HuntManager;
class SideDependantUnitValues;
class UIBattleState;
class UnitGroup;

namespace Data {
class BattleStatsData;
class LevelData;
class MatchDataObject;
class MatchResponseDataObject;
class MatchStartDataObject;
class PlayerProfileData;
}  // namespace Data

enum class BattleSubState {
    LOADING,
    COUNTDOWN,
    EDITING,
    PACKING,
    BATTLE,
    PAUSED,
    RESULTS,
    BOSSDEATHANIMATION,
    WAITINGFORBALLISTAIMPACT,
};

enum class SlowDownState { Slowing, Accelerating, NormalSpeed };

/// The fight of two armies, without the screen that it is seen on: that derives from it.
class BattleFight : public BmState {
  public:
    TYPE_NAME(BattleFight)
    enum class EndResult { Victory, Defeat, Draw, InProgress };

    static constexpr const char* ACTION_EXIT_BATTLE_STATE = "ACTION_EXIT_BATTLE_STATE";
    static constexpr const char* ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP =
        "ACTION_EXIT_BATTLE_STATE_AFTER_RANKUP";
    static constexpr const char* ACTION_TRANSITION_FROM_BATTLE_TO_SHOP =
        "ACTION_TRANSITION_FROM_BATTLE_TO_SHOP";
    static constexpr int EFFECT_ROLLING_MAX_VALUE = 100000;
    // Ids above the rolling ones, under which units have what the whole side has.
    static constexpr int RIGHTEOUS_DEFENDER_GLOBAL_BUFF_ID = 100002, MERGE_STAT_BUFFS_GLOBAL_BUFF_ID = 100004;
    static constexpr float MIN_SLOWDOWN_TIMESCALE = 0.5f, TIMESCALE_CHANGE_SPEED = 3,
                           SLOWDOWN_TIMESCALE_FACTOR_WHILE_DRAGGING_ABILITY = 0.1f;

    /// The next id, from 0 to 99999. It goes on from battle to battle.
    static int GetUniqueEffectID();

    // --- The fight

    /// One tick, in any sub-state.
    virtual void BattleStateUpdate();
    virtual void StartBattle();
    /// Lets all bodies stand still or go on, and if the screen is a fight, it and its sounds, too.
    static void Pause(State* screen, bool paused);
    virtual void CreateLevelBounds();
    virtual void BerserkTimerUpdate();
    /// Once the fight has ended it stays, though units may still rise or fall.
    virtual EndResult GetEndResult() const;
    void Surrender(const std::string& action);
    virtual void ApplyOnMatchStartTomeEffects();
    /// Begins the statistics with an entry for each group.
    void PopulateBattleStatEntries();
    /// Gives a unit that joins a running battle what effects have in store for such units.
    void ApplyOnSpawnEffects(Unit* unit);
    /// The same, but without what artifacts do.
    void ApplyOnSpawnModifierEffectsOnly(Unit* unit);
    /// Counts the genders of all units, by which their voices go.
    void SetGenderValues();
    void HideAllHealthBars();
    void HideAllHealthBarsInstant();
    static Vector3 PositionLimitedByLevelBounds(Vector3 position);
    virtual int GetPlayerRank() const;
    /// The rank by which the size of the field and the length of the fight go.
    virtual int FieldRank() const { return GetPlayerRank(); }
    /// Battles with very many units do without.
    virtual bool UnitsHaveHealthBars() const { return true; }
    /// The player's living units of groups with that name.
    int CurrentUnitCountForPlayer(const std::string& groupName) const;
    /// What the player does here counts for quests.
    virtual bool CountsForQuests() const { return false; }
    /// An enemy of that name has fallen.
    virtual void ProgressKillQuests(const std::string& /*unitName*/) {}
    // Show players what an artifact does, if it stands on its side's banner.
    virtual void SetArtifactMiniIconActivePulseState(const std::string& /*artifactID*/, bool /*enemy*/,
                                                     bool /*active*/) {}
    virtual void ActivationPulseOnArtifactMiniIcon(const std::string& /*artifactID*/, bool /*enemy*/) {}
    /// Covers the side's half of the field from now on.
    virtual void ShowBlizzard(bool /*enemy*/, bool /*withWind*/) {}

    static inline int Effect_Rolling_Identity = 0;
    static inline int CurrentAliveUnitCount = 0;
    static inline float m_areaWidth = 0, m_areaHeight = 0;
    /// The share of gender 2, from 0 to 1, among the units that have one.
    static inline float m_genderValueAllUnits = 0, m_genderValuePlayerUnits = 0;
    static inline SlowDownState m_slowDownState = SlowDownState::NormalSpeed;
    /// By unit group.
    using StatEntries = BattleStatEntries;
    /// What a side has done; none as long as nothing is counted.
    static StatEntries* StatsOf(bool enemy);
    /// Counts what both sides do, from now until the battle leaves the field.
    static void CountStats();

    Ref<BrindlemarkLevel> m_opponentLevel;
    Ref<Data::LevelData> m_opponentLevelData;
    BattleSubState m_subState = BattleSubState::LOADING;
    bool m_started = false, m_ended = false, m_surrender = false;
    int m_ownUnitCount = 0, m_enemyUnitCount = 0;  ///< living ones that count
    int m_amountOfEnemyUnitsThatHaveDied = 0;
    bool m_lineCrossed = false;  ///< a unit of the player's stood in the other half
    bool m_draw = false;
    bool m_paused = false;
    int m_ticks = 0;
    float m_berserkSpeedMultiplier = 1, m_berserkPowerMultiplier = 1;
    Ref<SideDependantUnitValues> m_playerSideValues, m_opponentSideValues;
    Ref<HuntManager> m_huntManager;
    std::vector<Ref<Effect>> m_onEnemySpawnEffects, m_onPlayerSpawnEffects;
    float m_draggingAbilityTimeScaleFactor = 1;

  protected:
    /// Sets when everybody begins to grow wild, so that no battle lasts for ever.
    void StartBerserkTimer();
    void StartFight();
    /// Takes everything off the field. The player's level stays, to be put up again.
    void ClearField();
    void FightUpdate();
    void CelebrationUpdate();
    /// Ends the fight in this tick.
    virtual bool IsFightOver() const { return m_ownUnitCount <= 0 || m_enemyUnitCount <= 0; }
    /// Called when the fight is decided, while the units still fight.
    virtual void BeforeEnd() {}
    static std::vector<Ref<UnitGroup>> GroupsOf(const BrindlemarkLevel* level);

    // --- What the screen has to do with the fight.
    virtual bool IsSlowDownAreaTouched() const { return false; }
    virtual void BerserkUp(int stacks) {}
    virtual void FightEnded(EndResult result) {}

    void ApplyBerserking();
    float m_berserkingTimer = 0;
    int m_berserkStackCount = 0;
    float m_currentTimeScale = 1;

  private:
    void UpdateSlowMotion();
    void EndFight();

    Ref<Buff> m_berserkBuff;
    bool m_boundsCreated = false;
    std::optional<EndResult> m_endResult;
};

}  // namespace Brindlemark
