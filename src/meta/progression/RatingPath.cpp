#include "meta/progression/RatingPath.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "common/Actions.h"
#include "common/State.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/progression/StepCard.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

// In heights of the screen, from the bottom.
constexpr float kBars = 0.15f, kBarsHeight = 0.0575f;
constexpr float kMarker = 0.083f, kMarkerHeight = 0.1f;

float XOf(const UIComponent* c) {
    return c->m_TC->transform->Position().x;
}

/// There and back for ever.
void Swing(const UIComponent* c, Vector3 by) {
    const Vector3 place = c->m_TC->transform->LocalPosition();
    TweenC* tween = TweenS::AddTransformTween(c->m_TC, TweenedProperty::Position, TweenStyle::Linear, place,
                                              place + by, 1, 0, false);
    SwingForEver(tween, TweenStyle::ExpoOut);
}

/// A trophy and the number beside it.
void AddRating(UIComponent* parent, int rating,
               const FontData& font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow()) {
    Add<UICSpriteFitted>(parent, {.width = 0.3 * ParentWidth, .align = {.x = 0}, .depth = -1},
                         SpriteS::GetFrame("deb_trophy_big"));
    Add<UICTextFitted>(
        parent, {.width = 0.66 * ParentWidth, .height = 0.85 * ParentHeight, .align = {.x = 1}, .depth = -1},
        IntText(rating), font);
}

}  // namespace

