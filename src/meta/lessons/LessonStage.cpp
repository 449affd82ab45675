#include "meta/lessons/LessonStage.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "battle/field/ArmyBorder.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "engine/Mesh.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "meta/battle/AbilityButton.h"
#include "meta/collection/UnitCard.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PointingHand.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

constexpr float kDarkness = 0.5f;

float Width() {
    return static_cast<float>(UIManager::ScreenWidth);
}
float Height() {
    return static_cast<float>(UIManager::ScreenHeight);
}

/// From the screen's corner, which is where cameras count from, to its middle.
Vector2 FromMiddle(Vector2 pixel) {
    return pixel - Vector2(Width(), Height()) / 2.0f;
}

float SkullSize() {
    return 0.09f * UIManager::ScreenAverageSize();
}

Rect PlaceOnScreen(const UIComponent& c) {
    const Rect share = c.GetRectInScreenSpace();
    return {share.x * Width(), share.y * Height(), share.width * Width(), share.height * Height()};
}

Rect Union(const Rect& a, const Rect& b) {
    if (b.width <= 0 || b.height <= 0) return a;
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

/// With the icons that stand out at its sides.
Rect WholeOnScreen(const UIComponent& c) {
    Rect whole = PlaceOnScreen(c);
    for (const Ref<UIComponent>& child : c.m_childs)
        whole = Union(whole, WholeOnScreen(*child));
    return whole;
}

/// The building or person that a button shows without a frame.
const UISkeleton* FigureOf(const UIComponent& c) {
    const auto* button = dynamic_cast<const Corbeline::UICButton*>(&c);
    const UIComponent* pressed = button ? button->m_touchTweeningComponent.Get() : nullptr;
    const auto* figure = dynamic_cast<const UISkeleton*>(pressed);
    if (!pressed || figure) return figure;
    for (const Ref<UIComponent>& child : pressed->m_childs)
        if (!figure) figure = dynamic_cast<const UISkeleton*>(child.Get());
    return figure;
}

/// Figures fill a part of their place, or stand out of it, and names are written below others.
Rect SeenOnScreen(const UIComponent& c) {
    const UISkeleton* figure = FigureOf(c);
    const Engine::SkeletonAnimation* drawn =
        figure && figure->m_character ? figure->m_character->p_skeletalAnimation.Get() : nullptr;
    Rect seen = PlaceOnScreen(c);
    if (drawn) {
        const Bounds bounds = drawn->WorldBounds();
        const Vector2 size(bounds.max - bounds.min), middle = Vector2(Width(), Height()) / 2.0f;
        seen = {bounds.min.x + middle.x, bounds.min.y + middle.y, size.x, size.y};
    }
    for (const Ref<UIComponent>& child : c.m_childs) {
        const bool isName = dynamic_cast<const Corbeline::UICTextFitted*>(child.Get()),
                   isFigure = figure && (child == figure || child == figure->m_parent);
        if (!child->m_hidden && (drawn ? !isFigure : isName)) seen = Union(seen, WholeOnScreen(*child));
    }
    return seen;
}

}  // namespace

// --- The dark

void LessonShade::Construct(UIComponent* parent) {
    UICanvas::Construct(parent, false, "Shade");
    Place({.depth = 10});
    SetDrawHandler({this, &LessonShade::Draw});
    Appear({.seconds = 0.2f});
}

void LessonShade::LeaveBright(const std::vector<Rect>& places) {
    const auto isSame = [](const Rect& a, const Rect& b) {
        return std::abs(a.x - b.x) < 1 && std::abs(a.y - b.y) < 1 && std::abs(a.width - b.width) < 1 &&
               std::abs(a.height - b.height) < 1;
    };
    if (std::ranges::equal(places, m_places, isSame)) return;
    m_places = places;
    Update();
}

