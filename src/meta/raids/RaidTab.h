#pragma once

#include "meta/raids/RaidKind.h"
#include "meta/raids/RaidStatus.h"
#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

class BossPreview;
class TeleportStones;
class UIElixirPicker;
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
    bool IsShowingNews() const override { return m_isPlaying || m_awaitsBoss; }

    RaidStatus Status() const { return m_shown.status; }
    /// For lessons.
    UIRaidView* View() const;

  protected:
    void Construct(Lobby* lobby, UIComponent* container, GameMode mode);

  private:
    /// All that the screen is built from. When any of it changes, it is built anew.
    struct Situation {
        RaidStatus status = RaidStatus::LOADING;
        std::string run;
        bool hasRations = false, hasArmy = false, isBossBeaten = false;
        Ref<Data::PlayerData> player;  ///< another record with each login
        std::vector<const Data::RaidRewardTier*> chests;
        bool operator==(const Situation&) const = default;
    };
    Situation Now() const;
    RaidStatus StatusNow() const;
    Data::RaidState* Raid() const;
    bool IsLessonDue() const;
    bool IsEndDue() const;
    bool IsEndKnown() const;
    bool IsOld() const;

    void Show(const Situation& situation);
    void KeepTextFree(double margin);
    void ShowArmy();
    void ShowRewards();
    void ShowBoss();
    void ShowArmor();
    void ShowField();
    void PlayArrival();
    void PlayEnd();
    void ExplainNewBoss();
    void ExplainRaid();
    void AddWayToRewards(UIComponent* place);
    void PointAtNewRations();
    void MakeRoomForEditor();
    void ArmyChanged();
    void PickerClosed();
    void ClosePickerBelowOthers();
    void Load();
    void Loaded();
    void Claim();
    void ClaimRefused(const Any& code);

    const RaidKind* m_kind = nullptr;
    Dropped<Situation> m_shown{Self()};
    Handle<UIRaidView> m_view;
    Handle<UIRaidRewardsButton> m_rewards;
    Handle<UIElixirPicker> m_picker;
    Handle<UIComponent> m_surface;  ///< flicked into battle
    Handle<UIComponent> m_newRations;
    Link<BossPreview> m_boss{Self()};
    Link<TeleportStones> m_stones{Self()};
    DateTime m_lastLoad;
    int m_failedLoads = 0;
    int m_ticks = 0;  ///< 0 looks at once whether something has changed
    bool m_isLoading = false, m_isPlaying = false, m_isEditing = false;
    bool m_awaitsBoss = false;   ///< to arrive
    bool m_awaitsArmor = false;  ///< to be shown once the boss stands there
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
