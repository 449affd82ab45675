#include "engine/Backdrop.h"

#include <algorithm>

#include "engine/DrawBatches.h"

namespace Engine {

namespace {

/// Pixels around the screen. The strongest shakes move it by a seventeenth of its height.
int Margin() {
    return Device::TargetSize(nullptr).height / 16;
}

bool IsWithinMargin(Vector2 way) {
    return std::max(std::abs(way.x), std::abs(way.y)) <= static_cast<float>(Margin());
}

}  // namespace

void Backdrop::Draw(DrawBatches& batches, Color background) {
    const size_t still = CountStill(batches, background);
    const Device::Size screen = Device::TargetSize(nullptr);
    const Vector2 place = batches.Origin() * Vector2(screen.width, screen.height) * 0.5f;
    const Vector2 way = place - std::exchange(m_place, place);
    const bool moves = way != Vector2(0);
    const bool isStill = m_count > 0 && still >= m_count, isShown = isStill && Shows(place, moves);
    // Where a view moves fast, no picture would last for long.
    if (isShown || (isStill && IsWithinMargin(way))) {
        if (!isShown) Paint(batches, background, moves);
        const Vector2 shift = glm::round(place - m_keptPlace);
        Device::CopyToScreen(*m_picture, Margin() - static_cast<int>(shift.x),
                             Margin() - static_cast<int>(shift.y));
    } else {
        m_isKept = false;
        Device::Clear(background);
        batches.Draw(DrawBatches::Part::Apart);
    }
    batches.Draw(DrawBatches::Part::Rest);
    Choose(still);
}

size_t Backdrop::CountStill(const DrawBatches& batches, Color background) {
    const std::vector<size_t>& now = batches.Signatures();
    const auto changed = std::ranges::mismatch(now, m_signatures).in1;
    const size_t still = background == m_background ? static_cast<size_t>(changed - now.begin()) : 0;
    m_signatures = now;
    m_background = background;
    return still;
}

bool Backdrop::Shows(Vector2 place, bool moves) const {
    if (!m_isKept || m_picture->ContentsLost()) return false;
    // Only in a view that moves does nobody see that it is off by a part of a pixel.
    return place == m_keptPlace || (moves && m_hasMargin && IsWithinMargin(place - m_keptPlace));
}

void Backdrop::Paint(DrawBatches& batches, Color background, bool withMargin) {
    const Device::Size screen = Device::TargetSize(nullptr);
    const int width = screen.width + 2 * Margin(), height = screen.height + 2 * Margin();
    if (!m_picture || m_picture->Width() != width || m_picture->Height() != height)
        m_picture = New<RenderTexture>(width, height);
    if (withMargin) Device::BindTarget(m_picture);
    Device::ClipTo({0, 0, static_cast<float>(width), static_cast<float>(height)});
    Device::Clear(background);
    batches.Draw(DrawBatches::Part::Apart,
                 withMargin ? Vector2(screen.width, screen.height) / Vector2(width, height) : Vector2(1));
    if (!withMargin) Device::CopyScreenTo(*m_picture, Margin(), Margin());
    m_isKept = true;
    m_hasMargin = withMargin;
    m_keptPlace = m_place;
}

/// Some things only rest for a moment, so they have to stand still for a while before they join.
void Backdrop::Choose(size_t still) {
    constexpr int kWhile = 30;
    m_steady = std::min(m_steady, still);
    if (m_count == 0 || still < m_count)
        Take(still);
    else if (++m_frames == kWhile)
        Take(m_steady);
}

void Backdrop::Take(size_t count) {
    if (count != m_count) m_isKept = false;
    m_count = count;
    m_steady = SIZE_MAX;
    m_frames = 0;
}

}  // namespace Engine
