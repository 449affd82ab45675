#pragma once

#include <initializer_list>
#include <optional>
#include <set>

#include "base/Held.h"
#include "base/Maths.h"
#include "base/Memory.h"
#include "common/BmState.h"
#include "meta/army/ArmyEditHost.h"
#include "meta/collection/UnitEditor.h"

class UIComponent;

namespace Corbeline {
class UIPopupTabs;
class UIRootContainer;
}  // namespace Corbeline

namespace Brindlemark {

class ArmyBorder;
class ArmyScreen;
class UICDraggableUnit;
class UnitGroupData;
class UnitGroupNode;
enum class FtueSteps;

namespace Data {
class InventoryUnit;
}

/// The editor of the army that stands on the lobby's field: a panel with tabs on the right half, over
/// whatever the player came from. All changes are made by its verbs, and each tells EVENT_ARMY_CHANGED;
/// whoever shows something of the army listens to that.
///
/// Changes are sent when the player pauses for a second, and when the editor closes.
class ArmyEditState : public UnitEditor {
  public:
    TYPE_NAME(ArmyEditState)
    static constexpr const char *EVENT_SOURCE = "MenuArmyState", *EVENT_ARMY_CHANGED = "EVENT_ARMY_CHANGED",
                                *ARMY_CLEARED_EVENT = "ArmyClearedEvent";
    static constexpr const char* ACTION_EXIT_BUTTON_PRESSED = "ACTION_EXIT_BUTTON_PRESSED";
    enum ArmySubTab { NONE = -1, UNITS, ARTIFACTS, LOOKS, ITEMS };
    /// The tab that it opens with: the one that was open last.
    static inline LobbyMemory::Value<int> TargetSubTab = UNITS;
    /// Opens it over the screen's lobby, on a tab. That for units may show one of them at once: `tapped` is
    /// the group on the field that was tapped for it, whose next tap opens the unit.
    static void OpenOn(BmState& screen, ArmySubTab tab, const std::string& unitGroup = "",
                       UnitGroupNode* tapped = nullptr);
    /// What the action that opens the editor brings along.
    struct ShownUnit final : Object {
        TYPE_NAME(ShownUnit)
        std::string group;
        Handle<UnitGroupNode> tapped;
    };

    /// The screen that it opens over.
    void Construct(const BmState& screen, ArmyEditHost* host, ShownUnit* shown = nullptr);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    virtual void ExitPressed();

    // --- Verbs.

    /// None when the army has no power or the player no such unit left.
    UnitGroupNode* Place(Data::InventoryUnit& unit, Vector2 at);
    void TakeBack(UnitGroupNode* group);
    void Clear();
    /// None deselects. A finger that is down drags the group from then on.
    void Select(UnitGroupNode* group);
    /// After something about the player's units has changed elsewhere.
    void ArmyChanged();
    /// The plaque above the group, with an arrow when there are fragments for more.
    void ShowLevelOf(const UnitGroupNode& group, bool popsIn = false) const;

    // --- The way of a unit under a finger, which may cross the line between field and cards many times.

    void CardLifted(UICDraggableUnit* card) override;
    void CardDraggedToField(UICDraggableUnit* card, Vector2 at) override;
    /// A group has left the field for the cards.
    virtual void MoveUnitFromLevelToInventory(UnitGroupNode* group);
    void DragEnded() override;

    void OpenTab(ArmySubTab tab);
    virtual void ChangeSubState(UIComponent* container, int tab);
    /// The power row shows the army without what is selected on the field.
    virtual void UpdateArmypower();
    virtual void ShowMaxApIncrease();

    /// None when nothing is selected on the field.
    const UnitGroupData* SelectedGroup() const;
    ArmyEditHost* Host() const { return m_host.Get(); }
    /// Once.
    Ref<ShownUnit> TakeShownUnit() { return std::exchange(m_shown, nullptr); }
    /// By which the player rolls another army into view.
    void EnableScroller(bool enabled) const;

  private:
    void RegisterActions();
    void CreateView();
    void ShowBeside(int tab);
    void CloseTabs();
    void NoteLesson(std::initializer_list<FtueSteps> lessons);
    void PauseInstruction() const;
    void HoldField();
    void ShowBorder(bool show);
    bool HasPowerFor(const UnitGroupData& group) const;
    void Remove(UnitGroupNode* group);
    void Save();
    ArmyScreen* Screen() const;

    Link<BmState> m_openedFrom{Self()};
    Ref<ShownUnit> m_shown;
    Dropped<Held<ArmyEditHost>> m_host{Self()};
    Link<Corbeline::UIRootContainer> m_view{Self()};
    Handle<Corbeline::UIPopupTabs> m_tabs;
    Handle<UIComponent> m_shade;
    Link<ArmyBorder> m_border{Self()};
    int m_current = NONE;
    /// What is under the finger, and counts as if it stood on the field.
    Ref<const UnitGroupData> m_lifted;
    int m_ticksUntilSaved = -1;
    bool m_isFieldHeld = false;
    /// That a change of the army has completed, until it is sent.
    std::optional<int> m_lesson;
    std::set<int> m_closedTabs;
};

}  // namespace Brindlemark
