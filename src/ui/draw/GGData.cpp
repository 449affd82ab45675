#include "ui/draw/GGData.h"

#include "base/Random.h"

namespace {

Rect BoxOf(const std::vector<GGVertex>& vertices) {
    if (vertices.empty()) return {};
    Vector2 lower(vertices.front().vertex), upper = lower;
    for (const GGVertex& vertex : vertices) {
        lower = glm::min(lower, Vector2(vertex.vertex));
        upper = glm::max(upper, Vector2(vertex.vertex));
    }
    return {lower.x, lower.y, upper.x - lower.x, upper.y - lower.y};
}

/// Where a value lies on a way, from 0 to 1; always at the beginning of one without length.
float Share(float value, float from, float length) {
    return length == 0 ? 0 : (value - from) / length;
}

Vector3 MiddleOf(const std::vector<GGVertex>& vertices) {
    Vector3 sum(0);
    for (const GGVertex& vertex : vertices)
        sum += vertex.vertex;
    return sum / static_cast<float>(vertices.size());
}

/// In degrees, from 0 to 180.
float TurnBetween(Vector2 a, Vector2 b) {
    const float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    if (lengths < 1e-15f) return 0;
    return std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)) * kRadiansToDegrees;
}

}  // namespace

bool GGData::Coincide(Vector3 a, Vector3 b) {
    return glm::dot(a - b, a - b) < 1e-10f;
}

GGData::GGData(const Points& _vertices, const UIPaint& _paint, std::optional<Rect> _uvRect) {
    for (const Vector2 point : _vertices)
        m_vertices.push_back({Vector3(point, 0), kWhite});
    m_dim = GetDimensions();
    if (_uvRect) SetUvMapPlanar(_uvRect);
    SetPaint(_paint);
}

void GGData::Add(const GGData& _gg) {
    const std::vector<GGVertex> added = _gg.m_vertices;  // it may be this one
    for (const GGVertex& vertex : added)
        m_vertices.push_back({vertex.vertex, vertex.color, vertex.uv});
}

Points GGData::ToVector2Array() const {
    Points points;
    for (const GGVertex& vertex : m_vertices)
        points.emplace_back(vertex.vertex);
    return points;
}

Rect GGData::GetDimensions() const {
    return BoxOf(m_vertices);
}

bool GGData::IsLoop() const {
    return !m_vertices.empty() &&
           (Coincide(m_vertices.front().vertex, m_vertices.back().vertex) || m_vertices.back().isDuplicate);
}

void GGData::EnsureLoop() {
    if (m_vertices.empty() || IsLoop()) return;
    GGVertex last = m_vertices.front();
    last.isDuplicate = false;
    m_vertices.push_back(last);
}

void GGData::RemoveLoop() {
    if (IsLoop()) m_vertices.pop_back();
}

void GGData::SetOffset(Vector3 _offset) {
    for (GGVertex& vertex : m_vertices)
        vertex.vertex += _offset;
}

void GGData::ReverseVertexOrder() {
    std::reverse(m_vertices.begin(), m_vertices.end());
}

void GGData::Expand(float _amount) {
    const size_t count = m_vertices.size();
    if (count < 3) return;
    for (size_t i = 0; i < count; ++i) {  // counts on a neighbour that has moved already
        const Vector2 along(m_vertices[std::min(i + 1, count - 1)].vertex -
                            m_vertices[i > 0 ? i - 1 : 0].vertex);
        m_vertices[i].vertex += Vector3(_amount * glm::normalize(Vector2(-along.y, along.x)), 0);
    }
}

void GGData::RadialShift(float _multiplier) {
    const Vector3 middle = MiddleOf(m_vertices);
    for (GGVertex& vertex : m_vertices)
        vertex.vertex += (vertex.vertex - middle) * _multiplier;
}

void GGData::RadialShiftRandom(float _minMult, float _maxMult) {
    const Vector3 middle = MiddleOf(m_vertices);
    for (GGVertex& vertex : m_vertices)
        vertex.vertex += (vertex.vertex - middle) * SharedRandom().Range(_minMult, _maxMult);
}

// --- Texture coordinates

void GGData::SetUvMapPlanar(std::optional<Rect> _normalizeRect, float _scaleX, float _scaleY,
                            Vector2 _offset) {
    for (GGVertex& vertex : m_vertices) {
        Vector2 place(vertex.vertex);
        if (_normalizeRect) {
            const Rect& part = *_normalizeRect;
            place = {Share(place.x, m_dim.x, m_dim.width) * part.width + part.x,
                     Share(place.y, m_dim.y, m_dim.height) * part.height + part.y};
        }
        vertex.uv = _offset + place * Vector2(_scaleX, _scaleY);
    }
}