/// In strips between the edges of all bright places, whose corners are round.
void LessonShade::Draw(UIComponent* c) {
    UIPainter painter(c);
    auto* mesh = New<Engine::Mesh>("shade");
    const auto add = [mesh](std::initializer_list<Vector2> corners) {
        const auto first = static_cast<uint32_t>(mesh->m_positions.size());
        for (const Vector2 corner : corners) {
            mesh->m_positions.emplace_back(FromMiddle(corner), 0);
            mesh->m_uvs.emplace_back(0);
            mesh->m_colors.push_back({0, 0, 0, kDarkness});
        }
        for (uint32_t i = 2; i < corners.size(); ++i)
            mesh->m_triangles.insert(mesh->m_triangles.end(), {first, first + i - 1, first + i});
    };
    std::vector<float> xs{0, Width()}, ys{0, Height()};
    for (Rect& place : m_places) {
        place = {std::round(place.x), std::round(place.y), std::round(place.width), std::round(place.height)};
        xs.insert(xs.end(), {place.x, place.x + place.width});
        ys.insert(ys.end(), {place.y, place.y + place.height});
    }
    for (std::vector<float>* edges : {&xs, &ys}) {
        for (float& edge : *edges)
            edge = std::clamp(edge, 0.0f, edges == &xs ? Width() : Height());
        std::ranges::sort(*edges);
        edges->erase(std::ranges::unique(*edges).begin(), edges->end());
    }
    for (size_t column = 1; column < xs.size(); ++column) {
        for (size_t row = 1; row < ys.size(); ++row) {
            const Vector2 low(xs[column - 1], ys[row - 1]), high(xs[column], ys[row]);
            const bool isBright = std::ranges::any_of(
                m_places,
                [middle = (low + high) / 2.0f](const Rect& place) { return place.Contains(middle); });
            if (!isBright) add({low, {low.x, high.y}, high, {high.x, low.y}});
        }
    }
    constexpr int kSegments = 6;
    for (const Rect& place : m_places) {
        const float radius = 0.3f * std::min(place.width, place.height);
        const Vector2 middle(place.x + place.width / 2, place.y + place.height / 2);
        for (const Vector2 side : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)}) {
            const Vector2 corner = middle + side * Vector2(place.width, place.height) / 2.0f;
            const auto onArc = [&](int i) {
                const float angle = static_cast<float>(i) * 90 / kSegments * kDegreesToRadians;
                return corner - side * radius * (1.0f - Vector2(std::cos(angle), std::sin(angle)));
            };
            for (int i = 0; i < kSegments; ++i) {
                // Seen from the same side as the others.
                if (side.x == side.y)
                    add({corner, onArc(i + 1), onArc(i)});
                else
                    add({corner, onArc(i), onArc(i + 1)});
            }
        }
    }
    painter.Show(mesh);
}

// --- The skull

void LessonTalk::Construct(State* screen, std::vector<Speech> speeches) {
    UIRootContainer::Construct(screen, false, false, true, true, "Lesson");
    m_speeches = std::move(speeches);
    CoverAll();
    SetBackAction({this, &LessonTalk::Next});
    m_ground = Add<UICanvas>(this, {.depth = 20, .stopsTouches = true});
    m_ground->SetHitAction({this, &LessonTalk::Next});
    if (std::ranges::any_of(m_speeches, [](const Speech& speech) { return !speech.lit.empty(); }))
        m_shade = New<LessonShade>(this);
    AddBand();
    AddSkull();
    Update();
    LightUp();
    Play("enter", "/SkullAppear");
}

/// Pixels from the lower edge to the skull's middle, so that its bubbles stand clear of what it speaks of.
float LessonTalk::SkullHeight() const {
    const float highestBubble = 1.5f * SkullSize() + 0.03f * Height() + 0.07f * Width();
    float height = 0;
    for (const Handle<UIComponent>& control : Current().lit) {
        if (!control) continue;
        const Rect place = PlaceOnScreen(*control);
        const bool isHidden =
            place.y < highestBubble && place.x + place.width > 0.1f * Width() && place.x < 0.75f * Width();
        if (isHidden) height = std::max(height, place.y + place.height);
    }
    return height + 1.5f * SkullSize();
}

void LessonTalk::AddBand() {
    constexpr float kSeconds = 0.3f;
    if (m_shade) return;
    auto* band = Add<UICanvas>(this, {.height = 0.15 * ScreenWidth, .align = {.y = 0}, .depth = 10});
    band->SetDrawHandler(
        UIDrawHandlers::Filled(VerticalGradient{Color{0, 0, 0, kDarkness}, Color{0, 0, 0, 0}}));
    band->Update();
    band->Slide(
        {.from = Vector2(0, -band->GetActualHeight()), .seconds = kSeconds, .style = TweenStyle::CubicInOut});
    m_band = band;
}

