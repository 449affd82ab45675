#pragma once

#include <unordered_set>

#include "data/Account.h"
#include "data/Callbacks.h"
#include "data/Rations.h"

class AdPlacementDataObject;
class CommanderSlotConfig;
class KickReason;
class LobbyDataObject;
class PlayerAdPlacementConfig;
class WebShopConfig;

namespace Corbeline {
class GachaDataObject;
}

namespace Brindlemark {

class DonationLimits;

namespace Artifacts {
class ArtifactInventoryItem;
}

namespace Data {

class AdSequenceDataObject;
class BasicResource;
class ClanUpdateDataObject;
class CommanderUnlockRankConfig;
class FragmentRequestDataObject;
class GachaSlotDataObject;
class GlobalRaidData;
class GRBTopClan;
class InventoryTitle;
class InventoryUnit;
class LeftBattleDataObject;
class LevelMeta;
class MessageDataObject;
class PlayerInventoryItem;
class PlayerQuestDataObject;
class PlayerSeasonData;
class PlayerUnlocks;
class PlayerWheelOfFortune;
class PreviousSeasonRewards;
class PlayerData;
class PlayerProfileData;
class PlayerProfileList;
class PurchaseDataObject;
class QuestProgressDataObject;
class QuestRealTimeUpdatePackage;
class RaidData;
class RealtimeConfig;
class SagaEnergyDataObject;
class SagaProgress;
class SeasonRecord;
struct SortableDailyQuestEntry;
class TeamDataObject;
class TeamInviteDataObject;
class TeamMembership;

/// All that a player has. The server's newest word replaces the one before.
class PlayerResources : public Corbeline::PlayerResources {
  public:
    RECORD(PlayerResources)
    // The names of currencies in rewards, prices and requests.
    static constexpr std::string_view RESOURCE_GOLD = "coins", RESOURCE_GEM = "gems",
                                      RESOURCE_MP = "masteryPoints", RESOURCE_BONUSRP = "bonusRP",
                                      RESOURCE_AUTOROLLS = "autoRolls", RESOURCE_ETERNITE = "eternite",
                                      RESOURCE_RAID_RATION = "raidRations",
                                      RESOURCE_RAID_RATION_PREMIUM = "premiumRations",
                                      RESOURCE_FRAGMENT = "fragment", RESOURCE_MANA = "mana",
                                      BLUE_ARTIFACT_FRAGMENT = "blue", RED_ARTIFACT_FRAGMENT = "red",
                                      GREEN_ARTIFACT_FRAGMENT = "green",
                                      PRISMATIC_ARTIFACT_FRAGMENT = "prismatic",
                                      RESOURCE_ENERGY_RATION = "energyRations",
                                      RESOURCE_ETHEREAL_RATION = "etherealRations";
    static constexpr std::string_view BASIC_RESOURCES_KEY_LIST[] = {RESOURCE_GOLD,
                                                                    RESOURCE_GEM,
                                                                    RESOURCE_MP,
                                                                    RESOURCE_BONUSRP,
                                                                    RESOURCE_AUTOROLLS,
                                                                    RESOURCE_ETERNITE,
                                                                    RESOURCE_RAID_RATION_PREMIUM,
                                                                    RESOURCE_MANA,
                                                                    RESOURCE_ENERGY_RATION,
                                                                    RESOURCE_ETHEREAL_RATION};

    int masteryPoints = 0;
    int eternite = 0;
    int bonusRP = 0;
    int autoRolls = 0;
    int premiumRations = 0;
    Ref<PlayerRations> rations;
    Ref<SagaEnergyRations> energyRations = New<SagaEnergyRations>();
    Ref<EtherealRations> etherealRations = New<EtherealRations>();
    int mana = 0;
    std::vector<Ref<PlayerInventoryItem>> items;
    std::vector<Ref<InventoryUnit>> units;
    // How many there are of each.
    OrderedMap<std::string, int> tomes;
    OrderedMap<std::string, int> fragments;          ///< by unit group
    OrderedMap<std::string, int> artifactFragments;  ///< by colour
    std::vector<Ref<Artifacts::ArtifactInventoryItem>> artifacts;
    OrderedMap<std::string, int> elixirs;
    std::vector<std::string> skins;
    std::vector<std::string> banners;
    std::vector<std::string> brindlemarks;  ///< battlefields
    std::vector<std::string> portraits;
    std::vector<Ref<InventoryTitle>> titles;
    OrderedMap<std::string, int> runes;
    std::vector<Ref<CommanderSlotConfig>> commanders;
    int64_t epochMs = 0;  ///< the later record is the newer one

