/*
 * Lists the members of the level and army records and changes armies in place. Elixirs and
 * artifacts are handled by slot, skins by unit, and two methods drop equipment that the player's
 * inventory no longer backs. Both overloads of PassValueToPointer share PassArmy and then add what
 * their kind of source brings. Units and skins are looked up in Definitions, and the rules for
 * artifact slots come from GameConfig, whose slot configuration must be set before equipped
 * artifacts are updated.
 */
#include "data/Level.h"

#include <algorithm>
#include <set>

#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Members.h"
#include "data/Units.h"

namespace Corbeline {

// The numbers 1, 2, 4 and 5 are taken here; Brindlemark's LevelMeta, which derives from this
// class, uses 6 and 9 to 13. None occurs twice along the chain.
RECORD_MEMBERS(LevelMeta, VersionedDataObject, Ordered<1>(id), Ordered<2>(playerId), Ordered<4>(timeStamp),
               Ordered<5>(storageKey))
RECORD_MEMBERS(LevelData, LevelMeta, data)
RECORD_MEMBERS(LevelList, DataObject, data)
RECORD_MEMBERS(NodeRoute, DataObject, nodeId, distance)
RECORD_MEMBERS(ProgressionNode, VersionedDataObject, id, playerId, timeStamp, neighbors, data)

}  // namespace Corbeline