void LessonTalk::AddSkull() {
    auto* place = New<UICanvas>(this, false, "Skull");
    place->Place({.width = 0.3 * ScreenWidth,
                  .align = {.x = 0},
                  .offset = {0, SkullHeight() / Height() - 0.5f, ScreenHeight},
                  .depth = -5});
    place->Update();
    m_skullPlace = place;
    m_skull = PrefabS::AddComponent(place->m_TC, Vector3(0),
                                    ResourceManager::GetObjectTemplate(BM_RESOURCE::TutorialSkull_Template));
    m_skull->p_object->SetLocalScale(Vector3(SkullSize()));
    PrefabS::SetCamera(m_skull, m_camera);
}

void LessonTalk::Play(const char* animation, const char* sound) {
    SoundManager::PlayUISound(sound);
    Engine::SkeletonAnimation* skull = m_skull ? m_skull->p_skeletalAnimation.Get() : nullptr;
    if (!skull) return;
    skull->Play(0, animation, false);
    if (m_phase != Phase::Leaving) skull->Queue(0, "idle", true);
}

bool LessonTalk::HasPlayed() const {
    const Engine::SkeletonAnimation* skull = m_skull ? m_skull->p_skeletalAnimation.Get() : nullptr;
    const Engine::SkeletonTrack* track = skull ? skull->Current(0) : nullptr;
    return !track || track->IsComplete() || track->AnimationName() == "idle";
}

void LessonTalk::Step() {
    UIRootContainer::Step();
    if (IsRetired()) return;
    if (m_shade) {
        std::vector<Rect> places;
        for (const Handle<UIComponent>& control : Current().lit)
            if (control) places.push_back(WholeOnScreen(*control));
        m_shade->LeaveBright(places);
    }
    if (m_phase == Phase::Coming && HasPlayed()) Next();
    if (m_phase == Phase::Leaving && HasPlayed()) DestroyNow();
}

void LessonTalk::Next() {
    constexpr float kShrink = 0.2f;
    if (IsRetired()) return;
    if (m_phase == Phase::Leaving) return DestroyNow();
    m_phase = Phase::Talking;
    if (m_next == Current().texts.size() && m_speech + 1 < m_speeches.size()) {
        m_next = 0;
        ++m_speech;
        LightUp();
    }
    if (const std::vector<std::string>& texts = Current().texts; m_next < texts.size()) {
        if (m_bubble) m_bubble->DestroyNow();
        AddBubble(texts[m_next++]);
        return Play("talk1", "/SkullTalks");
    }
    m_phase = Phase::Leaving;
    if (m_bubble) m_bubble->ScaleTo({.to = 0, .seconds = kShrink, .style = TweenStyle::CubicInOut});
    if (m_band)
        m_band->Slide({.to = Vector2(0, -m_band->GetActualHeight()), .style = TweenStyle::CubicInOut});
    if (m_shade) m_shade->FadeTo({.to = 0});
    Play("exit", "/SkullDisappear");
}

/// The rings come when the skull is there.
void LessonTalk::LightUp() {
    constexpr float kArrival = 0.6f;
    const Vector2 before = m_skullPlace->m_TC->transform->LocalPosition();
    m_skullPlace->Place({.offset = {0, SkullHeight() / Height() - 0.5f, ScreenHeight}});
    m_skullPlace->Update();
    m_skullPlace->Slide({.from = before - Vector2(m_skullPlace->PlaceInParent())});
    const Speech& speech = Current();
    for (const Handle<UIComponent>& control : speech.lit) {
        if (!control || speech.pulse <= 0) continue;
        const Rect place = PlaceOnScreen(*control);
        const Vector2 middle = FromMiddle({place.x + place.width / 2, place.y + place.height / 2}) / Height();
        auto* ring = Add<UICanvas>(this, {.width = speech.pulse * place.height / Height() * ScreenHeight,
                                          .height = 1 * OwnWidth,
                                          .offset = {middle.x, middle.y, ScreenHeight}});
        ring->Update();
        New<HighlightPulseUI>(ring)->DoPulse(m_phase == Phase::Coming ? kArrival : 0, true, 1);
    }
}

