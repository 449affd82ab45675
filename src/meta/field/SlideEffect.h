#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class PrefabC;
class TransformC;
namespace Engine {
class ParticleSystem;
class Renderer;
}  // namespace Engine

namespace Brindlemark {

/// What moves over a panel of the battlefield: leaves, mist, rain, sparks. It follows the panel's size.
class SlideEffect final : public Object {
  public:
    TYPE_NAME(SlideEffect)
    /// None for a battlefield that has no effect. The panel's root carries it.
    static SlideEffect* ForTheme(std::string_view battlefield, TransformC* panel, Vector2 size,
                                 bool mirrored);
    /// For camps and the saga's map.
    static SlideEffect* ForRank(int rank, TransformC* panel, Vector2 size, bool mirrored);
    void Destroy();

    void ChangeSize(Vector2 size);
    void SetShown(bool shown);
    /// Stands still, in sight.
    void SetPaused(bool paused);
    /// Among all that is drawn; 0 in battles.
    void SetSortingOrderOffset(int offset);

  private:
    using Place = void (*)(const struct Placing&);
    static SlideEffect* Make(std::string_view asset, Place place, TransformC* panel, Vector2 size,
                             bool mirrored);

    struct Part {
        Handle<Engine::Renderer> renderer;
        int order;
    };
    Handle<PrefabC> m_prefab;
    Place m_place = nullptr;
    bool m_mirrored = false;
    std::vector<Part> m_parts;
};

}  // namespace Brindlemark
