/*
 * Keeps every started sound running as plain bookkeeping, heard or not, and lends the device's few
 * voices to the layers that matter most at the moment. Once a frame AudioSystem::Update steps all
 * instances, gathers the audible layers, cuts that list to the number of voices and brings the
 * device in line with it. Since each layer keeps its own position, it can lose its voice and later
 * go on from the right place. Instances and the Audio functions share the one AudioSystem, which
 * holds the banks, buses, listener and clock. Events are found through the loaded banks, so a bank
 * has to be loaded before an instance can be made from a path.
 */
#include "engine/Audio.h"

#include "base/Log.h"
#include "base/Random.h"
#include "engine/AudioBank.h"
#include "engine/AudioDevice.h"

namespace Engine {

// What one layer of the event is doing in this instance; the index is the same as in the event's
// m_layers. A Waiting layer begins as soon as its ranges match. An Ended one has played out and
// must first stop matching before it can begin again.
struct SoundInstance::Layer {
    enum class State { Waiting, Playing, Ended };
    State state = State::Waiting;
    Ref<Sound> sound;
    // In seconds of the sound itself, so it runs faster than the clock when the pitch is above 1.
    double position = 0;
    // Drawn once in Begin. The pitch curves are not in it; they are multiplied in anew each frame.
    float pitch = 1;
    float level = 0;  ///< follows the volume that the parameters ask for
    // -1 while the layer has no voice.
    int voice = -1;
};

namespace {

// Layers below this volume get no voice, though their time passes.
constexpr float kInaudible = 0.001f;

struct Listener {
    Vector3 position{0};
    Quaternion rotation = kNoRotation;
    Vector3 distancesFrom{0};
};

}  // namespace

/// Everything that is loaded and plays, and the choice of what the device's voices are used for.
class AudioSystem {
  public:
    using Layer = SoundInstance::Layer;

    // Never deleted, so it can still be reached while static objects are destroyed at exit.
    static AudioSystem& The() {
        static AudioSystem* system = new AudioSystem;
        return *system;
    }

    void Clear();
    void Update(float seconds);

    SoundInstance* Add(std::string path, SoundEvent* event);
    void Remove(SoundInstance* instance);
    SoundEvent* FindEvent(const std::string& path) const;
    SoundBus* Bus(std::string_view path);
    void EndBus(const SoundBus* bus, bool fade);
    void MakeRoomFor(const SoundInstance* instance);
    void Forget(SoundBank* bank);
    /// Gives back the voice of a layer, which goes on unheard.
    static void Silence(Layer& layer, bool ended = false);

    // In the order of loading, which FindEvent relies on to let later banks win.
    std::vector<Ref<SoundBank>> m_banks;
    Listener m_listener;
    // Numbers the starts, so that a lower m_startOrder means an older sound.
    uint64_t m_starts = 0;
    // The sum of all seconds given to Update; an event's m_lastStart is measured on it.
    double m_time = 0;
    Random m_random{ClockSeed()};  // of its own, since battles reseed the shared one

  private:
    /// A layer that somebody would hear if the device had voices enough.
    struct Audible {
        // Not owned: the entries live only within one Update, after the stepping, when no instance
        // is removed.
        SoundInstance* instance;
        size_t layer;
        float volume;
        // The volume with a bonus for loops and for layers that have a voice. It decides only who
        // gets a voice, not how loud it is.
        float importance;
        double position = 0;  ///< in the sound, where a new voice begins
    };
    std::vector<Audible> FindAudible();
    AudioDevice::Settings SettingsOf(const Audible& audible) const;
    static double PositionOf(const Audible& audible);
    void Apply(const std::vector<Audible>& audible) const;