void LessonTalk::AddBubble(const std::string& text) {
    const bool isFirst = m_speech == 0 && m_next == 1,
               isLast = m_speech + 1 == m_speeches.size() && m_next == Current().texts.size();
    auto* bubble = New<UICanvas>(m_ground, false, "Bubble");
    bubble->Place({.width = 0.4 * ScreenWidth,
                   .height = 0.135 * ScreenWidth,
                   .margins = {0.0275, ScreenWidth},
                   .depth = -40});
    bubble->SetDrawHandler({this, &LessonTalk::DrawBubble});
    FontData font = BMUIConfig::GetFTUEPopupDescriptionFontData();
    font.font = UIConfig::StoneMaterial()->GetHeaderFontData().font;
    font.colors = {.color = "2a2622"};
    auto* words = New<Corbeline::UICTextbox>(bubble, I18n::Translate(text), font,
                                             I18n::GetLocale() == "ko-KR" ? Align::Justified : Align::Center);
    words->SetFontSize(0.0315f, ScreenWidth);
    if (!isLast) {
        auto* arrow = Add<Corbeline::UICSpriteFitted>(bubble,
                                                      {.width = 0.015 * ScreenWidth,
                                                       .height = 0.015 * ScreenWidth,
                                                       .align = {1, 0},
                                                       .offset = {0.0185, -0.015, ScreenWidth}},
                                                      SpriteS::GetFrame("next_dialogue"));
        SwingForEver(arrow->ScaleTo({.to = 1.2f, .seconds = 0.35f, .style = TweenStyle::CubicInOut}));
    }
    New<UIBackgroundShadow>(bubble, 1.125f, 0.25f, 2.0f, 0.5f, 3);
    const float height = m_skullPlace->PlaceInParent().y + 0.025f * Height() - 10;
    bubble->Place({.offset = {0, height / Height(), ScreenHeight}});
    bubble->Update();
    if (isFirst) {
        bubble->Slide({.from = Vector2(-0.09f * Width(), 0), .seconds = 0.2f, .style = TweenStyle::ExpoOut});
        bubble->ScaleTo({.from = 0.4f, .seconds = 0.4f, .style = TweenStyle::BounceOut});
    } else {
        bubble->ScaleTo({.from = 0.7f, .seconds = 0.5f, .style = TweenStyle::ElasticOut});
    }
    m_bubble = bubble;
    // A tap that was meant for what was there before doesn't send it away unread.
    m_ground->m_TAC->m_places = {};
}

/// A rounded box whose tail points at the skull.
void LessonTalk::DrawBubble(UIComponent* c) {
    static const ColorsByDirection kRim{"FCF5D5", "F5ECC4", "F0E6B9", "EADEAF",
                                        "BCAD81", "E4DBBA", "F9EFCE", "FDF4D2"};
    UIPainter painter(c);
    const float unit = Width(), left = -c->GetActualWidth() / 2;
    Points outline = painter.RoundedRect(0.0125f * unit, 2);
    const Vector2 tail[] = {{0, -0.0075f},      {-0.015f, -0.015f}, {-0.031f, -0.0045f}, {-0.046f, 0.005f},
                            {-0.031f, 0.0045f}, {-0.015f, 0},       {0, 0.0075f}};
    Points tailPoints;
    for (const Vector2 point : tail)
        tailPoints.push_back(Vector2(left, 0) + point * unit);
    constexpr int kLeftEdge = 4;  // behind the lower corners
    outline.insert(outline.begin() + kLeftEdge, tailPoints.begin(), tailPoints.end());
    painter.Fill(outline, VerticalGradient{"FFF5CC", "DBCB93"});
    painter.Stroke(outline, kRim, 0.00225f * unit, {.depth = -0.1f});
}

// --- The hand

/// The unit's card that it belongs to, or none.
static UICUnit* CardOf(UIComponent* control) {
    while (control && !dynamic_cast<UICUnit*>(control))
        control = control->m_parent;
    return static_cast<UICUnit*>(control);
}

void LessonPointer::Construct(const LessonRow& row) {
    UIRootContainer::Construct(nullptr, false, false, true, true, "Lesson points");
    CreateUniqueCamera("lesson");
    FadeWhenClosed(0.2f);
    m_kind = row.kind;
    m_isTinted = row.isTinted;
    Update();
    using Scroller = BackgroundScrollerRight;
    if (m_kind == LessonRow::Kind::Flick)
        EventS::SubscribeToEvent(m_entity, Scroller::EVENT_SOURCE, Scroller::EVENT_THROW_FELL_BACK,
                                 {this, [this] {
                                      if (m_hand) m_hand->TellToLetGo();
                                  }});
}

