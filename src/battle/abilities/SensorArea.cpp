/*
 * Keeps a kinematic sensor body that searches move about and query for what touches it. Create has
 * to succeed before Find gives results, and Remove drops the entity and both handles.
 */
#include "battle/abilities/SensorArea.h"

#include <cmath>

#include "battle/abilities/TargetQueries.h"
#include "framework/Entity.h"
#include "physics/CollisionTypes.h"
#include "ui/draw/DebugDraw.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

float AngleTowards(Vector2 from, Vector2 to) {
    // Zero is straight up and left turns are positive: a place to the right gives -pi/2.
    return std::atan2(from.x - to.x, to.y - from.y);
}

void SensorArea::Create(const std::vector<Vector2>& outline) {
    Remove();
    // Fewer than three points enclose nothing. The former area is gone by now, so Find returns an
    // empty list.
    if (outline.size() < 3) return;
    m_tc = EntityManager::AddEntityWithTC("targetArea");
    m_tc->forceRotation = true;
    const ucpShapeSettings settings{.mass = 1, .collisionType = CollisionType::Sensor, .sensor = true};
    m_cmb = ChipmunkProS::AddKinematicBody(m_tc, {ucpPolyShape(outline, settings)});
}

void SensorArea::Remove() {
    if (m_tc) EntityManager::RemoveEntity(m_tc->p_entity);
    m_tc = nullptr;
    m_cmb = nullptr;
}

std::vector<ucpPointQueryInfo> SensorArea::Find(Vector3 place, float angle, const ucpShapeFilter& filter,
                                                int maxResults) const {
    if (!m_cmb) return {};
    TransformS::SetGlobalPosition(m_tc, place);
    ucpBodySetPos(m_cmb->body, place);
    ucpBodySetAngle(m_cmb->body, angle);
    const ucpShapeId shape = m_cmb->shapes.front().shapePtr;
    // Set anew for each search, so one area serves different filters.
    ucpShapeSetFilter(shape, filter);
    return Brindlemark::Find<ucpPointQueryInfo>(
        maxResults, [&](std::span<ucpPointQueryInfo> results) { return ucpSpaceShapeQuery(shape, results); });
}

std::vector<Vector2> SensorArea::Cone(float range, float arc) {
    arc = std::min(arc, 360.0f);
    const int segments = static_cast<int>(std::ceil(arc));
    if (!(segments >= 2 && range > 0)) return {};
    // One segment per degree, centred on straight up: an arc of 60 starts at 90 - 30 = 60 and ends
    // at 120.
    std::vector<Vector2> outline = DebugDraw::GetArc(range, segments, arc, 90 - arc / 2);
    outline.insert(outline.begin(), Vector2(0));
    return outline;
}

}  // namespace Brindlemark
