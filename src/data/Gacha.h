#pragma once

#include <functional>

#include "data/Callbacks.h"
#include "data/Shop.h"

struct ResourceUIData;

namespace Corbeline {

/// A chest that a player has.
class GachaDataObject : public DataObject {
  public:
    RECORD(GachaDataObject)
    std::string name;
    int rank = 0;
};

}  // namespace Corbeline

namespace Brindlemark {

/// An item that a player gets.
class GenericItemData : public Corbeline::DataObject {
  public:
    RECORD(GenericItemData)
    std::string name;
    std::string category;
    std::string rarity;
    int amount = 0;
    int upgradeLevel = 0;
    std::optional<bool> rankScaling;

    GenericItemData() = default;
    GenericItemData(std::string category, std::string name, int upgradeLevel, int amount);

    /// Takes the rarity from the item's definition.
    void InitializeRarity() { rarity = GetItemRarity(category, name, upgradeLevel); }
    /// "bronze" for what has none. That of a title depends on its level.
    static std::string GetItemRarity(std::string_view category, std::string_view name, int upgradeLevel);
};

/// An item that became money, because the player had it already.
class ItemConversionInfo : public Corbeline::DataObject {
  public:
    RECORD(ItemConversionInfo)
    std::string item;
    std::string itemType;
    int convertedAmount = 0;
    std::string currency;
};

namespace Data {

class PlayerData;
class PlayerResources;

/// A currency, an item or a whole chest as a reward or price.
class BasicResource : public DataObject {
  public:
    RECORD(BasicResource)
    std::string category;  ///< "resource" for a currency
    std::string name;      ///< empty for a chest
    int amount = 0;
    std::string gachaId;  ///< the chest

    BasicResource() = default;
    /// Of a chest there is always one.
    BasicResource(std::string category, std::string name, int amount, std::string gachaId = "");

    // The interface's layer answers these.
    /// How the currency is shown; none for what is no currency.
    ResourceUIData* GetIcon() const;
    /// The sprite that stands for it: "gold" for what has none of its own.
    std::string GetIconFrameName() const;
};

/// Currencies as a reward.
class ResourceReward : public DataObject {
  public:
    RECORD(ResourceReward)
    int eternite = 0;
    int bonusRP = 0;
    int autoRolls = 0;
    int gems = 0;
    int coins = 0;

    /// The first one that there is of coins, gems, auto-rolls, bonus points and eternite. It is kept.
    BasicResource* GetRewardAsBasicResource();

  private:
    Ref<BasicResource> m_basicResource;
};

/// Something that a chest can hold.
class GachaEntryDataObject : public DataObject {
  public:
    RECORD(GachaEntryDataObject)
    std::string category;
    std::string name;
    int amount = 0;
    // Percent.
    double chanceToAppear = 0;
    double rareChance = 0;
    double mythicChance = 0;
    std::string cosmeticPool;

    bool IsGuaranteedCommon() const { return rareChance == 0 && mythicChance == 0; }
    bool IsGuaranteedRare() const { return rareChance == 100; }
    bool IsGuaranteedMythic() const { return mythicChance == 100; }
    bool IsRandom() const { return !IsGuaranteedRare() && !IsGuaranteedMythic(); }
};

/// A kind of chest.
class GachaConfigDataObject : public DataObject {
  public:
    RECORD(GachaConfigDataObject)
    static constexpr std::string_view DEFAULT_SPINE_PREFAB = "Gacha_GameObject";

    std::string name;
    std::string spriteAssetName;
    std::string spineSkinName;
    std::string spinePrefabOverride;  ///< empty for DEFAULT_SPINE_PREFAB
    int fragmentMultiplier = 0;
    int timerDuration = 0;  ///< how long it takes to open in a slot
    double multiplier = 0;
    std::string customPool;  ///< the unit set that it draws from
    bool doNotScaleShards = false;
    int shopGachaMinimumMultiplierRank = 0;
    std::vector<Ref<GachaEntryDataObject>> gachaEntries;
    std::vector<std::string> cosmeticLootPool;

    /// How many fragments of units a draw brings, whichever chance chooses: the rarity counts that is
    /// certain. `ofUnit` is that of the one that the entry names, `multiplier` how much more there are of a
    /// rarity.
    int FragmentsIn(const GachaEntryDataObject& entry, std::string_view ofUnit,
                    const std::function<int(std::string_view rarity)>& multiplier) const;

