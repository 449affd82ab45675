#pragma once

#include "base/Delegate.h"
#include "base/Log.h"

namespace Brindlemark::Data {
class LevelMeta;
}

/// The battlefield that is on the screen.
class LevelManager {
  public:
    static void Update() {}

    /// Copies the graphics of both armies' units into one texture, so that their battle can begin at once. It
    /// takes some frames.
    static void PackUnits(const Brindlemark::Data::LevelMeta& player,
                          const Brindlemark::Data::LevelMeta& opponent, const Delegate<void()>& done) {
        LogMissing("battles");
        done();
    }
};
