#pragma once

#include "meta/army/ArmyScreen.h"

namespace Brindlemark {

class SkillEditState;
class UICRadialProgresser;

/// Asks before a skill is lost: for another one, or for nothing.
class SkillReplaceState final : public ArmyDialogState {
  public:
    TYPE_NAME(SkillReplaceState)
    /// Without a new tome the slot will be empty.
    void Construct(SkillEditState& above, Data::InventoryUnit* unit, int slot, const std::string& newTome);
    void Enter() override;

  private:
    void AddReplacement();
    void AddRemoval();
    void Confirmed();

    Link<SkillEditState> m_skills{Self()};
    Link<Data::InventoryUnit> m_unit{Self()};
    int m_slot = 0;
    std::string m_old, m_new;
    /// Fills while the player holds the button that destroys the skill.
    Handle<UICRadialProgresser> m_ring;
};

}  // namespace Brindlemark
