#pragma once

#include "data/Account.h"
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
class CommanderUnlockRankConfig;
class FragmentRequestDataObject;
class GachaSlotDataObject;
class GlobalRaidData;
class GRBTopClan;
class InventoryTitle;
class InventoryUnit;
class LevelMeta;
class MessageDataObject;
class PlayerInventoryItem;
class PlayerQuestDataObject;
class PlayerSeasonData;
class PlayerUnlocks;
class PlayerWheelOfFortune;
class PreviousSeasonRewards;
class PurchaseDataObject;
class QuestProgressDataObject;
class RaidData;
class RealtimeConfig;
class SagaEnergyDataObject;
class SagaProgress;
class SeasonRecord;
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
};

/// A remembered account with the player's rank.
class BackupProfileData : public Corbeline::BackupProfileData {
  public:
    RECORD(BackupProfileData)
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
