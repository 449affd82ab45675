#include "engine/Backdrop.h"

#include <algorithm>

#include "engine/DrawBatches.h"

namespace Engine {

void Backdrop::Draw(DrawBatches& batches, Color background) {
    const size_t still = CountStill(batches, background);
    const bool isStill = m_count > 0 && still >= m_count;
    if (isStill && m_isKept && !m_picture->ContentsLost()) {
        Device::CopyToScreen(*m_picture);
    } else {
        Device::Clear(background);
        batches.Draw(DrawBatches::Part::Apart);
        m_isKept = isStill;
        if (m_isKept) Keep();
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

void Backdrop::Keep() {
    const auto [width, height] = Device::TargetSize(nullptr);
    if (!m_picture || m_picture->Width() != width || m_picture->Height() != height)
        m_picture = New<RenderTexture>(width, height);
    Device::CopyScreenTo(*m_picture);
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
