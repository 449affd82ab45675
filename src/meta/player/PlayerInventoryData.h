#pragma once

#include <unordered_map>
#include <unordered_set>

#include "battle/units/UnitGroupData.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "meta/player/ArmySlots.h"
#include "ui/core/ObservableValue.h"

namespace Brindlemark {

class QuestManager;
class GachaSlotManager;

/// Who hands a changed record on to all screens that show it: the lobby.
class SharesPlayerData {
  public:
    virtual void SetPlayerData(Data::PlayerData* newPlayerData) = 0;

  protected:
    ~SharesPlayerData() = default;
};

/// Claims of the camp's pools that the server hasn't answered yet.
struct PoolClaims {
    bool m_goldClaimInProgress = false, m_bonusRpClaimInProgress = false, m_autorollClaimInProgress = false;
};

/// What the player has, as the lobby's screens show it. What is spent or claimed counts at once; the server's
/// record replaces it when no other request about resources is under way.
///
/// Each currency is an ObservableValue: its current value is what the player has, its UI value what the
/// resource bar shows, which may still be counting.
class PlayerInventoryData final : public Object, public PoolClaims {
  public:
    TYPE_NAME(PlayerInventoryData)
    using Value = Ref<ObservableValue>;
    static constexpr const char *PLAYER_INVENTORY_EVENT_SOURCE = "PLAYER_INVENTORY_EVENT_SOURCE",
                                *QUEST_CLAIM_COMPLETE_EVENT = "QUEST_CLAIM_COMPLETE_EVENT";
    static constexpr const char *GOLD_WAGON_EVENT_SOURCE = "GOLD_WAGON_EVENT_SOURCE",
                                *GOLD_WAGON_STATE_CHANGED_EVENT = "GOLD_WAGON_STATE_CHANGED_EVENT";

    PlayerInventoryData(Data::PlayerData* playerData, BrindlemarkLevel* currentLevel,
                        const ArmySlotLevelManager::Start& armies);

    // --- Currencies, by the names that PlayerResources has for them.
    /// None for what is no currency.
    ObservableValue* GetObservableValue(std::string_view key) const;
    ObservableValue* GetUnitFragments(const std::string& groupName);
    /// What is shown stays behind, until something flies to the resource bar.
    void AddToResources(std::string_view key, int amount);
    /// The same for what the server has given without sending the resources: the player's record has it, too.
    void Gain(std::string_view key, int amount);
    bool CanAffordPurchase(int price, std::string_view currency) const;
    /// These show at once. The first answers whether there were enough.
    bool BuyWithGems(int cost);
    void ConsumeSpendResourcesFromUIImmediately(std::string_view currency, int amount);
    void UpdateCoinsUI(int coins);

    // --- The server's word.
    void SetNewPlayerData(Data::PlayerData* playerData);
    void SetNewResources(Data::PlayerResources* resources);
    /// The resources in the answer to a request, if there are any.
    void TakeAnswer(HttpC* c);
    /// Now, or as soon as nothing else is under way.
    void ResourcesSync();
    void ForceResourceSync() { SyncResources(); }
    /// With what the player has won or paid. Prices leave the resource bar at once; it stays behind until
    /// gains fly there.
    void TakeRewards(Data::PlayerResources* resources);
    void SetCurrentValuesToUIValues(bool syncAutoPlay);
    void UpdateSingleArtifactInPlayerInventory(Artifacts::ArtifactInventoryItem* artifact);

    // --- Units. Fragments of a group buy new ones and upgrades.
    using Unit = Data::InventoryUnit;
    Unit* GetUnitItemData(std::string_view groupName, std::string_view inventoryId) const;
    bool IsUnitUnlocked(const UnitGroupData& group) const;
    bool IsUnitUnlockedAndShardsOwned(const UnitGroupData& group) const;
    UnitGroupAvailabilityStatus GetUnitGroupAvailabilityStatusInPlayerInventory(const UnitGroupData& group);
    bool IsGroupInBattlefield(std::string_view groupName, std::string_view inventoryId) const;
    /// How many units of the group don't stand in the army.
    int AvailableUnits(const std::string& groupName) const;
    int GetHighestUnitLevelInInventory() const;
    /// Of the units that don't stand in the army. With `getSecondHighest`, the next one.
    Unit* GetHighestLevelUnitInInventory(const std::string& groupName, bool getSecondHighest = false) const;
    /// Of all units of the group.
    Unit* GetHighestLevelUnit(const std::string& groupName, bool getSecondHighest = false,
                              bool excludeMaxRanked = false) const;

    // To recruit one more unit of the group.
    bool CanAffordToDeployWithFragments(const std::string& groupName);
    bool CanAffordDeployWithGold(std::string_view groupName) const;
    bool HaveSpaceForNewUnit(std::string_view groupName) const;
    bool AbleToDeployUnit(const std::string& groupName);
    bool CouldDeployIfHadGold(const std::string& groupName);
    /// None when it can't be had.
    Unit* DeployUnit(const std::string& groupName);
    void AddNewUnitItem(Unit* unit);

