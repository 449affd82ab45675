#pragma once

#include <cstddef>

namespace Brindlemark {

/// The kinds of battles that armies are kept for.
enum class GameMode { PVP, PVE, SKIRMISH, HUNT, SAGA, GRB, NONE };

/// Tables with a row for each kind are held against it, so that the compiler tells which lack a new one.
inline constexpr size_t GAME_MODES = static_cast<size_t>(GameMode::NONE);

}  // namespace Brindlemark
