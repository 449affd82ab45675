#pragma once

#include <cstdint>

namespace Engine {

/// The engine's clock. Time stands still within a frame.
namespace Time {

/// Seconds that the frame took, times the scale; and without it.
float Delta();
float UnscaledDelta();
/// Seconds since the start, real and scaled.
double SinceStart();
double ScaledSinceStart();
int64_t Frame();

/// 0 stops, 1 is normal.
float Scale();
void SetScale(float scale);

/// Frames per second that the loop keeps to; 0 runs as fast as it can.
int TargetFrameRate();
void SetTargetFrameRate(int framesPerSecond);

/// For the loop and for tests: begins the next frame.
void Advance(float seconds);
void Reset();

}  // namespace Time
}  // namespace Engine
