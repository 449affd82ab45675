#include "meta/progression/SeasonBar.h"

#include <algorithm>
#include <cmath>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/progression/BonusBar.h"
#include "meta/progression/EraPlate.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/core/LayerCamera.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

/// By how much the active step is wider than the others.
constexpr float kWidening = 1.75f;
/// Of the window, in widths of the whole; of the off-season, in widths of the window.
constexpr float kWindowMargin = 0.05f, kOffSeasonWidth = 0.5f;
/// Of the rewards, in heights of the track.
constexpr float kRewardSize = 1.95f;
constexpr Vector2 kTrack{0.5f, 0.225f};

/// What lies over a step that can't be filled, or no longer.
UICanvas* AddCover(UIComponent* segment, const std::string& look, float depth) {
    return Add<ThreePieceHorizontalSprite>(
        segment, {.height = 1.14 * ParentHeight, .margins = {-0.06, 0, ParentHeight}, .depth = depth},
        StripPictures{look + "_2", look + "_1", look + "_3"});
}

/// A plate with a golden rim, which the era's picture covers.
void DrawPassButton(UIComponent* c) {
    constexpr float kCorner = 0.12f, kRim = 0.175f;
    UIPainter painter(c);
    const float width = c->m_actualWidth, height = c->m_actualHeight;
    painter.Fill(DebugDraw::GetRoundedRect(width + kRim * height, (1 + kRim) * height,
                                           (kCorner + kRim / 2) * height, 5),
                 VerticalGradient{"#8f632b", "#fae269"});
    painter.Fill(painter.RoundedRect(kCorner * height, 4), VerticalGradient{"#5c5920", "#333011"},
                 {.depth = -0.1f});
}

/// The picture is dark and calm behind the words, and lanterns shine at its ends.
void DrawPassShade(UIComponent* c) {
    const Color dark = UIColor("#1c0d38d8"), clear = UIColor("#1c0d3800");
    const float width = c->m_actualWidth, height = c->m_actualHeight, end = std::round(0.16f * width);
    const Vector2 right{(width - end) / 2, 0};
    UIPainter painter(c);
    painter.Fill(DebugDraw::GetRect(width - 2 * end, height), dark);
    painter.Fill(DebugDraw::GetRect(end, height, -right), HorizontalGradient{clear, dark});
    painter.Fill(DebugDraw::GetRect(end, height, right), HorizontalGradient{dark, clear});
}

}  // namespace

void UICSeasonProgressBarWithThresholds::Construct(UIComponent* parent, const Data::PlayerData* player,
                                                   const Start& start, const Size& size) {
    UICanvas::Construct(parent, false, "Season path");
    m_player = player;
    m_season = GameConfig::m_seasonConfig;
    m_start = start;
    if (m_season->HasEnded()) m_start.getPass = nullptr;  // it would bring nothing
    m_path = SeasonPath(*m_season);
    m_hasPass = player->seasonData && player->seasonData->seasonPass;
    while (m_firstLocked < StepCount() && m_season->SecondsLeftToThreshold(m_firstLocked) <= 0)
        ++m_firstLocked;
    if (m_firstLocked == StepCount()) m_firstLocked = std::numeric_limits<int>::max();

    m_points = m_target = static_cast<float>(start.points);
    m_bonusEnd = m_points + static_cast<float>(start.bonusPoints);
    m_active = m_path.StepAt(start.points);
    m_shade = m_hasPass && !start.revealsPass ? 0 : 0.5f;
    if (m_active < StepCount()) m_wide = m_active;
    m_segments.resize(static_cast<size_t>(StepCount()) + 1);
    if (StepCount() == 0) return;

    auto* container =
        Add<UICanvas>(this, {.width = size.width * ParentWidth, .height = size.height * OwnWidth}, false,
                      "progressContainer");
    AddWindow(container, size);
    AddEnds(container);
    if (start.revealsPass && m_hasPass) RevealPass();
}

// --- What it is made of