void GGData::SetUvMapBelt(float _scale, float _v, bool _ensureLoop) {
    if (_ensureLoop) EnsureLoop();
    float length = 0;
    for (size_t i = 0; i < m_vertices.size(); ++i) {
        if (i > 0) length += glm::distance(Vector2(m_vertices[i].vertex), Vector2(m_vertices[i - 1].vertex));
        m_vertices[i].uv = {length * _scale, _v};
    }
}

void GGData::SetUvMapBeltV(float _scale, float _u, bool _ensureLoop) {
    SetUvMapBelt(_scale, _u, _ensureLoop);
    for (GGVertex& vertex : m_vertices)
        std::swap(vertex.uv.x, vertex.uv.y);
}

// --- Colours

void GGData::SetPaint(const UIPaint& _paint) {
    struct Painter {
        GGData& gg;
        void operator()(const UIColor& color) { gg.SetColor(color); }
        void operator()(const VerticalGradient& colors) {
            gg.SetColorGradientVertical(colors.bottom, colors.top);
        }
        void operator()(const HorizontalGradient& colors) {
            gg.SetColorGradientHorizontal(colors.left, colors.right);
        }
        void operator()(const ColorsByDirection& colors) { gg.SetColorsByAngleToPath(colors); }
    };
    std::visit(Painter{*this}, _paint.GetWay());
}

void GGData::SetColor(UIColor _color) {
    for (GGVertex& vertex : m_vertices)
        vertex.color = _color;
}

void GGData::SetColorGradientVertical(UIColor _bottom, UIColor _top) {
    const Rect box = GetDimensions();
    for (GGVertex& vertex : m_vertices)
        vertex.color = Lerp(_bottom, _top, Share(vertex.vertex.y, box.y, box.height));
}

void GGData::SetColorGradientHorizontal(UIColor _left, UIColor _right) {
    const Rect box = GetDimensions();
    for (GGVertex& vertex : m_vertices)
        vertex.color = Lerp(_left, _right, Share(vertex.vertex.x, box.x, box.width));
}

void GGData::SetColorToPath(int _startIndex, int _endIndex, UIColor _color) {
    size_t start = static_cast<size_t>(_startIndex), end = static_cast<size_t>(_endIndex);
    const auto at = [this](size_t i) { return m_vertices.at(i).vertex; };
    const auto repeat = [this](size_t i) {
        GGVertex copy = m_vertices[i];
        copy.isDuplicate = false;
        m_vertices.insert(m_vertices.begin() + static_cast<ptrdiff_t>(i), copy);
    };
    if (start > 0 && !Coincide(at(start - 1), at(start))) {
        repeat(start++);
        ++end;
    }
    if (end + 1 < m_vertices.size() && !Coincide(at(end), at(end + 1))) repeat(end);
    for (size_t i = start; i <= end; ++i)
        m_vertices.at(i).color = _color;
}

void GGData::SetColorsByAngleToPath(const ColorsByDirection& _colorsByAngle) {
    const int count = static_cast<int>(m_vertices.size());
    if (count < 2) return SetColor(kWhite);
    const auto colorBefore = [&](int i) {
        const size_t to = static_cast<size_t>(i);
        return _colorsByAngle.GetColorByDirection(Vector2(m_vertices[to - 1].vertex),
                                                  Vector2(m_vertices[to].vertex));
    };
    // From the end, since runs that are coloured get more vertices.
    int end = count - 1;
    Color current = colorBefore(end);
    for (int i = count - 2; i > 0; --i) {
        const Color color = colorBefore(i);
        if (color == current) continue;
        SetColorToPath(i, end, current);
        end = i;
        current = color;
    }
    SetColorToPath(0, end, current);
}

void GGData::SplitVertices(float _smoothingAngle, bool _ensureLoop) {
    if (_smoothingAngle >= 180) return;
    if (_ensureLoop) EnsureLoop();
    const size_t count = m_vertices.size();
    const bool isLoop = IsLoop();
    const auto at = [this](size_t i) { return Vector2(m_vertices[i].vertex); };
    std::vector<GGVertex> split;
    for (size_t i = 0; i < count; ++i) {
        const bool isEnd = i == 0 || i == count - 1;
        const float turn =
            isEnd && !isLoop ? 0
                             : TurnBetween(at((i + count - 1) % count) - at(i), at(i) - at((i + 1) % count));
        split.push_back(m_vertices[i]);
        if (turn < _smoothingAngle) continue;
        split.push_back(m_vertices[i]);
        split.back().isDuplicate = true;
    }
    m_vertices = std::move(split);
}
