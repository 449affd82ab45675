#pragma once

#include "base/Maths.h"
#include "native/Vectors.h"

class ChipmunkBodyC;
class Entity;

namespace Brindlemark {

/// Fences a rectangle of the field for bodies of the mask's layers. The walls are so thick that nobody is
/// pushed through them. Those on the left and on the right are told apart by their collision types.
ChipmunkBodyC* AddWalls(Entity* entity, Vector2 center, Vector2 size, uint32_t categories, uint32_t mask);

/// For an army that stands on its field: its bodies settle exactly, and sleep after so many seconds.
void SetArmyPhysics(float secondsUntilSleep);
/// For battles, where they have to be quick.
void SetBattlePhysics();

}  // namespace Brindlemark
