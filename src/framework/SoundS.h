#pragma once

#include <string>
#include <string_view>

#include "base/Maths.h"
#include "framework/Component.h"

class TransformC;

namespace Engine {
class SceneObject;
class SoundInstance;
}  // namespace Engine

/// A sound at a transform. It is its own, or shares one that all members of a combined sound are heard by.
class SoundC final : public BasicComponent {
  public:
    TYPE_NAME(SoundC)
    SoundC() : BasicComponent(ComponentType::Sound) {}

    /// The combined sound that it is a member of; "" for none.
    std::string combineSoundKey;
    Handle<TransformC> p_TC;
    /// As it was asked for; a sound that has ended by itself still counts as playing.
    bool isPlaying = false, isPaused = false;
    /// Goes with the listener instead of the transform.
    bool forceAtListenerPosition = false;
    Handle<Engine::SoundInstance> eventInstance;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityActivity(const ActivitySwitch& how) override;
};

/// Sounds of entities, by the names of their events without "event:". Events that no bank has are silent.
class SoundS {
  public:
    /// Puts the listener on the main camera, so the cameras come first.
    static void Initialize();
    static void Shutdown();

    /// Distances are measured from the object. With _forceZToZero combined sounds are heard from its place on
    /// the plane of depth 0.
    static void SetListener(Engine::SceneObject* _object, bool _forceZToZero);

    /// A sound that doesn't play yet. None before Initialize().
    static SoundC* AddComponent(TransformC* _tc, std::string_view _event, float _volume = 1,
                                bool _forceAtListenerPosition = false);
    /// A member of the combined sound of that key, whose event and volume are those that its first member
    /// named.
    static SoundC* AddCombineSoundComponent(TransformC* _tc, std::string_view _key, std::string_view _event,
                                            float _volume = 1);
    static void RemoveComponent(SoundC* _c);
    /// Also lets all other sounds fade out.
    static void RemoveAllSounds();

    /// A sound that nobody needs to hold.
    static void PlaySingleShot(std::string_view _event, Vector3 _position, float _volume = 1);
    static void PlaySingleShotWithParameter(std::string_view _event, Vector3 _position,
                                            std::string_view _parameter, float _value, float _volume = 1);

    /// From the beginning, also when it plays already. With _force also while sounds are switched off.
    static void PlaySound(SoundC* _c, bool _force = false);
    static void StopSound(SoundC* _c);
    static void FadeOutSound(SoundC* _c);
    static void PauseSound(SoundC* _c);
    static void ResumeSound(SoundC* _c);
    static void SetPauseForAllSounds(bool _pause);
    static void SetVolume(SoundC* _c, float _volume);
    static void SetSoundParameter(SoundC* _c, std::string_view _parameter, float _value);

    /// All sounds stand still, and single shots are dropped.
    static void PauseMixer(bool _pause);
    static void MuteMixer(bool _mute);

    /// Once per frame, after the cameras.
    static void Update();

    static inline bool m_initialized = false;
    /// Follows the player's settings. What plays goes on without it.
    static inline bool m_canPlaySounds = true;
};
