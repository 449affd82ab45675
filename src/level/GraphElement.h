#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

class Entity;
class GraphConnection;
class GraphElement;
class GraphNode;
class StoredKeys;
class TouchAreaC;
class TransformC;

enum class GraphElementType { Connection = 0, Graph = 1, Node = 2 };

enum class GraphNodeType : uint32_t {
    Normal = 0,
    Child = 1,             ///< is moved with its parent, and within a distance from it by itself
    IndependentChild = 2,  ///< can also be turned, copied and so on by itself
    Invisible = 3,
    Slot = 4,
    Logic = 5,
};
enum class ConnectionType { Link = 0, Resource = 1, State = 2 };
enum class SlotType { Input = 0, Output = 1, Internal = 2, Command = 3, Property = 4 };
enum class LabelType : uint32_t {
    None = 0,
    FixedValue = 1,
    Probability = 2,
    Equal = 3,
    NotEqual = 4,
    Less = 5,
    Greater = 6,
    LessOrEqual = 7,
    GreaterOrEqual = 8,
    WithinRange = 9,
    OutsideRange = 10,
    Trigger = 11,
    ReverseTrigger = 12,
    Dice = 13,
    ChangeValue = 14,
    ChangeInterval = 15,
    ChangeProbability = 16,
    ChangeMultipler = 17,
    ChangeCapacity = 18,
};

/// What the game has on the field for an element of the level: a group of units, for example. Its class has a
/// Construct(GraphElement*) and stands in a table for AddAssemblageClasses.
class IAssemblage : public Object {
  public:
    /// The element was moved: what stands there follows.
    virtual void SyncPositionToGraphElementPosition() = 0;
    virtual void Destroy() = 0;

    Ref<GraphElement> m_graphElement;
    /// The root first.
    std::vector<Handle<Entity>> m_assembledEntities;
};

/// A part of a level, as it is stored and edited. Assembling puts it onto the field, clearing takes it away
/// again. Its class's name is the one that stored levels have for it, with its namespace and a point:
///
///     TYPE_NAME(Brindlemark.UnitGroupNode)
class GraphElement : public Object {
  public:
    /// Takes a new id.
    void Construct(std::string name);

    /// Lists what is stored, both for reading and for writing. Subclasses call the base's first. One that is
    /// read is not constructed: it has its first values, and then this.
    virtual void Store(StoredKeys& keys);
    /// The whole level has been read.
    virtual void AfterRead() {}

    /// What the editor may do with it.
    virtual void SetPropertyDefaults();
    virtual void Select(bool select);

    virtual Vector3 GetPosition() { return m_position; }
    /// Where a connection that comes from the point meets the element.
    Vector3 GetConnectionPosition(Vector3 point) const;

    // A connection has one end and one start: a new one takes the place of the old. It is assembled at once.
    void AddInput(GraphConnection* connection);
    void AddOutput(GraphConnection* connection);
    bool RemoveInput(GraphConnection* connection);
    bool RemoveOutput(GraphConnection* connection);

    /// Finds what it is connected to.
    virtual void Initialize() {}
    virtual void Assemble();
    /// isReset says that it is assembled again right away.
    virtual void Clear(bool isReset);
    virtual void Reset();
    /// Clears it and takes it out of its level, with its connections, for good.
    virtual void Dispose();

    /// Once per frame.
    virtual void Update() {}
    virtual void Trigger() {}

    // The editor has done this with it, or is about to remove it. Opponents' levels are flipped as a whole.
    virtual void Copied() {}
    virtual void Flipped() {}
    virtual void Linked() {}
    virtual void Removed() {}

    /// A copy with all that is below it, with the same ids, but under no parent.
    GraphElement* DeepCopy();
    /// Copies those attributes that are not stored.
    virtual void CopyAttributes(const GraphElement& source);

    // Both only while it is assembled.
    Handle<TransformC> m_TC;
    Handle<TouchAreaC> m_TAC;

    Ref<GraphNode> m_parentElement;
    GraphElementType m_elementType = GraphElementType::Node;
    /// The class of its gizmo in the editor; the usual one for its kind when empty.
    std::string m_gizmoType;
    std::string m_name;
    /// From 1 up; those of one level differ.
    uint32_t m_id = 0;
    float m_radius = 25, m_width = 50, m_height = 50;
    bool m_isRect = false;
    Vector3 m_position{0}, m_rotation{0}, m_scale{1};
    bool m_flipped = false;
    /// Neither updated nor triggered; always so until it is assembled.
    bool m_disabled = true;
    bool m_disabledAtStart = true;
    bool m_selected = false;
    bool m_assembled = false;

    /// What ends here and what begins here. Those for states come first, as many as the counts say.
    std::vector<Ref<GraphConnection>> m_inputs, m_outputs;
    int m_stateInputCount = 0, m_stateOutputCount = 0;

    std::vector<Ref<IAssemblage>> m_assembledClasses;

    bool m_isMoveable = false, m_isRotateable = false, m_isScaleable = false, m_isScaleableUniform = false,
         m_isCopyable = false, m_isRemovable = false, m_isModifiable = false, m_isFlippable = false,
         m_isLinkable = false, m_isSelectable = false;

  protected:
    void Unlink() override;
};

/// An element with others below it. One with an assemble class has an object of it on the field.
class GraphNode : public GraphElement {
  public:
    TYPE_NAME(GraphNode)
    void Construct(GraphNodeType nodeType, std::string name = "GraphNode");
    /// As wide and high as one unit.
    void Construct(GraphNodeType nodeType, std::string assembleClassType, std::string name, Vector3 position,
                   Vector3 rotation = Vector3(0), Vector3 scale = Vector3(1));