void UICSeasonProgressBarWithThresholds::AddWindow(UIComponent* container, const Size& size) {
    constexpr float kBorder = 0.113f;  // of the frame around the track, in heights
    // The model for all: a path of so many steps is so many times as wide as a window of that size.
    constexpr float kModelSteps = 15, kModelWidth = 2.15f;
    constexpr Vector2 kModelWindow{0.93f, 0.35f};
    const float steps = static_cast<float>(StepCount()), height = size.height - 2 * kWindowMargin;
    const float widest = steps + (m_wide ? kWidening : 0);
    m_pathWidth =
        kModelWindow.x * size.height / (kModelWindow.y * size.width) * kModelWidth * widest / kModelSteps;
    m_border = height / m_pathWidth * (kTrack.x / 2 + kBorder);

    m_window = New<UICSeasonProgressBarScrollableCanvas>(
        container, m_start.tapped ? "Reward screen" : "scrollableCanvas", !m_start.tapped);
    m_window->SetHitAction(m_start.tapped);
    m_window->SetMargins({0, 0, kWindowMargin, kWindowMargin, ParentWidth});
    auto* sections = Add<UIHorizontalList>(m_window, {.height = 1 * ParentHeight});
    sections->SetSpacing(0.2f, OwnHeight);
    auto* path = Add<UICanvas>(sections, {.width = m_pathWidth * ParentWidth}, false, "mainBackground");
    m_ground = AddGround(path, 0.75f, "deb_season_bg");
    m_ground->SetOverrideMaterial(
        ResourceManager::GetMaterial(BM_RESOURCE::SeasonProgressBarBackground_Material));
    m_track = AddTrack(path, kTrack, 0);
    for (int step = 0; step < StepCount(); ++step)
        AddStep(step);

    auto* offSeason =
        Add<UICanvas>(sections, {.width = kOffSeasonWidth * ParentWidth}, false, "offseasonBackground");
    AddGround(offSeason, 0.6f, "deb_season_bg_offseason");
    AddPost(path, 1);
    AddPost(offSeason, 0);
    AddOffSeason(AddTrack(offSeason, {-0.05f, kTrack.y}, -0.3625f));
    MakeActive(m_active);
    ScrollToStart();
}

UISpriteBase* UICSeasonProgressBarWithThresholds::AddGround(UIComponent* section, float height,
                                                            const char* picture) {
    auto* place = New<UICanvas>(section);
    place->SetMarginsWithSizeAndOffset({1, height}, {0, 0.01f}, OwnHeight);
    auto* ground = New<UISprite>(place, SpriteS::GetFrame(picture));
    New<UIBackgroundShadow>(ground);
    return ground;
}

/// Where a section ends, on the left or the right.
void UICSeasonProgressBarWithThresholds::AddPost(UIComponent* section, float side) {
    auto* place = Add<UICanvas>(section, {.width = 0.3 * OwnHeight,
                                          .align = {.x = side},
                                          .offset = {0.3 * (side - 0.5), 0, OwnHeight},
                                          .depth = -8});
    place->SetMargins({0, 0.08, OwnHeight});
    New<UICSpriteFitted>(place, SpriteS::GetFrame("deb_season_decoration_small"));
}

/// Sizes are in heights of the section.
UICanvas* UICSeasonProgressBarWithThresholds::AddTrack(UIComponent* section, Vector2 size, float offset) {
    auto* place = Add<UICanvas>(section, {.depth = -2});
    place->SetMarginsWithSizeAndOffset(size, {offset, 0.02f}, OwnHeight);
    return AddSeasonFrame(place);
}

