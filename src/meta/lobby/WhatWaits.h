#pragma once

#include "base/Delegate.h"

namespace Brindlemark {

class BmState;
class LobbyBaseState;

/// What the lobby opens by itself: the table in the source file says what it is, and in which order. One
/// comes after the other, while nothing else is open.
class WhatWaits {
  public:
    /// What the player sees before the home screen slides in, one after the other. Then calls back.
    static void OpenFirst(LobbyBaseState& lobby, BmState* home, const Delegate<void()>& then);
    /// Opens the next of the others, over a screen that has been open for so many seconds, or the page that
    /// it shows.
    static void Open(LobbyBaseState& lobby, BmState* screen, float secondsOpen);
    /// Something waits for which battles don't go on by themselves.
    static bool EndsAutoplay(LobbyBaseState& lobby);

    /// The season's button will tell how long the season lasts. It does so once while the program runs.
    static inline bool s_tellsSeasonsEnd = true;
    /// The season pass is shown now and then, by chance.
    static inline bool s_offersPass = true;
};

}  // namespace Brindlemark
