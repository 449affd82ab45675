/*
 * Keeps a level as a tree of nodes, with connections between elements under the same parent, and
 * puts it onto the field and takes it off again. Store handles the same keys for reading and
 * writing; a connection that is read knows its ends by id until FindEnds looks them up among its
 * siblings. Assemble creates the entity and the assemblage, Clear removes them, and Dispose also
 * cuts the links for good. Update passes down the tree in each frame, while Trigger travels along
 * the connections from node to node. An element and its connection point to each other, so
 * AddInput, AddOutput and their opposites change both sides together.
 */
#include "level/GraphElement.h"

#include <algorithm>
#include <stdexcept>

#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "level/StoredKeys.h"
#include "ui/draw/DebugDraw.h"

namespace {

// Gives a zero vector for lengths up to 1e-5 instead of dividing by almost nothing, so callers
// that add a multiple of it simply stay where they are.
Vector3 Direction(Vector3 way) {
    const float length = glm::length(way);
    return length <= 1e-5f ? Vector3(0) : way / length;
}

using Connections = std::vector<Ref<GraphConnection>>;

// Keeps the state connections in front, with stateCount as the border. With one state connection
// and one link in the list, the count is 1: a new state connection goes in at index 1, before the
// link, and the count becomes 2.
void Insert(Connections& list, int& stateCount, GraphConnection* connection) {
    if (connection->m_connectionType == ConnectionType::State) {
        list.insert(list.begin() + stateCount++, connection);
    } else {
        list.push_back(connection);
    }
}

// The type decides whether the count goes down, so a connection must not change its
// m_connectionType while it is in a list, or the border between the two kinds shifts.
bool Remove(Connections& list, int& stateCount, GraphConnection* connection) {
    const auto place = std::find(list.begin(), list.end(), connection);
    if (place == list.end()) return false;
    if (connection->m_connectionType == ConnectionType::State) --stateCount;
    list.erase(place);
    return true;
}

/// Each leaves the list when it is disposed of, and may take others along.
template <class T>
void DisposeOfAll(std::vector<Ref<T>>& list) {
    // Begins again from the back in each round, because one Dispose can shorten the list by
    // several: a node takes its connections along, and they may stand in this same list. The Ref
    // keeps the element alive until the comparison, and popping one that is still there makes sure
    // that the loop ends.
    while (!list.empty()) {
        const Ref<T> last = list.back();
        last->Dispose();
        if (!list.empty() && list.back() == last) list.pop_back();
    }
}

}  // namespace

// --- Elements

void GraphElement::Construct(std::string name) {
    m_name = std::move(name);
    m_id = LevelManager::GetUniqueId();
    // Virtual, and called from Construct rather than a constructor, so a node gets GraphNode's
    // wider set of permissions here.
    SetPropertyDefaults();
}

void GraphElement::Store(StoredKeys& keys) {
    keys.Enumeration("elementType", "GraphElementType", m_elementType, GraphElementType::Node);
    keys.Key("name", m_name);
    keys.Key("id", m_id);
    keys.Key("pX", m_position.x);
    keys.Key("pY", m_position.y);
    keys.Key("pZ", m_position.z);
    keys.Key("rX", m_rotation.x);
    keys.Key("rY", m_rotation.y);
    keys.Key("rZ", m_rotation.z);
    keys.Key("sX", m_scale.x);
    keys.Key("sY", m_scale.y);
    keys.Key("sZ", m_scale.z);
    keys.Key("flipped", m_flipped);
    keys.Key("width", m_width);
    keys.Key("height", m_height);
    // Worked out before the key is asked for, so that it stands when no radius is stored: a width
    // of 80 and a height of 40 give 30.
    if (keys.IsReading()) m_radius = (m_width + m_height) * 0.25f;
    keys.Optional("radius", m_radius);
    keys.Key("isRect", m_isRect);
    keys.Key("disabled", m_disabledAtStart);
    // An empty type is not written, which is why reading has to treat the key as optional.
    if (keys.IsReading() || !m_gizmoType.empty()) keys.Optional("gizmoType", m_gizmoType);
    if (!keys.IsReading()) return;
    // Ids beyond that are no counter's, and would make the next ones begin again.
    if (m_id > INT32_MAX) keys.Refuse("an id is too high");
    // Moves the counter past a higher id that was read, so that new elements don't repeat it. With
    // the counter at 10, an id of 25 makes it 26, and an id of 7 leaves it alone.
    if (m_id > LevelManager::m_uniqueID) LevelManager::m_uniqueID = m_id + 1;
}

