/*
 * Builds a dashed circle as two meshes under one transform, the coloured ring and its shadow, by
 * making part of a full circle's vertices transparent.
 */
#include "battle/units/DashedRing.h"

#include "content/ResourceManager.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/PrefabS.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

void AddDashedRing(TransformC* tc, const DashedRing& ring) {
    const auto add = [&](const char* color, int sortingOrder, float depth) {
        GGData circle(DebugDraw::GetCircle(ring.radius, ring.segments, Vector2(0), true));
        circle.SetColor(color);
        // With the defaults, i % 9 runs from 0 to 8: vertices 0 to 4 keep their colour and 5 to 8
        // lose their alpha, so the dashes need no meshes of their own.
        for (size_t i = 0; i < circle.m_vertices.size(); ++i)
            if (static_cast<int>(i) % ring.period >= ring.dash) circle.m_vertices[i].color.a = 0;
        PrefabC* shown = PrefabS::AddMeshComponent(
            tc, {0, 0, depth},
            GeometryGenerator::GeneratePathMesh(circle, ring.width, GeometryGenerator::Position::Center,
                                                true),
            ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::Line16Mat_Material), CameraS::m_mainCamera);
        shown->p_object->Find<Engine::MeshRenderer>()->m_sortingOrder = sortingOrder;
    };
    add(ring.color, 30, 0);
    add("00000077", 29, 0.1f);
}

}  // namespace Brindlemark
