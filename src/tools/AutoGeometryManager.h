#pragma once

#include <vector>

#include "tools/ground/AutoGeometryLayer.h"

namespace Corbeline {

enum class LookupUpdateMode { LEVEL_LOADED, NEW_LEVEL, IN_EDITOR };

/// All ground that is up, in the order in which it came: in a battle that of both armies' levels.
class AutoGeometryManager {
  public:
    /// Once per tick.
    static void Update();

    /// The most solid one at a place of the field, when it is more than `tolerance` and solid at all; else
    /// none.
    static AutoGeometryLayer* GetLayerAtWorldPos(Vector2 place, uint8_t tolerance);
    /// How solid the others are at a place.
    static uint8_t GetBiggestValueFromLayers(const AutoGeometryLayer* selectedLayer, Vector2 place);
    /// For later editors: notes how solid the others are, so that what is painted on the selected one doesn't
    /// pile up on them. In the editor that changes nothing while the same one is selected.
    static void UpdateMaxValueLookupTable(AutoGeometryLayer* selectedLayer, LookupUpdateMode mode);
    /// Lets that one glow alone.
    static void HighlightLayer(const AutoGeometryLayer* layer, float amount, float speed);

    /// They add themselves and take themselves out.
    static inline std::vector<Ref<AutoGeometryLayer>> m_layers;
};

}  // namespace Corbeline
