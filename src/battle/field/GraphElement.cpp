#include "battle/field/GraphElement.h"

#include "battle/field/LevelClasses.h"
#include "battle/field/LevelManager.h"
#include "battle/field/LevelSerializer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"

namespace {

Vector3 Direction(Vector3 way) {
    const float length = glm::length(way);
    return length <= 1e-5f ? Vector3(0) : way / length;
}

bool TakeOut(std::vector<Ref<GraphConnection>>& list, int& stateCount, GraphConnection* connection) {
    const auto place = std::find(list.begin(), list.end(), connection);
    if (place == list.end()) return false;
    if (connection->m_connectionType == ConnectionType::State) --stateCount;
    list.erase(place);
    return true;
}

void PutIn(std::vector<Ref<GraphConnection>>& list, int& stateCount, GraphConnection* connection) {
    if (connection->m_connectionType == ConnectionType::State) {
        list.insert(list.begin() + stateCount++, connection);
    } else {
        list.push_back(connection);
    }
}

}  // namespace

void GraphElement::Construct(std::string name) {
    m_name = std::move(name);
    m_id = LevelManager::GetUniqueId();
}

Vector3 GraphElement::GetConnectionPosition(Vector3 point) const {
    return m_position + Direction(point - m_position) * m_width;
}

void GraphElement::AddInput(GraphConnection* connection) {
    if (connection->m_end) connection->m_end->RemoveInput(connection);
    PutIn(m_inputs, m_stateInputCount, connection);
    connection->m_end = this;
    connection->m_points.back() = m_position;
    connection->CalculateStartPosition(false);
    connection->CalculateEndPosition(false);
    connection->Reset();
}

void GraphElement::AddOutput(GraphConnection* connection) {
    if (connection->m_start) connection->m_start->RemoveOutput(connection);
    PutIn(m_outputs, m_stateOutputCount, connection);
    connection->m_start = this;
    connection->m_points.front() = m_position;
    connection->CalculateEndPosition(false);
    connection->CalculateStartPosition(false);
    connection->Reset();
}

bool GraphElement::RemoveInput(GraphConnection* connection) {
    if (!TakeOut(m_inputs, m_stateInputCount, connection)) return false;
    connection->m_end = nullptr;
    return true;
}

bool GraphElement::RemoveOutput(GraphConnection* connection) {
    if (!TakeOut(m_outputs, m_stateOutputCount, connection)) return false;
    connection->m_start = nullptr;
    return true;
}

void GraphElement::AssembleElement() {
    if (!m_disabledAtStart) m_disabled = false;
    if (!m_TC) {
        m_TC = EntityManager::AddEntityWithTC(m_name);
        m_TC->transform->SetName(m_name);
        TransformS::SetGlobalTransform(m_TC, m_position, m_rotation);
    }
    m_assembled = true;
}

void GraphElement::Assemble() {
    AssembleElement();
}

void GraphElement::Clear(bool /*isReset*/) {
    while (!m_assembledClasses.empty()) {
        const Ref<IAssemblage> last = std::move(m_assembledClasses.back());
        m_assembledClasses.pop_back();
        last->Destroy();
    }
    if (m_TC) EntityManager::RemoveEntity(m_TC->p_entity);
    m_TC = nullptr;
    m_TAC = nullptr;
    m_assembled = false;
}

void GraphElement::Reset() {
    Clear(true);
    Assemble();
}

void GraphElement::Dispose() {
    if (IsRetired()) return;
    Clear(false);
    for (auto* connections : {&m_inputs, &m_outputs}) {
        while (!connections->empty()) {
            const Ref<GraphConnection> last = connections->back();
            last->Dispose();
            if (!connections->empty() && connections->back() == last) connections->pop_back();
        }
    }
    if (m_parentElement) m_parentElement->RemoveElement(this);
    Retire();
}

void GraphElement::Unlink() {
    m_parentElement = nullptr;
    m_inputs.clear();
    m_outputs.clear();
    m_assembledClasses.clear();
}