    PlayerResources() = default;
    /// Nothing but this, if it is gold, gems, eternite, auto-rolls, bonus points or mana.
    explicit PlayerResources(const BasicResource& resource);

    // --- Currencies, by the names above. Rations that have come in since the last time are added first.
    int GetCurrencyAmount(std::string_view key);
    /// Takes some when negative. Only rations have limits.
    void IncrementCurrency(std::string_view key, int amount);
    /// -1 for no limit.
    static int GetMaxAmount(std::string_view key);
    /// Where the amount is kept; none for rations that come in by themselves, and for what is no currency.
    int* FindCurrency(std::string_view key);
    RationCounter* FindRations(std::string_view key);
    int GetTotalRationAmount();
    int GetTotalEnergyRationAmount();

    // --- Things that are counted.
    int GetFragmentAmount(std::string_view unitGroup) const;
    int GetTomeAmount(std::string_view tomeId) const;
    int GetRuneAmount(std::string_view runeId) const;
    int GetArtifactFragmentsOfAColor(std::string_view color) const;
    void IncrementFragments(const std::string& unitGroup, int amount);
    void IncrementTomes(const std::string& tomeId, int amount);

    // --- Other items, of which there can be several with one name. Only those that the player has any of.
    std::vector<PlayerInventoryItem*> GetItems(std::string_view itemName) const;
    std::vector<PlayerInventoryItem*> GetItemsByCategory(std::string_view categoryName) const;
    int ItemAmountInInventory(std::string_view itemName) const;

    // --- Things that are there or not.
    std::vector<InventoryUnit*> GetUnits(std::string_view unitGroup) const;
    int UnitAmountInInventory(std::string_view unitGroup) const;
    InventoryTitle* GetTitleItem(std::string_view name) const;
    CommanderSlotConfig* GetActiveCommander() const;
    /// None for one whom the player doesn't have.
    CommanderSlotConfig* FindCommander(std::string_view id) const;
    /// The names of skins, banners, battlefields, portraits and titles, by ItemKinds' word for the category.
    /// They are looked up once.
    using CosmeticNames = OrderedMap<std::string, std::unordered_set<std::string>>;
    const CosmeticNames& Cosmetics();

    /// Minus the currencies that the chests of the season before gave. They are shown as if they came in now.
    static PlayerResources* GetResourcesBeforePreviousSeasonRewards(const PlayerData& playerData);

