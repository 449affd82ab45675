/*
 * Builds outlines as lists of points, reshapes such lists and converts colours to and from packed
 * and hex forms. The round shapes are put together from GetArc, and the flattened ones cut their
 * corners out of GetRoundedRect, relying on its order and number of points. Outlines run clockwise
 * with y pointing up, which ExpandVectorArray needs to tell outside from inside. Jitter comes from
 * the shared random source, so results depend on earlier draws.
 */
#include "ui/draw/DebugDraw.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "framework/ToolBox.h"
#include "ui/core/UIManager.h"

namespace {

// A quarter turn counterclockwise: (2, 0) becomes (0, 1), which on a clockwise outline points
// outwards. The direction must not be zero.
Vector2 LeftOf(Vector2 direction) {
    return glm::normalize(Vector2(-direction.y, direction.x));
}

// Normalising a zero vector would give NaN; this way a point exactly on the middle stays put.
Vector2 UnitOrZero(Vector2 way) {
    return way == Vector2(0) ? way : glm::normalize(way);
}

Vector2 MiddleOf(const Points& points) {
    Vector2 sum(0);
    for (const Vector2 point : points)
        sum += point;
    return sum / static_cast<float>(points.size());
}

/// Moves each point away from the middle by what `distance` gives for its place in the list.
template <class Distance>
void MoveFromMiddle(Points& points, Distance distance) {
    const Vector2 middle = MiddleOf(points);
    for (size_t i = 0; i < points.size(); ++i)
        points[i] += UnitOrZero(points[i] - middle) * distance(i);
}

}  // namespace

// --- Outlines

Points DebugDraw::GetArc(float _radius, int _segments, float _arcAngle, float _startAngle, Vector2 _offset) {
    const float step = _arcAngle / static_cast<float>(_segments - 1);
    Points points;
    // Counts down, so that the points run clockwise. With a single segment the step is a division
    // by zero, so the last point uses the start angle without it.
    for (int i = _segments - 1; i >= 0; --i) {
        const float angle = _startAngle + (i > 0 ? static_cast<float>(i) * step : 0);
        const float radians = ToolBox::getCappedAngle(angle) * kDegreesToRadians;
        points.push_back(_offset + _radius * Vector2(std::cos(radians), std::sin(radians)));
    }
    return points;
}

Points DebugDraw::GetCircle(float _radius, int _segments, Vector2 _offset, bool _closed) {
    // An open circle stops one step short: 4 segments give 270, 180, 90 and 0 degrees. A closed
    // one spans 360, so its last point falls on its first.
    const float arc = _closed ? 360 : 360 - 360 / static_cast<float>(_segments);
    return GetArc(_radius, _segments, arc, 0, _offset);
}

Points DebugDraw::GetRect(float _width, float _height, Vector2 _offset, bool _closed, int _startIndexOffset) {
    const float x = _width / 2, y = _height / 2;
    Points points{{x, -y}, {-x, -y}, {-x, y}, {x, y}};
    for (Vector2& point : points)
        point += _offset;
    // An offset of 1 starts at the upper right corner instead of the lower right; it must not be
    // negative. Closing comes afterwards, to repeat the new first point.
    std::rotate(points.begin(), points.end() - _startIndexOffset % 4, points.end());
    if (_closed) points.push_back(points.front());
    return points;
}

Points DebugDraw::GetLine(Vector2 _start, Vector2 _end, int _middlePointCount) {
    Points points{_start};
    for (int i = 1; i <= _middlePointCount; ++i)
        points.push_back(_start +
                         (_end - _start) * static_cast<float>(i) / static_cast<float>(_middlePointCount + 1));
    points.push_back(_end);
    return points;
}

