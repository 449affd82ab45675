#include "tools/AutoGeometryManager.h"

#include <algorithm>

#include "base/Guard.h"

namespace Corbeline {

void AutoGeometryManager::Update() {
    for (size_t i = 0; i < m_layers.size(); ++i) {
        const Ref<AutoGeometryLayer> layer = m_layers[i];
        Guarded(layer, "Update", [&] { layer->Update(); });
    }
}

AutoGeometryLayer* AutoGeometryManager::GetLayerAtWorldPos(Vector2 place, uint8_t tolerance) {
    constexpr uint8_t kNotSolid = 127;
    uint8_t highest = std::max(tolerance, kNotSolid);
    AutoGeometryLayer* found = nullptr;
    for (const Ref<AutoGeometryLayer>& layer : m_layers) {
        const uint8_t value = layer->ReadDataFromWorldPos(place);
        if (value <= highest) continue;
        highest = value;
        found = layer;
    }
    return found;
}

uint8_t AutoGeometryManager::GetBiggestValueFromLayers(const AutoGeometryLayer* selectedLayer,
                                                       Vector2 place) {
    uint8_t highest = 0;
    for (const Ref<AutoGeometryLayer>& layer : m_layers)
        if (layer != selectedLayer) highest = std::max(highest, layer->ReadDataFromWorldPos(place));
    return highest;
}

void AutoGeometryManager::UpdateMaxValueLookupTable(AutoGeometryLayer* selectedLayer, LookupUpdateMode mode) {
    Mask& table = selectedLayer->m_maxValueLookupData;
    if (mode == LookupUpdateMode::IN_EDITOR && table.width > 0) return;
    for (const Ref<AutoGeometryLayer>& layer : m_layers)
        layer->m_maxValueLookupData = {};
    const int width = selectedLayer->GetMask().width, height = selectedLayer->GetMask().height;
    table = Mask(width, height);
    if (mode == LookupUpdateMode::NEW_LEVEL) return;
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            const Vector2 middle = Vector2(column, row) + 0.5f - Vector2(width, height) / 2.0f;
            table.bytes[table.IndexOf(column, row)] = GetBiggestValueFromLayers(selectedLayer, middle);
        }
    }
}

void AutoGeometryManager::HighlightLayer(const AutoGeometryLayer* layer, float amount, float speed) {
    for (const Ref<AutoGeometryLayer>& other : m_layers)
        other->SetHighlight(other == layer ? amount : 0, speed, false);
}

}  // namespace Corbeline
