/*
 * Keeps a list of undoable steps and replays them in either direction. A step records what it
 * needs when it is constructed and adds itself through UndoManager::Add(); Undo() and Redo() then
 * move an index along the list and apply the step there. Steps name elements by id and look them
 * up in the current layer each time, because an element that was removed comes back as a copy.
 * Elements that aren't found are skipped.
 */
#include "editor/UndoManager.h"

#include "editor/Placing.h"
#include "level/LevelManager.h"

namespace Corbeline {

namespace {

LevelLayer* CurrentLayer() {
    return LevelManager::m_currentLevel ? LevelManager::m_currentLevel->m_currentLayer.Get() : nullptr;
}

GraphElement* Find(uint32_t id) {
    const LevelLayer* layer = CurrentLayer();
    return layer ? layer->GetElement(id) : nullptr;
}

std::vector<Vector3> ValuesOf(const GraphElements& elements, Vector3 GraphElement::* value) {
    std::vector<Vector3> values;
    // Values stand in the order of the elements, so index i here belongs to index i of IdsOf() for
    // the same list.
    for (const Ref<GraphElement>& element : elements)
        values.push_back((*element).*value);
    return values;
}

/// Gives the elements their values back, as far as there are any.
template <class Set>
void SetValues(const std::vector<uint32_t>& ids, const std::vector<Vector3>& values, Set set) {
    // A parent must stand before a child that goes along with it. The parent's change carries the
    // child too, and the child's own value then sets it right; the other way round, the child
    // would be shifted once more.
    for (size_t i = 0; i < ids.size() && i < values.size(); ++i) {
        GraphElement* element = Find(ids[i]);
        if (!element) continue;
        set(*element, values[i]);
        element->Reset();
    }
}

}  // namespace

// --- The steps

void UndoManager::Add(UndoAction* step) {
    // The newest step stands first and m_currentStep counts those undone. With C, B, A and C
    // undone, adding D destroys C and leaves D, B, A, since C can't be redone on top of D.
    while (m_currentStep > 0) {
        m_steps.front()->Destroy();
        m_steps.erase(m_steps.begin());
        --m_currentStep;
    }
    m_steps.insert(m_steps.begin(), step);
    // One step is added per call, so dropping the oldest one is enough to keep the limit.
    if (m_steps.size() <= m_maxSteps) return;
    m_steps.back()->Destroy();
    m_steps.pop_back();
}

void UndoManager::Undo() {
    GizmoManager::Update();
    if (m_currentStep < m_steps.size()) {
        // The index points at the newest step that still counts; the one just before it is what
        // Redo() takes.
        m_steps[m_currentStep]->ApplyUndo();
        ++m_currentStep;
    }
    // Steps may change the selection or replace elements, so the gizmos have to be made again for
    // what is there now.
    GizmoManager::Update();
}

void UndoManager::Redo() {
    GizmoManager::Update();
    if (m_currentStep > 0) {
        --m_currentStep;
        m_steps[m_currentStep]->ApplyRedo();
    }
    GizmoManager::Update();
}

void UndoManager::Purge() {
    for (const Ref<UndoAction>& step : m_steps)
        step->Destroy();
    m_steps.clear();
    m_currentStep = 0;
}

// --- What they do

UndoAction::Ids UndoAction::IdsOf(const GraphElements& elements) {
    Ids ids;
    for (const Ref<GraphElement>& element : elements)
        ids.push_back(element->m_id);
    return ids;
}

void MoveUndoAction::Construct(const GraphElements& elements, const std::vector<Vector3>& originalPositions) {
    m_elements = IdsOf(elements);
    m_originalPositions = originalPositions;
    // The elements must have been moved already, as their present positions are taken for the new
    // ones. The old ones come from the caller in the same order.
    m_newPositions = ValuesOf(elements, &GraphElement::m_position);
    UndoManager::Add(this);
}

void MoveUndoAction::Apply(const std::vector<Vector3>& positions) const {
    SetValues(m_elements, positions, &PlaceElement);
}

void RotateUndoAction::Construct(const GraphElements& elements,
                                 const std::vector<Vector3>& originalRotations) {
    m_elements = IdsOf(elements);
    m_originalRotations = originalRotations;
    m_newRotations = ValuesOf(elements, &GraphElement::m_rotation);
    UndoManager::Add(this);
}

void RotateUndoAction::Apply(const std::vector<Vector3>& rotations) const {
    SetValues(m_elements, rotations, &TurnElement);
}

void FlipUndoAction::Construct(const GraphElements& elements) {
    m_elements = IdsOf(elements);
    UndoManager::Add(this);
}

// Flipping twice restores the element, so no old value has to be stored.
void FlipUndoAction::Flip() const {
    for (const uint32_t id : m_elements) {
        GraphElement* element = Find(id);
        if (!element) continue;
        element->m_flipped = !element->m_flipped;
        element->Reset();
    }
}

// Takes copies of the elements and their connections, so it must run while these are still in
// place, before a removal.
void PresenceUndoAction::Keep(const GraphElements& elements) {
    m_elementIDs = IdsOf(elements);
    for (const Ref<GraphElement>& element : elements) {
        m_elements.push_back(element->DeepCopy());
        m_elements.back()->Clear(false);
        for (const auto* connections : {&element->m_inputs, &element->m_outputs}) {
            for (const Ref<GraphConnection>& connection : *connections) {
                // A connection with a loose end can't be tied up again by two ids, so it isn't
                // kept.
                if (!connection->m_start || !connection->m_end) continue;
                // A connection between two kept elements is stored twice, as the output of one and
                // the input of the other; BringBack() sorts that out.
                m_links.push_back(
                    {connection->DeepCopy(), connection->m_start->m_id, connection->m_end->m_id});
                m_links.back().connection->Clear(false);
            }
        }
    }
}

void PresenceUndoAction::BringBack() const {
    LevelLayer* layer = CurrentLayer();
    if (!layer) return;
    GraphElements elements;
    for (const Ref<GraphElement>& kept : m_elements) {
        // Puts in a copy of the kept copy, so the step can bring the element back again after
        // another undo and redo.
        GraphElement* element = elements.emplace_back(kept->DeepCopy());
        layer->AddElement(element);
        element->Assemble();
    }
    // Comes after all elements are in the layer, since both ends are looked up there. This relies
    // on copies having the same ids as their originals.
    for (const Link& link : m_links) {
        GraphElement *start = Find(link.startId), *end = Find(link.endId);
        const bool isThere = Find(link.connection->m_id);  // between two that have come back
        if (!start || !end || isThere) continue;
        GraphElement* copy = link.connection->DeepCopy();
        layer->AddElement(copy);
        start->AddOutput(dynamic_cast<GraphConnection*>(copy));
        end->AddInput(dynamic_cast<GraphConnection*>(copy));
        copy->GetPosition();
    }
    GizmoManager::SetSelection(elements);
}

void PresenceUndoAction::TakeAway() const {
    // Deselects first, while the elements are still there to be told.
    GizmoManager::ClearSelection();
    for (const uint32_t id : m_elementIDs) {
        if (GraphElement* element = Find(id)) element->Dispose();
    }
}

void PresenceUndoAction::Destroy() {
    // The kept copies themselves were not put into a layer, so the step has to dispose of them.
    for (const Ref<GraphElement>& kept : m_elements)
        kept->Dispose();
    for (const Link& link : m_links)
        link.connection->Dispose();
    m_elements.clear();
    m_links.clear();
    UndoAction::Destroy();
}

void RemoveUndoAction::Construct(const GraphElements& elements) {
    Keep(elements);
    UndoManager::Add(this);
}

void CopyUndoAction::Construct(const GraphElements& originals, const GraphElements& copies) {
    m_originalElementIDs = IdsOf(originals);
    // Keeps the copies, as they are what goes and comes back; the originals are needed by id
    // alone.
    Keep(copies);
    UndoManager::Add(this);
}

void CopyUndoAction::ApplyUndo() {
    TakeAway();
    // Once the copies are gone, the selection goes back to the originals, to the last one found
    // that can be selected.
    for (const uint32_t id : m_originalElementIDs) {
        if (GraphElement* element = Find(id)) GizmoManager::AddToSelection(element);
    }
}

void SelectUndoAction::Construct(const GraphElements& before, const GraphElements& after) {
    m_oldElements = IdsOf(before);
    m_newElements = IdsOf(after);
    UndoManager::Add(this);
}

void SelectUndoAction::Select(const Ids& ids) {
    // An empty list of ids ends here with nothing selected, which is how a step restores an empty
    // selection.
    GizmoManager::ClearSelection();
    for (const uint32_t id : ids) {
        if (GraphElement* element = Find(id)) GizmoManager::AddToSelection(element);
    }
}

}  // namespace Corbeline
