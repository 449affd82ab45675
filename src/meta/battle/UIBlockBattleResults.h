#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Data {
class MatchDataObject;
class MatchResponseDataObject;
}  // namespace Data

/// What a ranked battle has brought, in a row of cells that pop up one after the other: gold, points for the
/// season, and the new rating. Then the points are counted, those of the bonus after the others, and at last
/// the rating. A tap first shows all cells at once; the next one ends the screen, even while it counts.
class UIBlockBattleResults final : public UICanvas {
  public:
    TYPE_NAME(UIBlockBattleResults)
    void Construct(UIComponent* container, Delegate<void()> endListener);
    void CreateResultsUI(const Data::MatchDataObject& match, const Data::MatchResponseDataObject& results);
    void ContinueFlow();

    /// The battle's result makes room.
    Delegate<void()> m_tweenResultText;
    /// Keeps the screen, for lessons that want it to stay.
    bool m_preventEndListener = false;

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

    // --- The cells come in.
    void ElementsTweenIn();
    TweenC* PopUp(const UIComponent* cell, float delay, const char* sound);
    void MakeRoomBeside(const UIComponent* cell, float delay);
    void FinishEntry();

    // --- Counting
    void Increase(int points);
    void UpdateRpText(int value);
    void PointsCounted();
    void StartBonusRPIncrease();
    void ChangeRankPointIcon();
    void CountRating();
    void End();
    void Unlink() override;

    bool m_won = false;
    int m_rpPointReward = 0, m_brpPointReward = 0;
    int m_oldRating = 0, m_newRating = 0;
    int m_currentRpValue = 0;

    CellParts m_gold, m_points, m_rating;
    Ref<Corbeline::UICSpriteFitted> m_brpIcon;
    Delegate<void()> m_endListener;
    std::vector<Handle<TweenC>> m_entryTweens;
    bool m_playRewardShowUpSounds = true;
    /// A tap ends the screen.
    bool m_skipToNextByTapping = false;
};

}  // namespace Brindlemark
