#include "battle/units/UnitDatabase.h"

#include "battle/abilities/Buff.h"
#include "battle/abilities/Effect.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/TomeEffects.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitGroupData.h"
#include "data/Abilities.h"
#include "data/Metagame.h"
#include "data/Units.h"

namespace Brindlemark {

namespace {

template <class T>
using Table = OrderedMap<std::string, Ref<T>>;

struct Registry {
    Table<const UnitData> units;
    Table<const UnitGroupData> groups;
    Table<const BuffData> buffs;
    Table<Effect> effectClasses;
    Table<Projectile> projectileClasses;
    OrderedMap<std::string, std::vector<std::string>> spawnerGroups;
};

Registry& All() {
    static Registry registry;
    return registry;
}

template <class T>
T* Get(const Table<T>& table, std::string_view name) {
    const Ref<T>* definition = table.Find(name);
    return definition ? definition->Get() : nullptr;
}

template <class T>
std::vector<T*> List(const Table<T>& table) {
    std::vector<T*> list;
    for (const auto& item : table)
        list.push_back(item.value);
    return list;
}

void MakeDefinitions(const Data::MetaDataObject& meta) {
    for (const auto& group : meta.groups)
        if (!group->name.empty()) UnitDatabase::AddUnitGroupData(New<UnitGroupData>(*group));
    for (const auto& unit : meta.units)
        if (!unit->name.empty()) UnitDatabase::AddUnitData(New<UnitData>(*unit));
    for (const auto& buff : meta.buffs)
        if (!buff->name.empty()) All().buffs.Set(buff->name, New<BuffData>(buff));
    for (const auto& tome : meta.tomes)
        if (tome->isLive) ParsedTomeEffectsTable::AddTome(*tome);
}

}  // namespace

void UnitDatabase::Initialize() {
    s_added.Remove(&MakeDefinitions);
    s_added.Add(&MakeDefinitions);
}

void UnitDatabase::Shutdown() {
    s_added.Remove(&MakeDefinitions);
    All() = {};
    ParsedTomeEffectsTable::Shutdown();
    UnitGraphics::Shutdown();
}

void UnitDatabase::AddUnitData(UnitData* unit) {
    All().units.Set(unit->name, unit);
}

void UnitDatabase::AddUnitGroupData(UnitGroupData* group) {
    All().groups.Set(group->name, group);
}

const UnitData* UnitDatabase::GetUnit(std::string_view name) {
    return Get(All().units, name);
}

std::vector<const UnitData*> UnitDatabase::GetUnits() {
    return List(All().units);
}

const UnitGroupData* UnitDatabase::GetUnitGroup(std::string_view name) {
    return Get(All().groups, name);
}

std::vector<const UnitGroupData*> UnitDatabase::GetUnitGroups() {
    return List(All().groups);
}

const BuffData* UnitDatabase::GetBuff(std::string_view name) {
    return Get(All().buffs, name);
}

void UnitDatabase::AddEffectClass(Effect* effect) {
    All().effectClasses.Set(effect->m_name, effect);
}

Effect* UnitDatabase::GetEffectClass(std::string_view id) {
    const Effect* prototype = Get(All().effectClasses, id);
    return prototype ? prototype->GetCopy() : nullptr;
}

void UnitDatabase::AddProjectileClass(Projectile* projectile) {
    All().projectileClasses.Set(projectile->m_name, projectile);
}

Projectile* UnitDatabase::GetProjectileClass(std::string_view name) {
    const Projectile* prototype = Get(All().projectileClasses, name);
    return prototype ? prototype->GetCopy() : nullptr;
}

bool UnitDatabase::MakesAbilityAoE(std::string_view effectType) {
    constexpr std::string_view kTypes[] = {"TargetConeEffect", "TargetCircleEffect", "TargetRandomInsideCircle",
                                           "TargetRectEffect", "ApplyPersistentBuff"};
    return std::ranges::find(kTypes, effectType) != std::end(kTypes);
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
        std::erase_if(groups,
                      [&](const UnitGroupData* group) { return !group->isLive || group->HasTag(tagToIgnore); });
    return groups;
}

void UnitDatabase::RemoveAllExceptDefaultPoolUnitsFromList(std::vector<const UnitGroupData*>& groups) {
    std::erase_if(groups, [](const UnitGroupData* group) {
        return std::ranges::find(group->customPool, "default_pool") == group->customPool.end();
    });
}

const UnitGroupData* UnitDatabase::GetSkinOwnerGroup(std::string_view skinId) {
    for (const UnitGroupData* group : GetUnitGroups()) {
        const UnitData* unit = GetUnit(group->unitName);
        if (unit && (unit->defaultSkinId == skinId || std::ranges::find(unit->skinIds, skinId) != unit->skinIds.end()))
            return group;
    }
    return nullptr;
}

}  // namespace Brindlemark
