#pragma once

#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ArmyEditState;
class UICAdButton;
class UICDraggableUnit;
class UICUnitUpgradeUIStats;
class UILevelIndicator;
class UILockedSkill;
class UISkillFrame;
class UnitGroupData;

namespace Data {
class InventoryUnit;
}

/// One of the player's units: how it looks, its skill slots and stats, and the button that raises it.
class UIUnitDeployAndUpgrade final : public UICanvas, public IValueListener {
  public:
    TYPE_NAME(UIUnitDeployAndUpgrade)
    static constexpr const char *ACTION_DEPLOY_UNIT = "ACTION_DEPLOY_UNIT",
                                *ACTION_UPGRADE_UNIT = "ACTION_UPGRADE_UNIT",
                                *ACTION_TOME_SLOT_SELECTED = "ACTION_TOME_SLOT_SELECTED";
    /// The unit can be dragged within the area, and beyond its left edge onto the field.
    void Construct(UIComponent* parent, ArmyEditState* editor, Data::InventoryUnit* unit, UIComponent* area);
    void DestroyNow(bool removeFromManager = true) override;

    /// After the army or the unit's skills have changed.
    void Refresh();
    /// It has just risen by one.
    void ShowNewLevel();
    /// For later screens, in a place of the caller's.
    UICAdButton* CreateShowAdButton(UIComponent* parent);

    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue* fragments) override;

    struct SkillSlot {
        Handle<Corbeline::UICButton> button;
        Handle<UISkillFrame> frame;
        Handle<UIComponent> content;
        /// None once the unit is experienced enough.
        Handle<UILockedSkill> lock;
    };
    Handle<UICDraggableUnit> m_card;
    Handle<Corbeline::UICButton> m_button;
    std::vector<SkillSlot> m_skillSlots;

  private:
    void AddUnit(UIComponent* area);
    void AddBadge();
    void AddSkills(UIComponent* panel);
    void FillSlot(int index);
    void AddButton();
    void ColorButton();
    void Celebrate();
    void Leap() const;

    Link<ArmyEditState> m_editor{Self()};
    Link<Data::InventoryUnit> m_unit{Self()};
    Ref<const UnitGroupData> m_group;
    Link<ObservableValue> m_fragments{Self()};
    bool m_hasRisen = false;
    Handle<UIComponent> m_view, m_buttonPlace, m_onField;
    Handle<UISpriteBase> m_ground;
    Handle<UILevelIndicator> m_badge;
    Handle<UICUnitUpgradeUIStats> m_stats;
    /// Of the last celebration.
    Handle<UIComponent> m_effects;
};

}  // namespace Brindlemark
