#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {

/// Whether a shop item is to be paid with an ad, and until when that holds.
class ProbabilityObject : public Corbeline::DataObject {
  public:
    RECORD(ProbabilityObject)
    int64_t nextResetTimerDate = 0;  ///< server time in milliseconds since 1970
    bool shouldShowAd = false;
};

class AdProbabilityDictinary : public Corbeline::DataObject {
  public:
    RECORD(AdProbabilityDictinary)
    OrderedMap<std::string, Ref<ProbabilityObject>> values;  ///< by the item's identifier
};

/// What the player has already been shown of the clan raid.
class LastSeenPvERaidStatus : public Corbeline::DataObject {
  public:
    RECORD(LastSeenPvERaidStatus)
    NullableText m_raidID;
    bool m_raidEnded = false;
    NullableText m_lastBossDeathAnimationSeen;
    NullableText m_lastChestDropSeen;
    NullableText m_lastSeenRewards;
    NullableText m_lastSeenBossAppearAnimationID;
    int m_rationCount = 0;
};

}  // namespace Brindlemark::Data
