#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

class GenericItemData;

namespace Data {

using Corbeline::DataObject;

class ClaimedGachaData;
class PlayerData;
class PlayerResources;

/// A quest for a day, a week or a season.
class QuestDataObject : public DataObject {
  public:
    RECORD(QuestDataObject)
    // What `logic` can say.
    static constexpr std::string_view QUEST_KILL_ENEMY_UNITS = "killEnemyUnit",
                                      QUEST_UPGRADE_UNIT = "upgradeUnit",
                                      QUEST_COMPLETE_SAGA_MATCH = "completeSagaMatch",
                                      QUEST_REQUEST_UNITS_IN_CLAN = "requestUnitInClan",
                                      QUEST_USE_POWERSTONE = "usePowerstone",
                                      COLLECT_DAILY_SHOP_WAGON = "collectDailyShopWagon",
                                      QUEST_OPEN_CAMP_WAGON = "openCampWagon", QUEST_USE_ELIXIR = "useElixir",
                                      QUEST_USE_PORTAL_KEY = "usePortalKey",
                                      QUEST_UPGRADE_ARTIFACT = "upgradeArtifact",
                                      QUEST_COMPLETE_EVENT_MATCH = "completeEventMatch",
                                      QUEST_DAILY_SPIN_WOF = "spinThreeTimes",
                                      QUEST_WIN_PVP_MATCH = "winPvpMatch",
                                      QUEST_WIN_SKIRMISH_CHALLENGE = "winSkirmishChallenge",
                                      QUEST_EARN_SEASON_EXP = "earnSeasonXp",
                                      QUEST_COMPLETE_HUNT = "completeHuntContract",
                                      QUEST_USE_SEASONAL_POWERSTONE = "useSeasonalPowerstone",
                                      QUEST_OPEN_ERA_WAGONS = "openEraWagons",
                                      QUEST_SEASON_PASS_USER = "seasonPassUser",
                                      QUEST_SEASON_PATH_PROGRESS = "seasonPathProgressionQuest",
                                      QUEST_USE_PREMIUM_PORTAL_KEY = "usePremiumPortalKey",
                                      QUEST_USE_ELIXIR_SEASONAL = "useElixirSeasonal",
                                      QUEST_USE_ETHEREAL_RATIONS = "useEtherealPortalKey";

    std::string identifier;
    std::string questType;  ///< "daily", "weekly" or "seasonal"
    std::string description;
    int points = 0;
    std::string logic;  ///< what counts
    int requiredAmount = 0;
};

/// Points of quests open chests.
class QuestChestDataObject : public DataObject {
  public:
    RECORD(QuestChestDataObject)
    int pointsRequired = 0;
    int seasonXpReward = 0;
    std::string gachaReward;
};

/// The chests that points open.
class QuestChestsConfigDataObject : public DataObject {
  public:
    RECORD(QuestChestsConfigDataObject)
    std::vector<Ref<QuestChestDataObject>> dailyChests;
    std::vector<Ref<QuestChestDataObject>> weeklyChests;
    std::vector<Ref<QuestChestDataObject>> seasonalChests;
};

/// How far a quest, or a tier of an achievement, is.
enum class QuestTierState { NOT_COMPLETED, COMPLETED_NOT_CLAIMED, CLAIMED };

/// How far a player is in a quest.
class DailyWeeklyQuestProgressionStatusDataObject : public DataObject {
  public:
    RECORD(DailyWeeklyQuestProgressionStatusDataObject)
    std::string playerId;
    std::string quest;
    int currentAmount = 0;
    bool claimed = false;

