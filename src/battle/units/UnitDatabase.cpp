#include "battle/units/UnitDatabase.h"

#include <algorithm>

#include "battle/abilities/Buff.h"
#include "battle/abilities/Effect.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/TomeEffects.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitGroupData.h"
#include "common/UnitAssets.h"
#include "data/Abilities.h"
#include "data/DefinitionTable.h"
#include "data/Inventory.h"
#include "data/Metagame.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "framework/Debug.h"

namespace Brindlemark {

namespace {

struct Registry {
    DefinitionTable<const UnitData> units;
    DefinitionTable<const UnitGroupData> groups;
    DefinitionTable<const BuffData> buffs;
    DefinitionTable<Effect> effectClasses;
    DefinitionTable<Projectile> projectileClasses;
    OrderedMap<std::string, std::vector<std::string>> spawnerGroups;
};

Registry& All() {
    static Registry registry;
    return registry;
}

void AddGroup(const Data::UnitGroupDataObject& record) {
    if (record.name.empty()) return;
    if (All().units.Find(record.unitName)) return All().groups.Set(record.name, New<UnitGroupData>(record));
    Debug::LogWarning("Unit group " + record.name + " is left out: unknown unit " + record.unitName);
}

void AddDefinitionsOf(const Data::MetaDataObject& meta) {
    for (const Ref<Data::UnitDataObject>& unit : meta.units) {
        if (!unit->name.empty()) All().units.Set(unit->name, New<UnitData>(*unit));
    }
    for (const Ref<Data::UnitGroupDataObject>& group : meta.groups)
        AddGroup(*group);
    for (const Ref<Data::BuffDataObject>& buff : meta.buffs) {
        if (!buff->name.empty()) All().buffs.Set(buff->name, New<BuffData>(buff));
    }
    for (const Ref<Data::TomeDataObject>& tome : meta.tomes) {
        if (tome->isLive) ParsedTomeEffectsTable::AddTome(*tome);
    }
}

}  // namespace

void UnitDatabase::Initialize() {
    s_added.Add(&AddDefinitionsOf);
}

void UnitDatabase::Shutdown() {
    s_added.Remove(&AddDefinitionsOf);
    All() = {};
    ParsedTomeEffectsTable::Shutdown();
    UnitGraphics::Shutdown();
    Definitions::Shutdown();
}

const UnitData* UnitDatabase::GetUnit(std::string_view name) {
    return All().units.Find(name);
}

std::vector<const UnitData*> UnitDatabase::GetUnits() {
    return All().units.List();
}

const UnitGroupData* UnitDatabase::GetUnitGroup(std::string_view name) {
    return All().groups.Find(name);
}

std::vector<const UnitGroupData*> UnitDatabase::GetUnitGroups() {
    return All().groups.List();
}

const BuffData* UnitDatabase::GetBuff(std::string_view name) {
    return All().buffs.Find(name);
}

std::array<Data::TomeDataObject*, 4> UnitDatabase::GetTomeDataObjectsFromTomeIdentifiers(
    std::map<int, Ref<Data::InventorySkill>>& skills) {
    std::erase_if(skills, [](const auto& skill) { return !skill.second; });
    std::array<Data::TomeDataObject*, 4> tomes{};
    for (const auto& [slot, skill] : skills) {
        if (slot >= 0 && slot < static_cast<int>(tomes.size()))
            tomes[static_cast<size_t>(slot)] = FindTome(skill->tomeId);
    }
    return tomes;
}

void UnitDatabase::AddEffectClass(Effect* effect) {
    All().effectClasses.Set(effect->m_name, effect);
}

Effect* UnitDatabase::GetEffectClass(std::string_view id) {
    const Effect* prototype = All().effectClasses.Find(id);
    return prototype ? prototype->GetCopy() : nullptr;
}

void UnitDatabase::AddProjectileClass(Projectile* projectile) {
    All().projectileClasses.Set(projectile->m_name, projectile);
}

Projectile* UnitDatabase::GetProjectileClass(std::string_view name) {
    const Projectile* prototype = All().projectileClasses.Find(name);
    return prototype ? prototype->GetCopy() : nullptr;
}

bool UnitDatabase::MakesAbilityAoE(std::string_view effectType) {
    constexpr std::string_view kTypes[] = {"TargetConeEffect", "TargetCircleEffect",
                                           "TargetRandomInsideCircle", "TargetRectEffect",
                                           "ApplyPersistentBuff"};
    return std::ranges::count(kTypes, effectType) > 0;
}

void UnitDatabase::AddSpawnerUnitGroups(const std::string& spawner, std::vector<std::string> groups) {
    All().spawnerGroups.Set(spawner, std::move(groups));
}

const std::vector<std::string>* UnitDatabase::GetSpawnerUnitGroups(std::string_view spawner) {
    return All().spawnerGroups.Find(spawner);
}

void UnitDatabase::ClearSpawnerUnitGroups() {
    All().spawnerGroups.Clear();
}

std::vector<const UnitGroupData*> UnitDatabase::GetUnitGroupsInRank(int rank, std::string_view tagToIgnore) {
    std::vector<const UnitGroupData*> groups = GetUnitGroups();
    std::erase_if(groups, [&](const UnitGroupData* group) {
        return group->unlockRank != rank || (!tagToIgnore.empty() && group->HasTag(tagToIgnore));
    });
    return groups;
}

std::vector<const UnitGroupData*> UnitDatabase::GetUnitGroupsUnlockedUntilRank(int rank) {
    std::vector<const UnitGroupData*> groups;
    for (; rank >= 0; --rank) {
        const std::vector<const UnitGroupData*> ofRank = GetUnitGroupsInRank(rank);
        groups.insert(groups.end(), ofRank.begin(), ofRank.end());
    }
    return groups;
}

std::vector<const UnitGroupData*> UnitDatabase::GetAllUnitGroupMetaDatas(std::string_view tagToIgnore) {
    std::vector<const UnitGroupData*> groups = GetUnitGroups();
    if (!tagToIgnore.empty())
        std::erase_if(
            groups, [&](const UnitGroupData* group) { return !group->isLive || group->HasTag(tagToIgnore); });
    return groups;
}

void UnitDatabase::RemoveAllExceptDefaultPoolUnitsFromList(std::vector<const UnitGroupData*>& groups) {
    std::erase_if(groups, [](const UnitGroupData* group) {
        return std::ranges::count(group->customPool, "default_pool") == 0;
    });
}

const UnitGroupData* UnitDatabase::GetSkinOwnerGroup(std::string_view skinId) {
    for (const UnitGroupData* group : GetUnitGroups()) {
        const UnitData* unit = GetUnit(group->unitName);
        if (unit && (unit->defaultSkinId == skinId || std::ranges::count(unit->skinIds, skinId)))
            return group;
    }
    return nullptr;
}

void UnitDatabase::RemoveRigAtlasDatas(const std::set<std::string>& skinAssets) {
    for (std::string_view asset : skinAssets) {
        if (!UnitAssets::s_containsBundle(asset)) asset = asset.substr(0, asset.find('-'));
        RemoveRuntimeRigAtlasData(asset);
        ClearAnimationData(asset);
    }
}

}  // namespace Brindlemark
