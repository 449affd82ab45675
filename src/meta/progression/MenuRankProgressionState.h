#pragma once

#include "common/BmState.h"
#include "meta/progression/RankUpRewardsState.h"

class HttpC;

namespace Brindlemark {

class UIRatingPath;
class UIStepCard;
class UIWholeScreen;

/// The way up over the whole screen: through the ranks or the leagues, each with a door to the other. Here
/// players claim what they have reached.
class MenuRankProgressionState : public BmState {
  public:
    TYPE_NAME(MenuRankProgressionState)
    /// Sent when the screen beneath is seen again.
    static constexpr const char *EVENT_SOURCE = "MenuRankProgressionState", *EVENT_LEFT = "EVENT_LEFT";
    struct Visit {
        /// Celebrates it first.
        std::optional<RankUpKind> rankUp;
        /// The screen beneath is seen again.
        Delegate<void()> left;
    };
    /// Behind a cover. Players in the leagues see those.
    static void Open(BmState* screen, Visit visit = {});

    void Construct(BmState* screen, Visit visit = {});
    void Enter() override;
    void Exit() override;
    /// Behind a cover, once.
    void Close();
    /// The one that is shown.
    UIRatingPath* GetPath() const;

  protected:
    /// A lesson replaces it.
    virtual UIRatingPath* MakePath(UIComponent* parent, bool isRankUp, Delegate<void()> openDoor);

  private:
    void ShowPath(bool ofLeagues);
    void IntroduceLeagues();
    void AddExitButton();
    void AddSeasonBar();
    void Celebrate();
    /// None once the path has gone.
    UIStepCard* CardOf(int rating) const;
    void Claim(int rating);
    void TakeClaim(HttpC* c);

    Dropped<Visit> m_visit{Self()};
    bool m_isInLeagues = false, m_isClosing = false;
    Handle<UIWholeScreen> m_view;
    Handle<UIRatingPath> m_path;
};

}  // namespace Brindlemark
