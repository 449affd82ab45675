/*
 * Puts copies of library objects on a tile of painted ground, each with a circle on the tile's
 * static body, and takes them away again. PickList turns probabilities into repeated entries, and
 * AddTestProp takes an index into that list.
 */
#include "tools/ground/Props.h"

#include <algorithm>

#include "engine/Template.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"
#include "physics/CollisionTypes.h"

namespace Corbeline {

using namespace ChipmunkProWrapper;

void AGPropSettings::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("radius", m_radius);
    fields.Read("probability", m_propability);
}

void AGPropStorage::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("density", m_density);
    fields.Read("props", m_propLibrary);
}

std::vector<AGPropSettings*> AGPropStorage::PickList() const {
    std::vector<AGPropSettings*> list;
    for (const Handle<Engine::SceneObject>& prop : m_propLibrary) {
        AGPropSettings* settings = prop ? prop->Find<AGPropSettings>() : nullptr;
        // Repeats stand for weight: probabilities of 1 and 3 give four entries, three of them the
        // second thing's. Negative ones count as 0, and empty handles or objects without settings
        // are left out.
        if (settings)
            list.insert(list.end(), static_cast<size_t>(std::max(settings->m_propability, 0)), settings);
    }
    return list;
}

void AutoGeometryProps::Construct(TransformC* tile, AGPropStorage* storage) {
    m_tile = tile;
    m_propStorage = storage;
    m_staticBody = ChipmunkProS::AddStaticBody(tile);
}

void AutoGeometryProps::Destroy() {
    // The circles hang on the static body, so they go before it does.
    RemoveProps();
    ChipmunkProS::RemoveBody(m_staticBody);
    Retire();
}

bool AutoGeometryProps::AddTestProp(Vector3 pos, Vector3 normal, size_t propIndex) {
    constexpr float kInFront = 90;
    const std::vector<AGPropSettings*> list =
        m_propStorage ? m_propStorage->PickList() : std::vector<AGPropSettings*>();
    if (propIndex >= list.size()) return false;
    Engine::SceneObject* object = list[propIndex]->Owner()->Copy();
    object->SetParent(m_tile->transform);
    object->SetPosition(pos - Vector3(0, 0, kInFront));
    object->SetRotation(LookRotation(normal, {0, 1, 0}));
    object->SetActive(true);

    // The circle's centre is given in the body's own coordinates, while pos is in the world's.
    // Only x and y matter here, so the shift in depth above doesn't reach the physics.
    const Vector2 place = ucpBodyWorld2Local(m_staticBody->body, Vector2(pos));
    const ucpShapeId shape =
        ucpCircleShapeNew(m_staticBody->body, list[propIndex]->m_radius, place, CollisionType::None);
    ucpShapeSetLayers(shape, 1, 1);
    ucpSpaceAddShape(shape);
    m_props.push_back({object, shape});
    return true;
}

void AutoGeometryProps::RemoveProps() {
    while (!m_props.empty()) {
        const AutoGeometryProp last = m_props.back();
        m_props.pop_back();
        // The object may be gone already; its circle still has to be removed.
        if (last.m_go) last.m_go->Destroy();
        ucpRemoveShape(last.m_cpShape);
    }
}

}  // namespace Corbeline
