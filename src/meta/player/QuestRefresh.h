#pragma once

#include "data/Quests.h"

class HttpC;

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
}

namespace Brindlemark {

class BmState;

/// Fetches the player's quests anew when a day or a week is over, and whenever the server may have told
/// something that the game didn't hear.
class DailyQuestBackgroundLoadingSystem final : public Object {
  public:
    TYPE_NAME(DailyQuestBackgroundLoadingSystem)
    /// Sent once there are new ones, and when a season is over.
    static constexpr const char *EVENT_SOURCE = "DailyQuestLoadingSystemEvent",
                                *NEW_QUESTS_EVENT = "NewDailyQuestsReceived";

    DailyQuestBackgroundLoadingSystem(BmState* lobby, Centrifugo::CentrifugoWebsocketProtobuf* connection);

    /// Once per tick.
    void CheckForRefreshingQuestDatas();
    void Refresh();
    /// The player looks at the quests now. Without the connection, nobody has told the game of their
    /// progress.
    void RefreshIfDeaf();
    /// Whether what a new day brings can be asked for now. In a battle it waits when the server has gone: no
    /// popup about that covers the fight.
    bool MayAsk() const;

  private:
    bool IsConnected() const;
    bool IsOver(const Data::QuestPeriod& period) const;
    void ReceiveNewQuestData(HttpC* c);
    void TakeLeftovers(HttpC* c);

    Link<BmState> m_lobby{Self()};
    Link<Centrifugo::CentrifugoWebsocketProtobuf> m_connection{Self()};
    int64_t m_nextTry = 0;  ///< milliseconds since 1970
    int64_t m_claims = 0;   ///< of the player, when the server was asked
    bool m_isLoading = false, m_wasConnected = false, m_mayHaveMissed = false;
    bool m_toldSeasonsEnd = false;
};

}  // namespace Brindlemark
