/*
 * Draws a dashed frame for an army's half of the field. The constructor asks Dashes for the
 * corners of each side, builds one mesh per side and hangs them all on one entity, which Destroy
 * removes.
 */
#include "battle/field/ArmyBorder.h"

#include "battle/field/BrindlemarkLevel.h"
#include "content/AssetTables.h"
#include "content/ResourceManager.h"
#include "engine/Mesh.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

// Returns four corners per dash, in order round the rectangle, with the dashes centred on the way.
// For a way of 10 and a length of 1 there are 5 dashes using 9, so the first begins at 0.5. The
// length must be above zero.
std::vector<Vector2> ArmyBorder::Dashes(Vector2 from, Vector2 to, float width, float length) {
    const float way = glm::distance(from, to);
    const int count = static_cast<int>(way / (2 * length));
    // Also catches a way of zero, before the division by it below.
    if (count < 1) return {};
    const Vector2 along = (to - from) / way, across = Vector2(-along.y, along.x) * (width / 2);
    const float used = static_cast<float>(2 * count - 1) * length;
    std::vector<Vector2> corners;
    for (int i = 0; i < count; ++i) {
        const Vector2 begin = from + along * ((way - used) / 2 + static_cast<float>(2 * i) * length);
        const Vector2 end = begin + along * length;
        for (const Vector2 corner : {begin + across, end + across, end - across, begin - across})
            corners.push_back(corner);
    }
    return corners;
}

ArmyBorder::ArmyBorder(const BrindlemarkLevel& level, Color color, bool hasGap) {
    constexpr float kDepth = -0.04f, kTilt = 0.70710677f, kAlpha = 0.65f;
    constexpr int kUnderUnits = 10, kOverUnits = 100;
    const float w = level.m_editWidth / 2, h = level.m_editHeight / 2;
    // Level lines are wider and their dashes shorter, so all sides look alike when heights are
    // seen shortened by kTilt. A height of 20 gives widths of 0.2 and about 0.283.
    const float upright = level.m_editHeight * 0.01f, level_ = upright / kTilt;
    m_entity = EntityManager::AddEntity("Army border");
    color.a = kAlpha;
    const auto add = [&](Vector2 from, Vector2 to, bool isLevel, int order) {
        const std::vector<Vector2> corners =
            Dashes(from, to, isLevel ? level_ : upright, 3 * upright * (isLevel ? kTilt : 1));
        if (corners.empty()) return;
        auto* mesh = New<Engine::Mesh>("Army border");
        for (const Vector2 corner : corners)
            mesh->m_positions.emplace_back(corner, kDepth);
        // Two triangles per dash; this relies on the corner order of Dashes.
        for (uint32_t i = 0; i < corners.size(); i += 4)
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
                mesh->m_triangles.push_back(i + corner);
        mesh->m_colors.assign(corners.size(), color);
        mesh->m_uvs.assign(corners.size(), Vector2(0.5f));
        PrefabC* shown = PrefabS::AddMeshComponent(
            TransformS::AddComponent(m_entity), {-w - 1, 0, 0}, mesh,
            ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::SolidMat_Material), CameraS::m_mainCamera);
        shown->p_object->Find<Engine::MeshRenderer>()->m_sortingOrder = order;
    };
    add({-w, h}, {w, h}, true, kUnderUnits);
    add({-w, -h}, {w, -h}, true, kOverUnits);
    add({w, h}, {w, -h}, false, kUnderUnits);
    if (hasGap) {
        // The opening runs from 0.533 h down to -0.133 h: for h = 15, from 8 to -2.
        add({-w, h}, {-w, h * (1 - 2 / 3.0f + 0.2f)}, false, kOverUnits);
        add({-w, -h}, {-w, -h * (1 - 2 / 3.0f - 0.2f)}, false, kOverUnits);
    } else {
        add({-w, h}, {-w, -h}, false, kOverUnits);
    }
}

void ArmyBorder::Destroy() {
    if (m_entity) EntityManager::RemoveEntity(m_entity);
    Retire();
}

}  // namespace Brindlemark
