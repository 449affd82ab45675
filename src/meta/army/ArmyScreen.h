#pragma once

#include "common/BmState.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class ArmyEditState;
class UICDraggableUnit;

namespace Data {
class InventoryUnit;
}

/// A screen in the army editor: one of its tabs, or what opens over a tab. What the field and its gizmo tell
/// goes on to the editor.
class ArmyScreen : public BmState {
  public:
    void Construct(const BmState& above, ArmyEditState* editor);
    /// The place to which a unit returns that is dragged off the field; none where there is none.
    virtual UICDraggableUnit* CardOf(const Data::InventoryUnit& unit) { return nullptr; }
    /// The player has something to decide first, and is told so.
    virtual bool CanClose() { return true; }

    Link<ArmyEditState> m_editor{Self()};
};

/// A question or an explanation over one of them: a popup that ends the state when the player closes it.
class ArmyDialogState : public ArmyScreen {
  public:
    void Execute() override;
    void Exit() override;
    /// As the player does.
    void Close();
    /// After the army has changed. What another screen covers is brought up to date once that has gone.
    virtual void Refresh();

  protected:
    /// To be filled and opened.
    UIFramedPopup* CreatePopup(const std::string& title, PopupSize size = PopupSize::BESIDE_FIELD);
    /// After the player has closed the popup.
    virtual void Closed();
    /// In the popup, which is on the screen.
    virtual void ShowChanges() {}
    /// While it can't be, a touch of the field calls ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED.
    void SetFieldTouchable(bool isTouchable) const;
    Handle<UIFramedPopup> m_popup;

  private:
    bool m_isCovered = false;
};

}  // namespace Brindlemark
