#pragma once

#include "meta/army/ArmyScreen.h"

namespace Brindlemark {

class UISkillSlot;
class UITomeDescriptionBlock;
class UITomePicture;
class UnitGroupData;

namespace Data {
class InventorySkill;
}

/// One skill slot of a unit: which tome it holds, and all that it could learn. Below the chosen one hangs the
/// button that trains it.
class SkillEditState final : public ArmyDialogState {
  public:
    TYPE_NAME(SkillEditState)
    void Construct(const ArmyScreen& above, Data::InventoryUnit* unit, int slot);
    void Enter() override;
    void Exit() override;

    /// What the chosen tome can do for the slot.
    enum class Status { Nothing, CanTrain, CanReplace, TooFew };
    Status StatusOf(const std::string& tomeId) const;

    /// Of the two that come with a player's first slot. "" for a group whose first slot takes neither.
    static std::string_view FirstTomeOf(const UnitGroupData* group);

    /// After a skill was trained, replaced or, when there is none now, removed.
    void SkillChanged();

    // For lessons.
    Handle<UIComponent> CellOf(const std::string& tomeId) const;
    Handle<Corbeline::UICButton> m_train;

  protected:
    /// A chest may have brought tomes.
    void ShowChanges() override;

  private:
    struct Cell {
        std::string tomeId;
        Handle<UIComponent> place;
        Handle<UITomePicture> picture;
    };
    const Data::InventorySkill* Skill() const;
    /// Its tome, unless that was the last one: the list doesn't go to an empty place.
    std::string MoreOfSkill() const;
    std::vector<std::string> Tomes() const;
    void ShowSlot();
    void ShowTomes();
    UIComponent* AddCell(UIComponent* row, const std::string& tomeId);
    void ShowDescription();
    void Select(const std::string& tomeId);
    void AddTrainButton(const Cell& cell);
    void BringIntoView(const UIComponent& cell) const;
    void Train();

    Link<Data::InventoryUnit> m_unit{Self()};
    Ref<const UnitGroupData> m_group;
    int m_slot = 0;
    std::string m_selected;
    Handle<UIComponent> m_slotPlace;
    Handle<UISkillSlot> m_slotView;
    Handle<UITomeDescriptionBlock> m_description;
    Handle<Corbeline::UIContainerScrollableVertical> m_list;
    std::vector<Cell> m_cells;
    Handle<UIComponent> m_mark;
};

}  // namespace Brindlemark
