#include "engine/Curve.h"

#include <algorithm>
#include <cmath>

#include "base/Document.h"
#include "engine/Template.h"

namespace Engine {

namespace {

constexpr auto kByTime = [](const auto& a, const auto& b) { return a.time < b.time; };

/// The index of the first key after `time`.
template <class Key>
size_t KeyAfter(const std::vector<Key>& keys, float time) {
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time)
        ++next;
    return next;
}

/// How far `time` lies between the key at `next` and the one before it.
template <class Key>
float Share(const std::vector<Key>& keys, size_t next, float time) {
    const float start = keys[next - 1].time;
    return (time - start) / (keys[next].time - start);
}

/// The value at `time`, on straight lines between the keys, of which there must be one.
template <class Key, class Value>
Value OnLines(const std::vector<Key>& keys, Value Key::* value, float time) {
    const size_t next = KeyAfter(keys, time);
    if (next == 0) return keys.front().*value;
    if (next == keys.size()) return keys.back().*value;
    return Lerp(keys[next - 1].*value, keys[next].*value, Share(keys, next, time));
}

}  // namespace

Curve::Curve(std::vector<Key> keys) : m_keys(std::move(keys)) {
    std::stable_sort(m_keys.begin(), m_keys.end(), kByTime);
}

Curve Curve::Line(float time0, float value0, float time1, float value1) {
    const float slope = time1 == time0 ? 0 : (value1 - value0) / (time1 - time0);
    return Curve({{time0, value0, slope, slope}, {time1, value1, slope, slope}});
}

float Curve::Evaluate(float time) const {
    if (m_keys.empty()) return 0;
    const float start = m_keys.front().time, length = m_keys.back().time - start;
    if (m_repeats && length > 0) time -= std::floor((time - start) / length) * length;

    const size_t next = KeyAfter(m_keys, time);
    if (next == 0) return m_keys.front().value;
    if (next == m_keys.size()) return m_keys.back().value;
    const Key &a = m_keys[next - 1], &b = m_keys[next];
    const float t = Share(m_keys, next, time), span = b.time - a.time, rest = 1 - t;
    return a.value * (1 + 2 * t) * rest * rest + b.value * (3 - 2 * t) * t * t +
           span * t * rest * (a.slopeOut * rest - b.slopeIn * t);
}

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas)
    : m_colors(std::move(colors)), m_alphas(std::move(alphas)) {
    std::stable_sort(m_colors.begin(), m_colors.end(), kByTime);
    std::stable_sort(m_alphas.begin(), m_alphas.end(), kByTime);
}

Color Gradient::Evaluate(float time) const {
    Color color = m_colors.empty() ? kWhite : OnLines(m_colors, &ColorKey::color, time);
    color.a = m_alphas.empty() ? 1 : OnLines(m_alphas, &AlphaKey::alpha, time);
    return color;
}

bool ReadValue(const Document& node, Curve& curve) {
    std::vector<Curve::Key> keys;
    for (const Document& item : node.AsArray()) {
        Vector2 place;
        Vector4 whole;
        if (TemplateFields::ReadPart(item, place)) {
            keys.push_back({place.x, place.y});
        } else if (TemplateFields::ReadPart(item, whole)) {
            keys.push_back({whole.x, whole.y, whole.z, whole.w});
        } else {
            return false;
        }
    }
    for (size_t i = 1; i < keys.size(); ++i) {
        if (keys[i].time <= keys[i - 1].time) return false;
        const float slope = (keys[i].value - keys[i - 1].value) / (keys[i].time - keys[i - 1].time);
        if (node[static_cast<int>(i)].AsArray().size() == 2) keys[i].slopeIn = slope;
        if (node[static_cast<int>(i) - 1].AsArray().size() == 2) keys[i - 1].slopeOut = slope;
    }
    curve = Curve(std::move(keys));
    return !curve.Keys().empty();
}

bool ReadValue(const Document& node, Gradient& gradient) {
    std::vector<Gradient::ColorKey> colors;
    std::vector<Gradient::AlphaKey> alphas;
    for (const Document& item : node["colors"].AsArray()) {
        Gradient::ColorKey& key = colors.emplace_back();
        if (!TemplateFields::ReadPart(item[0], key.time) || !TemplateFields::ReadPart(item[1], key.color))
            return false;
    }
    for (const Document& item : node["alphas"].AsArray()) {
        Gradient::AlphaKey& key = alphas.emplace_back();
        if (!TemplateFields::ReadPart(item[0], key.time) || !TemplateFields::ReadPart(item[1], key.alpha))
            return false;
    }
    gradient = Gradient(std::move(colors), std::move(alphas));
    return node.Kind() == ValueKind::Document;
}

}  // namespace Engine
