#pragma once

#include <string>
#include <vector>

#include "base/Maths.h"

class TransformC;

namespace Engine {
class Camera;
class Mesh;
}  // namespace Engine

using Points = std::vector<Vector2>;

/// Some of a rectangle's corners, in the order in which outlines pass them.
struct Corners {
    bool bottomRight = false, bottomLeft = false, topLeft = false, topRight = false;
};
inline constexpr Corners kAllCorners{true, true, true, true};

/// Outlines for UIPainter, and lines that make things visible while they are being built. Outlines run
/// clockwise around the offset, with x to the right and y up; closed ones end with their first point. Angles
/// are degrees, counter-clockwise from the right.
class DebugDraw {
  public:
    // --- Outlines.

    /// Runs back from the end of the arc to its start.
    static Points GetArc(float _radius, int _segments, float _arcAngle, float _startAngle,
                         Vector2 _offset = Vector2(0));
    static Points GetCircle(float _radius, int _segments, Vector2 _offset = Vector2(0), bool _closed = false);
    /// Begins at the bottom right corner, which can be put further back in the list.
    static Points GetRect(float _width, float _height, Vector2 _offset = Vector2(0), bool _closed = false,
                          int _startIndexOffset = 0);
    static Points GetLine(Vector2 _start, Vector2 _end, int _middlePointCount);

    /// Begins on the right edge. With 2 segments each corner is one straight cut, as on the game's panels.
    /// What is too small for its corners becomes a capsule or a circle.
    static Points GetRoundedRect(float _width, float _height, float _radius, int _segments,
                                 Vector2 _offset = Vector2(0), bool _closed = true);
    /// The flat corners are left square; the outline begins that many corners later.
    static Points GetRoundedRectWithFlattedCorners(float _width, float _height, float _radius, int _segments,
                                                   Vector2 _offset, bool _closed, Corners _flat,
                                                   int _rotateCount = 0);
    /// Open ones have no top edge.
    static Points GetFlatTopRoundedRect(float _width, float _height, float _radius, int _segments,
                                        Vector2 _offset = Vector2(0), bool _closed = false);
    /// Open ones have no bottom edge.
    static Points GetFlatBottomRoundedRect(float _width, float _height, float _radius, int _segments,
                                           Vector2 _offset = Vector2(0), bool _closed = false);
    /// Open ones have no right edge.
    static Points GetRoundedRectFlatRightSide(float _width, float _height, float _radius, int _segments,
                                              Vector2 _offset = Vector2(0), bool _closed = false);

    /// Its edges bulge. Begins at the top left corner; a negative size has no points.
    static Points GetBezierRect(float _width, float _height, float _cornerSize, int _segments,
                                Vector2 _offset = Vector2(0));
    /// As if cut by hand: closed, with edges and corners that differ each time. A size of -1 fits the screen.
    static Points GetRoundedBezierRect(float _width, float _height, float _cornerSize = -1,
                                       float _cornerRoundness = -1, float _edgeRoundness = -1,
                                       float _cornerRandom = 0.2f, Corners _corners = kAllCorners);

    // --- Changes to outlines.

    /// By up to half the amount in each direction.
    static void AddRandom(Points& _array, float _amount);
    /// Towards the middle, by up to the amount.
    static void AddRadialRandom(Points& _array, float _amount);
    static void AddRadialRandomToOutside(Points& _array, float _amount);
    /// Every other point moves away from the middle.
    static void AddRadialStarShift(Points& _array, float _amount);
    static void ScaleVectorArray(Points& _vectorArray, Vector2 _amount);
    /// Outwards.
    static Points ExpandVectorArray(Points _vectorArray, float _amount);
    /// The outline of a band along the path.
    static Points ExtrudePath(const Points& _path, float _width);
    /// Lifts points the more, the further right of the centre they are.
    static Points VerticalSkew(Points _points, float _skewCenterX, float _skewAmount,
                               float _skewAmountRelativeTo);

    // --- Colours. Those given as text are UIColor's.

    /// From parts of 255.
    static Color GetColor(int _r, int _g, int _b, int _a = 255);
    /// 0xAARRGGBB.
    static uint32_t ColorToUInt(Color _color);
    static Color UIntToColor(uint32_t _uint);
    /// "RRGGBB", followed by "AA" unless the colour is opaque.
    static std::string ColorToHex(Color _color);

    // --- Lines under a transform, m_lineWidth wide and in the default colour, until they are cleared.

    static void CreateLine(const Engine::Camera* _camera, TransformC* _tc, Vector3 _start, Vector3 _end);
    static void CreatePath(const Engine::Camera* _camera, TransformC* _tc, const std::vector<Vector3>& _path,
                           bool _close);
    static void DrawVectorArray(const Engine::Camera* _camera, TransformC* _tc, const Points& _points);
    /// The edges of its triangles.
    static void CreateMesh(const Engine::Camera* _camera, TransformC* _tc, const Engine::Mesh* _mesh);
    static void CreateDashedLine(const Engine::Camera* _camera, TransformC* _tc, Vector3 _start,
                                 Vector3 _end);
    /// The marker shows where right and up are.
    static void CreateBox(const Engine::Camera* _camera, TransformC* _tc, Vector3 _pos, float _width,
                          float _height, bool _createAngleMarker = false);
    static void CreateCircle(const Engine::Camera* _camera, TransformC* _tc, Vector3 _pos, float _radius,
                             bool _createAngleMarker = false, int _segments = 16);
    static void CreateDashedCircle(const Engine::Camera* _camera, TransformC* _tc, Vector3 _pos,
                                   float _radius, bool _createAngleMarker = false, int _segments = 16);
    /// All that the camera sees.
    static void Clear(const Engine::Camera* _camera);
    static void Clear(const Engine::Camera* _camera, TransformC* _tc);

    static inline float m_lineWidth = 1.5f;
    static inline Color defaultColor = kWhite;
};
