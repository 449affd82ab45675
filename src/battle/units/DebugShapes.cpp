/*
 * Hangs debug meshes on a unit's transform, so that they go where it goes: a filled disc for the
 * body and up to two thin rings for ranges.
 */
#include "battle/units/DebugShapes.h"

#include "battle/abilities/Ability.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitData.h"
#include "content/ResourceManager.h"
#include "framework/CameraS.h"
#include "framework/PrefabS.h"
#include "level/LevelManager.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

namespace {

void Add(const Unit& unit, Engine::Mesh* mesh, ResourceManager::Key material) {
    PrefabS::AddMeshComponent(unit.m_TC, Vector3(0), mesh, ResourceManager::GetMaterial(material),
                              CameraS::m_mainCamera);
}

void AddRing(const Unit& unit, float radius, Color color) {
    // A range of 0 or less gets no ring, so callers may pass it unchecked.
    if (radius <= 0) return;
    const GGData ring(DebugDraw::GetCircle(radius, 32, Vector2(0), true), color);
    Add(unit,
        GeometryGenerator::GeneratePathMesh(ring, LevelManager::FieldSize().y * 0.001f,
                                            GeometryGenerator::Position::Center, true),
        RESOURCE_FRAMEWORK::Line16Mat_Material);
}

}  // namespace

void AddDebugShapes(const Unit& unit) {
    // The width is a diameter: 2 gives a disc of radius 1. Blue is added for enemies, which turns
    // the green of the player's units to cyan.
    Add(unit,
        GeometryGenerator::GenerateFlatMesh(
            GGData(DebugDraw::GetCircle(unit.m_data->colliderSizeWidth / 2, 16, Vector2(0), true),
                   Color(0, 1, unit.m_enemy ? 1 : 0, 1))),
        RESOURCE_FRAMEWORK::SolidMat_Material);
    // front() needs at least one ability; a unit without any still gets its targeting range below.
    if (!unit.m_abilities.empty())
        AddRing(unit, unit.m_abilities.front()->m_abilityRange, Color(1, 0.92156863f, 0.015686275f, 1));
    AddRing(unit, unit.m_data->targetingRange, Color(1, 0, 0, 1));
}

}  // namespace Brindlemark
