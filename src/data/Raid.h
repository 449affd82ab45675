#pragma once

#include "base/Maths.h"
#include "data/Abilities.h"

namespace Brindlemark::Data {

class ClaimedPlayerGachaData;
class PlayerQuestDataObject;
class PlayerResources;
class RaidBossCreationData;
class TeamDataObject;

// There are two raids: a clan fights its boss together, and all players of the world fight the global one,
// each for themselves. What both have in common stands in the base classes.

// Definitions

/// How strong an encounter's modifiers are, by star rating, from 1.
class RaidBattleModifierScalingConfig : public DataObject {
  public:
    RECORD(RaidBattleModifierScalingConfig)
    std::vector<float> tier1;
    std::vector<float> tier2;
    std::vector<float> tier3;
};

/// How players are rewarded who got so far.
class RaidRewardTier : public Object {
  public:
    TYPE_NAME(RaidRewardTier)
    std::string id;
    std::string stringId;  ///< the key of its name
    std::string rewardIcon;
    std::string badgeSuffix;
    std::string chestSkin;
    std::string nameColor;
    NullableText badgeColor;
    std::string fontColor;
    std::vector<Color> entryBevelColors;
    std::string gachaName;               ///< unless the encounter names one
    std::optional<int> damageThreshold;  ///< per mille of the boss's health
};

/// A tier of the clan raid.
class RaidRewardTierConfig : public RaidRewardTier {
  public:
    TYPE_NAME(RaidRewardTierConfig)
    std::optional<int> minLifeDamage;
};

/// A tier of the global raid.
class GlobalRaidRewardTierConfig : public RaidRewardTier {
  public:
    TYPE_NAME(GlobalRaidRewardTierConfig)
    std::optional<int> playerLimit;  ///< how many can be in it; 0 for any number
};

/// The rules of a raid.
class RaidRules : public DataObject {
  public:
    RECORD(RaidRules)
    int pveFeatureUnlockRank = 0;
    int maxRaidScoreLoss = 0;
    int raidWinScoreAmount = 0;
    // By star rating, from 1.
    std::vector<int> ratingThresholds;  ///< the raid score that it takes
    std::vector<int> unitLevels;
    std::vector<int> rewardRanks;  ///< from star rating 0
    std::vector<int> minimumPlayerScale;
    std::vector<int> modifierCount;  ///< how many of the encounter's modifiers count
    Ref<RaidBattleModifierScalingConfig> modifierScaling;
    std::vector<int> raidStartDays;  ///< 1 for Monday to 7 for Sunday
    int raidStartOffsetMinute = 0;   ///< after midnight, UTC
    int raidDurationMinutes = 0;
    bool starRatingRewardPenaltyOnLoss = false;
};

class RaidConfig : public RaidRules {
  public:
    RECORD(RaidConfig)
};

class GlobalRaidConfig : public RaidRules {
  public:
    RECORD(GlobalRaidConfig)
};

/// The raids that follow each other.
class RaidRotationConfig : public DataObject {
  public:
    RECORD(RaidRotationConfig)
    std::vector<std::string> raidIds;
};

/// A kind of raid with its boss.
class Raid : public DataObject {
  public:
    RECORD(Raid)
    ObjectId _id;
    std::string name;
    std::string description;
    std::string portrait;
    std::string raidType;
    int battleDurationSeconds = 0;
    std::string levelName;
    int healthPool = 0;
    bool disabled = false;
    // By star rating, from 1.
    std::vector<int> bossUnitHealth;
    std::vector<int> bossUnitAttackPower;
};

/// Something that makes a raid's battles different.
class RaidModifierData : public EffectDataObject {
  public:
    RECORD(RaidModifierData)
    std::vector<std::string> targetingTypes;  ///< what triggers it
    float cooldown = 0;
    float primaryGameplayValue = 0;
    float secondaryGameplayValue = 0;
    std::string primaryValueUIType;
    std::string secondaryValueUIType;
};

// What happens

/// A raid at its time.
class RaidEncounter : public DataObject {
  public:
    RECORD(RaidEncounter)
    ObjectId _id;
    std::string raidId;
    std::vector<std::string> modifiers;
    DateTime end;  ///< when the results are there
    DateTime start;
    int bossLife = 0;
    int bossLifeDamage = 0;
    int runningNumber = 0;
    int seasonNumber = 0;
};

/// An encounter of a clan.
class RaidEncounterData : public RaidEncounter {
  public:
    RECORD(RaidEncounterData)
    class RewardData : public DataObject {
      public:
        RECORD(RewardData)
        std::string gachaName;
        int damageThreshold = 0;  ///< per mille of the boss's health
    };

