/*
 * Resolves what a player's units and tomes refer to and puts them in order. A unit stores its
 * skills by slot, and its group's definition decides how many slots count, so the list methods go
 * through GetSkillsAsList. Comparisons of tomes end in TomeDataObject::Compare, which gives the
 * two kinds of tome records the same order.
 */
#include "data/Inventory.h"

#include <algorithm>

#include "data/Clan.h"
#include "data/Definitions.h"
#include "data/Members.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(InventorySkill, DataObject, tomeId, skillLevel)
RECORD_MEMBERS(InventoryUnit, DataObject, groupName, inventoryId, unitLevel, attachedSkills)
RECORD_MEMBERS(InventoryTome, DataObject, tomeId, amount)
RECORD_MEMBERS(InventoryRune, DataObject, runeId, amount)
RECORD_MEMBERS(InventoryTitle, DataObject, name, upgradeLevel)
RECORD_MEMBERS(PlayerInventoryItem, Corbeline::PlayerInventoryItem, skillTome1, skillTome2, skillTome3,
               skillTome4)
RECORD_MEMBERS(ItemDataObject, Corbeline::VersionedDataObject, name, category, rarity, maxAmount, rank,
               displayOrder, skillTome1, skillTome2, skillTome3, isLive)
RECORD_MEMBERS(InventoryConfigDataObject, DataObject, teamPrices, bronzeBaseCost, silverBaseCost,
               goldBaseCost, nameChangeGemPrice, fragmentSellPrices, NotWritten(upgradeCosts), maxGoldPile,
               maxBonusRP, maxMana, brpTickRate, gpTickRate, maxAutoRollPool, maxAutoRollResourceAmount,
               autoRollTickRate, initialAutoRollPool, maxPremiumRationAmount, reviewRewardCurrency,
               reviewRewardAmount, goldPoolSize)

// --- Units

std::map<int, Ref<InventorySkill>> InventoryUnit::Skills() const {
    // Takes over what is stored, including slots beyond those of the group, and needs no
    // definition, unlike GetSkillsAsList.
    std::map<int, Ref<InventorySkill>> skills;
    for (const auto& [slot, skill] : attachedSkills)
        skills[slot] = skill;
    return skills;
}

UnitGroupDataObject* InventoryUnit::GroupData() const {
    return Definitions::GetUnitGroup(groupName);
}

// Goes from groupName to the group and from its unitName to the unit; a gap at either step gives
// null.
UnitDataObject* InventoryUnit::UnitData() const {
    const UnitGroupDataObject* group = GroupData();
    return group ? Definitions::GetUnit(group->unitName) : nullptr;
}

std::vector<InventorySkill*> InventoryUnit::GetSkillsAsList() const {
    const UnitGroupDataObject* group = GroupData();
    std::vector<InventorySkill*> skills;
    // An unknown group gives an empty list. With three slots and skills in 0, 2 and 5, the list is
    // skill, null, skill, and slot 5 is left out.
    for (int slot = 0; group && slot < group->NumberOfValidSkillSlots(); ++slot) {
        const Ref<InventorySkill>* skill = attachedSkills.Find(slot);
        // Find gives null for a slot without an entry, and an entry can itself be empty; both end
        // up as null in the list.
        skills.push_back(skill ? skill->Get() : nullptr);
    }
    return skills;
}

std::vector<SkillAttachedToSlot> InventoryUnit::GetSkillsAsListWithTomeSlotNumbers() const {
    std::vector<SkillAttachedToSlot> attached;
    int slot = 0;
    for (const InventorySkill* skill : GetSkillsAsList()) {
        if (skill) attached.push_back({skill->tomeId, skill->skillLevel, slot});
        // Counts empty slots too, so that slotID stays the real slot: skills in 0 and 2 get 0 and
        // 2, not 0 and 1.
        ++slot;
    }
    return attached;
}

bool InventoryUnit::HasParticularPowerstoneEquiped(std::string_view tomeId) const {
    return std::ranges::any_of(GetSkillsAsList(),
                               [&](const InventorySkill* skill) { return skill && skill->tomeId == tomeId; });
}

// Levels start at 0, so 1 is added to make a fresh skill count more than an empty slot: levels 0
// and 2 give 1 + 3 = 4. Slots beyond the group's count as well, since this reads attachedSkills
// directly.
static int SumOfSkillLevels(const InventoryUnit& unit) {
    int sum = 0;
    for (const auto& [slot, skill] : unit.attachedSkills)
        sum += skill ? skill->skillLevel + 1 : 0;
    return sum;
}

int InventoryUnit::CompareTo(const InventoryUnit& other) const {
    if (unitLevel != other.unitLevel) return unitLevel > other.unitLevel ? -1 : 1;
    // Use just the sign. Sums of 4 here and 6 there give 2, so the other unit comes first.
    return SumOfSkillLevels(other) - SumOfSkillLevels(*this);
}

// --- Tomes

int InventoryTome::CompareTo(const InventoryTome& other) const {
    return TomeDataObject::Compare(tomeId, amount, other.tomeId, other.amount);
}

ComparisonResult InventoryTome::CompareTwoInventoryTomes(const InventoryTome* a, const InventoryTome* b) {
    const bool isKnownA = a && Definitions::FindTome(a->tomeId),
               isKnownB = b && Definitions::FindTome(b->tomeId);
    // Settles null and undefined tomes first, so the dereferences below are reached only with two
    // known ones.
    if (!isKnownA || !isKnownB)
        return isKnownA   ? ComparisonResult::LESS
               : isKnownB ? ComparisonResult::MORE
                          : ComparisonResult::EQUAL;
    const int order = a->CompareTo(*b);
    // Turns the sign round: a tome that CompareTo puts first is MORE here.
    return order < 0 ? ComparisonResult::MORE : order > 0 ? ComparisonResult::LESS : ComparisonResult::EQUAL;
}

int PlayerInventoryItem::CompareTo(const PlayerInventoryItem& other) const {
    // The name serves as the tome's identifier, and the category isn't checked, so the caller must
    // pass tomes.
    return TomeDataObject::Compare(name, amount, other.name, other.amount);
}

}  // namespace Brindlemark::Data