GraphElement* GraphElement::DeepCopy() const {
    GraphElement* copy = LevelSerializer::Copy(this);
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

void GraphNode::Construct(GraphNodeType nodeType, std::string name) {
    GraphElement::Construct(std::move(name));
    m_nodeType = nodeType;
}

void GraphNode::Unlink() {
    GraphElement::Unlink();
    m_childElements.clear();
}

GraphElement* GraphNode::GetElement(uint32_t id) const {
    const auto found = std::ranges::find(m_childElements, id, [](const auto& child) { return child->m_id; });
    return found == m_childElements.end() ? nullptr : found->Get();
}

GraphElement* GraphNode::GetElement(std::string_view name) const {
    const auto found = std::ranges::find(m_childElements, name, [](const auto& child) { return std::string_view(child->m_name); });
    return found == m_childElements.end() ? nullptr : found->Get();
}

std::vector<GraphElement*> GraphNode::GetElements(std::string_view name) const {
    std::vector<GraphElement*> elements;
    for (const Ref<GraphElement>& child : m_childElements)
        if (child->m_name == name) elements.push_back(child);
    return elements;
}

void GraphNode::AddElement(GraphElement* element) {
    element->m_parentElement = this;
    if (std::ranges::find(m_childElements, Ref<GraphElement>(element)) == m_childElements.end())
        m_childElements.insert(m_childElements.begin(), element);
}

bool GraphNode::RemoveElement(GraphElement* element) {
    return std::erase(m_childElements, Ref<GraphElement>(element)) > 0;
}

void GraphNode::AdoptChildren(std::vector<Ref<GraphElement>> children) {
    m_childElements = std::move(children);
    for (const Ref<GraphElement>& child : m_childElements)
        child->m_parentElement = this;
    for (const Ref<GraphElement>& child : m_childElements) {
        auto* connection = dynamic_cast<GraphConnection*>(child.Get());
        if (!connection) continue;
        if (GraphElement* start = connection->m_startId ? GetElement(connection->m_startId) : nullptr)
            start->AddOutput(connection);
        if (GraphElement* end = connection->m_endId ? GetElement(connection->m_endId) : nullptr)
            end->AddInput(connection);
    }
}

void GraphNode::Initialize() {
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Initialize();
}

void GraphNode::Assemble() {
    AssembleElement();
    if (!m_assembleClassType.empty()) {
        if (IAssemblage* assemblage = MakeAssemblage(m_assembleClassType, this)) {
            m_assembledClasses.push_back(assemblage);
            if (LevelManager::m_currentLevel) LevelManager::m_currentLevel->AddItem(m_assembleClassType);
        }
    }
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Assemble();
}

void GraphNode::Clear(bool isReset) {
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Clear(isReset);
    GraphElement::Clear(isReset);
}

void GraphNode::Reset() {
    if (!m_assembleClassType.empty() && LevelManager::m_currentLevel)
        LevelManager::m_currentLevel->RemoveItem(m_assembleClassType);
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Reset();
    GraphElement::Reset();
}

void GraphNode::Dispose() {
    if (IsRetired()) return;
    if (!m_assembleClassType.empty() && LevelManager::m_currentLevel)
        LevelManager::m_currentLevel->RemoveItem(m_assembleClassType);
    while (!m_childElements.empty()) {
        const Ref<GraphElement> last = m_childElements.back();
        last->Dispose();
        if (!m_childElements.empty() && m_childElements.back() == last) m_childElements.pop_back();
    }
    GraphElement::Dispose();
}

void GraphNode::Update() {
    if (m_disabled) return;
    for (size_t i = 0; i < m_childElements.size(); ++i)
        m_childElements[i]->Update();
}

void GraphNode::Trigger() {
    if (m_disabled) return;
    for (size_t i = 0; i < m_inputs.size(); ++i)
        m_inputs[i]->Pull();
    for (size_t i = 0; i < m_outputs.size(); ++i)
        m_outputs[i]->Trigger();
}

void GraphNode::CopyAttributes(const GraphElement& source) {
    GraphElement::CopyAttributes(source);
    const auto* node = dynamic_cast<const GraphNode*>(&source);
    if (!node) return;
    m_minDistanceFromParent = node->m_minDistanceFromParent;
    m_maxDistanceFromParent = node->m_maxDistanceFromParent;
    for (size_t i = 0; i < std::min(m_childElements.size(), node->m_childElements.size()); ++i)
        m_childElements[i]->CopyAttributes(*node->m_childElements[i]);
}

void GraphConnection::Construct(std::string name) {
    GraphElement::Construct(std::move(name));
    m_elementType = GraphElementType::Connection;
    m_points = {Vector3(0), Vector3(0)};
}

void GraphConnection::Construct(GraphElement* start, GraphElement* end) {
    Construct("GeConnection");
    m_disabledAtStart = false;
    start->AddOutput(this);
    end->AddInput(this);
}

void GraphConnection::Unlink() {
    GraphElement::Unlink();
    m_start = m_end = nullptr;
}

void GraphConnection::Initialize() {
    if (m_parentElement) {
        if (GraphElement* start = m_startId ? m_parentElement->GetElement(m_startId) : nullptr) start->AddOutput(this);
        if (GraphElement* end = m_endId ? m_parentElement->GetElement(m_endId) : nullptr) end->AddInput(this);
    }
    GetPosition();
}

void GraphConnection::Assemble() {
    AssembleElement();
    GetPosition();
    if (CameraS::m_mainCamera) m_TAC = TouchAreaS::AddCircleArea(m_TC, "Select", m_radius, CameraS::m_mainCamera);
}

void GraphConnection::Dispose() {
    if (IsRetired()) return;
    if (m_start) m_start->RemoveOutput(this);
    if (m_end) m_end->RemoveInput(this);
    GraphElement::Dispose();
}

void GraphConnection::Trigger() {
    if (m_end) m_end->Trigger();
}

Vector3 GraphConnection::GetPosition() {
    m_length = 0;
    for (size_t i = 1; i < m_points.size(); ++i)
        m_length += glm::distance(m_points[i - 1], m_points[i]);
    const float target = m_length * m_labelPos;
    float passed = 0;
    Vector3 base = m_points.front(), direction(0);
    for (size_t i = 1; i < m_points.size(); ++i) {
        const float length = glm::distance(m_points[i - 1], m_points[i]);
        direction = Direction(m_points[i] - m_points[i - 1]);
        if (passed + length > target) {
            base = m_points[i - 1];
            break;
        }
        passed += length;
    }
    m_position = base + direction * (target - passed);
    return m_position;
}

void GraphConnection::CalculateStartPosition(bool reassemble) {
    if (m_start && m_points.size() > 1) m_points.front() = m_start->GetConnectionPosition(m_points[1]);
    if (reassemble) Reset();
}

void GraphConnection::CalculateEndPosition(bool reassemble) {
    if (m_end && m_points.size() > 1)
        m_points.back() = m_end->GetConnectionPosition(m_points[m_points.size() - 2]);
    if (reassemble) Reset();
}
