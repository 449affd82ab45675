#pragma once

namespace Brindlemark {

class Unit;

/// The unit looks as if it belonged to the ethereal faction.
void AddEtherealVisualOnlyVersionToUnit(Unit* unit);

}  // namespace Brindlemark
