#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/Factory.h"
#include "level/GraphElement.h"

namespace Corbeline {

class BasicGizmo;
using GraphElements = std::vector<Ref<GraphElement>>;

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
    /// After the camera moved.
    static void UpdatePosition();
    static void Hide();
    static void Show();
    /// Once per frame, for screens whose gizmos do something by themselves.
    static void StepSelectedGizmos();

    /// For a layer's table of the gizmos that its elements name; called once, when the game starts.
    static void AddGizmoClasses(std::span<const Maker<BasicGizmo>> classes);
    /// The element's own gizmo class when there is one of that name, else the usual one for its kind. Empty
    /// for elements without gizmo.
    static std::string GetGizmoType(const GraphElement* element);
    /// The elements themselves, or the nodes above them.
    static GraphElements GetParents(const GraphElements& elements);

  private:
    friend class BasicGizmo;
    static void DestroyGizmos(std::vector<Ref<BasicGizmo>>& gizmos);
    static void AddGizmo(std::vector<Ref<BasicGizmo>>& gizmos, GraphElement* element);

    static inline GraphElements m_selection;
    static inline std::vector<Ref<BasicGizmo>> m_parentGizmos, m_childGizmos;
};

}  // namespace Corbeline
