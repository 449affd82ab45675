#pragma once

#include "data/Callbacks.h"
#include "data/Leaderboards.h"
#include "data/Raid.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

/// The boards of one kind that the player has looked at, by their age: 0 is that of the running season or
/// era, 1 the one before.
template <class Record>
class BoardCache final : public Object {
  public:
    TYPE_NAME(BoardCache)
    using Callback = Corbeline::RecordCallback<Record>;
    using Load = Delegate<void(int age, const Callback& loaded)>;
    static constexpr int kUpToDateSeconds = 120;  ///< the running one changes

    BoardCache(int count, Load load) : m_count(count), m_load(std::move(load)) {}

    /// Answers whether it is there. Then it has called back already, else it will. There is none beyond the
    /// oldest one, and for an answer that can't be read.
    bool GetEntries(int age, const Callback& callback) {
        if (age < 0 || age >= m_count) {
            callback(nullptr);
            return true;
        }
        if (const Known* known = m_known.Find(age);
            known && (age > 0 || Corbeline::ServerTime::EpochSeconds() <= known->loaded + kUpToDateSeconds)) {
            callback(known->board);
            return true;
        }
        m_waiting[age].push_back(callback);
        if (m_waiting[age].size() == 1)
            m_load(age, {this, [this, age](Record* board) { Loaded(age, board); }});
        return m_waiting[age].empty();
    }
    void Forget(int age) { m_known.Remove(age); }

    int m_count;

  private:
    struct Known {
        Ref<Record> board;
        int64_t loaded = 0;  ///< seconds since 1970, by the server's clock
    };
    void Loaded(int age, Record* board) {
        if (board) m_known.Set(age, {board, Corbeline::ServerTime::EpochSeconds()});
        const std::vector<Callback> waiting = std::exchange(m_waiting[age], {});
        for (const Callback& callback : waiting)
            callback(board);
    }

    Load m_load;
    OrderedMap<int, Known> m_known;
    OrderedMap<int, std::vector<Callback>> m_waiting;
};

/// All leaderboards, as far as the player has looked at them.
class Leaderboards final : public Object {
  public:
    TYPE_NAME(Leaderboards)
    Leaderboards();
    /// Those of the lobby that the player is in.
    static Leaderboards& Current();
    /// The running season has changed by a battle, or the player's clan has.
    static void ForgetRunning();

    /// Asks how far back they go, once. `changed` is called whenever more is known.
    void LoadPast(const Delegate<void()>& changed);

    Ref<BoardCache<ClanLeaderboardEntries>> m_clans;
    Ref<BoardCache<PlayerLeaderboardEntries>> m_players;
    Ref<BoardCache<Data::RaidLeaderboard>> m_raids;
    Ref<BoardCache<GrbClanLeaderboardData>> m_worldRaids;
    // None until they were loaded.
    Ref<LeaderboardMetas> m_seasons;
    Ref<GrbClanLeaderboardMetas> m_eras;
    /// The running one, counted from the first of all.
    const int m_season;
};

}  // namespace Brindlemark
