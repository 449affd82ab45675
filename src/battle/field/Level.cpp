#include "battle/field/Level.h"

void LevelLayer::Construct(LevelLayerType layerType, int width, int height) {
    GraphNode::Construct(GraphNodeType::Normal);
    m_elementType = GraphElementType::Graph;
    m_layerType = layerType;
    m_layerWidth = width;
    m_layerHeight = height;
}

void Level::Construct(int width, int height) {
    m_layers.push_back(New<LevelLayer>(LevelLayerType::BaseLayer, width, height));
    UseLayer(0);
}

void Level::UseLayer(int index) {
    m_currentLayer = m_layers.at(static_cast<size_t>(index));
    m_currentLayerIndex = index;
}

void Level::Update() {
    for (size_t i = 0; i < m_layers.size(); ++i)
        if (m_layers[i]->m_assembled && !m_layers[i]->m_disabled) m_layers[i]->Update();
}

void Level::Destroy() {
    while (!m_layers.empty()) {
        m_layers.back()->Dispose();
        m_layers.pop_back();
    }
    m_currentLayer = nullptr;
    m_currentLayerIndex = -1;
    Retire();
}

void Level::Unlink() {
    m_layers.clear();
    m_currentLayer = nullptr;
}
