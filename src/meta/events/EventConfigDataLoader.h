#pragma once

namespace Brindlemark {

/// Brings the list of events up to date while the player is in the game.
class EventConfigDataLoader {
  public:
    /// Does nothing while the server is being asked already.
    static void GetNewData();
};

}  // namespace Brindlemark
