#pragma once

#include "ui/core/UILayer.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class DraggableCell;
class ItemDrag;

/// What a finger on something in a list is after: sideways it takes the thing, up and down it scrolls.
enum class Swipe { Undecided, Takes, Scrolls };
Swipe SwipeOf(const QLTouch& touch);

/// A place for an item. While one is dragged, those that can take it shine and the others are grey.
class ItemSlot : public Corbeline::UICButton {
  public:
    TYPE_NAME(ItemSlot)
    void Construct(UIComponent* parent, const std::string& frame);
    /// Shows the picture of what it holds now, which comes with a bounce when the player has put it there.
    void Fill(UIComponent* picture, bool isNew);
    void Empty();
    /// What it holds stays, whatever was to take its place.
    void BounceBack();

    Handle<Corbeline::UICSpriteFitted> m_frame;

  private:
    friend class ItemDrag;
    /// One that is still locked takes nothing, but may fit.
    void ShowWhetherItTakes(bool canTake, bool fits);
    /// What is dragged would go there now; its picture lies over the shine.
    void ShowAsTarget(bool isTarget);
    void ShowAsUsual();

    Handle<UIComponent> m_picture;
    Handle<Corbeline::UICSpriteFitted> m_highlight;
};

/// Where a screen's items can be dragged. One for all of its cells:
///
///     m_places = New<ItemPlaces>();
///     m_places->m_slots = {...};
///     m_places->m_canTake = [](const Any& item, int slot) { return ...; };
///     m_places->m_drop = {this, &ArtifactsState::Equip};
class ItemPlaces final : public Object {
  public:
    TYPE_NAME(ItemPlaces)
    std::vector<Handle<ItemSlot>> m_slots;
    /// The item is its cell's object data. Places are counted as above.
    Dropped<Delegate<bool(const Any& item, int slot)>> m_canTake{Self()};
    /// Such items will go there once the slot is open. Only for slots that can be locked.
    Dropped<Delegate<bool(const Any& item, int slot)>> m_fits{Self()};
    Dropped<Delegate<void(const Any& item, int slot)>> m_drop{Self()};
    /// None while nothing is dragged. There is one at a time.
    Handle<ItemDrag> m_drag;
};

/// An item in a list that can be dragged to a slot. A tap is that of a button.
class DraggableCell : public Corbeline::UICButton {
  public:
    TYPE_NAME(DraggableCell)
    using MakePicture = Delegate<UIComponent*(UIComponent* parent)>;
    /// The picture is made once for the cell and once for each drag.
    void Construct(UIComponent* parent, const char* tapAction, Any item, ItemPlaces* places,
                   MakePicture makePicture);

    /// Also for a finger that comes from elsewhere, such as a slot that held the item.
    void Lift(QLTouch* touch);
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;
    void DestroyNow(bool removeFromManager = true) override;

    bool m_canBeDragged = true;
    Handle<UIComponent> m_picture;

  private:
    friend class ItemDrag;
    Link<ItemPlaces> m_places{Self()};
    Dropped<MakePicture> m_makePicture{Self()};
    bool m_isDetecting = false;
};

/// The copy under the finger. It ends with the touch, or with the cell; where that leaves the item, the
/// places decide.
class ItemDrag final : public UILayer {
  public:
    TYPE_NAME(ItemDrag)
    void Construct(DraggableCell* cell, QLTouch* touch);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    friend class DraggableCell;
    void Follow();
    /// -1 for none.
    int SlotUnder(Vector2 pixel) const;

    Handle<DraggableCell> m_cell;
    Handle<QLTouch> m_touch;
    Link<ItemPlaces> m_places{Self()};
    Dropped<Any> m_item{Self()};
    Handle<UIComponent> m_copy;
    int m_target = -1;
};

}  // namespace Brindlemark
