#include "ui/widgets/UITextCursor.h"

#include "base/Numbers.h"
#include "base/Signs.h"
#include "base/Text.h"
#include "engine/Camera.h"
#include "engine/Input.h"
#include "engine/RichText.h"
#include "engine/TextEdit.h"
#include "engine/TextRenderer.h"
#include "framework/TextMeshS.h"
#include "framework/TransformS.h"
#include "ui/draw/UIPainter.h"

using Engine::ScreenKeyboard;

namespace {

constexpr int kTicksLit = 30;

Points Box(Vector2 corner, Vector2 size) {
    return {corner, corner + Vector2(size.x, 0), corner + size, corner + Vector2(0, size.y)};
}

/// Where these places of a text stand, on the baseline. Without those that are beyond what the box holds.
std::vector<Vector2> FindPlaces(std::string_view text, const std::vector<size_t>& marked,
                                const Engine::TextRenderer& shown) {
    constexpr const char* kMark = "<space=0em>";
    std::string withMarks;
    size_t done = 0;
    for (const size_t place : marked) {
        withMarks += Engine::RichText::Escape(text.substr(done, place - done)) + kMark;
        done = place;
    }
    Engine::TextLayout layout;
    layout.Update(withMarks + Engine::RichText::Escape(text.substr(done)), shown.m_format);
    // The shown text is aligned without the blanks at its end.
    const float shift = text.empty() ? 0 : shown.TextBounds().x - layout.Bounds().x;
    std::vector<Vector2> places;
    for (const Engine::TextLayout::Glyph& glyph : layout.Glyphs())
        if (glyph.inset && !glyph.inset->sprite) places.push_back(glyph.place + Vector2(shift, 0));
    return places;
}

/// The place between two signs that is nearest to a point: in its line, if there is one.
size_t PlaceAt(Vector2 point, std::string_view text, const Engine::TextRenderer& shown) {
    constexpr float kLines = 100, kMiddle = 0.3f;
    std::vector<size_t> all{0};
    for (size_t i = 0; i < text.size();) {
        NextSign(text, i);
        all.push_back(i);
    }
    const std::vector<Vector2> places = FindPlaces(text, all, shown);
    const float middle = kMiddle * shown.FontSize() * Engine::TextLayout::kUnitsPerPoint;
    const auto distance = [&](Vector2 place) {
        return std::abs(point.x - place.x) + kLines * std::abs(point.y - place.y - middle);
    };
    const auto nearest = std::ranges::min_element(places, {}, distance);
    return nearest == places.end() ? text.size() : all[static_cast<size_t>(nearest - places.begin())];
}

}  // namespace

void UITextCursor::Construct(UITextBase* text, const FontData& style, int limit) {
    UIComponent::Construct(text, false, "Cursor");
    m_limit = limit;
    SetDrawHandler({this, &UITextCursor::DrawCursor});
    // Above the box, whose last line may be full.
    m_length =
        Add<UIText>(this, {.align = {1, 1}, .offset = {0, 0.036, RelativeTo::ScreenHeight}}, "", style);
}

bool UITextCursor::IsFull() const {
    return m_limit > 0 && Utf16Length(ScreenKeyboard::Text()) >= m_limit;
}

/// A click puts the cursor where it is, and dragging selects.
void UITextCursor::FollowFinger() {
    const auto* text = static_cast<const UITextBase*>(m_parent.Get());
    const std::vector<Engine::Touch>& touches = Engine::Input::Touches();
    if (touches.empty() || !ScreenKeyboard::IsOpen()) return;
    const Engine::Touch& touch = touches.front();
    const Vector2 point(m_camera->ScreenToWorld({touch.position, 0}) - text->m_TC->transform->Position());
    const bool begins = touch.phase == Engine::TouchPhase::Began;
    if (begins)
        m_isDragged =
            std::abs(point.x) <= text->m_actualWidth / 2 && std::abs(point.y) <= text->m_actualHeight / 2;
    if (!m_isDragged || (!begins && touch.phase != Engine::TouchPhase::Moved)) return;
    Engine::MoveKeyboardCursor(PlaceAt(point, ScreenKeyboard::Text(), *text->m_tmc->m_textMesh), !begins);
}

void UITextCursor::Step() {
    UIComponent::Step();
    FollowFinger();
    const Engine::TextEdit& edit = Engine::KeyboardText();
    std::tuple now(edit.Text(), edit.SelectionBegin(), edit.SelectionEnd());
    if (now != m_shown) m_ticks = 0;
    const bool isLit = ScreenKeyboard::IsOpen() && m_ticks++ / kTicksLit % 2 == 0;
    if (now == m_shown && isLit == m_isLit) return;
    m_shown = std::move(now);
    m_isLit = isLit;
    m_length->SetText(ScreenKeyboard::IsOpen() && IsFull() ? IntText(m_limit) + "/" + IntText(m_limit) : "");
    Update();
}

void UITextCursor::DrawCursor(UIComponent* c) {
    constexpr float kWidth = 0.07f, kDown = 0.2f, kHeight = 1.0f;  // of the font size
    constexpr float kBehindText = 1.5f, kOverText = -0.5f;
    UIPainter painter(c);
    if (!ScreenKeyboard::IsOpen()) return;
    const auto* text = static_cast<const UITextBase*>(m_parent.Get());
    const Engine::TextRenderer& shown = *text->m_tmc->m_textMesh;
    const Engine::TextEdit& edit = Engine::KeyboardText();
    const std::vector<Vector2> places =
        FindPlaces(edit.Text(), {edit.SelectionBegin(), edit.SelectionEnd()}, shown);
    if (places.size() != 2) return;  // it is beyond what the box holds
    const float size = shown.FontSize() * Engine::TextLayout::kUnitsPerPoint;
    const Vector2 down(0, -kDown * size);
    const auto onScreen = [&](Vector2 place) {
        return Vector2(m_camera->WorldToScreen(text->m_TC->transform->Position() + Vector3(place, 0)));
    };
    const Vector2 corner = onScreen(places[0] + down), extent = onScreen(places[0]) - corner;
    Engine::SetKeyboardPlace({corner.x, corner.y, 1, extent.y * kHeight / kDown});
    if (places[0].x < places[1].x && places[0].y == places[1].y)
        painter.Fill(Box(places[0] + down, {places[1].x - places[0].x, kHeight * size}), "4a90e2a0",
                     {.depth = kBehindText});
    const Vector2 cursor = places[edit.Cursor() == edit.SelectionEnd()];
    if (m_isLit)
        painter.Fill(Box(cursor + down, {std::max(1.0f, kWidth * size), kHeight * size}), shown.m_look.color,
                     {.depth = kOverText});
}
