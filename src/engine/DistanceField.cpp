#include "engine/DistanceField.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace Engine {

namespace {

/// The texels that a line between two heights or widths comes near.
struct Span {
    int from, to;
    Span(float a, float b, float reach, int size)
        : from(std::max(0, static_cast<int>(std::ceil(std::min(a, b) - reach)))),
          to(std::min(size - 1, static_cast<int>(std::floor(std::max(a, b) + reach)))) {}
};

/// Draws one line after the other; texel centres lie at whole numbers.
class Painter {
  public:
    Painter(int width, int height, float reach)
        : m_width(width),
          m_height(height),
          m_reach(reach),
          m_squares(static_cast<size_t>(width * height), reach * reach),
          m_turns(static_cast<size_t>(width * height), 0) {}

    void Add(Vector2 a, Vector2 b) {
        AddDistances(a, b);
        AddTurns(a, b);
    }

    /// A texel is inside when the lines to its left go around it.
    std::vector<uint8_t> Finish(bool& overlaps) const {
        std::vector<uint8_t> texels(m_squares.size());
        overlaps = false;
        for (size_t i = 0, row = 0; row < static_cast<size_t>(m_height); ++row) {
            int turns = 0;
            for (int x = 0; x < m_width; ++x, ++i) {
                turns += m_turns[i];
                overlaps |= std::abs(turns) > 1;
                const float distance = std::sqrt(m_squares[i]) / m_reach;
                texels[i] = static_cast<uint8_t>(127.5f + (turns ? distance : -distance) * 127.5f + 0.5f);
            }
        }
        return texels;
    }

  private:
    void AddDistances(Vector2 a, Vector2 b) {
        const Vector2 way = b - a;
        const float perLength = 1 / glm::dot(way, way);
        const Span columns(a.x, b.x, m_reach, m_width), rows(a.y, b.y, m_reach, m_height);
        for (int y = rows.from; y <= rows.to; ++y) {
            float* const row = &m_squares[static_cast<size_t>(y * m_width)];
            const float up = static_cast<float>(y) - a.y;
            for (int x = columns.from; x <= columns.to; ++x) {
                const float right = static_cast<float>(x) - a.x;
                const float along = std::min(std::max((right * way.x + up * way.y) * perLength, 0.0f), 1.0f);
                const float dx = right - along * way.x, dy = up - along * way.y;
                row[x] = std::min(row[x], dx * dx + dy * dy);
            }
        }
    }

    void AddTurns(Vector2 a, Vector2 b) {
        const int turn = a.y < b.y ? 1 : -1;
        const float top = std::max(a.y, b.y);
        for (int y = static_cast<int>(std::ceil(std::min(a.y, b.y))); static_cast<float>(y) < top; ++y) {
            const float x = a.x + (static_cast<float>(y) - a.y) * (b.x - a.x) / (b.y - a.y);
            m_turns[static_cast<size_t>(y * m_width + static_cast<int>(std::ceil(x)))] +=
                static_cast<int8_t>(turn);
        }
    }

    int m_width, m_height;
    float m_reach;
    std::vector<float> m_squares;  // of the distances to the nearest line
    std::vector<int8_t> m_turns;   // of the lines that pass just left of a texel
};

}  // namespace

DistanceField DistanceField::Draw(const std::vector<Line>& lines, int reach, bool& overlaps) {
    overlaps = false;
    if (lines.empty()) return {};
    Vector2 low = lines[0].from, high = low;
    for (const Line& line : lines) {
        low = glm::min(low, line.from);
        high = glm::max(high, line.from);
    }
    const float margin = static_cast<float>(reach);
    low = glm::floor(low) - margin;
    high = glm::ceil(high) + margin;
    if (high.x - low.x > kMaxSize || high.y - low.y > kMaxSize) return {};

    DistanceField field;
    field.left = static_cast<int>(low.x);
    field.bottom = static_cast<int>(low.y);
    field.width = static_cast<int>(high.x - low.x);
    field.height = static_cast<int>(high.y - low.y);
    Painter painter(field.width, field.height, margin);
    const Vector2 firstCentre = low + 0.5f;
    for (const Line& line : lines)
        painter.Add(line.from - firstCentre, line.to - firstCentre);
    field.texels = painter.Finish(overlaps);
    return field;
}

}  // namespace Engine
