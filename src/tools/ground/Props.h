#pragma once

#include <vector>

#include "base/Factory.h"
#include "engine/SceneObject.h"
#include "native/ChipmunkProWrapper.h"

class ChipmunkBodyC;
class TransformC;

namespace Corbeline {

/// On a thing that can stand on painted ground.
class AGPropSettings final : public Engine::Component {
  public:
    COMPONENT(AGPropSettings)
    /// What bodies bump into.
    float m_radius = 30;
    /// How often it is taken, compared with others.
    int m_propability = 1;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

/// A library of such things, which are objects of the same template.
class AGPropStorage final : public Engine::Component {
  public:
    COMPONENT(AGPropStorage)
    float m_density = 0.5f;
    std::vector<Handle<Engine::SceneObject>> m_propLibrary;

    /// Each thing as many times as its probability says, so that any choice is a fair one.
    std::vector<AGPropSettings*> PickList() const;

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

/// What stands on a tile of painted ground, until the tile is built anew.
class AutoGeometryProps final : public Object {
  public:
    TYPE_NAME(Corbeline.AutoGeometryProps)
    void Construct(TransformC* tile, AGPropStorage* storage);
    void Destroy();

    /// A copy of one of the storage's pick list, upright on the ground, which ends in the direction of the
    /// normal. Answers false for one that isn't in the list.
    bool AddTestProp(Vector3 pos, Vector3 normal, size_t propIndex);
    /// The last one first.
    void RemoveProps();
    size_t Count() const { return m_props.size(); }

  private:
    struct AutoGeometryProp {
        Handle<Engine::SceneObject> m_go;
        ucpShapeId m_cpShape;
    };
    std::vector<AutoGeometryProp> m_props;
    Handle<TransformC> m_tile;
    Handle<ChipmunkBodyC> m_staticBody;
    Handle<AGPropStorage> m_propStorage;
};

}  // namespace Corbeline
