#pragma once

#include "battle/field/GraphElement.h"

enum class LevelLayerType { BaseLayer, AddToPrevious, ReplaceAllButBase, ReplaceAll };

/// A tree of elements. Its size is that of the field.
class LevelLayer : public GraphNode {
  public:
    TYPE_NAME(LevelLayer)
    void Construct(LevelLayerType layerType, int width, int height);

    LevelLayerType m_layerType = LevelLayerType::BaseLayer;
    int m_layerWidth = 0, m_layerHeight = 0;
};

/// Layers, of which one is on the field.
class Level : public Object {
  public:
    TYPE_NAME(Level)
    void Construct(int width, int height);

    void ItemChanged() { m_changed = true; }
    // Told of what is put onto the field and taken off it, by class.
    virtual void AddItem(const std::string& className) {}
    virtual void RemoveItem(const std::string& className) {}
    virtual void ClearItems() {}
    virtual void Assembled() { m_assembled = true; }
    virtual void Destroy();
    void Update();
    void UseLayer(int index);

    bool m_assembled = false;
    std::vector<Ref<LevelLayer>> m_layers;
    Ref<LevelLayer> m_currentLayer;
    int m_currentLayerIndex = 0;
    bool m_changed = false;

  protected:
    void Unlink() override;
};
