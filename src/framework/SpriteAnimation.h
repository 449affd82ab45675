#pragma once

#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "engine/Sprite.h"

struct SpriteData {
    Ref<Engine::Sprite> sprite;
    /// The frame's number in the animation; some may be missing.
    int index = 0;
};

/// Pictures that are shown one after another, in the order of their numbers.
struct SpriteAnimation {
    std::string animationName;
    std::vector<SpriteData> sprites;
};

/// By name.
using SpriteAnimations = OrderedMap<std::string, SpriteAnimation>;
