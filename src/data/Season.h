#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

// Players rise through ranks, and then through leagues, as their rating grows.

/// A step on the way through the ranks.
class RankThresholdDataObject : public Corbeline::DataObject {
  public:
    RECORD(RankThresholdDataObject)
    bool checkpoint = false;
    bool rank = false;  ///< the first step of a rank
    int mmr = 0;
    std::string reward;  ///< a chest
};

/// A step of a league. The server sends the offset and the reward; all else follows from the league.
class LeaguesThresholdDataObject : public Corbeline::DataObject {
  public:
    RECORD(LeaguesThresholdDataObject)
    int leagueIndex = 0;
    std::string leagueName;
    int stepIndex = 0;  ///< in the league
    int stepTotal = 0;  ///< in all leagues
    int mmrOffset = 0;  ///< from where the league begins
    int mmrTotal = 0;
    std::string reward;  ///< a chest
};

/// The colours of a league.
class LeagueVisualsDataObject : public Corbeline::DataObject {
  public:
    RECORD(LeagueVisualsDataObject)
    std::string bannerColor;
    std::string currentLeagueColor;
    std::string backgroundColor;
    std::string progressbarColor;
    std::string titleDecorationTintColor;
    std::string titleGradientTopColor;
    std::string titleGradientBottomColor;
    std::string headerGradientTopColor;
    std::string headerGradientBottomColor;
};

/// Leagues come after the ranks.
class League : public Corbeline::DataObject {
  public:
    RECORD(League)
    std::string name;
    int index = 0;
    int mmr = 0;  ///< where it begins
    float loseMultiplier = 0;
    Ref<LeagueVisualsDataObject> visuals;
    std::vector<Ref<LeaguesThresholdDataObject>> substeps;
};

/// All leagues, from the lowest.
class LeagueConfigDataObject : public Corbeline::DataObject {
  public:
    RECORD(LeagueConfigDataObject)
    std::vector<Ref<League>> leagues;
    int seasonChangeLeaguePullbackAmount = 0;
    int backgroundLosingMmrThreshold = 0;
    int maxSubstepsCountPerLeague = 5;
};

/// How far up each league is: the part of all players who are in it or above it, from 0 to 1.
struct LeagueInfos {
    using Shares = OrderedMap<std::string, float>;  ///< by the leagues' names
    /// Calls back at once with what the server has told within the last 15 minutes, else when it answers.
    static void Get(Delegate<void(const Shares&)> known);
    static void Shutdown();

  private:
    static inline Shares s_shares;
    static inline double s_time = 0;  ///< when they came; 0 for never
};

namespace Data {

using Corbeline::DataObject;

class ClaimedGachaData;

/// The colours of a rank.
class RankVisualsDataObject : public DataObject {
  public:
    RECORD(RankVisualsDataObject)
    std::string headerColor;
    std::string backgroundColor;
    std::string thresholdColor;
};

/// A rank of players.
class RankConfigDataObject : public DataObject {
  public:
    RECORD(RankConfigDataObject)
    int number = 0;
    int armyPower = 0;
    double loseMultiplier = 0;
    Ref<RankVisualsDataObject> visuals;
    std::vector<Ref<RankThresholdDataObject>> substeps;
};

/// By how much rewards grow with the rank, from rank 0.
class RankMultiplierConfigDataObject : public DataObject {
  public:
    RECORD(RankMultiplierConfigDataObject)
    std::vector<int> shardMultiplierCommon;
    std::vector<int> shardMultiplierMythic;
    std::vector<int> shardMultiplierRare;
    std::vector<double> goldMultiplier;
};

/// What becomes of an amount of gold that grows with the rank, for the server and for all that promise it.
int GoldAtRank(int amount, int rank, const std::vector<double>& multipliers);

/// What the first five of a leaderboard get, from the best.
class TopFiveRankedRewardConfig : public DataObject {
  public:
    RECORD(TopFiveRankedRewardConfig)
    std::vector<std::string> gachaNames;
    std::vector<std::string> wagonIconNames;
};

// Ranked battles are fought in seasons. Battles give rank points, and these give rewards step by step.

/// A reward on the season's path.
class RewardDataObject : public DataObject {
  public:
    RECORD(RewardDataObject)
    std::string gfx;
    std::string gacha;
    int amount = 0;
};

/// A chest for those who reach a rating or place.
class ChestTierDataObject : public DataObject {
  public:
    RECORD(ChestTierDataObject)
    int tier = 0;
    int targetMmr = 0;
    int targetPosition = 0;
    std::string gfx;
    Ref<RewardDataObject> gacha;
};

/// The current season.
class SeasonConfigDataObject : public DataObject {
  public:
    RECORD(SeasonConfigDataObject)
    int seasonNumber = 0;
    std::vector<int> rpRequirements;  ///< the points that each step takes
    int offseasonStepRp = 0;          ///< the same for all steps after them
    DateTime startTime;
    DateTime endTime;
    DateTime midTime;  ///< when the season's chest can be had
    // By step.
    std::vector<Ref<RewardDataObject>> freeRewards;
    std::vector<Ref<RewardDataObject>> premiumRewards;
    std::vector<Ref<ChestTierDataObject>> chestRewards;
    Nullable<std::vector<std::string>> powers;  ///< tomes of this season
    Ref<LeagueConfigDataObject> leagueConfig;

