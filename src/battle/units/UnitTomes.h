#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "battle/units/ITomeEffect.h"

namespace Brindlemark {

class UnitGroup;
struct StackedTomeEffectDataObjects;
namespace Data {
class InventorySkill;
}

/// What the tomes that a unit's group has learned do to it, by the time when they do it. Those that come
/// again and again are in UnitState, since each tick asks for them.
class UnitTomes {
  public:
    explicit UnitTomes(Unit& unit) : m_unit(unit) {}

    void InitializeTomesForBattle(UnitGroup* parentUnitGroup);
    /// Adds tomes during a battle.
    std::vector<EffectEntry> InitializeGRBTomes(const std::map<int, Ref<Data::InventorySkill>>& skills);
    void UpdateCooldownTomes();
    void ActivateAfterAttackTomeAbilities(std::optional<float> damageDealt);
    void ActivateAfterDamage();
    void Clear();

    std::vector<Ref<ITomeEffect>> m_preMatchStartEffects, m_onMatchStartEffects;

  private:
    void AddEffectToActivationTables(const std::string& activationType, ITomeEffect* effect,
                                     const StackedTomeEffectDataObjects& entry);

    Unit& m_unit;
    std::vector<Ref<ITomeEffect>> m_afterAttackEffects, m_afterDamageEffects;
};

}  // namespace Brindlemark