void UIRatingPath::Construct(UIComponent* parent, Data::PlayerData* player, bool isRankUp,
                             Delegate<void()> openDoor) {
    UICanvas::Construct(parent);
    m_player = player;
    m_isRankUp = isRankUp;
    m_openDoor = std::move(openDoor);
    m_form = GetForm();
    m_window = New<UICSeasonProgressBarScrollableCanvas>(this);
    m_window->SetMargins(0);
    PlaceAll();
    m_road = Add<UICanvas>(m_window, {.width = m_length * World, .align = {.x = 0}});
    m_road->SetDrawHandler({this, &UIRatingPath::DrawGround});
    AddCards();
    AddBars();
    m_marker = AddMarker(PlaceOf(m_player->mmr), m_player->mmr, -340,
                         BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    for (const int side : {0, 1}) {
        const double offset = side == 0 ? 0.055 : -0.055;
        m_pointerPlaces[side] = Add<UICanvas>(m_window, {.width = 0.2 * ScreenHeight,
                                                         .height = 0.1 * ScreenHeight,
                                                         .align = {side, 0},
                                                         .offset = {offset, 0.02, ScreenHeight},
                                                         .depth = -345});
        m_window->FreezeToCamera(m_pointerPlaces[side]);
    }
    Furnish();
    const int waiting =
        m_isRankUp ? -1 : m_form.ladder->FirstUnclaimed(*m_form.claimed, m_form.bestForRewards);
    m_start = PlaceOf(m_player->mmr);
    if (waiting >= 0) {
        const Span& card = m_spans[static_cast<size_t>(waiting)];
        m_start = card.left + card.width / 2;
    }
    // What lies near the beginning is seen together with that.
    constexpr float kNear = 0.85f;
    const auto screen = static_cast<float>(UIManager::ScreenWidth);
    m_start = m_start < kNear * screen ? screen / 2 : PastNames(m_start);
    StandAt(m_start - screen);
}

/// Goes on until the cross in the screen's corner covers no name.
float UIRatingPath::PastNames(float x) const {
    constexpr float kCross = 0.4f;  // from the screen's middle, in widths of it
    const float cross = x + kCross * static_cast<float>(UIManager::ScreenWidth);
    for (int i = 0; i < m_form.ladder->Size(); ++i) {
        const Span& card = m_spans[static_cast<size_t>(i)];
        const float end = card.left + m_form.nameEnd * card.width;
        if ((*m_form.ladder)[i].step == 0 && card.left < cross && end > cross) return x + end - cross;
    }
    return x;
}

void UIRatingPath::ComeFromRight() {
    StandAt(m_start + static_cast<float>(UIManager::ScreenWidth));
}

void UIRatingPath::StandAt(float x) {
    const auto screen = static_cast<float>(UIManager::ScreenWidth);
    m_window->SetScrollPosition(std::clamp((x - screen / 2) / std::max(m_length - screen, 1.0f), 0.0f, 1.0f),
                                0);
}

/// All widths are known before a single card is made.
void UIRatingPath::PlaceAll() {
    const Ladder& ladder = *m_form.ladder;
    const float height = m_form.cardsHeight * Height();
    float x = SideMargin();
    const auto add = [&](float width) {
        m_spans.push_back({x, width * height, x + width * height / 2});
        x += width * height;
    };
    Span door;
    if (m_form.isDoorFirst) {
        add(m_form.doorWidth);
        door = m_spans.back();
        m_spans.clear();
    }
    for (int i = 0; i < ladder.Size(); ++i) {
        if (i > 0 && ladder[i].step == 0) x += m_form.betweenGroups * Height();
        add(WidthOf(i));
        if (m_form.cardStop > 0) m_spans.back().stop = m_spans.back().left + m_form.cardStop * height;
        m_stops.emplace_back(ladder[i].rating, m_spans.back().stop);
    }
    if (m_form.isDoorFirst) {
        m_spans.push_back(door);
    } else {
        x += m_form.betweenGroups * Height();
        add(m_form.doorWidth);
        x += SideMargin();
    }
    m_length = x;
}

static UIPlace PlaceIn(float left, float width, float bottom, float height, float depth) {
    return {.width = width * World,
            .height = height * ScreenHeight,
            .align = {0, 0},
            .offset = {left * World, bottom * ScreenHeight},
            .depth = depth};
}

void UIRatingPath::AddCards() {
    const Ladder& ladder = *m_form.ladder;
    const int latest = ladder.StepAt(m_player->mmr);
    for (int i = 0; i < ladder.Size(); ++i) {
        const Span& span = m_spans[static_cast<size_t>(i)];
        m_cards.emplace_back(
            MakeCard(PlaceIn(span.left, span.width, m_form.cardsBottom, m_form.cardsHeight, 0),
                     {.step = ladder[i],
                      .place = i,
                      .reward = Ladder::StateOf(ladder[i], *m_form.claimed, m_form.bestForRewards),
                      .isReached = i <= latest,
                      .isLatest = i == latest,
                      .isLast = i + 1 == ladder.Size()}));
    }
    m_isShown.resize(m_cards.size());
    const Span& door = m_spans.back();
    m_hiddenDoor = MakeDoor(PlaceIn(door.left, door.width, m_form.cardsBottom, m_form.cardsHeight, 0));
}

// --- The bars below the cards

void UIRatingPath::AddBars() {
    const int rating = m_player->mmr;
    AddTrack(0, m_stops.front().second, true);
    for (size_t i = 0; i + 1 < m_stops.size(); ++i) {
        const auto& [from, left] = m_stops[i];
        const auto& [to, right] = m_stops[i + 1];
        const int length = std::max(to - from, 1);
        Add<UICRankThresholdProgressBar>(
            m_road, PlaceIn(left, right - left, kBars - kBarsHeight / 2, kBarsHeight, -250),
            std::clamp(rating - from, 0, length), length,
            static_cast<float>(m_form.best - from) / static_cast<float>(length),
            LookOfBar(static_cast<int>(i)));
    }
    AddTrack(m_stops.back().second, m_length, false);
}

void UIRatingPath::AddTrack(float from, float to, bool isLeftEnd) {
    auto* track = Add<UICanvas>(m_road, PlaceIn(from, to - from, kBars - kBarsHeight / 2, kBarsHeight, -248));
    New<UICSprite>(track, SpriteS::GetFrame("rank_progression_path_track"));
    Frame* end = SpriteS::GetFrame("rank_progression_path_end");
    end->flipX = isLeftEnd;
    Add<UICSpriteFitted>(track,
                         {.height = 1.2 * ParentHeight, .align = {.x = isLeftEnd ? 1 : 0}, .depth = -1}, end);
}

float UIRatingPath::PlaceOf(int rating) const {
    const auto next = std::ranges::find_if(m_stops, [&](const auto& stop) { return stop.first > rating; });
    if (next == m_stops.begin()) return m_stops.front().second;
    if (next == m_stops.end()) return m_stops.back().second;
    const auto& [from, left] = next[-1];
    const auto& [to, right] = *next;
    return std::lerp(left, right, static_cast<float>(rating - from) / static_cast<float>(to - from));
}

void UIRatingPath::AddPost(float x) {
    const float width = 0.01f * Height();
    Add<UICSprite>(m_road,
                   {.width = width * World,
                    .height = 1.25 * ScreenHeight,
                    .align = {.x = 0},
                    .offset = {(x - width / 2) * World, 0 * World},
                    .depth = 2},
                   SpriteS::GetFrame("rank_progression_background_divider"));
}

UICanvas* UIRatingPath::AddMarker(float x, int rating, float depth, const FontData& font) {
    const float width = MarkerWidth();
    auto* marker = Add<UICanvas>(
        m_road, PlaceIn(x - width / 2, width, kMarker - kMarkerHeight / 2, kMarkerHeight, depth));
    auto* plate = New<UICSpriteFitted>(marker, SpriteS::GetFrame("rank_progression_current_rating"));
    AddRating(Add<UICanvas>(plate, {.width = 0.8 * ParentWidth,
                                    .height = 0.52 * ParentHeight,
                                    .offset = {0, -0.12, ParentHeight},
                                    .depth = -1}),
              rating, font);
    return marker;
}

// --- The ground

void UIRatingPath::DrawBand(UIComponent* c, float left, float width, UIColor bottom, UIColor top,
                            const AssetInfo& material) const {
    const auto screen = Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight);
    const float x = left - m_length / 2;
    const int shape = std::max(UIManager::ScreenWidth / UIManager::ScreenHeight, 1);
    constexpr float kRepeats = 3;
    UIPainter::Over(c).Fill(DebugDraw::GetRect(width, screen.y, {x + width / 2, 0}),
                            VerticalGradient{bottom, top},
                            {.depth = 5,
                             .material = ResourceManager::GetMaterial(material),
                             .uv = Rect{x / screen.x * kRepeats, 0, width / screen.x * kRepeats,
                                        kRepeats / static_cast<float>(shape)}});
}