    static constexpr int SEASONS_IN_AN_ERA = 4;
    static constexpr int SECONDS_IN_A_SEASON = 14 * 24 * 60 * 60;

    // Seconds; negative for what is past.
    int SecondsLeftToSeasonEnd() const;
    bool HasEnded() const { return SecondsLeftToSeasonEnd() < 1; }
    int SecondsLeftToSeasonChest() const;
    /// Until the season begins, whichever the threshold.
    int SecondsLeftToThreshold(int thresholdIndex) const;
    int SecondsLeftToEraEnd() const;

    /// The points at which each step of the season's path is reached.
    std::vector<int> Thresholds() const;
    int MaxRankPointsNeededToCompletePath() const;
};

/// Several seasons make an era.
class EraConfigDataObject : public DataObject {
  public:
    RECORD(EraConfigDataObject)
    std::string eraQuestName;
    int seasonDurationMins = 0;
    std::string postSeasonRewardGacha;
};

/// When the season pass is offered.
class SeasonPassPopupConfig : public DataObject {
  public:
    RECORD(SeasonPassPopupConfig)
    float seasonPassPopupPercentage = 0;    ///< the chance in the lobby, 0 to 1
    std::vector<int> seasonPassPopupSteps;  ///< after the rewards of these steps
};

/// Where a player stands when a new season begins.
class SeasonChangedDataObject : public DataObject {
  public:
    RECORD(SeasonChangedDataObject)
    Ref<SeasonConfigDataObject> config;
    int mmr = 0;
    int pos = 0;
    int rp = 0;
    std::vector<int> unclaimedSeasonRewards;
};

/// What the season before has left to claim.
class PreviousSeasonRewards : public DataObject {
  public:
    RECORD(PreviousSeasonRewards)
    int season = 0;  ///< in which they were won; 0 from older servers, for the last one
    std::string eraName;
    bool seasonPass = false;
    std::vector<Ref<ClaimedGachaData>> claimedGachas;
    std::vector<Ref<ClaimedGachaData>> leagueGachas;
    int powerstoneCompensationGold = 0;

    /// Both kinds, and one with the gold, as the player gets to see them.
    std::vector<Ref<ClaimedGachaData>> Chests() const;
};

/// Claims a reward on the season's path.
struct ClaimSeasonRewardDataObject {
    static HttpC* Send(int rewardIndex, const Corbeline::RequestCallbacks& callbacks);
};

/// Claims what the season before has left.
struct ClaimPreviousSeasonRewardsDataObject {
    static HttpC* GetFromServer(const Corbeline::RequestCallbacks& callbacks);
};

/// A player's result in a season.
class SeasonRecord : public DataObject {
  public:
    RECORD(SeasonRecord)
    int mmr = 0;
    int pos = 0;  ///< 0 for none
    int percentile = 0;

    /// The better of both in each; without another one, this record.
    SeasonRecord* GetTop(SeasonRecord* other);
    static int GetBetterPosition(int a, int b);
    /// "#5", or "12%" without a position.
    std::string GetPos() const;
};

/// The season that a player is in.
class PlayerSeasonData : public DataObject {
  public:
    RECORD(PlayerSeasonData)
    int currentSeason = 0;
    bool seasonPass = false;
    /// At which the rewards of a step on the path were given: the free one, and that of the pass.
    OrderedMap<int, std::vector<int>> rewardRanks;

    /// The rank by which a reward is told; `now` for one that wasn't given yet.
    int RankOfReward(int step, bool isPremium, int now) const;
};

}  // namespace Data
}  // namespace Brindlemark
