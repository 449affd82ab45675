#pragma once

#include <optional>

#include "framework/ValueTypes.h"
#include "level/GraphElement.h"
#include "tools/ground/AutoGeometryLayer.h"

namespace Corbeline {

/// Ground of one kind as a level stores it.
class AutoGeometryNodeLayerData final : public Object {
  public:
    TYPE_NAME(Corbeline.AutoGeometryNodeLayerData)

    int m_index = 0;
    std::string m_name;                  ///< of the kind
    Ref<AutoGeometryElement> m_element;  ///< none for an unknown kind
    Ref<AutoGeometryLayer> m_agLayer;    ///< only while it is up
    /// Without bytes until it was up for the first time. What doesn't fit the level's field has no size,
    /// isn't put up and is stored again as it was.
    Mask m_data;
};

/// The painted ground of a level. It is in the level's layer, under its name.
class AutoGeometryNode final : public GraphNode {
  public:
    TYPE_NAME(Corbeline.AutoGeometryNode)
    static constexpr const char* kName = "AutoGeometryNode";
    /// A new one, with ground of a kind to paint on.
    void Construct(AutoGeometryElement* kind);

    /// None when it has that kind, or as many as a level can have. Before it is assembled.
    AutoGeometryNodeLayerData* AddLayer(AutoGeometryElement* element);
    const std::vector<Ref<AutoGeometryNodeLayerData>>& Layers() const { return m_layers; }

    void Store(StoredKeys& keys) override;
    void AfterRead() override;
    void CopyAttributes(const GraphElement& source) override;
    void Assemble() override;
    void Clear(bool isReset) override;
    void Flipped() override;

    /// Paints on the layer that is being edited, which is the first one. Ground that was read can only be
    /// painted when its kind is destructible.
    void Paint(const Brush& brush, Vector2 place, AGDrawMode mode);
    AutoGeometryNodeLayerData* ActiveLayer() const { return m_layers.empty() ? nullptr : m_layers[0].Get(); }

    // Destructible ground loses what happens to it between these two.
    void SaveGroundBeforePlay();
    void RevertGroundFromPlay();

  private:
    void Unlink() override;
    /// Of the level's layer; absent outside of one.
    std::optional<IntVector2> FieldSize() const;
    void FitToField();
    void PutUp(AutoGeometryNodeLayerData& layer) const;

    std::vector<Ref<AutoGeometryNodeLayerData>> m_layers;
};

/// From then on stored levels may have ground and tiles; called once, when the game starts.
void AddGroundClasses();

}  // namespace Corbeline
