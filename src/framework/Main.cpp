/*
 * Moves the game clock on by one fixed step of 1/60 s, times the time scale, with each
 * AdvanceClock(), and hands scale and frame rate on to the engine.
 */
#include "framework/Main.h"

#include <algorithm>
#include <limits>

#include "base/SteadyTime.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "engine/Time.h"

void Main::SetTimeScale(float scale) {
    m_timeScale = scale;
    m_timeScaleD = scale;
    Engine::Time::SetScale(scale);
}

float Main::GetDeltaTime() {
    // Undoes the scaling of AdvanceClock(): at scale 0.5 a tick of 1/120 s divided by 0.5 is 1/60
    // s again. A scale of 0 can't be divided out, so the scaled length is returned.
    if (m_timeScale == 0) return m_gameDeltaTime;
    return m_gameDeltaTime / std::clamp(m_timeScale, 1e-9f, std::numeric_limits<float>::max());
}

void Main::SetPerfMode(bool on) {
    m_renderFPS = on ? 30 : 60;
    m_ticksPerFrame = on ? 2 : 1;
    Engine::Time::SetTargetFrameRate(m_renderFPS);
}

bool Main::IsLowEndDevice() {
    return Engine::Platform::Info().IsLowEnd();
}

bool Main::CheckPackageAppIsPresent(const std::string& package) {
    return Engine::Sdk::android->IsInstalled(package);
}

void Main::ResetTemporaryTime() {
    s_temporaryTimeStart = m_gameTimeSinceAppStarted;
    m_resettingGameTime = 0;
}

void Main::AdvanceClock() {
    const int oldTicks = m_gameTicks++;
    m_gameTimeSinceAppStarted += m_dtD * m_timeScaleD;
    // Starting from -6, this adds 1 per tick: (0 + 6) / 6 leads to -5, then (1 + 5) / 6 to -4.
    m_realtimeRenderTick += (static_cast<float>(oldTicks) - m_realtimeRenderTick) / 6;
    m_resettingGameTime = static_cast<float>(m_gameTimeSinceAppStarted - s_temporaryTimeStart);
    m_gameDeltaTime = m_dt * m_timeScale;
}

void Main::SetEPOCHTime() {
    m_EPOCHSeconds = SteadySecondsSince1970();
}

void Main::ResetClock() {
    m_gameTimeSinceAppStarted = m_gameplayTimeSinceAppStart = s_temporaryTimeStart = 0;
    m_resettingGameTime = m_gameDeltaTime = 0;
    m_gameTicks = 0;
    m_realtimeRenderTick = -6;
    m_timeScale = 1;
    m_timeScaleD = 1;
}
