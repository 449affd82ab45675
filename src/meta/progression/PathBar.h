#pragma once

#include "meta/widgets/ProgressBars.h"
#include "ui/widgets/UICProgressBar.h"

namespace Brindlemark {

/// How a stretch of the way up looks.
struct PathBarLook {
    ProgressBarColors now = {"00E5AA", "1C8278", "61F3A9"};
    ProgressBarColors best = {"156C5C", "163531", "29765C"};
    enum class Frame { None, Lines, Pictures } frame = Frame::Lines;

    /// What can't be lost any more: the player is behind a checkpoint.
    static constexpr const char *LOCKED_TOP = "877873", *LOCKED_BOTTOM = "645651", *LOCKED_EDGE = "49403D";
    PathBarLook& Lock() {
        now = {LOCKED_TOP, LOCKED_BOTTOM, LOCKED_EDGE};
        return *this;
    }
    /// Shades of one colour.
    static PathBarLook Of(Color color);
};

/// A stretch of the way to the next reward. One fill shows how far the player is, another one behind it how
/// far they have ever been.
class UICRankThresholdProgressBar final : public Corbeline::UICProgressBar {
  public:
    TYPE_NAME(UICRankThresholdProgressBar)
    /// The best is a share of the bar, like all progress.
    void Construct(UIComponent* parent, int current, int max, float best = 0, const PathBarLook& look = {});
    void UpdateProgressBar() override;

  protected:
    void DrawHandler(UIComponent* c) override;

  private:
    Handle<UISimpleProgressBarChunk> m_fills;
    float m_best = 0;
    PathBarLook::Frame m_frame{};
};

/// A plain bar in the colours of ranks, for later screens.
class UICRankProgressBar final : public Corbeline::UICProgressBar {
  public:
    TYPE_NAME(UICRankProgressBar)
    void Construct(UIComponent* parent, int current, int max);

  protected:
    void DrawDelta(UIPainter&, float, float, float, bool) override {}
};

/// The way to a season's chest, with a light at its end that breathes.
class UICSeasonOverviewChestProgressBar final : public UICanvas {
  public:
    TYPE_NAME(UICSeasonOverviewChestProgressBar)
    /// Shares of the bar: the points, and how far they could reach.
    void Construct(UIComponent* parent, float current, float top);
    void Step() override;

  private:
    Handle<UISimpleProgressBarChunk> m_fills;
    float m_top = 0, m_time = 0;
};

}  // namespace Brindlemark
