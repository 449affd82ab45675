/*
 * Gives the chest and reward records their behaviour: an item's rarity, a reward as one currency,
 * the fragments that a draw brings and the state of a chest slot. Rarities come from Definitions
 * by category and name, and a name without a definition falls back to bronze. Fragment counts
 * combine the chest's own factor with one that the caller supplies by rarity. Slot states are
 * worked out from keys, end time and the server's clock when asked for, so nothing has to update a
 * slot when its timer ends.
 */
#include "data/Gacha.h"

#include <algorithm>
#include <cmath>

#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "framework/ServerTime.h"

namespace Corbeline {

RECORD_MEMBERS(GachaDataObject, DataObject, name, rank)

}  // namespace Corbeline

namespace Brindlemark {

RECORD_MEMBERS(GenericItemData, Corbeline::DataObject, name, category, rarity, amount, upgradeLevel,
               rankScaling)
RECORD_MEMBERS(ItemConversionInfo, Corbeline::DataObject, item, itemType, convertedAmount, currency)

GenericItemData::GenericItemData(std::string category_, std::string name_, int upgradeLevel_, int amount_)
    : name(std::move(name_)), category(std::move(category_)), amount(amount_), upgradeLevel(upgradeLevel_) {
    // Needs name, category and upgradeLevel, which the initialisers have set by now. The result is
    // a snapshot: whoever changes one of them later has to call InitializeRarity again.
    InitializeRarity();
}

std::string GenericItemData::GetItemRarity(std::string_view category, std::string_view name,
                                           int upgradeLevel) {
    const std::string common(ItemKinds::BRONZE);
    // The pointer to member lets one lambda serve definitions that name the field differently,
    // such as rarity, runeRarity and skinRarity. A null definition gives bronze instead of being
    // dereferenced.
    const auto rarityOf = [&](const auto* definition, auto member) {
        return definition ? definition->*member : common;
    };
    // Fragments carry the name of their unit group, so they share its rarity.
    if (category == ItemKinds::UNIT || category == ItemKinds::UNIT_FRAGMENT)
        return rarityOf(Definitions::GetUnitGroup(name), &Data::UnitGroupDataObject::rarity);
    if (category == ItemKinds::TOME)
        return rarityOf(Definitions::GetTome(name), &Data::TomeDataObject::rarity);
    if (category == ItemKinds::ARTIFACT)
        return rarityOf(Definitions::GetArtifactItemMetaData(name), &Artifacts::ArtifactItemMetaData::rarity);
    if (category == ItemKinds::RUNE)
        return rarityOf(Definitions::GetRunesMetaData(name), &Data::RunesDataObject::runeRarity);
    if (category == ItemKinds::SKIN)
        return rarityOf(Definitions::GetSkin(name), &Data::SkinDataObject::skinRarity);
    if (category == ItemKinds::PORTRAIT)
        return rarityOf(Definitions::GetPortrait(name), &Data::PortraitDataObject::rarity);
    if (category == ItemKinds::BRINDLEMARK)
        return rarityOf(Definitions::GetBattlefield(name), &Data::BattleFieldDataObject::rarity);
    // Titles have no lookup by name. Level 2 is silver and level 3 gold; other levels fall through
    // to bronze.
    if (category == ItemKinds::TITLE && upgradeLevel == 2) return std::string(ItemKinds::SILVER);
    if (category == ItemKinds::TITLE && upgradeLevel == 3) return std::string(ItemKinds::GOLD);
    return common;
}

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(BasicResource, DataObject, category, name, amount, gachaId)
RECORD_MEMBERS(ResourceReward, DataObject, eternite, bonusRP, autoRolls, gems, coins)
RECORD_MEMBERS(GachaEntryDataObject, DataObject, category, name, amount, chanceToAppear, rareChance,
               mythicChance, cosmeticPool)
RECORD_MEMBERS(GachaConfigDataObject, DataObject, name, spriteAssetName, spineSkinName, spinePrefabOverride,
               fragmentMultiplier, timerDuration, multiplier, customPool, doNotScaleShards,
               shopGachaMinimumMultiplierRank, gachaEntries, cosmeticLootPool)
RECORD_MEMBERS(GlobalGachaConfigDataObject, DataObject, genericRarityProbabilities,
               shopGachaMinimumMultiplierRank)
RECORD_MEMBERS(GachaSlotDataObject, DataObject, id, playerId, state, keys, gacha, rank, endTime, lastOpened,
               maxProgression, slotNumber, customTimer)
RECORD_MEMBERS(GachaSlotList, DataObject, data)
RECORD_MEMBERS(GachaSlotUpdateData, DataObject, slots, resources)
RECORD_MEMBERS(ClaimedGachaData, DataObject, gachaId, gachaRank, gachaRankIcon, addedResources,
               conversionInfos)
RECORD_MEMBERS(ClaimedPlayerGachaData, DataObject, player, resources, claimedGachas, dailyGacha,
               nextSequenceOffer)
RECORD_MEMBERS(ClaimedGachaSlotData, ClaimedPlayerGachaData, gachaSlot)

BasicResource::BasicResource(std::string category_, std::string name_, int amount_, std::string gachaId_)
    : category(std::move(category_)),
      name(std::move(name_)),
      amount(gachaId_.empty() ? amount_ : 1),
      gachaId(std::move(gachaId_)) {}

// The first call fixes the answer, so later changes to the five amounts don't show in it. With no
// coins, 50 gems and 3 auto-rolls it gives 50 gems, and the auto-rolls are not in it.
BasicResource* ResourceReward::GetRewardAsBasicResource() {
    if (m_basicResource) return m_basicResource;
    // The order is the precedence: moving a line changes which currency stands for a mixed reward.
    const std::pair<std::string_view, int> rewards[] = {{PlayerResources::RESOURCE_GOLD, coins},
                                                        {PlayerResources::RESOURCE_GEM, gems},
                                                        {PlayerResources::RESOURCE_AUTOROLLS, autoRolls},
                                                        {PlayerResources::RESOURCE_BONUSRP, bonusRP},
                                                        {PlayerResources::RESOURCE_ETERNITE, eternite}};
    // Made before the search, so that a reward without a positive amount still gives an object,
    // with an empty name and amount 0, and not null.
    m_basicResource = New<BasicResource>("resource", "", 0);
    for (const auto& [name, amount] : rewards) {
        if (amount < 1) continue;
        m_basicResource->name = name;
        m_basicResource->amount = amount;
        break;
    }
    return m_basicResource;
}

// --- Kinds of chests

int GachaConfigDataObject::FragmentsIn(const GachaEntryDataObject& entry, std::string_view ofUnit,
                                       const std::function<int(std::string_view rarity)>& multiplier) const {
    // An amount of 20 stays 20 with a factor of 0 or 1 and becomes 60 with 3.
    const int amount = entry.amount * std::max(fragmentMultiplier, 1);  // chests without one have 0
    if (doNotScaleShards) return amount;
    // The rarity of a named unit goes before the entry's chances. Otherwise a chance of exactly
    // 100 is needed: a rareChance of 99 still counts as bronze. Silver is tested first, so it wins
    // if both chances are 100.
    return amount * multiplier(!ofUnit.empty()              ? ofUnit
                               : entry.IsGuaranteedRare()   ? ItemKinds::SILVER
                               : entry.IsGuaranteedMythic() ? ItemKinds::GOLD
                                                            : ItemKinds::BRONZE);
}

// Stops at the first entry that fails the condition. Entries are dereferenced directly, so the
// list must hold no null ones.
static bool HoldsForAll(const std::vector<Ref<GachaEntryDataObject>>& entries,
                        bool (GachaEntryDataObject::*condition)() const) {
    return std::ranges::all_of(entries, [&](const auto& entry) { return ((*entry).*condition)(); });
}

// One entry with a rareChance of 30 makes this false, and the two checks below as well, so a false
// answer here doesn't mean that the chest is rare or mythic.
bool GachaConfigDataObject::AllEntriesGuaranteedCommon() const {
    return HoldsForAll(gachaEntries, &GachaEntryDataObject::IsGuaranteedCommon);
}

bool GachaConfigDataObject::AllEntriesGuaranteedRare() const {
    return HoldsForAll(gachaEntries, &GachaEntryDataObject::IsGuaranteedRare);
}

bool GachaConfigDataObject::AllEntriesGuaranteedMythic() const {
    return HoldsForAll(gachaEntries, &GachaEntryDataObject::IsGuaranteedMythic);
}

// A second call replaces the item of the first. The flag is set along with it, since a
// default-made item can't be told from a real one by its presence.
void GachaConfigDataWithPurchasableItemData::AddPurchasableItem(PurchasableItem item) {
    m_purchasableItem = std::move(item);
    m_includesPurchasableItem = true;
}

// --- Chest slots

std::string_view GachaSlotDataObject::GetState() const {
    // With the default of 15, 15 keys or more give Idle, while 14 fall through to Progress.
    if (state == "gatheringKeys" && keys >= maxProgression) return GachaSlotObjectState::Idle;
    if (state != "timerRunning") return GachaSlotObjectState::Progress;
    // One millisecond left rounds up to a second and is still Running; Ready starts when the end
    // time is reached.
    return SecondsLeftToEndTime() < 1 ? GachaSlotObjectState::Ready : GachaSlotObjectState::Running;
}

int GachaSlotDataObject::SecondsLeftToEndTime() const {
    // The division is done in double because whole numbers would drop the remainder: 1500 ms give
    // 2 seconds, not 1. After the end the result is zero or negative, -2 for -2500 ms.
    return TruncToInt32(std::ceil(static_cast<double>(endTime - Corbeline::ServerTime::Epoch()) / 1000));
}

}  // namespace Brindlemark::Data
