#pragma once

#include <vector>

#include "base/Maths.h"

class Document;

namespace Engine {

/// A value over time, drawn smoothly through keys. Before the first and after the last key it stays level.
class Curve {
  public:
    struct Key {
        float time = 0, value = 0;
        /// Change of value for each unit of time, on arrival at the key and on leaving it.
        float slopeIn = 0, slopeOut = 0;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys);
    static Curve Line(float time0, float value0, float time1, float value1);

    /// 0 without keys.
    float Evaluate(float time) const;

    /// In order of time.
    const std::vector<Key>& Keys() const { return m_keys; }

    /// With this, the curve begins anew after its last key.
    bool m_repeats = false;

    bool operator==(const Curve&) const = default;

  private:
    std::vector<Key> m_keys;
};

/// Colours over 0 to 1. Colour and alpha have keys of their own.
class Gradient {
  public:
    struct ColorKey {
        float time = 0;
        Color color;  ///< its alpha doesn't count
        bool operator==(const ColorKey&) const = default;
    };
    struct AlphaKey {
        float time = 0;
        float alpha = 1;
        bool operator==(const AlphaKey&) const = default;
    };

    Gradient() = default;
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas);

    /// White where there are no colours, opaque where there are no alphas.
    Color Evaluate(float time) const;

    const std::vector<ColorKey>& Colors() const { return m_colors; }
    const std::vector<AlphaKey>& Alphas() const { return m_alphas; }
    bool operator==(const Gradient&) const = default;

  private:
    std::vector<ColorKey> m_colors;
    std::vector<AlphaKey> m_alphas;
};

/// In object templates a curve is a list of [time, value] or [time, value, slopeIn, slopeOut]; lines join
/// keys that give no slopes. A gradient is {"colors": [[time, "#RRGGBB"], ...], "alphas": [[time, alpha],
/// ...]}.
bool ReadValue(const Document& node, Curve& curve);
bool ReadValue(const Document& node, Gradient& gradient);

}  // namespace Engine