    // To train a unit to its next level. It may be none.
    bool UnitLevelIsMaxed(const Unit* unit) const;
    bool CanAffordUpgradeWithGold(const Unit* unit) const;
    bool CanAffordUpgradeWithFragments(const Unit* unit);
    bool CanAffordUpgrade(const Unit* unit);
    bool CouldUpdradeIfHadGold(const Unit* unit);
    /// How many are missing for the next level; below 0 when there are more than enough.
    int GetNeededFragmentCount(const Unit& unit);
    /// Nothing happens when the player can't pay.
    void UpgradeUnit(Unit* unit, int targetLevel, bool initSkillTutorial = false);

    /// Gives the groups of an army the levels and skills that they have here. Those that the player doesn't
    /// have leave it. With `boostUnits` the lowest ones fight at a higher level, if the player's rank allows.
    void SyncUnitNodeLevels(BrindlemarkLevel& level, bool boostUnits);

    // --- Tomes and artifacts.
    int TomeAmount(std::string_view tomeId) const;
    bool AbleToUpgradeSkill(std::string_view tomeId, int newLevel) const;
    bool HasTomesFor(const std::vector<UnitGroupData::TOME_TYPE>& slotTypes) const;
    bool ParticularPowerstoneIsEquipedSomewhereInWholeUnitInventory(std::string_view tomeId) const;
    /// Takes as many of the tome as a new skill costs; the slot must be empty.
    void TrainSkill(Unit& unit, int slot, const std::string& tomeId);
    /// The skill that was there is lost.
    void ReplaceSkill(Unit& unit, int slot, const std::string& tomeId);
    void RemoveSkill(Unit& unit, int slot);
    bool IsArtifactNew(std::string_view artifactId) const;
    bool HasCosmetic(const std::string& category, const std::string& name) const;
    /// Whether the player can pay the next level or tier, if there is one.
    bool CanAffordUpgrade(const Artifacts::ArtifactInventoryItem& artifact) const;

    // --- Sales. They answer whether there was so much to sell.
    bool SellFragments(const std::string& groupName, int amount);
    bool SellTomes(const std::string& tomeId, int amount);

    // --- The camp's pools, as they are now.
    int GetCurrentGold() const;
    int GetCurrentBonusRP() const;
    int GetCurrentAutoRollPoolAmount() const;
    /// As much of it as the player has room for.
    int GetCurrentAutoRollClaimableAmount() const;
    // What is claimed is gone at once; the server's answer then tells what is left.
    void ResetLastGoldClaimed();
    void ResetLastRPClaimed();
    /// Those that can't be claimed stay.
    void ResetLastAutoRollsClaimed();
    void ClaimGold(int amount);
    void ClaimAdGold(int amount);
    void ClaimBonusRP(int amount);
    void ClaimAutoRoll(int amount);

    // --- Looks.
    /// An upgrade level below 0 is none.
    void AddNewCosmeticItem(const std::string& category, const std::string& name, int upgradeLevel);
    void AddToOwnedItems(const std::string& id) { m_ownedItems.insert(id); }

    Link<Data::PlayerData> m_playerData{Self()};
    Link<ArmySlotLevelManager> m_armySlots{Self()};
    Link<QuestManager> m_questManager{Self()};
    Link<GachaSlotManager> m_gachaSlots{Self()};

    Value m_coins, m_gems, m_eternites, m_bonusRp, m_autoRolls, m_rations, m_premiumRations, m_mana,
        m_energyRations, m_etherealRations;
    Value m_redArtifactFragments, m_blueArtifactFragments, m_greenArtifactFragments,
        m_prismaticArtifactFragments;

    using ArtifactsById = OrderedMap<std::string, Ref<Artifacts::ArtifactInventoryItem>>;
    ArtifactsById m_playerArtifactDictionary;
    OrderedMap<std::string, std::vector<Ref<Unit>>> m_unitItemDatas;  ///< by group
    std::vector<Ref<Data::InventoryTome>> m_clientTomes;              ///< as screens show them
    std::vector<Ref<Data::InventoryRune>> m_clientRunes;
    OrderedMap<std::string, int> m_raidConsumables;
    std::unordered_map<std::string, std::unordered_set<std::string>> m_unlockedCosmetics;  ///< by category
    OrderedMap<std::string, int> m_cosmeticUpgradeLevels;
    /// All that the player ever had: what isn't among it is new.
    std::unordered_set<std::string> m_ownedItems;
    /// The server's record is still to be taken over.
    bool m_isResourcesDirty = false;

  private:
    void SetSkill(Unit& unit, int slot, const std::string& tomeId);
    struct Currency;
    static const Currency kCurrencies[];
    /// None for what isn't used so.
    ObservableValue* Find(std::string_view key, int uses) const;

    void SyncResources();
    void UpdateClientTomes();
    void UpdateClientRunes();
    void UpdateUnitFragments();
    void UpdateInventoryUnits();
    void UpdateUnlockedCosmetics();
    void UpdateClientArtifacts();
    void UpdateClientRaidConsumables();
    void UpdateOwnedItemsList();

    static int AmountOf(Data::PlayerResources& resources, std::string_view key);
    std::string_view RarityOf(std::string_view groupName) const;
    template <class Wanted>
    Unit* Best(std::string_view groupName, bool second, Wanted wanted) const;
    using Copy = void (*)(Data::PlayerData& own, const Data::PlayerData& answer);
    void Claimed(HttpC* c, Copy copy, bool PoolClaims::* flag);

    OrderedMap<std::string, Value> m_unitFragments;
};

}  // namespace Brindlemark
