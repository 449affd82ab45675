#include "framework/SoundS.h"

#include <algorithm>

#include <glm/geometric.hpp>

#include "base/OrderedMap.h"
#include "engine/Audio.h"
#include "framework/CameraS.h"
#include "framework/ComponentPool.h"
#include "framework/TransformS.h"

using Engine::SceneObject;
using Engine::SoundInstance;
namespace Audio = Engine::Audio;

namespace {

/// One sound for many places: as loud as the nearest member that plays.
struct CombineSound {
    Handle<SoundInstance> eventInstance;
    std::vector<Handle<SoundC>> components;
    float volume = 1;
    bool isPlaying = false, isPaused = false;
};

struct SoundRegistry : ComponentPool<SoundC> {
    OrderedMap<std::string, CombineSound> combineSounds;
    Handle<Engine::SoundListener> listener;
    bool forceListenerToZero = false;
};
std::unique_ptr<SoundRegistry> g_sounds;

Engine::SoundBus* Mixer() {
    return Audio::Bus("bus:/");
}

Vector3 ListenerPosition() {
    const SceneObject* center = g_sounds->listener->m_distancesFrom;
    return (center ? center : g_sounds->listener->Owner())->Position();
}

SoundInstance* NewInstance(std::string_view event, Vector3 position, float volume) {
    SoundInstance* instance = Audio::NewInstance("event:" + std::string(event));
    if (!instance) return nullptr;
    instance->SetPosition(position);
    instance->SetVolume(volume);
    return instance;
}

void Release(SoundInstance* instance) {
    if (!instance) return;
    instance->Stop();
    instance->Release();
}

SoundC* Add(TransformC* tc, SoundInstance* instance) {
    SoundC* component = g_sounds->pool.AddItem();
    component->p_TC = tc;
    component->eventInstance = instance;
    EntityManager::AddComponentToEntity(tc->p_entity, component);
    return component;
}

/// Members of a combined sound only note what they are told; its instance follows all of them.
bool IsMember(const SoundC& component) {
    return !component.combineSoundKey.empty();
}

void Stop(SoundC* component, bool fade) {
    if (!component->eventInstance) return;
    if (component->isPlaying && !IsMember(*component)) component->eventInstance->Stop(fade);
    component->isPlaying = false;
}

void SetPaused(SoundC* component, bool paused) {
    if (!component->eventInstance) return;
    if (!IsMember(*component)) component->eventInstance->SetPaused(paused);
    component->isPaused = paused;
}

/// 1 up to the event's minimum distance, 0 from its maximum on.
float Loudness(const SoundInstance& instance, float distance) {
    const float from = instance.MinimumDistance(), to = instance.MaximumDistance();
    if (distance <= from) return 1;
    return distance < to ? 1 - (distance - from) / (to - from) : 0;
}

void Step(CombineSound& sound) {
    SoundInstance* instance = sound.eventInstance;
    if (!instance) return;
    size_t playing = 0, paused = 0;
    float loudness = 0;
    for (const SoundC* member : sound.components) {
        playing += member->isPlaying;
        paused += member->isPaused;
        if (!member->isPlaying || member->isPaused) continue;
        const float distance = glm::distance(ListenerPosition(), member->p_TC->transform->Position());
        loudness = std::max(loudness, Loudness(*instance, distance));
    }
    const bool isPlaying = playing > 0;
    if (isPlaying != sound.isPlaying) isPlaying ? instance->Start() : instance->Stop();
    sound.isPlaying = isPlaying;
    // It rests once all members are paused, and goes on when none is any more.
    sound.isPaused = sound.isPaused ? paused > 0 : paused == sound.components.size();
    instance->SetPaused(sound.isPaused || loudness <= 0);
    Vector3 place = ListenerPosition();
    if (g_sounds->forceListenerToZero) place.z = 0;
    instance->SetPosition(place);
    instance->SetVolume(loudness * sound.volume);
}

}  // namespace

void SoundC::Reset() {
    BasicComponent::Reset();
    combineSoundKey.clear();
    p_TC = nullptr;
    isPlaying = isPaused = forceAtListenerPosition = false;
    eventInstance = nullptr;
}

void SoundC::RemoveFromSystem(bool) {
    SoundS::RemoveComponent(this);
}

void SoundC::OnEntityActivity(const ActivitySwitch& how) {
    if (isPlaying) SetPaused(this, !how.active);
}

void SoundS::Initialize() {
    g_sounds = std::make_unique<SoundRegistry>();
    SceneObject* camera = CameraS::m_mainCamera->Owner();
    g_sounds->listener = camera->Add<Engine::SoundListener>();
    SetListener(camera, false);
    m_initialized = true;
}

void SoundS::Shutdown() {
    m_initialized = false;
    g_sounds.reset();
}