  private:
    CosmeticNames m_cosmetics;
};

/// All that the server knows of the player. It comes with the login.
class PlayerData : public Corbeline::PlayerData {
  public:
    RECORD(PlayerData)
    Ref<PurchaseDataObject> purchaseData;
    Ref<PlayerResources> resources;
    Ref<PlayerUnlocks> unlocks;
    DateTime lastSeenNews;
    DateTime lastMythicShardRequest;
    std::vector<Ref<MessageDataObject>> news;
    std::vector<int> ftueList;  ///< the tutorial's steps that are done
    int rank = 0;               ///< 0 for none yet
    int rankPoints = 0;
    bool tutorialCompleted = false;
    std::vector<Ref<Corbeline::GachaDataObject>> gachas;
    std::string bannerBgId;
    std::string portraitId;
    std::string titleId;
    int titleUpgradeLevel = 0;
    std::vector<Ref<GachaSlotDataObject>> gachaSlots;
    int goldPoolLeft = 0;  ///< what battles can still give today
    // When the camp's pools were last emptied, in milliseconds since 1970.
    int64_t lastGoldPileClaim = 0;
    int64_t lastBRPoolClaim = 0;
    int64_t lastAutoRollClaim = 0;
    double slidingWinRate = 0;
    std::string activeArmy;  ///< its version
    int bonusRankPointsPool = 0;
    int64_t goldPile = 0;
    std::vector<Ref<PlayerQuestDataObject>> quests;
    Ref<PlayerSeasonData> seasonData;
    std::vector<Ref<LevelMeta>> levels;       ///< armies for ranked battles
    std::vector<Ref<LevelMeta>> eventLevels;  ///< all others
    Ref<AdSequenceDataObject> adSequence;
    std::string countryCode;
    std::vector<std::string> pendingIapIds;  ///< purchases that aren't finished
    int totalDonations = 0;
    int percentile = 0;
    Ref<SagaProgress> saga;
    Ref<SagaEnergyDataObject> playerEnergyModel;
    Ref<QuestProgressDataObject> questProgress;
    Ref<SeasonRecord> seasonRecord;
    Ref<SeasonRecord> topSeason;
    int topRewardMmr = 0;
    // Rewards on the season's path.
    int seasonPathIndex = 0;  ///< the last one reached
    Nullable<std::vector<int>> claimedSeasonPathRewards;
    Ref<PreviousSeasonRewards> previousSeasonRewards;
    std::vector<Ref<LobbyDataObject>> uiLobbyItems;
    Ref<AdPlacementDataObject> configAdPlacement;
    Ref<PlayerAdPlacementConfig> playerAdPlacement;
    DateTime autoElixirExpiration;
    Ref<WebShopConfig> configWebshop;
    Ref<PlayerWheelOfFortune> playerWheelOfFortune;
    Ref<CommanderUnlockRankConfig> commanderUnlockRankConfig;
    bool isArtifactPurchaseTooltipFeatureActive = false;
    bool devAccount = false;
    int currentTitleRank = 0;
    int previousTitleRank = 0;
    std::string rankTitleId;
    Ref<TeamMembership> team;  ///< none without a clan
    Ref<TeamDataObject> teamData;
    Ref<RaidData> raidData;
    Ref<GlobalRaidData> globalRaidData;
    std::string activeRaid;
    std::string activeGRBRaid;
    int globalRaidScore = 0;
    std::vector<Ref<TeamInviteDataObject>> teamInvites;
    Ref<KickReason> kicked;
    Ref<FragmentRequestDataObject> fragmentRequest;
    Ref<DonationLimits> donationLimits;
    Ref<RealtimeConfig> realtimeConfig;
    std::string configHash;  ///< of the definitions that the server plays by
    // The steps by rank or league.
    OrderedMap<int, std::vector<int>> claimedRankRewards;
    OrderedMap<int, std::vector<int>> claimedLeagueRewards;
    bool nameChanged = false;  ///< the next time costs something
    std::vector<Ref<GRBTopClan>> grbTopClan;
    Ref<LeftBattleDataObject> leftBattle;  ///< since the last login; none for most

    /// A player as others see them.
    static PlayerData* FromPlayerProfileData(const PlayerProfileData& profile);

    // Events.
    static constexpr std::string_view EVENT_SOURCE = "PlayerDataEventSource",
                                      QUEST_PROGRESSED = "DailyWeeklyQuestProgressionChangedEvent",
                                      QUEST_COMPLETED = "DailyWeeklyQuestNowCompletedAndReadyToBeClaimed",
                                      RANK_POINTS_CHANGED = "RankPointsChanged";

    /// The running number of the next encounter; 0 for none.
    int GetSagaEncounterNumber() const;

    /// The server has put the player into a clan, or out of theirs.
    void UpdateClan(const ClanUpdateDataObject& update);

    // --- Results in seasons.
    void UpdateLocalSeasonRecord(int newMmr, int newPos);
    void UpdateLocalTopSeason(int newMmr, int newPos);
    int CalculateTopMmr() const;

    // --- The season's path. Behind its last step there are others, all of one length.
    void UpdateRankPointsAndSendEventForThat(int points);
    /// In steps. `bonusRatio` is how much of a step the bonus points are.
    float GetTotalPercentageProgressionOnRewards(int bonusRP, float& bonusRatio) const;
    /// The same within the current step, from 0 to 1.
    float GetPercentageProgressToNextSeasonReward(int bonusRP, float& bonusRatio) const;
    int GetNumberOfUnclaimedSeasonPathRewards() const;
    int GetTotalUnclaimedSeasonRewards() const { return GetNumberOfUnclaimedSeasonPathRewards(); }
    /// Those behind the last step. Sets `firstUnclaimed` when there is one.
    int NumberOfUnclaimedOffSeasonRewards(int& firstUnclaimed) const;

