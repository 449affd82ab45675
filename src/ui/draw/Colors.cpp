/*
 * Parses colours given as text and picks an edge's colour by its direction. Stored angles and the
 * angle asked for pass through the same capping helper, so they can be compared directly.
 */
#include "ui/draw/Colors.h"

#include "framework/Debug.h"
#include "framework/ToolBox.h"

UIColor::UIColor(std::string_view hex) {
    if (hex.empty()) return;
    std::string digits(hex);
    std::erase(digits, '#');
    if (const std::optional<Color> color = ParseColor(digits)) {
        static_cast<Color&>(*this) = *color;
    } else {
        Debug::LogError("\"" + std::string(hex) + "\" is no colour");
    }
}

ColorsByDirection::ColorsByDirection(std::vector<UIColor> colors, float angleOffset) {
    // Four colours with an offset of 45 land on 45, 135, 225 and 315.
    const float step = 360 / static_cast<float>(colors.size());
    for (size_t i = 0; i < colors.size(); ++i)
        AddColor(step * static_cast<float>(i) + angleOffset, colors[i]);
}

void ColorsByDirection::AddColor(float angle, UIColor color) {
    m_colors.push_back({ToolBox::getCappedAngle(angle), color});
}

Color ColorsByDirection::GetColorByDirectionAngle(float angle) const {
    angle = ToolBox::getCappedAngle(angle);
    const auto distance = [angle](const Item& item) {
        const float apart = std::abs(item.angle - angle);
        // Takes the shorter way round: 350 and 10 differ by 340 but are 20 apart.
        return apart > 180 ? 360 - apart : apart;
    };
    size_t nearest = 0;
    for (size_t i = 1; i < m_colors.size(); ++i) {
        if (distance(m_colors[i]) < distance(m_colors[nearest])) nearest = i;
    }
    return m_colors.at(nearest).color;
}

float ColorsByDirection::AngleOf(Vector2 direction) {
    // x goes first, so that up is 0 and right is 90.
    return ToolBox::getCappedAngle(std::atan2(direction.x, direction.y) * kRadiansToDegrees);
}