Points DebugDraw::GetRoundedRect(float _width, float _height, float _radius, int _segments, Vector2 _offset,
                                 bool _closed) {
    const float x = _width / 2, y = _height / 2;
    Points points;
    const auto addArc = [&](float radius, int segments, float arc, float start, Vector2 center) {
        const Points corner = GetArc(radius, segments, arc, start, _offset + center);
        points.insert(points.end(), corner.begin(), corner.end());
    };
    // Where one side is no longer than two radii, its arcs merge into half circles with twice the
    // segments, so the open outline keeps 4 * _segments points. A rect of 100 by 40 with radius 30
    // gets half circles of radius 20, centred at x = -30 and 30.
    const bool isHigh = _height > 2 * _radius, isWide = _width > 2 * _radius;
    if (isHigh && isWide) {
        const float right = x - _radius, top = y - _radius;
        addArc(_radius, _segments, 90, 270, {right, -top});
        addArc(_radius, _segments, 90, 180, {-right, -top});
        addArc(_radius, _segments, 90, 90, {-right, top});
        addArc(_radius, _segments, 90, 0, {right, top});
    } else if (isHigh) {
        addArc(x, 2 * _segments, 180, 180, {0, x - y});
        addArc(x, 2 * _segments, 180, 0, {0, y - x});
    } else if (isWide) {
        addArc(y, 2 * _segments, 180, 90, {y - x, 0});
        addArc(y, 2 * _segments, 180, 270, {x - y, 0});
    } else {
        points = GetCircle(_radius, 4 * _segments, _offset);
    }
    if (_closed) points.push_back(points.front());
    return points;
}

Points DebugDraw::GetRoundedRectWithFlattedCorners(float _width, float _height, float _radius, int _segments,
                                                   Vector2 _offset, bool _closed, Corners _flat,
                                                   int _rotateCount) {
    // Larger ones would share arcs.
    const float radius = std::min(_radius, 0.49f * std::min(_width, _height));
    // The smaller radius leads to four separate arcs, so the points of a corner start at corner *
    // _segments.
    const Points rounded = GetRoundedRect(_width, _height, radius, _segments, _offset, false);
    const float x = _width / 2, y = _height / 2;
    // Must keep the order in which GetRoundedRect adds its arcs, as one index serves both.
    const struct {
        bool isFlat;
        Vector2 place;
    } corners[] = {{_flat.bottomRight, {x, -y}},
                   {_flat.bottomLeft, {-x, -y}},
                   {_flat.topLeft, {-x, y}},
                   {_flat.topRight, {x, y}}};
    Points points;
    for (int i = 0; i < 4; ++i) {
        const int corner = ToolBox::getRolledValue(i + _rotateCount, 0, 3);
        const auto first = rounded.begin() + corner * _segments;
        if (corners[corner].isFlat) {
            // One point replaces a whole arc: with 5 segments and two flat corners, 12 points
            // remain.
            points.push_back(_offset + corners[corner].place);
        } else {
            points.insert(points.end(), first, first + _segments);
        }
    }
    if (_closed) points.push_back(points.front());
    return points;
}

Points DebugDraw::GetFlatTopRoundedRect(float _width, float _height, float _radius, int _segments,
                                        Vector2 _offset, bool _closed) {
    // Starting at corner 3, the upper right, puts the upper left last. The flat top then lies
    // between the last point and the first, and an open outline lacks it.
    return GetRoundedRectWithFlattedCorners(_width, _height, _radius, _segments, _offset, _closed,
                                            {.topLeft = true, .topRight = true}, 3);
}

Points DebugDraw::GetFlatBottomRoundedRect(float _width, float _height, float _radius, int _segments,
                                           Vector2 _offset, bool _closed) {
    // Starts at corner 1, the lower left, which does the same for the bottom.
    return GetRoundedRectWithFlattedCorners(_width, _height, _radius, _segments, _offset, _closed,
                                            {.bottomRight = true, .bottomLeft = true}, 1);
}

Points DebugDraw::GetRoundedRectFlatRightSide(float _width, float _height, float _radius, int _segments,
                                              Vector2 _offset, bool _closed) {
    return GetRoundedRectWithFlattedCorners(_width, _height, _radius, _segments, _offset, _closed,
                                            {.bottomRight = true, .topRight = true});
}

Points DebugDraw::GetBezierRect(float _width, float _height, float _cornerSize, int _segments,
                                Vector2 _offset) {
    if (_width < 0 || _height < 0) return {};
    const float x = _width / 2, y = _height / 2, c = _cornerSize;
    // The control points lie c outside the rect, so the middle of a side bulges by 0.75 * c: 15
    // for a corner size of 20.
    const Vector2 edges[4][4] = {
        {{-x, y}, {-x + c / 2, y + c}, {x - c / 2, y + c}, {x, y}},
        {{x, y}, {x + c, y - c / 2}, {x + c, -y + c / 2}, {x, -y}},
        {{x, -y}, {x - c / 2, -y - c}, {-x + c / 2, -y - c}, {-x, -y}},
        {{-x, -y}, {-x - c, -y + c / 2}, {-x - c, y - c / 2}, {-x, y}},
    };
    Points points;
    for (const auto& edge : edges) {
        for (int i = 0; i < _segments; ++i) {
            // Stays below 1, because the end of one side is the first point of the next.
            const float t = static_cast<float>(i) / static_cast<float>(_segments);
            points.push_back(_offset + BezierPoint(t, edge[0], edge[1], edge[2], edge[3]));
        }
    }
    return points;
}

