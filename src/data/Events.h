#pragma once

#include "data/Callbacks.h"
#include "data/Gacha.h"

namespace Brindlemark::Data {

class EventLevelUpdateData;
class GachaConfigDataObject;
class SkirmishLevelData;

enum class EventTypeBl { no_event, skirmish, hunt, grb, pve, pvp, saga };
ENUM_NAMES(EventTypeBl, no_event, skirmish, hunt, grb, pve, pvp, saga)

/// Something that players can take part in for a while.
class EventDataObject : public DataObject {
  public:
    RECORD(EventDataObject)
    /// A hunt or skirmish, as the field "eventType" says.
    static EventDataObject* ForDocument(const BsonReader& document);

    std::string eventType;
    int identifier = 0;
    DateTime teaseTime;  ///< when it is announced
    DateTime startTime;
    DateTime endTime;
    int minRank = 0;
    int slot = 0;  ///< its place among the game modes
    // Set by the game for the raids that it shows as events.
    bool HasGRBEnded = false;
    bool HasRaidEnded = false;

    // As countdowns show it: below 1 when the time has come.
    int SecondsLeftTeaserStart() const;
    int SecondsLeftEventStart() const;
    int SecondsLeftEvent() const;
    bool HasEnded() const;
    bool IsRunning() const { return SecondsLeftEventStart() < 1 && !HasEnded(); }
};

/// All events of now and soon.
class EventListDataObject : public DataObject {
  public:
    RECORD(EventListDataObject)
    std::vector<Ref<EventDataObject>> events;

    /// The answer is such a record.
    static HttpC* GetFromServer(Corbeline::HttpCallback ok);
};

// A skirmish has a challenge for each day: three battles in a row.

/// A skirmish and how far the player is.
class SkirmishEventDataObject : public EventDataObject {
  public:
    RECORD(SkirmishEventDataObject)
    std::vector<std::string> rewards;  ///< by day
    std::string completionReward;
    std::vector<int> completedChallenges;
    int dayLengthInMinutes = 0;
    std::vector<int> unlockPrices;        ///< in gems, for those who can't wait
    std::vector<int> unlockedChallenges;  ///< before their day
    int freeUnlocks = 0;

    /// Seconds until the challenge's day begins.
    int SecondsLeftChallengeToUnlock(int challengeIndex) const;
    /// It is also the end of the day before.
    bool HasDayBegun(int challengeIndex) const;
    /// The last challenge whose day has begun; -1 before the first, their number when all days are over.
    int CurrentDay() const;
    /// Pays for a challenge before its day. The answer is a SkirmishUnlockDataObject.
    static HttpC* UnlockDay(int index, const Corbeline::RequestCallbacks& callbacks);
};

/// Answers who didn't wait for a challenge's day.
class SkirmishUnlockDataObject : public DataObject {
  public:
    RECORD(SkirmishUnlockDataObject)
    Ref<SkirmishEventDataObject> skirmishEventData;
    Ref<PlayerResources> playerResources;
};

/// The opponents of a challenge.
class SkirmishMatchDataObject : public DataObject {
  public:
    RECORD(SkirmishMatchDataObject)
    std::vector<Ref<SkirmishLevelData>> levels;
    std::string matchId;

    /// Asks for opponents of the player's armies. The answer is such a record.
    static HttpC* GetSkirmish(int day, const EventLevelUpdateData& skirmishLevelList,
                              const Corbeline::RequestCallbacks& callbacks);
    /// Tells that the last opponent of the day was beaten. The answer is a ClaimedPlayerGachaData.
    static HttpC* Complete(int day, int enemiesKilledDuringMatch,
                           const Corbeline::RequestCallbacks& callbacks);
    /// Tells of all other battles.
    static HttpC* SendResultForIndividualSkirmishBattleThatDidNotResultInWinningTheWholeEvent(
        int day, int enemiesKilledDuringMatch, Corbeline::HttpCallback ok);
};

// A hunt leads from town to town. Players get on by fulfilling contracts.

/// What a contract can ask for.
enum class HuntLogicTypes {
    Kill,
    KillMultiple,
    InstaKill,
    KillWithReflect,
    KillFrozen,
    KillPoison,
    Knockback = 7,
    Pushback,
    Freeze,
    FreezeMultiple,
    Poison,
    PoisonMultiple,
    Burn,
    BurnMultiple,
    MindControl,
    Survive,
    SlowDown,
    BlockProjectile,
    RegenerateBarrier,
    WalkOnMindshrooms,
    Resurrect,
    GetStackedBuffs,
    Heal,
    ShootProjectile,
    Bless,
    Devour,
    KillWhileSlowed,
    DestroyBarrier,
    WinBattleAgainst
};
ENUM_NAMES(HuntLogicTypes, Kill, KillMultiple, InstaKill, KillWithReflect, KillFrozen, KillPoison, Knockback,
           Pushback, Freeze, FreezeMultiple, Poison, PoisonMultiple, Burn, BurnMultiple, MindControl, Survive,
           SlowDown, BlockProjectile, RegenerateBarrier, WalkOnMindshrooms, Resurrect, GetStackedBuffs, Heal,
           ShootProjectile, Bless, Devour, KillWhileSlowed, DestroyBarrier, WinBattleAgainst)

/// What it takes to get on faster.
class HuntConfig : public DataObject {
  public:
    RECORD(HuntConfig)
    int contractCooldownMinutes = 0;
    int contractCooldownSkipPriceGems = 0;  ///< for all of it
    int contractRerollPriceGems = 0;
};

/// What units have to do for a contract, or how often they did it in a battle.
class HuntLogicDataObject : public DataObject {
  public:
    RECORD(HuntLogicDataObject)
    NullableText sourceUnit;
    NullableText descriptionSourceUnit;
    std::vector<std::string> sourceUnitInterests;  ///< further ones that count
    NullableText logicType;                        ///< the name of one of the HuntLogicTypes
    int amount = 0;
    int subAmount = 0;  ///< what the least must be that counts
    NullableText targetUnit;
    std::vector<std::string> targetUnitInterests;
    NullableText subTargetUnit;
};

namespace HuntContractState {
inline constexpr std::string_view PROGRESSING = "ongoing", COMPLETED = "completed";
}

/// What the player is to do, and what for.
class HuntContractDataObject : public DataObject {
  public:
    RECORD(HuntContractDataObject)
    std::string contractId;
    std::string state;
    int amount = 0;
    int progressReward = 0;  ///< how far it leads in the town
    std::string cooldownSkipCurrency;
    Ref<ResourceReward> reward;
    // The next contract takes a while.
    DateTime cooldownStart;
    DateTime cooldownEnd;
    Ref<HuntLogicDataObject> logic;