void GraphElement::SetPropertyDefaults() {
    m_isSelectable = m_isRemovable = true;
}

void GraphElement::Select(bool select) {
    if (m_isSelectable) m_selected = select;
}

// The distance from the centre is m_width, whatever the height is. For an element at the origin
// with a width of 50, a connection from (200, 0, 0) meets it at (50, 0, 0). A point at the centre
// gives the centre.
Vector3 GraphElement::GetConnectionPosition(Vector3 point) const {
    return m_position + Direction(point - m_position) * m_width;
}

void GraphElement::AddInput(GraphConnection* connection) {
    // Must come before m_end changes, since RemoveInput sets it to null. It also keeps a
    // connection that is added to the same element again from being listed twice.
    if (connection->m_end) connection->m_end->RemoveInput(connection);
    Insert(m_inputs, m_stateInputCount, connection);
    connection->m_end = this;
    connection->m_points.back() = m_position;
    // The start comes first because, on a path of two points, it aims at the end that was just
    // set; the end then aims at the corrected start. AddOutput does the same the other way round.
    // Neither call reassembles, so the Reset below is the single one.
    connection->CalculateStartPosition(false);
    connection->CalculateEndPosition(false);
    connection->Reset();
}

void GraphElement::AddOutput(GraphConnection* connection) {
    if (connection->m_start) connection->m_start->RemoveOutput(connection);
    Insert(m_outputs, m_stateOutputCount, connection);
    connection->m_start = this;
    connection->m_points.front() = m_position;
    connection->CalculateEndPosition(false);
    connection->CalculateStartPosition(false);
    connection->Reset();
}

bool GraphElement::RemoveInput(GraphConnection* connection) {
    if (!Remove(m_inputs, m_stateInputCount, connection)) return false;
    connection->m_end = nullptr;
    return true;
}

bool GraphElement::RemoveOutput(GraphConnection* connection) {
    if (!Remove(m_outputs, m_stateOutputCount, connection)) return false;
    connection->m_start = nullptr;
    return true;
}

void GraphElement::Assemble() {
    // Clear leaves m_disabled as it is, so an element that was switched on by something else stays
    // on through a Reset.
    if (!m_disabledAtStart) m_disabled = false;
    if (!m_TC) {
        m_TC = EntityManager::AddEntityWithTC();
        m_TC->transform->SetName(m_name);
        TransformS::SetGlobalTransform(m_TC, m_position, m_rotation);
    }
    m_assembled = true;
}

void GraphElement::Clear(bool /*isReset*/) {
    while (!m_assembledClasses.empty()) {
        // Taken out of the list before it is destroyed, so that whatever Destroy sets off no
        // longer finds it there, while the local Ref keeps it alive for the call.
        const Ref<IAssemblage> last = std::move(m_assembledClasses.back());
        m_assembledClasses.pop_back();
        last->Destroy();
    }
    if (m_TC) EntityManager::RemoveEntity(m_TC->p_entity);
    // Both handles have to be null again, because the next Assemble makes a new entity or touch
    // area only where it finds none.
    m_TC = nullptr;
    m_TAC = nullptr;
    m_assembled = false;
}

void GraphElement::Reset() {
    Clear(true);
    Assemble();
}

void GraphElement::Dispose() {
    Clear(false);
    DisposeOfAll(m_inputs);
    DisposeOfAll(m_outputs);
    if (m_parentElement) m_parentElement->RemoveElement(this);
    Retire();
}

// Parents and children, and elements and connections, hold references to each other. Dropping them
// here breaks these circles.
void GraphElement::Unlink() {
    m_parentElement = nullptr;
    m_inputs.clear();
    m_outputs.clear();
    m_assembledClasses.clear();
}