void UICSeasonProgressBarWithThresholds::AddStep(int step) {
    Segment& segment = SegmentOf(step);
    segment.canvas = Add<UICanvas>(m_track, {.align = {.x = 0}}, false, "SubBarCanvas");
    segment.canvas->SetMargins({0.1, 0, ParentHeight});
    segment.end = Add<UICanvas>(m_track, {.width = 3 * ParentHeight, .depth = -10}, false, "End of step");
    PlaceSegment(step);
    if (step < m_active)
        AddCover(segment.canvas, "deb_segment_sealed", -2);
    else if (step >= m_firstLocked)
        AddCover(segment.canvas, "deb_segment_locked", -1);
    else
        AddBar(step);
    if (step == m_firstLocked) AddUnlockTimer(segment.canvas);

    // After a battle a tap goes on, wherever it is.
    const bool isExplained = static_cast<bool>(m_start.claim);
    const Data::PlayerSeasonData* own = m_player->seasonData;
    const auto addReward = [&](const auto& rewards, bool isPremium) {
        const float side = isPremium ? -1.0f : 1.0f, distance = RewardGap() + kRewardSize / 2;
        const auto index = static_cast<size_t>(step);
        if (index >= rewards.size()) return static_cast<UISeasonReward*>(nullptr);
        return Add<UISeasonReward>(
            segment.end,
            {.width = kRewardSize * ParentHeight,
             .height = kRewardSize * ParentHeight,
             .offset = {0.08, side * distance, ParentHeight}},
            UISeasonReward::Kind{
                .chest = rewards[index]->gacha,
                .rank = own ? own->RankOfReward(step, isPremium, m_player->rank) : m_player->rank,
                .isPremium = isPremium,
                .isExplained = isExplained},
            StatusOf(step, isPremium));
    };
    segment.free = addReward(m_season->freeRewards, false);
    segment.premium = addReward(m_season->premiumRewards, true);
    if (m_start.claim && step < m_active && !IsClaimed(step)) AddClaimButton(segment.end, step);
}

void UICSeasonProgressBarWithThresholds::AddBar(int step) {
    const float length = static_cast<float>(m_path.EndOf(step) - m_path.StartOf(step));
    const float trailSpeed = std::clamp(0.2f - 0.15f * std::sqrt(std::min(length / 2000, 1.0f)), 0.0f, 0.1f);
    SegmentOf(step).bar = New<UICProgressBarWithBonus>(
        SegmentOf(step).canvas, UICProgressBarWithBonus::Progress(), BonusBarLook(), trailSpeed);
    if (!m_start.claim) return;  // after a battle a tap goes on
    auto* area = Add<UICanvas>(SegmentOf(step).bar, {.depth = -5}, true, "Points of the season");
    area->SetHitAction(
        {area, [area] { New<UICToolTip>(area, I18n::Translate("season_path_bar_tooltip"))->Open(); }});
}

void UICSeasonProgressBarWithThresholds::AddOffSeason(UICanvas* track) {
    Segment& segment = m_segments.back();
    segment.canvas = New<UICanvas>(track, false, "SubBarCanvas");
    segment.canvas->SetMargins({0.1, 0, ParentHeight});
    if (m_firstLocked < StepCount())
        AddCover(segment.canvas, "deb_segment_locked", -1);
    else
        AddBar(StepCount());
    const std::string& chest = GameConfig::m_eraConfig->postSeasonRewardGacha;
    if (m_season->offseasonStepRp <= 0 || chest.empty()) return;
    segment.end = Add<UICanvas>(
        track,
        {.width = 2.25 * ParentHeight, .align = {.x = 1}, .offset = {3.1, 0, ParentHeight}, .depth = -10});
    segment.free =
        Add<UISeasonReward>(segment.end, {.width = 2.5 * ParentHeight, .height = 2.5 * ParentHeight},
                            UISeasonReward::Kind{.chest = chest,
                                                 .rank = m_player->rank,
                                                 .isOffSeason = true,
                                                 .isExplained = static_cast<bool>(m_start.claim)},
                            UISeasonReward::Status{.isFarAway = m_active < StepCount()});
    int first = 0;
    const int waiting = m_player->NumberOfUnclaimedOffSeasonRewards(first);
    if (waiting == 0) return;
    UIComponent* place = segment.free;
    if (m_start.claim) {
        place = AddClaimButton(segment.end, first);
        place->Place({.width = 3.5 * ParentHeight, .offset = {0, -2, ParentHeight}});
    }
    Add<UICNotificationSingle>(place, {.depth = -30}, RewardNotification, waiting);
}

UICanvas* UICSeasonProgressBarWithThresholds::AddClaimButton(UIComponent* parent, int reward) {
    auto* place =
        Add<UICanvas>(parent, {.width = 1.12 * ParentWidth, .height = 1.56 * ParentHeight, .depth = -40});
    auto* button = New<UICButton>(place);
    button->SetHitAction({this, [this, reward, button] { m_start.claim(reward, button); }});
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::Green, ButtonBevelSize::Small);
    button->SetText(I18n::Translate("Claim!"), BMUIConfig::GetDefaultWhiteFontDataWithOutline());
    return place;
}

