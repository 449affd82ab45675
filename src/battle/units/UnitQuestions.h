#pragma once

#include "battle/units/Unit.h"
#include "battle/units/UnitFactions.h"

namespace Brindlemark {

/// The faction is a UnitTypes or its number.
template <class Faction>
bool IsOf(const Unit* unit, Faction faction) {
    return UnitFactionHelpers::DoesFactionBitmapIncludeFaction(unit->unitFactionBitmap, faction);
}

inline bool IsEthereal(const Unit* unit) {
    return IsOf(unit, UnitTypes::ETHEREAL);
}

inline bool HasCharmed(const Unit* unit, const Unit* other) {
    return other && unit->m_charmedTarget == other;
}

}  // namespace Brindlemark
