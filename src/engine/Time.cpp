#include "engine/Time.h"

#include <algorithm>

namespace Engine::Time {

namespace {

struct State {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double sinceStart = 0, scaledSinceStart = 0;
    int64_t frame = 0;
    int targetFrameRate = 60;
} g_time;

}  // namespace

float Delta() {
    return g_time.delta;
}
float UnscaledDelta() {
    return g_time.unscaledDelta;
}
double SinceStart() {
    return g_time.sinceStart;
}
double ScaledSinceStart() {
    return g_time.scaledSinceStart;
}
int64_t Frame() {
    return g_time.frame;
}

float Scale() {
    return g_time.scale;
}
void SetScale(float scale) {
    g_time.scale = std::max(0.0f, scale);
}

int TargetFrameRate() {
    return g_time.targetFrameRate;
}
void SetTargetFrameRate(int framesPerSecond) {
    g_time.targetFrameRate = std::max(0, framesPerSecond);
}

void Advance(float seconds) {
    ++g_time.frame;
    g_time.unscaledDelta = seconds;
    g_time.delta = seconds * g_time.scale;
    g_time.sinceStart += g_time.unscaledDelta;
    g_time.scaledSinceStart += g_time.delta;
}

void Reset() {
    g_time = {};
}

}  // namespace Engine::Time