Rect LessonPointer::PlaceOf(const LessonTarget& target) {
    if (target.component) return PlaceOnScreen(*target.component);
    const Engine::Camera* world = CameraS::m_mainCamera;
    const Vector2 middle(world->WorldToScreen(Vector3(target.place, 0)));
    const float radius = glm::distance(
        middle, Vector2(world->WorldToScreen(Vector3(target.place.x + target.radius, target.place.y, 0))));
    return {middle.x - radius, middle.y - radius, 2 * radius, 2 * radius};
}

/// Figures and spells are taken along in other ways than cards, and crosses stand in corners.
const char* LessonPointer::GestureFor(const LessonTarget& from, const LessonTarget& to) const {
    using enum LessonRow::Kind;
    if (m_kind == Flick) return "Flick";
    if (m_kind == Drag && from.field) return to.field ? "DragUnitPath" : "DragAway";
    if (m_kind == Drag) return CardOf(from.component) ? "Drag" : "DragArtifact";
    if (from.field) return "Tap";
    return EntityManager::EntityHasTag(from.component->m_entity, "Exit button") ? "PointDiagonal" : "Point";
}

void LessonPointer::Follow(const LessonTarget& from, const LessonTarget& to, const TouchAreaC* touched) {
    using enum LessonRow::Kind;
    if (!m_hand) {
        m_hand = New<UIPointingHand>(this, GestureFor(from, to));
        const bool isSpell = dynamic_cast<const UICAbilityButton*>(from.component);
        if (from.component && (m_kind == Tap || isSpell)) m_shade = New<LessonShade>(this);
        if (m_isTinted) Tint(from.component);
        if (from.field && !from.wholeField && m_kind != Flick) SetApart(from);
        if (from.component && to.field && to.radius > 0) AddHints(to);
        Update();
    }
    const Rect place = PlaceOf(from);
    const Vector2 middle(place.x + place.width / 2, place.y + place.height / 2);
    if (m_shade) ShowAsOnly(from.component, place);
    if (m_kind == Flick) return m_hand->PointAt({Width() / 7, 0});
    if (m_kind == Drag) {
        const Rect end = PlaceOf(to);
        return m_hand->PointAt(FromMiddle(middle),
                               FromMiddle({end.x + end.width / 2, end.y + end.height / 2}));
    }
    // It comes from where there is room, and touches the edge, so that one sees what it is.
    const Vector2 size = UIPointingHand::Size();
    const bool fromLeft = place.x + 0.8f * place.width + size.x > Width(),
               fromAbove = from.component && place.y + 0.2f * place.height < 0.8f * size.y;
    m_hand->Mirror(fromLeft, fromAbove);
    const Vector2 side(fromLeft ? -1 : 1, fromAbove ? 1 : -1);
    // Above a wide button stands what it changes.
    const bool keepsLow = fromAbove && place.width > 2 * place.height;
    const Vector2 inwards = keepsLow         ? Vector2(0.37f, -0.3f)
                            : from.component ? Vector2(0.2f, 0.3f)
                                             : Vector2(0);
    const Vector2 edge = middle + side * inwards * Vector2(place.width, place.height);
    m_hand->PointAt(FromMiddle(TouchAreaS::IsReachable(touched, edge) ? edge : middle));
}

/// All else is dark.
void LessonPointer::ShowAsOnly(UIComponent* control, const Rect& place) {
    const float rim = 0.009f * UIManager::ScreenAverageSize();
    const Rect seen = SeenOnScreen(*control);
    // Figures move, but the light stands still.
    m_seen = m_place == place ? Union(m_seen, seen) : seen;
    m_place = place;
    m_shade->LeaveBright({{m_seen.x - rim, m_seen.y - rim, m_seen.width + 2 * rim, m_seen.height + 2 * rim}});
    Pulse(control);
}

