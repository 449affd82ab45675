#include <algorithm>

#include "common/RankLadders.h"
#include "content/AssetTables.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "data/Season.h"
#include "meta/progression/LeagueCard.h"
#include "meta/progression/PathDoor.h"
#include "meta/progression/RatingPath.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

int UIBlockLeagueProgression::BestOf(const Data::PlayerData& player) {
    return std::max(player.seasonRecord ? player.seasonRecord->mmr : 0, player.mmr);
}

UIRatingPath::Form UIBlockLeagueProgression::GetForm() const {
    return {.ladder = &RankLadders::s_leagues,
            .claimed = &m_player->claimedLeagueRewards,
            .bestForRewards = BestOf(*m_player),
            .best = m_player->seasonRecord ? m_player->seasonRecord->mmr : 0,
            .cardStop = UICLeaguesThreshold::WIDTH / 2,
            .nameEnd = 1.15f,
            .isDoorFirst = true,
            .doorWidth = 0.45f};
}

float UIBlockLeagueProgression::WidthOf(int place) const {
    return place + 1 == RankLadders::s_leagues.Size() ? 2 * UICLeaguesThreshold::WIDTH
                                                      : UICLeaguesThreshold::WIDTH;
}

UIStepCard* UIBlockLeagueProgression::MakeCard(const UIPlace& place, const CardStep& step) {
    return Add<UICLeaguesThreshold>(m_road, place, step);
}

UIComponent* UIBlockLeagueProgression::MakeDoor(const UIPlace& place) {
    return Add<UIPathDoor>(
        m_road, place, UIPathDoor::Look{.icon = "ranks_icon", .label = "rank_plural", .leadsRight = false},
        Delegate<void()>(this, &UIBlockLeagueProgression::OpenDoor));
}

PathBarLook UIBlockLeagueProgression::LookOfBar(int place) const {
    return PathBarLook::Of(
        UIColor(RankLadders::GetLeagueColors(RankLadders::s_leagues[place].group)->progressbarColor));
}

/// On the way to the last step the marker already stands there.
float UIBlockLeagueProgression::PlaceOf(int rating) const {
    const bool isAtEnd = m_stops.size() > 1 && rating >= m_stops[m_stops.size() - 2].first;
    return isAtEnd ? m_stops.back().second : UIRatingPath::PlaceOf(rating);
}

/// A post beside each card, and a sign for how far the player has ever been.
void UIBlockLeagueProgression::Furnish() {
    for (size_t i = 0; i < m_cards.size(); ++i)
        AddPost(m_spans[i].left);
    const int best = m_player->CalculateTopMmr();
    if (!RankLadders::PlayerIsAtLeagues(m_player->mmr) || best <= m_player->mmr) return;
    const FontData grey = BMUIConfig::GetCustomFontDataWithOutlineAndShadow("AAAAAA", -0.06f);
    // Where the bar shows it, or beside the rating of now, which would cover it; there it points nowhere.
    const float place = UIRatingPath::PlaceOf(best), beside = PlaceOf(m_player->mmr) + 0.95f * MarkerWidth();
    auto* marker = AddMarker(std::max(place, beside), best, -320, grey);
    auto* plate = static_cast<UISpriteBase*>(marker->m_childs.front().Get());
    if (place < beside) plate->SetFrame(SpriteS::GetFrame("rank_progression_rating_beside"));
    Apply(plate, {.brightness = -0.5f, .contrast = -0.5f});
    Add<Corbeline::UICTextFitted>(marker,
                                  {.width = 0.85 * ParentWidth,
                                   .height = 0.36 * ParentHeight,
                                   .align = {.y = 0},
                                   .offset = {0, -0.75, OwnHeight},
                                   .depth = -2},
                                  I18n::Translate("personal_best_text"), grey);
}

void UIBlockLeagueProgression::ShowTopPercentages(const OrderedMap<std::string, float>& shares) {
    for (const Handle<UIStepCard>& card : m_cards) {
        const std::string& league =
            RankLadders::m_leagueThresholds[static_cast<size_t>(card->GetStep().place)]->leagueName;
        if (const float* share = shares.Find(league))
            static_cast<UICLeaguesThreshold*>(card.Get())->ShowTopPercentage(*share);
    }
}

void UIBlockLeagueProgression::DrawGround(UIComponent* c) {
    constexpr float kShade = 0.75f, kUnreached = 0.45f;
    UIPainter clear(c);
    const UIColor dark = "272A2B";
    const float start = m_spans.front().left;
    DrawBand(c, -SideMargin(), start + SideMargin(), Color(kShade, kShade, kShade, 1),
             Color(kShade * dark.r, kShade * dark.g, kShade * dark.b, dark.a),
             BM_RESOURCE::StoneMaterial_Material);
    for (size_t i = 0; i < m_cards.size(); ++i) {
        const CardStep& step = m_cards[i]->GetStep();
        Color color = UIColor(RankLadders::GetLeagueColors(step.step.group)->backgroundColor);
        if (step.reward == RewardState::NOT_EARNED) color = Lerp(color, kBlack, kUnreached);
        const bool isLast = i + 1 == m_cards.size();
        DrawBand(c, m_spans[i].left, m_spans[i].width * (isLast ? 2.0f : 1.0f), color, dark,
                 BM_RESOURCE::StoneMaterialMultiply_Material);
    }
}

}  // namespace Brindlemark
