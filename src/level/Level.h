#pragma once

#include "base/OrderedMap.h"
#include "level/GraphElement.h"

enum class LevelLayerType : uint32_t {
    BaseLayer = 0,
    AddToPrevious = 1,
    ReplaceAllButBase = 2,
    ReplaceAll = 3
};

/// A tree of elements on a field of that size, whose middle is the origin.
class LevelLayer final : public GraphNode {
  public:
    TYPE_NAME(LevelLayer)
    void Construct(LevelLayerType layerType, int width, int height);

    void Store(StoredKeys& keys) override;

    LevelLayerType m_layerType = LevelLayerType::BaseLayer;
    int m_layerWidth = 0, m_layerHeight = 0;
};

/// Layers, of which the current one is on the field. Its class is named like those of elements.
class Level : public Object {
  public:
    TYPE_NAME(Level)
    void Construct(int width, int height);

    /// Lists what is stored, like GraphElement::Store.
    virtual void Store(StoredKeys& keys);

    /// The editor has changed something.
    virtual void ItemChanged() { m_changed = true; }
    /// After a stroke of the editor's brush.
    virtual void SetLayerItems() {}

    // Nodes tell of what they put onto the field and take off it, by its class.
    virtual void AddItem(const std::string& assembleClass) {}
    virtual void RemoveItem(const std::string& assembleClass) {}
    virtual void ClearItems() {}

    virtual void Assembled() { m_assembled = true; }
    /// Disposes of all layers.
    virtual void Destroy();
    /// Once per frame.
    virtual void Update();

    void UseLayer(int index);

    /// For later levels: whatever is to be stored with them.
    OrderedMap<std::string, std::string> m_settings;
    /// From the lowest up.
    std::vector<Ref<LevelLayer>> m_layers;
    Ref<LevelLayer> m_currentLayer;
    /// -1 once the level was destroyed.
    int m_currentLayerIndex = -1;
    bool m_assembled = false;
    bool m_changed = false;

  protected:
    void Unlink() override;
};
