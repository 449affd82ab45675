#pragma once

#include "base/Bytes.h"

namespace Engine {
class Texture;
}

namespace Corbeline {

/// A stamp for grounds: how strongly it paints in each cell, from 0 to 255, row by row from the bottom.
struct Brush {
    Brush() = default;
    /// Round ones are as strong as the flow (0 to 1) tells up to the solid share of their radius, and fade
    /// out from there. Square ones paint with full strength everywhere.
    Brush(float brushSize, bool rectBrush, float flow, float solidArea);
    /// As strong as the picture is opaque; empty without one.
    explicit Brush(const Engine::Texture* texture);

    int m_width = 0, m_height = 0;
    Bytes m_bytes;
};

}  // namespace Corbeline
