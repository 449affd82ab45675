#include "engine/Audio.h"
#include "engine/Scene.h"
#include "engine/Template.h"

namespace Engine {

void SoundListener::OnLateUpdate() {
    const SceneObject* ears = Owner();
    const SceneObject* center = m_distancesFrom;
    Audio::SetListener(ears->Position(), ears->Rotation(), (center ? center : ears)->Position());
}

void SoundListener::AfterCopy(const CopiedParts& parts) {
    m_distancesFrom = parts.Of<SceneObject>(m_distancesFrom);
}

void SoundListener::ReadFields(const TemplateFields& fields) {
    fields.Read("distancesFrom", m_distancesFrom);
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

void SoundSource::ReadFields(const TemplateFields& fields) {
    fields.Read("sound", m_sound);
    fields.Read("volume", m_volume);
}

}  // namespace Engine
