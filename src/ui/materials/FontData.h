#pragma once

#include <optional>
#include <string>

#include "base/Maths.h"
#include "engine/Font.h"

/// How a text is coloured, besides its font. Colours are "RRGGBB" or "RRGGBBAA", with or without a "#"; what
/// has an empty one is left out.
struct FontColors {
    std::string color = "ffffff";
    std::string shadow, outline;
    /// Over the letters' height; both or none.
    std::string gradientTop, gradientBottom;
    /// In font sizes.
    Vector2 shadowDirection{0, -0.035f};
    float shadowDilation = 0.375f;
    float outlineWidth = 0.2f;

    bool HasGradient() const { return !gradientTop.empty() && !gradientBottom.empty(); }
};

/// The style of a text. The size is a share of whatever the text component measures by.
struct FontData {
    Ref<Engine::FontAsset> font;
    float size = 1;
    FontColors colors;
};

/// What shall be different from a style that is there already.
struct FontChanges {
    Engine::FontAsset* font = nullptr;
    float size = 0;
    std::optional<FontColors> colors;
};
