#include "engine/FrameClock.h"

#include <algorithm>

#include "engine/Time.h"

namespace Engine {

float FrameClock::UsualLength() {
    const int rate = Time::TargetFrameRate();
    return 1.0f / static_cast<float>(rate > 0 ? rate : 60);
}

FrameClock::Clock::time_point FrameClock::Next(Clock::time_point now) {
    using std::chrono::duration, std::chrono::duration_cast;
    constexpr int kMostFrames = 6;  // for each picture: fewer than 10 pictures a second would be none
    constexpr float kLongestFrame = 1.0f / 3;

    const Clock::time_point last = m_turn;
    int due = 0;
    if (Time::TargetFrameRate() > 0) {
        const auto length = duration_cast<Clock::duration>(duration<double>(UsualLength()));
        m_turn = std::max(m_turn + length, now - kMostFrames * length);
        due = static_cast<int>(std::max(now - m_turn, Clock::duration(0)) / length);
    } else {
        m_turn = now;
    }
    m_seconds = std::min(duration<float>(m_turn - last).count(), kLongestFrame);
    m_framesToPicture = std::clamp(due + 1, 1, m_framesToPicture > 1 ? m_framesToPicture - 1 : kMostFrames);
    return m_turn;
}

}  // namespace Engine