/// The lock goes when the time has come.
void UICSeasonProgressBarWithThresholds::AddUnlockTimer(UIComponent* segment) {
    auto* row = Add<UICanvas>(segment, {.height = 0.8 * ParentHeight, .depth = -3}, false, "unlockTimer");
    auto* lock = Add<UICSpriteFitted>(
        row, {.width = 1.1 * ParentHeight, .height = 1.1 * ParentHeight, .align = {.x = 0}},
        SpriteS::GetFrame("lock"));
    auto* timer = Add<UICTimerText>(row, {.offset = {0.62, 0, ParentHeight}}, 0,
                                    BMUIConfig::GetSeasonOverviewCathegoryFontData(), "", "",
                                    I18n::Translate("unlocked"));
    timer->SetTimerDelegates(
        {this, [this] { return m_season->SecondsLeftToThreshold(0); }},
        {lock,
         [lock] { lock->ScaleTo({.to = 0, .seconds = 0.4f, .after = 1, .style = TweenStyle::CubicInOut}); }});
}

/// They stand in front of the window.
void UICSeasonProgressBarWithThresholds::AddEnds(UIComponent* container) {
    auto* ends = Add<UICanvas>(container, {.depth = -60}, false, "Ends");
    ends->SetMargins({0, 0, kWindowMargin, kWindowMargin, ParentWidth});
    for (const float side : {0.0f, 1.0f}) {
        Frame* frame = SpriteS::GetFrame("deb_season_decoration");
        if (frame) frame->flipX = side == 1;
        auto* end = Add<UICanvas>(
            ends,
            {.width = 1 * OwnHeight, .align = {.x = side}, .offset = {0.28 * side - 0.14, 0.007, OwnHeight}});
        auto* picture = Add<UICSpriteFitted>(end, {.align = {.x = side}}, frame);
        if (!m_start.tapped) picture->SetTouchable();  // what has slid behind it takes no taps there
        if (side == 1) continue;
        m_badge = Add<UICSeasonPassIcon>(
            picture, {.width = 0.75 * ParentWidth, .offset = {0, -0.25, ParentHeight}, .depth = -8},
            m_hasPass, !m_hasPass);
        if (m_hasPass || m_start.tapped || !m_start.getPass) continue;
        m_badge->SetTouchable();
        m_badge->SetHitAction({this, [this] {
                                   if (GameManager::m_ftueManager->IsFirstFtueCompleted())
                                       return m_start.getPass();
                                   UIForegroundText::AddDefaultFloatingTextToUIElement(
                                       m_badge, "disabled_for_tutorial");
                               }});
    }
    if (!m_hasPass && m_player->seasonData && m_start.getPass && !GameManager::m_ftueManager->RunFtue())
        AddPassButton();
    m_ends = ends;
}

void UICSeasonProgressBarWithThresholds::AddPassButton() {
    auto* button = Add<UICButton>(m_badge,
                                  {.width = 5 * OwnHeight,
                                   .height = Between(0.8, 0.7) * ParentHeight,
                                   .align = {0, 0},
                                   .offset = {0.25, -1.75, OwnHeight},
                                   .depth = 5},
                                  m_start.getPass);
    button->SetDrawHandler(&DrawPassButton);
    Add<UIEraPlate>(button, {.depth = -0.5f, .ignoreParentMargins = true}, false);
    Add<UICanvas>(button, {.depth = -0.6f, .ignoreParentMargins = true})->SetDrawHandler(&DrawPassShade);
    New<UIBackgroundShadow>(button, 1.35f);
    button->SetText(I18n::Translate("get_season_pass_text"), BMUIConfig::GetBannerNameFontData());
    m_passButton = button;
    TransformS::SetScale(button->m_TC, Vector3(0, 0, 1));  // until it comes
}

/// It grows out of the badge.
void UICSeasonProgressBarWithThresholds::TweenSeasonPassButtonIn(float delay) {
    constexpr float kSeconds = 0.6f;
    if (!m_passButton) return;
    const Vector3 rest = m_passButton->m_TC->transform->LocalPosition();
    const auto grow = [this, rest](float share) {
        TransformS::SetPosition(m_passButton->m_TC, Vector3(share * share * rest.x, share * rest.y, rest.z));
        TransformS::SetScale(m_passButton->m_TC, Vector3(share, share, 1));
    };
    grow(0);
    TweenC* tween = TweenS::AddFloatTween(m_passButton->m_entity, TweenStyle::CubicOut, 0, 1, kSeconds, delay,
                                          {this, grow});
    TweenS::SetRemoveComponentAtFinish(tween, true);
}

