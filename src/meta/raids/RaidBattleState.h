#pragma once

#include "battle/modes/BattleWideCooldownEffect.h"
#include "meta/battle/BattleState.h"
#include "meta/raids/RaidKind.h"

class PrefabC;

namespace Brindlemark {

class UIRaidBattleState;

/// The bolt that takes a boss's heart: how far it is, from 0 where it was shot to 1 where it hits.
struct BoltFlight {
    static constexpr float SECONDS = 1.5f, HEIGHT = 12;
    static Vector3 PlaceAt(Vector3 start, Vector3 target, float share);
    /// In degrees, on the screen.
    static float AngleAt(Vector3 start, Vector3 target, float share);
};

/// A battle against a raid's boss, which ends by the clock. The player's battles break its armour together;
/// the one in which that falls takes a heart.
class RaidBattleState : public BattleState {
  public:
    TYPE_NAME(RaidBattleState)
    void Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide, const RaidKind& kind);

    bool IsRanked() const override { return false; }
    void Enter() override;
    UIBattleState* CreateMenu() override;
    void SearchOpponent() override;
    void CreateOpponentLevel() override;
    void ScrollFinished() override;
    void BattleStateUpdate() override;
    void BerserkTimerUpdate() override {}
    EndResult GetEndResult() const override;
    void SendResults() override;
    bool IsResultKnown() const override { return m_hasResult; }
    void CreateResultUI() override;
    void ResultsSeen() override { CallExitAction(); }
    void CallExitAction() override;
    /// The player has never fought one, and hears what it is about before the countdown.
    virtual bool ExplainsItself() const;

    // --- What the screen tells of.
    float TimeLeft() const { return m_timeLeft; }
    /// In this battle.
    int64_t Damage() const;
    bool HasTakenHeart() const { return m_bolt != Bolt::Waits; }
    /// Of the boss, from 1.
    int Phase() const;

    Dropped<std::vector<BattleWideCooldownEffect>> m_battleWideEffects{Self()};

  protected:
    /// The raid is known.
    void MeetBoss();
    bool MayCountDown() const override;
    bool IsFightOver() const override;
    void BeforeEnd() override;
    void FightEnded(EndResult result) override;
    void CountForAbilities() override {}
    bool AreUnitsBoosted() const override { return false; }
    bool ShowsPlayers() const override { return false; }

  private:
    enum class Bolt { Waits, Flies, HasHit };

    /// None any more once the clan has thrown the player out, which may be in the middle of the fight.
    Data::RaidState* Raid() const { return m_kind->State(*m_playerData); }
    UIRaidBattleState& Menu() const;
    void AddModifiers();
    void Refused(const Any& code);
    void ExplainBoss();

    void OpenGround();
    void StepArmor();
    void Shoot();
    void StepBolt();
    void Hit(Vector3 target);
    void ShowHearts(int left);

    const RaidKind* m_kind = nullptr;
    Link<Unit> m_boss{Self()};
    float m_armor = 0, m_armorBefore = 0;  ///< whole, and what earlier battles have broken
    float m_timeLeft = 0, m_flown = 0;
    float m_brokenAfter = -1;  ///< how much of the raid's own time for a battle was gone; -1 while it holds
    int64_t m_totalBefore = 0, m_heartsBefore = 0;

    std::optional<int64_t> m_result;  ///< the damage, once the fight is over
    Bolt m_bolt = Bolt::Waits;
    Handle<PrefabC> m_boltPrefab, m_boltShadow;
    bool m_takesHeart = false;  ///< the bolt has found one
    bool m_hasResult = false;
    bool m_hasSettled = false;  ///< both armies have been there for a moment
};

}  // namespace Brindlemark
