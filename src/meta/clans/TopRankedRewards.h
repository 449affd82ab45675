#pragma once

namespace Brindlemark {

class BmState;

/// What the best players of a season get.
void ExplainTopRankedRewards(BmState* screen);

}  // namespace Brindlemark
