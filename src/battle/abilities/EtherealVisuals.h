#pragma once

namespace Brindlemark {

class Unit;

/// The unit looks as if it belonged to the ethereal faction.
void AddEtherealVisualOnlyVersionToUnit(Unit* unit);
/// It looks as before, but for what colours it now.
void RemoveEtherealVisualOnlyVersionFromUnit(Unit* unit, bool changeMaterial = true);

}  // namespace Brindlemark
