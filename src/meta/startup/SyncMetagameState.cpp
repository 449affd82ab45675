#include "meta/startup/SyncMetagameState.h"

#include "base/Log.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/LanguageManager.h"
#include "data/Events.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "framework/Main.h"
#include "meta/battle/FtueMassBattleState.h"
#include "meta/player/EventConfigDataLoader.h"
#include "net/FailureManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

namespace Brindlemark {

using namespace Corbeline;
using Data::MetaDataObject;

void SyncMetagameState::Construct(float maxProgress, Data::PlayerData* playerData) {
    StartUpPhase::Construct(maxProgress);
    m_playerData = playerData;
    m_needsFirstMatch = GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::massBattle);
}

void SyncMetagameState::Enter() {
    StartUpPhase::Enter();
    // A fight waits for no answer, since another device may have ended the session.
    m_eventOk = FailureManager::IsFighting();
    if (!m_eventOk) Data::EventListDataObject::GetFromServer({this, &SyncMetagameState::EventsReceived});

    const std::string& configHash = m_playerData->configHash;
    if (!m_meta) m_meta = MetaDataObject::Load(configHash);
    if (m_meta && m_meta->checkSum == configHash) {
        LogInfo("Start: the device has the server's definitions");
        MetagameReceived(m_meta);
    } else {
        LogInfo("Start: fetching the server's definitions");
        m_request = MetaDataObject::GetFromServer({this, &SyncMetagameState::MetagameReceived}, configHash);
    }

    m_hasFirstMatch = m_isFirstMatchPacked =
        !m_needsFirstMatch || GameManager::m_ftueManager->m_firstMatchMeta;
    if (!m_hasFirstMatch)
        GET(EndpointURL(ServerUrls::MATCH_SHOWMATCH), {this, &SyncMetagameState::FirstMatchReceived});
}

/// Only those who wait for a battle too see how far it is.
void SyncMetagameState::ReportArrival() {
    constexpr float kPart = 0.25f;
    if (m_needsFirstMatch) Report(StartUpState::METAGAME_PROGRESS, m_currentPart += kPart);
}

void SyncMetagameState::Execute() {
    StartUpPhase::Execute();
    if (m_metadataLoaded && m_eventOk && m_isFirstMatchPacked)
        Finish(StartUpState::METAGAME_PROGRESS, StartUpState::ACTION_METAGAME_OK);
}

void SyncMetagameState::EventsReceived(HttpC* c) {
    if (IsRetired()) return;
    const auto* events = DataObject::FromBytes<Data::EventListDataObject>(c->request->Body());
    if (!events) return GenericFailureCallback(c);
    EventConfigDataLoader::SetUpdatedEventDatas(*events);
    m_eventOk = true;
    ReportArrival();
}

// --- The definitions

/// Other records of this run still follow the old season's rules.
static bool HasSeasonChanged(const MetaDataObject& meta) {
    const Data::SeasonConfigDataObject* season = GameConfig::m_seasonConfig;
    return LoginState::m_startUpSequenceCompleted && season && meta.seasonData &&
           season->seasonNumber != meta.seasonData->seasonNumber;
}

/// After a pause, open screens go on with the definitions that they show, and with the day's quests.
static bool IsInUse(const MetaDataObject& meta) {
    return LoginState::m_startUpSequenceCompleted && meta.seasonData &&
           meta.seasonData == GameConfig::m_seasonConfig;
}

void SyncMetagameState::MetagameReceived(MetaDataObject* meta) {
    if (IsRetired()) return;
    if (!meta) return GenericFailureCallback(m_request);
    m_meta = meta;
    if (m_playerData->rank > 0 && HasSeasonChanged(*meta)) {
        LogInfo("Start: a new season has begun, so the game starts anew");
        return Main::m_currentGame->Login(true);
    }
    if (!IsInUse(*meta)) GameManager::SetMetagame(*meta);
    if (!LanguageManager::m_initialized) LanguageManager::Initialize(true);

    // Nobody waits for these.
    if (m_playerData->globalRaidData) m_playerData->globalRaidData->FetchLeaderboards({});
    m_metadataLoaded = true;
    ReportArrival();
    PackFirstMatch();
}

/// Without it, new players begin with the next lesson.
void SyncMetagameState::FirstMatchReceived(HttpC* c) {
    if (IsRetired()) return;
    Data::FirstMatchMeta* match = DataObject::FromBytes<Data::FirstMatchMeta>(c->request->Body());
    GameManager::m_ftueManager->m_firstMatchMeta = match;
    if (match) FetchContent(match->levelA);
    if (match) FetchContent(match->levelB);
    FirstArmyArrived();
}

/// Of an army whose groups don't stand in its record.
void SyncMetagameState::FetchContent(Data::PremadeLevelData* army) {
    if (!army || !army->level || !army->level->unitGroupsOnSlide.IsNull()) return;
    if (army->level->storageKey.IsNull()) return;
    const Ref<Data::LevelData> level = army->level->ToLevelData();
    army->level = level;
    ++m_awaitedArmies;
    level->GetFromServerV2({this, [this](Data::LevelData*) {
                                --m_awaitedArmies;
                                FirstArmyArrived();
                            }});
}

void SyncMetagameState::FirstArmyArrived() {
    if (IsRetired() || m_awaitedArmies > 0) return;
    m_hasFirstMatch = true;
    ReportArrival();
    PackFirstMatch();
}

/// Its units are known by the definitions.
void SyncMetagameState::PackFirstMatch() {
    if (m_isFirstMatchPacked || !m_hasFirstMatch || !m_metadataLoaded) return;
    m_isFirstMatchPacked = !FtueMassBattleState::PackArmies({this, [this] { m_isFirstMatchPacked = true; }});
}

}  // namespace Brindlemark
