#pragma once

#include "common/BmState.h"
#include "meta/widgets/UIRewardScreenContainer.h"

class TimerC;

namespace Brindlemark {

class UICShield;

/// A region is one of the saga.
enum class RankUpKind { Rank, League, Region };

/// Celebrates a new rank, league or region: its badge pops up, and then what the player has won with it, one
/// thing after the other. A tap shows the next one at once; behind the last it ends the screen.
class RankUpRewardsState final : public BmState {
  public:
    TYPE_NAME(RankUpRewardsState)
    /// Runs in the screen's own machine and leaves it by itself; then it calls back. Nobody can touch the
    /// screen while the celebration waits.
    static void Open(BmState* screen, RankUpKind kind, int number, float delay, Delegate<void()> then);

    void Construct(BmState* screen, RankUpKind kind, int number, float delay, Delegate<void()> then);
    void Enter() override;
    void Exit() override;

  private:
    void Leave();

    RankUpKind m_kind{};
    int m_number = 0;
    float m_delay = 0;
    Dropped<Delegate<void()>> m_then{Self()};
    Link<class UIRankUpRewards> m_view{Self()};
};

/// Its view.
class UIRankUpRewards final : public UIRewardScreenContainer {
  public:
    TYPE_NAME(UIRankUpRewards)
    /// Calls back when the player has seen all.
    void Construct(State* state, Delegate<void()> seen);
    void ShowRise(RankUpKind kind, int number);
    /// As a tap does.
    void Advance();

  private:
    struct Prize {
        const char* name;  ///< translated
        std::string picture, amount;
        bool isHad = false;  ///< since the player was there before
        double size = 1;     ///< more for pictures that have air around them
    };
    std::vector<Prize> PrizesOf(RankUpKind kind, int number) const;
    void AddBadge(UIComponent* band, RankUpKind kind, int number);
    void AddTitle(UIComponent* band, RankUpKind kind, int number);
    void AddPrizes(const std::vector<Prize>& prizes);
    void Celebrate(RankUpKind kind, int number);
    /// Comes by itself after a while.
    void AwaitPrize(double seconds);
    bool ShowNextPrize();

    Dropped<Delegate<void()>> m_seen{Self()};
    Handle<UICanvas> m_badgePlace, m_header;
    Handle<UICShield> m_badge;
    std::vector<Handle<UICanvas>> m_prizes;
    size_t m_shown = 0;
    Handle<TimerC> m_next;
};

}  // namespace Brindlemark
