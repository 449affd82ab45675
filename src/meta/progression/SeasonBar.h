#pragma once

#include <deque>

#include "data/SeasonPath.h"
#include "meta/progression/SeasonReward.h"
#include "ui/widgets/FrameworkComponents.h"

class UICSeasonProgressBarScrollableCanvas;

namespace Brindlemark {

class UICProgressBarWithBonus;
class UICSeasonPassIcon;

namespace Data {
class PlayerData;
class SeasonConfigDataObject;
}  // namespace Data

/// The season's path as a long bar in a window that the player drags sideways. Each step ends between two
/// rewards, the lower one for owners of the season pass; behind the last one the off-season begins. Points
/// that a battle has won can be watched as they run along it.
class UICSeasonProgressBarWithThresholds final : public UICanvas {
  public:
    TYPE_NAME(UICSeasonProgressBarWithThresholds)
    /// Gets the reward's number and its button. Without one there are no such buttons.
    using Claim = Delegate<void(int, Corbeline::UICButton*)>;
    struct Start {
        /// What is shown of the player, who may be further already.
        int points = 0, bonusPoints = 0;
        Claim claim;
        /// The pass was bought since the last time: its rewards open now.
        bool revealsPass = false;
        /// Where the window was, from 0 to 1, when it shall glide from there.
        std::optional<float> scrolledTo;
        /// What a tap on the path does, where the whole screen waits for one. Drags move it once all is
        /// counted.
        Delegate<void()> tapped;
        /// What a tap on the offer of the season pass does.
        Delegate<void()> getPass;
    };
    /// In shares of the parent's width.
    struct Size {
        UIShare width, height;
    };
    void Construct(UIComponent* parent, const Data::PlayerData* player, const Start& start, const Size& size);

    struct Counting {
        /// The points in all, whenever they change.
        Delegate<void(int)> changed;
        /// A part of them has been counted.
        Delegate<void()> paused;
        Delegate<void()> bonusBegins;
        Delegate<void()> finished;
    };
    /// First the points, then those of the bonus.
    void Count(int points, int bonus, const Counting& counting);

    /// From nothing.
    TweenC* PopUp(float after);
    /// Lets the button that offers the season pass come, if the player lacks it.
    void TweenSeasonPassButtonIn(float delay);
    void AllowCanvasScrolling();
    float ScrollPosition() const;
    void Step() override;

  private:
    /// A step, and at its end the rewards.
    struct Segment {
        Handle<UICanvas> canvas, end;
        /// None on what is behind the player or locked.
        Handle<UICProgressBarWithBonus> bar;
        Handle<UISeasonReward> free, premium;
    };

    // --- What it is made of.
    void AddWindow(UIComponent* container, const Size& size);
    static UISpriteBase* AddGround(UIComponent* section, float height, const char* picture);
    static void AddPost(UIComponent* section, float side);
    static UICanvas* AddTrack(UIComponent* section, Vector2 size, float offset);
    void AddStep(int step);
    void AddBar(int step);
    void AddOffSeason(UICanvas* track);
    UICanvas* AddClaimButton(UIComponent* parent, int reward);
    void AddUnlockTimer(UIComponent* segment);
    void AddEnds(UIComponent* container);
    void AddPassButton();

    // --- Places. Steps behind the path share one segment.
    int StepCount() const { return m_path.StepCount(); }
    Segment& SegmentOf(int step) { return m_segments[static_cast<size_t>(std::min(step, StepCount()))]; }
    /// Between the rewards and the middle of the track, in heights of it. Buttons need more room.
    float RewardGap() const { return m_start.claim ? 0.85f : 0.6f; }
    /// Where a step begins, in shares of the track.
    float EdgeOf(int step) const;
    void PlaceSegment(int step);
    float PlaceOf(float points) const;
    void ScrollToStart();

    bool IsClaimed(int step) const;
    UISeasonReward::Status StatusOf(int step, bool isPremium) const;
    void ShowProgress();
    void ShowRewards();
    void RevealPass();

    // --- Counting.
    void CountNext();
    void CountPart(const SeasonGainPart& part);
    void FillStep(int step);
    TweenC* Grow(float from, float seconds, float after = 0);
    void GoOnAfter(int step);
    void MakeActive(int step);
    void Finish();

    Link<const Data::PlayerData> m_player{Self()};
    Link<const Data::SeasonConfigDataObject> m_season{Self()};
    Dropped<Start> m_start{Self()};
    SeasonPath m_path;
    bool m_hasPass = false;
    int m_firstLocked = 0;

    std::vector<Segment> m_segments;
    /// The step that the player is in.
    int m_active = 0;
    /// Its segment is wider than the others; none in the off-season. Its room goes to the next one, from 0
    /// to 1.
    std::optional<int> m_wide;
    float m_turned = 0;
    /// In widths of the window.
    float m_pathWidth = 0;
    /// Beside the track, in shares of its ground.
    float m_border = 0;
    /// Over the lower rewards, in shares of the ground's height.
    float m_shade = 0;

    // Rank points, in all.
    float m_points = 0, m_target = 0, m_bonusEnd = 0;
    std::deque<SeasonGainPart> m_parts;
    int m_goal = 0;
    bool m_isBonusCounted = false;
    Dropped<Counting> m_counting{Self()};

    Handle<UICSeasonProgressBarScrollableCanvas> m_window;
    Handle<TweenC> m_slide;  ///< of the window to where it begins
    Handle<UISpriteBase> m_ground;
    Handle<UICanvas> m_track;
    Handle<Corbeline::UICTextFitted> m_count;
    Handle<UICSeasonPassIcon> m_badge;
    Handle<UICanvas> m_ends, m_passButton;
};

}  // namespace Brindlemark
