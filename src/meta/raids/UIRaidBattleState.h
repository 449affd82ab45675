#pragma once

#include "meta/battle/UIModeBattleState.h"
#include "meta/battle/UIModeResults.h"
#include "meta/raids/RaidKind.h"

namespace Brindlemark {

class PlayerEntryUI;
class RaidBattleState;
class UIBossHealthBar;
class UIElixirSlots;
class UIRaidBoard;
class UIRaidBossBanner;

/// What a raid's battle shows: the boss with its hearts and its armour, the clock, and the damage.
class UIRaidBattleState final : public UIModeBattleState {
  public:
    TYPE_NAME(UIRaidBattleState)
    void Construct(RaidBattleState* battle, const RaidKind& kind);

    void ShowDrunkElixirs();
    /// Both armies are there. Some raids have no boss.
    void ShowFight(const Unit* boss, float armorLeft);
    /// Once per tick.
    void UpdateFight(float armorLeft, bool isImmune);
    void BreakArmor();
    void BreakHeart(int heartsLeft);
    void EndFight();
    void ShowRaidResults(Data::PlayerData& player, int64_t damage, bool hasTakenHeart);

    Handle<UIBossHealthBar> m_armor;
    Handle<UICanvas> m_clock;

  protected:
    std::string ResultText(BattleFight::EndResult endResult) const override;

  private:
    UICanvas* AddPlate(const UIPlace& place);
    void AddBest();
    void UpdateClock();
    void UpdateDamage();
    void ShowPhase();

    const RaidKind* m_kind = nullptr;
    Link<RaidBattleState> m_battle{Self()};
    Handle<UIRaidBossBanner> m_banner;
    Handle<UIElixirSlots> m_elixirs;
    Handle<UICanvas> m_damagePlate;
    Handle<Corbeline::UICTextFitted> m_timeText, m_damageText, m_bestText, m_phaseText;
    int64_t m_best = 0, m_shownDamage = -1;
    int m_shownSeconds = -1;
    bool m_isBest = false;
};

/// The board with what the battle has changed there, and beside it the damage and the heart.
class UIRaidResults final : public UIModeResults {
  public:
    TYPE_NAME(UIRaidResults)
    void Construct(UIComponent* container, const RaidKind& kind, Data::PlayerData* player, int64_t damage,
                   bool hasTakenHeart);
    void Open() override;

    /// The battle's result makes room.
    Dropped<Delegate<void()>> m_tweenResultText{Self()};
    /// All is there.
    Dropped<Delegate<void()>> m_shown{Self()};

  protected:
    void FinishStage() override;

  private:
    void AddBand();
    void Decorate(UIComponent* band);
    void Finish();
    UICanvas* AddTile(UIComponent* row, const std::string& picture, const std::string& text,
                      const char* color);

    const RaidKind* m_kind = nullptr;
    Link<Data::PlayerData> m_player{Self()};
    std::array<Handle<UICanvas>, 2> m_edges;  ///< of the band: the lower and the upper one
    Handle<PlayerEntryUI> m_ownRow;
    int64_t m_damage = 0, m_total = 0, m_hearts = 0;
    bool m_hasTakenHeart = false;
};

}  // namespace Brindlemark
