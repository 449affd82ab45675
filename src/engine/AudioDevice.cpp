#include "engine/AudioDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include "base/Log.h"

namespace Engine::AudioDevice {
namespace {

constexpr int kVoices = 64;
/// More than can be held, since voices that were let go play on for a moment.
constexpr int kSources = kVoices + 32;
/// The device spreads a single channel over both sides and makes it softer by that. Stereo is made as soft,
/// and all of it louder again, so that a volume means the same for both.
constexpr float kSpread = 0.595f;

enum class State { Free, Held, Ending, FallingSilent };

struct Voice {
    ALuint source = 0;
    State state = State::Free;
    float loudness = 1;  // of its samples, at full volume
    ALint offset = 0;    // where the samples stood when the voice was told to fall silent
};

struct Device {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    bool inMemory = false;
    std::vector<Voice> voices;
    int held = 0;
};
Device g_device;
int g_number = 0;

bool Begin(ALCdevice* device, std::vector<ALCint> attributes = {}) {
    if (!device) return false;
    // Without it a crowded battle would crackle on devices that take samples of any height.
    attributes.insert(attributes.end(), {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0});
    ALCcontext* context = alcCreateContext(device, attributes.data());
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        alcCloseDevice(device);
        return false;
    }
    g_device = {device, context};
    ++g_number;
    // Distances are the mixer's work: events state them, and they may be measured from another point.
    alDistanceModel(AL_NONE);
    alListenerf(AL_GAIN, 1 / kSpread);
    for (int i = 0; i < kSources; ++i) {
        Voice voice;
        alGenSources(1, &voice.source);
        if (alGetError() != AL_NO_ERROR) break;
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
        g_device.voices.push_back(voice);
    }
    return true;
}

void Free(Voice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.state = State::Free;
}

ALint Get(const Voice& voice, ALenum what) {
    ALint value = 0;
    alGetSourcei(voice.source, what, &value);
    return value;
}

/// Whether a voice that was let go has nothing left to play.
bool IsDone(const Voice& voice) {
    if (Get(voice, AL_SOURCE_STATE) != AL_PLAYING) return true;
    // The device changes volumes gradually, within the samples that it mixes next.
    return voice.state == State::FallingSilent && Get(voice, AL_SAMPLE_OFFSET) != voice.offset;
}

int FindFree() {
    int ending = -1;
    for (size_t i = 0; i < g_device.voices.size(); ++i) {
        Voice& voice = g_device.voices[i];
        if (voice.state == State::Held) continue;
        if (voice.state != State::Free && IsDone(voice)) Free(voice);
        if (voice.state == State::Free) return static_cast<int>(i);
        ending = static_cast<int>(i);
    }
    if (ending >= 0) Free(g_device.voices[static_cast<size_t>(ending)]);
    return ending;
}

}  // namespace

bool Open() {
    Close();
    return Begin(alcOpenDevice(nullptr));
}

bool OpenInMemory(int samplesPerSecond) {
    Close();
    const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
        alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    if (!open) return false;
    if (!Begin(open(nullptr), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                               ALC_FLOAT_SOFT, ALC_FREQUENCY, samplesPerSecond, ALC_HRTF_SOFT, ALC_FALSE}))
        return false;
    g_device.inMemory = true;
    return true;
}

void Render(std::span<float> stereo) {
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    if (IsInMemory()) render(g_device.device, stereo.data(), static_cast<ALCsizei>(stereo.size() / 2));
}

void Close() {
    if (!g_device.device) return;
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(g_device.context);
    alcCloseDevice(g_device.device);
    g_device = {};
}

void SetPaused(bool paused) {
    if (!IsOpen() || IsInMemory()) return;
    const char* name = paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT";
    const auto call = reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(g_device.device, name));
    if (call) call(g_device.device);
}

bool IsOpen() {
    return g_device.device != nullptr;
}

bool IsInMemory() {
    return g_device.inMemory;
}

int Number() {
    return g_number;
}

uint32_t MakeBuffer(const Samples& samples) {
    ALuint buffer = 0;
    alGetError();
    alGenBuffers(1, &buffer);
    alBufferData(buffer, samples.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.values.data(),
                 static_cast<ALsizei>(samples.values.size() * sizeof(int16_t)), samples.perSecond);
    if (alGetError() == AL_NO_ERROR) return buffer;
    LogError("the sound device takes no more sounds");
    if (buffer) alDeleteBuffers(1, &buffer);
    return 0;
}

void DropBuffer(uint32_t buffer) {
    for (Voice& voice : g_device.voices) {
        if (voice.state != State::Free && static_cast<uint32_t>(Get(voice, AL_BUFFER)) == buffer) {
            alSourceStop(voice.source);
            alSourcei(voice.source, AL_BUFFER, 0);
        }
    }
    alDeleteBuffers(1, &buffer);
}

int VoiceCount() {
    return std::min(kVoices, static_cast<int>(g_device.voices.size()));
}

int Take(uint32_t buffer, bool loop, double seconds) {
    if (g_device.held >= VoiceCount()) return -1;
    const int index = FindFree();
    if (index < 0) return -1;
    Voice& voice = g_device.voices[static_cast<size_t>(index)];
    voice.state = State::Held;
    ++g_device.held;
    alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(buffer));
    alSourcei(voice.source, AL_LOOPING, loop);
    ALint perSecond = 0, channels = 1;
    alGetBufferi(buffer, AL_FREQUENCY, &perSecond);
    alGetBufferi(buffer, AL_CHANNELS, &channels);
    voice.loudness = channels == 2 ? kSpread : 1;
    alSourcei(voice.source, AL_SAMPLE_OFFSET, static_cast<ALint>(std::lround(seconds * perSecond)));
    return index;
}

void Play(std::span<const int> voices) {
    std::vector<ALuint> sources;
    for (const int voice : voices)
        sources.push_back(g_device.voices[static_cast<size_t>(voice)].source);
    if (!sources.empty()) alSourcePlayv(static_cast<ALsizei>(sources.size()), sources.data());
}

double Position(int index) {
    const Voice& voice = g_device.voices[static_cast<size_t>(index)];
    ALint perSecond = 1;
    alGetBufferi(static_cast<ALuint>(Get(voice, AL_BUFFER)), AL_FREQUENCY, &perSecond);
    return static_cast<double>(Get(voice, AL_SAMPLE_OFFSET)) / perSecond;
}

void Set(int index, const Settings& settings) {
    const Voice& voice = g_device.voices[static_cast<size_t>(index)];
    const ALuint source = voice.source;
    alSourcef(source, AL_GAIN, settings.volume * voice.loudness);
    alSourcef(source, AL_PITCH, settings.pitch);
    // The device looks along -z.
    alSource3f(source, AL_POSITION, settings.direction.x, settings.direction.y, -settings.direction.z);
    alSourcef(source, AL_SOURCE_RADIUS, settings.radius);
}

void LetGo(int index, bool ended) {
    Voice& voice = g_device.voices[static_cast<size_t>(index)];
    --g_device.held;
    voice.state = ended ? State::Ending : State::FallingSilent;
    if (ended) return;
    voice.offset = Get(voice, AL_SAMPLE_OFFSET);
    alSourcef(voice.source, AL_GAIN, 0);
}

void BeginChanges() {
    if (g_device.context) alcSuspendContext(g_device.context);
}

void EndChanges() {
    if (g_device.context) alcProcessContext(g_device.context);
}

}  // namespace Engine::AudioDevice
