#pragma once

#include "framework/TouchAreaS.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BmState;
struct LadderStep;

namespace Data {
class PlayerData;
}

/// Beginners are led to what waits on their way up.
bool IsRewardLessonNext();

/// The player's rank or league as a badge, with the way to the next reward on a small bar. A tap opens the
/// way up. It is golden while a reward waits there. In the lobby of beginners it is grey, but for the lessons
/// that lead there.
///
/// It follows the player's record. After a battle it begins with the rating from before, and counts.
class UICRankProgressionButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICRankProgressionButton)
    static constexpr const char* ACTION_ENTER_RANK_OVERVIEW = "ACTION_ENTER_RANK_OVERVIEW";

    /// Of the player that the screen has.
    void Construct(UIComponent* parent, BmState* screen);
    /// It waits with that rating until CountOn().
    void Construct(UIComponent* parent, BmState* screen, int ratingBefore);

    /// To the player's rating, after a while. Trophies fly from there, or drop out of the badge. Then it
    /// calls back, unless the badge goes before.
    void CountOn(float delay, UIComponent* trophiesFrom, Delegate<void()> then = {});
    /// Shows at once where the player is.
    void FinishCounting();
    bool IsCounting() const { return m_heldRating.has_value(); }
    /// One waits on the player's way.
    bool HasReward() const { return Now().state == State::Claimable; }
    void Step() override;

  protected:
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const TouchList& touches) override;

  private:
    enum class State { Normal, Claimable, RankedUp };
    /// All that the badge tells.
    struct Shown {
        State state = State::Normal;
        int rank = 0, rating = 0, position = 0;
        bool isClosed = false;
        bool operator==(const Shown&) const = default;
    };
    Shown Now() const;
    void Refresh();
    bool CanFollow() const;
    void PathWasLeft();
    void AddBadge(UIComponent* background);
    void AddBar();
    /// What comes next: a rank, a reward, or behind the last step the leagues.
    static void AddPreview(UIComponent* podium, const LadderStep* next, bool startsRank);
    UICanvas* AddChange();
    void ShowRating(int rating);
    void PopUp();
    void BarIsFull();
    void End();

    void FlyTrophies(int count, UIComponent* from);
    void DropTrophies(int count);

    const Data::PlayerData& Player() const;

    Link<BmState> m_screen{Self()};
    Shown m_shown;
    int m_rankBefore = 0;
    bool m_isOfBattle = false;
    bool m_wasBarFull = false;
    /// Of the leagues, where the bar stays full.
    bool m_isAtEnd = false;
    /// While it waits or counts, that of the player doesn't show.
    std::optional<int> m_heldRating;
    /// All but the trophies that fly.
    Handle<UICanvas> m_face;
    int m_change = 0;  ///< that was counted
    Handle<Corbeline::UICSpriteFitted> m_trophy;
    Handle<Corbeline::UICTextFitted> m_ratingText;
    Handle<Corbeline::UICTextFitted> m_positionText;
    Handle<class UICRankThresholdProgressBar> m_bar;
    Handle<TweenC> m_counting;
    Dropped<Delegate<void()>> m_then{Self()};
};

}  // namespace Brindlemark
