/*
 * Registers the fields of plain records that remember ad offers for shop items and how much of a
 * raid the player has seen.
 */
#include "data/SettingsRecords.h"

#include "data/Members.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

RECORD_MEMBERS(ProbabilityObject, DataObject, nextResetTimerDate, shouldShowAd)
RECORD_MEMBERS(AdProbabilityDictinary, DataObject, values)
RECORD_MEMBERS(LastSeenPvERaidStatus, DataObject, m_raidID, m_raidEnded, m_lastBossDeathAnimationSeen,
               m_lastChestDropSeen, m_lastSeenRewards, m_lastSeenBossAppearAnimationID, m_rationCount)

}  // namespace Brindlemark::Data
