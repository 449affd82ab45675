#include "meta/progression/PathBar.h"

#include <cmath>

#include "framework/Main.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using enum RelativeTo;
using Position = GeometryGenerator::Position;

PathBarLook PathBarLook::Of(Color color) {
    const auto shade = [](Color from, Color to, float share) { return UIColor(Lerp(from, to, share)); };
    const Color top = shade(color, kWhite, 0.15f);
    const ProgressBarColors now = {top, shade(top, kBlack, 0.275f), shade(top, kWhite, 0.4f)};
    return {.now = now,
            .best = {shade(now.m_fillTop, kBlack, 0.6f), shade(now.m_fillBottom, kBlack, 0.6f),
                     shade(now.m_fillEdge, kBlack, 0.6f)}};
}

void UICRankThresholdProgressBar::Construct(UIComponent* parent, int current, int max, float best,
                                            const PathBarLook& look) {
    UICProgressBar::Construct(parent, current, max);
    m_best = best;
    m_frame = look.frame;
    const bool hasPictures = m_frame == PathBarLook::Frame::Pictures;
    if (hasPictures)
        New<ThreePieceHorizontalSprite>(this,
                                        StripPictures::Of("rank_progression_badge_minibar", DrawnEnd::Right));
    // Pictures have a dark inside, in front of which it lies.
    m_fills = Add<UISimpleProgressBarChunk>(
        this, hasPictures ? UIPlace{.width = 0.8 * ParentWidth, .height = 0.56 * ParentHeight, .depth = -3}
                          : UIPlace());
    m_fills->SetProgressbarProperties(m_currentProgress, m_best, look.now, look.best);
    m_fills->SetEdges(0.185f, 0);
}

void UICRankThresholdProgressBar::UpdateProgressBar() {
    m_fills->SetProgressbarProperties(m_currentProgress, m_best);
}

void UICRankThresholdProgressBar::DrawHandler(UIComponent* c) {
    UIPainter painter(c);
    UpdateProgressBar();
    if (m_frame != PathBarLook::Frame::Lines) return;
    constexpr const char *kLight = "746760", *kDark = "3A363E";
    const float x = c->m_actualWidth / 2, y = c->m_actualHeight / 2, line = 0.1f * c->m_actualHeight;
    const auto draw = [&](Vector2 from, Vector2 to, const char* color, float width, Position side) {
        painter.Stroke({from, to}, color, {width, side}, {.depth = -0.25f});
    };
    for (const float edge : {y, -y}) {
        draw({-x, edge}, {x, edge}, kLight, line, edge > 0 ? Position::Outside : Position::Inside);
        draw({-x, edge}, {x, edge}, kDark, line, edge > 0 ? Position::Inside : Position::Outside);
    }
    draw({-x, line - y}, {-x, y - line}, kDark, 0.75f * line, Position::Inside);
    draw({x, line - y}, {x, y - line}, kLight, 0.75f * line, Position::Outside);
}

void UICRankProgressBar::Construct(UIComponent* parent, int current, int max) {
    UICProgressBar::Construct(parent, current, max);
    m_fillTopColor = "#FFFFFF";
    m_fillCenterColor = "#A5F3FF";
    m_fillBottomColor = "#80EEFF";
    m_bgColorTop = "#53596b";
    m_bgColorBottom = "#3a3f4c";
    m_outerBordersColor = "#404553";
    m_borderWidth = 0.2f;
    m_targetProgress = 1;
}

// --- To a chest

void UICSeasonOverviewChestProgressBar::Construct(UIComponent* parent, float current, float top) {
    UICanvas::Construct(parent);
    m_top = top;
    m_fills = New<UISimpleProgressBarChunk>(this);
    m_fills->SetProgressbarProperties(current, top, {"1FFFAC", "0E4B2C", "689077"},
                                      {"2B5E3F", "08160E", "387450"});
    m_fills->SetEdges(0.15f, 0);
}

void UICSeasonOverviewChestProgressBar::Step() {
    constexpr float kBreath = 5.33f, kLength = 2;  // in seconds, and in heights of the bar
    UICanvas::Step();
    m_time = std::fmod(m_time + Main::m_gameDeltaTime, kBreath);
    const float breath = 0.5f + 0.5f * std::sin(m_time / kBreath * 2 * glm::pi<float>());
    m_fills->SetLight(m_top - kLength * GetActualHeight() / GetActualWidth(), m_top, 0.11f + 0.04f * breath,
                      "00FF9F");
}

}  // namespace Brindlemark