    QuestTierState State(const QuestDataObject& quest) const;
};

/// The player's points and chests of the current day, week and season.
class PlayerQuestProgressionsDataObject : public DataObject {
  public:
    RECORD(PlayerQuestProgressionsDataObject)
    int dailyPoints = 0;
    int weeklyPoints = 0;
    int seasonalPoints = 0;
    std::vector<int> dailyChestClaims;
    std::vector<int> weeklyChestClaims;
    std::vector<int> seasonalChestClaims;
    DateTime nextDailyReset;
    DateTime nextWeeklyReset;
    DateTime nextSeasonalReset;
};

/// A quest of the player's, as lists show it.
struct SortableDailyQuestEntry {
    Ref<QuestDataObject> m_metaData;
    Ref<DailyWeeklyQuestProgressionStatusDataObject> progressionProgressionStatusData;
    int tiebreakerSortNumber = 0;  ///< its place in the player's record
    QuestTierState m_questState{};
};

/// All of the player's quests.
class QuestProgressDataObject : public DataObject {
  public:
    RECORD(QuestProgressDataObject)
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> dailyQuests;
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> weeklyQuests;
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> seasonalQuests;
    Ref<PlayerQuestProgressionsDataObject> questState;

    using Quests = std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>>;
    /// The list of a type of quests, "daily", "weekly" or "seasonal".
    const Quests& QuestsOfType(std::string_view questType) const;
    /// None for a quest that the player doesn't have.
    DailyWeeklyQuestProgressionStatusDataObject* GetProgressionObjectForQuest(
        const QuestDataObject& quest) const;
};

/// Quests last for a day, a week or a season. Each has the same things in members of its own.
struct QuestPeriod {
    std::string_view questType;
    QuestProgressDataObject::Quests QuestProgressDataObject::* quests;
    int PlayerQuestProgressionsDataObject::* points;
    std::vector<int> PlayerQuestProgressionsDataObject::* claimedChests;
    DateTime PlayerQuestProgressionsDataObject::* nextReset;
    std::vector<Ref<QuestChestDataObject>> QuestChestsConfigDataObject::* chests;

    /// None for what lasts for ever, as achievements do.
    static const QuestPeriod* Find(std::string_view questType);
    /// The answer is a ClaimDailyQuestRequestResponse.
    HttpC* ClaimQuest(std::string_view quest, const Corbeline::RequestCallbacks& callbacks) const;
    /// The answer is a ClaimDailyQuestRewardChestResponse.
    HttpC* ClaimChest(int index, const Corbeline::RequestCallbacks& callbacks) const;
};
inline constexpr QuestPeriod QUEST_PERIODS[] = {
    {"daily", &QuestProgressDataObject::dailyQuests, &PlayerQuestProgressionsDataObject::dailyPoints,
     &PlayerQuestProgressionsDataObject::dailyChestClaims, &PlayerQuestProgressionsDataObject::nextDailyReset,
     &QuestChestsConfigDataObject::dailyChests},
    {"weekly", &QuestProgressDataObject::weeklyQuests, &PlayerQuestProgressionsDataObject::weeklyPoints,
     &PlayerQuestProgressionsDataObject::weeklyChestClaims,
     &PlayerQuestProgressionsDataObject::nextWeeklyReset, &QuestChestsConfigDataObject::weeklyChests},
    {"seasonal", &QuestProgressDataObject::seasonalQuests, &PlayerQuestProgressionsDataObject::seasonalPoints,
     &PlayerQuestProgressionsDataObject::seasonalChestClaims,
     &PlayerQuestProgressionsDataObject::nextSeasonalReset, &QuestChestsConfigDataObject::seasonalChests},
};

inline const QuestPeriod* QuestPeriod::Find(std::string_view questType) {
    for (const QuestPeriod& period : QUEST_PERIODS)
        if (period.questType == questType) return &period;
    return nullptr;
}

/// Of a chest that quests' points open.
inline QuestTierState StateOfChest(const PlayerQuestProgressionsDataObject& state, const QuestPeriod& period,
                                   size_t index, const QuestChestDataObject& chest) {
    if (state.*period.points < chest.pointsRequired) return QuestTierState::NOT_COMPLETED;
    for (const int claimed : state.*period.claimedChests)
        if (claimed == static_cast<int>(index)) return QuestTierState::CLAIMED;
    return QuestTierState::COMPLETED_NOT_CLAIMED;
}

/// What the event of a quest's progress carries.
class DailyQuestProgressionUpdatedEvent : public Object {
  public:
    TYPE_NAME(DailyQuestProgressionUpdatedEvent)
    int targetAmount = 0;
    Ref<DailyWeeklyQuestProgressionStatusDataObject> newProgression;
};

/// Answers who claimed a quest.
class ClaimDailyQuestRequestResponse : public DataObject {
  public:
    RECORD(ClaimDailyQuestRequestResponse)
    int weeklyPoints = 0;
};

/// Answers who claimed a chest.
class ClaimDailyQuestRewardChestResponse : public DataObject {
  public:
    RECORD(ClaimDailyQuestRewardChestResponse)
    int playerSeasonXp = 0;
    int seasonXpGain = 0;
    std::vector<int> claimedSeasonRewards;
    Ref<PlayerData> player;
    Ref<PlayerResources> resources;
    std::vector<Ref<ClaimedGachaData>> claimedGachas;
    DateTime autoElixirExpiration;
};

/// All quests anew, with their definitions.
class FetchAllQuestsFromServerAgainResponse : public DataObject {
  public:
    RECORD(FetchAllQuestsFromServerAgainResponse)
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> dailyQuests;
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> weeklyQuests;
    std::vector<Ref<DailyWeeklyQuestProgressionStatusDataObject>> seasonalQuests;
    Ref<PlayerQuestProgressionsDataObject> state;
    std::vector<Ref<QuestDataObject>> questMeta;