namespace Brindlemark {

RECORD_MEMBERS(UnitGroupLevelInfo, Corbeline::DataObject, positionX, positionY, unitType, unitLevel,
               formationSeed, inventoryId)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(LevelConsumableSlot, DataObject, elixirId, slot)
RECORD_MEMBERS(UnitSkill, DataObject, unitId, skillId, slot)
RECORD_MEMBERS(BossEncounterUnitGroupLevelInfo, DataObject, levelInfo, starRating)
RECORD_MEMBERS(LevelMeta, Corbeline::LevelMeta, Ordered<9>(slide), Ordered<10>(skins),
               Ordered<12>(unitGroupsOnSlide), Ordered<11>(flags), Ordered<13>(artifacts), elixirs, commander,
               skills, metricsId, Ordered<6>(armyPower))
RECORD_MEMBERS(LevelData, LevelMeta, data)
RECORD_MEMBERS(SkirmishLevelData, LevelData, rank)
RECORD_MEMBERS(PremadeLevelData, DataObject, _id, rank, region, chapter, number, index, mmr, level)
RECORD_MEMBERS(RaidBossCreationData, DataObject, name, slide, skins, unitGroupsOnSlide)
RECORD_MEMBERS(LevelListUpdateData, DataObject, activeArmy, levels, ftueStep)
RECORD_MEMBERS(LevelUpdateDataSkirmish, DataObject, eventLevels)
RECORD_MEMBERS(EventLevelUpdateData, DataObject, activeArmy, eventLevels, ftueStep)
RECORD_MEMBERS(FirstMatchMeta, DataObject, levelA, levelB)

LevelData* LevelMeta::ToLevelData() const {
    auto* level = New<LevelData>();
    // Assigning through the base reference copies the whole LevelMeta part, including power,
    // metricsId and raid groups, and leaves the new record's data untouched.
    static_cast<LevelMeta&>(*level) = *this;
    level->flags = nullptr;
    return level;
}

bool LevelMeta::IsValidLevelForBattle() const {
    // One group whose unit counts is enough. Groups or units that Definitions doesn't find are
    // passed over, and an army without groups gives false.
    return std::ranges::any_of(unitGroupsOnSlide, [](const UnitGroupLevelInfo* info) {
        const UnitGroupDataObject* group = Definitions::GetUnitGroup(info->unitType);
        const UnitDataObject* unit = group ? Definitions::GetUnit(group->unitName) : nullptr;
        return unit && unit->CountsTowardsWinCondition();
    });
}

// --- Elixirs

void LevelMeta::SetConsumableSlotContent(int slot, const std::string& consumableId) {
    bool isSet = false;
    for (LevelConsumableSlot* entry : elixirs) {
        // The loop goes on after a match, so if several entries share the slot, they all get the
        // same elixir. A new entry is added only when none matched.
        if (entry->slot != slot) continue;
        entry->elixirId = consumableId;
        isSet = true;
    }
    if (isSet) return;
    auto* entry = New<LevelConsumableSlot>();
    entry->slot = slot;
    entry->elixirId = consumableId;
    elixirs.emplace_back(entry);
}

void LevelMeta::RemoveConsumableSlotContent(int slot) {
    std::erase_if(elixirs, [&](const auto& entry) { return entry->slot == slot; });
}

bool LevelMeta::RemoveConsumablesWithZeroInInventoryLeft(const OrderedMap<std::string, int>& inventory) {
    // The number of erased entries becomes the answer: 0 is false, 2 is true.
    return std::erase_if(elixirs, [&](const auto& entry) {
        const int* left = inventory.Find(entry->elixirId);
        // An elixir that is missing from the inventory counts like one with an amount of 0.
        return !left || *left < 1;
    });
}

// --- Artifacts

using Artifacts::ArtifactInventoryItem;

void LevelMeta::SetArtifactSlotContent(int slot, const ArtifactInventoryItem* item) {
    const auto isInSlot = [slot](const Ref<ArtifactInventoryItem>& equipped) {
        return equipped->slot == slot;
    };
    if (!item) {
        std::erase_if(artifacts, isInSlot);
        return;
    }
    // Works on a copy, because the slot is written into it and the caller's item is const and must
    // keep its own.
    const Ref<ArtifactInventoryItem> equipped = New<ArtifactInventoryItem>(*item);
    equipped->slot = slot;
    // An occupied slot is overwritten where it stands in the list, so the order of the artifacts
    // stays; a free one is filled at the end.
    if (std::ranges::none_of(artifacts, isInSlot))
        artifacts.push_back(equipped);
    else
        std::ranges::replace_if(artifacts, isInSlot, equipped);
}

ArtifactInventoryItem* LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(const ArtifactList& artifacts,
                                                                           int index) {
    // The test comes before the decrement: with three artifacts the body sees 2, 1, 0, and with
    // none it isn't entered, so the unsigned index is never used after wrapping.
    for (size_t i = artifacts.size(); i-- > 0;) {
        if (artifacts[i]->slot == index) return artifacts[i];
    }
    return nullptr;
}

void LevelMeta::UpdateEquippedArtifactsToInventoryArtifacts(
    const OrderedMap<std::string, Ref<ArtifactInventoryItem>>& inventory, int playerRank) {
    // The predicate does two jobs: it refreshes each artifact that is still owned and answers
    // whether to take it out.
    std::erase_if(artifacts, [&](const auto& equipped) {
        const Ref<ArtifactInventoryItem>* owned = inventory.Find(equipped->artifactId);
        if (!owned) return true;
        // The assignment below overwrites the slot along with everything else, so it is saved here
        // and put back afterwards. Otherwise an artifact worn in slot 2 would take on whatever
        // slot the inventory's item has.
        const int slot = equipped->slot;
        *equipped = **owned;
        equipped->slot = slot;
        // Runs after the refresh, so the slot's rules judge the current values and not the old
        // ones.
        return !GameConfig::m_artifactSlotConfig->Accepts(slot, *equipped, playerRank);
    });
}

// --- Skins

SkinDataObject* LevelMeta::GetSelectedSkinForUnit(std::string_view unitName) const {
    const std::string* skin = skins->Find(unitName);
    // The default is only for units without a choice. For a chosen skin, the result of GetSkin is
    // passed on as it is, and callers have to reckon with null.
    return skin ? Definitions::GetSkin(*skin) : Definitions::GetDefaultSkinData(unitName);
}

std::vector<std::string> LevelMeta::GetUnitSkinAssetNames(const std::vector<std::string>& unitNames) {
    std::vector<std::string> assets;
    std::set<const SkinDataObject*> seen;  // units can call each other
    for (const std::string& unitName : unitNames) {
        const SkinDataObject* skin = GetSelectedSkinForUnit(unitName);
        // Follows the chain from a skin to the skin of the unit it calls. If A calls B and B calls
        // A, the second insertion of A's skin fails and ends the loop.
        while (skin && seen.insert(skin).second) {
            // Different skins can share an asset, which seen wouldn't notice, so the names are
            // checked too.
            if (std::ranges::count(assets, skin->assetName) == 0) assets.push_back(skin->assetName);
            const auto spawned = skin->GetSpawnedSkins();
            if (!spawned) break;
            // This changes the army: the called unit's own choice is replaced. The order of
            // unitNames therefore matters: if A calls B, a B listed after A is looked up with its
            // new skin, while a B listed before A has already added the asset of its old one.
            skins.Edit().Set(spawned->unit, spawned->skin);
            skin = Definitions::GetSkin(spawned->skin);
        }
    }
    return assets;
}

void LevelMeta::FilterSomeSkinsOffList() {
    // Null skins hold no choices to remove, and they stay null.
    if (skins.IsNull()) return;
    for (const char* unit : {"EarthelementalmediumUnit", "EarthelementalsmallUnit", "SkeletonUnit"})
        skins.Edit().Remove(unit);
}

// --- With content

LevelData* LevelData::CreateEmptyLevelData() {
    auto* level = New<LevelData>();
    level->version = "empty_level";
    level->flags = "";
    level->slide = "field_pineforest";
    level->unitGroupsOnSlide.Edit();
    return level;
}

// Copies member by member, unlike ToLevelData, so a new member of LevelMeta is passed on only if
// it is added here or in an overload below.
void LevelData::PassArmy(const LevelMeta& value) {
    slide = value.slide;
    skins = value.skins;
    version = value.version;
    id = value.id;
    playerId = value.playerId;
    timeStamp = value.timeStamp;
    storageKey = value.storageKey;
    unitGroupsOnSlide = value.unitGroupsOnSlide;
    flags = value.flags;
    skills = value.skills;
}

void LevelData::PassValueToPointer(const LevelData& value) {
    PassArmy(value);
    data = value.data;
}

// The declared type of the argument picks the overload: a LevelData passed as a LevelMeta
// reference lands here, and this record keeps the data it had.
void LevelData::PassValueToPointer(const LevelMeta& value) {
    PassArmy(value);
    artifacts = value.artifacts;
    elixirs = value.elixirs;
    commander = value.commander;
}

}  // namespace Brindlemark::Data
