/*
 * Tracks the selected element and keeps two lists of gizmos for it, one of them for leaf nodes
 * that lie inside other nodes. A selection call climbs from the element to its outermost node and
 * puts that in place of the old selection. Update() then destroys both lists and fills them again,
 * finding the class of each gizmo by name in the registered tables. All of this state is static,
 * so gizmos match a new selection from the next Update() on.
 */
#include "editor/GizmoManager.h"

#include <algorithm>

#include "editor/Gizmo.h"

namespace Corbeline {

namespace {

constexpr GizmoMaker kGizmos[] = {GizmoClass<BasicGizmo>(), GizmoClass<ChildGizmo>(),
                                  GizmoClass<IndependentChildGizmo>(), GizmoClass<MultiGizmo>()};

// Held inside a function so that the list exists at its first use, even during static
// initialisation. The spans are mere views, so a registered table must live as long as lookups go
// on.
std::vector<std::span<const GizmoMaker>>& Tables() {
    static std::vector<std::span<const GizmoMaker>> tables{kGizmos};
    return tables;
}

// The first match wins and the built-in table stands first, so a table added later can't replace a
// built-in name.
const GizmoMaker* FindMaker(std::string_view name) {
    for (const std::span<const GizmoMaker> table : Tables()) {
        for (const GizmoMaker& maker : table) {
            if (maker.name == name) return &maker;
        }
    }
    return nullptr;
}

/// The node that the element belongs to; layers are none.
GraphNode* ParentNode(const GraphElement* element) {
    GraphNode* parent = element->m_parentElement;
    return parent && parent->m_elementType == GraphElementType::Node ? parent : nullptr;
}

/// None when it, or a node on the way up, can't be selected.
GraphElement* TopOf(GraphElement* element) {
    // For a leaf in a group in a root, the climb ends at the root. If the group can't be selected,
    // the answer is null, not the leaf.
    while (element && element->m_isSelectable) {
        GraphNode* parent = ParentNode(element);
        if (!parent) return element;
        element = parent;
    }
    return nullptr;
}

void AddGizmo(std::vector<Ref<BasicGizmo>>& gizmos, GraphElement* element) {
    const GizmoMaker* maker = FindMaker(GizmoManager::GetGizmoType(element));
    if (maker) gizmos.push_back(maker->make({element}));
}

void DestroyGizmos(std::vector<Ref<BasicGizmo>>& gizmos) {
    while (!gizmos.empty()) {
        // The gizmo leaves the list before Destroy() runs, so whatever that calls no longer finds
        // it there. The local Ref holds it until the round ends.
        const Ref<BasicGizmo> last = std::move(gizmos.back());
        gizmos.pop_back();
        last->Destroy();
    }
}

}  // namespace

// --- The selection

void GizmoManager::SetSelection(const GraphElements& elements) {
    ClearSelection();
    AddToSelection(elements);
}

void GizmoManager::AddToSelection(const GraphElements& elements) {
    // Each new top replaces the one before, so after A and B from different trees, B stays
    // selected.
    for (const Ref<GraphElement>& element : elements)
        AddToSelection(element);
}

void GizmoManager::AddToSelection(GraphElement* element) {
    GraphElement* top = TopOf(element);
    // Meaning the selected element again ends here, which spares it being deselected and selected
    // anew.
    if (!top || std::find(m_selection.begin(), m_selection.end(), top) != m_selection.end()) return;
    ClearSelection();
    m_selection.push_back(top);
    top->Select(true);
}

void GizmoManager::RemoveFromSelection(GraphElement* element) {
    const auto remove = [](GraphElement* selected) {
        if (std::erase(m_selection, selected) > 0) selected->Select(false);
    };
    GraphElement* top = TopOf(element);
    if (!top) return;
    if (const auto* node = dynamic_cast<const GraphNode*>(top)) {
        for (const Ref<GraphElement>& child : node->m_childElements)
            remove(child);
    }
    remove(top);
}

void GizmoManager::ClearSelection() {
    // The list is emptied first, so it already reads as empty while Select(false) runs. The local
    // copy holds the elements meanwhile.
    const GraphElements selected = std::exchange(m_selection, {});
    for (const Ref<GraphElement>& element : selected)
        element->Select(false);
}

// --- The gizmos

void GizmoManager::Update() {
    DestroyGizmos(m_parentGizmos);
    DestroyGizmos(m_childGizmos);
    // Those whose level has ended since.
    std::erase_if(m_selection, [](const GraphElement* element) { return element->IsRetired(); });
    // Walks a copy, so a change of the selection while gizmos are made doesn't invalidate the
    // loop.
    const GraphElements selected = m_selection;
    for (const Ref<GraphElement>& element : selected) {
        if (element->m_elementType == GraphElementType::Graph) continue;
        const auto* node = dynamic_cast<const GraphNode*>(element.Get());
        const bool isLeaf = node && node->m_childElements.empty();
        // A leaf without a parent gets no gizmo. One that lies directly on a layer has a parent
        // that is no node, so it goes on to the second branch below.
        if (isLeaf && !node->m_parentElement) continue;
        if (isLeaf && ParentNode(node)) {
            AddGizmo(m_childGizmos, element);
        } else if (!node || node->m_nodeType == GraphNodeType::Normal) {
            AddGizmo(m_parentGizmos, element);
        }
    }
}

void GizmoManager::UpdatePosition() {
    for (const auto* gizmos : {&m_parentGizmos, &m_childGizmos}) {
        for (size_t i = 0; i < gizmos->size(); ++i)
            (*gizmos)[i]->UpdatePosition();
    }
}

void GizmoManager::Hide() {
    for (const auto* gizmos : {&m_parentGizmos, &m_childGizmos}) {
        for (size_t i = 0; i < gizmos->size(); ++i)
            (*gizmos)[i]->Hide();
    }
}

void GizmoManager::Show() {
    for (const auto* gizmos : {&m_parentGizmos, &m_childGizmos}) {
        for (size_t i = 0; i < gizmos->size(); ++i)
            (*gizmos)[i]->Show();
    }
}

void GizmoManager::StepSelectedGizmos() {
    // Runs backwards and checks the index again, since a step may shrink the list. If the step at
    // 2 empties a list of three, 1 and 0 are skipped.
    for (size_t i = m_parentGizmos.size(); i-- > 0;) {
        if (i < m_parentGizmos.size()) m_parentGizmos[i]->StepForwardInTime();
    }
}

void GizmoManager::AddGizmoClasses(std::span<const GizmoMaker> classes) {
    // Tables are the same when they start at the same address; their contents aren't compared.
    const auto isSame = [&](std::span<const GizmoMaker> other) { return other.data() == classes.data(); };
    if (std::none_of(Tables().begin(), Tables().end(), isSame)) Tables().push_back(classes);
}

std::string_view GizmoManager::GetGizmoType(const GraphElement* element) {
    // A name that isn't registered falls through to the usual class for the node's type.
    if (FindMaker(element->m_gizmoType)) return element->m_gizmoType;
    const auto* node = dynamic_cast<const GraphNode*>(element);
    if (!node || node->m_nodeType == GraphNodeType::Normal) return BasicGizmo::kTypeName;
    if (node->m_nodeType == GraphNodeType::Child) return ChildGizmo::kTypeName;
    if (node->m_nodeType == GraphNodeType::IndependentChild) return IndependentChildGizmo::kTypeName;
    return {};
}

GraphElements GizmoManager::GetParents(const GraphElements& elements) {
    GraphElements parents;
    for (const Ref<GraphElement>& element : elements) {
        GraphNode* node = ParentNode(element);
        // Goes up one level, unlike the selection. Two children of A and a loose B give A and B,
        // in the order of first appearance.
        GraphElement* parent = node ? node : element.Get();
        if (std::find(parents.begin(), parents.end(), parent) == parents.end()) parents.push_back(parent);
    }
    return parents;
}

}  // namespace Corbeline