GraphElement* GraphElement::DeepCopy() {
    // The way through bytes carries what Store lists. A new field that copies should keep has to
    // be either there or in CopyAttributes.
    GraphElement* copy =
        LevelSerializer::DeSerializeGraphFromBytes(LevelSerializer::SerializeGraphToBytes(this));
    if (!copy)
        throw std::logic_error("level elements of the class " + std::string(TypeName()) + " can't be read");
    copy->CopyAttributes(*this);
    return copy;
}

void GraphElement::CopyAttributes(const GraphElement& source) {
    m_isMoveable = source.m_isMoveable;
    m_isRotateable = source.m_isRotateable;
    m_isScaleable = source.m_isScaleable;
    m_isScaleableUniform = source.m_isScaleableUniform;
    m_isCopyable = source.m_isCopyable;
    m_isRemovable = source.m_isRemovable;
    m_isModifiable = source.m_isModifiable;
    m_isFlippable = source.m_isFlippable;
    m_isLinkable = source.m_isLinkable;
}

// --- Nodes

void GraphNode::Construct(GraphNodeType nodeType, std::string name) {
    GraphElement::Construct(std::move(name));
    m_nodeType = nodeType;
}

void GraphNode::Construct(GraphNodeType nodeType, std::string assembleClassType, std::string name,
                          Vector3 position, Vector3 rotation, Vector3 scale) {
    Construct(nodeType, std::move(name));
    m_assembleClassType = std::move(assembleClassType);
    m_position = position;
    m_rotation = rotation;
    m_scale = scale;
    m_width = m_height = 1;
}

void GraphNode::Store(StoredKeys& keys) {
    GraphElement::Store(keys);
    keys.Number("nodeType", m_nodeType, GraphNodeType::Logic);
    keys.Elements("elements", "GraphElement", m_childElements);
    keys.Key("assembleClassType", m_assembleClassType);
    // A class name that no table knows becomes empty, so the node is assembled without an
    // assemblage, and TellRemoved doesn't report an item that was never added.
    if (keys.IsReading() && !HasAssemblageClass(m_assembleClassType)) m_assembleClassType.clear();
}

void GraphNode::AfterRead() {
    // Done when the whole level is there, since the ends of a connection may stand behind it in
    // the list.
    for (const Ref<GraphElement>& child : m_childElements) {
        if (auto* connection = dynamic_cast<GraphConnection*>(child.Get())) connection->FindEnds();
    }
}

void GraphNode::SetPropertyDefaults() {
    m_isMoveable = m_isRotateable = m_isScaleable = m_isScaleableUniform = m_isCopyable = m_isRemovable =
        m_isModifiable = m_isFlippable = m_isLinkable = m_isSelectable = true;
}

GraphElement* GraphNode::GetElement(uint32_t id) const {
    const auto hasId = [&](const Ref<GraphElement>& child) { return child->m_id == id; };
    const auto found = std::find_if(m_childElements.begin(), m_childElements.end(), hasId);
    return found == m_childElements.end() ? nullptr : found->Get();
}

GraphElement* GraphNode::GetElement(std::string_view name) const {
    const auto hasName = [&](const Ref<GraphElement>& child) { return child->m_name == name; };
    const auto found = std::find_if(m_childElements.begin(), m_childElements.end(), hasName);
    return found == m_childElements.end() ? nullptr : found->Get();
}

std::vector<GraphElement*> GraphNode::GetElements(std::string_view name) const {
    std::vector<GraphElement*> found;
    for (const Ref<GraphElement>& child : m_childElements) {
        if (child->m_name == name) found.push_back(child);
    }
    return found;
}

void GraphNode::AddElement(GraphElement* element) {
    // The new parent is set even when the element is in the list already. A former parent's list
    // is not touched: the caller has to remove it there first.
    element->m_parentElement = this;
    if (std::find(m_childElements.begin(), m_childElements.end(), element) == m_childElements.end()) {
        m_childElements.insert(m_childElements.begin(), element);
    }
}

