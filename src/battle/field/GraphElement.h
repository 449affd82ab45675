#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class Entity;
class GraphConnection;
class GraphElement;
class GraphNode;
class TouchAreaC;
class TransformC;

enum class GraphElementType { Connection, Graph, Node };
enum class GraphNodeType { Normal, Child, IndependentChild, Invisible, Slot, Logic };
enum class ConnectionType { Link, Resource, State };
enum class SlotType { Input, Output, Internal, Command, Property };
enum class LabelType {
    None,
    FixedValue,
    Probability,
    Equal,
    NotEqual,
    Less,
    Greater,
    LessOrEqual,
    GreaterOrEqual,
    WithinRange,
    OutsideRange,
    Trigger,
    ReverseTrigger,
    Dice,
    ChangeValue,
    ChangeInterval,
    ChangeProbability,
    ChangeMultipler,
    ChangeCapacity,
};

/// What stands on the field for an element of the level.
class IAssemblage : public Object {
  public:
    virtual void SyncPositionToGraphElementPosition() {}
    virtual void Destroy() {}

    Ref<GraphElement> m_graphElement;
    std::vector<Handle<Entity>> m_assembledEntities;
};

/// A part of a level as it is stored and edited. Assembling it puts it onto the field; clearing takes it away
/// again.
class GraphElement : public Object {
  public:
    /// Takes a new id.
    void Construct(std::string name);

    // --- What subclasses replace.

    virtual void Select(bool select) {
        if (m_isSelectable) m_selected = select;
    }
    /// Where a connection from that point meets the element.
    Vector3 GetConnectionPosition(Vector3 point) const;
    virtual Vector3 GetPosition() { return m_position; }
    void AddInput(GraphConnection* connection);
    void AddOutput(GraphConnection* connection);
    bool RemoveInput(GraphConnection* connection);
    bool RemoveOutput(GraphConnection* connection);

    /// Finds what it is connected to.
    virtual void Initialize() {}
    virtual void Assemble();
    /// To be assembled anew at once, when isReset.
    virtual void Clear(bool isReset);
    virtual void Reset();
    /// Clears it and takes it out of the level for good.
    virtual void Dispose();
    virtual void Update() {}
    virtual void Trigger() {}
    // Told by the editor.
    virtual void Removed() {}
    virtual void Copied() {}
    /// With all below it, and with the same ids.
    GraphElement* DeepCopy() const;
    virtual void CopyAttributes(const GraphElement& source);

    Handle<TransformC> m_TC;   ///< while it is assembled
    Handle<TouchAreaC> m_TAC;  ///< when it can be touched
    Ref<GraphNode> m_parentElement;
    GraphElementType m_elementType = GraphElementType::Node;
    std::string m_gizmoType;  ///< the class of its gizmo in the editor; empty for the usual one
    std::string m_name;
    uint32_t m_id = 0;  ///< in its level, from 1
    float m_radius = 25, m_width = 50, m_height = 50;
    bool m_isRect = false;
    Vector3 m_position{0}, m_rotation{0}, m_scale{1};
    bool m_flipped = false;
    bool m_disabled = true;  ///< until it is assembled
    bool m_disabledAtStart = true;
    bool m_selected = false;
    /// Those of states come first, m_stateInputCount and m_stateOutputCount of them.
    std::vector<Ref<GraphConnection>> m_inputs, m_outputs;
    int m_stateInputCount = 0, m_stateOutputCount = 0;
    bool m_assembled = false;
    std::vector<Ref<IAssemblage>> m_assembledClasses;
    bool m_isMoveable = true, m_isRotateable = true, m_isScaleable = true, m_isScaleableUniform = true,
         m_isCopyable = true, m_isRemovable = true, m_isModifiable = true, m_isFlippable = true, m_isLinkable = true,
         m_isSelectable = true;

  protected:
    void Unlink() override;
    /// The entity and its transform.
    void AssembleElement();
};

/// An element with elements below it. One with a class puts an object of it onto the field.
class GraphNode : public GraphElement {
  public:
    TYPE_NAME(GraphNode)
    void Construct(GraphNodeType nodeType, std::string name = "GraphNode");

    GraphElement* GetElement(uint32_t id) const;
    GraphElement* GetElement(std::string_view name) const;
    std::vector<GraphElement*> GetElements(std::string_view name) const;
    /// In front of all others; one that is there already stays in its place.
    void AddElement(GraphElement* element);
    bool RemoveElement(GraphElement* element);
    /// Takes over what was read for it, and links its connections.
    void AdoptChildren(std::vector<Ref<GraphElement>> children);

    void Initialize() override;
    void Assemble() override;
    void Clear(bool isReset) override;
    void Reset() override;
    void Dispose() override;
    void Update() override;
    void Trigger() override;
    void CopyAttributes(const GraphElement& source) override;

    GraphNodeType m_nodeType = GraphNodeType::Normal;
    std::string m_assembleClassType;
    std::vector<Ref<GraphElement>> m_childElements;
    bool m_rotateChilds = true, m_moveChilds = true;  ///< the editor carries them along
    float m_minDistanceFromParent = 0, m_maxDistanceFromParent = 0;

  protected:
    void Unlink() override;
};

/// What stands at a connection.
struct ConnectionLabel {
    std::string m_label;
    LabelType m_labelType = LabelType::None;
    float m_value = 1, m_range = 0, m_minValue = -9999, m_maxValue = 9999;
    float Calculate(float resourceCount) const { return m_value * resourceCount; }
};

/// Leads from one element to another under the same parent.
class GraphConnection : public GraphElement {
  public:
    TYPE_NAME(GraphConnection)
    void Construct(std::string name);
    void Construct(GraphElement* start, GraphElement* end);

    void Initialize() override;
    void Assemble() override;
    void Dispose() override;
    void Trigger() override;
    virtual void Pull() {}
    /// Finds the label's place on the way.
    Vector3 GetPosition() override;
    void CalculateStartPosition(bool reassemble);
    void CalculateEndPosition(bool reassemble);

    ConnectionType m_connectionType = ConnectionType::Link;
    ConnectionLabel m_label;
    uint32_t m_startId = 0, m_endId = 0;  ///< as they are stored; 0 for none
    float m_length = 0;
    float m_labelPos = 0.75f;  ///< as a share of the way
    Ref<GraphElement> m_start, m_end;
    std::vector<Vector3> m_points;

  protected:
    void Unlink() override;
};
