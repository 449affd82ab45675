#pragma once

namespace Brindlemark {

class Unit;

// In close ranks figures hide each other. So every second one shows a little further back, with its shadow,
// until it runs. Its body always stands where the formation has it.

void StandBack(const Unit& unit);
void StepIntoLine(Unit* unit);
/// That far to the right of its place.
void ShowAside(const Unit& unit, float way);

}  // namespace Brindlemark