    OrderedMap<std::string, Ref<RewardData>> raidRewards;  ///< by tier, from the best
};

/// An encounter of all players.
class GlobalRaidEncounterData : public RaidEncounter {
  public:
    RECORD(GlobalRaidEncounterData)
    class RewardData : public DataObject {
      public:
        RECORD(RewardData)
        // The chest for those who lost, or won, against the boss.
        std::string LooseTier;
        std::string WinTier;
        int damageThreshold = 0;
    };

    /// "damage" and "tries" have a reward for each tier, "common" has one for all others.
    OrderedMap<std::string, std::vector<Ref<RewardData>>> raidRewards;
    OrderedMap<std::string, Ref<RewardData>> raidRewards2;
};

/// What a player did in a raid.
class RaidParticipation : public DataObject {
  public:
    RECORD(RaidParticipation)
    Nullable<std::vector<int64_t>> damages;  ///< of each battle, the best first
    int64_t damage = 0;                      ///< as the server counts it
    int64_t lifeDamage = 0;
    int tries = 0;
    int rationsUsed = 0;
    std::optional<DateTime> lastStart;
};

/// How far a clan or player has come in an encounter.
class RaidRun : public DataObject {
  public:
    RECORD(RaidRun)
    ObjectId _id;
    std::string raidEncounterId;
    std::string raidId;
    int starRating = 0;  ///< how hard it is
    int healthPool = 0;
    int healthPoolDamage = 0;
    bool resultSent = false;
    DateTime bossDefeatedTimeStamp;
};

/// A clan's run.
class TeamRaidData : public RaidRun {
  public:
    RECORD(TeamRaidData)
    class ParticipationData : public RaidParticipation {
      public:
        RECORD(ParticipationData)
        int accumulatedArmorDamage = 0;
    };

    std::string teamId;
    OrderedMap<std::string, Ref<ParticipationData>> participants;  ///< all who may fight, by player
    int playerAmountUsedForScaling = 0;
};

/// A player's run against the global boss.
class PlayerRaidData : public RaidRun {
  public:
    RECORD(PlayerRaidData)
    class ResultsData : public RaidParticipation {
      public:
        RECORD(ResultsData)
        std::string playerId;
        float accumulatedArmorDamage = 0;
    };

