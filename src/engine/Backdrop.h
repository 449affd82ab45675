#pragma once

#include <cstddef>
#include <vector>

#include "engine/Texture.h"

namespace Engine {

class DrawBatches;

/// What lies lowest in a camera's picture and stands still, such as the ground. It is drawn once, kept as a
/// picture and copied from then on, since painting it anew would cost slow devices most of a frame. While the
/// view moves a little, as when a battle shakes it, the picture is larger than the screen and copied shifted.
class Backdrop {
  public:
    Backdrop() = default;
    Backdrop(const Backdrop&) {}  // a copied camera keeps its own

    /// How many things belong to it. They have to be set apart in the batches.
    size_t Count() const { return m_count; }
    /// Draws everything on the whole screen.
    void Draw(DrawBatches& batches, Color background);

  private:
    size_t CountStill(const DrawBatches& batches, Color background);
    void Choose(size_t still);
    void Take(size_t count);
    /// Whether the picture shows the screen at that place.
    bool Shows(Vector2 place, bool moves) const;
    void Paint(DrawBatches& batches, Color background, bool withMargin);

    size_t m_count = 0;
    bool m_isKept = false, m_hasMargin = false;
    Ref<RenderTexture> m_picture;
    Vector2 m_keptPlace{0};  // of the world's origin, in pixels

    // Of the frame before.
    std::vector<size_t> m_signatures;
    Color m_background;
    Vector2 m_place{0};

    size_t m_steady = SIZE_MAX;  // the fewest things that stood still in any of these frames
    int m_frames = 0;
};

}  // namespace Engine
