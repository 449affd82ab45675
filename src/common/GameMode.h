#pragma once

namespace Brindlemark {

/// The kinds of battles that armies are kept for.
enum class GameMode { PVP, PVE, SKIRMISH, HUNT, SAGA, GRB, NONE };

}  // namespace Brindlemark
