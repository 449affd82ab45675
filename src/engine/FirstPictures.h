#pragma once

#include <span>

namespace Engine {

class Texture;

/// Decodes those pictures that are about to be shown for the first time, side by side: one after the other, a
/// new screen's would hold up its first frame.
void DecodeTogether(std::span<Texture* const> pictures);

}  // namespace Engine
