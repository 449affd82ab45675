/*
 * Turns finger positions on the screen into dabs on the field plane. StartDraw sets the brush
 * position, Draw then pulls it towards the finger in limited steps, and DrawLine spreads calls of
 * ActualDraw along the way and answers where the brush really got. The first Draw of a stroke
 * creates the outline, and EndDraw removes it. CreateBrush has to run before drawing, and again
 * when the zoom changes, since brush size and step length depend on it.
 */
#include "editor/DrawSolution.h"

#include <cmath>

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "editor/EditorState.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "ui/draw/GGData.h"

namespace Corbeline {

namespace {

Vector2 Shortened(Vector2 way, float length) {
    const float present = glm::length(way);
    // A way of length zero comes back as it is, so nothing is divided by zero.
    return present > length ? way * (length / present) : way;
}

Vector2 ToGrid(Vector2 point, float grid) {
    // Halves go to the even neighbour: on a grid of 10, 25 becomes 20 and 35 becomes 40.
    return Vector2(RoundHalfEven(point.x / grid), RoundHalfEven(point.y / grid)) * grid;
}

}  // namespace

void DrawSolution::Initialize() {
    CreateBrush(EditorState::GetZoom());
}

void DrawSolution::CreateBrush(float zoom) {
    m_brushSizeCurrent = Lerp(m_brushSizeMin, m_brushSizeMax, zoom);
    m_brush = Brush(m_brushSizeCurrent, HasSquareBrush(), m_flowRate, 0.5f);
}

void DrawSolution::StartDraw(Vector2 screenPos) {
    m_brushPos = DiscreteMove(Vector2(CameraS::OnPlane(screenPos, 0)) + m_brushOffset);
}

Vector2 DrawSolution::DiscreteMove(Vector2 place) {
    return EditorState::m_discreteMove ? ToGrid(place, EditorState::m_discreteGridSize) : place;
}

void DrawSolution::Draw(Vector2 screenPos, float /*pressure*/, Engine::TouchType /*touchType*/) {
    constexpr float kThreshold = 0.25f;
    if (LevelManager::m_currentLevel) LevelManager::m_currentLevel->ItemChanged();
    const Vector2 finger = DiscreteMove(Vector2(CameraS::OnPlane(screenPos, 0)));
    const Vector2 way = finger + m_brushOffset - m_brushPos;
    if (m_brushVisualTC) {
        TransformS::SetGlobalPosition(m_brushVisualTC, Vector3(finger, 0));
    } else {
        CreateBrushVisuals(Vector3(finger, 0));
    }
    if (m_brushSizeCurrent / 2 >= kThreshold && glm::length(way) <= kThreshold) return;
    // Half a brush at most per call: with size 12 and 15 to go it moves 6, and later calls cover
    // the rest.
    m_brushPos = DrawLine(m_brushPos, m_brushPos + Shortened(way, m_brushSizeCurrent / 2));
}

Vector2 DrawSolution::DrawLine(Vector2 start, Vector2 end) {
    const Vector2 way = end - start;
    if (EditorState::m_discreteMove) {
        const float grid = EditorState::m_discreteGridSize;
        // One cell at most, with each axis rounded separately: on a grid of 10, a way of (7, 7)
        // gives a diagonal step to (10, 10).
        const Vector2 step = ToGrid(Shortened(way, grid), grid);
        // The start is returned so that the brush stays put until the finger is far enough away
        // for a step.
        if (glm::length(step) < 1) return start;
        ActualDraw(start + step);
        return start + step;
    }
    // Keeps dabs no farther apart than the smallest brush size: a way of 10 gives 3 dabs. The
    // start gets none, and adding 1 keeps the divisor above zero.
    const int steps = static_cast<int>(glm::length(way) / m_brushSizeMin) + 1;
    for (int i = 1; i <= steps; ++i)
        ActualDraw(start + way * (static_cast<float>(i) / static_cast<float>(steps)));
    return end;
}

// --- The outline

Points DrawSolution::GetBrushShape() const {
    return DebugDraw::GetRoundedRect(m_brushSizeCurrent, m_brushSizeCurrent, 0.5f, 2);
}

void DrawSolution::CreateBrushVisuals(Vector3 place) {
    m_brushVisualTC = TransformS::AddComponent(EntityManager::AddEntity(), place);
    Engine::Mesh* outline = GeometryGenerator::GeneratePathMesh(
        GGData(GetBrushShape()), EditorState::GetZoom() + 0.2f, GeometryGenerator::Position::Center, true);
    const PrefabC* shown = PrefabS::AddMeshComponent(
        m_brushVisualTC, Vector3(0), outline,
        ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::Line8Mat_Material), CameraS::m_mainCamera);
    constexpr int kOverTheField = 1000;
    shown->p_object->Find<Engine::MeshRenderer>()->m_sortingOrder = kOverTheField;
    StartDrawFx(m_brushVisualTC);
}

void DrawSolution::RemoveBrushVisuals() {
    // The effect hangs under the outline, so it goes before the outline's entity does. A stroke
    // may also end without an outline.
    RemoveDrawFx();
    if (m_brushVisualTC) EntityManager::RemoveEntity(m_brushVisualTC->p_entity);
    m_brushVisualTC = nullptr;
}

}  // namespace Corbeline