// --- Places

float UICSeasonProgressBarWithThresholds::EdgeOf(int step) const {
    float edge = static_cast<float>(step), all = static_cast<float>(StepCount());
    if (m_wide) {
        all += kWidening;
        if (step > *m_wide) edge += kWidening * (step == *m_wide + 1 ? 1 - m_turned : 1);
    }
    return edge / all;
}

void UICSeasonProgressBarWithThresholds::PlaceSegment(int step) {
    const Segment& segment = SegmentOf(step);
    const float start = EdgeOf(step), end = EdgeOf(step + 1);
    segment.canvas->Place(
        {.width = (end - start) * ParentWidth, .offset = {start * ParentWidth, 0 * ParentWidth}});
    segment.end->Place({.offset = {(end - 0.5f) * ParentWidth, 0 * ParentWidth}});
}

float UICSeasonProgressBarWithThresholds::PlaceOf(float points) const {
    const int step = m_path.StepAt(static_cast<int>(points));
    if (step >= StepCount()) return 1;
    const auto start = static_cast<float>(m_path.StartOf(step)), end = static_cast<float>(m_path.EndOf(step));
    return std::lerp(EdgeOf(step), EdgeOf(step + 1), (points - start) / (end - start));
}

void UICSeasonProgressBarWithThresholds::ScrollToStart() {
    constexpr float kSlowest = 2;  // seconds for the whole way
    int shown = m_active;
    if (m_start.claim && !m_player->claimedSeasonPathRewards.IsNull())
        shown = m_path.FirstUnclaimed(m_start.points, *m_player->claimedSeasonPathRewards).value_or(m_active);
    // The step's end comes to the window's middle.
    const float end = shown < StepCount() ? m_pathWidth * EdgeOf(shown + 1) : m_pathWidth + kOffSeasonWidth;
    float left = std::max(end - 0.5f, 0.0f);
    // Further on where the post at the right would cover a part of the count.
    constexpr float kWhole = 0.84f, kHidden = 1;
    const float middle = (EdgeOf(m_active) + EdgeOf(m_active + 1)) / 2;
    const float count = m_pathWidth * std::lerp(m_border, 1 - m_border, middle);
    if (m_active < StepCount() && count > left + kWhole && count < left + kHidden) left = count - kWhole;
    const float goal = std::clamp(left / (m_pathWidth + kOffSeasonWidth - 1), 0.0f, 1.0f);
    const float from = m_start.scrolledTo.value_or(goal);
    m_window->SetScrollPosition(from, 0);
    if (std::abs(goal - from) <= 0.01f) return;
    m_slide =
        TweenS::AddFloatTween(m_entity, TweenStyle::CubicInOut, from, goal, kSlowest * std::abs(goal - from),
                              0, {this, [this](float x) { m_window->SetScrollPosition(x, 0); }});
    TweenS::SetRemoveComponentAtFinish(m_slide, true);
}

float UICSeasonProgressBarWithThresholds::ScrollPosition() const {
    return m_window ? m_window->ScrollPosition().x : 0;
}

void UICSeasonProgressBarWithThresholds::AllowCanvasScrolling() {
    if (!m_window) return;
    m_window->StopScrollInertia();
    m_window->UnfreezeScroll();
}

// --- What it shows

bool UICSeasonProgressBarWithThresholds::IsClaimed(int step) const {
    const auto& claimed = m_player->claimedSeasonPathRewards;
    return !claimed.IsNull() && std::ranges::find(*claimed, step) != claimed->end();
}

UISeasonReward::Status UICSeasonProgressBarWithThresholds::StatusOf(int step, bool isPremium) const {
    const bool isReached = step < m_active, isClaimed = isReached && IsClaimed(step);
    return {.isClaimed = isClaimed,
            .isWaiting = m_start.claim && !isPremium && isReached && !isClaimed,
            .isLocked = isPremium && (!m_hasPass || m_start.revealsPass)};
}

