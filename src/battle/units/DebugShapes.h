#pragma once

namespace Brindlemark {

class Unit;

/// For whoever makes units: its body, the range of its first ability and that in which it looks for targets.
void AddDebugShapes(const Unit& unit);

/// Whether units have them, "DEBUG_DRAW" of the scene's root object.
inline bool g_debugDraw = false;

}  // namespace Brindlemark
