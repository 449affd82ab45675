#pragma once

#include "meta/raids/RaidKind.h"
#include "meta/raids/RaidStatus.h"
#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

class BossPreview;
class UIRaidRewardsButton;
class UIRaidView;

/// The screen from which a raid is fought: its boss waits on the next battlefield, which the player flicks
/// into battle. What it shows is a RaidStatus; that follows from the player's records and the time alone, and
/// is looked up again every so often.
class RaidScreen : public LobbyScreen {
  public:
    TYPE_NAME(RaidScreen)
    void Enter() override;
    void Execute() override;
    void Exit() override;
    /// The boss comes or goes.
    bool IsShowingNews() const override { return m_isPlaying; }

    RaidStatus Status() const { return m_status; }
    /// For lessons.
    UIRaidView* View() const;

  protected:
    void Construct(Lobby* lobby, UIComponent* container, GameMode mode);
    void Unlink() override;

  private:
    RaidStatus StatusNow() const;
    Data::RaidState* Raid() const;
    bool IsEndDue() const;

    void Show(RaidStatus status);
    void ShowBoss();
    void ShowArmor();
    void ShowField();
    void PlayArrival();
    void PlayEnd();
    void ExplainNewBoss();
    void ArmyChanged();
    void Load();
    void Loaded();
    void Claim();

    const RaidKind* m_kind = nullptr;
    RaidStatus m_status = RaidStatus::LOADING;
    Handle<UIRaidView> m_view;
    Handle<UIRaidRewardsButton> m_rewards;
    Handle<UIComponent> m_popup;    ///< nothing changes behind it
    Handle<UIComponent> m_surface;  ///< flicked into battle
    Ref<BossPreview> m_boss;
    int m_failedLoads = 0, m_ticks = 0;
    bool m_isLoading = false, m_isPlaying = false, m_hasRations = false;
    bool m_awaitsBoss = false;  ///< to arrive
};

/// The raid of the player's clan.
class EventMenuSubState final : public RaidScreen {
  public:
    TYPE_NAME(EventMenuSubState)
    void Construct(Lobby* lobby, UIComponent* container) {
        RaidScreen::Construct(lobby, container, GameMode::PVE);
    }
};

/// The raid of all players.
class GlobalRaidBossMenuSubState final : public RaidScreen {
  public:
    TYPE_NAME(GlobalRaidBossMenuSubState)
    void Construct(Lobby* lobby, UIComponent* container) {
        RaidScreen::Construct(lobby, container, GameMode::GRB);
    }
};

}  // namespace Brindlemark
