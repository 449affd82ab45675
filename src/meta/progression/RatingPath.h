#pragma once

#include <span>

#include "data/Ladder.h"
#include "meta/progression/PathBar.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ScrollableCanvas.h"

struct AssetInfo;

namespace Brindlemark {

class UIStepCard;
struct CardStep;

namespace Data {
class PlayerData;
}

/// The way up from left to right, over the whole screen: a card for each step, below them a bar from one step
/// to the next with a marker at the player's rating, and at one end a door to another path. Cards pop up as
/// they come into view. While the marker is out of sight, a pointer at the edge leads back to it.
///
/// It opens near the first reward that waits, or else near the marker, and glides there.
class UIRatingPath : public UICanvas {
  public:
    TYPE_NAME(UIRatingPath)
    /// Sent to the state once the path stands where it opens.
    static constexpr const char* ACTION_ARRIVED = "SCROLLED_TO_POS";
    /// Sent with a card that has popped up.
    static constexpr const char* ACTION_CARD_CAME = "ACTION_REWARD_TWEENS_DONE";

    void Construct(UIComponent* parent, Data::PlayerData* player, bool isRankUp, Delegate<void()> openDoor);
    void Step() override;

    /// For a player who comes through the door at that end.
    void ComeFromRight();

    /// None for a rating that isn't that of a step.
    UIStepCard* CardOf(int rating) const;
    /// The reward of that step, which may have brought new units.
    void RewardSeen(int rating);

    /// Holds what shall stay where it is while the path moves.
    Handle<UICSeasonProgressBarScrollableCanvas> m_window;

  protected:
    /// What a path is made of. Lengths are heights of the screen, counted from the bottom.
    struct Form {
        const Ladder* ladder = nullptr;
        const ClaimedSteps* claimed = nullptr;
        int bestForRewards = 0;
        int best = 0;  ///< for the bars' second fill
        float cardsBottom = 0, cardsHeight = 1;
        /// Where a card's rating is on the bars, in heights of it; 0 is its middle.
        float cardStop = 0;
        float betweenGroups = 0;
        /// Where the name above a group's first card ends, in widths of the card; 0 without one.
        float nameEnd = 0;
        bool isDoorFirst = false;
        float doorWidth = 0;  ///< in heights of the cards
    };
    virtual Form GetForm() const = 0;
    /// In heights of the cards.
    virtual float WidthOf(int place) const = 0;
    virtual UIStepCard* MakeCard(const UIPlace& place, const CardStep& step) = 0;
    virtual UIComponent* MakeDoor(const UIPlace& place) = 0;
    virtual PathBarLook LookOfBar(int place) const = 0;
    virtual void DrawGround(UIComponent* c) = 0;
    /// Called once all cards have their places.
    virtual void Furnish() {}

    /// Where a card stands, in pixels from the road's left end.
    struct Span {
        float left = 0, width = 0;
        float stop = 0;  ///< where its rating is on the bars
    };
    /// Fills a part of the ground over the whole height of the screen.
    void DrawBand(UIComponent* c, float left, float width, UIColor bottom, UIColor top,
                  const AssetInfo& material) const;
    /// Of a rating on the bars.
    virtual float PlaceOf(int rating) const;
    /// Between two parts of the ground.
    void AddPost(float x);
    /// A sign below the bars, for others than the player's own rating too.
    UICanvas* AddMarker(float x, int rating, float depth, const FontData& font);
    void OpenDoor() {
        if (m_openDoor) m_openDoor();
    }
    static float Height() { return static_cast<float>(UIManager::ScreenHeight); }
    static float SideMargin() { return 0.03f * UIManager::ScreenAverageSize(); }
    static float MarkerWidth() { return 0.2f * Height(); }

    Link<Data::PlayerData> m_player{Self()};
    Form m_form;
    Handle<UICanvas> m_road;
    std::vector<Handle<UIStepCard>> m_cards;
    std::vector<Span> m_spans;  ///< of the cards, and behind them that of the door
    /// The bars' ends: those of the cards, and further ones.
    std::vector<std::pair<int, float>> m_stops;
    float m_length = 0;

  private:
    void PlaceAll();
    void AddCards();
    void AddBars();
    void AddTrack(float from, float to, bool isLeftEnd);
    float PastNames(float x) const;
    void StandAt(float x);
    void GoToStart();
    void ShowCardsInView();
    static TweenC* PopUp(UIComponent* c);
    void PointAtMarker();
    void AddPointer(bool isRight);
    /// To a place on the road, as far as it reaches.
    void GlideTo(float x, Delegate<void()> arrived = {});

    Dropped<Delegate<void()>> m_openDoor{Self()};
    bool m_isRankUp = false, m_isAtStart = false;
    float m_start = 0;  ///< where it glides to at first
    std::vector<bool> m_isShown;
    Handle<UIComponent> m_hiddenDoor;  ///< until it comes into view
    int m_framesSinceSound = 0;
    Handle<UICanvas> m_marker;
    Handle<UICanvas> m_pointerPlaces[2];  ///< left and right
    Handle<Corbeline::UICSpriteFitted> m_pointer;
};

/// Through the ranks, and from the last one to the leagues.
class UIBlockRankProgression : public UIRatingPath {
  public:
    TYPE_NAME(UIBlockRankProgression)
    /// The best rating for which a player may claim the ranks' rewards.
    static int BestOf(const Data::PlayerData& player);
    /// The rating at which the leagues begin, or would if there were any.
    static int End();

  protected:
    Form GetForm() const override;
    float WidthOf(int place) const override;
    UIStepCard* MakeCard(const UIPlace& place, const CardStep& step) override;
    UIComponent* MakeDoor(const UIPlace& place) override;
    PathBarLook LookOfBar(int place) const override;
    void DrawGround(UIComponent* c) override;
    void Furnish() override;

  private:
    mutable float m_stepWidth = 0;
};

/// Through the leagues, which are reached anew in each season.
class UIBlockLeagueProgression : public UIRatingPath {
  public:
    TYPE_NAME(UIBlockLeagueProgression)
    static int BestOf(const Data::PlayerData& player);
    /// By the leagues' names, from 0 to 1.
    void ShowTopPercentages(const OrderedMap<std::string, float>& shares);

  protected:
    Form GetForm() const override;
    float WidthOf(int place) const override;
    UIStepCard* MakeCard(const UIPlace& place, const CardStep& step) override;
    UIComponent* MakeDoor(const UIPlace& place) override;
    PathBarLook LookOfBar(int place) const override;
    void DrawGround(UIComponent* c) override;
    void Furnish() override;
    float PlaceOf(int rating) const override;
};

}  // namespace Brindlemark