    // --- Quests.
    /// Those of the category "weekly" or "seasonal", or else of the day, from the last.
    std::vector<SortableDailyQuestEntry> GetDailyOrWeeklyQuestsThatPlayerCanProgress(
        std::string_view category) const;
    /// Takes over news from the server and tells with events; answers whether a quest can be claimed now.
    bool UpdateDailyWeeklyQuestProgression(const QuestRealTimeUpdatePackage& update, int targetAmount) const;

    // --- What the player does with their units, skills and commanders. It is told in one request together
    // with what else is done within the moment. `ftueStep` is the tutorial's step that it completes.
    using FtueStep = std::optional<int>;
    using Callbacks = Corbeline::RequestCallbacks;
    static void UpgradeItemByIndex(std::string_view id, int newLevel, FtueStep ftueStep = {},
                                   const Callbacks& callbacks = {});
    static void DeployUnit(std::string_view id, std::string_view groupName, FtueStep ftueStep = {},
                           const Callbacks& callbacks = {});
    static void UseTome(std::string_view tomeId, std::string_view unitId, int tomeSlotIndex,
                        FtueStep ftueStep = {}, const Callbacks& callbacks = {});
    static void UpgradeTome(std::string_view unitId, int tomeSlotIndex, const Callbacks& callbacks = {});
    static void EquipRune(std::string_view runeId, std::string_view commanderId, int runeSlotIndex,
                          FtueStep ftueStep = {}, const Callbacks& callbacks = {});
    /// `upgradeResult` is the rune that it gives.
    static void CraftRune(std::string_view baseRuneId, int amount, std::string_view upgradeResult,
                          FtueStep ftueStep = {}, const Callbacks& callbacks = {});
    static void UnlockTalent(std::string_view talentId, std::string_view commanderId,
                             const Callbacks& callbacks = {});
    static void UpgradeTalent(std::string_view talentId, std::string_view commanderId, int targetLevel,
                              const Callbacks& callbacks = {});
    static void ResetTalentTree(std::string_view commanderId, FtueStep ftueStep = {},
                                const Callbacks& callbacks = {});

    // --- The same, with an answer.
    static HttpC* SellFragments(std::string_view groupName, int amount, const Callbacks& callbacks);
    static HttpC* SellTomes(std::string_view tomeId, int amount, const Callbacks& callbacks);
    static HttpC* ReplaceTomeRequest(std::string_view tomeId, std::string_view unitId, int tomeSlotIndex,
                                     const Callbacks& callbacks);
    static HttpC* RemoveTome(std::string_view tomeId, std::string_view itemName, std::string_view unitId,
                             int tomeSlotIndex, const Callbacks& callbacks);
    /// As RemoveTome(), but the tome comes back for tokens.
    static HttpC* RefundTome(std::string_view tomeId, std::string_view itemName, std::string_view unitId,
                             int tomeSlotIndex, const Callbacks& callbacks);
    static HttpC* ReplaceRuneRequest(std::string_view commanderId, int slotIdx, std::string_view newRuneId,
                                     const Callbacks& callbacks);
    static HttpC* RemoveRuneRequest(std::string_view commanderId, int slotIdx, const Callbacks& callbacks);
    /// The first time, the commander joins the player. From then on they lead the player's armies.
    static HttpC* ChooseCommander(std::string_view commanderId, const Callbacks& callbacks);
    /// To the next level, for what it costs.
    static HttpC* RaiseCommander(std::string_view commanderId, int level, double gold, double prismatic,
                                 const Callbacks& callbacks);

    // --- Claims: the camp's pools, and rewards.
    static HttpC* SendGoldPileClaim(int amount, const Callbacks& callbacks);
    static HttpC* SendAdGoldClaim(int amount, const Callbacks& callbacks);
    static HttpC* SendBRPClaim(int amount, const Callbacks& callbacks);
    static HttpC* SendAutoRollClaim(const Callbacks& callbacks);
    static HttpC* ClaimRankReward(const Callbacks& callbacks, int mmr, int index, FtueStep ftueStep = {});
    static HttpC* ClaimLeagueReward(const Callbacks& callbacks, int leagueIndex, int rewardIndex);

