#pragma once

#include <string_view>
#include <vector>

#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"

namespace Brindlemark {

/// The angle, in radians, that turns what points up towards another place.
float AngleTowards(Vector2 from, Vector2 to);

/// A shape for searches: it is put somewhere, turned, and tells what it touches there. Its owner removes it.
struct SensorArea {
    /// Takes the place of the one before. The outline runs up from the origin; without an area there is none.
    void Create(const std::vector<Vector2>& outline);
    void Remove();
    std::vector<ucpPointQueryInfo> Find(Vector3 place, float angle, const ucpShapeFilter& filter,
                                        int maxResults) const;

    /// The arc is in degrees.
    static std::vector<Vector2> Cone(float range, float arc);

    Handle<TransformC> m_tc;
    Handle<ChipmunkBodyC> m_cmb;
};

}  // namespace Brindlemark
