#pragma once

#include "base/Delegate.h"
#include "base/Log.h"

namespace Brindlemark {

namespace Data {
class LevelMeta;
}

/// Copies the graphics of both armies' units into one texture, so that their battle can begin at once. It
/// takes some frames.
inline void PackUnits(const Data::LevelMeta& player, const Data::LevelMeta& opponent,
                      const Delegate<void()>& done) {
    LogMissing("battles");
    done();
}

}  // namespace Brindlemark
