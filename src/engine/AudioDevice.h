#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/Maths.h"

namespace Engine {

struct Samples {
    int channels = 1;
    int perSecond = 44100;
    std::vector<int16_t> values;
};

/// The sound card: a fixed number of voices, each of which plays a buffer of samples. Only the mixer uses it.
/// While it is closed there are no voices.
namespace AudioDevice {

/// How a voice sounds now.
struct Settings {
    float volume = 1;
    float pitch = 1;
    Vector3 direction{0};  ///< from the listener, who looks along z; zero is everywhere
    float radius = 0;      ///< within it a sound comes from all sides
};

bool Open();
/// A device that mixes only when Render asks for samples, so that tests can measure what is heard.
bool OpenInMemory(int samplesPerSecond);
void Render(std::span<float> stereo);
void Close();
/// Stops the mixing, and lets it go on from there.
void SetPaused(bool paused);
bool IsOpen();
bool IsInMemory();
/// Differs for each opened device; buffers are gone with theirs.
int Number();

uint32_t MakeBuffer(const Samples& samples);
/// Silences the voices that play it.
void DropBuffer(uint32_t buffer);

/// How many voices may be held at a time.
int VoiceCount();
/// Takes a voice that will play the buffer from `seconds` on; -1 when there is none.
int Take(uint32_t buffer, bool loop, double seconds);
/// Starts all of them with the same sample.
void Play(std::span<const int> voices);
/// Where the voice is in its buffer.
double Position(int voice);
void Set(int voice, const Settings& settings);
/// Gives a voice back. One that has ended by the caller's clock plays its last samples; others fall silent
/// without a click.
void LetGo(int voice, bool ended);

/// What changes in between is heard from the same sample on.
void BeginChanges();
void EndChanges();

}  // namespace AudioDevice
}  // namespace Engine
