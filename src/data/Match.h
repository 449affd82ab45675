#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

class ShopBlock;
class UnitGroupData;
struct SagaPosition;

namespace Data {

using Corbeline::DataObject;

class ClaimedPlayerGachaData;
class GachaSlotDataObject;
class LevelConsumableSlot;
class LevelData;
class LevelMeta;
class PlayerProfileData;
class PlayerQuestDataObject;
class PlayerResources;
class SagaEnergyDataObject;
class SagaProgress;

/// How often the player used an ability in a battle.
class AbilityMetricData : public DataObject {
  public:
    RECORD(AbilityMetricData)
    std::string abilityId;
    int useCount = 0;
    int manaUsed = 0;
};

/// A battle against another player's army. The server tells whom to fight and gets the same record back with
/// the result.
class MatchDataObject : public DataObject {
  public:
    RECORD(MatchDataObject)
    Ref<PlayerProfileData> opponentProfile;
    NullableText id;
    Ref<LevelMeta> opponentArmy;
    std::vector<Ref<LevelConsumableSlot>> elixirs;  ///< of the opponent
    NullableText opponentId;
    int playerRating = 0;
    int playerRank = 0;
    int position = 0;
    // Digests that prove the result.
    NullableText playerValue;
    NullableText opponentValue;
    std::optional<int> ftueStep;
    int usedMana = 0;
    Nullable<std::vector<Ref<AbilityMetricData>>> abilityMetrics;
    bool m_autoRolling = false;
    int playerRP = 0;
    NullableText currentClientClan;
    int enemiesKilled = 0;

    enum class Result { Won, Lost, Draw, Surrendered };
    void SetResult(Result result);
};

/// A ranked battle that began and whose result never came: it counted as surrendered.
class LeftBattleDataObject : public DataObject {
  public:
    RECORD(LeftBattleDataObject)
    std::string opponent;
    int ratingLoss = 0;
};

/// The answer to a search for an opponent: a match, or an offer to look at first.
class MatchStartDataObject : public DataObject {
  public:
    RECORD(MatchStartDataObject)
    Ref<MatchDataObject> match;
    Ref<ShopBlock> rollOffer;
    Ref<ShopBlock> targetedOffer;
    bool ranked = false;
    bool m_autoRolling = false;
    std::string currentClientClan;
    std::optional<int> totalMana;  ///< what the player has now; older servers don't say

    using HttpCallback = Corbeline::HttpCallback;

    // --- Searches. The answer is such a record.
    /// Without offers when the shop can't show them.
    HttpC* GetRankedMatchmaking(HttpCallback ok, bool mayOffer) const;
    static HttpC* GetHuntMatchmaking(const Corbeline::RequestCallbacks& callbacks,
                                     std::string_view contractId, int huntId, bool autoRolling);
    static HttpC* GetFtueMatchmaking(HttpCallback ok, int intArmyIndex, int rank);

    /// Tells that the fight has begun: from now on, whoever doesn't end it has surrendered. Players don't
    /// notice when that fails.
    void TellBegin() const;

    // --- Results.
    /// The answer is a MatchResponseDataObject.
    HttpC* SendToServer(HttpCallback ok) const;
    static HttpC* SendToServerFtue(HttpCallback ok, int intArmyIndex, int rank);
    /// For a watched ad. The answer is an AdResultResponseData.
    HttpC* AdResultRewardMultiply(const Corbeline::RequestCallbacks& callbacks) const;
};

/// The same for the saga, where the opponent is a level.
class SagaMatchStartDataObject : public MatchStartDataObject {
  public:
    RECORD(SagaMatchStartDataObject)
    Ref<LevelData> level;

    /// The answer is such a record.
    static HttpC* GetSagaMatchmaking(HttpCallback ok, const SagaPosition& position);

    /// What the player pays with.
    struct Payment {
        int energy = 0;
        bool ads = false;
        bool useGems = false;
        int usedGemIndex = 0;  ///< the place of the price
    };
    /// The answer is a PlayerResourcesDataObject.
    static HttpC* StartSagaBattle(HttpCallback ok, const SagaPosition& position, const Payment& payment);

    /// The result is "win", "loss", "draw" or "forfeit". The answer is a SagaMatchResultData.
    static HttpC* SendToServerSaga(HttpCallback ok, const SagaPosition& position, std::string_view result,
                                   int enemiesKilledDuringMatch);
};

/// What follows from a battle. Values are new totals, gains say so.
class MatchResponseDataObject : public DataObject {
  public:
    RECORD(MatchResponseDataObject)
    int position = 0;
    int newPlayerRating = 0;
    double winRate = 0;
    int battleGoldGain = 0;
    int goldPoolLeft = 0;  ///< what battles can still give
    int totalMana = 0;
    bool showRequestForReview = false;
    std::vector<Ref<GachaSlotDataObject>> gachaSlots;
    std::vector<Ref<PlayerQuestDataObject>> quests;
    std::vector<std::string> unitUnlocks;
    std::string result;  ///< "win", or anything else
    Ref<ClaimedPlayerGachaData> seasonPathReward;
    Ref<ClaimedPlayerGachaData> sagaRewards;
    Ref<SagaProgress> saga;
    int playerSeasonXp = 0;
    int seasonXpGain = 0;
    int bonusXpGain = 0;
    int bonusXpLeft = 0;
    std::optional<int> seasonRewardIndex;
    std::vector<int> claimedSeasonRewards;
    int wins = 0;
    int losses = 0;
    int winStreak = 0;
    int bestWinStreak = 0;
    double spinWinRatio = 0;
    int commanderXPGain = 0;
};

/// What follows from a battle of the saga.
class SagaMatchResultData : public MatchResponseDataObject {
  public:
    RECORD(SagaMatchResultData)
    std::vector<Ref<ShopBlock>> sagaOffers;
};

/// What a player has after paying for a battle of the saga.
class PlayerResourcesDataObject : public DataObject {
  public:
    RECORD(PlayerResourcesDataObject)
    Ref<PlayerResources> resources;
    Ref<SagaEnergyDataObject> playerEnergyModel;
};

/// A battle of the saga that the player tries again.
class MatchStartDataAndAdditionalParameters : public Object {
  public:
    TYPE_NAME(MatchStartDataAndAdditionalParameters)
    Ref<MatchStartDataObject> m_matchStartDataObject;
    bool m_enterArmyEditImmediately = false;
    int m_startIndexForArmyEditor = -1;
};

/// What a unit group did in a battle.
class BattleStatsData : public Object {
  public:
    TYPE_NAME(BattleStatsData)
    Ref<const UnitGroupData> unitGroupData;
    std::string unitName;
    std::vector<std::string> powerStonesOnUnit;
    int unitLevel = 0;
    float damageDealt = 0;
    float damageReceived = 0;
    float healingDone = 0;
    float damageAbsorbed = 0;
    int totalKills = 0;
};

}  // namespace Data
}  // namespace Brindlemark
