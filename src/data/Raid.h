#pragma once

#include <algorithm>
#include <array>
#include <span>

#include "data/Abilities.h"
#include "data/Callbacks.h"

namespace Brindlemark::Data {

class ClaimedPlayerGachaData;
class EventLevelUpdateData;
class PlayerQuestDataObject;
class PlayerResources;
class RaidBossCreationData;
class TeamDataObject;

// There are two raids: a clan fights its boss together, and all players of the world fight the global one,
// each for themselves. What both have in common stands in the base classes.

// Definitions

/// From a list that begins at star rating 1, and whose last value holds for all above.
template <class T>
T AtStars(const std::vector<T>& list, int stars, T otherwise = {}) {
    if (list.empty()) return otherwise;
    return list[static_cast<size_t>(std::clamp(stars, 1, static_cast<int>(list.size())) - 1)];
}

/// How strong an encounter's modifiers are, by star rating, from 1.
class RaidBattleModifierScalingConfig : public DataObject {
  public:
    RECORD(RaidBattleModifierScalingConfig)
    std::vector<float> tier1;
    std::vector<float> tier2;
    std::vector<float> tier3;
};

/// How players are rewarded who got so far. There are some from the best to the last, counted from 1.
struct RaidRewardTier {
    std::string_view id;
    std::string_view name;   ///< the key of its text
    std::string_view chest;  ///< unless the encounter names one
    int grade;               ///< how noble it looks: 0 is the noblest
    // What it takes. The last tier takes everybody.
    int damageThreshold = 0;  ///< per mille of the boss's hearts, unless the encounter tells
    int minLifeDamage = 0;
    int playerLimit = 0;  ///< how many can be in it; 0 for any number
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

    int GetStarRatingForRaidScore(int raidScore) const;
    int GetRaidScoreThresholdForStarRating(int stars) const { return AtStars(ratingThresholds, stars); }
    bool RaidScoreEnoughToReachStarRating(int stars, int raidScore) const {
        return raidScore >= GetRaidScoreThresholdForStarRating(stars);
    }
    /// From 0 to 1.
    float GetRaidScoreRatioToNextStarRankThreshold(int raidScore) const;
    int GetRewardRank(int stars) const { return AtStars(rewardRanks, stars + 1); }
    /// By how much the encounter's modifier at that place is multiplied.
    float GetModifierScaleValue(int modifier, int stars) const;
    /// At a time or after it. Without days, that time itself.
    DateTime GetNextRaidStartDateTime(const DateTime& now) const;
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

    std::string GetGachaName(const RaidRewardTier& tier) const;
    /// Never less than a lower tier takes.
    int GetDamageThreshold(const RaidRewardTier& tier) const;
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

    /// None where the list ends before the tier.
    const RewardData* GetReward(std::string_view list, int tier) const;
};

/// What a player did in a raid.
class RaidParticipation : public DataObject {
  public:
    RECORD(RaidParticipation)
    static constexpr size_t COUNTED_TRIES = 10;

    Nullable<std::vector<int64_t>> damages;  ///< of each battle
    int64_t damage = 0;                      ///< as the server counts it
    int64_t lifeDamage = 0;
    int tries = 0;
    int rationsUsed = 0;
    std::optional<DateTime> lastStart;

    /// What was done to the boss's armour since it lost its last heart.
    virtual float ArmorDamage() const = 0;
    int64_t GetBestDamage() const;
    /// Of the best battles.
    int64_t GetTotalDamage() const;
    void AddDamage(double battleDamage);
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

    /// The clan's or the player's id.
    virtual const std::string& Owner() const = 0;

  protected:
    /// Whether that is the same run, and not an older state of it.
    bool IsUpdatedBy(const RaidRun& newer) const;
};

/// A clan's run.
class TeamRaidData : public RaidRun {
  public:
    RECORD(TeamRaidData)
    class ParticipationData : public RaidParticipation {
      public:
        RECORD(ParticipationData)
        int accumulatedArmorDamage = 0;
        float ArmorDamage() const override { return static_cast<float>(accumulatedArmorDamage); }
    };

    std::string teamId;
    OrderedMap<std::string, Ref<ParticipationData>> participants;  ///< all who may fight, by player
    int playerAmountUsedForScaling = 0;

