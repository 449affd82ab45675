#pragma once

#include "framework/TouchAreaS.h"
#include "level/GraphElement.h"

class Level;

namespace Corbeline {

/// The entities that stand on the field for an element, and the area through which a touch selects it. Units,
/// groups and projectiles derive from it; some have no element.
class Assemblage : public IAssemblage {
  public:
    TYPE_NAME(Corbeline.Assemblage)
    /// For those that are initialized later.
    void Construct() {}
    void Construct(GraphElement* element) { Assemblage::Initialize(element); }

    /// Makes the root entity, on the current level.
    virtual void Initialize(GraphElement* element);
    /// Removes all its entities.
    void Destroy() override;
    void RemoveAssembledEntity(Entity* entity);

    /// Takes the bodies to where their transforms are.
    void SyncPositionToGraphElementPosition() override;

    // The area that SelectionTouchHandler hears of; on the element's own transform when none is given. The
    // element takes over its size. One that has an area keeps it.
    void CreateGraphElementTouchArea(Engine::Mesh* collisionMesh, TransformC* parentTC = nullptr);
    void CreateGraphElementTouchArea(float radius, TransformC* parentTC = nullptr);
    void CreateGraphElementTouchArea(float width, float height, TransformC* parentTC = nullptr);

    /// A tap selects the element, another one deselects it.
    virtual void SelectionTouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool touchIsSecondary,
                                       const TouchList& touches);

    /// Whether the current screen is an editor.
    static bool IsInEditor();

    Ref<Level> m_level;
    Handle<Entity> m_entity;

  protected:
    void Unlink() override;

  private:
    TransformC* PlaceOfArea(TransformC* parentTC) const;
    void UseArea(TouchAreaC* area);
};

}  // namespace Corbeline
