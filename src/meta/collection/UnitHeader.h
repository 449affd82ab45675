#pragma once

#include <vector>

#include "battle/units/UnitFactions.h"

namespace Brindlemark {

class UIFramedPopup;
class UnitData;
class UnitGroupData;

/// What the unit's abilities keep from it, some of it perhaps more than once.
std::vector<ImmunityTypes> ImmunitiesOf(const UnitData& unit);

/// Adds to the title of a popup about a unit group what the group costs and to which set it belongs; below
/// it hang the signs of its roles, factions and immunities, which explain themselves when they are touched.
void AddUnitHeader(UIFramedPopup* popup, const UnitGroupData& group);

}  // namespace Brindlemark
