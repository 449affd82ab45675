#pragma once

#include "base/Maths.h"
#include "native/Vectors.h"

class ChipmunkBodyC;
class Entity;

namespace Brindlemark {

/// Fences a rectangle of the field for bodies of the mask's layers. The walls are so thick that nobody is
/// pushed through them. Those on the left and on the right are told apart by their collision types.
ChipmunkBodyC* AddWalls(Entity* entity, Vector2 center, Vector2 size, uint32_t categories, uint32_t mask);

}  // namespace Brindlemark
