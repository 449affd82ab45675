#pragma once

namespace Engine {

/// Whether a line may end between two neighbouring characters of a text.
bool MayBreakBetween(char32_t before, char32_t after);

}  // namespace Engine
