/*
 * Registers a unit's scatter loop and music sound with SoundManager, and takes the same two names
 * out again.
 */
#include "battle/units/UnitSounds.h"

#include "content/SoundManager.h"

namespace Brindlemark {

void UnitSounds::AddToBattle() const {
    SoundManager::AddToScatter(m_scatterLoop);
    SoundManager::AddToMusic(m_musicSound);
}

void UnitSounds::RemoveFromBattle() const {
    SoundManager::RemoveFromScatter(m_scatterLoop);
    SoundManager::RemoveFromMusic(m_musicSound);
}

}  // namespace Brindlemark
