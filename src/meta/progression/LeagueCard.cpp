#include "meta/progression/LeagueCard.h"

#include <cmath>

#include "base/Numbers.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "meta/progression/Glints.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UICLeaguesThreshold::AddContents() {
    constexpr float kBetweenLights = 0.175f;
    const LadderStep& step = m_step.step;
    const LeagueVisualsDataObject& colors = *RankLadders::GetLeagueColors(step.group);
    AddWall();
    if (step.step == 0) AddHeader();
    if (step.step % 3 == 2) AddCloth();
    if (m_step.isLatest) {
        auto* card = Add<UICBundledFittedTexture>(this, {.width = WIDTH * ParentHeight, .align = {.x = 0}},
                                                  "league_card");
        if (m_step.reward != RewardState::CLAIMED)
            card->SetFilter(RankLadders::GetRankColors(step.group)->thresholdColor);
        Apply(
            card,
            {.tintColor = colors.currentLeagueColor, .tintAmount = 0.3f, .contrast = 0.75f, .alpha = 0.75f});
    }
    AddHighlight("league_highlight", Glints::ClaimableInLeague(), kBetweenLights, -5);
    // The last card's own half is the left one.
    const double left = m_step.isLast ? -WIDTH / 2 : 0;
    AddBottom({.place = {.height = 0.825 * ParentHeight,
                         .margins = {0, 0, 0.025, 0.025, OwnHeight},
                         .align = {.y = 0},
                         .offset = {left, 0.175, ParentHeight},
                         .depth = -300},
               .claimSize = 0.14f,
               .size = 0.115f,
               .apart = kBetweenLights});
    AddLosingInfo();
}

void UICLeaguesThreshold::AddHeader() {
    const int league = m_step.step.group;
    const LeagueVisualsDataObject& colors = *RankLadders::GetLeagueColors(league);
    auto* header = Add<UICanvas>(this, {.width = 4 * OwnHeight,
                                        .height = 0.135 * ParentHeight,
                                        .align = {0, 1},
                                        .offset = {0.04 * ScreenAverage, -0.65 * OwnHeight},
                                        .depth = -300});
    New<ThreePieceHorizontalSprite>(
        header, StripPictures{"rank_progression_rank_header_middle", "", "rank_progression_rank_header_end",
                              DrawnEnd::Right})
        ->SetFilter(colors.bannerColor);
    auto* badge = Add<UICanvas>(header, {.width = 1 * OwnHeight,
                                         .height = 1.25 * ParentHeight,
                                         .align = {.x = 0},
                                         .offset = {-0.5 * OwnWidth, 0.1 * ParentHeight},
                                         .depth = -3});
    New<UICLeagueShieldIcon>(badge, league);
    Add<UICTextFitted>(header,
                       {.width = 0.65 * ParentWidth,
                        .height = 0.6 * ParentHeight,
                        .offset = {0, 0.04, ParentHeight},
                        .depth = -2},
                       I18n::Translate(RankLadders::GetLeagueIdForLeagueNumber(league, false) + "_league"),
                       BMUIConfig::GetCustomGradientFontDataWithOutlineAndShadow(
                           colors.headerGradientTopColor, colors.headerGradientBottomColor, -0.06f));
    auto* top = Add<UICanvas>(
        header,
        {.height = 0.33 * ParentHeight, .align = {.y = 0}, .offset = {0, -1.05, OwnHeight}, .depth = -2});
    m_topText = Add<UICTextFitted>(top, {.width = 0.65 * ParentWidth}, "",
                                   BMUIConfig::GetLeagueTopPercentFontData(colors.bannerColor));
    ShowTopPercentage(m_topShare);
}

/// Each step is a bay of a hall. Its pillar stands where the wall's colour may change.
void UICLeaguesThreshold::AddWall() {
    constexpr double kBay = WIDTH / 270;  // of its drawing, whose pillar reaches 30 to the left
    Add<UICBundledFittedTexture>(this,
                                 {.width = 330 * kBay * ParentHeight,
                                  .align = {.x = 0},
                                  .offset = {-30 * kBay, 0, ParentHeight},
                                  .depth = 1},
                                 "league_bay");
}

/// The wall behind is hung with the league's crest.
void UICLeaguesThreshold::AddCloth() {
    const int league = m_step.step.group;
    auto* cloth = Add<UICBundledFittedTexture>(this,
                                               {.width = 0.8 * WIDTH * ParentHeight,
                                                .height = 0.45 * ParentHeight,
                                                .align = {0, 1},
                                                .offset = {0.1 * WIDTH, -0.08, ParentHeight},
                                                .depth = -2},
                                               "league_cloth");
    cloth->SetFilter(RankLadders::GetLeagueColors(league)->bannerColor);
    auto* badge = Add<UICanvas>(cloth, {.width = 0.62 * ParentWidth, .height = 1 * OwnWidth, .depth = -1});
    New<UICLeagueShieldIcon>(badge, league);
}

std::string UICLeaguesThreshold::TopPercentText(float share) {
    static constexpr float kLimits[] = {0.02f, 0.001f, 0.0001f, 0.00001f};
    int digits = 1;
    for (const float limit : kLimits)
        if (share < limit) ++digits;
    if (digits > 4) digits = 6;
    const double factor = std::pow(10, digits);
    return I18n::Number(DoubleText(std::nearbyint(static_cast<double>(share) * 100 * factor) / factor));
}

void UICLeaguesThreshold::ShowTopPercentage(float share) {
    m_topShare = share;
    if (!m_topText || share <= 0) return;
    if (m_topText->m_childs.empty()) Add<UITextGround>(m_topText, {.depth = 1});  // walls are as bright
    m_topText->SetText(I18n::Translate("top_percentage", {TopPercentText(share)}));
    m_topText->Update();
}

/// From here on players who stay away lose rating.
void UICLeaguesThreshold::AddLosingInfo() {
    const int limit = GameConfig::m_leagueConfigs->backgroundLosingMmrThreshold;
    const int place = RankLadders::s_leagues.StepAt(limit);
    if (place != m_step.place || m_step.isLast) return;
    Add<UIInfoButton>(m_bottom,
                      {.width = 1 * OwnHeight,
                       .height = 0.085 * ParentHeight,
                       .align = {.y = 0},
                       .offset = {0, 3, OwnHeight},
                       .depth = -10},
                      UICToolTip::Paragraph{I18n::Translate("leagues_mmr_tooltip_header"),
                                            I18n::Translate("leagues_mmr_tooltip_text"), "FCBA03"});
}

}  // namespace Brindlemark