    /// The answer is such a record.
    static HttpC* GetFromServer(const Corbeline::RequestCallbacks& callbacks);
};

// Achievements have no end and are reached tier by tier.

/// A tier and what it gives.
class AchievementTierData : public DataObject {
  public:
    RECORD(AchievementTierData)
    int requiredAmount = 0;
    Ref<GenericItemData> reward;
};

/// An achievement.
class AchievementData : public DataObject {
  public:
    RECORD(AchievementData)
    std::string identifier;
    std::string description;  ///< the key of its text
    std::string category;
    int sortOrder = 0;
    Nullable<std::vector<Ref<AchievementTierData>>> tiers;

    int NumberOfTiers() const { return tiers.IsNull() ? 1 : static_cast<int>(tiers->size()); }
    bool IsTieredQuest() const { return tiers->size() > 1; }
    /// What the player has to do; "" for what only the server counts.
    std::string_view GetLogic() const;
};

/// How far a player is in an achievement.
class PlayerQuestDataObject : public DataObject {
  public:
    RECORD(PlayerQuestDataObject)
    std::string playerId;
    std::string questId;
    std::string quest;
    int currentAmount = 0;
    std::vector<int> claimedTiers;

    PlayerQuestDataObject() = default;
    PlayerQuestDataObject(std::string id, std::string name)
        : questId(std::move(id)), quest(std::move(name)) {}

    void SetTierAsClaimed(int tier) { claimedTiers.push_back(tier); }

    HttpC* ClaimTierReward(int tier, const Corbeline::RequestCallbacks& callbacks,
                           std::string_view questName) const;
    /// Tells the server of `currentAmount`.
    HttpC* UpdateQuest(
        Corbeline::HttpCallback okCallback, std::string_view questName,
        Corbeline::HttpCallback failCallback = +[] {}) const;
    static HttpC* UpdateStreak(Corbeline::HttpCallback okCallback, Corbeline::HttpCallback failCallback);
};

/// Reports what players achieved in a way that only the game can see.
class AchievementDataObject : public DataObject {
  public:
    RECORD(AchievementDataObject)
    OrderedMap<std::string, std::string> achievementData;

    /// For later achievements: the keys that the server knows.
    static constexpr std::string_view KEYS[] = {
        "absorberAchievement",    "bulldogAchievement",       "forceOfNatureAchievement",
        "lockedPowerAchievement", "magnifiedAchievement",     "minifiedAchievement",
        "notDeadYetAchievement",  "overhealedAchievement",    "resilientAchievement",
        "underdogAchievement",    "unlockedPowerAchievement", "waitingForUpdateAchievement"};

    /// Keeps the first report under each key.
    void AddAchievementData(const std::string& key, std::string_view identifier,
                            const NullableText& value1 = {}, const NullableText& value2 = {});
    HttpC* Send(Corbeline::HttpCallback okCallback) const;
};

}  // namespace Data
}  // namespace Brindlemark