bool GraphNode::RemoveElement(GraphElement* element) {
    // Changes the list alone; the element's m_parentElement stays as it was.
    return std::erase(m_childElements, element) > 0;
}

void GraphNode::Initialize() {
    // By index, and with the size asked for each time, because a call may change the list, which
    // an iterator would not survive.
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Initialize();
}

void GraphNode::Assemble() {
    // The base goes first, so that the entity exists when the assemblage is made for this node;
    // the children follow when their parent stands. Assemble adds an assemblage on each call, so a
    // node that is assembled already needs Clear before it.
    GraphElement::Assemble();
    if (IAssemblage* assemblage = MakeAssemblage(m_assembleClassType, this)) {
        m_assembledClasses.push_back(assemblage);
        if (LevelManager::m_currentLevel) LevelManager::m_currentLevel->AddItem(m_assembleClassType);
    }
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Assemble();
}

void GraphNode::Clear(bool isReset) {
    // The children go before the node that they belong to. The level's item is not taken back
    // here, so callers that need that use TellRemoved before.
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Clear(isReset);
    GraphElement::Clear(isReset);
}

void GraphNode::TellRemoved() {
    // Relies on m_assembled, which Clear sets to false, so it has to run before any Clear.
    if (!m_assembled || m_assembleClassType.empty() || !LevelManager::m_currentLevel) return;
    LevelManager::m_currentLevel->RemoveItem(m_assembleClassType);
}

void GraphNode::Reset() {
    TellRemoved();
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Reset();
    Clear(true);
    Assemble();
}

void GraphNode::Dispose() {
    // Ends a second call at once, so the item is not reported twice.
    if (IsRetired()) return;
    TellRemoved();
    DisposeOfAll(m_childElements);
    GraphElement::Dispose();
}

void GraphNode::Unlink() {
    GraphElement::Unlink();
    m_childElements.clear();
}

void GraphNode::Update() {
    // A disabled node holds back everything below it too, whatever the children's own flags say.
    if (m_disabled) return;
    for (size_t i = 0; i < m_childElements.size(); ++i) {
        // Keeps the child alive through its own Update, even if that takes it out of the list.
        const Ref<GraphElement> child = m_childElements[i];
        Guarded(child, "Update", [&] { child->Update(); });
    }
}

void GraphNode::Trigger() {
    // The flag ends circles: when A triggers B and B leads back to A, the second call to A returns
    // at once. ScopedValue puts the flag back when the method is left.
    if (m_disabled || m_isTriggering) return;
    ScopedValue<bool> triggering(m_isTriggering, true);
    // All inputs are pulled before the first output is triggered, so what follows finds this node
    // with everything that came in.
    for (size_t i = 0; i < m_inputs.size(); ++i)
        m_inputs[i]->Pull();
    for (size_t i = 0; i < m_outputs.size(); ++i)
        m_outputs[i]->Trigger();
}

void GraphNode::CopyAttributes(const GraphElement& source) {
    GraphElement::CopyAttributes(source);
    // The cast throws when the source is no node, and at() throws when it has fewer children.
    // Children are matched by their place, so both trees must have the same shape and order, as a
    // fresh copy and its source do.
    const auto& node = dynamic_cast<const GraphNode&>(source);
    m_minDistanceFromParent = node.m_minDistanceFromParent;
    m_maxDistanceFromParent = node.m_maxDistanceFromParent;
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->CopyAttributes(*node.m_childElements.at(i));
}

void GraphSlotNode::Construct(GraphNodeType nodeType, std::string name, Vector3 position, Vector3 rotation) {
    GraphNode::Construct(nodeType, std::move(name));
    m_position = position;
    m_rotation = rotation;
    m_width = m_height = 15;
}

void GraphSlotNode::Store(StoredKeys& keys) {
    GraphNode::Store(keys);
    keys.Enumeration("slotType", "SlotType", m_slotType, SlotType::Property);
    keys.Key("externalNodes", m_externalNodeIds);
}

// --- Connections

void GraphConnection::Construct(std::string name) {
    GraphElement::Construct(std::move(name));
}