void UICSeasonProgressBarWithThresholds::ShowProgress() {
    for (int step = m_active; step <= std::max(m_active, StepCount()); ++step) {
        const Segment& segment = SegmentOf(step);
        if (!segment.bar) continue;
        const auto start = static_cast<float>(m_path.StartOf(step));
        const float length = std::max(static_cast<float>(m_path.EndOf(step)) - start, 1.0f);
        const auto share = [&](float points) { return std::max(points - start, 0.0f) / length; };
        segment.bar->SetProgress({share(m_points), share(m_target), share(m_bonusEnd)});
    }
    const int start = m_path.StartOf(m_active);
    if (m_count)
        m_count->SetText(std::to_string(static_cast<int>(std::round(m_points)) - start) + " / " +
                         std::to_string(m_path.EndOf(m_active) - start));
    // What is still to be reached lies in the shade, and all that needs the season pass.
    const Rect part = m_ground->m_frame->GetUVRect();
    const float place = m_border + PlaceOf(m_points) * (1 - 2 * m_border);
    Engine::Properties& shade = m_ground->m_overrideMaterial->m_properties;
    shade.SetFloat("_DarkenDirX", m_active < StepCount() ? 1 : 0);
    shade.SetFloat("_DarkenMinX", part.x + place * part.width);
    shade.SetFloat("_DarkenMaxX", part.x + 2 * part.width);
    shade.SetFloat("_DarkenDirY", m_shade > 0 ? 1 : 0);
    shade.SetFloat("_DarkenMinY", part.y);
    shade.SetFloat("_DarkenMaxY", part.y + m_shade * part.height);
}

void UICSeasonProgressBarWithThresholds::Step() {
    UICanvas::Step();
    // In front of the window, whose camera comes with its first layout.
    if (m_ends && !m_ends->m_uniqueCamera && m_window->WindowTC()) GiveOwnCamera(m_ends, "Ends of the path");
    // It follows a finger at once.
    if (m_slide && m_window->m_TAC && m_window->m_TAC->m_touchCount > 0) TweenS::RemoveComponent(m_slide);
    // While all of it pops up, nothing can be laid out.
    if (m_window && m_TC->transform->LocalScale().x == 1) ShowRewards();
}

/// They are largest in the middle of the window, where they fill the room beside the track.
void UICSeasonProgressBarWithThresholds::ShowRewards() {
    constexpr float kSmallest = 0.75f, kFollowing = 0.175f, kBorder = 0.02f;
    if (!m_window->WindowTC()) return;
    const float middle = m_window->WindowTC()->transform->Position().x, width = m_window->GetActualWidth();
    const float track = m_track->GetActualHeight(), gap = RewardGap() * track, whole = kRewardSize * track;
    const float largest = ((0.5f - kBorder) * m_window->GetActualHeight() - gap) / whole;
    for (const Segment& segment : m_segments) {
        if (!segment.end) continue;
        const float inside = width / 2 - std::abs(segment.end->m_TC->transform->Position().x - middle);
        if (inside < -segment.end->GetActualWidth()) continue;
        const float nearness = std::min(std::sqrt(std::max(inside, 0.0f) / (0.475f * width)), 1.0f);
        const float goal = std::lerp(kSmallest, largest, nearness);
        for (const Handle<UISeasonReward>& reward : {segment.free, segment.premium}) {
            if (!reward) continue;
            reward->Fill();
            const float size = std::lerp(reward->m_TC->transform->LocalScale().x, goal, kFollowing);
            TransformS::SetScale(reward->m_TC, Vector3(size, size, 1));
            if (&segment == &m_segments.back()) continue;
            const Vector3 place = reward->m_TC->transform->LocalPosition();
            const float side = reward == segment.free ? 1.0f : -1.0f;
            TransformS::SetPosition(reward->m_TC, Vector3(place.x, side * (gap + whole / 2 * size), place.z));
        }
    }
}

