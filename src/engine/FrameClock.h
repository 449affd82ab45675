#pragma once

#include <chrono>

namespace Engine {

/// Keeps the loop to the target frame rate. Where drawing takes too long for that, pictures are left out, so
/// that the game still runs in real time.
class FrameClock {
  public:
    using Clock = std::chrono::steady_clock;
    explicit FrameClock(Clock::time_point now) : m_turn(now) {}

    /// Begins the next frame and answers when its turn is, which may have passed.
    Clock::time_point Next(Clock::time_point now);

    /// From the last frame's turn to this one's, without long interruptions.
    float Seconds() const { return m_seconds; }

    /// The frames that follow each other at once until the next picture, with this one; 1 when it is drawn
    /// itself.
    int FramesToPicture() const { return m_framesToPicture; }

    static float UsualLength();

  private:
    Clock::time_point m_turn;
    float m_seconds = 0;
    int m_framesToPicture = 1;
};

}  // namespace Engine
