#pragma once

#include "data/Inventory.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/TomePicture.h"

namespace Brindlemark {

/// The sign of what fits into a skill slot, on a plate.
class UISkillTypeIcon final : public UICanvas {
  public:
    TYPE_NAME(UISkillTypeIcon)
    void Construct(UIComponent* parent, UnitGroupData::TOME_TYPE type);
};

/// A unit's skill slot, with the signs of what fits into it at its left. Its content stands on it.
class UISkillFrame final : public UICanvas {
  public:
    TYPE_NAME(UISkillFrame)
    void Construct(UIComponent* parent, const UnitGroupData& group, int slotIndex);
};

/// Stands in a slot until the unit has reached a level.
class UILockedSkill final : public UICanvas {
  public:
    TYPE_NAME(UILockedSkill)
    void Construct(UIComponent* parent, int level);
    /// The lock wiggles under a touch.
    void Rattle();
    /// It shakes, bursts, and the whole is gone. The callback comes then.
    void Break(Delegate<void()> then = {});

  private:
    void Open();
    Handle<UILock> m_lock;
    Dropped<Delegate<void()>> m_then{Self()};
};

/// Says over a picture that the thing is in use: "On the field".
class UIOnFieldIndicator final : public UICanvas {
  public:
    TYPE_NAME(UIOnFieldIndicator)
    void Construct(UIComponent* parent, bool onField, const std::string& textKey = "on_field");
    void ShowIndicator(bool animated);
    void HideIndicator();

  private:
    std::string m_text;
};

/// A skill as a small badge, or an empty one.
class UIMasterySkillSlotMiniIcon final : public UICanvas {
  public:
    TYPE_NAME(UIMasterySkillSlotMiniIcon)
    void Construct(UIComponent* parent, const Data::InventorySkill* skill);
};

/// One for each slot that the unit's group has.
class UIMasterySkillSlotMiniIconsPanel final : public UICanvas {
  public:
    TYPE_NAME(UIMasterySkillSlotMiniIconsPanel)
    void Construct(UIComponent* parent, const Data::InventoryUnit& unit);
};

/// A slot as a button, in the colours of what fits into it. Calls SKILL_SLOT_BUTTON_PRESSED with its number.
class UIMasteredUnitSkillSlotButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIMasteredUnitSkillSlotButton)
    static constexpr const char* SKILL_SLOT_BUTTON_PRESSED = "SKILL_SLOT_BUTTON_PRESSED";
    void Construct(UIComponent* parent, int index, const std::vector<UnitGroupData::TOME_TYPE>& slotTypes,
                   const std::string& tomeId);
};

}  // namespace Brindlemark
