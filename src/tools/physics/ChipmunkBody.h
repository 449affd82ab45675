#pragma once

#include <functional>
#include <vector>

#include "engine/SceneObject.h"
#include "physics/ChipmunkProS.h"

class PrefabC;

/// Physics that a scene describes: bodies, what they are made of and how they hang together are components of
/// its objects. They do nothing until somebody builds them; from then on the objects follow their bodies.
/// Destroying a component also takes away what was built for it.
namespace ChipmunkEditor {

class ChipmunkConstraint;
class ChipmunkShape;

class ChipmunkBase : public Engine::Component {
  public:
    /// From this object's coordinates to a body's, with the body's own scale; to the world's without one.
    Matrix4 BodyRelativeMatrix(const Engine::SceneObject* body) const;
};

class ChipmunkBody final : public ChipmunkBase {
  public:
    COMPONENT(ChipmunkBody)
    enum class ChipmunkBodyType { Dynamic, Kinematic, Static };

    ChipmunkBodyType m_bodyType = ChipmunkBodyType::Dynamic;

    Handle<TransformC> m_TC;
    Handle<ChipmunkBodyC> m_body;
    /// Lets the scene's object follow the transform.
    Handle<PrefabC> m_prefab;
    std::vector<Handle<ChipmunkShape>> m_bodyShapes;
    std::vector<Handle<ChipmunkConstraint>> m_bodyConstraints;
    /// Those that the last CreateChipmunkComponents built.
    std::vector<Handle<ChipmunkBody>> m_prefabBodies;

    /// Builds bodies with their shapes and joints, one step for all after the other, so that each joint finds
    /// both of its bodies.
    static void Build(const std::vector<ChipmunkBody*>& bodies, const std::function<Entity*()>& entityOfNext,
                      bool creatingWithScene);
    /// Builds this body and the active ones below it, all on one entity.
    void CreateChipmunkComponents(Entity* entity);

    /// Takes the object out of its parent, so that bodies hang side by side. The object follows the transform
    /// when it had a parent, or is built with its scene.
    TransformC* CreateTransformC(Entity* entity, bool creatingWithScene);
    ChipmunkBodyC* CreateChipmunkBody();
    void AddShapesToBody();
    void CreateConstraints();
    void DestroyAllChipmunkConstraints();

    /// (0, 0) without a body.
    Vector2 Position() const;
    /// A kinematic body gets the speed that covers the way in this frame, and pushes what it meets.
    void SetPosition(Vector2 value);

  private:
    void OnDestroyed() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};

}  // namespace ChipmunkEditor
