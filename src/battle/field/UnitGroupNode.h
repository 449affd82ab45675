#pragma once

#include <map>

#include "level/GraphElement.h"

namespace Brindlemark {

class BrindlemarkLevel;
class UnitGroup;
class UnitGroupData;
class UnitGroupLevelInfo;
namespace Data {
class InventorySkill;
}  // namespace Data

/// One unit group of an army: where it stands, its level, its skills and whose it is.
class UnitGroupNode final : public GraphNode {
  public:
    TYPE_NAME(Brindlemark.UnitGroupNode)
    using Skills = std::map<int, Ref<Data::InventorySkill>>;
    static constexpr const char* kName = "UnitGroup";
    /// The owner of groups that a kind of battle adds.
    static constexpr const char* kExtraUnit = "EXTRA_UNIT";

    void Construct(const UnitGroupData* groupData, Vector3 pos, int upgradeLevel, std::string inventoryID,
                   const Skills& skills, std::string ownerId);

    Ref<UnitGroupLevelInfo> GetAsLevelInfo() const;
    void SetSkillStatus(const Skills& skills);
    /// Right after an upgrade, when all of its skills count as new.
    void SetFreshNewSkillStatus(const Skills& skills);
    /// A boosted level of -1 stays. Nothing happens when nothing changes, unless it is forced.
    void SetUpgradeLevel(int upgradeLevel, int boostedLevel, bool upgradeEffects, bool forceUpg,
                         bool onlyRedrawPlaque, bool ableToUpgrade);
    void SetCollision(bool status);
    /// What stands on the field for it.
    UnitGroup* GetUnitGroup() const;

    void Store(StoredKeys& keys) override;
    void Assemble() override;
    void Clear(bool isReset) override;

    Ref<const UnitGroupData> m_groupData;
    int m_formationSeed = 0;  ///< below 0 when the group is rotated
    std::string m_spawnerId;
    int m_upgradeLevel = 0;
    int m_boostedUpgradeLevel = 0;
    std::string m_inventoryId;
    std::string m_ownerId;
    std::string m_groupName;
    bool m_enemy = false;
    bool m_rotated = false;
    Skills m_skillsOnUnitGroup;

  protected:
    void Unlink() override;

  private:
    void SetClasses();

    Ref<BrindlemarkLevel> m_level;  // that it is listed in
};

}  // namespace Brindlemark
