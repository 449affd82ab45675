#pragma once

#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UIIcons.h"

namespace Brindlemark {

class ArmyEditState;
class UICDraggableUnit;
class UnitGroupData;

namespace Data {
class InventoryUnit;
class SkinDataObject;
}  // namespace Data

/// One of the player's units of a group, with its level, its skills and what its next level needs. It can be
/// dragged onto the field.
class UICUnitSlot final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICUnitSlot)
    /// With the unit.
    static constexpr const char* ACTION_OPEN_UNIT_INFO = "ACTION_OPEN_UNIT_INFO";
    void Construct(UIComponent* parent, ArmyEditState* editor, Data::InventoryUnit* unit, UIComponent* area);
    /// After the army has changed.
    void Refresh();
    /// It has just come.
    void Celebrate();

    Link<Data::InventoryUnit> m_unit{Self()};
    Handle<UICDraggableUnit> m_card;

  protected:
    void Layout() override;

  private:
    bool IsOnField() const;
    void ShowSelection();
    /// What training has made of it: its level, its skills and what the next level takes.
    void ShowProgress();
    void AddSkills();
    void AddNextLevel();

    Link<ArmyEditState> m_editor{Self()};
    Handle<Corbeline::UICSpriteFitted> m_background;
    Handle<UISelectedMark> m_mark;
    Handle<UICanvas> m_progress;
    std::string m_shownProgress;
    /// While the group is selected on the field.
    Handle<UIComponent> m_selection;
};

/// All units of a group that the player has, and the place for the next one. Calls ACTION_DEPLOY_UNIT when
/// the player wants it.
class UIUnitUpgrade final : public UICanvas {
  public:
    TYPE_NAME(UIUnitUpgrade)
    static constexpr const char* ACTION_DEPLOY_UNIT = "ACTION_DEPLOY_UNIT";
    /// Units that are dragged stay within the area, but for its left edge.
    void Construct(UIComponent* parent, ArmyEditState* editor, const UnitGroupData* group, UIComponent* area);
    /// After the army has changed.
    void Refresh();
    /// There is one more.
    void ShowNewUnit();
    UICDraggableUnit* CardOf(const Data::InventoryUnit& unit) const;
    void Step() override;

  private:
    void Build();
    /// Whether the player may have the next unit for their fragments, and has the gold; what it would wear.
    struct Next {
        bool isOffered = false, hasGold = false;
        Ref<const Data::SkinDataObject> skin;
        bool operator==(const Next&) const = default;
    };
    Next LookAtNext() const;
    void ShowRecruit();
    void AddSilhouette();
    void AddDeployButton();
    void AskForUnit();
    void StopAsking();

    Link<ArmyEditState> m_editor{Self()};
    Ref<const UnitGroupData> m_group;
    Handle<UIComponent> m_area;
    std::vector<Handle<UICUnitSlot>> m_slots;
    /// Where the next unit comes: a plus, and once that is touched the unit with its price.
    Handle<UICanvas> m_recruit, m_plus, m_newUnit, m_outside;
    Next m_next;
};

}  // namespace Brindlemark