// --- What moves

UIStepCard* UIRatingPath::CardOf(int rating) const {
    const int place = m_form.ladder->Find(rating);
    return place < 0 ? nullptr : m_cards[static_cast<size_t>(place)].Get();
}

void UIRatingPath::RewardSeen(int rating) {
    if (UIStepCard* card = CardOf(rating)) card->RewardSeen();
    for (size_t i = 0; i < m_cards.size(); ++i) {
        if (m_isShown[i]) m_cards[i]->ShowUnits();
    }
}

void UIRatingPath::Step() {
    UICanvas::Step();
    if (IsRetired() || !m_road->m_TC) return;
    if (!std::exchange(m_isAtStart, true)) return GoToStart();
    ShowCardsInView();
    PointAtMarker();
}

void UIRatingPath::GoToStart() {
    TransformS::SetScale(m_hiddenDoor->m_TC, Vector3(1, 0, 1));
    Swing(m_marker, {0, 0.175f * m_marker->GetActualHeight(), 0});
    GlideTo(m_start, {this, [this] { TellScreen(GetState(), ACTION_ARRIVED); }});
}

void UIRatingPath::GlideTo(float x, Delegate<void()> arrived) {
    const float reach = std::max(m_length - static_cast<float>(UIManager::ScreenWidth), 0.0f) / 2;
    m_window->ScrollToPosition(XOf(m_road) + std::clamp(x - m_length / 2, -reach, reach),
                               m_window->WindowTC()->transform->Position().y, std::move(arrived));
}

