#pragma once

namespace Brindlemark {

class BmState;

/// What the player had earned last season and not claimed: it is shown once, over that screen.
void ShowPreviousSeasonRewards(BmState* screen);

}  // namespace Brindlemark