    std::string playerId;
    Ref<ResultsData> results;  ///< none for players who can't take part
    // The leaderboards by player, from the best: for damage, and for tries.
    OrderedMap<std::string, Ref<ResultsData>> participants;
    OrderedMap<std::string, Ref<ResultsData>> topTries;
};

/// All about the raid that a player can take part in.
class RaidState : public DataObject {
  public:
    RECORD(RaidState)
    Ref<Raid> raid;
    Ref<RaidBossCreationData> raidLevel;
    std::string activeRaid;  ///< the run that has a reward to claim
};

/// The clan raid.
class RaidData : public RaidState {
  public:
    RECORD(RaidData)
    Ref<TeamRaidData> teamRaid;
    Ref<RaidEncounterData> raidEncounter;
};

/// The global raid.
class GlobalRaidData : public RaidState {
  public:
    RECORD(GlobalRaidData)
    Ref<PlayerRaidData> playerRaid;
    Ref<GlobalRaidEncounterData> raidEncounter;
};

/// What a clan raid's reward leaves the player with.
class RaidClaimData : public DataObject {
  public:
    RECORD(RaidClaimData)
    Ref<RaidData> newRaidData;
    Ref<ClaimedPlayerGachaData> claimReward;
    std::vector<Ref<PlayerQuestDataObject>> quests;
};

/// What a global raid's reward leaves the player with.
class GlobalRaidClaimData : public DataObject {
  public:
    RECORD(GlobalRaidClaimData)
    Ref<GlobalRaidData> newRaidData;
    Ref<ClaimedPlayerGachaData> claimReward;
    std::vector<Ref<PlayerQuestDataObject>> quests;
};

/// One of the best clans against the global boss.
class GRBTopClan : public DataObject {
  public:
    RECORD(GRBTopClan)
    std::string name;
    std::string clanTag;
    std::string bannerID;
};

// Battles

/// What one of the player's unit groups did to the boss.
class UnitBossDamageEntry : public DataObject {
  public:
    RECORD(UnitBossDamageEntry)
    std::string unitGroupType;
    std::vector<std::string> powerStonesOnUnit;
    int unitLevel = 0;
    float damageAmount = 0;
};

/// How a battle went.
class RaidBattleResultMetrics : public DataObject {
  public:
    RECORD(RaidBattleResultMetrics)
    std::vector<Ref<UnitBossDamageEntry>> damagePerUnitGroup;
    float timeToBreakArmor = 0;
    bool forfeited = false;
    int enemiesKilled = 0;
};

/// Tells the server how a battle went, in either raid.
class RaidBattleResultMessage : public DataObject {
  public:
    RECORD(RaidBattleResultMessage)
    std::string teamRaidId;  ///< the clan's run, or the player's against the global boss
    double damage = 0;
    bool damageThresholdMet = false;
    Ref<RaidBattleResultMetrics> metrics;
};

/// Lets the player into a battle of the clan raid.
class RaidBattleRequestResult : public DataObject {
  public:
    RECORD(RaidBattleRequestResult)
    Ref<RaidData> raidData;
    Ref<PlayerResources> playerResources;
    OrderedMap<std::string, int> playerDamages;
};

/// Lets the player into a battle of the global raid.
class GlobalRaidBattleRequestResult : public DataObject {
  public:
    RECORD(GlobalRaidBattleRequestResult)
    Ref<GlobalRaidData> globalRaidData;
    Ref<PlayerResources> playerResources;
    OrderedMap<std::string, int> playerDamages;
};

/// What follows from a battle of the clan raid.
class RaidBattleResultResponse : public DataObject {
  public:
    RECORD(RaidBattleResultResponse)
    Ref<TeamRaidData> teamRaidUpdate;
};

/// What follows from a battle of the global raid.
class GlobalRaidBattleResultResponse : public DataObject {
  public:
    RECORD(GlobalRaidBattleResultResponse)
    Ref<PlayerRaidData> playerRaidUpdate;
    // From the best.
    std::vector<Ref<PlayerRaidData::ResultsData>> topDamagesLeaderboard;
    std::vector<Ref<PlayerRaidData::ResultsData>> topTriesLeaderboard;
    int bossLifeDamage = 0;
    std::vector<Ref<GRBTopClan>> grbClanLeaderboard;
};

/// A leaderboard of the global raid, from the best.
class GlobalRaidLeaderBoardEntries : public DataObject {
  public:
    RECORD(GlobalRaidLeaderBoardEntries)
    std::vector<Ref<PlayerRaidData::ResultsData>> data;
};

// The clans' leaderboard

/// A clan's place.
class RaidLeaderboardEntry : public DataObject {
  public:
    RECORD(RaidLeaderboardEntry)
    ObjectId _id;  ///< the clan's
    int raidScore = 0;
    int raidScoreCapEncounterNumber = 0;
};

/// The best clans, in their order.
class RaidLeaderboard : public DataObject {
  public:
    RECORD(RaidLeaderboard)
    int seasonNumber = 0;
    std::string eraName;
    DateTime seasonEndTime;
    std::vector<Ref<TeamDataObject>> clans;
    std::vector<Ref<RaidLeaderboardEntry>> entries;
};

}  // namespace Brindlemark::Data
