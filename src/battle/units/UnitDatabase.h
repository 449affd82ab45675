#pragma once

#include <array>
#include <map>
#include <set>

#include "common/UnitGraphics.h"
#include "data/Definitions.h"

namespace Brindlemark {

class BuffData;
class Effect;
class Projectile;
class UnitData;
class UnitGroupData;

namespace Data {
class InventorySkill;
}

/// All definitions of units and of what they can do, with their graphics. Units already made keep their old
/// definition when a newer one comes.
class UnitDatabase : public UnitGraphics, public Definitions {
  public:
    /// From then on there are units, groups and buffs of all records that Definitions gets. Groups whose unit
    /// isn't known are left out.
    static void Initialize();
    static void Shutdown();

    static const UnitData* GetUnit(std::string_view name);
    static std::vector<const UnitData*> GetUnits();
    static const UnitGroupData* GetUnitGroup(std::string_view name);
    static std::vector<const UnitGroupData*> GetUnitGroups();
    static const BuffData* GetBuff(std::string_view name);
    /// By skill slot, with none for an unknown tome. Takes empty skills out of the map.
    static std::array<Data::TomeDataObject*, 4> GetTomeDataObjectsFromTomeIdentifiers(
        std::map<int, Ref<Data::InventorySkill>>& skills);

    // --- Effects and projectiles are made of their definition once. A Get gives a copy of that, or none.
    static void AddEffectClass(Effect* effect);
    static Effect* GetEffectClass(std::string_view id);
    static void AddProjectileClass(Projectile* projectile);
    static Projectile* GetProjectileClass(std::string_view name);
    /// An ability or projectile with an effect of that type works on an area.
    static bool MakesAbilityAoE(std::string_view effectType);

    // --- Groups that a level's spawners may put on the field, by spawner.
    static void AddSpawnerUnitGroups(const std::string& spawner, std::vector<std::string> groups);
    static const std::vector<std::string>* GetSpawnerUnitGroups(std::string_view spawner);
    static void ClearSpawnerUnitGroups();

    // --- Unit groups for the screens.
    /// Those that a rank unlocks, without those that have the tag.
    static std::vector<const UnitGroupData*> GetUnitGroupsInRank(int rank, std::string_view tagToIgnore = {});
    /// From that rank down.
    static std::vector<const UnitGroupData*> GetUnitGroupsUnlockedUntilRank(int rank);
    /// With a tag to ignore, only live ones without it.
    static std::vector<const UnitGroupData*> GetAllUnitGroupMetaDatas(std::string_view tagToIgnore = {});
    static void RemoveAllExceptDefaultPoolUnitsFromList(std::vector<const UnitGroupData*>& groups);
    /// The first group whose units can wear the skin.
    static const UnitGroupData* GetSkinOwnerGroup(std::string_view skinId);

    /// Forgets what was made of the atlases of these skins, so that it is made anew of the packed sprites.
    static void RemoveRigAtlasDatas(const std::set<std::string>& skinAssets);
};

}  // namespace Brindlemark
