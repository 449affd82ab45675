#include <algorithm>

#include "common/RankLadders.h"
#include "content/AssetTables.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/SpriteS.h"
#include "meta/progression/PathDoor.h"
#include "meta/progression/RankCard.h"
#include "meta/progression/RatingPath.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

constexpr float kBetweenRanks = 0.03f;
constexpr const char* kDark = "272A2B";

}  // namespace

int UIBlockRankProgression::BestOf(const Data::PlayerData& player) {
    return std::max({player.topRewardMmr, player.seasonRecord ? player.seasonRecord->mmr : 0, player.mmr});
}

int UIBlockRankProgression::End() {
    constexpr int kUsual = 3500;
    return RankLadders::LeagueThresholdDataIsAvailable() ? RankLadders::s_leagues[0].rating : kUsual;
}

UIRatingPath::Form UIBlockRankProgression::GetForm() const {
    const auto record = [](const Data::SeasonRecord* season) { return season ? season->mmr : 0; };
    return {.ladder = &RankLadders::s_ranks,
            .claimed = &m_player->claimedRankRewards,
            .bestForRewards = BestOf(*m_player),
            .best = std::max(record(m_player->topSeason), record(m_player->seasonRecord)),
            .cardsBottom = 0.178f,
            .cardsHeight = 0.712f,
            .betweenGroups = kBetweenRanks,
            .nameEnd = 0.84f,
            .doorWidth = 0.65f};
}

float UIBlockRankProgression::WidthOf(int place) const {
    const LadderStep& step = RankLadders::s_ranks[place];
    if (step.step == 0) return UICRankProgressionThreshold::WidthOf(step.group);
    if (m_stepWidth == 0) m_stepWidth = UICRankThresholdCard::Width();
    return m_stepWidth;
}

UIStepCard* UIBlockRankProgression::MakeCard(const UIPlace& place, const CardStep& step) {
    if (step.step.step > 0) return Add<UICRankThresholdCard>(m_road, place, step);
    return Add<UICRankProgressionThreshold>(m_road, place, step, m_player.Get());
}

UIComponent* UIBlockRankProgression::MakeDoor(const UIPlace& place) {
    const int end = End();
    m_stops.emplace_back(end, m_spans.back().stop);
    auto* door = Add<UIPathDoor>(m_road, place,
                                 UIPathDoor::Look{.icon = "leagues_icon",
                                                  .label = "league_plural",
                                                  .isOpen = RankLadders::LeagueThresholdDataIsAvailable()},
                                 Delegate<void()>(this, &UIBlockRankProgression::OpenDoor));
    UIStepCard::AddRatingPlate(Add<UICanvas>(door, kRankCardBottom), end);
    return door;
}

PathBarLook UIBlockRankProgression::LookOfBar(int place) const {
    const auto end = static_cast<size_t>(place) + 1;
    const bool isLast = end == m_cards.size();
    const bool isSafe = isLast ? RankLadders::PlayerIsAtLeagues(m_player->mmr)
                               : m_player->mmr >= m_stops[end].first &&
                                     RankLadders::GetCheckpointIndexAtMmr(m_player->mmr) > place;
    PathBarLook look;
    return isSafe ? look.Lock() : look;
}

/// A post stands where a rank begins, and before the door.
void UIBlockRankProgression::Furnish() {
    const int door = RankLadders::s_ranks.Size();
    for (int i = 1; i <= door; ++i)
        if (i == door || RankLadders::s_ranks[i].step == 0)
            AddPost(m_spans[static_cast<size_t>(i)].left - kBetweenRanks * Height() / 2);
}

/// A band in each rank's colour, and one of plain stone for the door.
void UIBlockRankProgression::DrawGround(UIComponent* c) {
    const Ladder& ladder = RankLadders::s_ranks;
    UIPainter clear(c);
    const float half = kBetweenRanks * Height() / 2;
    float left = -2 * SideMargin();
    for (int i = 0; i < ladder.Size(); ++i) {
        const bool isLast = i + 1 == ladder.Size();
        if (!isLast && ladder[i + 1].step != 0) continue;
        const Span& span = m_spans[static_cast<size_t>(i)];
        const float right = span.left + span.width + half;
        const UIColor color = RankLadders::GetRankColors(ladder[i].group)->headerColor;
        DrawBand(c, left, right - left, color, kDark, BM_RESOURCE::StoneMaterialMultiply_Material);
        left = right;
    }
    constexpr float kShade = 0.75f;
    DrawBand(c, left, m_length + 2 * SideMargin() - left, Color(kShade, kShade, kShade, 1), kDark,
             BM_RESOURCE::StoneMaterial_Material);
}

}  // namespace Brindlemark
