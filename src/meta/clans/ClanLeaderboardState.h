#pragma once

#include "common/BmState.h"

class UIComponent;
class UIPoolController;
namespace Corbeline {
class UICTextFitted;
}

namespace Brindlemark {

class Leaderboards;
struct LeaderboardContent;

/// The tab with the best clans and players, season by season.
class ClanLeaderboardState final : public BmState {
  public:
    TYPE_NAME(ClanLeaderboardState)
    void Construct(const IBmState& shared, UIComponent* content);
    /// The clans' screen, open on the board of the world's raids.
    static State* ForWorldRaids(const IBmState& shared);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    struct Board;
    static const Board kBoards[];

    /// Of that kind and age. An age that there isn't becomes the nearest one.
    void Show(int board, int age);
    void ShowSeason();
    std::string SeasonText() const;
    std::string TimeText() const;
    void ShowContent(const LeaderboardContent& content);
    void PastIsKnown();

    Link<UIComponent> m_content{Self()};
    Link<Leaderboards> m_leaderboards{Self()};
    Link<UIPoolController> m_pools{Self()};
    Handle<UIComponent> m_seasonBar, m_list;
    Handle<Corbeline::UICTextFitted> m_time;
    int m_board = 0;
    int m_ages[2] = {};  ///< the season that is shown, and the era
    int m_asked = 0;     ///< only the last answer counts
};

}  // namespace Brindlemark