    // --- The tutorial.
    static HttpC* SendFtueStepUpdate(int value, Corbeline::HttpCallback ok);
    /// Of the step that gives gems.
    static HttpC* StartGiveGemsFtue(const Callbacks& callbacks, int ftueStep);

    // --- How the player appears to others.
    HttpC* SendBannerUpdate(const Callbacks& callbacks) const;
    HttpC* SendPortraitUpdate(const Callbacks& callbacks) const;
    HttpC* SendTitleUpdate(const Callbacks& callbacks) const;
    /// The answer is a ChangeAccountNameRequestResponse.
    static HttpC* RequestNameChangingAfterAccountCreation(Corbeline::HttpCallback ok,
                                                          int expectedGemPriceOfNameChanging,
                                                          std::string_view newName);
};

/// What everybody can see of a player.
class PlayerProfileData : public DataObject {
  public:
    RECORD(PlayerProfileData)
    std::string playerId;
    std::string name;
    int mmr = 0;
    int rank = 0;
    int leaderBoardPos = 0;
    int wins = 0;
    int losses = 0;
    int winStreak = 0;
    int bestWinStreak = 0;
    double spinWinRatio = 0;
    std::string uiState;
    Ref<UISwitchingConfig> uiSwitchingConfig = New<UISwitchingConfig>();
    std::string bannerBgId;
    std::string portraitId;
    std::string titleId;
    int percentile = 0;
    int titleUpgradeLevel = 0;
    std::string countryCode;
    std::string locale;
    DateTime lastLogin;
    DateTime lastSpin;
    double slidingWinRate = 0;
    int totalDonations = 0;
    std::string rankTitleId;
    int currentTitleRank = 0;
    int previousTitleRank = 0;
    Ref<Corbeline::SocialIds> socialIds;
    Ref<TeamMembership> team;  ///< none without a clan
    Ref<SeasonRecord> seasonRecord;
    Ref<SeasonRecord> topSeason;

    PlayerProfileData() = default;
    explicit PlayerProfileData(const PlayerData& playerData) { SetData(playerData); }
    void SetData(const PlayerData& playerData);

    DateTime LastActivity() const;
    /// The best of all seasons with the current one; none without any.
    SeasonRecord* GetTopSeason() const;
    int GetDonationValueInCurrentSeason() const;

    using Callbacks = Corbeline::RequestCallbacks;
    template <class T>
    using RecordCallback = Corbeline::RecordCallback<T>;
    static HttpC* GetFromServer(std::string_view playerId, const Callbacks& callbacks);
    static HttpC* GetProfileDataFromServerUsingID(std::string_view playerId,
                                                  RecordCallback<PlayerProfileData> okCallback,
                                                  Corbeline::HttpCallback failCallback = {});
    static HttpC* GetManyFromServer(const std::vector<std::string>& playerIds,
                                    RecordCallback<PlayerProfileList> okCallback,
                                    Corbeline::HttpCallback failCallback = {});
};

/// Many profiles at once.
class PlayerProfileList : public DataObject {
  public:
    RECORD(PlayerProfileList)
    std::vector<Ref<PlayerProfileData>> data;
};

/// A remembered account with the player's rank.
class BackupProfileData : public Corbeline::BackupProfileData {
  public:
    RECORD(BackupProfileData)
    using Corbeline::BackupProfileData::BackupProfileData;
    /// With all details.
    static BackupProfileData* Of(const Data::PlayerData& player);

    int rank = 0;
};

/// Asks for another name.
class ChangeAccountNameRequest : public DataObject {
  public:
    RECORD(ChangeAccountNameRequest)
    std::string name;
    int gemPrice = 0;  ///< as the player saw it
};

/// Answers who asked for another name.
class ChangeAccountNameRequestResponse : public DataObject {
  public:
    RECORD(ChangeAccountNameRequestResponse)
    Ref<PlayerData> player;
    Ref<PlayerResources> resources;
    std::optional<bool> naughtyName;  ///< refused
};

}  // namespace Data
}  // namespace Brindlemark
