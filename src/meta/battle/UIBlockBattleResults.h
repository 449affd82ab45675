#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Data {
class MatchDataObject;
class MatchResponseDataObject;
}  // namespace Data

/// What a ranked battle has brought, in a row of cells that pop up one after the other: gold, the place for a
/// chest, points for the season, and the new rating. The last two are counted. A tap first shows everything
/// at once, and then goes on.
class UIBlockBattleResults final : public UICanvas {
  public:
    TYPE_NAME(UIBlockBattleResults)
    void Construct(UIComponent* container, Delegate<void(bool)> endListener);
    void CreateResultsUI(Data::MatchDataObject* matchData, Data::MatchResponseDataObject* results,
                         bool rankedUp, bool surrendered);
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
        const char* sound;
    };
    UICanvas* CreateCell(UIComponent* parent, const Cell& cell);
    void PopUp(UIComponent* cell, float delay, const char* sound);
    void Count(UIComponent* cell, int from, int to, bool isChange);
    void FinishEntry();
    void Unlink() override;

    Delegate<void(bool)> m_endListener;
    std::vector<Handle<TweenC>> m_entryTweens;
    bool m_skipToNextByTapping = false;
};

}  // namespace Brindlemark
