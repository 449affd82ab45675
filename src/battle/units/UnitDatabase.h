#pragma once

#include <set>

#include "app/UnitGraphics.h"
#include "data/Definitions.h"

namespace Brindlemark {

class BuffData;
class Effect;
class Projectile;
class UnitData;
class UnitGroupData;

/// All definitions of units and of what they can do, with their graphics. Units already made keep their old
/// definition when a newer one comes.
class UnitDatabase : public UnitGraphics, public Definitions {
  public:
    /// From then on it makes its definitions of all that Definitions gets.
    static void Initialize();
    static void Shutdown();

    static void AddUnitData(UnitData* unit);
    static void AddUnitGroupData(UnitGroupData* group);
    static const UnitData* GetUnit(std::string_view name);
    static std::vector<const UnitData*> GetUnits();
    static const UnitGroupData* GetUnitGroup(std::string_view name);
    static std::vector<const UnitGroupData*> GetUnitGroups();
    static const BuffData* GetBuff(std::string_view name);

    // --- Prototypes. A Get gives a copy, or none.
    static void AddEffectClass(Effect* effect);
    static Effect* GetEffectClass(std::string_view id);
    static void AddProjectileClass(Projectile* projectile);
    static Projectile* GetProjectileClass(std::string_view name);
    /// An effect of that type makes an ability one that works on an area.
    static bool MakesAbilityAoE(std::string_view effectType);

    // --- Groups that a level's spawners may put on the field, by spawner.
    static void AddSpawnerUnitGroups(const std::string& spawner, std::vector<std::string> groups);
    static const std::vector<std::string>* GetSpawnerUnitGroups(std::string_view spawner);
    static void ClearSpawnerUnitGroups();

    // --- Unit groups by rank.
    /// Without those that have the tag, unless that is empty.
    static std::vector<const UnitGroupData*> GetUnitGroupsInRank(int rank, std::string_view tagToIgnore = {});
    /// From that rank down.
    static std::vector<const UnitGroupData*> GetUnitGroupsUnlockedUntilRank(int rank);
    /// With a tag to ignore, only live ones without it.
    static std::vector<const UnitGroupData*> GetAllUnitGroupMetaDatas(std::string_view tagToIgnore = {});
    static void RemoveAllExceptDefaultPoolUnitsFromList(std::vector<const UnitGroupData*>& groups);
    /// Whose units can wear the skin.
    static const UnitGroupData* GetSkinOwnerGroup(std::string_view skinId);
};

}  // namespace Brindlemark
