/*
 * Builds the four board caches that a lobby shares and sets how far back each one goes. The caches
 * count by age, so the loaders made here turn an age into a season number or into a place in the
 * list of eras. Until LoadPast() has its answers, the season boards offer the running season alone
 * and the world raids offer nothing. The object hangs on the clan notes, where Current() creates
 * it at first use and ForgetRunning() looks for it.
 */
#include "meta/clans/Leaderboards.h"

#include <algorithm>

#include "data/Clan.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "meta/clans/ClanNotes.h"
#include "meta/field/Lobby.h"

namespace Brindlemark {

// They hold nothing of what holds them.
template <class Record, class LoadSeason>
static BoardCache<Record>* BoardsBySeason(int newest, LoadSeason load) {
    return New<BoardCache<Record>>(
        1, typename BoardCache<Record>::Load(
               nullptr, [newest, load](int age, const auto& loaded) { load(newest - age, loaded); }));
}

static BoardCache<GrbClanLeaderboardData>* BoardsByEra(const Ref<GrbClanLeaderboardMetas>& eras) {
    using Cache = BoardCache<GrbClanLeaderboardData>;
    // Without eras the count is 0, so GetEntries() answers null for every age and never reaches
    // the loader, which needs the list.
    return New<Cache>(eras ? static_cast<int>(eras->grbClanLeaderboardMeta.size()) : 0,
                      Cache::Load(nullptr, [eras](int age, const Cache::Callback& loaded) {
                          const GrbClanLeaderboardMetas::Meta& era =
                              *eras->grbClanLeaderboardMeta[static_cast<size_t>(age)];
                          GrbClanLeaderboardData::Load(era.eraName, era.eraNameUnique, loaded);
                      }));
}

Leaderboards::Leaderboards() : m_season(GameConfig::m_seasonConfig->seasonNumber) {
    m_clans = BoardsBySeason<ClanLeaderboardEntries>(m_season, &ClanLeaderboardEntries::Load);
    m_players = BoardsBySeason<PlayerLeaderboardEntries>(m_season, &PlayerLeaderboardEntries::Load);
    m_raids = BoardsBySeason<Data::RaidLeaderboard>(m_season, &LoadRaidLeaderboard);
    m_worldRaids = BoardsByEra(nullptr);
}

Leaderboards& Leaderboards::Current() {
    Ref<Leaderboards>& known = ClanNotes::Current().m_leaderboards;
    if (!known) known = New<Leaderboards>();
    return *known;
}

void Leaderboards::ForgetRunning() {
    const Lobby* lobby = Lobby::Current();
    // Current() would create boards here just to forget them.
    const Leaderboards* known =
        lobby && lobby->m_clanNotes ? lobby->m_clanNotes->m_leaderboards.Get() : nullptr;
    if (!known) return;
    known->m_clans->Forget(0);
    known->m_players->Forget(0);
    known->m_raids->Forget(0);
    known->m_worldRaids->Forget(0);
}

void Leaderboards::LoadPast(const Delegate<void()>& changed) {
    if (!m_seasons)
        LeaderboardMetas::Load({this, [this, changed](LeaderboardMetas* seasons) {
                                    if (!seasons) return;
                                    m_seasons = seasons;
                                    const auto count = [this](int first) {
                                        // In season 12, with boards since season 5, this gives 12
                                        // - 5 + 1 = 8: ages 0 to 7, and age 7 loads season 5.
                                        // Where the first season is 0 or less, or still to come,
                                        // just the running one remains.
                                        return first > 0 ? std::max(m_season - first + 1, 1) : 1;
                                    };
                                    m_clans->m_count = count(seasons->firstTeamLeaderboardSeason);
                                    m_players->m_count = count(seasons->firstPlayerLeaderboardSeason);
                                    m_raids->m_count = count(seasons->firstRaidLeaderboardSeason);
                                    changed();
                                }});
    if (!m_eras)
        GrbClanLeaderboardMetas::Load({this, [this, changed](GrbClanLeaderboardMetas* eras) {
                                           if (!eras) return;
                                           m_eras = eras;
                                           // Count and loader both come from the list, so the
                                           // cache is replaced as a whole.
                                           m_worldRaids = BoardsByEra(m_eras);
                                           changed();
                                       }});
}

}  // namespace Brindlemark