    // Holds a reference to each instance until Remove, which is what keeps a released sound alive
    // while it still plays.
    std::vector<Ref<SoundInstance>> m_instances;
    OrderedMap<std::string, Ref<SoundBus>> m_buses;
};

// --- Instances

SoundInstance::SoundInstance(std::string path, SoundEvent* event) : m_path(std::move(path)) {
    Bind(event);
}

// Defined here because m_layers can only be destroyed where Layer is a complete type.
SoundInstance::~SoundInstance() = default;

void SoundInstance::Unlink() {
    m_event = nullptr;
    m_bus = nullptr;
    m_layers.clear();
}

// Prepares all sounds that the event might pick, so that decoding can begin before the first
// Start.
void SoundInstance::Bind(SoundEvent* event) {
    m_event = event;
    m_bus = AudioSystem::The().Bus(event->m_bus);
    for (SoundLayer& layer : event->m_layers) {
        for (const Ref<Sound>& sound : layer.sounds)
            sound->Prepare();
    }
}

void SoundInstance::Start() {
    if (IsRetired()) return;
    AudioSystem& system = AudioSystem::The();
    // The bank of the event was unloaded or replaced since. The old layers end first, as they are
    // matched by index to the old event, then the same path is looked up again. When no bank has
    // it, the instance stays stopped.
    if (m_event->m_unloaded) {
        End();
        SoundEvent* event = system.FindEvent(m_path);
        if (!event) return;
        Bind(event);
    }
    // The last start is kept in the event and so counts for all its instances. With 0.5 seconds
    // apart and a start at 5.0, a call at 5.2 is dropped and leaves a sound that is playing as it
    // is; one at 5.6 goes through.
    if (system.m_time - m_event->m_lastStart < m_event->m_secondsApart) return;
    m_event->m_lastStart = system.m_time;
    // Must come before MakeRoomFor, which would otherwise count this instance among those that
    // play and might stop it in place of another.
    End();
    system.MakeRoomFor(this);
    // End has emptied the list, so all layers are new and Waiting. Their sounds are picked in the
    // first Step.
    m_layers.resize(m_event->m_layers.size());
    m_startOrder = ++system.m_starts;
    m_pitch = system.m_random.Range(m_event->m_shape.lowestPitch, m_event->m_shape.highestPitch);
    m_fade = 1;
    m_time = 0;
    m_playing = true;
}

// Voices go back before the layers are cleared, since only the layers know their numbers. A
// released instance stays in the system's list here; Stop is what removes it.
void SoundInstance::End() {
    for (Layer& layer : m_layers)
        AudioSystem::Silence(layer);
    m_layers.clear();
    m_playing = m_begun = m_fading = false;
}

void SoundInstance::Stop(bool fade) {
    if (!m_playing) return;
    // A fade needs passing time and something already heard. A paused sound would never get to the
    // end of its fade, so it ends at once.
    if (fade && m_begun && !StandsStill() && m_event->m_fadeSeconds > 0) {
        m_fading = true;
        return;
    }
    End();
    // This may drop the last reference, so nothing of the instance is touched afterwards.
    if (m_released) AudioSystem::The().Remove(this);
}

void SoundInstance::Release() {
    m_released = true;
    // A playing instance stays until Stop removes it. A retired one has left the list already.
    if (!m_playing && !IsRetired()) AudioSystem::The().Remove(this);
}

void SoundInstance::SetParameter(std::string_view name, float value) {
    for (auto& [known, held] : m_parameters) {
        if (known != name) continue;
        held = value;
        return;
    }
    // Reached only for a new name, so each name is held once and Parameter can return the first
    // match.
    m_parameters.emplace_back(name, value);
}

float SoundInstance::Parameter(std::string_view name) const {
    for (const auto& [known, value] : m_parameters) {
        if (known == name) return value;
    }
    return 0;
}

float SoundInstance::MinimumDistance() const {
    return m_event ? m_event->m_minimumDistance : 0;
}

float SoundInstance::MaximumDistance() const {
    return m_event ? m_event->m_maximumDistance : 0;
}

// Falls in a straight line from 1 at the minimum distance to 0 at the maximum. With 5 and 25, a
// sound 10 away gets 1 - (10 - 5) / 20 = 0.75. BankReader accepts only a maximum above the
// minimum, so the range isn't 0.
float SoundInstance::DistanceVolume() const {
    if (!m_event->m_hasPlace) return 1;
    const float distance = glm::distance(m_position, AudioSystem::The().m_listener.distancesFrom);
    const float range = m_event->m_maximumDistance - m_event->m_minimumDistance;
    return 1 - std::clamp((distance - m_event->m_minimumDistance) / range, 0.0f, 1.0f);
}

namespace {

float VolumeOf(const SoundShape& shape, const SoundInstance& instance) {
    float volume = shape.volume;
    // Curves multiply: a volume of 0.8 with curves that give 0.5 and 0.5 makes 0.2.
    for (const SoundCurve& curve : shape.volumeCurves)
        volume *= curve.At(instance.Parameter(curve.parameter));
    return volume;
}

// Covers the curves only; the random part is drawn in Start and Begin. The lower limit keeps
// positions moving, as a layer at pitch 0 would never reach its end.
float PitchOf(const SoundShape& shape, const SoundInstance& instance) {
    float pitch = 1;
    for (const SoundCurve& curve : shape.pitchCurves)
        pitch *= curve.At(instance.Parameter(curve.parameter));
    return std::max(pitch, 0.01f);
}

// All ranges must match, both ends included. A layer without ranges is always wanted.
bool IsWanted(const SoundLayer& layer, const SoundInstance& instance) {
    return std::all_of(layer.ranges.begin(), layer.ranges.end(), [&](const SoundLayer::Range& range) {
        const float value = instance.Parameter(range.parameter);
        return value >= range.from && value <= range.to;
    });
}

}  // namespace

/// Picks the sounds of all layers that are to be heard from the start, so that they begin together.
bool SoundInstance::IsReady() {
    bool ready = true;
    for (size_t i = 0; i < m_layers.size(); ++i) {
        // Called each frame until everything is decoded; a layer that has begun is no longer
        // Waiting, so its pick stands.
        if (m_layers[i].state == Layer::State::Waiting && IsWanted(m_event->m_layers[i], *this)) Begin(i);
        // No early exit, so that every wanted layer is picked in the same call.
        if (m_layers[i].sound) ready &= m_layers[i].sound->IsReady();
    }
    return ready;
}

void SoundInstance::Begin(size_t index) {
    SoundLayer& plan = m_event->m_layers[index];
    Random& random = AudioSystem::The().m_random;
    const auto count = static_cast<int32_t>(plan.sounds.size());
    // The counter belongs to the event's layer and is shared by its instances: with three sounds,
    // successive picks give 0, 1, 2, 0, whichever instance asks. There is at least one sound,
    // since KeepAudibleLayers drops layers without any.
    const size_t choice =
        plan.inTurn ? plan.next++ % plan.sounds.size() : static_cast<size_t>(random.Range(int32_t{0}, count));
    Layer& layer = m_layers[index];
    layer.state = Layer::State::Playing;
    layer.sound = plan.sounds[choice];
    layer.position = 0;
    layer.pitch = m_pitch * random.Range(plan.shape.lowestPitch, plan.shape.highestPitch);
    // A rising layer climbs from 0 in StepLayer; others have their full level at once, without a
    // fade-in.
    layer.level = plan.rises ? 0 : VolumeOf(plan.shape, *this) * VolumeOf(m_event->m_shape, *this);
}

void SoundInstance::Step(float seconds) {
    if (!m_playing || StandsStill()) return;
    // If a loaded bank has the path again, the sound plays on with the old event, which it still
    // holds. Otherwise it ends without a fade.
    if (m_event->m_unloaded && !AudioSystem::The().FindEvent(m_path)) return Stop();
    if (!m_begun) {
        // What starts in this frame is heard from its first sample on.
        m_begun = IsReady();
        return;
    }
    m_time += seconds;
    // With a fade of 2 seconds, a step of 0.1 takes 0.05 off. Stop starts a fade only when the
    // event's time is above 0, so this never divides by 0.
    if (m_fading) m_fade -= seconds / m_event->m_fadeSeconds;

    // An event with a loop goes on even when no layer plays, because a parameter may bring the
    // loop back. It ends only when it is stopped.
    bool goesOn = m_event->HasLoop();
    for (size_t i = 0; i < m_layers.size(); ++i) {
        StepLayer(i, seconds);
        goesOn |= m_layers[i].state == Layer::State::Playing;
    }
    if (!goesOn || m_fade <= 0) Stop();
}

void SoundInstance::StepLayer(size_t index, float seconds) {
    const SoundLayer& plan = m_event->m_layers[index];
    Layer& layer = m_layers[index];
    const bool wanted = IsWanted(plan, *this);
    if (layer.state != Layer::State::Playing) {
        // An Ended layer is armed again by leaving its ranges, so one match plays it once.
        if (!wanted) layer.state = Layer::State::Waiting;
        if (wanted && layer.state == Layer::State::Waiting) Begin(index);
        return;
    }
    // A layer that begins later may still be decoding; its time stands still so that it isn't
    // heard from the middle.
    if (!layer.sound->IsReady()) return;

    const float level = wanted ? VolumeOf(plan.shape, *this) * VolumeOf(m_event->m_shape, *this) : 0;
    // The level may move this far in one frame: with 0.5 seconds of fade and a frame of 0.02 it is
    // 0.04, so 0.5 on its way to 1 becomes 0.54. Without a fade time the step is big enough to
    // jump.
    const float change = m_event->m_fadeSeconds > 0 ? seconds / m_event->m_fadeSeconds : 1e9f;
    layer.level = std::clamp(level, layer.level - change, layer.level + change);

    const double length = layer.sound->Seconds();
    // The same product of pitches as in SettingsOf, so the count keeps pace with what the device
    // plays.
    layer.position += seconds * layer.pitch * PitchOf(plan.shape, *this) * PitchOf(m_event->m_shape, *this);
    const bool faded = !wanted && layer.level <= 0;
    if (plan.loop && length > 0 && !faded) {
        // Keeps what ran over the end: 10.3 in a sound of 10 seconds goes on at 0.3. A length of 0
        // must not get here, as fmod would give NaN.
        layer.position = std::fmod(layer.position, length);
    } else if (faded || layer.position >= length) {
        AudioSystem::Silence(layer, !faded);
        // Ended keeps a layer that is still wanted from starting over in the next frame.
        layer.state = wanted ? Layer::State::Ended : Layer::State::Waiting;
    }
}

// --- The system

SoundInstance* AudioSystem::Add(std::string path, SoundEvent* event) {
    SoundInstance* instance = new SoundInstance(std::move(path), event);
    m_instances.emplace_back(instance);
    return instance;
}

void AudioSystem::Remove(SoundInstance* instance) {
    // Retired while the list still holds it, since erasing may delete it.
    instance->Retire();
    std::erase(m_instances, instance);
}

SoundEvent* AudioSystem::FindEvent(const std::string& path) const {
    // The newest bank wins.
    for (size_t i = m_banks.size(); i-- > 0;) {
        if (const Ref<SoundEvent>* event = m_banks[i]->m_events.Find(path)) return *event;
    }
    return nullptr;
}

SoundBus* AudioSystem::Bus(std::string_view path) {
    constexpr std::string_view kMaster = "bus:/";
    if (!path.starts_with(kMaster)) return nullptr;
    const std::string name(path);
    if (const Ref<SoundBus>* known = m_buses.Find(name)) return *known;
    SoundBus* bus = New<SoundBus>();
    // "bus:/Music/Battle" is cut to "bus:/Music", and that to "bus:/". The last slash of
    // "bus:/Music" belongs to the prefix, so max keeps it; "bus:" alone would give no parent.
    if (path != kMaster) bus->m_parent = Bus(path.substr(0, std::max(path.rfind('/'), kMaster.size())));
    m_buses.Set(name, bus);
    return bus;
}

void AudioSystem::EndBus(const SoundBus* bus, bool fade) {
    // A copy, because Stop removes released instances from m_instances during the loop.
    const std::vector<Ref<SoundInstance>> instances = m_instances;
    for (const Ref<SoundInstance>& instance : instances) {
        // Climbs from the instance's bus to the root, so stopping a bus reaches those below it
        // too.
        const SoundBus* above = instance->m_bus;
        while (above && above != bus)
            above = above->m_parent;
        if (above) instance->Stop(fade);
    }
}

void AudioSystem::MakeRoomFor(const SoundInstance* instance) {
    const SoundEvent* event = instance->m_event;
    // 0 means no limit.
    if (event->m_maximumInstances == 0) return;
    int count = 0;
    SoundInstance* oldest = nullptr;
    for (const Ref<SoundInstance>& other : m_instances) {
        // Sounds that fade out don't count and may overlap with the new one.
        if (other->m_event.Get() != event || !other->m_playing || other->m_fading) continue;
        ++count;
        if (!oldest || other->m_startOrder < oldest->m_startOrder) oldest = other;
    }
    // With a limit of 2 and two playing, the older one makes way. Stopped after the loop, since
    // Stop may change m_instances.
    if (count >= event->m_maximumInstances) oldest->Stop();
}

// Instances still hold their event and see the mark in their next Step or Start. That leaves time
// to load another bank with the same path in the same frame.
void AudioSystem::Forget(SoundBank* bank) {
    for (const auto& [path, event] : bank->m_events)
        event->m_unloaded = true;
    std::erase(m_banks, bank);
}

void AudioSystem::Clear() {
    while (!m_instances.empty()) {
        m_instances.back()->End();
        Remove(m_instances.back());
    }
    while (!m_banks.empty())
        Forget(m_banks.back());
    m_buses.Clear();
    m_listener = {};
}

void AudioSystem::Silence(Layer& layer, bool ended) {
    if (layer.voice >= 0) AudioDevice::LetGo(layer.voice, ended);
    layer.voice = -1;
}

std::vector<AudioSystem::Audible> AudioSystem::FindAudible() {
    std::vector<Audible> audible;
    for (const Ref<SoundInstance>& instance : m_instances) {
        if (!instance->m_begun) continue;
        // Paused layers give their voices back as well and take new ones at the kept position
        // later.
        const bool silent = instance->StandsStill() || instance->m_bus->IsMuted();
        const float volume = silent ? 0 : instance->m_volume * instance->m_fade * instance->DistanceVolume();
        for (size_t i = 0; i < instance->m_layers.size(); ++i) {
            Layer& layer = instance->m_layers[i];
            if (layer.state != Layer::State::Playing) continue;
            const float heard = volume * layer.level;
            // Written as a negation so that NaN counts as inaudible too.
            if (!(heard >= kInaudible) || !layer.sound->IsReady() || !layer.sound->Buffer()) {
                Silence(layer);
                continue;
            }
            // A gap in music or a crowd is noticed more than one hit less, a change of voices more than none.
            const float loop = instance->m_event->m_layers[i].loop ? 4.0f : 1.0f;
            // A loop at 0.2 that has a voice counts 0.2 * 4 * 1.1 = 0.88 and goes before a new hit
            // at 0.8.
            const float kept = layer.voice >= 0 ? 1.1f : 1.0f;
            audible.push_back({instance, i, heard, heard * loop * kept});
        }
    }
    return audible;
}

AudioDevice::Settings AudioSystem::SettingsOf(const Audible& audible) const {
    const SoundInstance& instance = *audible.instance;
    const SoundEvent& event = *instance.m_event;
    AudioDevice::Settings settings;
    settings.volume = audible.volume;
    settings.pitch = instance.m_layers[audible.layer].pitch *
                     PitchOf(event.m_layers[audible.layer].shape, instance) *
                     PitchOf(event.m_shape, instance);
    if (event.m_hasPlace) {
        // Turns the offset from the world's axes into the listener's. The loss over distance is
        // already in the volume.
        settings.direction = glm::inverse(m_listener.rotation) * (instance.m_position - m_listener.position);
        settings.radius = event.m_minimumDistance;
    }
    return settings;
}

/// Layers of equal length that began together stay together to the sample, which only the device knows.
double AudioSystem::PositionOf(const Audible& audible) {
    const std::vector<Layer>& layers = audible.instance->m_layers;
    const Layer& layer = layers[audible.layer];
    for (const Layer& other : layers) {
        // Equality is exact on purpose: layers stepped with the same numbers from the same start
        // have the same position to the last bit.
        if (other.voice >= 0 && other.position == layer.position &&
            other.sound->Seconds() == layer.sound->Seconds())
            return AudioDevice::Position(other.voice);
    }
    return layer.position;
}

void AudioSystem::Update(float seconds) {
    m_time += seconds;
    // Step can remove instances from the list; the copy also keeps each one alive until its Step
    // returns.
    const std::vector<Ref<SoundInstance>> instances = m_instances;
    for (const Ref<SoundInstance>& instance : instances)
        instance->Step(seconds);
    // Without a device the sounds have still been stepped, so they end on time.
    if (!AudioDevice::IsOpen()) return;

    AudioDevice::BeginChanges();
    std::vector<Audible> audible = FindAudible();
    const auto voices = static_cast<size_t>(AudioDevice::VoiceCount());
    if (audible.size() > voices) {
        // Equal importance favours the later start, and layers of one instance keep their order.
        std::stable_sort(audible.begin(), audible.end(), [](const Audible& a, const Audible& b) {
            if (a.importance != b.importance) return a.importance > b.importance;
            return a.instance->m_startOrder > b.instance->m_startOrder;
        });
        // Voices are given back before Apply asks for new ones, so that the joining layers can
        // have them.
        for (size_t i = voices; i < audible.size(); ++i)
            Silence(audible[i].instance->m_layers[audible[i].layer]);
        audible.resize(voices);
    }
    Apply(audible);
}

/// Brings the device up to date: voices that play first, then those that join, all with the same sample.
void AudioSystem::Apply(const std::vector<Audible>& audible) const {
    std::vector<Audible> joining;
    for (const Audible& each : audible) {
        const int voice = each.instance->m_layers[each.layer].voice;
        if (voice >= 0) AudioDevice::Set(voice, SettingsOf(each));
        if (voice < 0) joining.push_back(each);
    }
    AudioDevice::EndChanges();

    // All positions are read before any voice is taken, so that only voices already playing serve
    // as a reference.
    for (Audible& each : joining)
        each.position = PositionOf(each);
    std::vector<int> starting;
    for (const Audible& each : joining) {
        Layer& layer = each.instance->m_layers[each.layer];
        const bool loop = each.instance->m_event->m_layers[each.layer].loop;
        layer.voice = AudioDevice::Take(layer.sound->Buffer(), loop, each.position);
        // Got no voice; the layer stays at -1 and is tried again next frame.
        if (layer.voice < 0) continue;
        AudioDevice::Set(layer.voice, SettingsOf(each));
        starting.push_back(layer.voice);
    }
    AudioDevice::Play(starting);
}

void SoundBus::StopAll(bool fade) {
    AudioSystem::The().EndBus(this, fade);
}

// --- What the game calls

namespace Audio {

bool Open() {
    if (AudioDevice::Open()) return true;
    LogWarning("no sound device: the game is silent");
    return false;
}

void Close() {
    // Voices have to be given back while the device is still open.
    AudioSystem::The().Clear();
    AudioDevice::Close();
}

void SetPaused(bool paused) {
    AudioDevice::SetPaused(paused);
}

void Update(float seconds) {
    AudioSystem::The().Update(seconds);
}

bool LoadBank(const std::string& path) {
    SoundBank* bank = OpenBank(path);
    if (!bank) return false;
    // Only after the new bank was read, so a failed load leaves the old one in place, and before
    // it is added, as both have the same path.
    UnloadBank(path);
    AudioSystem::The().m_banks.emplace_back(bank);
    return true;
}

std::vector<std::string> LoadedBanks() {
    std::vector<std::string> paths;
    for (const Ref<SoundBank>& bank : AudioSystem::The().m_banks)
        paths.push_back(bank->m_path);
    return paths;
}

void UnloadBank(std::string_view path) {
    // Forget erases from m_banks, so the loop runs over a copy.
    const std::vector<Ref<SoundBank>> banks = AudioSystem::The().m_banks;
    for (const Ref<SoundBank>& bank : banks) {
        if (bank->m_path == path) AudioSystem::The().Forget(bank);
    }
}

void UnloadAllBanks() {
    for (const std::string& path : LoadedBanks())
        UnloadBank(path);
}

SoundInstance* NewInstance(std::string_view eventPath) {
    AudioSystem& system = AudioSystem::The();
    const std::string path(eventPath);
    if (SoundEvent* event = system.FindEvent(path)) return system.Add(path, event);
    LogOnce(LogLevel::Info, "no sound for " + path);
    return nullptr;
}

SoundInstance* NewInstance(Sound* sound) {
    // Belongs to no bank, so Forget never marks it; the instance's reference keeps it alive.
    SoundEvent* event = New<SoundEvent>();
    event->m_layers.emplace_back().sounds.emplace_back(sound);
    return AudioSystem::The().Add({}, event);
}

SoundBus* Bus(std::string_view path) {
    return AudioSystem::The().Bus(path);
}

void SetListener(Vector3 position, Quaternion rotation, Vector3 distancesFrom) {
    AudioSystem::The().m_listener = {position, rotation, distancesFrom};
}

}  // namespace Audio
}  // namespace Engine
