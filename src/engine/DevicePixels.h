#pragma once

#include "base/Bytes.h"
#include "engine/Texture.h"

namespace Engine {

// The device's textures hold colours multiplied by their alpha. So neither filtering nor smaller versions mix
// in the colour of clear pixels, which would show as dark seams.

inline Color32 Multiplied(Color32 c) {
    // As most are.
    if (c.a == 255) return c;
    if (c.a == 0) return {};
    const auto scaled = [&](uint32_t value) { return static_cast<uint8_t>((value * c.a + 127) / 255); };
    return {scaled(c.r), scaled(c.g), scaled(c.b), c.a};
}

inline Color32 Divided(Color32 c) {
    if (c.a == 0) return {};
    const auto scaled = [&](uint32_t value) {
        return static_cast<uint8_t>(std::min(255u, (value * 255 + c.a / 2) / c.a));
    };
    return {scaled(c.r), scaled(c.g), scaled(c.b), c.a};
}

/// What a file NAME.pixels holds: the picture NAME.png beside it as the device takes it, from the bottom row
/// up. The build makes one for each large picture that the game begins with, which then needn't be decoded
/// and takes no memory.
struct DevicePixels {
    /// None when the file is another one, or isn't whole.
    static DevicePixels Read(ByteView file);
    static Bytes Write(const Texture& picture);

    int width = 0, height = 0;
    ByteView pixels;
};

}  // namespace Engine
