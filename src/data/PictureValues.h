#pragma once

#include "base/Maths.h"
#include "base/Numbers.h"
#include "base/OrderedMap.h"

namespace Brindlemark::Data {

// How the picture of a skin, an artifact or an elixir stands in its box, by the free-form values of its
// record.

inline float PictureValue(const OrderedMap<std::string, std::string>& values, std::string_view name,
                          float standard) {
    const std::string* value = values.Find(name);
    return value ? ParseFloat(*value).value_or(standard) : standard;
}

/// How many times as wide as the box it is.
inline float UiWidthMpl(const OrderedMap<std::string, std::string>& values) {
    return PictureValue(values, "uiWidth", 1);
}

/// The same for an elixir, whose record has another word for it.
inline float UiScale(const OrderedMap<std::string, std::string>& values) {
    return PictureValue(values, "uiScale", 1);
}

/// In widths of the box.
inline Vector2 UiOffset(const OrderedMap<std::string, std::string>& values) {
    return {PictureValue(values, "uiXOffset", 0), PictureValue(values, "uiYOffset", 0)};
}

}  // namespace Brindlemark::Data
