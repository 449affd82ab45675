#pragma once

#include "base/Maths.h"
#include "common/BmState.h"

namespace Brindlemark {

class UICDraggableUnit;

/// A screen on which units can be pulled out of their cards.
class UnitEditor : public BmState {
  public:
    TYPE_NAME(UnitEditor)
    /// The card's unit is in the air.
    virtual void CardLifted(UICDraggableUnit* card) = 0;
    /// It has left the cards for that place on the field.
    virtual void CardDraggedToField(UICDraggableUnit* card, Vector2 at) = 0;
    /// Whatever ended it.
    virtual void DragEnded() = 0;
};

}  // namespace Brindlemark
