#pragma once

#include "app/BmState.h"

namespace Brindlemark {

class ClanLeaderboardState : public BmState {
  public:
    TYPE_NAME(ClanLeaderboardState)
    /// The lists are to be loaded anew when they are next shown.
    static inline bool m_reload = false;
};

}  // namespace Brindlemark