void SoundS::SetListener(SceneObject* _object, bool _forceZToZero) {
    g_sounds->listener->m_distancesFrom = _object;
    g_sounds->forceListenerToZero = _forceZToZero;
}

// --- Components

SoundC* SoundS::AddComponent(TransformC* _tc, std::string_view _event, float _volume,
                             bool _forceAtListenerPosition) {
    if (!m_initialized) return nullptr;
    SoundC* component = Add(_tc, NewInstance(_event, _tc->transform->Position(), _volume));
    component->forceAtListenerPosition = _forceAtListenerPosition;
    return component;
}

SoundC* SoundS::AddCombineSoundComponent(TransformC* _tc, std::string_view _key, std::string_view _event,
                                         float _volume) {
    if (!m_initialized) return nullptr;
    const std::string key(_key);
    if (!g_sounds->combineSounds.Contains(key))
        g_sounds->combineSounds[key] = {NewInstance(_event, ListenerPosition(), _volume), {}, _volume};
    CombineSound& sound = g_sounds->combineSounds[key];
    SoundC* component = Add(_tc, sound.eventInstance);
    component->combineSoundKey = key;
    sound.components.emplace_back(component);
    return component;
}

void SoundS::RemoveComponent(SoundC* _c) {
    if (!m_initialized || !_c || !_c->p_entity) return;
    if (!IsMember(*_c)) Release(_c->eventInstance);
    if (CombineSound* sound = g_sounds->combineSounds.Find(_c->combineSoundKey)) {
        std::erase(sound->components, _c);
        if (sound->components.empty()) {
            Release(sound->eventInstance);
            g_sounds->combineSounds.Remove(_c->combineSoundKey);
        }
    }
    g_sounds->Remove(_c);
}

void SoundS::RemoveAllSounds() {
    if (!m_initialized) return;
    for (SoundC* component : g_sounds->pool.ToArray())
        RemoveComponent(component);
    Mixer()->StopAll(true);
}

// --- Playing

void SoundS::PlaySingleShot(std::string_view _event, Vector3 _position, float _volume) {
    PlaySingleShotWithParameter(_event, _position, {}, 0, _volume);
}

void SoundS::PlaySingleShotWithParameter(std::string_view _event, Vector3 _position,
                                         std::string_view _parameter, float _value, float _volume) {
    if (!m_canPlaySounds || !m_initialized || Mixer()->IsPaused()) return;
    SoundInstance* instance = NewInstance(_event, _position, _volume);
    if (!instance) return;
    if (!_parameter.empty()) instance->SetParameter(_parameter, _value);
    instance->Start();
    instance->Release();
}

void SoundS::PlaySound(SoundC* _c, bool _force) {
    if (!m_initialized || !(m_canPlaySounds || _force) || !_c->eventInstance) return;
    if (!IsMember(*_c)) _c->eventInstance->Start();
    _c->isPlaying = true;
}

void SoundS::StopSound(SoundC* _c) {
    Stop(_c, false);
}

void SoundS::FadeOutSound(SoundC* _c) {
    Stop(_c, true);
}

void SoundS::PauseSound(SoundC* _c) {
    SetPaused(_c, true);
}

void SoundS::ResumeSound(SoundC* _c) {
    SetPaused(_c, false);
}

void SoundS::SetPauseForAllSounds(bool _pause) {
    if (!m_initialized) return;
    for (SoundC* component : g_sounds->pool.ToArray())
        SetPaused(component, _pause);
}

void SoundS::SetVolume(SoundC* _c, float _volume) {
    if (SoundInstance* instance = _c->eventInstance) instance->SetVolume(_volume);
}

void SoundS::SetSoundParameter(SoundC* _c, std::string_view _parameter, float _value) {
    if (SoundInstance* instance = _c->eventInstance) instance->SetParameter(_parameter, _value);
}

void SoundS::PauseMixer(bool _pause) {
    Mixer()->SetPaused(_pause);
}

void SoundS::MuteMixer(bool _mute) {
    Mixer()->SetMuted(_mute);
}

// --- Each frame

void SoundS::Update() {
    if (!m_initialized) return;
    const DynamicArray<SoundC>& pool = g_sounds->pool;
    for (int i = 0; i < pool.Count(); ++i) {
        const SoundC& component = *pool.At(i);
        const TransformC* tc = component.p_TC;
        if (!component.eventInstance || IsMember(component)) continue;
        if (component.forceAtListenerPosition) {
            component.eventInstance->SetPosition(ListenerPosition());
        } else if (tc && tc->updatedPosition) {
            component.eventInstance->SetPosition(tc->transform->Position());
        }
    }
    for (auto& [key, sound] : g_sounds->combineSounds)
        Guarded("combined sound", [&sound = sound] { Step(sound); });
}
