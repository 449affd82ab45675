#pragma once

namespace Brindlemark {

class BmState;

/// Points for a few seconds at those groups on the screen's field that the player has the fragments to raise.
void PointAtUpgrades(BmState* screen);

}  // namespace Brindlemark
