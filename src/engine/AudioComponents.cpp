#include "engine/Audio.h"

namespace Engine {

void SoundListener::OnLateUpdate() {
    const SceneObject* ears = Owner();
    const SceneObject* center = m_distancesFrom;
    Audio::SetListener(ears->Position(), ears->Rotation(), (center ? center : ears)->Position());
}

void SoundSource::Play() {
    Stop();
    if (!Alive(m_sound)) return;
    SoundInstance* instance = Audio::NewInstance(m_sound.Get());
    instance->SetVolume(m_volume);
    instance->Start();
    instance->Release();
    m_playing = instance;
}

void SoundSource::Stop() {
    if (m_playing) m_playing->Stop();
}

}  // namespace Engine
