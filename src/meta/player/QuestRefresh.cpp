#include "meta/player/QuestRefresh.h"

#include <algorithm>

#include "battle/modes/BattleFight.h"
#include "common/BmState.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/player/Answered.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Realtime.h"
#include "net/Requests.h"

namespace Brindlemark {

using Corbeline::ServerTime;
using Data::FetchAllQuestsFromServerAgainResponse, Data::QUEST_PERIODS;

using Connection = Centrifugo::CentrifugoWebsocketProtobuf;

DailyQuestBackgroundLoadingSystem::DailyQuestBackgroundLoadingSystem(BmState* lobby, Connection* connection)
    : m_lobby(Self(), lobby), m_connection(Self(), connection) {}

bool DailyQuestBackgroundLoadingSystem::IsOver(const Data::QuestPeriod& period) const {
    const Data::PlayerQuestProgressionsDataObject& state = *m_lobby->m_playerData->questProgress->questState;
    return ServerTime::Epoch() > (state.*period.nextReset).ToUnixMilliseconds();
}

/// Quests and chests.
static int64_t CountClaims(const Data::QuestProgressDataObject& progress) {
    int64_t count = 0;
    for (const Data::QuestPeriod& period : QUEST_PERIODS) {
        count +=
            std::ranges::count_if(progress.*period.quests, [](const auto& quest) { return quest->claimed; });
        count += std::ssize((*progress.questState).*period.claimedChests);
    }
    return count;
}

bool DailyQuestBackgroundLoadingSystem::IsConnected() const {
    return m_connection->m_status == Connection::Status::CONNECTED;
}

bool DailyQuestBackgroundLoadingSystem::MayAsk() const {
    return IsConnected() || !Main::m_currentGame->GetActiveStateOfType<BattleFight>();
}

void DailyQuestBackgroundLoadingSystem::RefreshIfDeaf() {
    if (!IsConnected()) Refresh();
}

void DailyQuestBackgroundLoadingSystem::CheckForRefreshingQuestDatas() {
    const Ref<Data::QuestProgressDataObject>& progress = m_lobby->m_playerData->questProgress;
    if (!progress || !progress->questState) return;

    const bool isConnected = IsConnected();
    if (std::exchange(m_wasConnected, isConnected) && !isConnected) m_mayHaveMissed = true;
    const bool hasMissed = isConnected && m_mayHaveMissed;

    const auto& [day, week, season] = QUEST_PERIODS;
    if (hasMissed || ((IsOver(day) || IsOver(week)) && MayAsk())) Refresh();
    if (!progress->seasonalQuests.empty() && IsOver(season) != m_toldSeasonsEnd) {
        m_toldSeasonsEnd = !m_toldSeasonsEnd;
        if (m_toldSeasonsEnd)
            EventS::SendEventImmidiately(EVENT_SOURCE, NEW_QUESTS_EVENT, m_lobby->m_playerData);
    }
}

void DailyQuestBackgroundLoadingSystem::Refresh() {
    constexpr int64_t kPause = 10'000;  // for a server whose clock is late
    if (m_isLoading || ServerTime::Epoch() < m_nextTry) return;
    m_isLoading = true;
    m_mayHaveMissed = false;
    m_nextTry = ServerTime::Epoch() + kPause;
    m_claims = CountClaims(*m_lobby->m_playerData->questProgress);
    const auto refused = [this] { m_isLoading = false; };
    FetchAllQuestsFromServerAgainResponse::GetFromServer(
        Answered(m_lobby, {this, &DailyQuestBackgroundLoadingSystem::ReceiveNewQuestData}, {this, refused}));
}

void DailyQuestBackgroundLoadingSystem::ReceiveNewQuestData(HttpC* c) {
    const Ref<FetchAllQuestsFromServerAgainResponse> answer =
        Corbeline::AnswerOf<FetchAllQuestsFromServerAgainResponse>(c);
    if (!answer || !answer->state) return Corbeline::GenericFailureCallback(c);
    m_isLoading = false;
    if (!m_lobby || m_lobby->IsRetired()) return;
    Data::QuestProgressDataObject& progress = *m_lobby->m_playerData->questProgress;
    if (CountClaims(progress) != m_claims) {  // the server didn't know of the last ones yet
        m_nextTry = 0;
        return Refresh();
    }
    GameConfig::UpdateDailyWeeklyQuestMetaDatas(answer->questMeta);
    const auto hasEnded = [&](const Data::QuestPeriod& period) {
        return (*progress.questState).*period.nextReset != (*answer->state).*period.nextReset;
    };
    if (std::ranges::any_of(QUEST_PERIODS, hasEnded))
        Data::PlayerData::GetFromServer(
            Answered(m_lobby, {this, &DailyQuestBackgroundLoadingSystem::TakeLeftovers}, {}));
    progress.questState = answer->state;
    progress.dailyQuests = answer->dailyQuests;
    progress.weeklyQuests = answer->weeklyQuests;
    progress.seasonalQuests = answer->seasonalQuests;
    EventS::SendEventImmidiately(EVENT_SOURCE, NEW_QUESTS_EVENT, m_lobby->m_playerData);
}

/// What was earned in time and not fetched, the server has given all the same.
void DailyQuestBackgroundLoadingSystem::TakeLeftovers(HttpC* c) {
    const Ref<Data::PlayerData> answer = Corbeline::AnswerOf<Data::PlayerData>(c);
    if (!answer || !answer->resources || !m_lobby || m_lobby->IsRetired()) return;
    Data::PlayerData& player = *m_lobby->m_playerData;
    const int64_t known = player.resources->epochMs;
    if (answer->resources->epochMs < known) return;
    // Another answer may have brought just these.
    if (answer->resources->epochMs > known) m_lobby->m_inventory->SetNewResources(answer->resources);
    player.seasonPathIndex = answer->seasonPathIndex;
    player.UpdateRankPointsAndSendEventForThat(answer->rankPoints);
}

}  // namespace Brindlemark
