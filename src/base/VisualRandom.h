#pragma once

#include "base/Random.h"

/// For what only has to look random. Nothing may draw from the shared generator for it while a battle goes
/// on, or the battle would not come out the same when it is fought again.
inline Random& VisualRandom() {
    static Random generator;
    return generator;
}
