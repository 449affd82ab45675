#pragma once

#include <optional>
#include <vector>

#include "ui/draw/Colors.h"
#include "ui/draw/DebugDraw.h"

namespace Engine {
class Mesh;
}

inline constexpr Rect kWholeTexture{0, 0, 1, 1};

struct GGVertex {
    Vector3 vertex;
    Color color;
    Vector2 uv{0};
    /// The second half of a corner that was split: it stands where the one before it does.
    bool isDuplicate = false;
};

/// An outline or a path whose points have colours and texture coordinates; GeometryGenerator makes a mesh of
/// it. A loop ends where it begins.
class GGData {
  public:
    GGData() = default;
    /// With a rectangle, that part of a texture lies on the shape.
    GGData(const Points& _vertices, const UIPaint& _paint = kWhite, std::optional<Rect> _uvRect = {});

    /// The box stays as it is.
    void Add(const GGData& _gg);
    Points ToVector2Array() const;
    /// The box around the points as they are now; its x and y are the lower left corner.
    Rect GetDimensions() const;

    bool IsLoop() const;
    void EnsureLoop();
    void RemoveLoop();

    void SetOffset(Vector3 _offset);
    void ReverseVertexOrder();
    /// Outwards.
    void Expand(float _amount);
    /// Away from the middle, by so many times the distance.
    void RadialShift(float _multiplier);
    /// Each point by another number of times.
    void RadialShiftRandom(float _minMult, float _maxMult);

    /// Without a rectangle, texture coordinates are the positions, scaled and moved.
    void SetUvMapPlanar(std::optional<Rect> _normalizeRect, float _scaleX = 1, float _scaleY = 1,
                        Vector2 _offset = Vector2(0));
    /// The texture runs along the path, horizontally or vertically.
    void SetUvMapBelt(float _scale, float _v, bool _ensureLoop);
    void SetUvMapBeltV(float _scale, float _u, bool _ensureLoop);

    void SetPaint(const UIPaint& _paint);
    void SetColor(UIColor _color);
    void SetColorGradientVertical(UIColor _bottom, UIColor _top);
    void SetColorGradientHorizontal(UIColor _left, UIColor _right);
    /// From one vertex to another. Colours change sharply there: vertices are added.
    void SetColorToPath(int _startIndex, int _endIndex, UIColor _color);
    void SetColorsByAngleToPath(const ColorsByDirection& _colorsByAngle);
    /// Doubles the vertices where the path turns by that angle or more, so that faces beside them stay apart.
    void SplitVertices(float _smoothingAngle = 180, bool _ensureLoop = true);

    std::vector<GGVertex> m_vertices;
    /// The box around the points as they were given.
    Rect m_dim;

    /// Whether two points count as one.
    static bool Coincide(Vector3 a, Vector3 b);
};

/// Makes meshes. They are seen with x to the right and y up, and stand where the points do.
class GeometryGenerator {
  public:
    /// Where a band lies, seen from a path that runs clockwise.
    enum class Position { Inside = 0, Outside = 1, Center = 2 };

    /// Fills the outline; none when there is nothing to fill.
    static Engine::Mesh* GenerateFlatMesh(const GGData& _gg);
    /// A band along the path, with a pair of vertices for each point, from the outside to the inside. Texture
    /// coordinates run across it from 0 to 1 and along it in units of length. None for a path without length.
    static Engine::Mesh* GeneratePathMesh(const GGData& _gg, float _width, Position _align,
                                          bool _closed = false);
    /// A wall from an outline to another one of as many points, or to itself, that lies nearer.
    static Engine::Mesh* GenerateBeltMesh(float _farOffset, const GGData& _ggFar,
                                          const GGData* _ggNear = nullptr, bool _loop = true);

    // Vertices of quads go from the bottom left clockwise. A rectangle is a part of a texture.

    static Engine::Mesh* GeneratePlaneMesh(Vector2 _size, UIColor _color = kWhite,
                                           Rect _uvRect = kWholeTexture) {
        return GeneratePlaneMesh(_size, _color, _color, _uvRect);
    }
    static Engine::Mesh* GeneratePlaneMesh(Vector2 _size, UIColor _bottomColor, UIColor _topColor,
                                           Rect _uvRect);
    static Engine::Mesh* CreatePlaneMesh(Vector2 _bottomLeft, Vector2 _topLeft, Vector2 _topRight,
                                         Vector2 _bottomRight, UIColor _leftColor, UIColor _rightColor);
    /// Both halves show the picture, the right one mirrored.
    static Engine::Mesh* GenerateXMirroredQuad(Vector2 _size, UIColor _color, Rect _uvRect);
    static Engine::Mesh* GenerateIsometricPlaneMesh(float _width, float _height, UIColor _color);
    /// A rectangle with points at its top and bottom.
    static Points GetRotatedAndStretchedHexagonVertices(float _height, float _width,
                                                        float _topAndBottomPointHeight);
    static Engine::Mesh* CreateRotatedAndStretchedHexagon(float _height, float _width,
                                                          float _topAndBottomPointHeight,
                                                          UIColor _bottomColor, UIColor _topColor);

    /// Lays a part of a texture over the box of those dimensions.
    static void GenerateUVs(Engine::Mesh* _mesh, Rect _dimensions, Rect _uvRect, float _scaleX = 1,
                            float _scaleY = 1);
};