/// The pass was bought: the lower half comes out of the shade, the rewards light up, and the locks break one
/// by one.
void UICSeasonProgressBarWithThresholds::RevealPass() {
    constexpr float kSeconds = 2, kDelay = 0.3f;
    TimerS::CallLater(m_entity, "premiumReveal", 1.1,
                      {this, [] { SoundManager::PlayUISound("/PremiumRewardsReveal"); }});
    const auto reveal = [this](float time) {
        const float light = std::clamp((time - 0.45f) / 0.45f, 0.0f, 1.0f);
        m_shade = 0.5f * (1 - std::min(2 * time, 1.0f));
        ShowProgress();
        for (const Segment& segment : m_segments)
            if (segment.premium) segment.premium->ShowUnlocked(light);
    };
    TweenC* tween =
        TweenS::AddFloatTween(m_entity, TweenStyle::CubicInOut, 0, 1, kSeconds, kDelay, {this, reveal});
    TweenS::SetRemoveComponentAtFinish(tween, true);
    TweenS::AddTweenEndEventListener(
        tween, {this, [this] {
                    for (int step = 0; step < StepCount(); ++step) {
                        const float distance = static_cast<float>(step - m_active) / 2.5f;
                        if (const auto& reward = SegmentOf(step).premium)
                            reward->BreakLock(0.1f * static_cast<float>(step),
                                              0.25f * std::exp(-0.08f * distance * distance));
                    }
                }});
}

// --- Counting

void UICSeasonProgressBarWithThresholds::Count(int points, int bonus, const Counting& counting) {
    const int start = static_cast<int>(m_points);
    const auto parts = PlanSeasonGain(m_path, start, points, bonus, m_firstLocked);
    if (StepCount() > 0) m_parts.assign(parts.begin(), parts.end());
    m_goal = start + points + bonus;
    m_counting = counting;
    CountNext();
}

void UICSeasonProgressBarWithThresholds::CountNext() {
    constexpr double kBeforeBonus = 0.3;
    if (m_parts.empty()) return Finish();
    const SeasonGainPart part = m_parts.front();
    if (part.isBonus && !std::exchange(m_isBonusCounted, true)) {
        TimerS::CallLater(m_entity, "Bonus", kBeforeBonus, {this, [this] {
                                                                if (m_counting.bonusBegins)
                                                                    m_counting.bonusBegins();
                                                                CountNext();
                                                            }});
        return;
    }
    m_parts.pop_front();
    CountPart(part);
}

/// The target runs ahead, and the points follow.
void UICSeasonProgressBarWithThresholds::CountPart(const SeasonGainPart& part) {
    const float from = static_cast<float>(part.from), to = static_cast<float>(part.to);
    const float points = std::abs(to - from);
    const float share = points / static_cast<float>(m_path.EndOf(part.step) - m_path.StartOf(part.step));
    const float seconds =
        0.15f * (to > from ? std::pow(std::max(points, 3.0f), 0.25f) : 1.3f * std::pow(points, 0.25f)) /
        (1 - std::min(share, 1.0f) / 2.5f);
    const float bonusLeft = m_bonusEnd - m_target;
    const auto run = [this](float start, float end, float duration, const Delegate<void(float)>& show,
                            const Delegate<void()>& then) {
        TweenC* tween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, start, end, duration, 0, show);
        TweenS::SetRemoveComponentAtFinish(tween, true);
        TweenS::AddTweenEndEventListener(tween, {this, then});
    };
    const auto follow = [=, this] {
        run(from, to, std::min(2 * seconds, 1.2f),
            {this,
             [this](float now) {
                 m_points = now;
                 ShowProgress();
                 if (m_counting.changed) m_counting.changed(static_cast<int>(std::round(now)));
             }},
            {this, [this, part] {
                 if (m_counting.paused) m_counting.paused();
                 part.fillsStep ? FillStep(part.step) : CountNext();
             }});
    };
    run(from, to, std::min(seconds, 0.6f),
        {this,
         [=, this](float now) {
             m_target = now;
             if (!part.isBonus) m_bonusEnd = now + bonusLeft;
             ShowProgress();
         }},
        {this, follow});
}

/// To its full size. Only such a tween takes the window's camera along.
TweenC* UICSeasonProgressBarWithThresholds::Grow(float from, float seconds, float after) {
    TweenC* tween = TweenS::AddTransformTween(m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                              Vector3(from), Vector3(1), seconds, after, true);
    if (m_window) m_window->SetScrollCameraToBeScaledWithTween(tween);  // none without steps
    return tween;
}

TweenC* UICSeasonProgressBarWithThresholds::PopUp(float after) {
    TransformS::SetScale(m_TC, Vector3(0, 0, 1));
    return Grow(0.4f, 0.375f, after);
}

