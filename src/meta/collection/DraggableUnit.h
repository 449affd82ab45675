#pragma once

#include "meta/widgets/UnitPicture.h"

namespace Brindlemark {

class UnitEditor;
class UnitGroupData;

namespace Data {
class InventoryUnit;
}

/// A unit that can be pulled out of its card: a copy follows the finger. Beyond the cards' left edge the
/// editor puts the group onto the field; let go elsewhere, the copy flies home.
class UICDraggableUnit final : public UICanvas {
  public:
    TYPE_NAME(UICDraggableUnit)
    /// Without an editor the unit stays where it is. The copy stays within the area, but for its left edge.
    void Construct(UIComponent* parent, const UnitGroupData* group, const Data::SkinDataObject* skin,
                   UnitEditor* editor, UIComponent* area);

    /// A finger that came from the field carries the unit now.
    void TakeFinger(Data::InventoryUnit* unit);
    void FlyBack();
    /// It stands on the field.
    void Drop();
    /// Unless a finger has the unit.
    void ChangeSkin(const Data::SkinDataObject* skin);
    void Flash();
    /// The unit that hangs under a finger; none when there is none.
    const Data::InventoryUnit* Dragged() const;

    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;
    void DestroyNow(bool removeFromManager = true) override;

    Ref<const UnitGroupData> m_group;
    /// That which the next drag takes; none when there is none left.
    Link<Data::InventoryUnit> m_unit{Self()};
    /// That under the finger.
    Link<Data::InventoryUnit> m_lifted{Self()};
    Handle<UIUnitPicture> m_picture;

  private:
    void Lift(Data::InventoryUnit* unit, Vector2 finger);
    void LiftFromCard(Data::InventoryUnit* unit);
    void Follow();
    void Press(bool isPressed);
    bool IsInList() const;
    void Detect(const QLTouch& touch);
    Vector2 Under(Vector2 finger) const;
    void Forget();

    Ref<const Data::SkinDataObject> m_skin;
    Link<UnitEditor> m_editor{Self()};
    Handle<UIComponent> m_area;
    Handle<UIUnitPicture> m_copy;
    enum class Phase { Idle, Pressed, Dragged, FlyingBack } m_phase = Phase::Idle;
    Vector2 m_finger{0}, m_grip{0};  // in pixels of the screen, and from there to the copy
};

}  // namespace Brindlemark