    // They also hold for an empty chest.
    bool AllEntriesGuaranteedCommon() const;
    bool AllEntriesGuaranteedRare() const;
    bool AllEntriesGuaranteedMythic() const;
};

/// What holds for all chests.
class GlobalGachaConfigDataObject : public DataObject {
  public:
    RECORD(GlobalGachaConfigDataObject)
    OrderedMap<std::string, double> genericRarityProbabilities;  ///< percent
    int shopGachaMinimumMultiplierRank = 0;

    /// What players are told of random power stones.
    static inline const OrderedMap<std::string, double> powerStoneUIRarityProbabilities{
        {"bronze", 69}, {"silver", 24}, {"gold", 7}};
};

/// A kind of chest together with the item of the shop that sells it.
class GachaConfigDataWithPurchasableItemData : public Object {
  public:
    TYPE_NAME(GachaConfigDataWithPurchasableItemData)
    explicit GachaConfigDataWithPurchasableItemData(GachaConfigDataObject* chest) : m_gachaData(chest) {}
    void AddPurchasableItem(PurchasableItem item);

    Ref<GachaConfigDataObject> m_gachaData;
    bool m_includesPurchasableItem = false;
    PurchasableItem m_purchasableItem;
};

/// What a chest slot shows.
namespace GachaSlotObjectState {
inline constexpr std::string_view Progress = "Progress", Running = "Opening", Ready = "Ready", Idle = "Idle",
                                  Waiting = "Waiting", Locked = "Locked", Claimed = "Claimed",
                                  Choice = "Choice", Rejected = "Rejected", Slot = "Slot";
}
namespace GachaObjectState = GachaSlotObjectState;

/// A place for a chest. It gathers keys until it is full; then the chest takes its time to open.
class GachaSlotDataObject : public DataObject {
  public:
    RECORD(GachaSlotDataObject)
    // Sent when a chest is claimed.
    static constexpr std::string_view EVENT_SOURCE = "GachaSlotManager",
                                      CLAIMABLE_COUNT_CHANGED = "EVENT_CLAIMABLE_GACHA_COUNT_CHANGED";

    std::string id;
    std::string playerId;
    std::string state;  ///< "gatheringKeys" or "timerRunning"
    int keys = 0;
    std::string gacha;
    int rank = 0;
    // Milliseconds since 1970.
    int64_t endTime = 0;
    int64_t lastOpened = 0;
    int maxProgression = 15;  ///< the keys of a full slot
    int slotNumber = 0;
    std::optional<int> customTimer;  ///< instead of the chest's own duration

    /// One of GachaSlotObjectState.
    std::string_view GetState() const;
    /// Rounded up.
    int SecondsLeftToEndTime() const;

    using Callbacks = Corbeline::RequestCallbacks;
    HttpC* StartTimer(const Callbacks& callbacks) const;
    /// For as many gems as the player was told.
    HttpC* SkipTimer(const Callbacks& callbacks, int gems) const;
    /// For a watched ad.
    HttpC* AdGachaReduceTimer(const Callbacks& callbacks, int timerReductionInMins) const;
    HttpC* Claim(const Callbacks& callbacks) const;
};

/// The player's chest slots.
class GachaSlotList : public DataObject {
  public:
    RECORD(GachaSlotList)
    std::vector<Ref<GachaSlotDataObject>> data;

    /// Calls back with an empty list when the answer can't be read.
    static HttpC* Get(Corbeline::RecordCallback<GachaSlotList> ok);
};

/// The chest slots after a change, and what the player has then.
class GachaSlotUpdateData : public DataObject {
  public:
    RECORD(GachaSlotUpdateData)
    std::vector<Ref<GachaSlotDataObject>> slots;
    Ref<PlayerResources> resources;
};

/// An opened chest.
class ClaimedGachaData : public DataObject {
  public:
    RECORD(ClaimedGachaData)
    std::string gachaId;
    int gachaRank = 0;  ///< shown on its badge
    std::string gachaRankIcon;
    std::vector<Ref<GenericItemData>> addedResources;
    std::vector<Ref<ItemConversionInfo>> conversionInfos;
};

/// What the player has after chests were opened.
class ClaimedPlayerGachaData : public DataObject {
  public:
    RECORD(ClaimedPlayerGachaData)
    Ref<PlayerData> player;
    Ref<PlayerResources> resources;
    std::vector<Ref<ClaimedGachaData>> claimedGachas;  ///< as they are shown
    PurchasableItem dailyGacha;
    PurchasableItem nextSequenceOffer;  ///< when the claimed one has a successor
};

/// The same for a chest out of a slot.
class ClaimedGachaSlotData : public ClaimedPlayerGachaData {
  public:
    RECORD(ClaimedGachaSlotData)
    Ref<GachaSlotDataObject> gachaSlot;
};

}  // namespace Data
}  // namespace Brindlemark
