#pragma once

#include "battle/field/GraphElement.h"
#include "framework/TouchAreaS.h"

class Level;

namespace Corbeline {

/// Entities that stand on the field for an element of the level. A touch selects the element.
class Assemblage : public IAssemblage {
  public:
    /// Makes the first entity.
    virtual void Initialize(GraphElement* element);
    void RemoveAssembledEntity(Entity* entity);
    void Destroy() override;
    /// After the element was moved: its bodies follow.
    void SyncPositionToGraphElementPosition() override;

    // A second touch area is not added.
    void CreateGraphElementTouchArea(float radius, TransformC* parentTC = nullptr);
    void CreateGraphElementTouchArea(float width, float height, TransformC* parentTC = nullptr);
    virtual void SelectionTouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool touchIsSecondary,
                                       const TouchList& touches);

    Ref<Level> m_level;
    Handle<Entity> m_entity;

  protected:
    void Unlink() override;

  private:
    void UseTouchArea(TouchAreaC* area);
};

/// What is selected on the field: one element at most. Whoever changes it calls Update().
class GizmoManager {
  public:
    static const std::vector<Ref<GraphElement>>& GetSelection() { return m_selection; }
    static void SetSelection(const std::vector<Ref<GraphElement>>& elements);
    /// The node at the top of the element's tree.
    static void AddToSelection(GraphElement* element);
    static void RemoveFromSelection(GraphElement* element);
    static void ClearSelection();
    static void Update();

  private:
    static inline std::vector<Ref<GraphElement>> m_selection;
};

}  // namespace Corbeline