/// A seal drops onto it, the rewards jump, and all of it shakes.
void UICSeasonProgressBarWithThresholds::FillStep(int step) {
    constexpr float kDrop = 0.3f, kBeforeDrop = 0.4f, kShake = 0.4f, kLanded = kBeforeDrop + kDrop;
    const Segment& segment = SegmentOf(step);
    if (m_count) m_count->ScaleTo({.to = 0, .seconds = 0.125f, .style = TweenStyle::CubicIn});
    segment.bar->Flash(0.5f);
    UICanvas* seal = AddCover(segment.canvas, "deb_segment_sealed", -5);
    seal->Update();
    const Vector3 place = seal->m_TC->transform->LocalPosition();
    const Vector3 above = place + Vector3(0, 0.6f * seal->GetActualHeight(), 0);
    TransformS::SetScale(seal->m_TC, Vector3(0, 0, 1));
    const auto drop = [&](TweenedProperty property, Vector3 from, Vector3 to) {
        TweenS::AddTransformTween(seal->m_TC, property, TweenStyle::ExpoIn, from, to, kDrop, kBeforeDrop,
                                  true);
    };
    drop(TweenedProperty::Scale, Vector3(2, 2, 1), Vector3(1));
    drop(TweenedProperty::Position, above, place);
    for (const Handle<UISeasonReward>& reward : {segment.free, segment.premium})
        if (reward) reward->Celebrate(kLanded);
    const auto landed = [this, step] {
        // It would shine out around the seal. Behind the path it goes on.
        if (step < StepCount()) SegmentOf(step).bar->DestroyNow();
        TweenC* shake = Grow(0.85f, kShake);
        TweenS::AddTweenEndEventListener(shake, {this, [this, step] { GoOnAfter(step); }});
    };
    TimerS::CallLater(m_entity, "landed", kLanded, {this, landed});
    SoundManager::PlayUISound("/MatchEnd_SubProgressBarAppear");
}

void UICSeasonProgressBarWithThresholds::GoOnAfter(int step) {
    constexpr float kSeconds = 0.6f, kDelay = 0.2f;
    const int next = step + 1;
    if (next >= m_firstLocked) return Finish();
    if (next >= StepCount()) {
        MakeActive(next);
        return CountNext();
    }
    TweenC* turn = TweenS::AddFloatTween(m_entity, TweenStyle::CubicInOut, 0, 1, kSeconds, kDelay,
                                         {this, [this, step](float share) {
                                              m_turned = share;
                                              for (const int changed : {step, step + 1}) {
                                                  PlaceSegment(changed);
                                                  SegmentOf(changed).canvas->Update();
                                                  SegmentOf(changed).end->UpdateOffset();
                                                  SegmentOf(changed).end->UpdateAlign();
                                              }
                                              ShowProgress();
                                          }});
    TweenS::SetRemoveComponentAtFinish(turn, true);
    TweenS::AddTweenEndEventListener(turn, {this, [this, next] {
                                                m_wide = next;
                                                m_turned = 0;
                                                MakeActive(next);
                                                CountNext();
                                            }});
}

/// Its points are written on it.
void UICSeasonProgressBarWithThresholds::MakeActive(int step) {
    m_active = step;
    const Segment& segment = SegmentOf(step);
    if (step == StepCount() && segment.free) segment.free->SetStatus({});
    if (m_count) m_count->DestroyNow();
    if (segment.bar) {
        // Behind the path the same bar begins anew.
        while (segment.canvas->m_childs.size() > 1)
            segment.canvas->m_childs.back()->DestroyNow();
        m_count = Add<UICTextFitted>(segment.bar, {.width = 0.75 * ParentWidth, .depth = -3}, "",
                                     BMUIConfig::GetRankProgressBarFontData());
    }
    ShowProgress();
    if (m_count) m_count->Update();
}

/// All that was won counts, also what couldn't be shown.
void UICSeasonProgressBarWithThresholds::Finish() {
    const Counting counting = std::exchange(m_counting, Counting());
    m_parts.clear();
    AllowCanvasScrolling();
    if (counting.changed) counting.changed(m_goal);
    if (counting.finished) counting.finished();
}

}  // namespace Brindlemark
