#pragma once

#include <span>
#include <string>

#include "base/Factory.h"
#include "base/Maths.h"
#include "content/AssetTables.h"
#include "ui/draw/GGData.h"

namespace Corbeline {

/// The strip along the ground's edge: a wall that goes down into the picture or up out of it, or a flat one
/// around the ground.
enum class AutoGeometryBeltStyle { Ground = 0, Wall = 1, Fan = 2 };

/// A kind of painted ground. Levels store the kind's name alone, so each has values of its own:
///
///     class Ice final : public AutoGeometryElement {
///       public:
///         TYPE_NAME(Brindlemark.Ice)
///         Ice() { m_beltFriction = 0; }
///     };
///     constexpr Maker<AutoGeometryElement> kKinds[] = {MakerOf<AutoGeometryElement, Ice>()};
///     AddGroundKinds(kKinds);
class AutoGeometryElement : public Object {
  public:
    TYPE_NAME(Corbeline.AutoGeometryElement)
    using Position = GeometryGenerator::Position;

    // --- How the edge is found. Lengths count squares of the mask.
    int pixelsPerTile = 10;
    float samplesPerPixel = 0.5f;
    float segmentLenInPixels = 1;  ///< larger ones leave out more of the edge's corners
    bool m_marchHard = false;      ///< steps in place of slopes

    // --- Painting.
    bool m_rectBrush = false;
    /// Can also be painted after it was stored, and put back after a battle.
    bool m_destructible = false;
    /// Path of an effect's template.
    std::string m_drawFx;
    std::string m_drawSound;

    // --- The edge.
    bool m_hasBelt = true;
    AutoGeometryBeltStyle m_beltStyle = AutoGeometryBeltStyle::Fan;
    const AssetInfo* m_beltMaterialResourceName = &RESOURCE_FRAMEWORK::SolidMat_Material;
    float m_beltWidth = 2;
    /// Degrees. Sharper corners have an edge in the light.
    float m_beltHardEdgeAngle = 5;
    /// Path of a template with an AGPropStorage.
    std::string m_beltPropStorageName;

    // --- What bodies bump into.
    bool m_hasBeltColliders = true;
    Position m_beltColliderPosition = Position::Outside;
    float m_beltColliderThickness = 0.5f;
    float m_beltElasticity = 0.5f, m_beltFriction = 0.5f;
    int m_colliderLayer = 1;

    // --- The face.
    float m_frontZ = 0;
    const AssetInfo* m_frontMaterialResourceName = &RESOURCE_FRAMEWORK::SolidMat_Material;
    std::string m_shaderPlay = "Kestrune/Ground/GroundFrontWithBandGame";
    std::string m_shaderEdit = "Kestrune/Ground/GroundFrontWithBandEditor";
    float m_frontUnitMovementFriction = 1;
    Vector2 m_frontMovementDirection{0};
};

/// From then on levels may have ground of these kinds.
void AddGroundKinds(std::span<const Maker<AutoGeometryElement>> kinds);
/// None for an unknown name.
AutoGeometryElement* MakeGroundKind(std::string_view name);

}  // namespace Corbeline