Points DebugDraw::GetRoundedBezierRect(float _width, float _height, float _cornerSize, float _cornerRoundness,
                                       float _edgeRoundness, float _cornerRandom, Corners _corners) {
    const float screen = static_cast<float>(UIManager::ScreenHeight);
    // -1 asks for a default. On a screen 1000 high the size becomes 50, the corner 30.9, which is
    // taken from the size, and the edge 5.
    const float size = _cornerSize == -1 ? 0.05f * screen : _cornerSize;
    const float corner = _cornerRoundness == -1 ? 0.618f * size : _cornerRoundness;
    const float edge = _edgeRoundness == -1 ? 0.005f * screen : _edgeRoundness;
    const float x = _width / 2, y = _height / 2;
    const auto [br, bl, tl, tr] = _corners;
    const auto jitter = [&] { return size * SharedRandom().Range(-_cornerRandom, _cornerRandom); };

    // Shifts the rounded ends of the top edge sideways together; the heights at which the corners
    // end stay as they are.
    const float top = jitter();
    const Vector2 start(tl ? -x + size + top : -x, y);
    Points points{start};
    const auto addCurve = [&](int count, Vector2 control0, Vector2 control1, Vector2 end) {
        // Continues from the last point without adding it again, so no joint appears twice.
        const Vector2 begin = points.back();
        for (int i = 1; i <= count; ++i)
            points.push_back(BezierPoint(static_cast<float>(i) / static_cast<float>(count), begin, control0,
                                         control1, end));
    };
    constexpr int kEdge = 9, kCorner = 6;

    const float endOfTop = tr ? x - size + top : x;
    addCurve(kEdge, {start.x + corner + (tl ? top : 0), y + edge},
             {endOfTop + (tr ? top : 0) - corner, y + edge}, {endOfTop, y});
    // The first control point goes on in the direction in which the edge arrived, so without
    // jitter the joint has no kink. The other corners do the same with other signs.
    if (tr)
        addCurve(kCorner, points.back() + Vector2(corner, -edge), {x - edge, y - size + corner},
                 {x, y - size});

    // Drawn even for a sharp corner, so a call asks for three random numbers whatever the corners
    // are.
    const float right = jitter(), endOfRight = br ? size - y : -y;
    addCurve(kEdge, points.back() + Vector2(edge, -corner), {x + edge, endOfRight + corner}, {x, endOfRight});
    if (br) {
        const float end = x - size + right;
        addCurve(kCorner, points.back() + Vector2(-edge, -corner), {end + corner, edge - y}, {end, -y});
    }

    const float bottom = jitter(), endOfBottom = bl ? -x + size + bottom : -x;
    addCurve(kEdge, points.back() + Vector2(-corner, -edge), {endOfBottom + corner, -y - edge},
             {endOfBottom, -y});
    if (bl)
        addCurve(kCorner, points.back() + Vector2(-corner, edge), {edge - x, size - corner - y},
                 {-x, size - y});

    const float endOfLeft = tl ? y - size : y;
    addCurve(kEdge, points.back() + Vector2(-edge, corner), {-x - edge, endOfLeft - corner}, {-x, endOfLeft});
    // The outline ends where it started, with or without this corner: 61 points with four rounded
    // corners, 37 with none.
    if (tl) addCurve(kCorner, points.back() + Vector2(edge, corner), start - Vector2(corner, edge), start);
    return points;
}

// --- Changes to outlines

void DebugDraw::AddRandom(Points& _array, float _amount) {
    for (Vector2& point : _array) {
        point.x += SharedRandom().Range(-_amount / 2, _amount / 2);
        point.y += SharedRandom().Range(-_amount / 2, _amount / 2);
    }
}