    bool IsOngoing() const { return state == HuntContractState::PROGRESSING; }
    int SecondsCooldownLeft() const;
    /// Not in the last seconds: the server may have the next one by then.
    bool MaySkipCooldown() const;
    /// For what is left of the cooldown.
    int GemPrice() const;

    // The answers are HuntMatchResultData.
    HttpC* SkipCooldown(int huntId, int expectedPrice, const Corbeline::RequestCallbacks& callbacks) const;
    HttpC* ReRoll(int huntId, std::string_view currency, const Corbeline::RequestCallbacks& callbacks) const;
};

/// Where a player is.
class PlayerHuntDataObject : public DataObject {
  public:
    RECORD(PlayerHuntDataObject)
    std::string playerId;
    int huntId = 0;
    int town = 0;
    int townProgress = 0;
    bool completed = false;
    std::vector<Ref<HuntContractDataObject>> contracts;
    std::string rerollCurrency;

    /// There is something to fight for now.
    bool HasOngoingContract() const;
};

/// A town on the way.
class HuntTownDataObject : public DataObject {
  public:
    RECORD(HuntTownDataObject)
    std::string townMapAsset;
    int requiredProgress = 0;
};

/// A hunt and how far the player is.
class HuntEventDataObject : public EventDataObject {
  public:
    RECORD(HuntEventDataObject)
    std::vector<Ref<HuntTownDataObject>> towns;
    Ref<PlayerHuntDataObject> huntProgress;

    /// How far the player got from one to the other, through the end of a town at most.
    int ProgressGained(const PlayerHuntDataObject& from, const PlayerHuntDataObject& to) const;
    /// All towns are behind the player.
    bool HuntCompleted(const PlayerHuntDataObject& progress) const;
    /// What the town asks for; 0 for one that there isn't.
    int RequiredProgress(int town) const;
};

/// What units did in a battle, by contract.
class HuntBattleTriggerDataObject : public DataObject {
  public:
    RECORD(HuntBattleTriggerDataObject)
    std::vector<Ref<HuntLogicDataObject>> results;

    /// The answer is a HuntMatchResultData.
    HttpC* SendHuntProgressesToServer(int huntId, std::string_view contractId, int enemiesKilledDuringMatch,
                                      const Corbeline::RequestCallbacks& callbacks) const;
};

/// What follows from a battle, or from a skipped or changed contract.
class HuntMatchResultData : public ClaimedPlayerGachaData {
  public:
    RECORD(HuntMatchResultData)
    Ref<PlayerHuntDataObject> huntProgress;
};

/// An amount by the player's rank.
class HuntScalableResourceReward : public DataObject {
  public:
    RECORD(HuntScalableResourceReward)
    OrderedMap<std::string, int> rewardsByRank;

    /// 0 for a rank that isn't listed.
    int GetRewardByRank(int rank) const;
};

/// What a town gives.
class HuntTownReward : public DataObject {
  public:
    RECORD(HuntTownReward)
    std::string category;
    std::string identifier;
    Ref<HuntScalableResourceReward> resourceReward;
};

/// What the towns give, in their order.
class HuntTownRewardConfig : public DataObject {
  public:
    RECORD(HuntTownRewardConfig)
    std::vector<Ref<HuntTownReward>> townRewards;

    /// A chest that holds it. None for a town that gives nothing.
    GachaConfigDataObject* GetTownRewardAsGachaConfig(int town, int rank) const;
};

}  // namespace Brindlemark::Data
