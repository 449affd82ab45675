#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Maths.h"

/// A colour, also given as text: "RRGGBB" or "RRGGBBAA", with or without a "#". No text is white, and so is
/// one of another form, which leaves a line in the log.
struct UIColor : Color {
    constexpr UIColor(Color color = kWhite) : Color(color) {}
    UIColor(std::string_view hex);
    UIColor(const char* hex) : UIColor(std::string_view(hex)) {}
    UIColor(const std::string& hex) : UIColor(std::string_view(hex)) {}
};

/// Tells the colour of an edge from where it points, so that bevels look lit from one side. Angles are
/// degrees clockwise from straight up. Outlines run clockwise: the left edge points up, the top edge right.
class ColorsByDirection {
  public:
    ColorsByDirection() = default;
    /// Spreads the colours evenly over all directions. The first one belongs to the offset.
    ColorsByDirection(std::vector<UIColor> colors, float angleOffset = 0);
    ColorsByDirection(std::initializer_list<UIColor> colors) : ColorsByDirection(std::vector(colors)) {}

    void AddColor(float angle, UIColor color);
    void AddColor(Vector2 direction, UIColor color) { AddColor(AngleOf(direction), color); }

    bool IsEmpty() const { return m_colors.empty(); }
    /// The colour that is nearest; of two, the one that was added first. Throws when there are none.
    Color GetColorByDirectionAngle(float angle) const;
    Color GetColorByDirection(Vector2 from, Vector2 to) const {
        return GetColorByDirectionAngle(AngleOf(to - from));
    }

    static float AngleOf(Vector2 direction);

  private:
    struct Item {
        float angle;
        Color color;
    };
    std::vector<Item> m_colors;
};

struct VerticalGradient {
    UIColor bottom, top;
};
struct HorizontalGradient {
    UIColor left, right;
};

/// How a shape is coloured: all of it in one colour, from side to side, or each edge by its direction.
class UIPaint {
  public:
    template <class T>
        requires std::convertible_to<T, UIColor>
    UIPaint(const T& color) : m_way(UIColor(color)) {}
    UIPaint(const VerticalGradient& gradient) : m_way(gradient) {}
    UIPaint(const HorizontalGradient& gradient) : m_way(gradient) {}
    UIPaint(const ColorsByDirection& colors) : m_way(colors) {}

    using Way = std::variant<UIColor, VerticalGradient, HorizontalGradient, ColorsByDirection>;
    const Way& GetWay() const { return m_way; }

  private:
    Way m_way;
};