    void Store(StoredKeys& keys) override;
    void AfterRead() override;
    void SetPropertyDefaults() override;

    // Among the elements right below it; the first one, or none.
    GraphElement* GetElement(uint32_t id) const;
    GraphElement* GetElement(std::string_view name) const;
    std::vector<GraphElement*> GetElements(std::string_view name) const;
    /// In front of the others. One that is there already stays in its place.
    void AddElement(GraphElement* element);
    /// Answers whether it was there.
    bool RemoveElement(GraphElement* element);

    void Initialize() override;
    void Assemble() override;
    void Clear(bool isReset) override;
    void Reset() override;
    void Dispose() override;
    void Update() override;
    /// Pulls what comes in and triggers what it leads to. A way back to it ends there.
    void Trigger() override;
    void CopyAttributes(const GraphElement& source) override;

    GraphNodeType m_nodeType = GraphNodeType::Normal;
    /// From a table for AddAssemblageClasses: "Brindlemark.UnitGroup". None when empty.
    std::string m_assembleClassType;
    /// The newest first.
    std::vector<Ref<GraphElement>> m_childElements;
    /// When the editor moves it, the elements below it go along.
    bool m_moveChilds = true;
    /// How far the editor can move it from its parent; anywhere when both are 0.
    float m_minDistanceFromParent = 0, m_maxDistanceFromParent = 0;

  protected:
    void Unlink() override;

  private:
    void TellRemoved();

    bool m_isTriggering = false;
};

/// Stands for nodes of another graph.
class GraphSlotNode final : public GraphNode {
  public:
    TYPE_NAME(GraphSlotNode)
    void Construct(GraphNodeType nodeType, std::string name, Vector3 position, Vector3 rotation);

    void Store(StoredKeys& keys) override;
    void Assemble() override { m_assembled = true; }

    SlotType m_slotType = SlotType::Input;
    std::vector<int> m_externalNodeIds;
};

class Pool final : public GraphNode {
  public:
    TYPE_NAME(Pool)
    void Construct(std::string name) { GraphNode::Construct(GraphNodeType::Normal, std::move(name)); }
};

/// How much goes over a connection, and when.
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
    GraphConnection() { m_elementType = GraphElementType::Connection; }
    /// Without ends.
    void Construct(std::string name);
    void Construct(GraphElement* start, GraphElement* end);

    void Store(StoredKeys& keys) override;
    void Select(bool select) override;
    /// Finds the place of the label on the path, which is also the element's.
    Vector3 GetPosition() override;

    void Initialize() override;
    void Assemble() override;
    void Dispose() override;
    void Update() override;
    void Trigger() override;
    virtual void Pull() {}
    void CopyAttributes(const GraphElement& source) override;

    // Bring the path's ends to the edges of what it connects.
    void CalculateStartPosition(bool reassemble);
    void CalculateEndPosition(bool reassemble);

    ConnectionType m_connectionType = ConnectionType::Link;
    ConnectionLabel m_label;
    /// As stored; 0 for none.
    uint32_t m_startId = 0, m_endId = 0;
    /// Of the path, and the label's place on it as a share.
    float m_length = 0, m_labelPos = 0.75f;
    Ref<GraphElement> m_start, m_end;
    /// The path, two points at least.
    std::vector<Vector3> m_points{Vector3(0), Vector3(0)};
    bool m_isHighlighted = false;

  protected:
    void Connect(GraphElement* start, GraphElement* end);
    void Unlink() override;

  private:
    friend class GraphNode;
    /// Connects it to what has the stored ids.
    void FindEnds();
    void Draw(bool highlight);

    bool m_isTriggering = false;
};

/// Turns what it connects on and off.
class StateConnection final : public GraphConnection {
  public:
    TYPE_NAME(StateConnection)
    StateConnection() { m_connectionType = ConnectionType::State; }
    void Construct(GraphElement* start, GraphElement* end);
};

/// Moves as much of the start's resource as its label says, between two resource nodes.
class ResourceConnection final : public GraphConnection {
  public:
    TYPE_NAME(ResourceConnection)
    ResourceConnection() { m_connectionType = ConnectionType::Resource; }
    void Construct(GraphElement* start, GraphElement* end);
    void Pull() override;
};

/// What a trigger does. "AllOrNone" only where there is enough.
enum class PullMode : uint32_t {
    PullAny = 0,
    PullAllOrNone = 1,
    PullAndTriggerAny = 2,
    PullAndTriggerAllOrNone = 3,
    TriggerAny = 4,
    TriggerAllOrNone = 5,
};
enum class TriggerMode : uint32_t { Automatic = 0, Interactive = 1, OnStart = 2, Passive = 3 };

/// Holds some of a resource, which flows over resource connections.
class ResourceGraphNode final : public GraphNode {
  public:
    TYPE_NAME(ResourceGraphNode)
    void Construct(GraphNodeType nodeType) { GraphNode::Construct(nodeType, "ResourceGraphNode"); }

    void Store(StoredKeys& keys) override;
    void Update() override;
    void Trigger() override;
    /// Whether what comes in over the inputs from that one on is there.
    bool EnoughResourcesToPull(size_t startIndex) const;
    /// Whether it has what the outputs from that one on take.
    bool ResourceDemandSatisfied(size_t startIndex) const;

    PullMode m_pullMode = PullMode::PullAny;
    /// By the timer, or else by the flag.
    TriggerMode m_triggerMode = TriggerMode::Passive;
    bool m_triggerFlag = false;                        ///< triggers it in the next update
    double m_triggerTimer = 0, m_triggerInterval = 0;  ///< seconds; in each update when 0
    float m_resourceCount = 0, m_maxResourceCount = -1;

  private:
    bool m_isTriggering = false;
};
