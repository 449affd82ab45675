#pragma once

#include "common/BmState.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

class UICSeasonProgressBarWithThresholds;
class UISeasonOverview;

/// The season's path over the whole screen. Players claim its rewards here.
class MenuSeasonOverviewState final : public BmState {
  public:
    TYPE_NAME(MenuSeasonOverviewState)
    static constexpr const char *SEASON_OVERVIEW_EVENT_SOURCE = "SeasonOverviewEventSource",
                                *SEASON_PATH_REWARD_CLAIMED_EVENT = "SeasonPathRewardClaimedEvent";

    void Construct(const IBmState& shared);
    void Enter() override;
    void Exit() override;
    void StateDataUpdated() override;

  private:
    void ClaimReward(int step, Corbeline::UICButton* button);
    void RewardsSeen(int step);
    void Leave(const Delegate<void()>& then = {});
    void OpenQuests();

    Link<UISeasonOverview> m_seasonOverview{Self()};
};

/// Its view: the season's banner with the time that is left, and the path on the era's picture.
class UISeasonOverview final : public UIWholeScreen {
  public:
    TYPE_NAME(UISeasonOverview)
    using Claim = Delegate<void(int, Corbeline::UICButton*)>;
    void Construct(MenuSeasonOverviewState* state, Claim claim, Delegate<void()> getPass,
                   Delegate<void()> close);
    /// As the player's record is now. The path stays where it was dragged to, or glides to what comes next.
    void ShowPath();
    void Step() override;

  private:
    void AddHeader();
    void ShowSeason();
    void AddButtons(const Delegate<void()>& close);

    Link<MenuSeasonOverviewState> m_owner{Self()};
    Dropped<Claim> m_claim{Self()};
    Dropped<Delegate<void()>> m_getPass{Self()};
    Handle<UICanvas> m_banner, m_season;
    bool m_isOver = false;  ///< as the header says
    Handle<UICSeasonProgressBarWithThresholds> m_path;
};

}  // namespace Brindlemark