    const std::string& Owner() const override { return teamId; }
    /// None for who can't take part.
    ParticipationData* GetParticipationData(std::string_view player) const;
    /// What the clan's chat tells of a member.
    void UpdateParticipantData(std::string_view player, int rationsUsed, int lifeDamage,
                               const std::vector<int64_t>& damages) const;
    /// Takes over a newer state of the same run; any other is passed over.
    void UpdateData(const TeamRaidData& newer);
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
        float ArmorDamage() const override { return accumulatedArmorDamage; }
    };
    using Leaderboard = OrderedMap<std::string, Ref<ResultsData>>;
    /// By player, as they come.
    static Leaderboard LeaderboardOf(const std::vector<Ref<ResultsData>>& entries);

    std::string playerId;
    Ref<ResultsData> results;  ///< none for players who can't take part
    // From the best: for damage, and for tries.
    Leaderboard participants;
    Leaderboard topTries;

    const std::string& Owner() const override { return playerId; }
    /// Takes over a newer state of the same run; any other is passed over.
    void UpdateData(const PlayerRaidData& newer);
};

enum class RaidBoard { Damage, Tries };

/// Somebody's place on a board.
struct RaidBoardEntry {
    int tier = 0;
    std::string playerId;
    Ref<RaidParticipation> results;
};

/// All about the raid that a player can take part in.
class RaidState : public DataObject {
  public:
    RECORD(RaidState)
    /// For how long there are no battles any more before the end, beside a battle's length.
    static constexpr int WAITING_FOR_RESULTS_EXTRA_SECONDS = 15;

    Ref<Raid> raid;
    Ref<RaidBossCreationData> raidLevel;
    std::string activeRaid;  ///< the run that has a reward to claim
    /// Whether the player has nothing to claim from another run, which this one would take away.
    bool MayReplace(const std::string& unclaimed) const {
        return unclaimed.empty() || (Run() && Run()->_id.Text() == unclaimed);
    }

    virtual RaidRun* Run() const = 0;  ///< none between two raids
    virtual RaidEncounter* Encounter() const = 0;
    /// What a player did; none for who can't take part.
    virtual RaidParticipation* Own(std::string_view playerId) const = 0;
    bool HasCompleteData() const { return Run() && Encounter() && raid; }
    bool HasParticipated(std::string_view playerId) const;
    int StarRating() const { return Run() ? Run()->starRating : 0; }
    /// From which the rewards follow.
    virtual int RewardStars(const RaidRules&) const { return StarRating(); }

    // The boss's hearts.
    virtual int Lives() const = 0;
    virtual int LivesLost() const = 0;
    int LivesLeft() const { return std::max(Lives() - LivesLost(), 0); }
    bool BossHasBeenDefeated() const { return LivesLost() >= Lives(); }
    /// What it takes to break one; never 0.
    int ArmorOfBoss() const;
    /// How much of the armour a player's battles have left, from 0 to 1.
    float ArmorLeft(std::string_view playerId) const;
    /// Leaves those that count at this star rating.
    void CutModifiers(const RaidRules& rules) const;

    // Without an encounter it was over long ago.
    DateTime StartTime() const;
    DateTime ResultsReady() const;
    /// When the last battle can begin.
    DateTime BattleLock() const;
    DateTime NextRaid(const RaidRules& rules, const DateTime& now) const;

    virtual std::span<const RaidRewardTier> Tiers() const = 0;
    /// Who fought, from the best.
    virtual std::vector<RaidBoardEntry> GetLeaderboardEntries(RaidBoard board = RaidBoard::Damage) const = 0;
    /// From 1; 0 for who isn't on it.
    int GetPosition(std::string_view playerId, RaidBoard board = RaidBoard::Damage) const;
    /// The last one for who isn't on it.
    int GetRewardTier(std::string_view playerId, RaidBoard board = RaidBoard::Damage) const;
};

/// The clan raid.
class RaidData : public RaidState {
  public:
    RECORD(RaidData)
    Ref<TeamRaidData> teamRaid;
    Ref<RaidEncounterData> raidEncounter;

    /// The answer is such a record.
    static HttpC* CurrentRaid(const Corbeline::RequestCallbacks& callbacks);
    RaidRun* Run() const override;
    RaidEncounter* Encounter() const override;
    RaidParticipation* Own(std::string_view playerId) const override;
    int Lives() const override { return teamRaid ? teamRaid->healthPool : 0; }
    int LivesLost() const override { return teamRaid ? teamRaid->healthPoolDamage : 0; }
    std::span<const RaidRewardTier> Tiers() const override;
    std::vector<RaidBoardEntry> GetLeaderboardEntries(RaidBoard board = RaidBoard::Damage) const override;
    /// A lost raid may cost a star.
    int RewardStars(const RaidRules& rules) const override;
    /// How many hearts a player has to take for a tier.
    int LifeDamageRequirement(const RaidRewardTier& tier) const;
};

