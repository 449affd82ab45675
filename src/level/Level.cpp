/*
 * Builds, stores, updates and takes down a level, which is a list of layers with one of them
 * current. A new level starts with one base layer, while a level that is read gets its layers from
 * Store and has no current one until UseLayer is called.
 */
#include "level/Level.h"

#include "base/Guard.h"
#include "level/StoredKeys.h"

void LevelLayer::Construct(LevelLayerType layerType, int width, int height) {
    GraphNode::Construct(GraphNodeType::Normal);
    m_elementType = GraphElementType::Graph;
    m_layerType = layerType;
    m_layerWidth = width;
    m_layerHeight = height;
}

void LevelLayer::Store(StoredKeys& keys) {
    GraphNode::Store(keys);
    keys.Number("layerType", m_layerType, LevelLayerType::ReplaceAll);
    keys.Key("layerWidth", m_layerWidth);
    keys.Key("layerHeight", m_layerHeight);
}

void Level::Construct(int width, int height) {
    m_layers = {New<LevelLayer>(LevelLayerType::BaseLayer, width, height)};
    UseLayer(0);
}

void Level::Store(StoredKeys& keys) {
    keys.Texts("settings", "KeyedTable", m_settings);
    std::vector<Ref<GraphElement>> layers(m_layers.begin(), m_layers.end());
    keys.Elements("layers", "LevelLayer", layers);
    if (!keys.IsReading()) return;
    for (const Ref<GraphElement>& layer : layers) {
        // The cast gives null for an element that is no layer, which is refused right after.
        m_layers.push_back(dynamic_cast<LevelLayer*>(layer.Get()));
        if (!m_layers.back()) keys.Refuse("a layer is something else");
    }
    if (m_layers.empty()) keys.Refuse("there is no layer");
}

void Level::UseLayer(int index) {
    m_currentLayer = m_layers.at(static_cast<size_t>(index));
    m_currentLayerIndex = index;
}

void Level::Update() {
    for (size_t i = 0; i < m_layers.size(); ++i) {
        // An index, with the size asked for each time, stays valid even if an Update adds or
        // removes layers.
        const Ref<LevelLayer> layer = m_layers[i];
        if (layer->m_assembled && !layer->m_disabled) layer->Update();
    }
}

void Level::Destroy() {
    while (!m_layers.empty()) {
        const Ref<LevelLayer> last = std::move(m_layers.back());
        // Off the list before Dispose, so that code run from there no longer finds this layer.
        m_layers.pop_back();
        last->Dispose();
    }
    m_currentLayer = nullptr;
    m_currentLayerIndex = -1;
    m_settings.Clear();
    Retire();
}

void Level::Unlink() {
    m_layers.clear();
    m_currentLayer = nullptr;
}
