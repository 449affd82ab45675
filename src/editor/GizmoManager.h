#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "level/GraphElement.h"

namespace Corbeline {

class BasicGizmo;
using GraphElements = std::vector<Ref<GraphElement>>;

/// A row of a table of gizmo classes.
struct GizmoMaker {
    std::string_view name;
    BasicGizmo* (*make)(const GraphElements& elements);
};
template <class T>
constexpr GizmoMaker GizmoClass() {
    return {T::kTypeName, [](const GraphElements& elements) -> BasicGizmo* { return New<T>(elements); }};
}

/// What is selected in the editor, and the gizmos that it is edited with. One element is selected at most:
/// the one at the top, when another below it was meant. Who changes the selection calls Update() after it.
class GizmoManager {
  public:
    static const GraphElements& GetSelection() { return m_selection; }
    static void SetSelection(const GraphElements& elements);
    static void AddToSelection(GraphElement* element);
    static void AddToSelection(const GraphElements& elements);
    static void RemoveFromSelection(GraphElement* element);
    static void ClearSelection();

    /// Makes the gizmos anew.
    static void Update();
    static const std::vector<Ref<BasicGizmo>>& GetParentGizmos() { return m_parentGizmos; }
    /// Those of nodes within others.
    static const std::vector<Ref<BasicGizmo>>& GetChildGizmos() { return m_childGizmos; }
    /// After the camera moved.
    static void UpdatePosition();
    static void Hide();
    static void Show();
    /// Once per frame, for screens whose gizmos do something by themselves.
    static void StepSelectedGizmos();

    /// For a layer's table of the gizmos that its elements name; called once, when the game starts.
    static void AddGizmoClasses(std::span<const GizmoMaker> classes);
    /// The element's own gizmo class when there is one of that name, else the usual one for its kind. Empty
    /// for elements without gizmo.
    static std::string_view GetGizmoType(const GraphElement* element);
    /// The elements themselves, or the nodes above them.
    static GraphElements GetParents(const GraphElements& elements);

  private:
    static inline GraphElements m_selection;
    static inline std::vector<Ref<BasicGizmo>> m_parentGizmos, m_childGizmos;
};

}  // namespace Corbeline
