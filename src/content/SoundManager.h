#pragma once

#include <string_view>

#include "base/Maths.h"

class Entity;
class Object;
class SoundC;

namespace Brindlemark {

/// The game's music and sounds, as far as the player wants to hear them. Events go by their names with a
/// slash before them: "/UIButtonSmall".
///
/// A battle doesn't play a sound for each unit: it counts units by what they sound like, and a few loops grow
/// with the counts. Counts of kinds that have no loop are ignored.
class SoundManager {
  public:
    /// Makes the sounds of the lobby, as part of the entity.
    static void Initialize(Entity* parent);
    static void Reset();

    // --- Lobby
    /// With forceDontPlay, nothing changes.
    static void PlayMusic(float track, bool forceDontPlay = false);
    static void StopMusic();
    static void FadeOutMusic();

    static void PlayAmbientNoise();
    static void StopAmbientNoise();
    static void FadeOutAmbientNoise();
    /// How loud the camp's fountain is, from 0 to 1.
    static void SetAmbientParameter(float value);

    // --- Battle
    /// Before any units are made: all counts begin anew.
    static void InitBattleSoundDatas();
    static void PlayBattleSounds();
    static void StopBattleSounds();
    static void PlayBattleMusic();
    static void StopBattleMusic();
    static void PlayBattleAmbient();
    static void StopBattleAmbient();
    static void FadeOutBattleAmbient();
    /// Once per tick of a battle: hands changed counts to the loops.
    static void Update();

    /// With `single`, the unit has the loop "/" + movementLoop for itself.
    static void AddToMoving(Object* unit, std::string_view movementLoop, bool single);
    static void RemoveFromMoving(Object* unit, std::string_view movementLoop, bool single);
    /// Voices, of units on the field.
    static void AddToScatter(std::string_view type);
    static void RemoveFromScatter(std::string_view type);
    /// Layers of the battle's music that units bring along.
    static void AddToMusic(std::string_view type);
    static void RemoveFromMusic(std::string_view type);

    /// Units that attack in a loop now.
    static void AddToLoop(std::string_view type);
    static void RemoveFromLoop(std::string_view type);
    /// One attack of a kind whose attacks are heard as one shot three times a second.
    static void AddToGroup(std::string_view type);

    // With more living units of a kind than its threshold, single attacks aren't played any more.
    static void AddToAlive(std::string_view type);
    static void RemoveFromAlive(std::string_view type);
    static int GetAttackingCount(std::string_view type);
    static int GetAliveTreshold(std::string_view type);
    /// The lowest one counts, for as long as the program runs.
    static void SetAliveThreshold(std::string_view type, int value);

    // --- Everywhere
    /// Of buttons and screens.
    static void PlayUISound(std::string_view event);
    static void PlaySingleShot(std::string_view event, Vector3 position, float volume = 1,
                               bool isMusic = false);
    static void PlaySingleShotWithParameter(std::string_view event, Vector3 position,
                                            std::string_view parameter, float value, bool isMusic = false);
    static void PlaySound(SoundC* sound, bool forcePlay = false, bool isMusic = false);

    /// What is heard stands still until it is resumed, but for single shots.
    static void PauseActiveSounds();
    static void ResumeActiveSounds();
};

/// Shots at the boss of a raid.
struct SoundEventNameConstants {
    static constexpr const char* BALLISTA_LAUNCH_SOUND_EVENT = "/BallistaLaunch";
    static constexpr const char* BALLISTA_IMPACT_SOUND_EVENT = "/BallistaImpact";
};

}  // namespace Brindlemark
