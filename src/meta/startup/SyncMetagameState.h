#pragma once

#include "data/Metagame.h"
#include "data/Player.h"
#include "meta/startup/StartUpPhases.h"

namespace Brindlemark {

namespace Data {
class PremadeLevelData;
}

/// Fetches what the game is made of, unless the device has what the server plays by, and the events of the
/// season. For new players it also fetches the armies of their first battle and packs them.
class SyncMetagameState final : public StartUpPhase {
  public:
    TYPE_NAME(SyncMetagameState)
    void Construct(float maxProgress, Data::PlayerData* playerData);

    void Enter() override;
    void Execute() override;

    /// In use since the last start or return.
    static inline Ref<Data::MetaDataObject> m_meta;

  private:
    void EventsReceived(HttpC* c);
    void MetagameReceived(Data::MetaDataObject* meta);
    void FirstMatchReceived(HttpC* c);
    void PackFirstMatch();
    void FetchContent(Data::PremadeLevelData* army);
    void FirstArmyArrived();
    void ReportArrival();

    Ref<Data::PlayerData> m_playerData;
    float m_currentPart = 0;
    bool m_eventOk = false;
    bool m_metadataLoaded = false;
    bool m_needsFirstMatch = false;
    bool m_hasFirstMatch = false;
    bool m_isFirstMatchPacked = false;
    int m_awaitedArmies = 0;
};

}  // namespace Brindlemark