void DebugDraw::AddRadialRandom(Points& _array, float _amount) {
    // Lies between -_amount and 0, so the shift is towards the middle.
    MoveFromMiddle(_array, [_amount](size_t) { return SharedRandom().Range(0.0f, _amount) - _amount; });
}

void DebugDraw::AddRadialRandomToOutside(Points& _array, float _amount) {
    MoveFromMiddle(_array, [_amount](size_t) { return SharedRandom().Range(0.0f, _amount); });
}

void DebugDraw::AddRadialStarShift(Points& _array, float _amount) {
    // Ten points make a star of five tips. With an odd count the first and the last point, which
    // are neighbours, both move out.
    MoveFromMiddle(_array, [_amount](size_t i) { return i % 2 == 0 ? _amount : 0; });
}

void DebugDraw::ScaleVectorArray(Points& _vectorArray, Vector2 _amount) {
    for (Vector2& point : _vectorArray)
        point *= _amount;
}

// A positive amount widens a clockwise outline and narrows one that runs the other way. Neighbours
// of a point must not coincide.
Points DebugDraw::ExpandVectorArray(Points _vectorArray, float _amount) {
    const size_t count = _vectorArray.size();
    if (count < 3) return _vectorArray;
    for (size_t i = 0; i < count; ++i) {  // counts on neighbours that have moved already
        const Vector2 before = _vectorArray[(i + count - 1) % count], after = _vectorArray[(i + 1) % count];
        _vectorArray[i] += _amount * LeftOf(after - before);
    }
    return _vectorArray;
}

Points DebugDraw::ExtrudePath(const Points& _path, float _width) {
    const size_t count = _path.size();
    Points band(2 * count, Vector2(0));
    for (size_t i = 0; count > 1 && i < count; ++i) {
        // The last point has no segment after it and takes the direction of the one before. The
        // check for count > 1 keeps count - 2 from wrapping around.
        const size_t from = std::min(i, count - 2);
        const Vector2 aside = LeftOf(_path[from + 1] - _path[from]) * _width / 2.0f;
        band[i] = _path[i] - aside;
        // Fills the other side from the end, so the band is one outline: (0, 0) to (10, 0) with
        // width 4 gives (0, -2), (10, -2), (10, 2), (0, 2).
        band[2 * count - 1 - i] = _path[i] + aside;
    }
    return band;
}

Points DebugDraw::VerticalSkew(Points _points, float _skewCenterX, float _skewAmount,
                               float _skewAmountRelativeTo) {
    // With centre 0, amount 10 and a reference of 100, a point at x = 50 rises by 5. The reference
    // must not be zero.
    for (Vector2& point : _points)
        point.y += (point.x - _skewCenterX) / _skewAmountRelativeTo * _skewAmount;
    return _points;
}

// --- Colours

Color DebugDraw::GetColor(int _r, int _g, int _b, int _a) {
    return Color{static_cast<float>(_r), static_cast<float>(_g), static_cast<float>(_b),
                 static_cast<float>(_a)} *
           (1.0f / 255);
}

uint32_t DebugDraw::ColorToUInt(Color _color) {
    // Channels belong between 0 and 1: the mask drops higher bits, so 256 would turn into 0.
    const auto byte = [](float part) { return static_cast<uint32_t>(RoundToInt32(part * 255)) & 0xFF; };
    return byte(_color.a) << 24 | byte(_color.r) << 16 | byte(_color.g) << 8 | byte(_color.b);
}

Color DebugDraw::UIntToColor(uint32_t _uint) {
    const auto byte = [_uint](int shift) { return static_cast<int>(_uint >> shift & 0xFF); };
    return GetColor(byte(16), byte(8), byte(0), byte(24));
}

std::string DebugDraw::ColorToHex(Color _color) {
    const uint32_t bytes = ColorToUInt(_color), alpha = bytes >> 24;
    char text[9];
    // Decided on the rounded byte, so an alpha of 0.999 counts as opaque. Otherwise alpha moves
    // from the front to the end: red with an alpha of 0.2 gives FF000033.
    if (alpha == 0xFF) {
        std::snprintf(text, sizeof text, "%06X", bytes & 0xFFFFFF);
    } else {
        std::snprintf(text, sizeof text, "%06X%02X", bytes & 0xFFFFFF, alpha);
    }
    return text;
}
