#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

// The boards of a season: the best clans and players. That of the clans' raids is in data/Raid.h.

namespace Brindlemark {

namespace Data {
class PlayerProfileData;
class RaidLeaderboard;
class TeamDataObject;
}  // namespace Data

using Corbeline::RecordCallback;

class ClanLeaderboardEntries : public Corbeline::DataObject {
  public:
    RECORD(ClanLeaderboardEntries)
    static HttpC* Load(int season, RecordCallback<ClanLeaderboardEntries> loaded);

    int seasonNumber = 0;
    std::string eraName;                          ///< the key of a text
    OrderedMap<std::string, int> leaderboardMmr;  ///< by clan: the rating to show
    DateTime seasonEndTime;
    std::vector<Ref<Data::TeamDataObject>> clans;  ///< from the best
};

class PlayerLeaderboardEntries : public Corbeline::DataObject {
  public:
    RECORD(PlayerLeaderboardEntries)
    static HttpC* Load(int season, RecordCallback<PlayerLeaderboardEntries> loaded);

    int seasonNumber = 0;
    std::string eraName;
    OrderedMap<std::string, int> leaderboardMmr;  ///< by player
    DateTime seasonEndTime;
    std::vector<Ref<Data::PlayerProfileData>> players;
    std::vector<std::string> top5players;  ///< who get the rewards for them, from the first
};

/// Of the clans' raids.
HttpC* LoadRaidLeaderboard(int season, RecordCallback<Data::RaidLeaderboard> loaded);

/// The seasons that have boards.
class LeaderboardMetas : public Corbeline::DataObject {
  public:
    RECORD(LeaderboardMetas)
    class Meta : public Corbeline::DataObject {
      public:
        RECORD(Meta)
        int seasonNumber = 0;
        std::string eraName;
        DateTime seasonEndTime;
    };
    static HttpC* Load(RecordCallback<LeaderboardMetas> loaded);

    std::vector<Ref<Meta>> teamMetas;
    // The first seasons there are; 0 for none.
    int firstPlayerLeaderboardSeason = 0;
    int firstTeamLeaderboardSeason = 0;
    int firstRaidLeaderboardSeason = 0;
};

// The global raid has one board for each era.

class GrbClanLeaderboardEntry : public Corbeline::DataObject {
  public:
    RECORD(GrbClanLeaderboardEntry)
    std::string teamId;
    int heartsClaimed = 0;
};

class GrbClanLeaderboardData : public Corbeline::DataObject {
  public:
    RECORD(GrbClanLeaderboardData)
    static HttpC* Load(std::string_view eraName, std::string_view eraNameUnique,
                       RecordCallback<GrbClanLeaderboardData> loaded);

    std::vector<Ref<Data::TeamDataObject>> clans;       ///< in any order
    std::vector<Ref<GrbClanLeaderboardEntry>> entries;  ///< from the best
    std::string eraName;
};

class GrbClanLeaderboardMetas : public Corbeline::DataObject {
  public:
    RECORD(GrbClanLeaderboardMetas)
    class Meta : public Corbeline::DataObject {
      public:
        RECORD(Meta)
        std::string eraName;        ///< the key of a text
        std::string eraNameUnique;  ///< for requests
    };
    static HttpC* Load(RecordCallback<GrbClanLeaderboardMetas> loaded);

    std::vector<Ref<Meta>> grbClanLeaderboardMeta;  ///< from the running one back
};

}  // namespace Brindlemark
