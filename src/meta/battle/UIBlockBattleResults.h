#pragma once

#include <optional>

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BmState;
class UICommanderBar;
class UICSeasonProgressBarWithThresholds;

namespace Data {
class MatchResponseDataObject;
class MatchStartDataObject;
class PlayerData;
}  // namespace Data

/// What a ranked battle has brought, in a row of cells that pop up one after the other: gold, keys for
/// chests, mana, points for the season, and what the commander has learnt. Then the points run along the
/// season's path, those of the bonus after the others, and at last it is the rating's turn. A tap first shows
/// all cells at once; the next one ends the screen, even while it counts.
class UIBlockBattleResults final : public UICanvas {
  public:
    TYPE_NAME(UIBlockBattleResults)
    /// What the answer doesn't tell by itself.
    struct Gains {
        std::optional<int> keys;  ///< none for players without chests
        int mana = 0;
        bool isRankedUp = false;
        /// Beginners hear of the season later: nothing is counted before the rating then.
        bool hasSeason = true;
    };
    void Construct(UIComponent* container, Delegate<void()> endListener);
    /// The season's path stands on the banner.
    void CreateResultsUI(BmState* screen, UIComponent* banner, const Data::MatchStartDataObject& match,
                         const Data::MatchResponseDataObject& results, const Gains& gains);
    void ContinueFlow();

    /// The battle's result makes room.
    Dropped<Delegate<void()>> m_tweenResultText{Self()};
    /// All points are counted: the rating's turn. RatingCounted() has to follow.
    Dropped<Delegate<void()>> m_showRankBadge{Self()};
    void RatingCounted();
    /// At once, unless a lesson about something new in the result comes first.
    void WhenExplained(const Delegate<void()>& then);
    bool IsRatingCounted() const { return m_isRatingCounted; }

  private:
    struct Cell {
        const char* icon;
        UIColor glow;
        FontData font;
        std::string text;
        /// Shown instead of an amount, on a dark icon.
        std::string refusal;
    };
    struct CellParts {
        Ref<UICanvas> canvas;
        Ref<Corbeline::UICSpriteFitted> icon;
        Ref<UITextBase> text;
    };
    CellParts CreateCell(UIComponent* parent, const Cell& cell) const;

    void AddPath(const Data::PlayerData& player, UIComponent* banner,
                 const Data::MatchResponseDataObject& results);
    void AddExperience(UIComponent* row, const Data::PlayerData& player, int gain);
    void GetSeasonPass();
    void AddGoldOffer(BmState* screen, const Data::MatchStartDataObject& match, int gold);

    // --- The cells come in.
    void ElementsTweenIn();
    TweenC* PopUp(const UIComponent* cell, float delay, const char* sound);
    void MakeRoomBeside(const UIComponent* cell, float delay);
    void FinishEntry();

    // --- Counting
    void CountPoints();
    void UpdateRpText(int value);
    void PointsCounted();
    void ChangeRankPointIcon();
    void CountRating();
    void CountExperience();
    void End();

    bool m_won = false, m_offersPass = false, m_hasSeason = true, m_isRatingCounted = false;
    int m_rpPointReward = 0, m_brpPointReward = 0;
    int m_startRp = 0;  ///< in all, before the battle
    int m_currentRpValue = 0;
    int m_experienceGain = 0;

    Handle<UICSeasonProgressBarWithThresholds> m_seasonProgress;
    Dropped<CellParts> m_gold{Self()}, m_points{Self()}, m_experience{Self()};
    Handle<UICommanderBar> m_commanderBar;
    std::vector<std::pair<Handle<UICanvas>, const char*>>
        m_resources;  ///< before the points, with their sounds
    Handle<class UIGoldAdButton> m_goldAd;
    Link<Corbeline::UICSpriteFitted> m_brpIcon{Self()};
    Dropped<Delegate<void()>> m_endListener{Self()};
    std::vector<Handle<TweenC>> m_entryTweens;
    bool m_playRewardShowUpSounds = true;
    /// A tap ends the screen.
    bool m_skipToNextByTapping = false;
};

}  // namespace Brindlemark
