#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/Asset.h"
#include "engine/FileContent.h"
#include "engine/SceneObject.h"

namespace Engine {

struct AssetSource;
class SoundEvent;

/// A sound file, with one or two channels. It is decoded on a thread of its own when it is first needed.
class Sound final : public Asset {
  public:
    TYPE_NAME(Sound)
    static constexpr std::string_view kEndings[] = {".ogg", ".flac", ".wav"};
    static Sound* Read(const AssetSource& source);

    Sound();
    ~Sound() override;
    double Seconds() const { return m_seconds; }

    // --- For the mixer.
    /// Begins to decode the sound unless that was done.
    void Prepare();
    /// False while it is being decoded.
    bool IsReady();
    /// The samples on the device; 0 when there is none.
    uint32_t Buffer() const { return m_buffer; }

  private:
    struct Decoding;
    void Clear() override;

    FileContent m_file;
    double m_seconds = 0;
    std::unique_ptr<Decoding> m_decoding;
    uint32_t m_buffer = 0;
    int m_device = 0;  // which opened device has the buffer
};

/// A group of events that can be paused, muted and stopped together with all groups below it.
class SoundBus final : public Object {
  public:
    TYPE_NAME(SoundBus)

    /// Time stands still for what is on a paused bus; on a muted one it passes unheard.
    void SetPaused(bool paused) { m_paused = paused; }
    void SetMuted(bool muted) { m_muted = muted; }
    bool IsPaused() const { return m_paused || (m_parent && m_parent->IsPaused()); }
    bool IsMuted() const { return m_muted || (m_parent && m_parent->IsMuted()); }

    void StopAll(bool fade);

  private:
    friend class AudioSystem;
    Ref<SoundBus> m_parent;
    bool m_paused = false;
    bool m_muted = false;
};

/// One playing of an event, or one that waits to be started. The engine keeps it until it was released and
/// has ended; everybody else holds a Handle, which then reads as none.
class SoundInstance final : public Object {
  public:
    TYPE_NAME(SoundInstance)
    ~SoundInstance() override;

    /// Plays from the beginning, also when it is playing already.
    void Start();
    /// Ends the sound at once, or lets it fade out in the time that its event states.
    void Stop(bool fade = false);
    /// From the start until the end of a fade-out, also while it is paused.
    bool IsPlaying() const { return m_playing; }

    /// Stays as it is when the sound starts or stops.
    void SetPaused(bool paused) { m_paused = paused; }
    bool IsPaused() const { return m_paused; }

    void SetVolume(float volume) { m_volume = volume; }
    float Volume() const { return m_volume; }

    /// Heard only by events that state a distance.
    void SetPosition(Vector3 position) { m_position = position; }
    Vector3 Position() const { return m_position; }

    /// Parameters are 0 until they are set; names that the event doesn't use change nothing.
    void SetParameter(std::string_view name, float value);
    float Parameter(std::string_view name) const;

    /// Seconds since the start, without pauses.
    double TimelinePosition() const { return m_time; }

    /// Where the event begins to grow quieter and where it can't be heard any more. An event that sounds the
    /// same everywhere never grows quieter.
    float MinimumDistance() const;
    float MaximumDistance() const;

    /// Gives the instance back: at once when it doesn't play, else when it ends.
    void Release();

  private:
    friend class AudioSystem;
    struct Layer;
    SoundInstance(std::string path, SoundEvent* event);
    void Unlink() override;

    void Bind(SoundEvent* event);
    void End();
    void Step(float seconds);
    void StepLayer(size_t index, float seconds);
    void Begin(size_t index);
    bool IsReady();
    bool StandsStill() const { return m_paused || m_bus->IsPaused(); }
    float DistanceVolume() const;

    std::string m_path;
    Ref<SoundEvent> m_event;
    Ref<SoundBus> m_bus;
    std::vector<Layer> m_layers;
    std::vector<std::pair<std::string, float>> m_parameters;
    Vector3 m_position{0};
    float m_volume = 1;
    float m_fade = 1;
    float m_pitch = 1;
    double m_time = 0;
    uint64_t m_startOrder = 0;
    bool m_playing = false;
    bool m_begun = false;
    bool m_fading = false;
    bool m_paused = false;
    bool m_released = false;
};

/// Sounds: events from banks, addressed by path. assets/README.md describes the bank files.
namespace Audio {

/// Opens the sound device; answers whether there is one. Without it sounds take their time in silence.
bool Open();
/// Ends all sounds, forgets banks and buses and closes the device. A test or the program ends with it.
void Close();

/// For the loop: nothing is heard while the game can't be seen, and every sound goes on from there.
void SetPaused(bool paused);

/// For the loop: once per frame, after everything has moved.
void Update(float seconds);

/// Answers whether the bank, a file or a folder, could be read. What was loaded from the same path before is
/// replaced.
bool LoadBank(const std::string& path);
/// The paths as they were given to LoadBank.
std::vector<std::string> LoadedBanks();
/// Sounds of the bank that are playing end, unless a bank that is loaded in the same frame has their event.
void UnloadBank(std::string_view path);
void UnloadAllBanks();

/// A new instance of "event:/Name" that has not started; none when no loaded bank has the event.
SoundInstance* NewInstance(std::string_view eventPath);
/// The same for a plain sound, which is heard everywhere.
SoundInstance* NewInstance(Sound* sound);

/// "bus:/" is everything; "bus:/Music" and the like are made when they are first named. None for other paths.
SoundBus* Bus(std::string_view path);

/// Where sounds are heard from. Distances may be measured from another point than directions.
void SetListener(Vector3 position, Quaternion rotation, Vector3 distancesFrom);

}  // namespace Audio

/// The ears of the scene: usually on the main camera's object.
class SoundListener final : public Component {
  public:
    COMPONENT(SoundListener)
    /// Distances are measured from this object, or from the listener's own when there is none.
    Handle<SceneObject> m_distancesFrom;

  private:
    void OnLateUpdate() override;
    void AfterCopy(const CopiedParts& parts) override;
    void ReadFields(const TemplateFields& fields) override;
};

/// Plays one plain sound, without a bank.
class SoundSource final : public Component {
  public:
    COMPONENT(SoundSource)
    SoundSource() = default;
    SoundSource(const SoundSource& other)
        : Component(other), m_sound(other.m_sound), m_volume(other.m_volume) {}

    Ref<Sound> m_sound;
    float m_volume = 1;

    /// Plays from the beginning. The sound ends with the component.
    void Play();
    void Stop();
    bool IsPlaying() const { return m_playing && m_playing->IsPlaying(); }
    /// Of what plays now: 1 is as loud as the component says.
    void SetLoudness(float share) {
        if (m_playing) m_playing->SetVolume(m_volume * share);
    }

  private:
    void OnDestroyed() override { Stop(); }
    void ReadFields(const TemplateFields& fields) override;
    Handle<SoundInstance> m_playing;
};

}  // namespace Engine