/// One in a frame, since making a card takes a while.
void UIRatingPath::ShowCardsInView() {
    constexpr int kFramesBetweenSounds = 3;
    ++m_framesSinceSound;
    const float middle = m_window->WindowTC()->transform->Position().x;
    const auto isInView = [middle](const UIComponent* c) {
        return std::abs(XOf(c) - middle) < static_cast<float>(UIManager::ScreenWidth) / 2;
    };
    if (m_hiddenDoor && isInView(m_hiddenDoor)) PopUp(std::exchange(m_hiddenDoor, nullptr).Get());
    for (size_t i = 0; i < m_cards.size(); ++i) {
        const Ref<UIStepCard> card = m_cards[i];
        if (m_isShown[i] || !isInView(card)) continue;
        m_isShown[i] = true;
        card->Fill();
        TweenS::AddTweenEndEventListener(
            PopUp(card), {this, [this, card] { TellScreen(GetState(), ACTION_CARD_CAME, card); }});
        if (m_framesSinceSound > kFramesBetweenSounds) {
            SoundManager::PlayUISound("/UICardAppear");
            m_framesSinceSound = 0;
        }
        return;
    }
}

TweenC* UIRatingPath::PopUp(UIComponent* c) {
    constexpr float kDuration = 0.25f;
    const Vector3 place = c->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, TweenStyle::ExpoOut, Vector3(1, 0.25f, 1),
                              Vector3(1), kDuration, 0, true);
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Position, TweenStyle::ExpoOut,
                                     place - Vector3(0, 0.375f * c->GetActualHeight(), 0), place, kDuration,
                                     0, true);
}

// --- The pointer to the marker

void UIRatingPath::PointAtMarker() {
    const float away = XOf(m_marker) - m_window->WindowTC()->transform->Position().x;
    const bool isSeen =
        std::abs(away) < (static_cast<float>(UIManager::ScreenWidth) + m_marker->GetActualWidth()) / 2;
    if (!isSeen && !m_pointer) AddPointer(away > 0);
    if (!isSeen || !m_pointer) return;
    const Handle<UICSpriteFitted> pointer = std::exchange(m_pointer, nullptr);
    pointer->ScaleTo(
        {.to = 0, .seconds = 0.125f, .style = TweenStyle::CubicIn, .then = {this, [pointer] {
                                                                                if (pointer)
                                                                                    pointer->DestroyNow();
                                                                            }}});
}

void UIRatingPath::AddPointer(bool isRight) {
    UICanvas* place = m_pointerPlaces[isRight ? 1 : 0];
    Frame* frame = SpriteS::GetFrame("rank_progression_current_rating_button");
    frame->flipX = isRight;
    m_pointer = New<UICSpriteFitted>(place, frame);
    auto* button = New<UICButton>(m_pointer, Delegate<void()>(this, [this] {
                                      SoundManager::PlayUISound("/UIButtonGeneral");
                                      GlideTo(PlaceOf(m_player->mmr));
                                  }));
    button->SetMargins(0);
    button->RemoveDrawHandler();
    AddRating(Add<UICanvas>(button, {.width = 0.62 * ParentWidth,
                                     .height = 0.55 * ParentHeight,
                                     .offset = {isRight ? -0.09 : 0.09, 0, ParentWidth},
                                     .depth = -1}),
              m_player->mmr);
    place->Update();
    m_pointer->ScaleTo({.from = 0.5f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
    Swing(m_pointer, {(isRight ? 0.1f : -0.1f) * m_pointer->GetActualWidth(), 0, 0});
}

}  // namespace Brindlemark