/// The icons of buttons swell and shrink; so do spells and crosses, which are nothing but a picture.
void LessonPointer::Pulse(UIComponent* control) {
    constexpr float kPeriod = 0.6f;
    const auto* button = dynamic_cast<const Corbeline::UICButton*>(control);
    UIComponent* icon = button ? button->GetIcon() : nullptr;
    const bool isPicture = dynamic_cast<const UICAbilityButton*>(control) ||
                           EntityManager::EntityHasTag(control->m_entity, "Exit button");
    UIComponent* swelling = icon ? icon : isPicture ? control : nullptr;
    if (m_swelling && m_swelling != swelling) TransformS::SetScale(m_swelling->m_TC, 1);
    m_swelling = swelling;
    m_time = std::fmod(m_time + 1 / 60.0f, kPeriod);
    const float growth = icon ? 0.3f : 0.2f;
    if (swelling)
        TransformS::SetScale(swelling->m_TC,
                             1 + growth * std::abs(std::sin(m_time / kPeriod * std::numbers::pi_v<float>)));
}

void LessonPointer::Tint(UIComponent* control) {
    m_tinted = CardOf(control);
    if (m_tinted) m_tinted->Tint("#89E7D3");
}

/// All groups but this one are pale, and no second touch takes its selection back.
void LessonPointer::SetApart(const LessonTarget& target) {
    constexpr float kPale = 0.35f;
    const auto* army = dynamic_cast<const BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    if (!army) return;
    for (const Ref<UnitGroup>& group : army->GetAllUnitGroups()) {
        if (glm::distance(Vector2(group->m_TC->transform->Position()), target.place) < 1) {
            group->PreventDeselection();
            m_meant = group;
        } else {
            group->SetUnitsAlpha(kPale);
            m_paled.push_back(group);
        }
    }
}

/// Who fights at close range belongs in front, who shoots behind them.
void LessonPointer::AddHints(const LessonTarget& place) {
    const auto* army = dynamic_cast<const BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    if (!army) return;
    const float width = army->m_editWidth, height = army->m_editHeight, middle = -width / 2 - 1;
    const bool isInFront = place.place.x > middle;
    AddHint("ftue_placement_bow", {middle - width / 4, 0}, height / 2, !isInFront);
    AddHint("ftue_placement_sword", {middle + width / 4, 0}, height / 2, isInFront);
    const Rect top = PlaceOf({place.field, {middle, height / 2}, 0}),
               bottom = PlaceOf({place.field, {middle, -height / 2}, 0});
    auto* line = New<UICanvas>(this);
    line->SetDrawHandler(
        {line, [top, bottom](UIComponent* c) {
             constexpr float kWidth = 3, kDash = 18;
             UIPainter painter(c);
             const std::vector<Vector2> dashes = ArmyBorder::Dashes(
                 FromMiddle({bottom.x, bottom.y}), FromMiddle({top.x, top.y}), kWidth, kDash);
             for (size_t i = 0; i + 3 < dashes.size(); i += 4)
                 painter.Fill({dashes[i], dashes[i + 1], dashes[i + 2], dashes[i + 3]}, "ffffec22");
         }});
}

void LessonPointer::AddHint(const char* picture, Vector2 middle, float size, bool isMeant) {
    constexpr float kFaint = 0.35f, kSeconds = 0.75f;
    const Rect place = PlaceOf({nullptr, middle, size / 2});
    const Vector2 offset = FromMiddle({place.x + place.width / 2, place.y + place.height / 2});
    auto* hint =
        Add<Corbeline::UICSpriteFitted>(this,
                                        {.width = place.width / Height() * ScreenHeight,
                                         .height = place.width / Height() * ScreenHeight,
                                         .offset = {offset.x / Height(), offset.y / Height(), ScreenHeight}},
                                        SpriteS::GetFrame(picture));
    if (isMeant)
        SwingForEver(hint->FadeTo({.to = 1, .from = kFaint, .seconds = kSeconds}));
    else
        hint->FadeTo({.to = kFaint, .from = 0, .seconds = 0.1f});
}

void LessonPointer::LetGo() {
    if (m_swelling) TransformS::SetScale(m_swelling->m_TC, 1);
    m_swelling = nullptr;
    if (m_tinted) m_tinted->Tint("#FFFFFF");
    m_tinted = nullptr;
    for (const Ref<UnitGroup>& group : std::exchange(m_paled, {}))
        if (!group->IsRetired()) group->SetUnitsAlpha(1);
    if (m_meant) m_meant->m_preventDeselection = false;
    m_meant = nullptr;
}

void LessonPointer::Destroy() {
    LetGo();
    if (m_hand) m_hand->DestroyNow();
    UIRootContainer::Destroy();
}

void LessonPointer::DestroyNow(bool removeFromManager) {
    LetGo();
    UIRootContainer::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
