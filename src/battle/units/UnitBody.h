#pragma once

#include "battle/units/Unit.h"

namespace Brindlemark {

/// Whoever hears of the last contacts may give the unit another body meanwhile. That one goes, too.
inline void RemoveBody(Unit& unit) {
    const Handle<ChipmunkBodyC> body = unit.m_cmb;
    if (!body) return;
    ChipmunkProS::RemoveBody(body);
    if (unit.m_cmb != body) RemoveBody(unit);
}

}  // namespace Brindlemark
