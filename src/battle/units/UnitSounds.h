#pragma once

#include <string>

namespace Brindlemark {

/// How a unit sounds. Its skin names the sounds, as SoundManager knows them.
struct UnitSounds {
    /// Its voice and its layer of the music are there as long as it lives.
    void AddToBattle() const;
    void RemoveFromBattle() const;

    std::string m_movementLoop, m_scatterLoop, m_deathSound, m_damageSound = "/UnitDamage", m_musicSound;
    bool m_audioSingleMove = false;  ///< has the movement's loop for itself
    bool m_inSoundLoop = false,
         m_inAliveLoop = false;  ///< counts for its attacks' loop, and among the living
};

}  // namespace Brindlemark