void GraphConnection::Construct(GraphElement* start, GraphElement* end) {
    Construct("GeConnection");
    Connect(start, end);
}

void StateConnection::Construct(GraphElement* start, GraphElement* end) {
    GraphConnection::Construct("StateConnection");
    Connect(start, end);
}

void ResourceConnection::Construct(GraphElement* start, GraphElement* end) {
    GraphConnection::Construct("ResourceConnection");
    Connect(start, end);
}

void GraphConnection::Connect(GraphElement* start, GraphElement* end) {
    // Has to be set before the ends are added, because AddOutput already assembles the connection
    // and reads it then. After AddOutput alone there is no end yet, so nothing is drawn until
    // AddInput.
    m_disabledAtStart = false;
    start->AddOutput(this);
    end->AddInput(this);
}

void GraphConnection::Store(StoredKeys& keys) {
    GraphElement::Store(keys);
    // The ids are brought up to date from the real ends just before writing. In between they may
    // be old, so m_start and m_end are what counts.
    if (!keys.IsReading()) {
        m_startId = m_start ? m_start->m_id : 0;
        m_endId = m_end ? m_end->m_id : 0;
    }
    keys.Key("points", m_points);
    keys.Part("label", "ConnectionLabel", [this](StoredKeys& label) {
        label.Key("label", m_label.m_label);
        label.Number("labelType", m_label.m_labelType, LabelType::ChangeCapacity);
        label.Key("range", m_label.m_range);
        label.Key("min", m_label.m_minValue);
        label.Key("max", m_label.m_maxValue);
    });
    keys.Enumeration("connectionType", "ConnectionType", m_connectionType, ConnectionType::State);
    keys.Key("startId", m_startId);
    keys.Key("endId", m_endId);
    keys.Key("labelPos", m_labelPos);
    // Other methods use the first, second, last and last but one point without a check, so there
    // must be two at least.
    if (m_points.size() < 2) m_points.resize(2);
}

void GraphConnection::Select(bool select) {
    GraphElement::Select(select);
    // Selecting needs no drawing here, because Update draws a selected connection in each frame
    // while it is enabled.
    if (!select) Draw(false);
}

// Also renews m_length and m_position, so a position set from outside doesn't last. For points (0,
// 0), (100, 0) and (100, 100) with a m_labelPos of 0.75, the length is 200 and the target 150. The
// first segment covers 100, so the second is the one, and the remaining 50 along it give (100,
// 50).
Vector3 GraphConnection::GetPosition() {
    m_length = 0;
    for (size_t i = 1; i < m_points.size(); ++i)
        m_length += glm::distance(m_points[i - 1], m_points[i]);

    const float target = m_length * m_labelPos;
    float passed = 0;
    Vector3 base = m_points.front(), direction(0);
    for (size_t i = 1; i < m_points.size(); ++i) {
        direction = Direction(m_points[i] - m_points[i - 1]);
        const float length = glm::distance(m_points[i - 1], m_points[i]);
        if (passed + length > target) {
            base = m_points[i - 1];
            break;
        }
        passed += length;
    }
    m_position = base + direction * (target - passed);
    return m_position;
}

void GraphConnection::FindEnds() {
    if (!m_parentElement) return;
    // An id of 0 leaves that end alone, so a connection made by Connect and never stored keeps its
    // ends when Initialize comes here. Finding the same end again is harmless for the lists, since
    // AddOutput and AddInput take the connection out first.
    GraphElement* start = m_startId ? m_parentElement->GetElement(m_startId) : nullptr;
    if (start) start->AddOutput(this);
    GraphElement* end = m_endId ? m_parentElement->GetElement(m_endId) : nullptr;
    if (end) end->AddInput(this);
}

void GraphConnection::Initialize() {
    FindEnds();
    GetPosition();
}

void GraphConnection::Assemble() {
    GraphElement::Assemble();
    // Before Draw, which moves the ends of the path to the centres of the elements and would
    // change the length that the label's place depends on.
    GetPosition();
    // Without a main camera there is no touch area, and m_TAC stays null.
    if (!m_TAC && CameraS::m_mainCamera)
        m_TAC = TouchAreaS::AddCircleArea(m_TC, "Select", m_radius, CameraS::m_mainCamera);
    Draw(false);
}