/// A chest for a place on a board of the global raid, or for all who have none.
struct GlobalRaidReward {
    std::string chest;
    std::string_view source;  ///< "DL" for damage, "AL" for tries, "CR" for all; "" for no chest
};

/// The global raid.
class GlobalRaidData : public RaidState {
  public:
    RECORD(GlobalRaidData)
    Ref<PlayerRaidData> playerRaid;
    Ref<GlobalRaidEncounterData> raidEncounter;

    /// The answer is such a record.
    static HttpC* CurrentRaid(const Corbeline::RequestCallbacks& callbacks);
    RaidRun* Run() const override;
    RaidEncounter* Encounter() const override;
    RaidParticipation* Own(std::string_view playerId) const override;
    int Lives() const override { return raidEncounter ? raidEncounter->bossLife : 0; }
    int LivesLost() const override { return raidEncounter ? raidEncounter->bossLifeDamage : 0; }
    std::span<const RaidRewardTier> Tiers() const override;
    std::vector<RaidBoardEntry> GetLeaderboardEntries(RaidBoard board = RaidBoard::Damage) const override;
    /// Asks for both boards. Calls back in any case, with what there is.
    void FetchLeaderboards(const Delegate<void()>& done);
    /// What the player's places bring: one chest or two.
    std::array<GlobalRaidReward, 2> RewardsOf(std::string_view playerId) const;
};

/// What a clan raid's reward leaves the player with.
class RaidClaimData : public DataObject {
  public:
    RECORD(RaidClaimData)
    Ref<RaidData> newRaidData;
    Ref<ClaimedPlayerGachaData> claimReward;
    std::vector<Ref<PlayerQuestDataObject>> quests;

    /// The answer is such a record.
    static HttpC* ClaimRaid(std::string_view teamRaidId, const Corbeline::RequestCallbacks& callbacks);
};

/// What a global raid's reward leaves the player with.
class GlobalRaidClaimData : public DataObject {
  public:
    RECORD(GlobalRaidClaimData)
    Ref<GlobalRaidData> newRaidData;
    Ref<ClaimedPlayerGachaData> claimReward;
    std::vector<Ref<PlayerQuestDataObject>> quests;

    /// With what GlobalRaidData::RewardsOf() says. The answer is such a record.
    static HttpC* ClaimRaid(std::string_view playerRaidId, const std::array<GlobalRaidReward, 2>& rewards,
                            const Corbeline::RequestCallbacks& callbacks);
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

    /// The answer is a RaidBattleResultResponse.
    HttpC* SendToClanRaid(const Corbeline::RequestCallbacks& callbacks) const;
    /// The answer is a GlobalRaidBattleResultResponse.
    HttpC* SendToGlobalRaid(const Corbeline::RequestCallbacks& callbacks) const;
};

/// Lets the player into a battle of the clan raid.
class RaidBattleRequestResult : public DataObject {
  public:
    RECORD(RaidBattleRequestResult)
    Ref<RaidData> raidData;
    Ref<PlayerResources> playerResources;
    OrderedMap<std::string, int> playerDamages;

    /// With the version of the army that fights, which is among those sent. The answer is such a record.
    static HttpC* BeginBattle(std::string_view teamRaidId, int rationsUsed, bool premiumRation,
                              const EventLevelUpdateData& armies,
                              const Corbeline::RequestCallbacks& callbacks);
};

/// Lets the player into a battle of the global raid.
class GlobalRaidBattleRequestResult : public DataObject {
  public:
    RECORD(GlobalRaidBattleRequestResult)
    Ref<GlobalRaidData> globalRaidData;
    Ref<PlayerResources> playerResources;
    OrderedMap<std::string, int> playerDamages;

    /// The same for the global raid.
    static HttpC* BeginBattle(std::string_view playerRaidId, int rationsUsed,
                              const EventLevelUpdateData& armies,
                              const Corbeline::RequestCallbacks& callbacks);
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

    /// The answer is such a record.
    static HttpC* GetFromServer(RaidBoard board, std::string_view encounterId,
                                const Corbeline::RequestCallbacks& callbacks);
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