void GraphConnection::Dispose() {
    if (IsRetired()) return;
    // Leaves the lists of both ends first; this is what shortens the list that a disposing element
    // is working through.
    if (m_start) m_start->RemoveOutput(this);
    if (m_end) m_end->RemoveInput(this);
    GraphElement::Dispose();
}

void GraphConnection::Unlink() {
    GraphElement::Unlink();
    m_start = m_end = nullptr;
}

void GraphConnection::Update() {
    if (m_disabled) return;
    // Drawn anew in each frame while it or one of its ends is selected, so it follows an end that
    // is moved. Afterwards it is drawn once more without highlight, which clears m_isHighlighted,
    // and then left alone.
    if (m_selected || (m_start && m_start->m_selected) || (m_end && m_end->m_selected)) {
        Draw(true);
    } else if (m_isHighlighted) {
        Draw(false);
    }
}

void GraphConnection::Trigger() {
    if (!m_end || m_isTriggering) return;
    ScopedValue<bool> triggering(m_isTriggering, true);
    m_end->Trigger();
}

void GraphConnection::CopyAttributes(const GraphElement& source) {
    GraphElement::CopyAttributes(source);
    // The one field of the label that Store doesn't list, so a copy would otherwise fall back to
    // 1.
    m_label.m_value = dynamic_cast<const GraphConnection&>(source).m_label.m_value;
}

void GraphConnection::CalculateStartPosition(bool reassemble) {
    // Aims at the second point, so a path with bends leaves the element towards its first bend.
    if (m_start) m_points.front() = m_start->GetConnectionPosition(m_points[1]);
    if (reassemble) Reset();
}

void GraphConnection::CalculateEndPosition(bool reassemble) {
    if (m_end) m_points.back() = m_end->GetConnectionPosition(m_points[m_points.size() - 2]);
    if (reassemble) Reset();
}

void GraphConnection::Draw(bool highlight) {
    // Returns before m_isHighlighted is set, so the flag tells what was really asked of a
    // connection with both ends and an entity.
    if (!m_start || !m_end || !m_TC) return;
    m_isHighlighted = highlight;
    const Vector3 way = m_end->m_position - m_start->m_position, direction = Direction(way);
    TransformS::SetGlobalPosition(m_TC, m_start->m_position + way * 0.5f);
    // The path is brought up to date even without a camera. Points between the ends stay, but the
    // drawing is a single straight line.
    m_points.front() = m_start->m_position;
    m_points.back() = m_end->m_position;

    const Engine::Camera* camera = CameraS::m_mainCamera;
    if (!camera) return;
    const float grey = highlight ? 0.8f : 0.3f;
    // Applies to the drawing calls below and is put back at the end. Yellow is for the connection
    // itself being selected, light grey for one of its ends.
    ScopedValue<Color> color(DebugDraw::defaultColor,
                             m_selected ? Color{1, 235 / 255.0f, 4 / 255.0f, 1} : Color{grey, grey, grey, 1});
    // Measured from the middle, where the entity was put. From (0, 0) to (200, 0) the middle is
    // (100, 0), the tip is at 75, which is 25 short of the end's centre, and the arrowhead's sides
    // run back to (65, 10) and (65, -10).
    const Vector3 tip = way * 0.5f - direction * 25.0f, back = tip - direction * 10.0f;
    const Vector3 side = Direction({-way.y, way.x, 0}) * 10.0f;
    // Takes away the previous drawing first, or the lines of each frame would pile up.
    DebugDraw::Clear(camera, m_TC);
    DebugDraw::CreateLine(camera, m_TC, -tip, tip);
    DebugDraw::CreateLine(camera, m_TC, tip, back + side);
    DebugDraw::CreateLine(camera, m_TC, tip, back - side);
    DebugDraw::CreateCircle(camera, m_TC, Vector3(0), 5, false, 8);
}
